"""Plays puppets into pictures, to look at them without the game."""
import json
import math
import os
import plistlib
import re

import numpy
from PIL import Image, ImageColor, ImageDraw

from .sheet import RES

_sheets, _frames = {}, {}


def _numbers(text):
    return [float(v) for v in re.findall(r"-?[\d.]+", text)]


def load(plist):
    if plist in _sheets:
        return
    _sheets[plist] = True
    with open(os.path.join(RES, plist), "rb") as file:
        data = plistlib.load(file)
    image = Image.open(os.path.join(RES, os.path.dirname(plist), data["metadata"]["textureFileName"])).convert("RGBA")
    scale = data["metadata"].get("scale", 1)
    for name, f in data["frames"].items():
        x, y, w, h = _numbers(f["frame"])
        _frames[name] = (image.crop((int(x), int(y), int(x + w), int(y + h))), scale, _numbers(f["offset"]), _numbers(f["sourceSize"]))


def _ease(u, curve):
    if curve == "sine":
        return (1 - math.cos(math.pi * u)) / 2
    if curve == "in":
        return u * u
    if curve == "out":
        return 1 - (1 - u) ** 2
    if curve == "back":
        return 1 + 2.70158 * (u - 1) ** 3 + 1.70158 * (u - 1) ** 2
    if curve == "step":
        return 0
    if isinstance(curve, list):
        x1, y1, x2, y2 = curve
        low, high = 0, 1
        for _ in range(20):
            s = (low + high) / 2
            x = 3 * (1 - s) ** 2 * s * x1 + 3 * (1 - s) * s * s * x2 + s ** 3
            low, high = (s, high) if x < u else (low, s)
        return 3 * (1 - s) ** 2 * s * y1 + 3 * (1 - s) * s * s * y2 + s ** 3
    return u


def _value(keys, t, count, default):
    if not keys:
        return default
    if t <= keys[0][0]:
        return keys[0][1:1 + count]
    for a, b in zip(keys, keys[1:]):
        if t < b[0]:
            u = _ease((t - a[0]) / (b[0] - a[0]), a[1 + count] if len(a) > 1 + count else "line")
            return [p + (q - p) * u for p, q in zip(a[1:1 + count], b[1:1 + count])]
    return keys[-1][1:1 + count]


def _held(keys, t, default):
    for key in keys or ():
        if key[0] <= t + 1e-6:
            default = key[1]
    return default


def _matrix(x, y, turn, sx, sy):
    a = math.radians(-turn)
    c, s = math.cos(a), math.sin(a)
    return numpy.array([[c * sx, -s * sy, x], [s * sx, c * sy, y], [0, 0, 1]])


def _colour(text):
    text = text if len(text) > 7 else text + "ff"
    return [int(text[i:i + 2], 16) for i in (1, 3, 5, 7)]


def pose(data, animation, t):
    """{bone: matrix}"""
    tracks, world = animation.get("bones", {}), {None: numpy.eye(3)}
    for b in data["bones"]:
        keys = tracks.get(b["name"], {})
        dx, dy = _value(keys.get("move"), t, 2, (0, 0))
        turn, = _value(keys.get("rotate"), t, 1, (0,))
        sx, sy = _value(keys.get("scale"), t, 2, (1, 1))
        world[b["name"]] = world[b.get("parent")] @ _matrix(b.get("x", 0) + dx, b.get("y", 0) + dy, b.get("rotation", 0) + turn,
                                                            b.get("scaleX", 1) * sx, b.get("scaleY", 1) * sy)
    return world


