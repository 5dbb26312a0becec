-- Loads the databases, as the boot script does.
j4exec.load_persistant_data()
print("databases loaded")
