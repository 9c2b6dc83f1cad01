#!/usr/bin/env python3
"""The processor time that the same levels cost over CITP and over sACN, one after another.

    CITPBenchmark.py BUILD_FOLDER [UNIVERSES [SECONDS]]

Makes a network of its own. Every block has another level.
"""
import os
import pathlib
import socket
import struct
import sys
import tempfile
import time

sys.path.append(str(pathlib.Path(__file__).parents[1]))
os.environ["BUILD"] = str(pathlib.Path(sys.argv[1]).resolve())

import CITPPeer  # noqa: E402
from LiveProgram import Live, enter_network  # noqa: E402

RATE = 44
SETTINGS = "1\nc Provider sACN\nx MulticastInterface=74A0B613\nx FirstUniverse=01000000\nx LastUniverse=01000000\n#\n"


def send_citp(universes):
    desk = CITPPeer.Peer()
    desk.send(CITPPeer.name("Desk"))

    def send(universe, level):
        desk.send(CITPPeer.levels(universe, [level] * 512))
    return send


def send_sacn(universes):
    console = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    head = (bytes.fromhex("001000004153432d45312e31370000007272" "00000004") + b"A" * 16 +
            bytes.fromhex("725800000002") + b"Test".ljust(64, b"\0"))

    def send(universe, level):
        content = struct.pack(">BHBBHHBBHHHB", 100, 0, level, 0, universe + 1, 0x720B, 2, 0xA1, 0, 1, 513, 0)
        console.sendto(head + content + bytes([level]) * 512, ("127.0.0.1", 5568))
    return send


def processor_seconds(process):
    """Of all its threads, from the scheduler: its times are exact."""
    threads = pathlib.Path(f"/proc/{process.pid}/task").glob("*/schedstat")
    return sum(int(thread.read_text().split()[0]) for thread in threads) / 1e9


def measure(make_sender, universes, seconds):
    with tempfile.TemporaryDirectory() as folder:
        live = Live(folder, SETTINGS)
        live.ask("count")
        send = make_sender(universes)
        start = time.monotonic()
        before = 0
        for frame in range(RATE * seconds + 1):
            if frame == 1:  # Everybody knows all universes.
                before = processor_seconds(live.process)
            time.sleep(max(0, start + frame / RATE - time.monotonic()))
            for universe in range(universes):
                send(universe, frame % 255 + 1)
        used = processor_seconds(live.process) - before
        changes = live.ask("count")[0]
        live.close()
    return f"{used:.2f} s, {100 * used / seconds:.1f} % of a processor; {changes} of {universes * (RATE * seconds + 1)}"


def main():
    universes, seconds = (int(n) for n in (sys.argv[2:] + ["200", "10"][len(sys.argv) - 2:]))
    enter_network()
    for name, make_sender in (("CITP", send_citp), ("sACN", send_sacn)):
        print(f"{name}: {measure(make_sender, universes, seconds)}", flush=True)


main()
