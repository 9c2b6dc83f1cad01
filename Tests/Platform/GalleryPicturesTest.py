#!/usr/bin/env python3
"""Paints every page of the gallery in three scales, and those that the renderer draws in one. The gallery itself
fails when it sees a fault."""
import concurrent.futures
import os
import subprocess
import sys

gallery = os.environ["BUILD"] + "/Gallery"
listing = subprocess.run([gallery, "--page", "?"], capture_output=True, text=True).stderr
shots = []
for line in listing.splitlines()[1:]:
    page = line.strip().removesuffix(" (drawn)")
    shots += [(page, dpi) for dpi in (("96",) if "(drawn)" in line else ("96", "144", "192"))]


def paint(page, dpi):
    result = subprocess.run([gallery, "--page", page, "--dpi", dpi, "--picture", f"{page} {dpi}.png"],
                            capture_output=True, text=True)
    return "" if result.returncode == 0 else f"{page}, {dpi} DPI:\n{result.stdout}{result.stderr}"


with concurrent.futures.ThreadPoolExecutor(4) as pool:
    faults = list(pool.map(lambda shot: paint(*shot), shots))
if not faults or any(faults):
    sys.exit("\n".join(filter(None, faults)) or "no pages")
