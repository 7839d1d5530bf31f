"""Puppets: bones, slots and animations, written as the engine reads them (assets/README.md).

Places are given in the drawing's own units, y down, as one reads them off the SVG; the puppet turns them into
points around its origin, y up. All pictures of a puppet are cut from the same box, so that each falls into place.
"""
import json
import os

from . import sheet
from .draw import Picture


def pixel(value):
    return round(value, 2) + 0.0


class Puppet:
    def __init__(self, name, box, unit=1.0, origin=None, size=None, sheets=()):
        """`unit` drawing units are one point; `origin` is the place in the drawing that the game puts the puppet by."""
        self.name, self.box, self.unit = name, box, unit
        self.origin = origin or (box[0] + box[2] / 2, box[1] + box[3] / 2)
        self.size = size or (box[2] / unit, box[3] / unit)
        self.sheets = list(sheets)
        self.bones, self.slots, self.boxes, self.skins, self.animations = {}, {}, [], {}, {}
        self.at = {None: self.origin}

    def bone(self, name, at=None, parent=None, **rest):
        """`at` is the joint on which the bone turns (the parent's, if not given)."""
        at = at or self.at[parent]
        here = self.at[parent]
        entry = {"name": name, "x": pixel((at[0] - here[0]) / self.unit), "y": pixel((here[1] - at[1]) / self.unit)}
        if parent:
            entry["parent"] = parent
        self.bones[name] = entry | rest
        self.at[name] = at
        return name

    def slot(self, name, bone, pictures, box=None, at=None, **more):
        """Pictures cut from the puppet's box (or from `box`, if they are another size) that hang on a bone."""
        box, at = box or self.box, at or self.at[bone]
        entry = {"name": name, "pictures": [p + ".png" for p in ([pictures] if isinstance(pictures, str) else pictures)],
                 "anchor": [round((at[0] - box[0]) / box[2], 5), round(1 - (at[1] - box[1]) / box[3], 5)]}
        if bone != name:
            entry["bone"] = bone
        self.slots[name] = entry | more

    def collider(self, name, bone, x, y, width, height):
        """A box around (x, y) of the drawing."""
        at, w, h = self.at[bone], width / 2 / self.unit, height / 2 / self.unit
        cx, cy = (x - at[0]) / self.unit, (at[1] - y) / self.unit
        self.boxes.append({"name": name, "bone": bone, "points": [pixel(v) for v in (
            cx - w, cy - h, cx + w, cy - h, cx + w, cy + h, cx - w, cy + h)]})

    def skin(self, name, **pictures):
        self.skins[name] = {slot: [p + ".png" for p in ([ps] if isinstance(ps, str) else ps)] for slot, ps in pictures.items()}

    def play(self, name, length, loop=True, bones=None, slots=None, events=()):
        """bones: {"tail": {"rotate": keys, "move": keys, "scale": keys}}; slots: {"face": {"show": keys, "color": keys}}."""
        for kind, known, given in (("bone", self.bones, bones), ("slot", self.slots, slots)):
            for part in given or {}:
                if part not in known:
                    raise SystemExit(f"{self.name}/{name}: no {kind} named {part}")
        entry = {"length": round(length, 3), "loop": loop}
        if bones:
            entry["bones"] = {b: {k: [list(key) for key in keys] for k, keys in tracks.items()} for b, tracks in bones.items() if tracks}
        if slots:
            entry["slots"] = {s: {k: [list(key) for key in keys] for k, keys in tracks.items()} for s, tracks in slots.items() if tracks}
        if events:
            entry["events"] = [list(e) for e in events]
        self.animations[name] = entry

    def pages(self, *sheets):
        """Which sheets its pictures are on."""
        pictures = {q.removesuffix(".png") for s in self.slots.values() for q in s["pictures"]}
        pictures |= {q.removesuffix(".png") for skin in self.skins.values() for qs in skin.values() for q in qs}
        return sorted({s.page_of[q] for s in sheets for q in pictures if q in s.page_of})

    def write(self, path):
        """`path` in assets/res, such as AniFish/Normal_0.ExportJson."""
        data = {"name": self.name, "size": [pixel(v) for v in self.size], "sheets": self.sheets,
                "bones": list(self.bones.values()), "slots": list(self.slots.values())}
        if self.skins:
            data["skins"] = self.skins
        if self.boxes:
            data["boxes"] = self.boxes
        data["animations"] = self.animations
        sheet._put(os.path.join(sheet.RES, path), (_lines(data) + "\n").encode())
        return [path]


def _lines(value, depth=0):
    """JSON with one bone, slot or track a line: readable, and a change shows as a change."""
    flat = json.dumps(value, ensure_ascii=False)
    if len(flat) <= 150 or not isinstance(value, (dict, list)) or not value:
        return flat
    pad = " " * (depth + 1)
    if isinstance(value, dict):
        inner = [f"{pad}{json.dumps(k)}: {_lines(v, depth + 1)}" for k, v in value.items()]
        return "{\n" + ",\n".join(inner) + "\n" + " " * depth + "}"
    if all(not isinstance(v, (dict, list)) or len(json.dumps(v)) < 60 for v in value) and not any(isinstance(v, dict) for v in value):
        return flat
    return "[\n" + ",\n".join(pad + _lines(v, depth + 1) for v in value) + "\n" + " " * depth + "]"


# ------------------------------------------------------------------ keys

def blink(length, *moments, shut=0.12):
    """Eyes: scale keys that close them for a moment."""
    keys = [(0, 1, 1)]
    for t in moments:
        keys += [(round(t, 3), 1, 1), (round(t + .05, 3), 1.05, .1), (round(t + .05 + shut * .5, 3), 1.05, .1), (round(t + .1 + shut * .5, 3), 1, 1)]
    return keys + [(length, 1, 1)] if keys[-1][0] < length else keys


def part(name, svg_text, box, unit=1.0, fine=2):
    """A picture of a puppet, cut from its box."""
    return Picture(name, svg_text, box, (box[2] / unit, box[3] / unit), fine=fine)


_RISE, _FALL = [.39, .575, .565, 1], [.47, 0, .745, .715]  # the two halves of a sine


def swing(length, *sizes, phase=0.0, times=1, middle=None):
    """Values that swing around `middle` as a sine, `times` in a loop. Phase: quarters of a turn (0, .25, .5, .75)."""
    middle = middle or (0,) * len(sizes)
    quarter = int(phase * 4) % 4
    keys, step = [], length / times / 4
    for i in range(4 * times + 1):
        level = (0, 1, 0, -1)[(i + quarter) % 4]
        if level == 0 and 0 < i < 4 * times:
            continue  # passes through between two extremes
        curve = "sine"
        if level == 0 and i == 0:
            curve = _RISE
        if i + 1 == 4 * times and (i + 1 + quarter) % 2 == 0:
            curve = _FALL
        keys.append([round(step * i, 3), *(round(m + s * level, 3) for m, s in zip(middle, sizes)), curve])
    keys[-1].pop()
    return keys


def breathe(length, x=0.0, y=0.0, phase=0.0, times=1):
    """Scale that swings around 1."""
    return swing(length, x, y, phase=phase, times=times, middle=(1, 1))
