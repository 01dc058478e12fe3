#!/usr/bin/env python3
"""Draws the clouds and bushes that cover the screen when it changes, into assets/art/transition.

They come from both sides. Each side has an edge with round bumps, which is repeated vertically, and an area behind it, which
is repeated in both directions.
"""
from math import cos, sin, tau
from pathlib import Path
from random import Random

FOLDER = Path(__file__).parents[2] / "assets/art/transition"
WIDTH, HEIGHT, EDGE_WIDTH = 320, 640, 220

# the bumps of the edges: x, y, radius
CLOUD = [(70, 60, 92), (96, 200, 104), (62, 345, 84), (104, 470, 98), (74, 590, 78)]
BUSH = [(88, 40, 60), (112, 120, 66), (84, 205, 58), (118, 290, 64), (90, 375, 62), (116, 455, 60), (86, 530, 56), (108, 600, 58)]

PUFFS = [(100, 80, 1.05), (215, 215, 0.75), (95, 345, 0.85), (220, 450, 1.1), (90, 570, 0.7)]   # x, y, size
LEAF = "M-17 0 Q0 -13 17 0 Q0 13 -17 0Z"


def write(name, width, content):
    (FOLDER / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{HEIGHT}" viewBox="0 0 {width} {HEIGHT}">\n'
        f"{content}</svg>\n")


def draw_edge(name, bumps, face, outline, gloss, shade, solid, decoration="", *, lit):
    around = [(x, y + turn, r) for x, y, r in bumps for turn in (-HEIGHT, 0, HEIGHT) if -r - 12 < y + turn < HEIGHT + r + 12]

    def circles(dx, dy, grow):
        return "".join(f'<circle cx="{x + dx}" cy="{y + dy}" r="{r + grow}"/>' for x, y, r in around)

    shine = "".join(
        f'<ellipse rx="{r * 0.3:.0f}" ry="{r * 0.16:.0f}" transform="translate({x + r * 0.3:.0f} {y - r * 0.52:.0f}) rotate(28)"/>'
        for x, y, r in around)
    content = (f'  <g fill="{outline}">{circles(0, 0, 5)}</g>\n  <g fill="{shade}">{circles(0, 0, 0)}</g>\n'
               f'  <g fill="url(#lit)">{circles(-5, -7, -5)}<rect width="{solid}" height="{HEIGHT}"/></g>\n'
               f'  <g fill="{gloss}" opacity="0.8">{shine}</g>\n{decoration}')
    # The edge is lighter where both sides meet. On the other side it fades out, because the lanterns and clouds behind it
    # don't continue there.
    content = ('  <defs>\n'
               f'    <linearGradient id="lit" gradientUnits="userSpaceOnUse" x1="80" y1="0" x2="{EDGE_WIDTH - 40}" y2="0">'
               f'<stop offset="0" stop-color="{face}"/><stop offset="1" stop-color="{lit}"/></linearGradient>\n'
               '    <linearGradient id="in" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="56" y2="0"><stop offset="0" stop-color="#000"/>'
               '<stop offset="1" stop-color="#fff"/></linearGradient>\n'
               f'    <mask id="fade" maskUnits="userSpaceOnUse" x="0" y="0" width="{EDGE_WIDTH}" height="{HEIGHT}">'
               f'<rect width="{EDGE_WIDTH}" height="{HEIGHT}" fill="url(#in)"/></mask>\n  </defs>\n  <g mask="url(#fade)">\n{content}  </g>\n')
    write(name, EDGE_WIDTH, content)


def draw_body(name, face, content):
    write(name, WIDTH, f'  <rect width="{WIDTH}" height="{HEIGHT}" fill="{face}"/>\n{content}')


