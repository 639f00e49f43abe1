# read_screen.py PROGRAM: starts a program, tells what a screen reader finds in its main window, and
# then what its first menu has when it is opened the same way.
import subprocess
import sys
import time
from typing import NamedTuple

import gi

gi.require_version("Atspi", "2.0")
from gi.repository import Atspi, GLib  # noqa: E402


class Found(NamedTuple):
    thing: Atspi.Accessible
    depth: int
    role: str
    name: str
    parts: list

    def tell(self, prefix):
        print(f"{prefix}{self.role}: {self.name}")


def look_at(thing, depth=0):
    """None when it has gone since its owner named it: the program goes on while it is read."""
    try:
        thing.clear_cache()
        parts = (thing.get_child_at_index(i) for i in range(thing.get_child_count()))
        parts = [part for part in parts if part]
        role = thing.get_role_name()
        role = "push button" if role == "button" else role  # As older libraries call it.
        return Found(thing, depth, role, thing.get_name(), parts)
    except GLib.Error:
        return None


def everything(thing=None, depth=0):
    if found := look_at(thing or Atspi.get_desktop(0), depth):
        yield found
        for part in found.parts:
            yield from everything(part, depth + 1)


def wait_for(role, with_parts):
    end = time.monotonic() + 60
    while time.monotonic() < end:
        for found in everything():
            if found.role == role and (found.parts or not with_parts):
                return found
        time.sleep(0.1)
    sys.exit(f"There is no {role}.")


program = subprocess.Popen(sys.argv[1:])
try:
    title = wait_for("menu item", False)
    for found in everything():
        found.tell("  " * found.depth)
    title.thing.do_action(0)
    menu = wait_for("popup menu", True)
    # Screen readers pass over what stands in windows that are not active.
    if menu.thing.get_state_set().contains(Atspi.StateType.ACTIVE):
        for item in filter(None, map(look_at, menu.parts)):
            item.tell("opened: ")
finally:
    program.kill()
