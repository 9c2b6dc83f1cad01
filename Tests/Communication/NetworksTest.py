#!/usr/bin/env python3
"""Connects the computer to networks, and takes them away again, while the program runs."""
import itertools
import pathlib
import socket
import struct
import subprocess

from CITPPeer import find_program, listen
from Levels import ART_NET, GROUPS, SETTINGS, count_groups, discovery, sacn
from LiveProgram import enter_network, from_hex, run_live
from Screen import wait_for


def plug_in_adapter():
    """Another network. Links without a chosen interface, as that of trackers, take it within 2 s. False where the
    kernel has no virtual cables."""
    if subprocess.run("ip link add show type veth peer name desk".split()).returncode != 0:
        return False
    for command in ("addr add 10.1.0.1/24 dev show", "link set desk up", "link set show up"):
        subprocess.run(["ip", *command.split()], check=True)
    return True


def expect_announcements(*addresses):
    """Consoles may reach only one of them."""
    found = set()
    with listen(addresses[0]) as listener:
        wait_for("all addresses", lambda: found.add(listener.recvfrom(2000)[1][0]) or found == set(addresses))


def expect_tracker_group():
    wait_for("the group of trackers", lambda: "0A0A0AEC" in pathlib.Path("/proc/net/igmp").read_text())


def open_cable(name):
    """Sends datagrams to everybody there, all from one computer."""
    cable = socket.socket(socket.AF_PACKET, socket.SOCK_RAW)
    cable.bind((name, 0))

    def send(data, port, address="255.255.255.255"):
        header = struct.pack(">BxH4xBBH4s4s", 0x45, 28 + len(data), 1, 17, 0, socket.inet_aton("10.1.0.9"),
                             socket.inet_aton(address))
        total = sum(struct.unpack(">10H", header))
        checksum = 0xFFFF - (total % 0x10000 + total // 0x10000)
        cable.send(from_hex("ffx6 02 00 00 00 00 01 08 00") + header[:10] + struct.pack(">H", checksum) + header[12:] +
                   struct.pack(">HHHH", 1, port, 8 + len(data), 0) + data)
    return send


def use_two_networks(live):
    """They are heard together. Then they are one, as by cable and by Wi-Fi: all comes twice, and later over one."""
    for command in ("addr add 10.0.0.1/24 dev office", "link set street up", "link set office up"):
        subprocess.run(["ip", *command.split()], check=True)
    cables = [open_cable(name) for name in ("desk", "street")]
    tracker = from_hex("55 67 28 80 00 00 0c 00 00x8 02 00 01 01 01 00 14 80 01 00 10 80 00 00 0c 00 00x12")

    def are_heard():
        for number, send in enumerate(cables, 1):
            send(sacn(b"A", universe=number, content=f"00 02 00 {number:02x}"), 5568, f"239.255.0.{number}")
        text = live.output.read_text()
        return "BSRE131/1 live 1\n" in text and "BSRE131/2 live 2\n" in text
    wait_for("a desk in each network", are_heard)

    def count(sign):
        return live.output.read_text().count(f"{sign} construct PosiStageNet/1 ")

    def is_tracked(send):
        send(tracker, 56565, "236.10.10.10")
        return count("+") > count("-")

    for send in cables:
        wait_for("a tracker", lambda: is_tracked(send))
        wait_for("its end", lambda: count("+") == count("-"))

    fast, slow = cables
    universes = itertools.count(2)

    def is_in_order():
        universe = next(universes)

        def send_levels(*levels):
            for send, level in levels:
                send(from_hex(f"{ART_NET} 00 50 00 0e 00 00") + struct.pack("<H", universe) + bytes([0, 2, level, 0]), 6454)
            live.expect(f"ArtNet/{universe} live {level}")
        send_levels((fast, 1))
        send_levels((slow, 1), (fast, 2), (slow, 1), (fast, 3), (slow, 2), (slow, 3), (fast, 4))
        lines = live.output.read_text().splitlines()
        return [line[-1] for line in lines if line.startswith(f"ArtNet/{universe} live")] == list("1234")
    wait_for("levels in their order", is_in_order)


def main():
    enter_network()
    subprocess.run(["ip", "link", "set", "lo", "down"], check=True)
    with run_live(SETTINGS) as live:
        subprocess.run(["ip", "link", "set", "lo", "up"], check=True)  # The links notice it within 2 s.
        subprocess.run("ip link add office type veth peer name street".split())  # Not connected yet.
        wait_for("all groups", lambda: count_groups() == GROUPS)
        if not plug_in_adapter():
            return
        wait_for("those of sACN in both networks", lambda: count_groups() == GROUPS + 513)
        open_cable("desk")(discovery(600), 5568, "239.255.250.214")
        wait_for("that of an announced universe in both", lambda: count_groups("5802") == 2)
        expect_tracker_group()
        name = find_program("10.1.0.1")[1][1]
        assert name.endswith(" (10.1.0.1)"), name
        subprocess.run("ip addr add 10.1.0.2/16 dev show".split(), check=True)
        expect_announcements("10.1.0.1", "10.1.0.2")
        subprocess.run(["ip", "link", "del", "show"], check=True)
        plug_in_adapter()
        expect_tracker_group()
        use_two_networks(live)


main()
