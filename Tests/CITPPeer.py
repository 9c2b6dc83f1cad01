#!/usr/bin/env python3
"""Plays a console that speaks CITP: CITPPeer.py [NAME]

It waits until the program announces itself, connects, and prints the messages that it receives. Each line of its input
is a message that it sends: "levels UNIVERSE FIRST LEVEL...", "select CHANNEL...", "source TEXT" or
"PINF PNam 44 65 73 6b 00".
"""
import socket
import struct
import sys
import threading

GROUP = "224.0.0.180"
PORT = 4809


def message(layer, code, content=b"", request=0):
    """A code is a tag, or a number in the layer QVEX."""
    code = struct.pack("<I", code) if isinstance(code, int) else code.encode()
    return struct.pack("<4sBBHIHH", b"CITP", 1, 0, request, 24 + len(content), 1, 0) + layer.encode() + code + content


def text(content):
    return content.encode("latin-1") + b"\0"


def wide_text(content):
    return content.encode("utf-16-le") + b"\0\0"


def name(content):
    return message("PINF", "PNam", text(content))


def levels(universe, content, first=0, blind=0):
    return message("SDMX", "ChBk", struct.pack("<BBHH", blind, universe, first, len(content)) + bytes(content))


def source(connection):
    return message("SDMX", "SXSr", text(connection))


def select(channels):
    """These and no others."""
    return message("FSEL", "Sele", struct.pack(f"<BBH{len(channels)}H", 1, 0, len(channels), *channels))


def read_message(stream):
    """Layer, code, content and request; None at the end."""
    header = stream.read(24)
    if len(header) < 24:
        return None
    cookie, _, _, request, size, _, _, layer, code = struct.unpack("<4sBBHIHH4s4s", header)
    assert cookie == b"CITP", header
    layer = layer.decode()
    return layer, struct.unpack("<I", code)[0] if layer == "QVEX" else code.decode(), stream.read(size - 24), request


def listen(interface="127.0.0.1"):
    """Close it soon: what others send to this computer alone reaches only the last one that listens."""
    listener = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    listener.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
    listener.bind((GROUP, PORT))
    listener.setsockopt(socket.IPPROTO_IP, socket.IP_ADD_MEMBERSHIP,
                        socket.inet_aton(GROUP) + socket.inet_aton(interface))
    listener.settimeout(10)
    return listener


def find_program(interface="127.0.0.1"):
    """Its address, and what it announces."""
    with listen(interface) as listener:
        while True:
            datagram, (address, _) = listener.recvfrom(2000)
            if datagram[16:24] == b"PINFPLoc":
                port = struct.unpack("<H", datagram[24:26])[0]
                return (address, port), [part.decode("latin-1") for part in datagram[26:].split(b"\0")[:3]]


class Peer:
    def __init__(self, place=None):
        self.connection = socket.create_connection(place or find_program()[0], 10)
        self.connection.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.stream = self.connection.makefile("rb")

    def send(self, *messages):
        self.connection.sendall(b"".join(messages))

    def read(self):
        return read_message(self.stream)

    def expect(self, *kinds):
        """The next messages, which are of these layers and codes; returns their contents."""
        contents = []
        for kind in kinds:
            layer, code, content, _ = self.read()
            assert (layer, code) == kind, (layer, code, content)
            contents.append(content)
        return contents

    def close(self):
        self.stream.close()
        self.connection.close()


def parse(line):
    word, *rest = line.split()
    if word == "levels":
        universe, first, *values = map(int, rest)
        return levels(universe, values, first)
    if word == "select":
        return select([int(channel) for channel in rest])
    if word == "source":
        return source(rest[0])
    return message(word, int(rest[0], 0) if word == "QVEX" else rest[0], bytes.fromhex("".join(rest[1:])))


def print_messages(peer):
    while received := peer.read():
        layer, code, content, request = received
        print(layer, hex(code) if layer == "QVEX" else code, content.hex(" "), f"({request})", flush=True)
    print("disconnected", flush=True)


def main():
    peer = Peer()
    threading.Thread(target=print_messages, args=[peer], daemon=True).start()
    peer.send(name(sys.argv[1] if len(sys.argv) > 1 else "Desk"))
    for line in sys.stdin:
        peer.send(parse(line))


if __name__ == "__main__":
    main()
