#!/usr/bin/python3
"""Makes the fonts under assets/: run it by hand when a font changes (python3-fonttools, python3-cairo, fonts-nanum,
fonts-lato, fonts-noto-color-emoji, npm).

Nanum, Lato and Lilita One go in whole, as their licence asks. The Japanese and Chinese ones are cut down to the letters that
people write, also in names, without hints; emoji to the common ones. `locale/XX/Common/Fonts` says which font a language looks in
first. Korean has Lato's full stops and numbers, too: in Nanum they lie below the line, and 1.5 reads like 1,5.
"""
import glob
import os
import subprocess
import tempfile

import cairo
from fontTools import subset
from fontTools.pens.basePen import BasePen
from fontTools.ttLib import TTFont

HERE = os.path.dirname(os.path.abspath(__file__))
ASSETS = os.path.join(HERE, "..", "..", "assets")
FONTS = os.path.join(ASSETS, "res", "Common", "Fonts")
NANUM = "/usr/share/fonts/truetype/nanum/NanumGothicBold.ttf"  # fonts-nanum
LATO = "/usr/share/fonts/truetype/lato/Lato-Bold.ttf"  # fonts-lato
COMMON = {*range(0x20, 0x250), *range(0x2010, 0x2040), *range(0x2190, 0x2194), 0x20AC, 0x25A3, 0x25CB, 0x25CF, 0x2605, 0x2606, 0x2665, 0xA5,
          *range(0x3000, 0x3100), *range(0xFF01, 0xFF5F)}
# (language, file, npm package, font in it, the encodings whose letters it keeps)
CUT = (("jp", "NasuM-Bold-20141215.ttf", "m-plus-rounded-1c", "700Bold/MPLUSRounded1c_700Bold.ttf", ("cp932", "shift_jisx0213")),
       ("cn", "NotoSansSC-Bold.ttf", "noto-sans-sc", "700Bold/NotoSansSC_700Bold.ttf", ("gbk",)),
       ("tw", "NotoSansTC-Bold.ttf", "noto-sans-tc", "700Bold/NotoSansTC_700Bold.ttf", ("big5", "big5hkscs")))
# The rounded Japanese font lacks rare letters of names; this one has them.
RARE_JAPANESE = "NotoSansJP-Rare.ttf", "noto-sans-jp", "700Bold/NotoSansJP_700Bold.ttf"
EMOJI = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf"  # fonts-noto-color-emoji
COMMON_EMOJI = {
    *range(0x1F600, 0x1F650), *range(0x1F910, 0x1F930), *range(0x1F970, 0x1F97B),  # faces and gestures
    *range(0x1F442, 0x1F452), *range(0x1F918, 0x1F920), 0x270A, 0x270B, 0x270C, 0x261D, 0x1F4AA, 0x1F4A9, 0x1F47B, 0x1F47D, 0x1F480, 0x1F916,
    *range(0x1F493, 0x1F4A0), 0x2764, 0x1F5A4, 0x1F90D, 0x1F90E, 0x1F9E1, 0x1F48B, 0x1F48E, 0x1F4A2, 0x1F4A4, 0x1F4A5, 0x1F4A6, 0x1F4A8, 0x1F4AF,
    *range(0x1F400, 0x1F43F), *range(0x1F980, 0x1F99A), 0x1F9AD, 0x1FAB8, 0x1FABC,  # animals, those of the sea first
    *range(0x1F330, 0x1F384), *range(0x1F950, 0x1F96D), 0x1F9C1, 0x1F9C3, 0x2615,  # food, plants, feasts
    0x1F384, 0x1F385, 0x1F386, 0x1F387, 0x1F388, 0x1F389, 0x1F38A, 0x1F381, 0x1F3A3, 0x1F3A4, 0x1F3A5, 0x1F3AE, 0x1F3AF, 0x1F3B5, 0x1F3B6,
    0x1F3C1, 0x1F3C6, 0x1F3C5, 0x1F947, 0x1F948, 0x1F949, 0x1F3D6, 0x1F3DD, 0x1F3E0, 0x1F3F0, 0x1F3C4, 0x1F3CA, 0x1F6A3,
    0x1F30A, 0x1F308, 0x1F319, 0x1F31E, 0x1F31F, 0x1F320, 0x2600, 0x2601, 0x2602, 0x2614, 0x26A1, 0x2744, 0x26C4, 0x1F525, 0x1F4A7, 0x2728, 0x2B50,
    0x1F680, 0x1F6A2, 0x1F6A4, 0x26F5, 0x2693, 0x2708, 0x1F697, 0x1F381, 0x1F4B0, 0x1F4B8, 0x1F4F1, 0x1F4F7, 0x1F4E3, 0x1F512, 0x1F514,
    0x2705, 0x274C, 0x274E, 0x2753, 0x2757, 0x1F192, 0x1F197, 0x1F198, 0x1F199, 0x1F51D, 0x23F0, 0x231B, 0x1F440, 0x1F9E0,
    *range(0x1F464, 0x1F47A), 0x1F483, 0x1F57A, 0x1F3C3, 0x1F9DC, *range(0x1F1E6, 0x1F200),  # people; the letters of flags
    *range(0x1FAE0, 0x1FAE9), *range(0x1FAF0, 0x1FAF9), *range(0x1FA75, 0x1FA78), 0x2639, 0x263A, 0x2763, 0x203C, 0x2049,
    0x1F4AB, 0x1F4AC, 0x1F4AD, 0x1F6DF, 0x1FA9D, 0x26BD, 0x1F3C0, 0x26C5, 0x2B55, 0x2620, 0x1F3F4,
    0x1F99E, 0x1F9A6, 0x1F6F6, 0x1F6E5, 0x1F305, 0x1F937, 0x1F490}  # a lobster, an otter, boats, sunrise; a shrug, flowers


