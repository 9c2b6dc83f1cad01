#!/usr/bin/env python3
"""Works the gallery on a screen of its own, as a developer's hands would."""
import os
import re
import subprocess
import tempfile
import time

from Screen import SLOWER, open_screen, wait_for

build = os.environ["BUILD"]


def run(*command):
    return subprocess.run(command, check=True, capture_output=True, text=True).stdout


class Gallery:
    def __init__(self, page):
        self.log = tempfile.NamedTemporaryFile("w+")
        self.process = subprocess.Popen([f"{build}/Gallery", "--page", page], stdout=self.log)
        wait_for("the window", lambda: self.place())

    def place(self, window="Gallery"):
        found = subprocess.run(["xdotool", "search", "--all", "--onlyvisible", "--pid", str(self.process.pid), "--name",
                                f"^{window}$", "getwindowgeometry", "--shell"], capture_output=True, text=True).stdout
        return {name: int(value) for name, value in re.findall(r"(\w+)=(-?\d+)", found)}

    def output(self):
        return open(self.log.name).read()

    def on_screen(self, x, y):
        """A place in the page."""
        found = wait_for("the page", lambda: re.findall(r"page at (\d+), (\d+)", self.output()))[0]
        place = self.place()
        return str(place["X"] + int(found[0]) + x), str(place["Y"] + int(found[1]) + y)

    def click(self, x, y, window=None):
        """In the page, or in a window with that title."""
        place = wait_for(window, lambda: self.place(window)) if window else None
        at = (str(place["X"] + x), str(place["Y"] + y)) if window else self.on_screen(x, y)
        run("xdotool", "mousemove", *at, "click", "1")

    def close(self):
        self.process.kill()
        self.process.wait()


def answer_a_question():
    gallery = Gallery("message boxes")
    gallery.click(82, 57)
    wait_for("the box", lambda: subprocess.run(["xdotool", "search", "--onlyvisible", "--name", "^Replace$"],
                                               capture_output=True).stdout)
    # An open box sleeps.
    times = lambda: sum(int(part) for part in open(f"/proc/{gallery.process.pid}/stat").read().split()[13:15])
    time.sleep(0.5)
    before = times()
    time.sleep(1)
    assert times() - before <= SLOWER, "the box uses the processor"
    run("xdotool", "key", "Return")
    wait_for("No, the default answer", lambda: "answered 8\n" in gallery.output())
    gallery.close()


def use_a_program_window():
    gallery = Gallery("program windows")
    gallery.click(40, 24)
    wait_for("the view below the menu bar", lambda: "view 400 x 276\n" in gallery.output())
    run("xdotool", "key", "ctrl+shift+F3")
    run("xdotool", "key", "F11")
    wait_for("full screen", lambda: "view 1600 x 1000\n" in gallery.output())
    run("xdotool", "key", "ctrl+shift+F3")  # does nothing without the menu bar
    run("xdotool", "key", "F11")
    wait_for("the menu bar's return", lambda: gallery.output().endswith("view 400 x 276\n"))

    run("xdotool", "key", "ctrl+d")
    gallery.click(224, 24, "Dialog")  # opens another one over it
    wait_for("two dialogs", lambda: len(run("xdotool", "search", "--onlyvisible", "--name", "^Dialog$").split()) == 2)
    gallery.click(10, 200, "Program window")
    run("xdotool", "keydown", "Escape")  # held so long that it repeats, it still closes one only
    time.sleep(1)
    run("xdotool", "keyup", "Escape")
    run("xdotool", "key", "Escape")
    wait_for("the end of the dialogs", lambda: " frames in " in gallery.output())
    gallery.click(10, 200, "Program window")
    wait_for("the click", lambda: gallery.output().endswith("click\n"))
    notes = re.sub(r"(page|view|client) .*\n|\d+ frames in \d+ ms, ", "", gallery.output()).split("\n")
    assert notes == ["action Count", "action Full screen", "action Dialog", "command 2", "command 2", "enabled",
                     "click", ""], notes
    gallery.close()


