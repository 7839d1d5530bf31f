#!/usr/bin/env python3
"""Draws the fish of Brontavel.

    python3 art/fish/draw.py     writes fish/NAME.svg and pet/NAME.svg for every entry of cast() and pets()

A fish is a body (BODIES), colours (COLOURS), a tail (TAILS), fins, marks, a face and things it
wears (THINGS). Every place on a skin is written (t, s): t runs from the nose (0) to the tail (1),
s from the back (-1) over the middle (0) to the belly (1). So each part fits every body.
"""
import math
import os
import re
import sys


# ------------------------------------------------------------------ curves

def num(v):
    text = f"{v:.1f}".rstrip("0").rstrip(".")
    return "0" if text in ("-0", "") else text


def pt(p):
    return f"{num(p[0])} {num(p[1])}"


def smooth(points, closed=True):
    """A soft curve through the points (Catmull-Rom, written as cubic curves)."""
    n = len(points)
    get = (lambda i: points[i % n]) if closed else (lambda i: points[min(max(i, 0), n - 1)])
    d = "M" + pt(points[0])
    for i in range(n if closed else n - 1):
        a, b, c, e = get(i - 1), get(i), get(i + 1), get(i + 2)
        d += f"C{pt((b[0] + (c[0] - a[0]) / 6, b[1] + (c[1] - a[1]) / 6))} " \
             f"{pt((c[0] - (e[0] - b[0]) / 6, c[1] - (e[1] - b[1]) / 6))} {pt(c)}"
    return d + ("Z" if closed else "")


def sharp(points, closed=True):
    return "M" + "L".join(pt(p) for p in points) + ("Z" if closed else "")


def along(line, t):
    """The point at t (0 to 1) of a soft curve through the points of a line."""
    n = len(line) - 1
    t = min(max(t, 0), 1) * n
    i = min(int(t), n - 1)
    u = t - i
    a, b, c, e = line[max(i - 1, 0)], line[i], line[i + 1], line[min(i + 2, n)]
    return tuple(.5 * (2 * b[k] + (c[k] - a[k]) * u + (2 * a[k] - 5 * b[k] + 4 * c[k] - e[k]) * u * u
                       + (3 * b[k] - a[k] - 3 * c[k] + e[k]) * u ** 3) for k in (0, 1))


class Body:
    """Rows of (x, y, up, down) from nose to tail: the spine, and how far back and belly lie from it."""

    def __init__(self, rows):
        self.mid = [(x, y) for x, y, _, _ in rows]
        self.back, self.belly = [], []
        for i, (x, y, up, down) in enumerate(rows):
            a, b = self.mid[max(i - 1, 0)], self.mid[min(i + 1, len(rows) - 1)]
            length = math.dist(a, b)
            nx, ny = (b[1] - a[1]) / length, (a[0] - b[0]) / length
            self.back.append((x + nx * up, y + ny * up))
            self.belly.append((x - nx * down, y - ny * down))

    def outline(self):
        return self.back + self.belly[::-1]

    def at(self, t, s=0.0):
        m, e = along(self.mid, t), along(self.back if s < 0 else self.belly, t)
        return m[0] + (e[0] - m[0]) * abs(s), m[1] + (e[1] - m[1]) * abs(s)

    def off(self, t, side, away, lean=0):
        """A point `away` outside the skin (side -1 back, 1 belly), leaning towards the tail."""
        m, e = self.at(t), self.at(t, side)
        a, b = self.at(t - .04), self.at(t + .04)
        r, d = math.dist(m, e) or 1, math.dist(a, b) or 1
        return (e[0] + (e[0] - m[0]) / r * away + (b[0] - a[0]) / d * lean,
                e[1] + (e[1] - m[1]) / r * away + (b[1] - a[1]) / d * lean)


# ------------------------------------------------------------------ tables

BODIES = {
    "slim":    [(10, 66, 3, 3), (18, 65, 13, 11), (36, 64, 20, 19), (58, 64, 20, 21), (79, 64, 12, 13), (95, 64, 5, 5)],
    "torpedo": [(8, 67, 4, 4), (18, 65, 17, 14), (38, 64, 26, 24), (60, 64, 25, 25), (82, 64, 13, 13), (97, 64, 5, 5)],
    "oval":    [(10, 68, 4, 4), (18, 66, 17, 14), (36, 64, 28, 25), (58, 64, 29, 28), (78, 64, 18, 18), (94, 64, 7, 7)],
    "round":   [(9, 66, 6, 6), (17, 65, 22, 20), (34, 64, 35, 33), (54, 64, 37, 36), (74, 64, 27, 27), (90, 64, 10, 10)],
    "ball":    [(8, 64, 9, 9), (16, 64, 26, 26), (32, 64, 39, 39), (52, 64, 43, 43), (72, 64, 37, 37), (88, 64, 22, 22), (95, 64, 9, 9)],
    "disc":    [(10, 67, 5, 5), (18, 66, 20, 17), (34, 64, 40, 37), (54, 64, 47, 46), (74, 64, 36, 36), (90, 64, 10, 10)],
    "sail":    [(10, 68, 4, 4), (20, 66, 16, 14), (38, 64, 34, 31), (58, 63, 46, 44), (74, 63, 34, 33), (86, 64, 11, 11)],
    "flat":    [(8, 68, 6, 5), (18, 66, 21, 15), (40, 65, 31, 26), (64, 65, 30, 27), (84, 64, 16, 15), (96, 64, 7, 7)],
    "box":     [(13, 64, 14, 14), (18, 64, 27, 27), (36, 64, 32, 32), (58, 64, 32, 32), (77, 64, 29, 29), (86, 64, 13, 13)],
    "long":    [(8, 60, 4, 5), (18, 61, 13, 15), (40, 63, 18, 20), (64, 64, 18, 20), (86, 64, 12, 13), (102, 64, 6, 6)],
    "needle":  [(4, 60, 2, 2), (24, 62, 4, 4), (38, 63, 13, 12), (58, 64, 16, 16), (82, 64, 12, 12), (100, 64, 5, 5)],
    "wedge":   [(8, 68, 9, 9), (17, 67, 24, 20), (34, 66, 31, 27), (54, 65, 26, 25), (78, 64, 15, 15), (97, 64, 7, 7)],
    "hump":    [(10, 72, 7, 6), (16, 68, 27, 17), (32, 65, 37, 26), (54, 64, 33, 29), (76, 64, 19, 19), (94, 64, 8, 8)],
    "moon":    [(10, 64, 5, 5), (17, 64, 24, 22), (36, 64, 38, 37), (60, 64, 40, 40), (80, 64, 35, 35), (88, 64, 16, 16)],
    "shark":   [(3, 58, 3, 4), (15, 61, 15, 13), (36, 65, 27, 24), (58, 65, 28, 25), (80, 62, 15, 15), (102, 58, 6, 6)],
    "whale":   [(6, 72, 9, 9), (12, 73, 25, 19), (34, 72, 37, 27), (60, 70, 30, 25), (82, 62, 15, 15), (98, 47, 8, 8), (106, 34, 5, 5)],
    "jaw":     [(9, 70, 14, 16), (16, 69, 32, 29), (36, 67, 39, 35), (58, 65, 32, 30), (80, 64, 17, 17), (96, 64, 8, 8)],
    "ray":     [(8, 64, 6, 6), (17, 64, 15, 15), (32, 64, 24, 24), (50, 64, 47, 47), (62, 64, 44, 44), (72, 64, 20, 20), (86, 64, 5, 5), (104, 61, 2, 2), (120, 54, 1, 1)],
    "eel":     [(8, 46, 6, 7), (17, 44, 14, 14), (34, 48, 14, 14), (50, 66, 13, 13), (68, 78, 12, 12), (88, 70, 10, 10), (102, 52, 7, 7), (112, 42, 2, 2)],
    "coil":    [(8, 42, 6, 8), (17, 39, 15, 16), (36, 40, 17, 17), (54, 60, 15, 15), (62, 86, 14, 14), (84, 100, 13, 13), (104, 84, 10, 10), (106, 60, 7, 7), (116, 44, 2, 2)],
    "moray":   [(4, 36, 7, 9), (15, 31, 17, 16), (36, 32, 20, 19), (55, 50, 17, 17), (56, 76, 16, 16), (66, 98, 15, 15), (88, 104, 13, 13), (106, 92, 9, 9), (116, 76, 3, 3)],
    "wave":    [(6, 62, 7, 8), (15, 58, 17, 16), (32, 60, 18, 18), (46, 76, 15, 15), (62, 84, 13, 13), (76, 70, 12, 12), (88, 52, 11, 11), (104, 54, 8, 8), (118, 68, 2, 2)],
    "dragon":  [(2, 78, 6, 7), (10, 74, 11, 11), (24, 66, 19, 16), (38, 50, 17, 15), (48, 30, 13, 13), (66, 25, 13, 13), (76, 48, 14, 14), (76, 78, 13, 13), (91, 97, 11, 11), (110, 88, 8, 8), (118, 68, 3, 3)],
    "octopus": [(8, 54, 10, 10), (16, 52, 26, 24), (34, 48, 36, 34), (54, 50, 35, 34), (70, 58, 24, 24), (80, 64, 12, 12)],
    "squid":   [(4, 58, 2, 2), (18, 59, 13, 13), (38, 61, 21, 21), (58, 63, 23, 23), (74, 65, 19, 19), (84, 66, 17, 17)],
    "tin":     [(11, 64, 16, 16), (16, 64, 27, 27), (36, 64, 32, 32), (60, 64, 32, 32), (80, 64, 27, 27), (87, 64, 14, 14)],
    "bat":     [(12, 70, 6, 6), (20, 68, 21, 18), (37, 66, 31, 27), (56, 66, 29, 26), (73, 66, 17, 16), (84, 66, 7, 7)],
    "cloak":   [(6, 62, 7, 8), (15, 61, 21, 20), (34, 62, 27, 25), (56, 63, 22, 21), (80, 64, 12, 12), (98, 64, 5, 5)],
    "dome":    [(9, 88, 10, 12), (15, 87, 26, 22), (34, 86, 47, 27), (60, 86, 56, 28), (86, 86, 47, 27), (105, 87, 26, 22), (111, 88, 10, 12)],
    "globe":   [(14, 66, 12, 12), (21, 66, 29, 29), (38, 66, 43, 43), (60, 66, 48, 48), (82, 66, 43, 43), (99, 66, 29, 29), (106, 66, 12, 12)],
    "horse":   [(16, 46, 5, 5), (28, 43, 6, 6), (40, 36, 13, 13), (57, 34, 16, 13), (70, 46, 14, 11), (72, 64, 16, 19), (68, 82, 14, 17),
                (63, 98, 10, 11), (56, 112, 7, 7), (44, 117, 6, 6), (36, 108, 5, 5), (43, 101, 3, 3)],
}

