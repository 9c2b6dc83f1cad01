#!/usr/bin/env python3
"""The processor time that levels cost here and in olad, which get the same packets at the same time.

    OlaBenchmark.py BUILD_FOLDER [UNIVERSES [SECONDS]]

Needs Debian's package "ola" and root, and makes a network of its own. Every packet has another level.
"""
import os
import pathlib
import re
import socket
import struct
import subprocess
import sys
import tempfile
import time

RATE = 44
SETTINGS = "1\nc Provider sACN\nx FirstUniverse=01000000\nx LastUniverse={}\n#\n"


def run(*command):
    return subprocess.run(command, check=True, capture_output=True, text=True).stdout


def send(universes, seconds):
    """Runs in the console's network."""
    console = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    head = (bytes.fromhex("001000004153432d45312e31370000007272" "00000004") + b"A" * 16 +
            bytes.fromhex("725800000002") + b"Test".ljust(64, b"\0"))
    start = time.monotonic() + 1  # After the first frame, so that everybody knows all universes.
    for frame in range(RATE * seconds):
        time.sleep(max(0, start + frame / RATE - time.monotonic() if frame else 0))
        levels = bytes([frame % 255 + 1]) * 512
        for universe in range(1, universes + 1):
            content = struct.pack(">BHBBHHBBHHHB", 100, 0, frame % 256, 0, universe, 0x720B, 2, 0xA1, 0, 1, 513, 0)
            console.sendto(head + content + levels, (f"239.255.{universe >> 8}.{universe & 255}", 5568))


def processor_seconds(process):
    """Of all its threads, from the scheduler: its times are exact."""
    threads = pathlib.Path(f"/proc/{process.pid}/task").glob("*/schedstat")
    return sum(int(thread.read_text().split()[0]) for thread in threads) / 1e9


def make_network():
    """A console beside this computer; returns the process that holds its network."""
    console = subprocess.Popen(["unshare", "-n", "sleep", "infinity"])
    time.sleep(0.5)
    inside = ["nsenter", "-t", str(console.pid), "-n"]
    run("ip", "link", "set", "lo", "up")
    run("ip", "link", "add", "here", "type", "veth", "peer", "name", "there", "netns", str(console.pid))
    for prefix, name, address in ([], "here", "10.77.0.1"), (inside, "there", "10.77.0.2"):
        run(*prefix, "ip", "address", "add", f"{address}/24", "brd", "+", "dev", name)
        run(*prefix, "ip", "link", "set", name, "up")
        run(*prefix, "ip", "route", "add", "default", "dev", name)
    return console, inside


def start_ola(folder, universes):
    """With all its groups on one socket, for which the system must make an exception."""
    limit = pathlib.Path("/proc/sys/net/ipv4/igmp_max_memberships")
    usual = limit.read_text()
    limit.write_text(str(universes + 10))
    pathlib.Path(folder, "ola-e131.conf").write_text(
        f"ip = 10.77.0.1\nrevision = 0.46\ninput_ports = {universes}\noutput_ports = 0\n")
    run("chown", "-R", "nobody", folder)
    ola = subprocess.Popen(["setpriv", "--reuid", "nobody", "--clear-groups", "olad", "--no-http",
                            "--no-register-with-dns-sd", "-c", folder])
    time.sleep(3)
    device = re.search(r"Device (\d+): E1.31", run("ola_dev_info"))[1]
    for universe in range(universes):
        run("ola_patch", "-i", "-d", device, "-p", str(universe), "-u", str(universe + 1))
    limit.write_text(usual)
    return ola


def main():
    build, universes, seconds = sys.argv[1], *(int(n) for n in (sys.argv[2:] + ["200", "10"][len(sys.argv) - 2:]))
    if "OWN_NETWORK" not in os.environ:
        os.environ["OWN_NETWORK"] = "1"
        os.execvp("unshare", ["unshare", "-n", sys.executable, *sys.argv])
    console, inside = make_network()
    with tempfile.TemporaryDirectory() as folder, tempfile.TemporaryDirectory() as ola_folder:
        settings = pathlib.Path(folder, "settings.cfg")
        settings.write_text(SETTINGS.format(struct.pack("<i", universes).hex()))
        ola = start_ola(ola_folder, universes)
        live = subprocess.Popen([pathlib.Path(build, "Live"), "--settings", settings], stdin=subprocess.PIPE,
                                stdout=subprocess.PIPE, text=True)
        live.stdin.write("count\n")
        live.stdin.flush()
        time.sleep(2)
        before = [processor_seconds(process) for process in (live, ola)]
        subprocess.run([*inside, sys.executable, __file__, "send", str(universes), str(seconds)], check=True)
        used = [processor_seconds(process) - time for process, time in zip((live, ola), before)]
        changes = live.communicate("count\n")[0].splitlines()[-1]
        for name, time_used in zip(("Live", "olad"), used):
            print(f"{name}: {time_used:.2f} s, {100 * time_used / seconds:.1f} % of a processor")
        print(f"{changes} of {universes * seconds * RATE}")
        ola.terminate()
        ola.wait()
    console.kill()


if sys.argv[1] == "send":
    send(int(sys.argv[2]), int(sys.argv[3]))
else:
    main()
