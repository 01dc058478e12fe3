#!/usr/bin/env python3
"""Draws the icons of daily tasks and super boosters: art/tasks and art/super_boosters."""
from math import cos, pi, sin

from cast import save
from compose import embed, get_size
from shapes import C, E, G, L, P, R, Shine, star


def fit(path, size, x=44, y=44):
    width, height = get_size(path)
    scale = size / max(width, height)
    return embed(path, x - width * scale / 2, y - height * scale / 2, scale)


# icons of the daily tasks, 88 x 88
TASKS = {
    "score": R(6, 50, 20, 32, 4, "blue", w=4.5) + R(34, 32, 20, 50, 4, "green", w=4.5) + R(62, 14, 20, 68, 4, "orange", w=4.5) + G("translate(24 24)", P(star(19), "yellow", w=4.5)),
    "matches": fit("hud/goal_tiles.svg", 84),
    "golden_tiles": fit("hud/goal_gold.svg", 82),
    "teddies": fit("hud/goal_teddy.svg", 84),
    "trunks": fit("hud/goal_trunk.svg", 84),
    "wins": fit("menu/ranking.svg", 84),
    "stars": fit("ui/star.svg", 86),
    "blue_stars": fit("ui/star_blue.svg", 86),
    "power_ups": fit("goods/hint.svg", 60, 30, 36) + fit("goods/dart.svg", 54, 60, 56),
    "boosters": fit("goods/boost_highlight.svg", 58, 34, 34) + fit("goods/boost_bombs.svg", 56, 56, 60),
    "gold": fit("goods/gold_10.svg", 84),
}


def cloud(colour):
    return P("M22 70 C-2 68 2 36 26 38 C28 12 66 8 74 32 C98 30 102 68 76 70 Z", colour, w=5) + Shine("M34 40 Q36 28 48 24", 5)


SYMBOLS = {
    "bomb": embed("goods/super_bomb.svg", 0, 0),
    "storm": cloud("white") + P("M54 48 L28 76 H44 L36 98 L70 66 H53 L64 48 Z", "yellow", w=5),
}
COLOURS = {"bomb": ("#ffd27a", "#ff6a3a", "#7a1440"), "storm": ("#bfe6ff", "#6a6af0", "#1c1460")}


def badge(name):
    """A medal with wings and the symbol of a super booster, 240 x 220."""
    wing = P("M0 0 C26 8 66 0 84 -44 C88 -58 74 -62 66 -50 C70 -72 52 -78 44 -62 C42 -78 22 -76 20 -56 C8 -44 -4 -22 0 0 Z", "gold", w=5) + L("M18 -14 Q44 -18 64 -50 M10 -28 Q30 -34 44 -62", "#8a4a08", 4)
    return (G("translate(154 128) scale(0.96)", wing) + G("translate(86 128) scale(-0.96 0.96)", wing) + C(120, 112, 78, "gold", w=6) + C(120, 112, 60, "violet" if name == "storm" else "navy", w=5)
            + "".join(G(f"rotate({a} 120 112)", C(120, 43, 4, "#fff6c4")) for a in range(0, 360, 30)) + G("translate(66 58) scale(1.12)", SYMBOLS[name]) + Shine("M56 92 Q64 62 88 48", 6))


def background(name, active):
    light, middle, dark = COLOURS[name]
    if not active:
        light, middle, dark = "#8a90c8", "#4a4f96", "#1c1c4c"
    defs = (f'<radialGradient id="back" cx="0.5" cy="0.5" r="0.75"><stop offset="0" stop-color="{light}"/><stop offset="0.45" stop-color="{middle}"/><stop offset="1" stop-color="{dark}"/></radialGradient>'
            '<clipPath id="frame"><rect width="640" height="400" rx="34"/></clipPath>')
    rays = " ".join(f"M320 200 L{320 + 520 * cos(a):.0f} {200 + 520 * sin(a):.0f} L{320 + 520 * cos(a + 0.14):.0f} {200 + 520 * sin(a + 0.14):.0f} Z" for a in [pi / 18 - 0.07 + 2 * pi * i / 18 for i in range(18)])
    sea = f'  <path d="M0 330 q40 -22 80 0 t80 0 t80 0 t80 0 t80 0 t80 0 t80 0 t80 0 V400 H0 Z" fill="{dark}" opacity="0.8"/>\n'
    sparks = "".join(f'  <path d="M0 -12 Q2 -2 12 0 Q2 2 0 12 Q-2 2 -12 0 Q-2 -2 0 -12 Z" transform="translate({x} {y}) scale({s})" fill="#fff" opacity="0.85"/>\n' for x, y, s in ((80, 70, 1.4), (560, 90, 1.7), (150, 270, 1), (510, 290, 1.2), (320, 40, 1), (40, 200, 0.8), (600, 210, 0.9)))
    return defs, (f'  <g clip-path="url(#frame)">\n  <rect width="640" height="400" fill="url(#back)"/>\n  <path d="{rays}" fill="#fff" opacity="{0.22 if active else 0.07}"/>\n{sea}{sparks if active else ""}  </g>\n')


def grey(content):
    """The grey background of a button. It is covered by the coloured picture as the player makes progress."""
    return ('<filter id="grey" x="-0.1" y="-0.1" width="1.2" height="1.2"><feColorMatrix values="0.36 0.08 0.04 0 0.03  0.06 0.32 0.06 0 0.03  0.07 0.1 0.38 0 0.08  0 0 0 1 0"/></filter>',
            f'  <g filter="url(#grey)">\n{content}  </g>\n')


def main():
    for name, content in TASKS.items():
        save(f"tasks/{name}.svg", 88, 88, content)
    for name, symbol in SYMBOLS.items():
        save(f"super_boosters/{name}.svg", 100, 100, G("translate(1 1)", symbol), 2.5)
        save(f"super_boosters/{name}_badge.svg", 240, 220, badge(name))
        button = C(60, 60, 56, "gold", w=5) + C(60, 60, 45, "violet" if name == "storm" else "navy", w=4) + G("translate(18 16) scale(0.88)", symbol)
        save(f"super_boosters/{name}_front.svg", 120, 120, button)
        defs, content = grey(button)
        save(f"super_boosters/{name}_back.svg", 120, 120, content, defs=defs)
        for state in (False, True):
            defs, content = background(name, state)
            save(f"super_boosters/{name}_{'active' if state else 'waiting'}.svg", 640, 400, content, 1, defs)


if __name__ == "__main__":
    main()
