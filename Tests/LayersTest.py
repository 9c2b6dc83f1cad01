#!/usr/bin/env python3
"""Names every include that leads to a higher layer or room, and where Design.md's table of rooms isn't true.

The layers, from the bottom up, stand in CMakeLists.txt, the rooms in the table."""
import glob
import os
import re
import sys

os.chdir(os.environ["SOURCE"])
PLACE = re.compile(r"^(Source/|Core/Library/)")
layers = re.findall(r"^AddLayer\((\w+)\s+FOLDERS ([\w/ ]+?)(?: WITHOUT| LIBRARIES|\)|$)", open("CMakeLists.txt").read(), re.M)
level = {PLACE.sub("", folder) + "/": i for i, (_, folders) in enumerate(layers) for folder in folders.split()}


def find_layer(path):
    return level[max((folder for folder in level if path.startswith(folder)), key=len)]


wrong = []
for top in ("Platform", "Core/Library", "Source"):
    for folder, _, files in os.walk(top):
        for file in (f"{folder}/{name}" for name in files if name.endswith((".h", ".cpp"))):
            own = find_layer(PLACE.sub("", file))
            for include in re.findall(r'^#include "(\w+/[^"]+)"', open(file).read(), re.M):
                if include.startswith(tuple(level)) and find_layer(include) > own:
                    wrong.append(f"{file} ({layers[own][0]}) includes {include} ({layers[find_layer(include)][0]})")

rooms = {folder: re.findall(r"`(\w+)/`", row)
         for folder, row in re.findall(r"^\| `([\w/]+)` \|(.*)", open("Design.md").read(), re.M)}
for top, folders, files in os.walk("Source"):
    folder = top.removeprefix("Source/")
    if len(files) > 60:
        wrong.append(f"{top} has {len(files)} files: give it rooms")
    if folder in rooms and set(rooms[folder]) != set(folders):
        wrong.append(f"Design.md names other rooms of {folder} than {', '.join(sorted(folders))}")
for folder, names in rooms.items():
    for i, room in enumerate(names):
        for header in glob.glob(f"Source/{folder}/{room}/*.h"):
            for other in re.findall(rf'^#include "{folder}/(\w+)/', open(header).read(), re.M):
                if other in names[i + 1:]:
                    wrong.append(f"{header} includes a header of {other}, a later room")
sys.exit("\n".join(wrong) or 0)
