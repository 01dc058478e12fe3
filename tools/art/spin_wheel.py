#!/usr/bin/env python3
"""Draws the daily wheel, which is a ship's wheel with lamps, and the golden wheel, which has a smaller wheel inside. Each has
eight wedges."""
from math import cos, pi, sin
from pathlib import Path

from shapes import C, COLOURS, E, G, L, P, R, Shine, colours_used, define, star

FOLDER = Path(__file__).parents[2] / "assets/art/wheel"
RIM, HOLE, HANDLES = 288, 238, 346   # radii. The outer ends of the wedges are hidden by the rim.
INNER, INNER_HOLE = 104, 88

WEDGES = {   # colours from the hub to the rim, and of the lines
    "bright": ("#fffaf0", "#ffe3b0", "#c98b46"), "dark": ("#8ce6ee", "#2a9fbd", "#0a4257"), "jackpot": ("#fff3a0", "#ffab1f", "#8a4a08"),
    "gray": ("#d7dce4", "#a3adbd", "#5b6678"),
    "golden_bright": ("#e2ccff", "#9a63f0", "#2a0f63"), "golden_dark": ("#8a55e0", "#4a1fa3", "#1d0a47"),
    "golden_jackpot": ("#fffbd6", "#ffc52e", "#8a4a08"),
    "inner_bright": ("#ffb39a", "#ee4a3c", "#74131b"), "inner_dark": ("#ffd98a", "#f58a1c", "#7d2c08"), "inner_jackpot": ("#ffffff", "#ffe97a", "#8a4a08"),
}


def polar(angle, radius, x=0, y=0):
    """Returns a point on a circle. `angle` is in degrees, clockwise from the top."""
    a = angle * pi / 180
    return x + radius * sin(a), y - radius * cos(a)


def write(name, width, height, content, extra="", scale="1.5"):
    (FOLDER / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}" data-scale="{scale}">\n'
        f'  <defs>{define(colours_used(content))}{extra}</defs>\n{content}</svg>\n')


def sector(radius, x, y, half=22.5):
    (x1, y1), (x2, y2) = polar(-half, radius, x, y), polar(half, radius, x, y)
    return f"M{x} {y} L{x1:.1f} {y1:.1f} A{radius} {radius} 0 0 1 {x2:.1f} {y2:.1f} Z"


def wedges():
    for name, (light, base, dark) in WEDGES.items():
        radius = INNER_HOLE + 8 if name.startswith("inner") else HOLE + 12
        width, height = 2 * round(radius * sin(pi / 8)) + 6, radius + 4
        x, y = width / 2, height - 2
        paint = (f'<radialGradient id="paint" gradientUnits="userSpaceOnUse" cx="{x}" cy="{y}" r="{radius}"><stop offset="0.25" stop-color="{light}"/>'
                 f'<stop offset="1" stop-color="{base}"/></radialGradient>')
        content = P(sector(radius, x, y), "url(#paint)", dark, 4 if radius > 200 else 3)
        if "jackpot" in name and radius > 200:
            content += "".join(G(f"translate({polar(a, r, x, y)[0]:.1f} {polar(a, r, x, y)[1]:.1f})", P(star(s), "#ffffffb0"))
                               for a, r, s in ((-16, 222, 12), (15, 212, 9), (-15, 144, 8), (14, 132, 10), (0, 84, 8)))
        write(f"wedge_{name}", width, height, content, paint)
    radius = HOLE + 12
    width, height = 2 * round(radius * sin(pi / 8)) + 6, radius + 4
    shine = P(sector(radius - 8, width / 2, height - 16, 21.5), "#ffffff26", "#fffbe0", 9) + P(sector(radius - 8, width / 2, height - 16, 21.5), "none", "#ffd84a", 3)
    write("wedge_light", width, height, shine)
    write("shade", 2 * HOLE, 2 * HOLE, C(HOLE, HOLE, HOLE, "#160a34", w=0), scale="0.5")


def ring(outer, inner, middle):
    """A ring. Its path needs the fill rule "evenodd", so that the hole stays open."""
    def circle(r):
        return f"M{middle - r} {middle} a{r} {r} 0 1 0 {2 * r} 0 a{r} {r} 0 1 0 {-2 * r} 0 Z"
    return circle(outer) + circle(inner)


def rim(name, colour, line):
    size = 2 * RIM + 8
    middle = size / 2
    light, base, dark = COLOURS[colour]
    content = f'  <path d="{ring(RIM, HOLE, middle)}" fill-rule="evenodd" fill="url(#{colour})" stroke="{dark}" stroke-width="5"/>\n'
    content += f'  <circle cx="{middle}" cy="{middle}" r="{RIM - 9}" fill="none" stroke="{light}" stroke-width="5" opacity="0.75"/>\n'
    content += f'  <circle cx="{middle}" cy="{middle}" r="{HOLE + 8}" fill="none" stroke="{line}" stroke-width="7"/>\n'
    content += f'  <circle cx="{middle}" cy="{middle}" r="{HOLE + 4}" fill="none" stroke="{dark}" stroke-width="2.5"/>\n'
    content += f'  <circle cx="{middle}" cy="{middle + 7}" r="{HOLE - 6}" fill="none" stroke="#1a0c04" stroke-width="14" opacity="0.16"/>\n'
    write(name, size, size, content)