def letters(encodings):
    """Every letter of these two-byte encodings."""
    for encoding in encodings:
        for high in range(0x81, 0xFF):
            for low in range(0x40, 0xFF):
                try:
                    yield ord(bytes((high, low)).decode(encoding))
                except (UnicodeDecodeError, TypeError):
                    pass


def written(language):
    """Every letter of the game's own texts: a fish may have a name that is in no frequent half."""
    for path in glob.glob(os.path.join(ASSETS, "locale", language, "*.json")):
        with open(path, encoding="utf-8") as texts:
            yield from map(ord, texts.read())


def fetch(package, font, folder):
    if not os.path.isdir(os.path.join(folder, package)):
        os.makedirs(os.path.join(folder, package))
        name = subprocess.run(["npm", "pack", "--silent", f"@expo-google-fonts/{package}"], cwd=folder, check=True, capture_output=True, text=True).stdout.strip()
        subprocess.run(["tar", "xzf", name, "-C", package, "--strip", "1"], cwd=folder, check=True)
    return os.path.join(folder, package, font)


def licence(source, name):
    with open(source) as text, open(os.path.join(FONTS, f"LICENSE-{name}"), "w") as out:
        out.write(text.read())


def cut(source, target, kept):
    options = subset.Options(hinting=False, layout_features=["kern"], name_IDs=["*"], notdef_outline=True)
    font = subset.load_font(source, options)
    cutter = subset.Subsetter(options)
    cutter.populate(unicodes=kept)
    cutter.subset(font)
    subset.save_font(font, target, options)


# --- numbers made of pictures ----------------------------------------------------------------
SCALE = 2  # pixels a point, as in scales.json


class Ink(BasePen):
    """Draws a letter into a cairo path."""

    def __init__(self, glyphs, ctx, x, y, k):
        super().__init__(glyphs)
        self.ctx, self.at = ctx, lambda p: (x + p[0] * k, y - p[1] * k)

    def _moveTo(self, p):
        self.ctx.move_to(*self.at(p))

    def _lineTo(self, p):
        self.ctx.line_to(*self.at(p))

    def _curveToOne(self, a, b, c):
        self.ctx.curve_to(*self.at(a), *self.at(b), *self.at(c))

    def _closePath(self):
        self.ctx.close_path()