def lock_the_pointer():
    gallery = Gallery("input")
    place = gallery.place()
    start = gallery.on_screen(136, 100)
    run("xdotool", "mousemove", *start, "mousedown", "1")
    wait_for("the press", lambda: "press 123, 87" in gallery.output())
    for _ in range(25):
        run("xdotool", "mousemove_relative", "20", "0")
    wait_for("500 pixels", lambda: "move 623, 87" in gallery.output())
    run("xdotool", "mouseup", "1")
    wait_for("the pointer's return", lambda: f"x:{start[0]} y:{start[1]} " in run("xdotool", "getmouselocation"))

    run("xprop", "-root", "-f", "RESOURCE_MANAGER", "8s", "-set", "RESOURCE_MANAGER", "Xft.dpi: 144")
    wait_for("the new scale", lambda: gallery.place()["WIDTH"] == place["WIDTH"] * 3 // 2)
    gallery.close()


def drag_a_slider():
    gallery = Gallery("widgets")
    run("xdotool", "mousemove", *gallery.on_screen(36, 258), "mousedown", "1")
    for _ in range(10):
        run("xdotool", "mousemove_relative", "10", "0")
    wait_for("half the way on a track of 200 pixels", lambda: gallery.output().endswith("value 0.370\n"))
    run("xdotool", "keydown", "shift", "mousemove_relative", "100", "0", "keyup", "shift")
    wait_for("a twentieth of the way", lambda: gallery.output().endswith("value 0.395\n"))
    run("xdotool", "mouseup", "1")
    x, y = gallery.on_screen(36 + 54, 258)
    wait_for("the pointer on the thumb", lambda: f"x:{x} y:{y} " in run("xdotool", "getmouselocation"))
    gallery.close()


def choose_from_menus():
    gallery = Gallery("menus")
    gallery.click(50, 25)
    wait_for("the window with the bar", lambda: "client 400 x 276\n" in gallery.output())
    run("xdotool", "mousemove", "20", "10", "click", "1", "mousemove", "60", "60", "click", "1")
    wait_for("the clicked item", lambda: "chosen 2\n" in gallery.output())
    run("xdotool", "key", "F10", "Right", "Down", "Down", "Return")
    wait_for("the item found by keys", lambda: "chosen 11\n" in gallery.output())
    run("xdotool", "key", "F11")
    wait_for("more room without the bar", lambda: gallery.output().endswith("client 400 x 300\n"))
    run("xdotool", "key", "F11")
    wait_for("the bar's return", lambda: gallery.output().endswith("client 400 x 276\n"))
    gallery.close()


def type_text():
    gallery = Gallery("input")
    run("setxkbmap", "us", "-variant", "intl")
    gallery.click(136, 100)
    run("xdotool", "key", "dead_acute", "key", "e")
    wait_for("one letter with its accent", lambda: "character é\n" in gallery.output())

    def type_clef():  # xdotool lends it a key, and may take that back before a busy gallery has looked
        run("xdotool", "type", "--delay", "200", "𝄞")
        return "character 𝄞\n" in gallery.output()

    wait_for("a character beyond the basic plane", type_clef)
    gallery.close()


def edit_fields():
    first = Gallery("fields and buttons")
    first.click(172, 228)
    run("xdotool", "key", "ctrl+a")
    run("xdotool", "type", "--delay", "50", "Wash & spot")
    wait_for("what was typed", lambda: first.output().endswith("text Wash & spot\n"))
    run("xdotool", "key", "ctrl+shift+Left", "ctrl+c", "BackSpace")
    wait_for("the text without its last word", lambda: first.output().endswith("text Wash & \n"))
    run("xdotool", "key", "ctrl+z")
    wait_for("the whole text", lambda: first.output().endswith("text Wash & spot\n"))

    second = Gallery("fields and buttons")  # another program, which pastes what the first one has copied
    second.click(172, 228)

    def paste():  # again, if the first program was too busy to answer in time
        run("xdotool", "key", "ctrl+a", "ctrl+v")
        time.sleep(0.2)
        return second.output().endswith("text spot\n")

    wait_for("the other program's word", paste)
    second.close()
    first.close()


def answer_by_keys():
    gallery = Gallery("fields and buttons")
    for keys, answer in ((["Return"], "command 1\n"), (["Tab", "Escape"], "command 2\n")):
        gallery.click(700, 18, "Gallery")  # As dialog
        wait_for("the dialog", lambda: gallery.place("fields and buttons"))
        run("xdotool", "key", *keys)
        wait_for(answer, lambda: gallery.output().endswith(answer))
        wait_for("its end", lambda: not gallery.place("fields and buttons"))
    gallery.close()


def confirm_valid_texts_only():
    gallery = Gallery("layout")
    gallery.click(700, 18, "Gallery")  # As dialog
    wait_for("the dialog", lambda: gallery.place("layout"))
    run("xdotool", "key", "Tab", "d", "Return", "Return")  # a height of "d"
    run("xdotool", "key", "BackSpace", "3", "Return")
    wait_for("the answer", lambda: "command 1\n" in gallery.output())
    wait_for("its end", lambda: not gallery.place("layout"))
    assert gallery.output().count("command") == 1, gallery.output()
    gallery.close()


def save_a_picture():
    os.environ["HOME"] = os.getcwd()  # where the dialog begins
    gallery = Gallery("file dialogs")
    gallery.click(138, 24)
    wait_for("the dialog", lambda: gallery.place("Save picture"))
    run("xdotool", "type", "--delay", "50", "a")
    run("xdotool", "key", "Tab", "Down", "Return")  # to the second format
    wait_for("the name with its extension", lambda: f"chosen {os.getcwd()}/a.png 1\n" in gallery.output())
    gallery.close()


with open_screen():
    answer_a_question()
    use_a_program_window()
    drag_a_slider()
    choose_from_menus()
    type_text()
    edit_fields()
    answer_by_keys()
    confirm_valid_texts_only()
    save_a_picture()
    lock_the_pointer()
