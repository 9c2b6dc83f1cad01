#!/usr/bin/env python3
"""Stands in for an Eos console: EosConsole.py [ADDRESS [PORT]]

It says what is selected as soon as somebody connects, and prints the messages that it receives. Each line of its
input is a selection that it reports: "1-3,7".
"""
import socket
import struct
import sys
import threading


def pad(text):
    data = text.encode()
    return data + bytes(4 - len(data) % 4)


def report(selection):
    packet = pad("/eos/out/active/chan") + pad(",s") + pad(selection)
    return struct.pack(">I", len(packet)) + packet


def read_text(packet):
    """The text, and what follows it."""
    text = packet[:packet.index(0)]
    return text.decode(), packet[len(text) // 4 * 4 + 4:]


def describe(packet):
    """/eos/newcmd "Chan 5 Enter" """
    address, rest = read_text(packet)
    types, rest = read_text(rest)
    words = [address]
    for kind in types[1:]:
        if kind == "s":
            text, rest = read_text(rest)
            words.append(f'"{text}"')
        else:
            words.append(str(struct.unpack(">i", rest[:4])[0]))
            rest = rest[4:]
    return " ".join(words)


class Desk:
    def __init__(self, address, port):
        self.selection = "1-3,7"
        self.connections = []
        self.listener = socket.create_server((address, port))

    def serve(self):
        while True:
            connection, _ = self.listener.accept()
            print("connected", flush=True)
            connection.sendall(report(self.selection))
            self.connections.append(connection)
            threading.Thread(target=self.listen, args=[connection], daemon=True).start()

    def listen(self, connection):
        stream = connection.makefile("rb")
        try:
            while size := stream.read(4):
                print(describe(stream.read(struct.unpack(">I", size)[0])), flush=True)
        except OSError:
            pass
        self.connections.remove(connection)
        print("disconnected", flush=True)

    def select(self, selection):
        self.selection = selection
        for connection in self.connections:
            connection.sendall(report(selection))


def main():
    address, port = (sys.argv[1:] + ["127.0.0.1", "3032"][len(sys.argv) - 1:])[:2]
    desk = Desk(address, int(port))
    threading.Thread(target=desk.serve, daemon=True).start()
    for line in sys.stdin:
        desk.select(line.strip())


main()
