#!/usr/bin/env python3
"""Draws the clouds and bushes that close over the screen into assets/art/transition.

Each bank has an edge of round bumps, which repeats upwards, and a body behind it, which repeats both ways.
"""
from math import cos, sin, tau
from pathlib import Path
from random import Random

FOLDER = Path(__file__).parents[2] / "assets/art/transition"
WIDTH, HEIGHT, EDGE_WIDTH = 320, 640, 220

# x, y, radius
CLOUD = [(70, 60, 92), (96, 200, 104), (62, 345, 84), (104, 470, 98), (74, 590, 78)]
BUSH = [(88, 40, 60), (112, 120, 66), (84, 205, 58), (118, 290, 64), (90, 375, 62), (116, 455, 60), (86, 530, 56), (108, 600, 58)]

PUFF = "M-60 18 Q-84 14 -78 -8 Q-70 -28 -46 -22 Q-38 -50 -6 -46 Q22 -44 28 -20 Q56 -28 66 -6 Q72 14 50 18"
PUFFS = [(100, 90, 0.9), (225, 250, 0.75), (95, 410, 0.8), (215, 560, 0.95)]
LEAF = "M-17 0 Q0 -13 17 0 Q0 13 -17 0Z"


def write(name, width, content):
    (FOLDER / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{HEIGHT}" viewBox="0 0 {width} {HEIGHT}">\n'
        f"{content}</svg>\n")


def draw_edge(name, bumps, face, outline, gloss, shade, solid, decoration=""):
    around = [(x, y + turn, r) for x, y, r in bumps for turn in (-HEIGHT, 0, HEIGHT) if -r - 12 < y + turn < HEIGHT + r + 12]

    def circles(dx, dy, grow):
        return "".join(f'<circle cx="{x + dx}" cy="{y + dy}" r="{r + grow}"/>' for x, y, r in around)

    shine = "".join(
        f'<ellipse rx="{r * 0.3:.0f}" ry="{r * 0.16:.0f}" transform="translate({x + r * 0.3:.0f} {y - r * 0.52:.0f}) rotate(28)"/>'
        for x, y, r in around)
    write(name, EDGE_WIDTH,
          f'  <g fill="{outline}">{circles(0, 0, 5)}</g>\n  <g fill="{shade}">{circles(0, 0, 0)}</g>\n'
          f'  <g fill="{face}">{circles(-5, -7, -5)}<rect width="{solid}" height="{HEIGHT}"/></g>\n'
          f'  <g fill="{gloss}" opacity="0.8">{shine}</g>\n{decoration}')


def draw_body(name, face, content):
    write(name, WIDTH, f'  <rect width="{WIDTH}" height="{HEIGHT}" fill="{face}"/>\n{content}')


def puffs(colour):
    paths = "".join(f'<path d="{PUFF}" transform="translate({x} {y}) scale({size})"/>' for x, y, size in PUFFS)
    return f'  <g fill="none" stroke="{colour}" stroke-width="9" stroke-linecap="round">{paths}</g>\n'


def scatter(chance, count, distance, width):
    """Places that keep away from each other, also across the seams."""
    places = []
    while len(places) < count:
        x, y = chance.uniform(25, width - 25), chance.uniform(24, HEIGHT - 24)
        if all(min(abs(x - a), width - abs(x - a)) ** 2 + min(abs(y - b), HEIGHT - abs(y - b)) ** 2 > distance ** 2
               for a, b in places):
            places.append((x, y))
    return places


def leaves(chance, count, face, outline, width=WIDTH, distance=52):
    paths = "".join(f'<path d="{LEAF}" transform="translate({x:.0f} {y:.0f}) rotate({chance.uniform(-80, 80):.0f})"/>'
                    for x, y in scatter(chance, count, distance, width))
    return f'  <g fill="{face}" stroke="{outline}" stroke-width="2.5">{paths}</g>\n'


def flowers(chance, count, width=WIDTH):
    petals = "".join(f'<circle cx="{11 * cos(tau * i / 5):.1f}" cy="{11 * sin(tau * i / 5):.1f}" r="8"/>' for i in range(5))
    return "".join(
        f'  <g transform="translate({x:.0f} {y:.0f})" stroke-width="2"><g fill="#fff" stroke="#7a3f16">{petals}</g>'
        f'<circle r="7" fill="#ffc637" stroke="#8a4a08"/></g>\n' for x, y in scatter(chance, count, 120, width))


def shift(bumps, dx, dy):
    return [(x + dx, (y + dy) % HEIGHT, r) for x, y, r in bumps]


chance = Random(4)
draw_edge("cloud_front", CLOUD, "#fff8ec", "#7fb7cc", "#fff", "#dcecef", 60)
draw_edge("cloud_back", shift(CLOUD, 6, 110), "#bfe2ec", "#5c9fb9", "#dff3f8", "#a3d0de", 60)
draw_body("cloud_front_body", "#fff8ec", puffs("#e2eff0"))
draw_body("cloud_back_body", "#bfe2ec", puffs("#a9d5e2"))
draw_edge("bush_front", BUSH, "#56b84a", "#15591a", "#c3f08a", "#3b9a3a", 100,
          leaves(chance, 9, "#7ccf57", "#2f8a33", 130, 44) + flowers(chance, 4, 140))
draw_edge("bush_back", shift(BUSH, 8, 40), "#2f8a4a", "#0d4420", "#5fb86a", "#24713b", 100,
          leaves(chance, 9, "#3f9e55", "#1b6134", 130, 44))
draw_body("bush_front_body", "#56b84a", leaves(chance, 26, "#7ccf57", "#2f8a33") + flowers(chance, 5))
draw_body("bush_back_body", "#2f8a4a", leaves(chance, 24, "#3f9e55", "#1b6134"))