# light, middle and deep tone
COLOURS = {
    "sun":    ("#FFEC7F", "#FFC62B", "#F5831F"),
    "amber":  ("#FFC46B", "#FF9526", "#EC5426"),
    "coral":  ("#FF9E7D", "#FF6548", "#DB2F5E"),
    "rose":   ("#FFBAD4", "#FF78A8", "#D4409C"),
    "plum":   ("#DDA5FF", "#A760F0", "#6336C4"),
    "indigo": ("#8E9BFF", "#5563EE", "#3830AE"),
    "sky":    ("#86E0FF", "#35A9F5", "#2B5CDB"),
    "teal":   ("#85F3DD", "#24C0B0", "#117A9B"),
    "leaf":   ("#CDF078", "#7CC93F", "#259562"),
    "sand":   ("#FFEFCB", "#F3CE92", "#CF9160"),
    "bark":   ("#D9A47C", "#A9714F", "#6A3F45"),
    "steel":  ("#DCE9F4", "#98B2CA", "#566C9A"),
    "pearl":  ("#FFFFFF", "#F4F1FA", "#BDB6E2"),
    "ice":    ("#F2FDFF", "#A9E8FA", "#5FA4E6"),
    "ink":    ("#8272AC", "#4A3F70", "#261E49"),
    "gold":   ("#FFF3A6", "#FFC83D", "#E5841F"),
    "red":    ("#FF8E86", "#F0384F", "#A91C57"),
    "dark":   ("#6E608F", "#3D3259", "#221A3C"),
    "silver": ("#FFFFFF", "#CBD8E6", "#8497B8"),
    "wood":   ("#D99C6A", "#A5673F", "#6E3F36"),
}

# outlines right of the tail root, in units of half the tail's height; doubled points make corners
TAILS = {
    "fork":  [(-.2, -.14), (.35, -.45), (.92, -1), (.92, -1), (.74, -.42), (.6, 0), (.74, .42), (.92, 1), (.92, 1), (.35, .45), (-.2, .14)],
    "fan":   [(-.2, -.18), (.35, -.55), (.85, -.9), (1, -.45), (1.02, 0), (1, .45), (.85, .9), (.35, .55), (-.2, .18)],
    "moon":  [(-.2, -.12), (.22, -.42), (.7, -1), (.7, -1), (.56, -.45), (.48, 0), (.56, .45), (.7, 1), (.7, 1), (.22, .42), (-.2, .12)],
    "shark": [(-.2, -.14), (.2, -.4), (.85, -1.25), (.85, -1.25), (.66, -.5), (.5, -.02), (.66, .5), (.72, .75), (.72, .75), (.2, .34), (-.2, .14)],
    "lobes": [(-.2, -.1), (.1, -.75), (.75, -1), (.98, -.9), (.95, -.35), (.5, 0), (.95, .35), (.98, .9), (.75, 1), (.1, .75), (-.2, .1)],
    "veil":  [(-.2, -.14), (.45, -.75), (1.2, -1.05), (1.62, -.9), (1.35, -.45), (1.7, -.1), (1.35, .3), (1.6, .8), (1.2, 1.1), (.45, .75), (-.2, .14)],
}

# how high a fin stands from its front to its end
FINS = {
    "soft":  (.55, .95, 1, .8, .45),
    "sail":  (.7, 1, .95, .7, .4),
    "low":   (.5, .8, .85, .8, .5),
    "shark": (.1, .6, 1, .45, .05),
    "spiky": (1, .6, .95, .54, .84, .46, .7, .34),
}

# things to wear: the room they need (left, top, right, bottom) round their foot, and their drawing
THINGS = {
    "crown": ((-19, -27, 19, 4), """<path fill="url(#gold)" stroke="url(#gold)" stroke-width="3" stroke-linejoin="round" d="M-15 1L-17-18L-8-10L0-23L8-10L17-18L15 1Q0 6-15 1Z"/>
      <path fill="none" stroke="#D9761C" stroke-width="3" stroke-linecap="round" d="M-14.5-1Q0 4 14.5-1"/><circle cy="-8" r="3.6" fill="#F0385F"/><circle cx="-1" cy="-9" r="1.1" fill="#fff"/>
      <g fill="#FFE98F"><circle cx="-17" cy="-19" r="3"/><circle cy="-24" r="3.2"/><circle cx="17" cy="-19" r="3"/></g>"""),
    "tiara": ((-14, -17, 14, 3), """<path fill="url(#silver)" stroke="url(#silver)" stroke-width="2" stroke-linejoin="round" d="M-13 0Q-12-7-8-8Q-5-7-4-5Q-2-13 0-15Q2-13 4-5Q5-7 8-8Q12-7 13 0Q0 4-13 0Z"/>
      <circle cy="-6" r="3" fill="#FF78A8"/><circle cx="-8" cy="-4" r="1.6" fill="#4CC9FF"/><circle cx="8" cy="-4" r="1.6" fill="#4CC9FF"/>"""),
    "top hat": ((-18, -32, 18, 5), """<ellipse rx="18" ry="5" fill="url(#dark)"/><path fill="url(#dark)" d="M-11 0L-13-27Q0-32 13-27L11 0Q0 4-11 0Z"/>
      <path fill="#F0385F" d="M-11.6-8Q0-4 11.6-8L11-1Q0 3-11-1Z"/><path stroke="#fff" stroke-width="2" stroke-linecap="round" opacity=".35" d="M-8-23L-7.3-12"/>"""),
    "sea hat": ((-25, -25, 25, 6), """<path fill="url(#dark)" stroke="#FFC83D" stroke-width="2.4" stroke-linejoin="round" d="M-24 3C-20-14-13-13-9-19C-4-25 4-25 9-19C13-13 20-14 24 3C14-4-14-4-24 3Z"/>
      <g fill="#fff"><circle cy="-13" r="5"/><rect x="-2.8" y="-10" width="5.6" height="4.5" rx="1.5"/></g><g fill="#33233F"><circle cx="-1.9" cy="-13" r="1.4"/><circle cx="1.9" cy="-13" r="1.4"/></g>"""),
    "cap": ((-17, -15, 15, 5), """<path fill="url(#silver)" d="M-13 0C-18-12-8-15 0-15C8-15 16-12 13 0Q0 4-13 0Z"/><path fill="url(#indigo)" d="M-13-4Q0 0 13-4L12.5 2Q0 6-12.5 2Z"/>
      <path fill="url(#dark)" d="M-12.5 1Q-4 4 1 3.6Q-8 9-17 5Z"/><circle cx="-3" cy="-7" r="2.6" fill="#FFC83D"/>"""),
    "monocle": ((-9, -9, 9, 30), """<path fill="none" stroke="#E5A22B" stroke-width="1.6" d="M7 4Q13 16 8 27"/><circle r="8" fill="#fff" fill-opacity=".28" stroke="#FFC83D" stroke-width="2.6"/>"""),
    "moustache": ((-16, -7, 16, 7), """<path fill="url(#dark)" d="M0-3C-5-7-11-2-13 1C-15 3-17 0-15-3C-20-1-18 7-12 6C-6 6-2 4 0 1C2 4 6 6 12 6C18 7 20-1 15-3C17 0 15 3 13 1C11-2 5-7 0-3Z"/>"""),
    "lantern": ((-42, -36, 3, 2), """<path fill="none" stroke="url(#ink)" stroke-width="3.6" stroke-linecap="round" d="M0 0C2-22-14-38-29-27"/>
      <circle cx="-30" cy="-19" r="14" fill="url(#lamp)"/><circle cx="-30" cy="-19" r="6.5" fill="#FFF3A6"/><circle cx="-31.5" cy="-21" r="2.4" fill="#fff"/>"""),
    "tusk": ((-44, -5, 2, 5), """<path fill="url(#silver)" stroke="url(#silver)" stroke-linejoin="round" d="M0-5L-44 0L0 5Z"/><path fill="none" stroke="#7E9BD0" stroke-width="1.8" stroke-linecap="round" d="M-4-4.5L-8 4M-12-3.6L-16 3M-20-2.7L-23.5 2M-28-1.7L-31 1.3"/>"""),
    "blade": ((-46, -11, 4, 11), """<path fill="url(#silver)" stroke="url(#silver)" stroke-linejoin="round" stroke-width="1.5" d="M0-5H-34L-45 0L-34 5H0Z"/><path fill="#8497B8" opacity=".45" d="M0 0H-45L-34 5H0Z"/>
      <rect x="-3" y="-11" width="6" height="22" rx="3" fill="url(#gold)"/>"""),
    "beard": ((-20, -4, 24, 30), """<g fill="url(#pearl)"><circle cx="-13" cy="6" r="8"/><circle cx="20" cy="5" r="8"/><circle cx="-6" cy="15" r="9"/><circle cx="13" cy="14" r="9"/><circle cx="3" cy="21" r="9"/><circle cx="3" cy="8" r="11"/></g>
      <path fill="#fff" d="M1-4C-8-9-17-5-20 1C-14 8-3 6 1 2C6 7 17 8 23 1C19-6 9-9 1-4Z"/>"""),
    "sun hat": ((-26, -20, 26, 6), """<ellipse rx="25" ry="6" fill="url(#pearl)"/><path fill="url(#pearl)" d="M-13 0C-14-14-8-19 0-19C8-19 14-14 13 0Q0 5-13 0Z"/><path fill="#F0385F" d="M-13.4-6Q0-1 13.4-6L13 0Q0 5-13 0Z"/>
      <g fill="#FF9CC0"><circle cx="-9" cy="-6" r="3.4"/><circle cx="-3.4" cy="-5" r="3.4"/><circle cx="-7.5" cy="-1" r="3.4"/><circle cx="-4" cy="-9" r="3.4"/></g><circle cx="-6" cy="-5" r="2.2" fill="#FFE873"/>"""),
    "antler": ((-8, -30, 24, 2), """<path fill="none" stroke="url(#gold)" stroke-width="5" stroke-linecap="round" stroke-linejoin="round" d="M0 0C0-12 8-20 20-27M4-13C-2-16-4-20-3-26M11-21C18-19 21-17 23-13"/>"""),
    "unicorn": ((-40, -5, 2, 5), """<path fill="url(#gold)" stroke="url(#gold)" stroke-linejoin="round" d="M0-5L-38 0L0 5Z"/><path fill="none" stroke="#D9761C" stroke-width="1.8" stroke-linecap="round" opacity=".7" d="M-4-4.5L-8 4M-12-3.6L-16 3M-20-2.4L-23.5 1.8"/>"""),
    "heart": ((-12, -12, 12, 12), """<path fill="url(#red)" d="M0 11C-8 5-12 0-12-5C-12-11-4-13 0-7C4-13 12-11 12-5C12 0 8 5 0 11Z"/><path fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" opacity=".7" d="M-8-5Q-7.5-7.5-5.5-7.8"/>"""),
    "gem": ((-8, -9, 8, 9), """<path fill="url(#plum)" stroke="#fff" stroke-opacity=".6" stroke-width="1.4" stroke-linejoin="round" d="M0-9L7-3L4 7L0 9L-4 7L-7-3Z"/><path fill="#fff" opacity=".5" d="M0-9L-7-3L-1-1Z"/>"""),
    "horn": ((-16, -22, 6, 2), """<path fill="url(#sand)" d="M-6 1C-5-9-9-15-16-21C-2-21 6-12 6 1Q0 4-6 1Z"/><path fill="none" stroke="#CF9160" stroke-width="1.6" stroke-linecap="round" d="M-5-4Q0-5 4.8-5M-6-9Q-2-11 2.5-12"/>"""),
    "coral": ((-14, -27, 14, 2), """<g fill="none" stroke="url(#coral)" stroke-linecap="round" stroke-width="5.5"><path d="M.1 1L0-24M0-6Q-10-8-10.5-19M0-11Q9-12 10-22"/></g><g fill="#FFD0C0"><circle cy="-24" r="1.5"/><circle cx="-10.5" cy="-19" r="1.5"/><circle cx="10" cy="-22" r="1.5"/></g>"""),
    "bow": ((-12, -8, 12, 8), """<path fill="url(#red)" d="M0 0C-5-8-12-9-12-5V5C-12 9-5 8 0 0C5 8 12 9 12 5V-5C12-9 5-8 0 0Z"/><circle r="3.6" fill="#FF8E86"/>"""),
    "leaf": ((-6, -20, 8, 1), """<path fill="url(#leaf)" d="M0 1C-8-5-7-14 3-20C9-12 8-4 0 1Z"/><path stroke="#259562" stroke-width="1.3" stroke-linecap="round" opacity=".6" d="M0-1L2-15"/>"""),
    "shard": ((-5, -18, 5, 1), """<path fill="url(#ice)" d="M-5 1L-4-11L1-18L5-9L4 1Z"/><path fill="#fff" opacity=".7" d="M-4-11L1-18L0 1H-5Z"/>"""),
    "plume": ((-4, -26, 26, 2), """<path fill="url(#red)" d="M-3 1C-6-14 2-27 14-26C22-25 27-18 24-11C21-14 18-14 15-12C15-7 9-1 2 1Z"/>"""),
    "ball": ((-4, -4, 4, 4), """<circle r="4" fill="url(#pearl)"/><circle cx="-1.2" cy="-1.4" r="1.2" fill="#fff"/>"""),
    "bolt": ((-7, -11, 7, 11), """<path fill="#FFE85C" stroke="#FFE85C" stroke-linejoin="round" stroke-width="1.5" d="M3-11L-6 2H0L-3 11L6-2H0Z"/>"""),
    "sparkle": ((-8, -8, 8, 8), """<path fill="#fff" d="M0-8Q1.5-1.5 8 0Q1.5 1.5 0 8Q-1.5 1.5-8 0Q-1.5-1.5 0-8Z"/>"""),
}


