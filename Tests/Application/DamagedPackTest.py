#!/usr/bin/env python3
"""A program whose asset pack is damaged stops at once and says why."""
import os
import pathlib
import subprocess
import tempfile

build = pathlib.Path(os.environ["BUILD"])
trailer = (build / "Resources/Assets.pack").read_bytes()[-12:]
program = (build / "quelmar").read_bytes()
assert program.count(trailer) == 1
with tempfile.TemporaryDirectory() as folder:
    damaged = pathlib.Path(folder) / "quelmar"
    damaged.write_bytes(program.replace(trailer, trailer[:4] + b"????" + trailer[8:]))
    damaged.chmod(0o755)
    result = subprocess.run([damaged], capture_output=True, text=True, timeout=60)
assert result.returncode != 0 and result.stderr.endswith(" initialized\n"), result
