"""Skeletons: the same puppets, in a .json with an .atlas beside it."""
import os
import plistlib

from .sheet import RES, _put


def write(puppet, base, own=()):
    """Writes BASE.json and BASE.atlas. The atlas lists the puppet's own frames on its first page; further pages are
    named in the json. Pages in `own` serve nobody else, so that their lists go."""
    pictures = {q for s in puppet.slots.values() for q in s["pictures"]} | {q for skin in puppet.skins.values() for qs in skin.values() for q in qs}
    first, *more = puppet.sheets
    with open(os.path.join(RES, first), "rb") as file:
        atlas = plistlib.load(file)
    atlas["frames"] = {name: frame for name, frame in atlas["frames"].items() if name in pictures}
    _put(os.path.join(RES, base + ".atlas"), plistlib.dumps(atlas))
    if first in own:
        os.remove(os.path.join(RES, first))
    puppet.sheets = more
    return puppet.write(base + ".json") + [base + ".atlas"]
