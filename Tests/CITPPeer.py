#!/usr/bin/env python3
"""Plays a console, or a media server, that speaks CITP.

CITPPeer.py [NAME]
    waits until the program announces itself, connects, and prints the messages that it receives. Each line of its input
    is a message that it sends: "levels UNIVERSE FIRST LEVEL...", "select CHANNEL...", "source TEXT" or
    "PINF PNam 44 65 73 6b 00".

CITPPeer.py --server NAME [INTERFACE]
    announces itself, and prints what the program asks for. It shows a moving test card.
"""
import itertools
import socket
import struct
import subprocess
import sys
import threading
import time
import uuid

GROUP = "224.0.0.180"
PORT = 4809


def message(layer, code, content=b"", request=0, version=(1, 2)):
    """A code is a tag, or a number in the layer QVEX. Only the layer MSEX has a version."""
    content = (struct.pack("<I", code) if isinstance(code, int) else code.encode()) + content
    if layer == "MSEX":
        content = bytes(version) + content
    return struct.pack("<4sBBHIHH", b"CITP", 1, 0, request, 20 + len(content), 1, 0) + layer.encode() + content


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


def find_fixtures(fixture_list):
    """The identities in a list of the layer QVEX, such as the program answers to request_list()."""
    mark = b"\4\x10\0"  # Of type 4, and 16 bytes long.
    return [part[:16] for part in fixture_list.split(mark)[1:]]


def request_list(request):
    return message("QVEX", 0x20200, request=request)


def change_patch(fixture_list):
    """All that a console can say of these fixtures: it names them, changes their notes, patches, and types, and removes
    them. They get identifiers from 1 on."""
    count = struct.pack("<H", len(find_fixtures(fixture_list)))
    numbered = list(enumerate(find_fixtures(fixture_list), 1))
    place = bytes(4) + wide_text("U") + struct.pack("<H", 9) + wide_text("C") + wide_text("Changed") + bytes(24)
    return [
        message("QVEX", 0x20204, count + b"".join(fixture + struct.pack("<I", i) for i, fixture in numbered)),
        *(message("QVEX", 0x20201, bytes([kind]) + fixture_list[1:]) for kind in (0, 1, 2)),
        message("QVEX", 0x20202, count + b"".join(struct.pack("<IB", i, 0x3f) + place for i, _ in numbered)),
        message("FPTC", "Ptch", struct.pack("<IHBBHH", 0, 2, 0, 0, 300, 1) + text("Maker") + text("Model")),
        message("FPTC", "UPtc", struct.pack("<IHHH", 0, 2, 1, 3)),
        message("QVEX", 0x20203, count + b"".join(struct.pack("<I", i) for i, _ in numbered)),
    ]


def server_information(identity, formats):
    """Of the product "Player 1.2"."""
    return message("MSEX", "SInf", str(identity).encode() + wide_text("Player") + bytes([1, 2, 0, 1, 2, 1, 0, 0, 0]) +
                   bytes([len(formats)]) + "".join(formats).encode() + b"\0")


def video_sources(sources):
    """Each has a number, a name, a width and a height."""
    return message("MSEX", "VSrc", struct.pack("<H", len(sources)) + b"".join(
        struct.pack("<H", number) + wide_text(title) + struct.pack("<BBHHH", 0, 255, 0, width, height)
        for number, title, width, height in sources))


def picture(identity, number, kind, width, height, data):
    """A message for all. One that is too long goes in several, as fragments()."""
    return message("MSEX", "StFr", str(identity).encode() + struct.pack("<H4sHHH", number, kind.encode(), width, height,
                                                                        len(data)) + data)


def fragments(index, data, length=8000):
    starts = range(0, len(data), length)
    return [struct.pack("<IHHI", index, len(starts), i, start) + data[start:start + length]
            for i, start in enumerate(starts)]


def read_message(stream):
    """Layer, code, content and request; None at the end."""
    header = stream.read(20)
    if len(header) < 20:
        return None
    cookie, _, _, request, size, _, _, layer = struct.unpack("<4sBBHIHH4s", header)
    assert cookie == b"CITP", header
    layer = layer.decode()
    content = stream.read(size - 20)[2 if layer == "MSEX" else 0:]
    code = struct.unpack("<I", content[:4])[0] if layer == "QVEX" else content[:4].decode()
    return layer, code, content[4:], request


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
    def __init__(self, place=None, connection=None):
        self.connection = connection or socket.create_connection(place or find_program()[0], 10)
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

    def read_list(self, request):
        """Of the project's fixtures. The console has to be in a show."""
        self.send(request_list(request))
        while received := self.read():
            if received[1] == 0x20201 and received[3] == request:
                return received[2]

    def close(self):
        self.stream.close()
        self.connection.close()


