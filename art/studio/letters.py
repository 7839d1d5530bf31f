"""Words in the logo's letters, as paths: the drawings need no font."""
import os

from . import svg

FONT = os.path.join(os.path.dirname(svg.ART), "assets", "res", "Common", "Fonts", "LILITAONE-REGULAR.TTF")
_font = None


def glyphs(text, size=100.0, spacing=0.0):
    """[(path, x, width)] and the width of all: each letter with its foot at (0, 0)."""
    global _font
    from fontTools.pens.svgPathPen import SVGPathPen
    from fontTools.pens.transformPen import TransformPen
    from fontTools.ttLib import TTFont
    if _font is None:
        svg.used.add(os.path.relpath(FONT, svg.ART))
        font = TTFont(FONT)
        _font = font, font.getGlyphSet(), font.getBestCmap(), font["head"].unitsPerEm
    font, shapes, names, em = _font
    out, x, k = [], 0.0, size / em
    for letter in text:
        shape = shapes[names[ord(letter)]]
        pen = SVGPathPen(shapes, lambda v: f"{v:.1f}".rstrip("0").rstrip("."))
        shape.draw(TransformPen(pen, (k, 0, 0, -k, 0, 0)))
        out.append((pen.getCommands(), x, shape.width * k))
        x += shape.width * k + spacing
    return out, x - spacing


def line(text, x, y, size, anchor="middle", spacing=0.0):
    """One path: the text on the line y."""
    letters, width = glyphs(text, size, spacing)
    left = x - {"start": 0, "middle": width / 2, "end": width}[anchor]
    return "".join(f'<path transform="translate({left + at:.1f} {y:g})" d="{d}"/>' for d, at, _ in letters if d)
