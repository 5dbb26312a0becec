-- An older boot script in J42004.wad. If its line appears, the program has started from the wrong archive.
print("old boot script")