def numbers(name, text, size, top, bottom):
    """A .fnt with its sheet: letters in two colours from top to bottom, with a navy edge of a fifth of their size."""
    size, edge = size * SCALE, size * SCALE * 0.2
    font = TTFont(os.path.join(FONTS, "LILITAONE-REGULAR.TTF"))
    glyphs, cmap, k = font.getGlyphSet(), font.getBestCmap(), size / font["head"].unitsPerEm
    step = {c: glyphs[cmap[ord(c)]].width * k for c in text}
    row, gap = round(size * 1.1 + edge), 4
    width = sum(round(step[c] + edge) + gap for c in text)
    surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, row)
    ctx, x, lines = cairo.Context(surface), 0, []
    base = round(size * 0.84 + edge / 2)
    ctx.set_line_join(cairo.LINE_JOIN_ROUND)
    for c in text:
        w = round(step[c] + edge)
        glyphs[cmap[ord(c)]].draw(Ink(glyphs, ctx, x + edge / 2, base, k))
        ctx.set_source_rgb(0x12 / 255, 0x32 / 255, 0x4F / 255)
        ctx.set_line_width(edge)
        ctx.stroke_preserve()
        fill = cairo.LinearGradient(0, base - size * 0.72, 0, base)
        for stop, colour in ((0.1, top), (0.95, bottom)):
            fill.add_color_stop_rgb(stop, *(int(colour[k:k + 2], 16) / 255 for k in (1, 3, 5)))
        ctx.set_source(fill)
        ctx.fill()
        lines.append(f"char id={ord(c)} x={x} y=0 width={w} height={row} xoffset={-round(edge / 2)} yoffset=0 xadvance={round(step[c] + edge * 0.1)} page=0 chnl=15")
        x += w + gap
    surface.write_to_png(os.path.join(FONTS, f"{name}.png"))
    with open(os.path.join(FONTS, f"{name}.fnt"), "w") as file:
        file.write(f'info face="Lilita One" size={size}\ncommon lineHeight={row} base={base} scaleW={width} scaleH={row} pages=1\n'
                   f'page id=0 file="{name}.png"\nchars count={len(text)}\n' + "\n".join(lines) + "\n")


def main():
    os.makedirs(FONTS, exist_ok=True)
    with tempfile.TemporaryDirectory() as folder:
        for name, source in (("NanumGothicBold.ttf", NANUM), ("Lato-Bold.ttf", LATO),
                             ("LILITAONE-REGULAR.TTF", fetch("lilita-one", "400Regular/LilitaOne_400Regular.ttf", folder))):
            with open(source, "rb") as font, open(os.path.join(FONTS, name), "wb") as out:
                out.write(font.read())
        licence("/usr/share/doc/fonts-nanum/copyright", "NanumGothic.txt")
        licence("/usr/share/doc/fonts-lato/copyright", "Lato.txt")
        licence(os.path.join(folder, "lilita-one", "LICENSE_FONT"), "LilitaOne.txt")
        for language, name, package, font, encodings in CUT:
            cut(fetch(package, font, folder), os.path.join(FONTS, name), COMMON | {*letters(encodings), *written(language)})
            licence(os.path.join(folder, package, "LICENSE_FONT"), font.split("/")[1].split("_")[0] + ".txt")
        rounded = TTFont(os.path.join(FONTS, CUT[0][1])).getBestCmap()
        name, package, font = RARE_JAPANESE
        cut(fetch(package, font, folder), os.path.join(FONTS, name), {*letters(CUT[0][4]), *map(ord, "𠮷𠮟")} - {*rounded})
        licence(os.path.join(folder, package, "LICENSE_FONT"), "NotoSansJP.txt")
        cut(EMOJI, os.path.join(FONTS, "NotoColorEmoji.ttf"), COMMON_EMOJI)
        licence("/usr/share/doc/fonts-noto-color-emoji/copyright", "NotoColorEmoji.txt")
    for language, font in (("en", "Lato-Bold.ttf"), ("ko", "Lato-Bold.ttf"), *(row[:2] for row in CUT)):
        own = os.path.join(ASSETS, "locale", language, "Common", "Fonts", "NanumGothicBold.ttf")
        os.makedirs(os.path.dirname(own), exist_ok=True)
        if os.path.lexists(own):
            os.remove(own)
        os.symlink(f"../../../../res/Common/Fonts/{font}", own)
    numbers("BossDamage", "0123456789-,+x", 40, "#FFF1B8", "#FFC83D")
    numbers("Combo", "0123456789-,+x", 84, "#FFE27C", "#FF9D2E")


if __name__ == "__main__":
    main()
