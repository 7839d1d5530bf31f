"""Reads a .sheet table: which drawings go into a sheet, under which names (art/README.md tells how to write one)."""
import os
import re

from . import sheet, svg
from .draw import Picture


def build(path):
    """Writes what the table declares; the files written."""
    folder, files, current, scale, source = os.path.dirname(path), [], None, 2, None
    for number, line in enumerate(svg.read(path).splitlines(), 1):
        words = re.split(r"(?:^|\s)#\s", line)[0].split()
        if not words or words[0].startswith("#"):
            continue
        options = dict(w.split("=", 1) for w in words if re.match(r"\w+=", w))
        words = [w for w in words if not re.match(r"\w+=", w)]
        try:
            if words[0] == "sheet":
                files += current.write() if current else []
                scale = float(options.get("scale", 2))
                current = sheet.Sheet(words[1], int(scale) if scale == int(scale) else scale)
            elif words[0] == "from":
                source = words[1]
            elif words[0] == "file":
                for name, drawing in _each(words[1], words[2]):
                    own = float(options.get("scale", scale))
                    files += sheet.single(name + ".png", _picture(folder, source, name, drawing, options), int(own) if own == int(own) else own)
            else:
                for name, drawing in _each(words[0], words[1]):
                    current.add(_picture(folder, source, name, drawing, options))
        except (IndexError, ValueError, AttributeError, OSError) as error:
            raise SystemExit(f"art/{path}:{number}: {line.strip()}: {error}")
    return files + (current.write() if current else [])


def _each(name, drawing):
    """One line may stand for many: Icon_{1-17}  fish/Normal_{}.svg, or {Pole,Hair}."""
    many = re.search(r"{([^}]+)}", name)
    if not many:
        return [(name, drawing)]
    span = re.fullmatch(r"(\d+)-(\d+)", many[1])
    values = [str(v) for v in range(int(span[1]), int(span[2]) + 1)] if span else many[1].split(",")
    return [(name.replace(many[0], v, 1), drawing.replace("{}", v)) for v in values]


def _picture(folder, source, name, drawing, options):
    """DRAWING is FILE, FILE#GROUP, or #GROUP of the file that the last `from` named."""
    path, _, group = drawing.partition("#")
    path = os.path.normpath(os.path.join(folder, path or source))
    root = svg.tree(path)
    box, margins = svg.box_of(root), ()
    hide = options["hide"].split(",") if "hide" in options else ()
    if group:
        first = svg.named(path, group.split(",")[0])
        if first.get("data-size"):
            x, y = (float(v) for v in re.search(r"translate\(([-\d.]+)[ ,]+([-\d.]+)\)", first.get("transform", "translate(0 0)")).groups())
            box = (x, y, *(float(v) for v in first.get("data-size").split()))
        if first.get("data-stretch"):
            margins = tuple(float(v) for v in first.get("data-stretch").split())
        root = svg.keep(root, group.split(","), hide)
    elif hide:
        root = svg.keep(root, (), hide)
    if "box" in options:
        box = tuple(float(v) for v in options["box"].split(","))
    if "margins" in options:
        margins = tuple(float(v) for v in options["margins"].split(","))
    size = box[2:]
    if "size" in options:
        size = tuple(float(v) for v in options["size"].split("x"))
        if len(size) == 1:  # fitted into a square, in the middle
            side = max(box[2:])
            box = (box[0] - (side - box[2]) / 2, box[1] - (side - box[3]) / 2, side, side)
            size *= 2
    if "pad" in options:  # what shines over the edge of the box, in points
        pad = float(options["pad"])
        ux, uy = box[2] / size[0], box[3] / size[1]
        box = (box[0] - pad * ux, box[1] - pad * uy, box[2] + 2 * pad * ux, box[3] + 2 * pad * uy)
        size = (size[0] + 2 * pad, size[1] + 2 * pad)
    text = svg.toned(svg.text_of(root), float(options.get("hue", 0)), options.get("tint"))
    return Picture(os.path.basename(name), text, box, size, margins, int(options.get("fine", 2)), joins="joins" in options)
