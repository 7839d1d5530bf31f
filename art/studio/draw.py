"""Pictures: SVG texts become trimmed pixels, several at a time, and each only once."""
import functools
import hashlib
import os
import re
from concurrent.futures import ProcessPoolExecutor
from dataclasses import dataclass, field

import numpy
from PIL import Image, PngImagePlugin

CACHE = os.environ.get("ART_CACHE") or os.path.join(os.environ.get("XDG_CACHE_HOME") or os.path.expanduser("~/.cache"), "brontavel-art")
WORKERS = int(os.environ.get("ART_JOBS") or min(3, os.cpu_count() or 1))
FORMAT = "1"  # raise it when the same text gives other pixels


@dataclass
class Picture:
    """One frame: a drawing, the part of it that is the whole picture, and how large it is on the canvas."""
    name: str
    svg: str
    box: tuple          # x, y, width, height in the drawing's units
    size: tuple         # width, height in points
    margins: tuple = ()  # top, right, bottom, left in points
    fine: int = 2       # drawn this much larger first
    bend: tuple = ()    # (along, size, waves, phase, start): see _bent
    joins: bool = False  # goes on in its neighbours at its left and right
    pixels: object = field(default=None, repr=False)
    trim: tuple = (0, 0)

    def whole(self, scale):
        return max(1, round(self.size[0] * scale)), max(1, round(self.size[1] * scale))


def _draw(job):
    path, svg, box, whole, fine, bend = job
    import cairo
    import gi
    gi.require_version("Rsvg", "2.0")
    from gi.repository import Rsvg
    width, height = whole[0] * fine, whole[1] * fine
    surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    handle = Rsvg.Handle.new_from_data(_framed(svg, box).encode())
    view = Rsvg.Rectangle()
    view.x, view.y, view.width, view.height = 0, 0, width, height
    handle.render_document(cairo.Context(surface), view)
    surface.flush()
    raw = numpy.ndarray((height, width, 4), numpy.uint8, surface.get_data(), strides=(surface.get_stride(), 4, 1))
    bgra = (_bent(raw, *bend) if bend else raw).astype(numpy.float32)
    if fine > 1:
        bgra = bgra.reshape(whole[1], fine, whole[0], fine, 4).mean((1, 3))
    alpha = bgra[..., 3:]
    rgb = numpy.where(alpha > 0, bgra[..., 2::-1] * 255 / numpy.maximum(alpha, 1e-3), 0)
    rgba = numpy.clip(numpy.concatenate([rgb, alpha], 2) + .5, 0, 255).astype(numpy.uint8)
    seen = rgba[..., 3] > 2
    rows, columns = numpy.flatnonzero(seen.any(1)), numpy.flatnonzero(seen.any(0))
    top, left, bottom, right = (rows[0], columns[0], rows[-1] + 1, columns[-1] + 1) if len(rows) else (0, 0, 1, 1)
    note = PngImagePlugin.PngInfo()
    note.add_text("trim", f"{left} {top}")
    os.makedirs(os.path.dirname(path), exist_ok=True)
    Image.fromarray(rgba[top:bottom, left:right]).save(path + f".{os.getpid()}", "png", pnginfo=note, compress_level=1)
    os.replace(path + f".{os.getpid()}", path)


def _bent(pixels, along, size, waves, phase, start):
    """A body in a wave: columns move up and down (along "x") or rows to and fro ("y"), more and more from `start`
    (0 to 1) to the end. `size` is a part of the width."""
    if along == "y":
        return _bent(pixels.transpose(1, 0, 2), "x", size, waves, phase, start).transpose(1, 0, 2)
    height, width = pixels.shape[:2]
    u = numpy.arange(width) / width
    grown = numpy.clip((u - start) / (1 - start), 0, 1)
    shift = numpy.round(width * size * grown * (1.6 - .6 * grown) * numpy.sin(2 * numpy.pi * (waves * u - phase))).astype(int)
    rows = numpy.arange(height)[:, None] + shift[None, :]
    inside = (rows >= 0) & (rows < height)
    return numpy.where(inside[..., None], pixels[numpy.clip(rows, 0, height - 1), numpy.arange(width)[None, :]], 0)


def _framed(svg, box):
    """The drawing, showing exactly the box."""
    head = re.search(r"<svg[^>]*>", svg)[0]
    bare = re.sub(r'\s(viewBox|width|height|preserveAspectRatio|overflow)="[^"]*"', "", head)
    return svg.replace(head, f'{bare[:-1]} viewBox="{" ".join(f"{v:g}" for v in box)}" preserveAspectRatio="none">', 1)


@functools.cache
def _pool():
    """Drawing is done by helpers only: a process that has drawn can't be copied any more."""
    return ProcessPoolExecutor(WORKERS)


def draw(pictures, scale):
    """Fills in `pixels` (RGBA, trimmed) and `trim` (their place in the whole picture) of each."""
    jobs, paths = {}, []
    for p in pictures:
        key = hashlib.sha1(repr((FORMAT, p.svg, p.box, p.whole(scale), p.fine, *([p.bend] if p.bend else []))).encode()).hexdigest()
        path = os.path.join(CACHE, key[:2], key + ".png")
        paths.append(path)
        if not os.path.exists(path):
            jobs[path] = (path, p.svg, p.box, p.whole(scale), p.fine, p.bend)
    if jobs:
        list(_pool().map(_draw, jobs.values()))
    for p, path in zip(pictures, paths):
        with Image.open(path) as image:
            p.trim = tuple(int(v) for v in image.text["trim"].split())
            p.pixels = numpy.asarray(image.convert("RGBA"))
    return len(jobs)
