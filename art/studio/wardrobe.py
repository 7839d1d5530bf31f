"""The angler's puppet and what it wears (angler/wardrobe.md): every picture on one grid of 640 x 560 units."""
import copy
import glob
import os
import re
import xml.etree.ElementTree as ET

from . import svg

SVG, HREF = svg.SVG, svg.XLINK + "href"
GRID = (0, 0, 640, 560)
SHARED = ("soft-l", "soft-m", "soft-s", "skin-l", "skin-s", "glow")  # the same filters in every file
SKIN = {"cat": "#FFDABD", "dog": "#F8CBA2"}
FAMILY = {"head": "hair", "body": "costume", "hand-up": "costume", "hand-down": "costume"}  # else named as the layer
PUPPET = "angler/angler.svg"
_files = {}


def load(path):
    """The named elements of a file; what its <defs> hold gets the file's name, so that files can be mixed."""
    text = svg.read(path)
    if path not in _files:
        own = os.path.basename(path)[:-4]
        for name in re.findall(r'id="([^"]+)"', text[:text.index("</defs>")]):
            if name not in SHARED:
                text = re.sub(rf'(#|id="){name}(?=[")])', rf"\g<1>{own}-{name}", text)
        root = ET.fromstring(text)
        _files[path] = {e.get("id"): e for e in root.iter() if e.get("id")} | {"svg": root}
    return _files[path]


def file_of(family, number):
    found = glob.glob(f"{svg.ART}/angler/pieces/{family}-{number:02d}-*.svg")
    return os.path.relpath(found[0], svg.ART)


def filled(group, form):
    """A copy of the group for one form: slots hold the puppet's own parts, the other form's groups are gone."""
    group, puppet = copy.deepcopy(group), load(PUPPET)
    other = "dog-" if form == "cat" else "cat-"
    for parent in list(group.iter()):
        for child in list(parent):
            name = child.get("id", "")
            if name.startswith((other, "slot-" + other)):
                parent.remove(child)
            elif name.startswith("slot-"):
                child.append(copy.deepcopy(puppet[f"{form}-{name[5:].removeprefix(form + '-')}"]))
            elif child.tag == SVG + "use" and child.get(HREF)[1:] in puppet:
                parent[list(parent).index(child)] = copy.deepcopy(puppet[child.get(HREF)[1:]])
    return group


def drawing(elements, paths, form="cat", box=GRID):
    """Elements as one drawing, with the definitions of the files they come from."""
    root = ET.Element(SVG + "svg", viewBox=" ".join(f"{v:g}" for v in box))
    defs = ET.SubElement(root, SVG + "defs")
    defs.extend({d.get("id"): d for path in paths for d in load(path)["svg"].find(SVG + "defs")}.values())
    ET.SubElement(root, SVG + "g", color=SKIN[form]).extend(elements)
    return svg.text_of(root)


def worn(layers, form, number):
    """Layers of one piece, back to front, in one picture."""
    if isinstance(layers, str):
        layers = [layers]
    path = file_of(FAMILY.get(layers[0], layers[0]), number)
    return drawing([filled(load(path)[layer], form) for layer in layers], [PUPPET, path], form)


def icon_box(family, number):
    """The cut for an icon."""
    found = load(file_of(family, number))
    return svg.box_of(found.get("icon", found["svg"]))


def count(family):
    return len(svg.files(f"angler/pieces/{family}-*.svg"))
