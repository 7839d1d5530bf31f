"""Drawings as text: take a file, keep some of its groups, mix several, recolour."""
import copy
import glob
import os
import re
import xml.etree.ElementTree as ET

ART = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
SVG, XLINK = "{http://www.w3.org/2000/svg}", "{http://www.w3.org/1999/xlink}"
ET.register_namespace("", SVG[1:-1])
ET.register_namespace("xlink", XLINK[1:-1])
SERVERS = {SVG + tag for tag in ("defs", "linearGradient", "radialGradient", "clipPath", "mask", "filter", "pattern", "symbol", "style")}

used = set()  # files read so far, from art/, and patterns of names looked for: what a recipe depends on
_texts, _trees = {}, {}  # a text stands with the other files in it


def read(path):
    """The text of a file in art/, and in it the drawings that it shows as <image href="OTHER.svg">; remembers
    that they were used."""
    if path not in _texts:
        with open(os.path.join(ART, path)) as file:
            _texts[path] = _with_shown(file.read(), os.path.dirname(path))
    text, shown = _texts[path]
    used.add(path)
    for other in shown:
        read(other)
    return text


def files(pattern):
    """The files in art/ with such names; remembers that another one would count."""
    used.add(pattern)
    return glob.glob(pattern, root_dir=ART)


def _with_shown(text, folder):
    shown = {}

    def use(image):
        other = os.path.normpath(os.path.join(folder, image[1]))
        shown[other] = "shown-" + os.path.basename(other).removesuffix(".svg")
        return f'<use href="#{shown[other]}"'

    text = re.sub(r'<image href="([^"]+\.svg)"', use, text)
    symbols = "".join(f'<symbol id="{name}" viewBox="{" ".join(f"{v:g}" for v in box_of(tree(other)))}" overflow="visible">'
                      f'{prefixed(other, name)}</symbol>' for other, name in shown.items())
    return re.sub(r"</svg>\s*$", f"<defs>{symbols}</defs></svg>", text) if shown else text, list(shown)


def tree(path):
    """The file as elements. Copy before changing anything."""
    text = read(path)
    if path not in _trees:
        _trees[path] = ET.fromstring(text)
    return _trees[path]


def named(path, name):
    for element in tree(path).iter():
        if element.get("id") == name:
            return element
    raise SystemExit(f"{path}: no group named {name}")


def box_of(root):
    """(x, y, width, height) of what a drawing shows."""
    if root.get("viewBox"):
        return tuple(float(v) for v in re.split(r"[\s,]+", root.get("viewBox").strip()))
    return 0.0, 0.0, float(root.get("width").removesuffix("px")), float(root.get("height").removesuffix("px"))


def text_of(root):
    return ET.tostring(root, encoding="unicode")


def keep(root, names, hide=()):
    """A copy with nothing but the named groups (everything if there are none), each in its place."""
    root, names, hide = copy.deepcopy(root), set(names), set(hide)

    def prune(element):
        inside = False
        for child in list(element):
            name = child.get("id")
            if child.tag in SERVERS:
                continue
            if name in hide:
                element.remove(child)
            elif not names or name in names:
                child.attrib.pop("display", None)
                if hide:
                    strip(child)
                inside = True
            elif prune(child):
                child.attrib.pop("display", None)
                inside = True
            else:
                element.remove(child)
        return inside

    def strip(element):
        for child in list(element):
            if child.get("id") in hide:
                element.remove(child)
            else:
                strip(child)

    if names or hide:
        prune(root)
    return root


def prefixed(path, prefix):
    """The inside of a file with ids of its own, to be set into another drawing."""
    text = re.sub(r'(\bid="|url\(#|href="#)', rf"\g<1>{prefix}-", read(path))
    return re.search(r"<svg[^>]*>(.*)</svg>", text, re.S)[1]


def place(path, x, y, size, prefix="base"):
    """A whole file as a square part of another drawing, its upper left corner at (x, y)."""
    x0, y0, w, h = box_of(tree(path))
    return (f'<svg x="{x:g}" y="{y:g}" width="{size:g}" height="{size:g}" viewBox="{x0:g} {y0:g} {w:g} {h:g}" '
            f'overflow="visible">{prefixed(path, prefix)}</svg>')


def sheet_of(width, height, body, x=0, y=0):
    """A drawing from its inside."""
    return (f'<svg xmlns="{SVG[1:-1]}" xmlns:xlink="{XLINK[1:-1]}" viewBox="{x:g} {y:g} {width:g} {height:g}">{body}</svg>')


def tone(inner, hue=0, tint=""):
    """Elements with their hues turned (degrees), or painted over: "#rrggbb*0.6"."""
    paint = ""
    if tint:
        colour, _, much = tint.partition("*")
        paint = (f'<feFlood flood-color="{colour}" flood-opacity="{much or 1}" result="paint"/>'
                 '<feBlend in="paint" in2="turned" mode="color"/><feComposite operator="in" in2="SourceGraphic"/>')
    return (f'<filter id="tone" x="-.1" y="-.1" width="1.2" height="1.2" color-interpolation-filters="sRGB">'
            f'<feColorMatrix type="hueRotate" values="{hue}" result="turned"/>{paint}</filter><g filter="url(#tone)">{inner}</g>')


def toned(text, hue=0, tint=""):
    """The same for a whole drawing."""
    if not hue and not tint:
        return text
    head, body = re.match(r"(.*?<svg[^>]*>)(.*)</svg>", text, re.S).groups()
    return f"{head}{tone(body, hue, tint)}</svg>"
