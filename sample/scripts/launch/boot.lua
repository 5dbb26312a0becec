-- The boot script.
print("Ashdene sample disc")
