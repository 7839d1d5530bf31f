#!/usr/bin/python3
"""Nothing includes what lies above it. The folders of game/ that aren't named here are the screens, which may
include one another; what lies in game/ itself starts the game and knows them all."""
import glob
import os
import re
import sys

SERVICES = ["engine", "game/core", "game/data", "game/player", "game/sync", "game/ui"]
SCREENS = sorted(set(map(os.path.dirname, glob.glob("game/*/*.h"))) - set(SERVICES))
LAYERS = [[folder] for folder in SERVICES] + [SCREENS, ["game"], ["phone"]]
LEVEL = {folder: level for level, folders in enumerate(LAYERS) for folder in folders}

faults = []
for folder, level in LEVEL.items():
    files = glob.glob(folder + "/*.cpp") + glob.glob(folder + "/*.h")
    if not files:
        faults.append(f"{folder}: no such folder")
    for file in files:
        with open(file, encoding="utf-8") as source:
            for number, line in enumerate(source, 1):
                found = re.match(r'\s*#\s*include "(.+)/', line)
                if found and LEVEL.get(found[1], level + 1) > level:
                    faults.append(f"{file}:{number}: {folder} doesn't know {found[1]}")
sys.exit("\n".join(faults) or 0)