# ------------------------------------------------------------------ a fish

class Fish:
    def __init__(self, body, skin, fin=None, belly=None):
        self.body = Body(BODIES[body])
        self.skin, self.fin, self.under = COLOURS[skin], fin or skin, COLOURS[belly] if belly else None
        self.groups = {name: [] for name in ("behind", "tail", "fins", "marks", "face", "wears")}
        self.box = [999, 999, -999, -999]
        self.see(self.body.outline())

    def see(self, points):
        """Make room in the picture for these points."""
        for x, y in points:
            b = self.box
            b[:] = min(b[0], x), min(b[1], y), max(b[2], x), max(b[3], y)
        return self

    def add(self, group, text):
        self.groups[group].append(text)
        return self

    def shape(self, points, fill, group="wears", draw=smooth, more=""):
        """Any shape of your own, in the units of the picture."""
        if group != "marks":
            self.see(points)
        return self.add(group, f'<path fill="{fill}"{more and " " + more} d="{draw(points)}"/>')

    def line(self, points, colour, width=2.4, group="wears", opacity=1):
        if group != "marks":
            self.see(points)
        faint = f' opacity="{opacity}"' if opacity < 1 else ""
        return self.add(group, f'<path fill="none" stroke="{colour}" stroke-width="{width:g}" stroke-linecap="round" stroke-linejoin="round"{faint} d="{smooth(points, False)}"/>')

    def spines(self, ts, length, side=-1, lean=8, width=.05, tone=None):
        """Single pointed rays along the back or the belly."""
        tone = f"{tone or self.fin}-{'back' if side < 0 else 'keel'}"
        for t in ts:
            self.shape([self.body.at(t - width / 2, side * .8), self.body.off(t, side, length, lean), self.body.at(t + width / 2, side * .8)],
                       f"url(#{tone})", "fins", sharp, f'stroke="url(#{tone})"')
        return self

    def limb(self, points, width, fill, group="behind", end=1.0):
        """A tentacle or a strand: thick at the first point, thin at the last."""
        n = len(points) - 1
        rows = [(x, y, *[(width + (end - width) * (i / n) ** .8) / 2] * 2) for i, (x, y) in enumerate(points)]
        return self.shape(Body(rows).outline(), fill, group)

    def fangs(self, places, colour="#fff"):
        """Single teeth over the lips: (x, y, height), a negative height points up."""
        for x, y, h in places:
            w = abs(h) * .38
            self.shape([(x - w, y), (x + w * .2, y + h), (x + w, y)], colour, "face", sharp, f'stroke="{colour}" stroke-width="1.5" stroke-linejoin="round"')
        return self

    def ribs(self, group, lines):
        d = "".join(sharp(line, False) for line in lines)
        self.add(group, f'<path stroke="{COLOURS[self.fin][2]}" stroke-width="1.5" stroke-linecap="round" opacity=".4" fill="none" d="{d}"/>')

    # ---- tail and fins lie behind the body

    def tail(self, kind="fork", size=24, lean=0, ribs=2, tone=None):
        tone = tone or self.fin
        x, y = self.body.at(1)
        before = self.body.at(.93)
        a = math.atan2(y - before[1], x - before[0]) + math.radians(lean)

        def turn(p):
            return (x + (p[0] * math.cos(a) - p[1] * math.sin(a)) * size,
                    y + (p[0] * math.sin(a) + p[1] * math.cos(a)) * size)
        self.shape([turn(p) for p in TAILS[kind]], f"url(#{tone}-tail)", "tail", more=f'stroke="url(#{tone}-tail)"')
        if ribs:
            far = max(p[0] for p in TAILS[kind])
            self.ribs("tail", [[turn((.2, k * .12)), turn((far * .66, k * .56))] for k in ((-1, 1) if ribs == 2 else (-1, 0, 1))])
        return self

    def crest(self, t0, t1, height, kind="soft", side=-1, lean=8, ribs=3, tone=None):
        """A fin along the back (side -1) or the belly (side 1), from t0 to t1."""
        rise = FINS[kind]
        ts = [t0 + (t1 - t0) * i / (len(rise) - 1) for i in range(len(rise))]
        tips = [self.body.off(t, side, height * r, lean * r) for t, r in zip(ts, rise)]
        root = [self.body.at(t0 + (t1 - t0) * k, side * .6) for k in (1, .75, .5, .25, 0)]
        tone = f"{tone or self.fin}-{'back' if side < 0 else 'keel'}"
        self.shape(tips + root, f"url(#{tone})", "fins", sharp if kind == "spiky" else smooth, f'stroke="url(#{tone})"')
        if ribs:
            ts = [t0 + (t1 - t0) * i / (ribs + 1) for i in range(1, ribs + 1)]
            self.ribs("fins", [[self.body.at(t, side * .9), self.body.off(t, side, height * .6, lean * .55)] for t in ts])
        return self

    def keel(self, t0, t1, height, kind="soft", **more):
        return self.crest(t0, t1, height, kind, side=1, **more)

    # ---- marks are clipped to the body

    def band(self, t0, t1, colour="#fff", bulge=.05):
        a = [self.body.at(t0 + bulge * (1 - s * s), s) for s in (-1.2, -.6, 0, .6, 1.2)]
        b = [self.body.at(t1 + bulge * (1 - s * s), s) for s in (1.2, .6, 0, -.6, -1.2)]
        return self.shape(a + b, colour, "marks")

    def stripe(self, s0, s1, colour="#fff", t0=0.0, t1=1.0):
        ts = [t0 + (t1 - t0) * i / 5 for i in range(6)]
        return self.shape([self.body.at(t, s0) for t in ts] + [self.body.at(t, s1) for t in ts[::-1]], colour, "marks")

    def spots(self, places, colour, r=3):
        """Places are (t, s) or (t, s, radius)."""
        for t, s, *own in places:
            x, y = self.body.at(t, s)
            self.add("marks", f'<circle cx="{num(x)}" cy="{num(y)}" r="{num(own[0] if own else r)}" fill="{colour}"/>')
        return self

    def glow(self, t, s, r, colour, strength=.8):
        """A soft patch of another colour under the skin."""
        x, y = self.body.at(t, s)
        return self.add("marks", f'<circle cx="{num(x)}" cy="{num(y)}" r="{num(r)}" fill="{colour}" opacity="{strength}" filter="url(#soft)"/>')

    def scales(self, t0=.35, t1=.85, rows=(-.45, 0, .45), n=5, r=5, opacity=.35):
        d = ""
        for j, s in enumerate(rows):
            for i in range(n):
                t = t0 + (t1 - t0) * (i + (j % 2) / 2) / n
                x, y = self.body.at(t, s)
                d += f"M{pt((x - r * .2, y - r))}q{num(r)} {num(r)} 0 {num(2 * r)}"
        return self.add("marks", f'<path fill="none" stroke="{self.skin[2]}" stroke-width="1.8" stroke-linecap="round" opacity="{opacity}" d="{d}"/>')

    def gill(self, t=.34, s=.0, h=.55):
        p = [self.body.at(t + dt, s + k * h) for k, dt in ((-1, -.02), (0, .03), (1, -.02))]
        return self.add("marks", f'<path stroke="{self.skin[2]}" stroke-width="2.4" stroke-linecap="round" fill="none" opacity=".7" d="{smooth(p, False)}"/>')

    def maw(self, upper, lower, teeth=5, size=5, colour="#5A1238"):
        """An open mouth between two lips, each a line of points from the front to the corner."""
        self.shape(upper + lower[::-1], colour, "marks")
        d = ""
        for lip, other in ((upper, lower), (lower, upper)):
            for i in range(teeth):
                t = (i + .5) / teeth * .88
                a, b, c = along(lip, t - .44 / teeth), along(lip, t + .44 / teeth), along(lip, t)
                o = along(other, t)
                r = math.dist(c, o) or 1
                k = min(size, r * .6) / r
                d += sharp([a, b, (c[0] + (o[0] - c[0]) * k, c[1] + (o[1] - c[1]) * k)])
        return self.add("marks", f'<path fill="#fff" stroke="#fff" stroke-width="1.2" stroke-linejoin="round" d="{d}"/>')

    def crack(self, *lines, colours=("#FF7A2B", "#FFE87A")):
        """Lines that glow from inside."""
        for points in lines:
            self.line(points, colours[0], 5.5, "marks", .55)
        for points in lines:
            self.line(points, colours[1], 2.2, "marks")
        return self

    # ---- face

    def eye(self, t=.2, s=-.2, r=4.4, mood=None, look="dot"):
        """Mood: "cross", "calm" or "sly" brows. Look: "dot", "wide" (on white), "glow", "lady" (with lashes)."""
        x, y = self.body.at(t, s)
        if look == "wide":
            self.add("face", f'<circle cx="{num(x + r * .2)}" cy="{num(y)}" r="{num(r * 1.7)}" fill="#fff"/>')
        if look == "lady":
            for a, b in ((1.1, -1.3), (1.6, -.9)):
                self.line([(x + r * .5, y - r * .8), (x + r * a, y + r * b)], "#33233F", r * .4, "face")
        if look == "glow":
            self.add("face", f'<circle cx="{num(x)}" cy="{num(y)}" r="{num(r * 2.4)}" fill="url(#lamp)"/><ellipse cx="{num(x)}" cy="{num(y)}" rx="{num(r * 1.1)}" ry="{num(r * 1.2)}" fill="#FFF08A"/>'
                             f'<ellipse cx="{num(x - r * .1)}" cy="{num(y)}" rx="{num(r * .35)}" ry="{num(r * .85)}" fill="#33233F"/>')
        else:
            self.add("face", f'<ellipse cx="{num(x)}" cy="{num(y)}" rx="{num(r)}" ry="{num(r * 1.15)}" fill="#33233F"/>'
                             f'<circle cx="{num(x - r * .3)}" cy="{num(y - r * .4)}" r="{num(r * .34)}" fill="#fff"/>')
        brow = {"cross": (-1.9, -1.3, 1.5, -2.5), "calm": (-1.5, -2.1, 1.5, -2.1), "sly": (-1.7, -1.5, 1.5, -1.8)}.get(mood)
        if brow:
            a, b, c, d = (k * r for k in brow)
            self.add("face", f'<path stroke="{self.skin[2]}" stroke-width="{num(r * .8)}" stroke-linecap="round" d="M{pt((x + a, y + b))}L{pt((x + c, y + d))}"/>')
        return self

    def lips(self, r=3.4):
        x, y = self.body.at(0)
        self.see([(x - r * 1.2, y)])
        return self.add("tail", "".join(f'<circle cx="{num(x - r * .2)}" cy="{num(y + k * r * .8)}" r="{num(r)}" fill="{self.skin[2]}"/>' for k in (-1, 1)))

    def smile(self, t=.1, s=.35, w=5, colour=None, up=1):
        x, y = self.body.at(t, s)
        return self.add("face", f'<path stroke="{colour or self.skin[2]}" stroke-width="2.4" stroke-linecap="round" fill="none" '
                                f'd="M{pt((x - w * .7, y))}q{num(w * .8)} {num(w * .7 * up)} {num(w * 1.6)} {num(-w * .3 * up)}"/>')

    def blush(self, t=.26, s=.2, r=3.6, colour="#FF5D7E"):
        x, y = self.body.at(t, s)
        return self.add("face", f'<ellipse cx="{num(x)}" cy="{num(y)}" rx="{num(r * 1.3)}" ry="{num(r * .8)}" fill="{colour}" opacity=".45"/>')

    def hand(self, t=.45, s=.25, size=17, turn=18):
        """The breast fin, over the body."""
        k = size / 17
        place = f"translate({pt(self.body.at(t, s))}) rotate({turn}) scale({num(k)})"
        d = "M0-4C6-9 13-11 17-9C19-8 17-3 17 0C17 4 18 8 15 9C10 10 4 7 0 4Z"
        self.add("marks", f'<path transform="translate(1.5 3) {place}" fill="{self.skin[2]}" opacity=".45" d="{d}"/>')
        return self.add("face", f'<g transform="{place}"><path fill="url(#{self.fin}-hand)" d="{d}"/><path stroke="{COLOURS[self.fin][2]}" stroke-width="1.5" stroke-linecap="round" opacity=".45" d="M5-2L12-5M5 1.5L12 3"/></g>')

    # ---- things

    def wear(self, thing, x, y, size=1.0, turn=0, group="wears"):
        """Something from THINGS with its foot at (x, y) of the picture."""
        (l, t, r, b), text = THINGS[thing]
        a = math.radians(turn)
        self.see([(x + size * (px * math.cos(a) - py * math.sin(a)), y + size * (px * math.sin(a) + py * math.cos(a)))
                  for px in (l, r) for py in (t, b)])
        turned = f" rotate({num(turn)})" if turn else ""
        scaled = f" scale({size:g})" if size != 1 else ""
        return self.add(group, f'<g transform="translate({pt((x, y))}){turned}{scaled}">{text}</g>')

    def on(self, thing, t, s=-1, size=1.0, turn=None, group="wears"):
        """Something from THINGS on the skin; it stands upright on the back unless turned."""
        x, y = self.body.at(t, s)
        if turn is None:
            a, b = self.body.at(t - .05, s), self.body.at(t + .05, s)
            turn = math.degrees(math.atan2(b[1] - a[1], b[0] - a[0]))
        return self.wear(thing, x, y, size, turn, group)

    def shine(self, *places):
        for x, y, size in places:
            self.wear("sparkle", x, y, size)
        return self

    # ---- the file

    def svg(self):
        light, mid, deep = self.skin
        x0, y0, x1, y1 = self.box
        size = max(x1 - x0, y1 - y0) + 8
        view = f"{num((x0 + x1 - size) / 2)} {num((y0 + y1 - size) / 2)} {num(size)} {num(size)}"

        def tone(name, way, *stops):
            return f'<linearGradient id="{name}" {way}>' + "".join(f'<stop offset="{o}" stop-color="{c}"/>' for o, c in stops) + "</linearGradient>"

        under = ""
        if self.under:
            ts = [i / 6 for i in range(7)]
            edge = [self.body.at(t, .1 + .25 * math.sin(t * 3.1)) for t in ts]
            under = f'<path id="belly" fill="url(#under-tone)" d="{smooth(edge + [self.body.at(t, 1.3) for t in ts[::-1]])}"/>'
        parts = {name: "\n    ".join(lines) for name, lines in self.groups.items()}
        text = " ".join(parts.values())
        defs = [
            f'<path id="shape" d="{smooth(self.body.outline())}"/>',
            '<clipPath id="skin"><use href="#shape"/></clipPath>',
            '<filter id="soft" x="-.5" y="-.5" width="2" height="2"><feGaussianBlur stdDeviation="3.5"/></filter>',
            f'<radialGradient id="skin-tone" cx=".32" cy=".15" r=".95"><stop stop-color="{light}"/><stop offset=".45" stop-color="{mid}"/><stop offset="1" stop-color="{deep}"/></radialGradient>']
        if self.under:
            defs.append(tone("under-tone", 'x2=".2" y2="1"', (0, self.under[0]), (.5, self.under[1]), (1, self.under[2])))
        ways = {"tail": ('y2=".2"', .45), "back": ('x1=".2" y1="1" x2=".4" y2="0"', .5),
                "keel": ('x1=".2" y1="0" x2=".4" y2="1"', .6), "hand": ('y2=".3"', .3)}
        if "url(#lamp)" in text:
            defs.append('<radialGradient id="lamp"><stop offset=".3" stop-color="#FFF08A" stop-opacity=".9"/><stop offset="1" stop-color="#FFE14A" stop-opacity="0"/></radialGradient>')
        for name in sorted(set(re.findall(r"url\(#([\w-]+)\)", text)) - {"soft", "lamp", "aura"}):
            colour, _, way = name.partition("-")
            if way:
                a, b, c = COLOURS[colour]
                defs.append(tone(name, ways[way][0], (0, c), (ways[way][1], b), (1, a)))
            else:
                a, b, c = COLOURS[colour]
                defs.append(tone(name, 'x2=".5" y2="1"', (0, a), (.5, b), (1, c)))
        groups = [f'<g id="{n}"{more}>\n    {parts[n]}\n  </g>' for n, more in (
            ("behind", ""), ("tail", ' stroke-width="3" stroke-linejoin="round"'), ("fins", ' stroke-width="3" stroke-linejoin="round"')) if parts[n]]
        groups.append(f'''<g id="body" clip-path="url(#skin)">
    <use href="#shape" fill="url(#skin-tone)"/>
    <use href="#shape" fill="none" stroke="{deep}" stroke-width="12" opacity=".6" filter="url(#soft)" transform="translate(-2 -4)"/>
    {under}
    {parts["marks"]}
    <use href="#shape" fill="none" stroke="{deep}" stroke-width="7" opacity=".3" filter="url(#soft)" transform="translate(-1 -2)"/>
    <use href="#shape" fill="none" stroke="{light}" stroke-width="6" opacity=".7" filter="url(#soft)" transform="translate(4 5)"/>
  </g>''')
        groups += [f'<g id="{n}">\n    {parts[n]}\n  </g>' for n in ("face", "wears") if parts[n]]
        out = f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="{view}">\n  <defs>\n    ' + "\n    ".join(defs) \
            + "\n  </defs>\n  " + "\n  ".join(groups) + "\n</svg>\n"
        return re.sub(r"\n\s*\n", "\n", out)