def handles(name, colour, knob):
    size = 2 * HANDLES + 12
    middle = size / 2
    grip = R(-14, -HANDLES + 22, 28, 76, 12, colour, w=5) + L(f"M-5 {-HANDLES + 46} V{-HANDLES + 58}", "#ffffff70", 5) + C(0, -HANDLES + 18, 17, knob, w=5) + Shine(f"M-6 {-HANDLES + 14} q1 -6 7 -7", 4)
    write(name, size, size, "".join(G(f"translate({middle} {middle}) rotate({45 * i + 22.5})", grip) for i in range(8)))


def pegs(name, colour):
    size = 2 * HOLE
    write(name, size, size, "".join(C(*(round(v, 1) for v in polar(45 * i + 22.5, HOLE - 17, HOLE, HOLE)), 8, colour, w=3.5) for i in range(8)))


def hub():
    rose = "".join(G(f"rotate({45 * i})", P(f"M0 0 L-9 -13 L0 {-44 if i % 2 == 0 else -30} Z", "red" if i % 2 == 0 else "teal", w=2.5)
                     + P(f"M0 0 L9 -13 L0 {-44 if i % 2 == 0 else -30} Z", "#ffffff", "#7a3f16", 2.5)) for i in (1, 3, 5, 7, 0, 2, 4, 6))
    write("hub", 140, 144, C(70, 75, 66, "#2a140555") + C(70, 70, 65, "gold", w=5) + C(70, 70, 51, "cream", w=4)
          + G("translate(70 70)", rose) + C(70, 70, 9, "gold", w=3.5) + Shine("M24 48 Q32 28 50 21", 6), scale="2")


def inner():
    size = 2 * INNER + 8
    middle = size / 2
    write("inner_rim", size, size + 12,
          f'  <path d="{ring(INNER, INNER_HOLE, middle)}" fill-rule="evenodd" fill="url(#gold)" stroke="#8a4a08" stroke-width="4.5"/>\n'
          + f'  <circle cx="{middle}" cy="{middle}" r="{INNER - 6}" fill="none" stroke="#fff6c9" stroke-width="3.5"/>\n'
          + P(f"M{middle - 15} 4 H{middle + 15} L{middle} 32 Z", "red", w=4) + Shine(f"M{middle - 6} 9 H{middle + 4}", 3.5), scale="2")
    write("inner_hub", 60, 60, C(30, 30, 26, "gold", w=4.5) + G("translate(30 31)", P(star(15), "red", w=3)) + Shine("M12 22 Q16 13 24 11", 4), scale="2")


def lamps():
    write("lamp_off", 36, 36, C(18, 18, 14, "brown", w=4) + C(18, 18, 9, "#c98b46") + Shine("M13 16 q1 -4 5 -5", 3), scale="2")
    glow = ('<radialGradient id="glow"><stop offset="0.2" stop-color="#fff7c0"/><stop offset="0.45" stop-color="#ffd84a" stop-opacity="0.7"/>'
            '<stop offset="1" stop-color="#ffb52a" stop-opacity="0"/></radialGradient>')
    write("lamp_on", 84, 84, C(42, 42, 42, "url(#glow)") + C(42, 42, 14, "yellow", w=4) + C(42, 42, 8, "#fffef0"), glow, scale="2")


def pointer():
    write("pointer", 84, 128, P("M42 124 C30 96 10 74 10 44 A32 32 0 0 1 74 44 C74 74 54 96 42 124 Z", "red", w=6)
          + C(42, 44, 17, "gold", w=4.5) + C(42, 44, 6, "#8a4a08") + Shine("M20 44 Q20 28 32 21", 6), scale="2")


def night():
    """The background behind the wheel, stretched over the screen: the evening sky and the harbour."""
    paint = ('<linearGradient id="dusk" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#171142"/><stop offset="0.45" stop-color="#3d2a7d"/>'
             '<stop offset="0.72" stop-color="#2c4f94"/><stop offset="1" stop-color="#0c2f55"/></linearGradient>')
    write("night", 16, 320, R(0, 0, 16, 320, 0, "url(#dusk)"), paint, scale="1")


def helm(colours, rim_colour, star_colour):
    """An icon of the wheel for buttons, 68 x 68."""
    turns = "".join(G(f"translate(34 34) rotate({45 * i + 22.5})", R(-3.6, -33, 7.2, 14, 3.6, rim_colour, w=3)) for i in range(8))
    disc = "".join(G(f"rotate({45 * i} 34 34)", P(sector(20, 34, 34), colours[i % len(colours)])) for i in range(8))
    return turns + C(34, 34, 24, rim_colour, w=3.6) + disc + C(34, 34, 19.5, "none", "#00000030", 2) + C(34, 34, 8.5, "gold", w=3) + G("translate(34 34.4)", P(star(4.6), star_colour))


def buttons():
    write("button", 68, 68, helm(["#fff1d6", "#3cc3d6", "#fff1d6", "#e03a34"], "wood", "#8a4a08"), scale="3")
    write("button_golden", 68, 68, helm(["#b083f7", "#6a35cc"], "gold", "#e03a34"), scale="3")


if __name__ == "__main__":
    FOLDER.mkdir(exist_ok=True)
    wedges()
    rim("rim", "wood", "#ffe0a8")
    rim("rim_golden", "gold", "#fffbe0")
    handles("handles", "wood", "gold")
    handles("handles_golden", "violet", "gold")
    pegs("pegs", "gold")
    hub()
    inner()
    lamps()
    night()
    pointer()
    buttons()
