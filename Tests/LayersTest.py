#!/usr/bin/env python3
"""Names every include that leads to a higher layer. The layers, from the bottom up, stand in CMakeLists.txt."""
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
sys.exit("\n".join(wrong) or 0)