def cast():
    c = {}

    # common fish: small and plain, each with one clear feature
    c["Normal_0"] = (
        Fish("slim", "steel", "sky", "pearl").tail("fork", 22).crest(.4, .62, 12).keel(.58, .76, 9)
        .spots([(.4, -.2, 2), (.5, -.2, 2), (.6, -.2, 2), (.7, -.2, 2), (.8, -.2, 1.6)], "#3D4F86").gill().eye().smile().hand(size=14))
    c["Normal_1"] = (
        Fish("round", "sun", "sky").tail("lobes", 24).crest(.25, .85, 14).keel(.5, .85, 12).gill().eye().blush().lips().hand())
    c["Normal_2"] = (
        Fish("oval", "amber").tail("fan", 22).crest(.25, .85, 12).keel(.5, .85, 10).band(.3, .42).band(.62, .74).eye().smile().hand())
    c["Normal_3"] = (
        Fish("oval", "indigo", "indigo").tail("moon", 24, tone="sun").crest(.2, .9, 9, "low").keel(.4, .9, 9, "low")
        .shape([(34, 44), (52, 38), (76, 48), (92, 62), (74, 62), (60, 54), (50, 58), (58, 72), (46, 76), (36, 62)], "#2A2060", "marks")
        .eye(.2, -.1).lips().hand())
    c["Normal_4"] = (
        Fish("torpedo", "teal", "teal", "pearl").tail("fork", 26).crest(.3, .45, 14, "spiky", ribs=0).crest(.62, .72, 8, ribs=0)
        .crest(.78, .86, 6, ribs=0).keel(.62, .72, 8, ribs=0).gill().eye().smile().hand())
    for t in (.36, .48, .6, .72, .84):
        c["Normal_4"].line([c["Normal_4"].body.at(t, -1), c["Normal_4"].body.at(t + .03, -.55), c["Normal_4"].body.at(t, -.12)], "#0D5673", 4, "marks")
    c["Normal_5"] = (
        Fish("round", "coral", "amber", "sand").tail("veil", 26).crest(.25, .8, 16, "sail").keel(.55, .85, 13)
        .shape([(30, 26), (52, 24), (66, 34), (54, 46), (38, 42)], "#fff", "marks").scales().eye(.2, -.15, 5.2).blush().smile().hand())
    c["Normal_6"] = (
        Fish("flat", "sand", "bark").tail("fan", 17).crest(.14, .95, 9, "low", ribs=7, lean=3).keel(.14, .95, 9, "low", ribs=7, lean=3)
        .spots([(.4, -.5, 4), (.55, -.1, 5), (.7, -.55, 3.5), (.45, .4, 3.5), (.72, .35, 4.5), (.84, -.1, 3), (.58, .68, 2.5)], "#CF9160")
        .eye(.13, -.55, 4).eye(.3, -.62, 4).smile(.1, .2))
    c["Normal_7"] = (
        Fish("horse", "rose", "sun").crest(.42, .6, 14).spines([.2, .26, .32], 8, lean=0, tone="sun").eye(.27, .05, 4.6).blush(.26, .62)
        .smile(.03, .2, 3))
    for t in (.46, .54, .62, .7, .78):
        f = c["Normal_7"]
        f.line([f.body.at(t, -.9), f.body.at(t + .015, 0), f.body.at(t, .9)], "#D4409C", 2.2, "marks", .5)
    c["Normal_8"] = (
        Fish("box", "pearl", "coral").tail("lobes", 17).crest(.66, .86, 11).keel(.66, .86, 9)
        .spots([(.42, -.62), (.74, -.62), (.58, 0), (.42, .62), (.74, .62)], "#4A3F70", 5).eye(.17, -.2).lips(4))
    c["Normal_9"] = (
        Fish("eel", "leaf", "sun").crest(.16, .97, 10, "low", ribs=9, lean=2)
        .spots([(.3, 0), (.42, 0), (.54, 0), (.66, 0), (.78, 0, 2.4)], "#259562", 3).eye(.12, -.2).smile(.06, .4))
    c["Normal_10"] = (
        Fish("sail", "pearl", "sun").tail("fan", 17).crest(.45, .85, 26, "shark", lean=26).keel(.45, .85, 22, "shark", lean=24)
        .band(.3, .42, "#4A3F70").band(.62, .78, "#4A3F70").glow(0, 0, 12, "#FFC62B").eye(.17, -.1).lips())
    c["Normal_11"] = (
        Fish("wedge", "bark", "bark", "sand").tail("fan", 20).crest(.32, .52, 14, "shark").keel(.6, .85, 9)
        .limb([(12, 80), (4, 88), (2, 102)], 4, "#8A5749", "wears").limb([(20, 86), (17, 97), (22, 108)], 4, "#8A5749", "wears")
        .limb([(11, 62), (1, 56), (-2, 44)], 4, "#8A5749").eye(.22, -.3).smile(.07, .35, 7).hand())
    c["Normal_12"] = (
        Fish("slim", "indigo", "ice", "pearl").tail("fork", 22).eye().smile()
        .shape([(40, 66), (44, 40), (62, 18), (86, 10), (84, 22), (90, 30), (80, 38), (82, 48), (66, 54), (58, 68)], "url(#ice-back)")
        .line([(50, 58), (60, 36), (78, 18)], "#5FA4E6", 1.6, opacity=.5).line([(54, 60), (68, 42), (82, 32)], "#5FA4E6", 1.6, opacity=.5))
    c["Normal_13"] = (
        Fish("long", "rose", "rose", "pearl").tail("fan", 20).crest(.42, .6, 13).crest(.8, .87, 6, ribs=0).keel(.66, .82, 10)
        .spots([(.34, -.5), (.46, -.65), (.58, -.45), (.7, -.6), (.82, -.4), (.52, -.2), (.66, -.15)], "#B02F86", 2.2).gill(.27)
        .eye(.15, -.2).smile(.06, .4).hand(.36))
    c["Normal_14"] = (
        Fish("needle", "plum", "rose", "pearl").tail("fork", 19).crest(.66, .86, 11).keel(.66, .86, 11).stripe(-.22, .06, "#FFD7F0", .38, 1)
        .eye(.42, -.15).hand(.56, .2, 13))
    c["Normal_15"] = (
        Fish("hump", "coral", "red").tail("moon", 25).crest(.3, .84, 17, "spiky", lean=12, ribs=0).keel(.62, .85, 11).scales()
        .eye(.2, -.05, 4.6, "cross").smile(.08, .55, 5, up=-1).hand())
    c["Normal_16"] = (
        Fish("hump", "teal", "rose", "sun").tail("moon", 25).crest(.28, .9, 10, "low", ribs=5).keel(.55, .88, 8, "low")
        .band(-.2, .27, "#FF8FC0").stripe(.02, .16, "#FF8FC0", .3, 1).eye(.24, -.12)
        .shape([(4, 74), (8, 68), (15, 69), (16, 76), (9, 79)], "#FFF1C9", "face").line([(6, 74), (14, 74)], "#CF9160", 1.6, "face").hand())
    c["Normal_17"] = (
        Fish("moon", "steel", "steel").crest(.6, .88, 28, ribs=2).keel(.6, .88, 28, ribs=2)
        .shape([(82, 26), (96, 32), (92, 42), (100, 50), (94, 58), (101, 66), (94, 74), (99, 84), (90, 90), (80, 100)], "url(#steel-tail)", "tail")
        .spots([(.5, -.5, 4), (.66, -.2, 5), (.72, .5, 4), (.5, .62, 3)], "#DCE9F4").eye(.2, -.15).blush(.28, .22).lips())

    # rare fish: rich fins, a shine and a sparkle
    c["Rare_0"] = (
        Fish("long", "pearl", "pearl").tail("veil", 22, ribs=3).crest(.34, .72, 15, "sail").keel(.6, .82, 12)
        .shape([(24, 40), (44, 40), (50, 58), (38, 68), (26, 58)], "#FF6548", "marks")
        .shape([(60, 40), (80, 44), (82, 60), (68, 62)], "#FF6548", "marks")
        .shape([(84, 66), (96, 58), (108, 64), (96, 76)], "#FF6548", "marks").scales(rows=(0, .5), opacity=.5)
        .line([(9, 68), (4, 74), (6, 80)], "#FFC83D", 2).eye(.14, -.1).blush(.2, .3).smile(.05, .4).hand(.36, .35)
        .shine((16, 34, .9), (102, 30, .6), (70, 104, .7)))
    c["Rare_1"] = (
        Fish("slim", "plum", "rose").tail("veil", 40, ribs=3).crest(.34, .92, 34, "sail", lean=20, ribs=5)
        .keel(.3, .95, 34, "soft", lean=22, ribs=5).glow(.75, .2, 14, "#FF78C8").scales(n=4).eye(look="lady").smile().hand(size=15)
        .shine((18, 34, .9), (150, 20, .7), (30, 106, .6)))
    c["Rare_2"] = (
        Fish("long", "gold", "amber").tail("fan", 22, ribs=3).crest(.66, .94, 15, "soft", ribs=4).keel(.6, .94, 17, "soft", ribs=4)
        .scales(.26, .92, (-.6, -.1, .4), 7, 5.5, .7).line([(9, 66), (0, 70), (-4, 80)], "#E5841F", 2.4).eye(.13, -.2).smile(.05, .4, 6)
        .hand(.34, .35).shine((30, 34, .9), (66, 30, .6), (96, 100, .7)))
    c["Rare_3"] = (
        Fish("oval", "red", "coral").spines([.2, .3, .4, .5, .6, .7], 30, lean=16).spines([.55, .68, .8], 18, 1, 14).tail("fan", 21, ribs=3)
        .band(.24, .29).band(.36, .41).band(.5, .57).band(.66, .71).band(.8, .86).eye().smile())
    c["Rare_4"] = (
        Fish("ball", "ink", "teal").tail("lobes", 20).crest(.5, .82, 10).keel(.55, .82, 9).glow(.7, .5, 18, "#24C0B0", .7)
        .spots([(.5, -.55, 2.4), (.62, -.3, 3), (.74, -.55, 2), (.78, 0, 2.6), (.62, .25, 2)], "#85F3DD").eye(.24, -.05, 5.5, look="wide")
        .blush(.3, .35).smile(.12, .38, 7, "#C9B8F5").hand(.56, .3).on("lantern", .3, turn=0))
    c["Rare_5"] = (
        Fish("ray", "indigo").glow(.45, -.6, 18, "#A760F0").glow(.45, .6, 18, "#A760F0")
        .spots([(.3, 0, 2), (.42, -.7, 2), (.5, -.45, 1.6), (.36, .5, 1.6), (.5, .75, 2), (.56, .3, 1.6), (.62, -.2, 2)], "#fff")
        .eye(.17, -.7, 4).eye(.17, .7, 4).smile(.06, 0, 4).shine((46, 46, .8), (50, 84, .8), (66, 64, .7), (14, 26, .8), (92, 92, .9)))
    c["Rare_6"] = (
        Fish("slim", "sky", "sun", "pearl").tail("fan", 46, tone="red", ribs=0).tail("fan", 38, tone="amber", ribs=0)
        .tail("fan", 30, tone="sun", ribs=0).tail("fan", 22, tone="leaf", ribs=0).tail("fan", 14, tone="sky", ribs=0)
        .crest(.4, .7, 18, "sail", tone="plum").keel(.6, .8, 10, tone="rose").glow(.7, -.2, 11, "#A760F0").gill().eye().blush().smile()
        .hand(size=14).shine((16, 32, .8), (86, 20, .7)))
    c["Rare_7"] = (
        Fish("horse", "sun", "leaf").on("leaf", .2, -1, 1).on("leaf", .32, -1, 1.2).on("leaf", .42, -1, 1.3).on("leaf", .54, -1, 1.2)
        .on("leaf", .66, -1, 1).on("leaf", .5, 1, 1, 250).on("leaf", .62, 1, .9, 240).on("leaf", .8, -1, .8).eye(.27, .05, 4.6)
        .blush(.26, .62).smile(.03, .2, 3).shine((20, 20, .8), (112, 106, .9)))
    for t in (.46, .54, .62, .7, .78):
        f = c["Rare_7"]
        f.line([f.body.at(t, -.9), f.body.at(t + .015, 0), f.body.at(t, .9)], "#E5841F", 2.2, "marks", .5)
    c["Rare_8"] = (
        Fish("disc", "pearl", "plum").tail("fan", 18).crest(.2, .9, 10, "low", ribs=6).keel(.25, .9, 10, "low", ribs=6)
        .glow(.3, -.7, 20, "#4CC9FF", .9).glow(.75, -.4, 22, "#FF78C8", .9).glow(.7, .6, 22, "#FFC62B", .9).glow(.35, .7, 18, "#7DF0DA", .9)
        .eye(.18, -.1).lips().hand().shine((46, 34, 1), (70, 84, .7), (14, 28, .8), (104, 98, .7)))
    for t in (.3, .45, .6, .75):
        c["Rare_8"].band(t, t + .035, "#fff9")
    c["Rare_9"] = (
        Fish("torpedo", "pearl", "rose").wear("unicorn", 22, 48, .9, 24, "behind").tail("veil", 22, tone="plum", ribs=3)
        .crest(.26, .36, 17, tone="rose", ribs=0).crest(.36, .48, 20, tone="plum", ribs=0).crest(.48, .6, 18, tone="sky", ribs=0)
        .crest(.6, .72, 14, tone="teal", ribs=0).keel(.62, .8, 11).glow(.8, .2, 14, "#FFBAD4").glow(.5, .9, 14, "#D9C8FF")
        .eye(.22, -.1, 4.8).blush().smile().hand().shine((10, 92, .8), (30, 108, .6), (104, 30, .9)))

    # bosses: each the lord of one sea, known by what it wears
    c["Boss_0"] = (
        Fish("jaw", "leaf", "teal", "sand").tail("fan", 27, ribs=3).crest(.34, .86, 18, "spiky", ribs=0).keel(.6, .85, 13)
        .spots([(.42, -.6, 5), (.56, -.3, 4), (.64, -.7, 4), (.74, -.25, 4), (.48, -.1, 3), (.84, -.5, 3)], "#259562")
        .line([(2, 78), (16, 81), (32, 81), (44, 73)], "#1C7A55", 3.4, "marks").fangs([(14, 81, -9), (27, 82, -7), (38, 78, -9)])
        .eye(.25, -.2, 5.5, "cross").hand(.56, .22, 22).on("crown", .26, -.97, 1.25, -10))
    c["Boss_1"] = (
        Fish("shark", "steel", "steel", "pearl").tail("shark", 28).crest(.36, .62, 27, "shark", lean=18, ribs=0)
        .keel(.68, .82, 10, "shark", ribs=0).maw([(9, 66), (17, 69), (29, 68), (39, 60)], [(9, 66), (17, 77), (30, 78), (39, 60)], 4, 6)
        .gill(.44, 0, .4).gill(.49, 0, .4).gill(.54, 0, .36).eye(.22, -.3, 4.8, "cross").line([(33, 38), (38, 61)], "#FFD3DC", 2.8)
        .line([(31, 45), (39, 43)], "#FFD3DC", 2.2).line([(33, 53), (41, 51)], "#FFD3DC", 2.2).hand(.6, .4, 25, 42))
    c["Boss_2"] = (
        Fish("jaw", "plum", "rose").tail("lobes", 25).crest(.5, .86, 15, "spiky", ribs=0).keel(.6, .85, 12, "spiky", ribs=0)
        .glow(.75, -.3, 16, "#FF78C8", .6)
        .maw([(2, 66), (14, 65), (32, 70), (47, 64)], [(4, 93), (18, 98), (37, 92), (47, 64)], 4, 14, "#3A1048")
        .eye(.3, -.42, 5.4, look="lady").hand(.64, .2, 19).on("tiara", .44, -.98, 1.35).on("lantern", .2, -.9, 1.1, 0))
    c["Boss_3"] = (
        Fish("torpedo", "indigo", "sky", "pearl").tail("moon", 32).crest(.34, .84, 32, "sail", ribs=5, lean=12).keel(.62, .78, 11)
        .band(-.2, .34, "url(#silver)", .04).line([(32, 38), (37, 52), (37, 76), (32, 92)], "#FFC83D", 3.4, "marks")
        .line([(12, 59), (22, 58), (31, 60)], "#33233F", 6.5, "face").spots([(.3, .45, 1.6), (.26, .75, 1.6), (.3, -.75, 1.6)], "#7187B4")
        .line([(14, 73), (25, 74)], "#7187B4", 2, "face").line([(15, 79), (25, 80)], "#7187B4", 2, "face").hand(.52, .3, 20)
        .add("face", '<circle cx="21" cy="58.5" r="2.4" fill="#8FF0FF"/>').wear("blade", 9, 68, 1.1).on("plume", .22, -.95, 1.25, -4))
    c["Boss_4"] = (
        Fish("whale", "sky", "sky", "pearl").tail("moon", 27).spots([(.5, -.75, 3), (.56, -.55, 2), (.46, -.5, 2)], "#D6F1FF")
        .eye(.26, -.12, 4.6).line([(24, 57), (31, 55), (37, 59)], "#fff", 4.6, "face").hand(.56, .35, 26, 40).wear("beard", 22, 82, 1.25, 6)
        .on("cap", .2, -.93, 1.6, -14))
    c["Boss_5"] = (
        Fish("moray", "sun", "plum").crest(.18, .98, 10, "low", ribs=9, lean=2)
        .spots([(.3, -.4, 4), (.38, .3, 4.5), (.46, -.3, 4), (.54, .35, 4), (.62, -.3, 4), (.7, .3, 3.5), (.78, -.3, 3), (.86, .2, 2.5), (.42, -.75, 2), (.5, .8, 2), (.58, -.8, 2)], "#C9632A")
        .eye(.17, -.1, 5, look="lady").blush(.21, .4, 4).smile(.08, .45, 7, "#D93A6A").on("sun hat", .15, -.84, 1.3, -14))
    f = c["Boss_5"]
    for i in range(7):
        f.wear("ball", *f.body.at(.265 + .012 * (1 - (i / 3 - 1) ** 2), i / 3 - 1), 1.1)
    c["Boss_6"] = (
        Fish("round", "steel", "red", "red").tail("fork", 28).spines([.14, .25, .36, .47, .58, .69], 22, lean=9, width=.15, tone="leaf")
        .keel(.55, .85, 13, "spiky", ribs=0).maw([(0, 72), (13, 69), (28, 73), (38, 67)], [(2, 86), (16, 91), (31, 86), (38, 67)], 4, 9)
        .band(.5, .57, "#33233F", .05).eye(.25, -.25, 5.4, "cross").hand(.68, .25, 18))
    f = c["Boss_6"]
    for s in (-.8, -.5, -.2, .1, .4, .7):
        x, y = f.body.at(.535 + .05 * (1 - s * s), s)
        f.shape([(x + 1, y - 4), (x - 9, y), (x + 1, y + 4)], "url(#silver)", "face", sharp)
    c["Boss_7"] = (
        Fish("cloak", "ink", "ink").limb([(96, 64), (112, 62), (122, 50), (136, 46)], 9, "url(#dark)", "tail")
        .shape([(36, 50), (44, 26), (66, -2), (70, 14), (86, 12), (89, 28), (104, 32), (96, 58)], "url(#dark)", "behind")
        .eye(.24, -.1, 5.4, "sly").line([(8, 73), (20, 78), (32, 75)], "#C9B8F5", 2.6, "face").fangs([(15, 77, 7), (25, 78, 7)])
        .shape([(44, 64), (46, 92), (62, 126), (70, 110), (84, 114), (88, 97), (104, 94), (96, 64), (68, 56)], "url(#dark)")
        .shape([(54, 72), (55, 92), (64, 114), (70, 100), (80, 103), (83, 89), (94, 86), (88, 70), (68, 66)], "url(#red)")
        .on("monocle", .24, -.1, 1.25, 0).on("top hat", .3, -.9, 1.3, -8))
    c["Boss_8"] = (
        Fish("wedge", "bark", "bark", "sand").tail("fan", 27, ribs=3).crest(.46, .66, 18, "shark").keel(.62, .86, 12)
        .limb([(10, 62), (0, 58), (-6, 46), (-2, 36)], 5, "#8A5749").eye(.24, -.2, 5, "cross").hand(.58, .2, 22)
        .on("sea hat", .26, -.92, 1.35, -10))
    f = c["Boss_8"]
    for points in ([(40, 84), (42, 98), (38, 108), (44, 116)], [(14, 78), (6, 90), (8, 102), (0, 110)], [(32, 84), (32, 102), (25, 112), (30, 122)], [(22, 82), (18, 98), (20, 110), (12, 120)]):
        f.limb(points, 12, "url(#wood)", "wears", 2)
    f.line([(9, 76), (22, 80), (38, 79), (46, 72)], "#6A3F45", 3, "face")
    c["Boss_9"] = (
        Fish("torpedo", "dark", "amber").tail("fan", 30, ribs=3).spines([.26, .36, .46, .56], 24, lean=10, width=.12)
        .crest(.7, .86, 15, "spiky", ribs=0).keel(.4, .56, 15, "spiky", ribs=0).keel(.7, .86, 13, "spiky", ribs=0)
        .glow(.5, 1, 18, "#FF5A1F", .8).glow(.8, .7, 12, "#FF5A1F", .8)
        .crack([(36, 40), (42, 52), (37, 62), (46, 74), (42, 90)], [(42, 52), (54, 54), (60, 46)], [(46, 74), (58, 70), (66, 78), (64, 88)], [(58, 70), (70, 60), (82, 66), (92, 62)], [(70, 60), (72, 46)])
        .maw([(2, 72), (14, 73), (30, 68)], [(6, 78), (16, 83), (30, 68)], 3, 5, "#FF8A2B").eye(.22, -.25, 4.6, "cross", "glow"))
    c["Boss_10"] = (
        Fish("jaw", "ice", "sky", "pearl").wear("tusk", 14, 50, 1.35, 18, "behind").tail("moon", 30).on("shard", .36, -.94, 1.4)
        .on("shard", .48, -.94, 1.9).on("shard", .6, -.92, 1.6).on("shard", .7, -.9, 1.1)
        .spots([(.5, -.5, 3), (.6, -.2, 4), (.74, -.4, 3), (.44, -.2, 2)], "#7CB8EE").eye(.26, -.1, 5.2, "cross").smile(.1, .5, 8)
        .wear("shard", 18, 92, 1, 186).wear("shard", 27, 97, 1.3, 180).wear("shard", 37, 98, 1, 174).hand(.58, .25, 22))
    c["Boss_11"] = (
        Fish("torpedo", "teal", "teal").tail("fork", 30, ribs=0).crest(.42, .84, 18, "spiky", ribs=0).keel(.56, .8, 13, "spiky", ribs=0)
        .glow(.6, 0, 26, "#0B5C78", .9).line([(34, 64), (60, 64), (98, 64)], "#fff", 5, "marks")
        .shape([(2, 66), (10, 48), (28, 38), (44, 46), (46, 62), (36, 72), (30, 74), (30, 84), (16, 86), (6, 78)], "url(#pearl)", "marks")
        .line([(8, 77), (20, 78), (31, 76)], "#8F88BE", 2, "marks").line([(13, 73), (13, 83)], "#8F88BE", 1.6, "marks")
        .line([(19, 74), (19, 84)], "#8F88BE", 1.6, "marks").line([(25, 74), (25, 83)], "#8F88BE", 1.6, "marks")
        .add("face", '<circle cx="27" cy="58" r="9" fill="#33233F"/><circle cx="25" cy="58" r="7" fill="url(#lamp)"/><circle cx="25" cy="58" r="3" fill="#FFF3A6"/><ellipse cx="11" cy="64" rx="2" ry="3" fill="#33233F"/>'))
    f = c["Boss_11"]
    for t in (.52, .61, .7, .79, .88):
        f.line([f.body.at(t + .05, -.72), f.body.at(t + .02, -.4), f.body.at(t, 0), f.body.at(t + .02, .4), f.body.at(t + .05, .72)], "#fff", 3.6, "marks")
    c["Boss_12"] = (
        Fish("ball", "amber", "coral", "sand").tail("fan", 19).spots([(.45, -.6, 4), (.6, -.4, 5), (.75, -.6, 4), (.8, -.15, 4)], "#EC5426")
        .eye(.25, -.25, 5).hand(.6, .15, 19).wear("moustache", 17, 72, 1.25).on("monocle", .25, -.25, 1.1, 0))
    f = c["Boss_12"]
    for i in range(15):
        a = math.radians(20 + i * 22.85)
        x, y = 52 + 41 * math.cos(a), 64 + 41 * math.sin(a)
        if abs(a - math.pi * 2) > .35 and a > .3:
            f.shape([(x - 7 * math.sin(a), y + 7 * math.cos(a)), (52 + 58 * math.cos(a), 64 + 58 * math.sin(a)), (x + 7 * math.sin(a), y - 7 * math.cos(a))], "url(#sand)", "fins", sharp, 'stroke="url(#sand)"')
    c["Boss_13"] = (
        Fish("wave", "indigo", "sun").spines([.16, .23, .3, .37, .66, .73, .8, .87, .93], 14, lean=5, width=.08)
        .glow(.2, 0, 10, "#8FF0FF", .5)
        .crack([(28, 54), (35, 67), (41, 63), (50, 80), (56, 76), (64, 88)], [(70, 82), (74, 70), (80, 74), (86, 56), (92, 60), (102, 50)], colours=("#8FF0FF", "#FFE85C"))
        .eye(.15, -.15, 4.6, "cross", "glow").smile(.07, .55, 7).wear("bolt", 62, 42, 1.4, 12).wear("bolt", 98, 92, 1.3, -14)
        .wear("bolt", 20, 100, 1.3, 8))
    c["Boss_14"] = (
        Fish("jaw", "bark", "amber", "sand").tail("fork", 29).crest(.5, .84, 16, "spiky", ribs=0, tone="steel").keel(.6, .84, 11)
        .band(-.2, .46, "url(#steel)", .04).line([(46, 26), (52, 46), (52, 84), (46, 102)], "#44587F", 2.6, "marks")
        .line([(22, 30), (28, 44), (52, 50)], "#44587F", 2, "marks", .7)
        .spots([(.42, -.6, 2), (.45, -.2, 2), (.45, .3, 2), (.42, .7, 2), (.3, -.8, 2)], "#44587F")
        .line([(2, 80), (18, 82), (34, 80), (44, 72)], "#33405F", 4, "marks").fangs([(14, 81, 15), (23, 82, -14), (33, 80, 12)], "#FFF6DF")
        .eye(.27, -.3, 4.8, "cross", "glow").hand(.64, .2, 21))
    c["Boss_15"] = (
        Fish("dragon", "teal", "sun").spines([.34 + .06 * i for i in range(10)], 10, lean=4, width=.07)
        .spines([.24, .3, .36], 17, lean=8, width=.09, tone="red").spines([.27, .33], 13, 1, 8, .09, "red")
        .stripe(.35, 1.2, "#FFE9A6", .3, 1).limb([(116, 72), (122, 58), (114, 46), (122, 34)], 13, "url(#red)", "tail", 2)
        .limb([(4, 82), (-6, 92), (0, 106), (-8, 116)], 4, "#FFC83D", "wears").limb([(8, 70), (-4, 62), (-2, 48), (-12, 40)], 4, "#FFC83D")
        .eye(.19, -.25, 5, "cross").smile(.08, .4, 9).spots([(.03, -.5, 1.6)], "#0D5673").on("antler", .22, -.85, 1.05, -10)
        .wear("ball", 22, 108, 2.4))
    c["Boss_16"] = (
        Fish("disc", "rose", "coral").tail("veil", 24, ribs=3).crest(.46, .9, 18, "sail", ribs=4).keel(.35, .9, 16, "soft", ribs=5)
        .scales(.5, .9, (-.5, -.1, .3), 4, 7).eye(.2, -.1, 5.4, look="lady").blush(.24, .18, 4.5).lips(4).hand(.54, .2, 20)
        .on("coral", .2, -.97, 1.1, -46).on("coral", .42, -.97, 1.1, -14).on("coral", .31, -.97, 1.6, -32))
    f = c["Boss_16"]
    for i in range(8):
        k = -.62 + i * .2
        f.wear("ball", *f.body.at(.33 + .06 * (1 - k * k), k), 1)
    c["Boss_17"] = (
        Fish("jaw", "ink", "plum").tail("veil", 27, ribs=3).spines([.46, .57, .68, .79], 24, lean=16, width=.13)
        .keel(.58, .86, 16, "spiky", ribs=0).glow(.8, .3, 20, "#7A1FD0", .8)
        .maw([(0, 70), (14, 69), (32, 75), (49, 67)], [(2, 92), (18, 99), (38, 93), (49, 67)], 4, 12, "#8A2BE2")
        .spots([(.5, -.5, 3), (.6, -.25, 4), (.7, -.5, 3), (.77, -.1, 3), (.64, .15, 2.5), (.85, -.35, 2)], "#7DF0FF")
        .eye(.17, -.3, 3.6, None, "glow").eye(.3, -.42, 5.4, None, "glow").eye(.43, -.25, 3.4, None, "glow")
        .limb([(22, 40), (8, 32), (0, 16), (8, 2)], 15, "url(#red)").limb([(44, 34), (36, 20), (38, 4), (52, -6)], 17, "url(#red)"))

    # special fish: the stage plays by other rules while they swim
    c["Special_Blowfish"] = (
        Fish("ball", "teal", "sun", "pearl").tail("lobes", 18)
        .spots([(.45, -.65, 4), (.6, -.4, 5), (.74, -.62, 4), (.8, -.2, 4)], "#117A9B").eye(.22, -.2, 5.4, look="wide").hand(.6, .1, 19)
        .add("face", '<ellipse cx="12" cy="71" rx="5" ry="6" fill="#117A9B"/><ellipse cx="11" cy="71" rx="2.5" ry="3.5" fill="#33233F"/>'))
    f = c["Special_Blowfish"]
    for i in range(1, 12):
        a = math.radians(i * 30)
        if i != 6:
            x, y, tone = 52 + 41 * math.cos(a), 64 + 41 * math.sin(a), "url(#teal)" if i > 6 else "url(#pearl)"
            f.shape([(x - 8 * math.sin(a), y + 8 * math.cos(a)), (52 + 55 * math.cos(a), 64 + 55 * math.sin(a)), (x + 8 * math.sin(a), y - 8 * math.cos(a))], tone, "fins", sharp, f'stroke="{tone}"')
    c["Special_Octopus"] = (
        Fish("octopus", "coral", "rose").glow(.5, 1, 16, "#FF4FA8", .6).spots([(.5, -.6, 4), (.62, -.4, 5), (.42, -.75, 3)], "#FFC0A6")
        .eye(.2, .15, 5).eye(.48, .2, 5).smile(.33, .5, 5).blush(.12, .45, 3.5).blush(.58, .5, 3.5))
    f = c["Special_Octopus"]
    for points in ([(70, 48), (92, 44), (104, 30), (118, 34)], [(74, 58), (96, 62), (110, 52), (124, 58)], [(70, 68), (92, 80), (108, 74), (122, 84)]):
        f.limb(points, 20, "url(#rose)", "behind", 5)
    for points in ([(60, 74), (80, 92), (98, 92), (108, 106)], [(48, 76), (60, 100), (78, 106), (82, 120)], [(34, 76), (38, 98), (52, 108), (52, 122)]):
        f.limb(points, 20, "url(#coral)", "tail", 5)
    c["Special_Robot"] = (
        Fish("tin", "steel", "red").crest(.36, .66, 15, "shark", ribs=0).keel(.4, .66, 12, "shark", ribs=0).band(.5, .56, "#FFC83D", .04)
        .spots([(.72, -.6, 2.4), (.72, .6, 2.4), (.84, -.6, 2.4), (.84, .6, 2.4)], "#566C9A")
        .line([(86, 64), (100, 64)], "#566C9A", 8, "tail").shape([(99, 62), (92, 44), (102, 30), (110, 44), (103, 62)], "url(#red)", "tail")
        .shape([(99, 66), (92, 84), (102, 98), (110, 84), (103, 66)], "url(#red)", "tail")
        .add("tail", '<circle cx="101" cy="64" r="6" fill="url(#gold)"/>').line([(34, 34), (32, 18)], "#566C9A", 3, "behind")
        .add("wears", '<circle cx="32" cy="15" r="5.5" fill="url(#red)"/>')
        .add("face", '<rect x="11" y="46" width="36" height="25" rx="11" fill="#2B2350"/><g fill="#7DF0FF"><rect x="17" y="52" width="6.5" height="11" rx="3.2"/><rect x="31" y="52" width="6.5" height="11" rx="3.2"/></g>')
        .line([(19, 80), (26, 83), (33, 80)], "#566C9A", 3, "face").see([(32, 8)]))
    c["Special_Villain"] = (
        Fish("oval", "plum", "ink").tail("fork", 24).spines([.42, .52, .62], 16, lean=12, width=.12).keel(.6, .85, 11, "spiky", ribs=0)
        .shape([(30, 38), (58, 24), (88, 14), (122, 22), (114, 44), (128, 66), (114, 84), (122, 106), (84, 102), (50, 92)], "url(#red)", "behind")
        .band(.4, .47, "#F0384F", .04)
        .shape([(-2, 50), (16, 46), (34, 46), (48, 42), (58, 30), (60, 46), (52, 60), (38, 68), (27, 68), (17, 66), (-2, 66)], "#261E49", "marks")
        .maw([(7, 74), (16, 77), (28, 76), (37, 69)], [(7, 74), (17, 86), (29, 84), (37, 69)], 4, 4).eye(.24, -.2, 4, "cross", "wide")
        .hand(.6, .25, 19))
    c["Special_Goldbat"] = (
        Fish("bat", "gold", "gold").tail("fork", 18)
        .shape([(40, 46), (52, 18), (78, -6), (82, 10), (98, 8), (100, 24), (116, 28), (96, 56)], "url(#gold)", "behind")
        .line([(62, 38), (74, 18), (79, 4)], "#B5661F", 2, "behind", .5).line([(72, 42), (88, 28), (96, 18)], "#B5661F", 2, "behind", .5)
        .shape([(18, 50), (14, 24), (34, 38)], "url(#amber)", "fins", sharp, 'stroke="url(#amber)"')
        .shape([(38, 40), (44, 14), (56, 40)], "url(#amber)", "fins", sharp, 'stroke="url(#amber)"').eye(.25, -.15, 5).blush(.3, .25)
        .line([(10, 76), (20, 80), (30, 76)], "#B5561F", 2.6, "face").fangs([(15, 79, 7), (25, 79, 7)])
        .shape([(44, 70), (48, 94), (66, 122), (73, 106), (86, 110), (90, 94), (106, 92), (92, 70), (66, 62)], "url(#gold)")
        .line([(56, 72), (62, 92), (68, 112)], "#B5661F", 2, opacity=.5).line([(64, 70), (76, 88), (85, 102)], "#B5661F", 2, opacity=.5)
        .line([(72, 68), (86, 78), (98, 87)], "#B5661F", 2, opacity=.5).shine((12, 14, 1), (112, 64, .8), (30, 106, .8)))
    c["Special_Squid"] = (
        Fish("squid", "rose", "plum").crest(.06, .42, 20, "shark", lean=10, ribs=0).keel(.06, .42, 20, "shark", lean=10, ribs=0)
        .glow(.2, 0, 14, "#A760F0", .6).spots([(.35, -.5, 3), (.45, -.2, 4), (.38, .4, 3), (.52, .5, 3)], "#D4409C").eye(.72, -.3, 5)
        .eye(.72, .45, 5).smile(.8, .1, 4))
    f = c["Special_Squid"]
    for points in ([(80, 54), (98, 46), (110, 52), (122, 44)], [(82, 62), (100, 62), (112, 68), (126, 62)], [(82, 70), (100, 76), (110, 86), (124, 84)], [(78, 78), (92, 90), (104, 94), (112, 106)]):
        f.limb(points, 13, "url(#rose)", "behind", 4)
    return c