def draw(canvas, data, animation, t, place, zoom, skin="", wear={}):
    world = pose(data, animation, t)
    for slot in data["slots"]:
        keys = animation.get("slots", {}).get(slot["name"], {})
        show = int(_held(keys.get("show"), t, slot.get("show", 0)))
        pictures = data.get("skins", {}).get(skin, {}).get(slot["name"], slot["pictures"])
        if slot["name"] in wear:
            pictures = [wear[slot["name"]] + ".png"] + pictures[1:]
        if show < 0 or show >= len(pictures) or pictures[show] not in _frames:
            continue
        image, scale, offset, whole = _frames[pictures[show]]
        colour = _colour(slot.get("color", "#ffffffff"))
        if "color" in keys:
            stops = [[k[0], *_colour(k[1]), *k[2:]] for k in keys["color"]]
            colour = [a * b / 255 for a, b in zip(_value(stops, t, 4, colour), colour)]
        if colour[3] < 1:
            continue
        ax, ay = slot.get("anchor", (.5, .5))
        local = _matrix(slot.get("x", 0), slot.get("y", 0), slot.get("rotation", 0), slot.get("scaleX", 1), slot.get("scaleY", 1))
        # from a pixel of the trimmed picture (y down) to points around the anchor (y up)
        left = (whole[0] - image.width) / 2 + offset[0] - ax * whole[0]
        top = (whole[1] + image.height) / 2 + offset[1] - ay * whole[1]
        pixel = numpy.array([[1 / scale, 0, left / scale], [0, -1 / scale, top / scale], [0, 0, 1]])
        view = numpy.array([[zoom, 0, place[0]], [0, -zoom, place[1]], [0, 0, 1]])
        full = view @ world[slot.get("bone", slot["name"])] @ local @ pixel
        corners = full @ numpy.array([[0, image.width, 0, image.width], [0, 0, image.height, image.height], [1, 1, 1, 1]])
        x0, y0 = numpy.floor(corners[:2].min(1)).astype(int) - 1
        x1, y1 = numpy.ceil(corners[:2].max(1)).astype(int) + 1
        x0, y0, x1, y1 = max(x0, 0), max(y0, 0), min(x1, canvas.width), min(y1, canvas.height)
        if x1 <= x0 or y1 <= y0 or abs(numpy.linalg.det(full[:2, :2])) < 1e-6:
            continue
        back = numpy.linalg.inv(full) @ numpy.array([[1, 0, x0], [0, 1, y0], [0, 0, 1]])
        piece = image.transform((x1 - x0, y1 - y0), Image.AFFINE, tuple(back[:2].flatten()), Image.BICUBIC)
        if colour != [255] * 4:
            pixels = numpy.asarray(piece).astype(float) * numpy.array(colour) / 255
            piece = Image.fromarray(pixels.astype(numpy.uint8))
        if slot.get("add"):
            under = numpy.asarray(canvas.crop((x0, y0, x1, y1))).astype(float)
            light = numpy.asarray(piece).astype(float)
            under[..., :3] = numpy.minimum(255, under[..., :3] + light[..., :3] * light[..., 3:] / 255)
            canvas.paste(Image.fromarray(under.astype(numpy.uint8)), (x0, y0))
        else:
            canvas.alpha_composite(piece, (x0, y0))
    return world


def rows(path, names=(), number=8, zoom=1, skin="", wear={}, back="#8FE3F2", field=None, until=None):
    """One row for each animation."""
    with open(path) as file:
        data = json.load(file)
    atlas = os.path.relpath(path, RES).rsplit(".", 1)[0] + ".atlas"
    for s in data["sheets"] + ([atlas] if os.path.exists(os.path.join(RES, atlas)) else []):
        load(s)
    for frame in wear.values():
        if frame + ".png" not in _frames:
            for name in sorted(os.listdir(RES + "/Ani")):
                if name.endswith(".plist") and (frame + ".png").encode() in open(f"{RES}/Ani/{name}", "rb").read():
                    load("Ani/" + name)
    names = names or list(data["animations"])
    width, height = field or (data["size"][0] * 1.5, data["size"][1] * 1.5)
    w, h = int(width * zoom), int(height * zoom)
    canvas = Image.new("RGBA", (w * number, (h + 16) * len(names)), ImageColor.getrgb(back))
    pen = ImageDraw.Draw(canvas)
    for row, name in enumerate(names):
        animation = data["animations"][name]
        last = animation["length"] * (1 if not animation.get("loop") else 1 - 1 / number)
        for i in range(number):
            t = (until or last) * i / max(1, number - 1)
            cell = Image.new("RGBA", (w, h), ImageColor.getrgb(back))
            world = draw(cell, data, animation, t, (w / 2, h / 2), zoom, skin, wear)
            for box in data.get("boxes", ()):
                p = numpy.array(box["points"]).reshape(-1, 2)
                q = world[box["bone"]] @ numpy.vstack([p.T, numpy.ones(len(p))])
                ImageDraw.Draw(cell).polygon([(w / 2 + x * zoom, h / 2 - y * zoom) for x, y in q[:2].T], outline="#ff00ff")
            canvas.paste(cell, (i * w, row * (h + 16) + 16))
        pen.text((4, row * (h + 16) + 2), f"{data['name']}  {name}  {animation['length']} s{' loop' if animation.get('loop') else ''}", fill="#12324F")
    return canvas


def sheet(name, back="#8FE3F2"):
    with open(os.path.join(RES, name + ".plist"), "rb") as file:
        data = plistlib.load(file)
    image = Image.open(os.path.join(RES, os.path.dirname(name), data["metadata"]["textureFileName"])).convert("RGBA")
    canvas = Image.new("RGBA", image.size, ImageColor.getrgb(back))
    canvas.alpha_composite(image)
    return canvas
