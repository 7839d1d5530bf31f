"""Sheets: pictures packed into one texture, with the list that the engine reads."""
import json
import os
import plistlib

import numpy
from PIL import Image

from . import draw, svg

RES = os.path.join(os.path.dirname(svg.ART), "assets", "res")
LARGEST, GAP = 2048, 2


class Sheet:
    """`name` is the path in assets/res without the number of the page: UI/Kit becomes UI/Kit0.plist, UI/Kit0.png, ..."""

    def __init__(self, name, scale=2, first=0):
        self.name, self.scale, self.first = name, scale, first
        self.pictures = []
        self.page_of = {}  # frame to page, known once written

    def add(self, picture):
        if any(p.name == picture.name for p in self.pictures):
            raise SystemExit(f"{self.name}: two pictures are called {picture.name}")
        self.pictures.append(picture)
        return picture

    def write(self, pages=0):
        """The files written; `page_of` then tells where each frame is. `pages`: as many as the game asks for."""
        if not self.pictures:
            raise SystemExit(f"{self.name}: no pictures")
        draw.draw(self.pictures, self.scale)
        files = []
        for number, (size, places) in enumerate(_pages(self.pictures), self.first):
            if pages and number - self.first >= pages:
                raise SystemExit(f"{self.name}: more than {pages} pages; make it less dense than {self.scale}")
            page = f"{self.name}{number}"
            files += self._page(page, size, places)
            self.page_of |= {p.name: page + ".plist" for p, _ in places}
        return files

    def _page(self, page, size, places):
        pixels = numpy.zeros((size[1], size[0], 4), numpy.uint8)
        frames = {}
        for p, (x, y) in places:
            height, width = p.pixels.shape[:2]
            pixels[y:y + height, x:x + width] = p.pixels
            if p.joins:  # the screen's pixel on the joint looks at this column, too
                pixels[y:y + height, x + width] = p.pixels[:, -1]
                if x > 0:
                    pixels[y:y + height, x - 1] = p.pixels[:, 0]
            whole = p.whole(self.scale)
            off = (p.trim[0] + width / 2 - whole[0] / 2, whole[1] / 2 - p.trim[1] - height / 2)
            frame = {"frame": f"{{{{{x},{y}}},{{{width},{height}}}}}", "offset": f"{{{off[0]:g},{off[1]:g}}}",
                     "sourceSize": f"{{{whole[0]},{whole[1]}}}", "rotated": False}
            if p.margins:
                frame["margins"] = "{" + ",".join(f"{m * self.scale:g}" for m in p.margins) + "}"
            frames[p.name + ".png"] = frame
        path = os.path.join(RES, page)
        save(path + ".png", pixels)
        _put(path + ".plist", plistlib.dumps({"frames": frames, "metadata": {
            "textureFileName": os.path.basename(page) + ".png", "scale": self.scale, "size": f"{{{size[0]},{size[1]}}}"}}))
        return [page + ".plist", page + ".png"]


def single(path, picture, scale):
    """A picture with a file of its own, untrimmed; its scale goes into scales.json."""
    draw.draw([picture], scale)
    width, height = picture.whole(scale)
    pixels = numpy.zeros((height, width, 4), numpy.uint8)
    x, y = picture.trim
    pixels[y:y + picture.pixels.shape[0], x:x + picture.pixels.shape[1]] = picture.pixels
    save(os.path.join(RES, path), pixels)
    scaled(path, scale)
    return [path]


def scaled(path, scale):
    """Notes the pixels a point of a picture that stands in no sheet."""
    scales = os.path.join(RES, "scales.json")
    known = json.load(open(scales)) if os.path.exists(scales) else {}
    known.pop(path, None)
    if scale != 1:
        known[path] = scale
    _put(scales, (json.dumps(known, indent=1, sort_keys=True) + "\n").encode())


def save(path, pixels):
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if pixels[..., 3].min() == 255:
        pixels = pixels[..., :3]
    else:
        pixels = _bled(pixels)
    Image.fromarray(pixels).save(path, optimize=True)


def _bled(pixels):
    """Clear pixels beside a drawing take its colour, so that its edge stays bright when it is scaled."""
    pixels = pixels.copy()
    for _ in range(2):
        known = pixels.any(2)
        todo = ~known
        for dy, dx in ((0, 1), (0, -1), (1, 0), (-1, 0)):
            near = numpy.roll(known, (dy, dx), (0, 1)) & todo
            pixels[near, :3] = numpy.roll(pixels, (dy, dx), (0, 1))[near, :3]
            todo &= ~near
    return pixels


def _pages(pictures):
    """[(size, [(picture, place)])], as few pages as possible and each as small as possible."""
    rest = sorted(pictures, key=lambda p: (-p.pixels.shape[0], -p.pixels.shape[1], p.name))
    while rest:
        best = None
        for width in range(128, LARGEST + 1, 128):
            places, left, height = _pack(rest, width)
            rank = (len(left), width * height)
            if places and (best is None or rank < best[0]):
                best = rank, (width, height), places, left
        if best is None:
            raise SystemExit(f"{rest[0].name} is larger than a sheet")
        _, size, places, rest = best
        yield size, places


def _pack(pictures, width):
    """Each picture goes where it ends highest up, in one of the largest free rectangles (x, y, right, bottom)."""
    free, places, left, height = [(0, 0, width + GAP, LARGEST + GAP)], [], [], 0
    for p in pictures:
        h, w = p.pixels.shape[0] + GAP, p.pixels.shape[1] + GAP
        spots = [(y + h, x, y) for x, y, r, b in free if r - x >= w and b - y >= h]
        if not spots:
            left.append(p)
            continue
        bottom, x, y = min(spots)
        right = x + w
        places.append((p, (x, y)))
        height = max(height, bottom - GAP)
        whole, cut = [], []
        for f in free:
            if f[0] >= right or f[2] <= x or f[1] >= bottom or f[3] <= y:
                whole.append(f)
                continue
            if f[0] < x:
                cut.append((f[0], f[1], x, f[3]))
            if f[2] > right:
                cut.append((right, f[1], f[2], f[3]))
            if f[1] < y:
                cut.append((f[0], f[1], f[2], y))
            if f[3] > bottom:
                cut.append((f[0], bottom, f[2], f[3]))
        cut = list(dict.fromkeys(cut))
        free = whole + [c for c in cut if not any(
            o is not c and o[0] <= c[0] and o[1] <= c[1] and o[2] >= c[2] and o[3] >= c[3] for o in whole + cut)]
    return places, left, height


def _put(path, data):
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, "wb") as file:
        file.write(data)