def pets():
    """The four companions, each with its awakened form (_Awake)."""
    c = {}

    def face(pet, x0=40, x1=74, y=66, r=6):
        for x in (x0, x1):
            pet.add("face", f'<ellipse cx="{x}" cy="{y}" rx="{r}" ry="{num(r * 1.2)}" fill="#33233F"/><circle cx="{num(x - r * .3)}" cy="{num(y - r * .45)}" r="{num(r * .36)}" fill="#fff"/>')
        for x in (x0 - 9, x1 + 9):
            pet.add("face", f'<ellipse cx="{x}" cy="{num(y + r * 1.7)}" rx="6.5" ry="4" fill="#FF5D7E" opacity=".45"/>')
        x, y = (x0 + x1) / 2, y + r * 1.5
        return pet.add("face", f'<path d="M{num(x - 7)} {num(y)}Q{num(x)} {num(y + 13)} {num(x + 7)} {num(y)}Z" fill="#7A1E3C" stroke="#7A1E3C" stroke-width="2" stroke-linejoin="round"/><ellipse cx="{num(x)}" cy="{num(y + 4.6)}" rx="3.4" ry="1.8" fill="#FF8AA0"/>')

    def awake(pet, colour):
        """The light and the stars of an awakened pet."""
        pet.groups["behind"].insert(0, f'<radialGradient id="aura"><stop offset=".45" stop-color="#fff"/><stop offset=".7" stop-color="{colour}" stop-opacity=".65"/><stop offset="1" stop-color="{colour}" stop-opacity="0"/></radialGradient>'
                                       '<circle cx="60" cy="64" r="74" fill="url(#aura)"/>')
        return pet.see([(-14, -10), (134, 138)]).shine((0, 20, 1.3), (122, 16, 1), (4, 112, .9), (124, 104, 1.2))

    for form in ("", "_Awake"):
        up = bool(form)

        pet = Fish("dome", "leaf" if not up else "sun")
        pet.spots([(.24, -.45, 5), (.34, -.72, 3), (.8, .1, 6), (.72, -.5, 3.5), (.86, -.3, 3)], "#fff6")
        pet.add("marks", '<ellipse cx="36" cy="46" rx="13" ry="6" transform="rotate(-32 36 46)" fill="#fff" opacity=".75"/>')
        face(pet, 42, 76, 78)
        if up:
            pet.on("crown", .5, -.97, 1.5, 0)
        else:
            pet.on("leaf", .5, -.97, 1.3, 14).on("leaf", .5, -.97, 1, -50)
        c["Slime" + form] = pet

        pet = Fish("globe", "rose" if not up else "red", "plum")
        far = [(92, 56), (100, 30), (124, 14), (126, 30), (138, 36), (132, 50), (138, 62), (112, 76)] if not up else [(90, 56), (98, 16), (134, -10), (136, 12), (152, 22), (144, 42), (152, 58), (112, 80)]
        pet.shape(far, "url(#plum)", "behind").shape([(120 - x, y) for x, y in far], "url(#plum)", "behind")
        pet.limb([(88, 100), (112, 112), (126, 100)], 16, "url(#rose)" if not up else "url(#red)", "behind", 7).wear("heart", 128, 92, 1.1 if not up else 1.5, 14, "behind")
        pet.wear("horn", 38, 24, 1, 6).add("wears", '<g transform="translate(82 24) rotate(-6) scale(-1 1)">' + THINGS["horn"][1] + "</g>").see([(60, 0)])
        pet.add("marks", '<ellipse cx="57" cy="108" rx="30" ry="26" fill="#FFE9D6"/><path d="M36 96H78M34 104H80" stroke="#FFB9A0" stroke-width="2" stroke-linecap="round"/>')
        face(pet, 40, 76, 62)
        if up:
            pet.wear("heart", 59, 34, .9)
        c["LoveDragon" + form] = pet

        pet = Fish("globe", "plum" if not up else "indigo", "teal")
        for side in (-1, 1):
            pet.shape([(60 + side * x, y) for x, y in ((38, 52), (58, 32), (74, 34), (70, 52), (76, 66), (56, 80), (40, 76))], "url(#teal)", "behind")
        pet.limb([(60, 26), (54, 10), (66, 0), (76, 8)], 22, "url(#plum)" if not up else "url(#indigo)", "behind", 5)
        pet.glow(.5, 1, 24, "#7DF0DA", .8).spots([(.2, -.5, 3), (.28, -.68, 2), (.8, -.5, 3), (.72, -.68, 2)], "#D9FFF8")
        face(pet, 42, 78, 70).wear("gem", 60, 40, 1.2 if not up else 1.6)
        if up:
            for x, y in ((18, 8), (102, 8), (60, -14)):
                pet.wear("gem", x, y, 1)
        c["Tovel" + form] = pet

        pet = Fish("globe", "bark" if not up else "gold", "red")
        fur, skin = ("url(#bark)", "#FFE3C4") if not up else ("url(#gold)", "#FFF3DC")
        pet.limb([(88, 100), (106, 108), (122, 104), (128, 90), (120, 80)], 12, fur, "behind", 9)
        pet.see([(0, 66), (120, 66)]).add("behind", f'<g fill="{fur}"><circle cx="13" cy="64" r="15"/><circle cx="107" cy="64" r="15"/></g><g fill="#FFB79A"><circle cx="12" cy="65" r="8"/><circle cx="108" cy="65" r="8"/></g>')
        pet.add("marks", f'<g fill="{skin}"><circle cx="42" cy="62" r="21"/><circle cx="76" cy="62" r="21"/><ellipse cx="59" cy="86" rx="34" ry="23"/></g>')
        face(pet, 43, 75, 66)
        if up:
            pet.add("marks", '<path d="M6 42Q60 14 114 42" fill="none" stroke="#E0355F" stroke-width="9"/>').wear("crown", 60, 24, 1.5)
        else:
            pet.add("marks", '<path d="M0 0H120V42Q60 22 0 42Z" fill="url(#red)"/><g fill="#fff" opacity=".8"><circle cx="40" cy="27" r="3"/><circle cx="60" cy="23" r="3"/><circle cx="80" cy="27" r="3"/></g>')
            pet.limb([(98, 36), (112, 32), (122, 40)], 11, "url(#red)", "wears", 5).limb([(98, 38), (110, 44), (114, 54)], 11, "url(#red)", "wears", 5)
        c["Monkey" + form] = pet

    for name, colour in (("Slime", "#FFFBD8"), ("LoveDragon", "#FFD6E4"), ("Tovel", "#C8FFF6"), ("Monkey", "#FFF8D0")):
        awake(c[name + "_Awake"], colour)
    return c


if __name__ == "__main__":
    root = sys.argv[1] if len(sys.argv) > 1 else os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
    for folder, members in (("fish", cast()), ("pet", pets())):
        os.makedirs(os.path.join(root, folder), exist_ok=True)
        for name, fish in members.items():
            with open(os.path.join(root, folder, name + ".svg"), "w") as file:
                file.write(fish.svg())
