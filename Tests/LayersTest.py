#!/usr/bin/env python3
"""Names every include that leads to a higher layer or room, and where Design.md's table of rooms isn't true.

The layers, from the bottom up, stand in CMakeLists.txt, the rooms in the table."""
import glob
import os
import re
import sys
from pathlib import PurePath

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
for top, folders, files in (place for root in ("Source", "Tests", "Resources") for place in os.walk(root)):
    folder = top.removeprefix("Source/")
    if len(files) > 60:
        wrong.append(f"{top} has {len(files)} files: give it rooms")
    if folder in rooms and set(rooms[folder]) != set(folders):
        wrong.append(f"Design.md names other rooms of {folder} than {', '.join(sorted(folders))}")
for folder, names in rooms.items():
    wrong += [f"{shader} has no room" for shader in glob.glob(f"{folder}/*.glsl")]
    included = folder.removeprefix("Resources/")
    for i, room in enumerate(names):
        for file in glob.glob(f"Source/{folder}/{room}/*.h") + glob.glob(f"{folder}/{room}/*.glsl"):
            for other in re.findall(rf'^#include "{included}/(\w+)/', open(file).read(), re.M):
                if other in names[i + 1:]:
                    wrong.append(f"{file} includes a file of {other}, a later room")

    # Tests that have rooms stand in that of the class that they are named after.
    home = {PurePath(header).stem: PurePath(header).parent.name for header in glob.glob(f"Source/{folder}/*/*.h")}
    if any(os.path.isdir(f"Tests/{folder}/{room}") for room in names):
        for test in map(PurePath, glob.glob(f"Tests/{folder}/**/*.cpp", recursive=True)):
            room = home.get(re.sub("(Test|Benchmark)$", "", test.stem), test.parent.name)
            if room != test.parent.name or room not in names:
                wrong.append(f"{test} belongs into the room {room if room in names else 'of what it tests'}")
sys.exit("\n".join(wrong) or 0)
