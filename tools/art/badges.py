#!/usr/bin/env python3
"""Draws club badges (badges/NUMBER), league badges (leagues/NAME) and the icons of tournaments."""
from cast import save
from compose import embed
from gift_boxes import COLOURS as BOXES, EMBLEMS
from shapes import COLOURS, C, G, L, P, Shine, star

# Badges have different outlines, so that players quickly find their own club in a list.
SHAPES = {
    "shield": "M70 6 L126 22 V66 C126 102 100 124 70 134 C40 124 14 102 14 66 V22 Z",
    "round": "M70 6 A64 64 0 0 1 70 134 A64 64 0 0 1 70 6 Z",
    "hexagon": "M70 4 L128 36 V104 L70 136 L12 104 V36 Z",
    "pennant": "M16 8 H124 V96 L70 134 L16 96 Z",
    "flower": "M70 6 C88 6 96 18 96 26 C108 18 124 24 130 38 C134 52 126 62 118 68 C128 76 132 90 124 104 C114 116 102 114 94 110 C94 124 82 134 70 134 C58 134 46 124 46 110 C38 114 26 116 16 104 C8 90 12 76 22 68 C14 62 6 52 10 38 C16 24 32 18 44 26 C44 18 52 6 70 6 Z",
}

# shape, rim, field, emblem
BADGES = [
    ("shield", "gold", "blue", "anchor"), ("round", "wood", "teal", "lighthouse"), ("hexagon", "silver", "red", "flame"), ("pennant", "gold", "violet", "lantern"),
    ("flower", "pink", "white", "heart"), ("shield", "silver", "green", "tile"), ("round", "gold", "night", "compass"), ("hexagon", "gold", "orange", "crown"),
    ("pennant", "silver", "blue", "blue_star"), ("flower", "yellow", "green", "gem"), ("shield", "gold", "red", "star"), ("round", "silver", "violet", "bolt"),
    ("hexagon", "bronze", "teal", "ring"), ("pennant", "wood", "yellow", "wheel"), ("flower", "violet", "cream", "hands"), ("shield", "bronze", "night", "friends"),
]


def colours(name):
    return BOXES.get(name) or COLOURS[name]


def gradient(name, light, base):
    return f'<linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'


def plate(shape, rim, field):
    rim_light, rim_base, rim_dark = colours(rim)
    light, base, dark = colours(field)
    path = SHAPES[shape]
    return gradient("rim", rim_light, rim_base) + gradient("field", light, base), (
        f'  <path d="{path}" fill="url(#rim)" stroke="{rim_dark}" stroke-width="6" stroke-linejoin="round"/>\n'
        f'  <path d="{path}" transform="translate(70 70) scale(0.78) translate(-70 -70)" fill="url(#field)" stroke="{dark}" stroke-width="6" stroke-linejoin="round"/>\n')


def emblem(name, size, x=70, y=70):
    return (f'  <g transform="translate({x} {y}) scale({size})" stroke-width="4" stroke-linejoin="round" stroke-linecap="round">'
            f'{EMBLEMS[name].replace("{dark}", "#123f7c")}</g>\n')


# Each badge adds an ornament to that of the previous league.
LEAGUES = ["wood", "bronze", "silver", "gold", "diamond"]


def league(rank):
    rim = LEAGUES[rank] if rank < 4 else "blue"
    wing = P("M0 0 C22 6 56 -2 68 -38 C70 -50 58 -52 52 -42 C54 -60 38 -64 32 -50 C30 -62 14 -60 14 -44 C6 -34 -2 -16 0 0 Z", "gold" if rank > 2 else "silver", w=5)
    laurel = "".join(G(f"translate(110 106) rotate({a}) translate(0 -68)", P("M-9 10 C-14 -6 0 -16 8 -16 C12 -4 4 8 -9 10 Z", "green", w=3.5)) for a in (108, 130, 152, -152, -130, -108))
    crown = G("translate(110 30)", P("M-34 16 L-38 -16 L-18 -2 L0 -26 L18 -2 L38 -16 L34 16 Z", "gold", w=5), C(0, 4, 6, "red", w=3))
    defs, shield = plate("shield", rim, ("green", "orange", "blue", "red", "violet")[rank])
    return defs, ((G("translate(150 122)", wing) + G("translate(70 122) scale(-1 1)", wing) if rank > 1 else "") + (laurel if rank > 0 else "") + G("translate(40 42)", shield)
                  + (G("translate(110 112)", P("M-34 -10 L-18 -32 H18 L34 -10 L0 34 Z", "sky", w=5), L("M-32 -10 H32 M-12 -10 L0 30 L12 -10 L0 -30 Z", "#2a7fe0", 3)) if rank == 4 else G("translate(110 110)", P(star(27), "yellow", w=5))) + (crown if rank > 2 else "") + Shine("M58 84 V104", 6))


TOURNAMENTS = {
    "blue_star": embed("ui/star_blue.svg", 5, 5, 1.36),
    "first_wins": embed("map/globe.svg", 6, 3, 1.7),   # the snow globe in the levels that count
    "endless": embed("rewards/flower.svg", 5, 5, 1.36),
}


def main():
    for number, (shape, rim, field, sign) in enumerate(BADGES):
        defs, content = plate(shape, rim, field)
        save(f"badges/{number}.svg", 140, 140, content + emblem(sign, 1.75) + '  <path d="M30 44 Q34 28 50 24" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.8"/>\n', defs=defs)
    for rank, name in enumerate(LEAGUES):
        defs, content = league(rank)
        save(f"leagues/{name}.svg", 220, 190, content, defs=defs)
    for name, colour, turn in (("up", "green", 0), ("down", "red", 180)):
        save(f"leagues/{name}.svg", 56, 60, G(f"rotate({turn} 28 30)", P("M28 4 L52 32 H38 V56 H18 V32 H4 Z", colour, w=5)))
    white = '<filter id="white" x="-0.3" y="-0.3" width="1.6" height="1.6"><feMorphology operator="dilate" radius="4"/><feColorMatrix values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  0 0 0 1 0"/></filter>'
    glow = '<filter id="glow" x="-0.3" y="-0.3" width="1.6" height="1.6"><feMorphology operator="dilate" radius="6"/><feGaussianBlur stdDeviation="7"/><feColorMatrix values="0 0 0 0 1  0 0 0 0 0.93  0 0 0 0 0.6  0 0 0 1 0"/></filter>'
    for name, content in TOURNAMENTS.items():
        save(f"tournaments/{name}.svg", 108, 108, content)
        inner = G("translate(16 16)", content)
        save(f"tournaments/{name}_outline.svg", 140, 140, f'  <g filter="url(#white)">\n{inner}  </g>\n', defs=white)
        save(f"tournaments/{name}_glow.svg", 140, 140, f'  <g filter="url(#glow)">\n{inner}  </g>\n', 1, glow)


if __name__ == "__main__":
    main()
