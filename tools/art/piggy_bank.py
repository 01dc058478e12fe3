#!/usr/bin/env python3
"""Draws the piggy bank: the pink one, the golden one that covers it as it fills up, and the one for the sale."""
from cast import save
from shapes import C, COLOURS, E, G, L, P, R, Shine, star


def coin(x, y, size=1.0, turn=0):
    return G(f"translate({x} {y}) rotate({turn}) scale({size})", C(0, 0, 23, "gold", w=5), P(star(10), "#fff4b8"))


def pig(colour="pink", heart="#ffd6e6", inside=""):
    """The piggy bank, 220 x 190. The top of `inside` is visible in the slot."""
    light, _, dark = COLOURS[colour]
    return (L("M178 92 Q204 84 192 66", dark, 12) + L("M178 92 Q204 84 192 66", light, 5) + R(58, 138, 30, 40, 9, colour, w=5) + R(132, 138, 30, 40, 9, colour, w=5)
            + P("M64 46 L46 14 L92 30 Z", colour, w=5)
            + P("M24 92 C30 44 70 28 112 28 C158 28 184 58 184 100 C184 140 154 160 110 160 C70 160 46 146 36 124 L16 120 C8 112 10 96 24 92 Z", colour, w=5)
            + E(27, 107, 16, 17, colour, w=4.5) + L("M23 103 V111 M31 103 V111", dark, 5) + C(62, 86, 8, "#3d0616") + C(65, 83, 3, "#fff")
            + L("M98 46 H140", dark, 9) + inside + Shine("M52 62 Q66 46 86 42", 7)
            + P("M98 104 C98 92 116 90 118 102 C120 90 138 92 138 104 C138 116 124 124 118 130 C112 124 98 116 98 104 Z", heart))


PICTURES = {
    "pig": (220, 190, pig()),
    "gold": (220, 190, pig("yellow", "#fff0b0")),
    "sale": (220, 190, G("translate(0 16) scale(0.92)", coin(84, 24, 0.9, -14) + coin(152, 22, 0.9, 12) + coin(119, 8, 1) + pig("yellow", "#fff0b0", coin(119, 26, 1.05)))),
}


def main():
    for name, (width, height, content) in PICTURES.items():
        save(f"piggy_bank/{name}.svg", width, height, content)


if __name__ == "__main__":
    main()