def puffs(light, shade):
    """Small clouds, lit from the upper left. Clouds that cross the edge of the picture are drawn on both sides."""
    cloud = ('<path d="M-74 20 A22 22 0 0 1 -66 -20 A34 34 0 0 1 -6 -36 A30 30 0 0 1 46 -22 A22 22 0 0 1 62 20 Z" fill="{}" transform="translate({} {}) scale({})"/>')
    return "".join(cloud.format(colour, x + dx, y + dy, size)
                   for x, y, size in PUFFS for colour, dx, dy in ((shade, 4, 7), (light, 0, 0))).join(("  <g>", "</g>\n"))


def scatter(chance, count, distance, width, margin=25):
    """Returns random places that aren't close to each other, even if the picture is repeated."""
    places = []
    while len(places) < count:
        x, y = chance.uniform(margin, width - margin), chance.uniform(margin, HEIGHT - margin)
        if all(min(abs(x - a), width - abs(x - a)) ** 2 + min(abs(y - b), HEIGHT - abs(y - b)) ** 2 > distance ** 2
               for a, b in places):
            places.append((x, y))
    return places


def leaves(chance, count, face, outline, width=WIDTH, distance=52):
    paths = "".join(f'<path d="{LEAF}" transform="translate({x:.0f} {y:.0f}) rotate({chance.uniform(-80, 80):.0f})"/>'
                    for x, y in scatter(chance, count, distance, width))
    return f'  <g fill="{face}" stroke="{outline}" stroke-width="2.5">{paths}</g>\n'


def lanterns(chance, count, width=WIDTH):
    """Lanterns that glow between the leaves."""
    glow = ('  <defs><radialGradient id="glow"><stop offset="0" stop-color="#ffd98a" stop-opacity="0.85"/>'
            '<stop offset="1" stop-color="#ffb04a" stop-opacity="0"/></radialGradient></defs>\n')
    return glow + "".join(
        f'  <g transform="translate({x:.0f} {y:.0f})"><circle r="46" fill="url(#glow)"/><path d="M0 -17 V-12 M0 12 V17" stroke="#5c1a14" '
        'stroke-width="3"/><ellipse rx="14" ry="11.5" fill="#ff9a3c" stroke="#7a2614" stroke-width="3"/><ellipse rx="6" ry="9" fill="#fff0a8"/>'
        '<path d="M-6 -11.5 H6 M-6 11.5 H6" stroke="#ffd54a" stroke-width="4" stroke-linecap="round"/></g>\n' for x, y in scatter(chance, count, 150, width, 48))


def shift(bumps, dx, dy):
    return [(x + dx, (y + dy) % HEIGHT, r) for x, y, r in bumps]


chance = Random(4)
draw_edge("cloud_front", CLOUD, "#ffd2c2", "#a06fae", "#ffffff", "#f0b0bd", 60, lit="#fff1e4")
draw_edge("cloud_back", shift(CLOUD, 6, 110), "#c896cd", "#6b4796", "#f6def0", "#a877ba", 60, lit="#e6c2e2")
draw_body("cloud_front_body", "#ffd2c2", puffs("#ffdfd1", "#f8c2b8"))
draw_body("cloud_back_body", "#c896cd", puffs("#d3a6d6", "#ba87c2"))
# The bushes are a dark forest in the evening. It is lighter where both sides meet.
draw_edge("bush_front", BUSH, "#1c4a66", "#0a1c36", "#8fe0d0", "#1f6a7a", 100,
          leaves(chance, 9, "#2f7c8c", "#123a54", 130, 44) + lanterns(chance, 2, 180), lit="#35a094")
draw_edge("bush_back", shift(BUSH, 8, 40), "#352a66", "#120e33", "#b08fe8", "#4a3a8a", 100,
          leaves(chance, 9, "#4a3c88", "#251d50", 130, 44), lit="#6a52b8")
draw_body("bush_front_body", "#1c4a66", leaves(chance, 26, "#2a6a80", "#123a54") + lanterns(chance, 4))
draw_body("bush_back_body", "#352a66", leaves(chance, 24, "#473a84", "#251d50"))
