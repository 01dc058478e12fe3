#!/usr/bin/env python3
"""Combines pictures of the game for the help pages in assets/art/HelpSystem."""
from compose import embed, get_size, tile, write


def mark(x, y, outline, face, sign):
    return (f'  <g transform="translate({x} {y})"><circle r="25" fill="{outline}"/><circle r="21" fill="{face}"/>'
            f'<path d="{sign}" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/></g>\n')


def tick(x, y):
    return mark(x, y, "#15591a", "#3fb236", "M-10 1 L-3 9 L11 -8")


def cross(x, y):
    return mark(x, y, "#74131b", "#e03a34", "M-8 -8 L8 8 M8 -8 L-8 8")


def row(names, left=26, top=10, step=128, scale=1.1):
    return [embed(f"goods/{name}.svg", left + i * step, top, scale) for i, name in enumerate(names)]


ARROW = ('  <path d="M254 96 H290 M278 82 L292 96 L278 110" fill="none" stroke="#c98b46" stroke-width="9" '
         'stroke-linecap="round" stroke-linejoin="round"/>\n')
ICONS = {"tiles": "hud/goal_tiles.svg", "powers": "goods/bomb.svg", "boosts": "goods/boost_bombs.svg",
         "stars": "ui/star.svg", "friends": "goods/heart.svg", "gift": "goods/gold.svg", "clubs": "menu/club.svg"}

write("HelpSystem/match.svg", 540, 200, tile(1, 110, 12), tile(1, 300, 12), ARROW, tick(430, 34))
write("HelpSystem/free.svg", 540, 216, tile(2, 40, 24), tick(172, 40), tile(3, 290, 34, 0.6), tile(4, 350, 10), cross(306, 52))
write("HelpSystem/powers.svg", 540, 130, *row(["hint", "shuffle", "undo", "bomb", "dart"], left=6, top=17, step=108, scale=1))
write("HelpSystem/boosts.svg", 540, 130, *row(["boost_highlight", "boost_bombs", "boost_score", "boost_bunny"]))
write("HelpSystem/stars.svg", 540, 130, *[embed("ui/star.svg", 96 + i * 120, 4 if i == 1 else 18, 1.5) for i in range(3)])
for name, path in ICONS.items():
    width, height = get_size(path)
    scale = 66 / max(width, height)
    write(f"HelpSystem/icon_{name}.svg", 70, 70, embed(path, (70 - width * scale) / 2, (70 - height * scale) / 2, scale))
