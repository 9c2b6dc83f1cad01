#!/usr/bin/env python3
"""Starts the program on a screen of its own, with and without what it needs, and ends it as users do.

By hand, STARTS=100 starts and closes it that often.
"""
import ctypes
import os
import pathlib
import random
import shutil
import struct
import subprocess
import tempfile
import time

from Screen import SLOWER, open_screen, wait_for

BUILD = pathlib.Path(os.environ["BUILD"])

# What the program doesn't start without, besides its texts.
RESOURCES = ["Images/VideoTestCard.png", "Models/LaserTestCard.obj", "Models/PowerBolt.obj"] + [
    f"Models/Actor{part}.tvr" for part in (
        "HeadBase", "HeadEyes", "HeadLips", "HeadHairShort", "HeadHairLong", "HeadMoustache", "HeadBeard",
        "HandOpenRight", "HandClosedLeft", "ShoePlainRight", "ShoePlainRightFoot", "ShoePlainRightHeel",
        "ShoeHighHeelRight", "ShoeHighHeelRightFoot")]


def find_window(title):
    """Its number, or None. The title is a regular expression."""
    found = subprocess.run(["xdotool", "search", "--onlyvisible", "--name", title], capture_output=True, text=True)
    return int(found.stdout.split()[0]) if found.stdout else None


def press(*keys):
    subprocess.run(["xdotool", "key", *keys], check=True)


class ClientMessage(ctypes.Structure):
    _fields_ = [("type", ctypes.c_int), ("serial", ctypes.c_ulong), ("isSent", ctypes.c_int),
                ("display", ctypes.c_void_p), ("window", ctypes.c_ulong), ("name", ctypes.c_ulong),
                ("format", ctypes.c_int), ("data", ctypes.c_long * 5), ("unused", ctypes.c_long * 24)]


def close(window):
    """As the desktop does when the user clicks the close box."""
    x11 = ctypes.CDLL("libX11.so.6")
    x11.XOpenDisplay.restype = ctypes.c_void_p
    x11.XInternAtom.restype = ctypes.c_ulong
    display = ctypes.c_void_p(x11.XOpenDisplay(None))
    protocols, delete = (x11.XInternAtom(display, name, 0) for name in (b"WM_PROTOCOLS", b"WM_DELETE_WINDOW"))
    message = ClientMessage(33, 0, 1, display, window, protocols, 32, (ctypes.c_long * 5)(delete))
    x11.XSendEvent(display, ctypes.c_ulong(window), 0, 0, ctypes.byref(message))
    x11.XCloseDisplay(display)


class Program:
    """A copy of the program in a folder of its own, where it finds no project unless one is put there."""

    def __init__(self, folder):
        self.folder = pathlib.Path(folder)
        self.path = self.folder / "quelmar"
        shutil.copy(BUILD / "quelmar", self.path)
        self.packed = (BUILD / "Resources/Assets.pack").read_bytes()

    def take_out(self, item):
        """Renames the item in the directory of the asset pack."""
        size = struct.unpack_from("<I", self.packed, len(self.packed) - 12)[0]
        directory = self.packed[-12 - size:]
        program = (BUILD / "quelmar").read_bytes()
        place = program.find(directory) + directory.find(item.encode() + b"\0")
        assert program.count(directory) == 1 and item.encode() + b"\0" in directory, item
        self.path.unlink()
        self.path.write_bytes(program[:place] + b"?" + program[place + 1:])
        self.path.chmod(0o755)

    def start(self, *arguments, screen=True):
        environment = dict(os.environ)
        if not screen:
            del environment["DISPLAY"]
        return subprocess.Popen([self.path, *arguments], env=environment, text=True, stderr=subprocess.PIPE)


def end(process, code, errors=""):
    told = process.communicate(timeout=60 * SLOWER)[1]
    assert (process.returncode, told) == (code, errors), (process.returncode, told)


def end_at_once(program):
    end(program.start("-genDat"), 1)


def start_without_texts(program):
    program.take_out("Texts/English.tvl")
    process = program.start()
    wait_for("the message", lambda: find_window("^Startup error$"))
    press("Return")
    end(process, 2)
    end(program.start(screen=False), 2, "Startup error\nCould not initialize translation support\n")


def start_without_resources(program):
    for item in RESOURCES:
        program.take_out(item)
        end(program.start(screen=False), 2, "Startup error\nFailed to load resources.\n")


def start_without_a_screen(program):
    end(program.start(screen=False), 2, "Startup error\nThere is no X display to open a window on. "
        "Check DISPLAY, whether you may use it, and that it has at least 24 bits a pixel.\n")


def expect_idle(process):
    def get_seconds():
        fields = pathlib.Path(f"/proc/{process.pid}/stat").read_text().rpartition(")")[2].split()
        return (int(fields[11]) + int(fields[12])) / os.sysconf("SC_CLK_TCK")

    time.sleep(0.5)
    before = get_seconds()
    time.sleep(2)
    used = (get_seconds() - before) / 2
    assert used < 0.25 or SLOWER > 1, f"an idle program uses {used:.0%} of a processor"


def choose_a_project(program):
    process = program.start()
    wait_for("the dialog", lambda: find_window("^Open project$"))
    expect_idle(process)
    press("Escape")
    end(process, 0)

    project = (BUILD / "quelmar.bin").read_bytes()
    (program.folder / "whole.tvp").write_bytes(project)
    (program.folder / "cut.tvp").write_bytes(project[:-100])
    (program.folder / "quelmar.bin").write_bytes(project[:-100])
    process = program.start()
    for name in ("cut", "whole"):
        wait_for("the reason", lambda: find_window("^The project can't be opened$"))
        press("Return")
        wait_for("the dialog", lambda: find_window("^Open project$"))
        subprocess.run(["xdotool", "type", "--delay", "50", f"{name}.tvp"], check=True)
        press("Return")
    close(wait_for("the project", lambda: find_window("^Demo$")))
    end(process, 0)


def open_the_packaged_project(program):
    shutil.copy(BUILD / "quelmar.bin", program.folder)
    process = program.start()
    wait_for("the project's name", lambda: find_window("^Demo$"))
    press("F10", "Right", "Right", "Right", "Down", "End", "Return")  # the last command of the menu "Window"
    wait_for("the universes", lambda: find_window("^Universes$"))
    close(find_window("^Demo$"))
    end(process, 0)


def close_at_any_moment(program):
    shutil.copy(BUILD / "quelmar.bin", program.folder)
    for _ in range(int(os.environ.get("STARTS", 3))):
        process = program.start()
        moment = time.monotonic() + random.random()
        window = wait_for("the window", lambda: find_window("^Demo$"))
        time.sleep(max(moment - time.monotonic(), 0))
        close(window)
        end(process, 0)


with open_screen():
    for test in (end_at_once, start_without_texts, start_without_resources, start_without_a_screen, choose_a_project,
                 open_the_packaged_project, close_at_any_moment):
        with tempfile.TemporaryDirectory() as folder:
            os.environ["XDG_CONFIG_HOME"] = folder
            os.environ["HOME"] = folder  # where the dialog begins
            begin = time.monotonic()
            test(Program(folder))
            print(f"{test.__name__}: {time.monotonic() - begin:.1f} s", flush=True)
