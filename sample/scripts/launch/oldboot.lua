-- An older boot script in J42004.wad: who sees its line has started from the wrong archive.
print("old boot script")
