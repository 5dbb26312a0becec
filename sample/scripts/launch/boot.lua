-- The boot script.
print("Ashdene sample disc")
j4exec.load_persistant_data()
