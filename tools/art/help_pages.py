#!/usr/bin/env python3
"""Puts pictures of the game together for the help pages, into assets/art/HelpSystem."""
import re
from itertools import count
from pathlib import Path

ART = Path(__file__).parents[2] / "assets/art"
FOLDER = ART / "HelpSystem"

numbers = count(1)


def get_size(path):
    return [float(n) for n in re.search(r'width="([\d.]+)" height="([\d.]+)"', (ART / path).read_text()).groups()]


def embed(path, x, y, scale=1.0, opacity=1):
    """A picture within another; its ids become its own, so that several can be."""
    prefix = f"p{next(numbers)}"
    content = re.sub(r"^.*?<svg[^>]*>|</svg>\s*$", "", (ART / path).read_text(), flags=re.S)
    content = re.sub(r'(id="|url\(#|href="#)', rf"\g<1>{prefix}", content)
    return f'  <g transform="translate({x:g} {y:g}) scale({scale:g})" opacity="{opacity}">{content}  </g>\n'


def write(name, width, height, *parts):
    (FOLDER / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}">\n'
        f'{"".join(parts)}</svg>\n')


def tile(face, x, y, opacity=1):
    return embed("tiles/face_tile.svg", x, y, 1, opacity) + embed(f"tiles/face_{face:02}.svg", x + 9, y + 9, 1, opacity)


def mark(x, y, outline, face, sign):
    return (f'  <g transform="translate({x} {y})"><circle r="25" fill="{outline}"/><circle r="21" fill="{face}"/>'
            f'<path d="{sign}" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/></g>\n')


def tick(x, y):
    return mark(x, y, "#15591a", "#3fb236", "M-10 1 L-3 9 L11 -8")


def cross(x, y):
    return mark(x, y, "#74131b", "#e03a34", "M-8 -8 L8 8 M8 -8 L-8 8")


def row(names):
    return [embed(f"goods/{name}.svg", 26 + i * 128, 10, 1.1) for i, name in enumerate(names)]


ARROW = ('  <path d="M254 96 H290 M278 82 L292 96 L278 110" fill="none" stroke="#c98b46" stroke-width="9" '
         'stroke-linecap="round" stroke-linejoin="round"/>\n')
ICONS = {"tiles": "hud/goal_tiles.svg", "powers": "goods/bomb.svg", "boosts": "goods/boost_bombs.svg",
         "stars": "ui/star.svg", "friends": "goods/heart.svg", "gift": "goods/gold.svg"}

write("match", 540, 200, tile(1, 110, 12), tile(1, 300, 12), ARROW, tick(430, 34))
write("free", 540, 216, tile(2, 40, 24), tick(172, 40), tile(3, 290, 34, 0.6), tile(4, 350, 10), cross(306, 52))
write("powers", 540, 130, *row(["hint", "shuffle", "undo", "bomb"]))
write("boosts", 540, 130, *row(["boost_highlight", "boost_bombs", "boost_score", "boost_bunny"]))
write("stars", 540, 130, *[embed("ui/star.svg", 96 + i * 120, 4 if i == 1 else 18, 1.5) for i in range(3)])
for name, path in ICONS.items():
    width, height = get_size(path)
    scale = 66 / max(width, height)
    write(f"icon_{name}", 70, 70, embed(path, (70 - width * scale) / 2, (70 - height * scale) / 2, scale))