def make_pictures(width, height, count=25):
    """JPEG files of a moving test card."""
    files = subprocess.run(["ffmpeg", "-nostdin", "-v", "error", "-f", "lavfi", "-i", f"testsrc=size={width}x{height}",
                            "-frames:v", str(count), "-f", "image2pipe", "-c:v", "mjpeg", "-q:v", "3", "-"],
                           capture_output=True, check=True).stdout
    return [b"\xff\xd8\xff" + file for file in files.split(b"\xff\xd8\xff")[1:]]


class MediaServer:
    """On threads of its own, until it is closed. Its sources are 1920 x 1080, and called "Output 1" and so on."""

    def __init__(self, title, interface="127.0.0.1", source_count=1, formats=("RGB8", "JPEG", "fJPG"), report=None):
        self.title = title
        self.formats = formats
        self.report = report or (lambda *_: None)
        self.identity = uuid.uuid4()
        self.sources = [(i + 1, f"Output {i + 1}", 1920, 1080) for i in range(source_count)]
        self.requests = {}  # The last one of each source: when it ends, and what it wants.
        self.pictures = {}  # By their sizes.
        self.peer = None
        self.is_open = True
        self.listener = socket.create_server((interface, 0))
        self.sender = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
        self.sender.setsockopt(socket.IPPROTO_IP, socket.IP_MULTICAST_IF, socket.inet_aton(interface))
        self.sender.bind((interface, 0))
        for work in (self.answer_all, self.send_all):
            threading.Thread(target=work, daemon=True).start()

    def close(self):
        self.is_open = False
        self.listener.shutdown(socket.SHUT_RDWR)
        if self.peer:
            self.peer.connection.shutdown(socket.SHUT_RDWR)

    def send_to_all(self, datagram):
        self.sender.sendto(datagram, (GROUP, PORT))

    def announce(self):
        self.send_to_all(message("PINF", "PLoc", struct.pack("<H", self.listener.getsockname()[1]) +
                                 text("MediaServer") + text(self.title) + text("Running")))

    def send_all(self):
        """Twenty-five pictures a second, and each second an announcement."""
        start = time.monotonic()
        for index in itertools.count():
            time.sleep(max(0, start + index / 25 - time.monotonic()))
            if not self.is_open:
                return
            if index % 25 == 0:
                self.announce()
            for number, (end, kind, width, height) in list(self.requests.items()):
                if time.monotonic() < end:
                    self.send_picture(number, kind, width, height, index)

    def send_picture(self, number, kind, width, height, index):
        if (width, height) not in self.pictures:
            self.pictures[width, height] = make_pictures(width, height)
        data = self.pictures[width, height][index % 25]
        for part in fragments(index, data) if kind == "fJPG" else [data]:
            self.send_to_all(picture(self.identity, number, kind, width, height, part))

    def answer_all(self):
        while self.is_open:
            try:
                self.peer = Peer(connection=self.listener.accept()[0])
            except OSError:
                return  # It is closed.
            self.report("connected")
            while received := self.peer.read():
                self.answer(*received)
            self.peer.close()
            self.report("disconnected")

    def answer(self, layer, code, content, _):
        self.report(layer, code, content.hex(" "))
        if code == "CInf":
            self.peer.send(server_information(self.identity, self.formats))
        elif code == "GVSr":
            self.peer.send(video_sources(self.sources))
        elif code == "RqSt":
            number, kind, width, height, _, timeout = struct.unpack("<H4sHHBB", content)
            self.requests[number] = time.monotonic() + timeout, kind.decode(), width, height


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


def run_server(*arguments):
    start = time.monotonic()
    MediaServer(*arguments, report=lambda *words: print(f"{time.monotonic() - start:6.2f}", *words, flush=True))
    threading.Event().wait()


def main():
    if sys.argv[1:2] == ["--server"]:
        run_server(*sys.argv[2:])
    peer = Peer()
    threading.Thread(target=print_messages, args=[peer], daemon=True).start()
    peer.send(name(sys.argv[1] if len(sys.argv) > 1 else "Desk"))
    for line in sys.stdin:
        peer.send(parse(line))


if __name__ == "__main__":
    main()
