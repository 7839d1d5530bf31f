"""Captions in the logo's lettering, letter by letter, so that they can bounce."""
GOLD = ("#FFF7C2", "#FFD64F", "#FFB52E", "#FF8A3C")
SHAPES = {  # colours of a caption: face from above, depth
    "gold": (GOLD, "#B9481A"), "leaf": (("#F4FFC8", "#B6EE5A", "#6CC93E", "#2E9A46"), "#1B6B3A"),
    "coral": (("#FFE3D6", "#FF9C7E", "#FF5A5F", "#D9304E"), "#8A1738"), "sea": (("#EAFBFF", "#8FE3FA", "#3FB0EC", "#1F78C4"), "#124A7C"),
}


def letter(path, size, tone, room):
    """(back, face) of one letter: the dark edge lies behind all faces. The letter's foot is at (room, room + size)."""
    colours, depth = SHAPES[tone]
    k = size / 150
    stops = "".join(f'<stop offset="{o}" stop-color="{c}"/>' for o, c in zip((0, .42, .75, 1), colours))
    face = f'<linearGradient id="face" gradientUnits="userSpaceOnUse" x1="0" y1="{-size * .72:.0f}" x2="0" y2="0">{stops}</linearGradient>'

    def use(dy, fill, width=0):
        edge = f' stroke="{fill}" stroke-width="{width * k:g}" stroke-linejoin="round"' if width else ""
        return f'<path d="{path}" transform="translate(0 {dy * k:g})" fill="{fill}"{edge}/>'

    place = f'<g transform="translate({room} {room + size})">'
    back = use(14, "#081B2E", 38) + use(0, "#3C9BD0", 38) + use(4, "#12324F", 33)
    front = use(7, depth, 5) + use(0, "#FFF9DA", 5) + use(2, "url(#face)")
    return f"{place}{back}</g>", f"{face}{place}{front}</g>"
