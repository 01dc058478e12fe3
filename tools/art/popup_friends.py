#!/usr/bin/env python3
"""Draws the characters that look over the upper edge of the popup before a level, and the lanterns beside it: level/friends…,
level/lantern…"""
from cast import dog_head, face, girl_hair_before, girl_hair_behind, save, scarf
from compose import embed, tile
from shapes import C, E, G, L, P, R, Shine


def paw(x, y):
    return P(f"M{x - 15} {y + 12} C{x - 18} {y - 12} {x + 18} {y - 12} {x + 15} {y + 12} Z", "cream", w=5) + L(f"M{x - 5} {y - 1} V{y + 7} M{x + 5} {y - 1} V{y + 7}", "#7a4a1c", 3.5)


def wing_tip(x, y, turn):
    return G(f"translate({x} {y}) rotate({turn})", P("M-14 14 C-20 -8 -8 -18 0 -18 C8 -18 20 -8 14 14 Z", "grey", w=5))


def dog(x, mood="happy"):
    """The dog behind the edge of the popup, which is at 176. He is visible down to his chin."""
    return G(f"translate({x} 176)", G("translate(0 -6)", scarf(6, knot=False)), G("translate(-68 -152) scale(1.26)", dog_head(mood)), paw(-66, -4), paw(66, -4))


def captain(x):
    return embed("popups/captain.svg", x - 88, 26, 0.88) + wing_tip(x - 66, 172, -14) + wing_tip(x + 66, 172, 14)


def girl(x, eyes="open", mouth="open"):
    return G(f"translate({x - 100} 18) scale(0.84)", girl_hair_behind(), face("skin", eyes, mouth), girl_hair_before()) + "".join(C(x + d, 174, 13, "skin", w=5) for d in (-76, 80))


def lantern(colour):
    """A lantern that hangs from an upper corner of the popup. It swings around the upper end of its rope."""
    glow = {"red": "#ffb05a", "violet": "#d9a0ff"}[colour]
    return (L("M50 0 V40 M50 112 V132", "#3d1a08", 5) + E(50, 78, 41, 34, colour, w=5) + E(50, 80, 17, 26, glow).replace("/>", ' opacity="0.7"/>') + L("M50 44 C24 56 24 100 50 112 C76 100 76 56 50 44", "#74131b" if colour == "red" else "#2a0f63", 4)
            + R(32, 38, 36, 12, 5, "gold", w=4) + R(32, 106, 36, 12, 5, "gold", w=4) + L("M42 132 V154 M50 132 V160 M58 132 V154", "#ffc93a", 4.5) + Shine("M17 72 Q20 58 32 52", 5))


def main():
    save("level/friends.svg", 440, 188, captain(322) + dog(128, "happy"))
    save("level/friends_tiles.svg", 440, 188, tile(14, 196, 28, turn=8, scale=0.72) + girl(330, "joy") + dog(116, "wow"))
    save("level/friends_hard.svg", 440, 188, embed("crab/alarmed.svg", 222, 26, 0.9) + dog(118, "wow"))
    for name, colour in (("lantern", "red"), ("lantern_hard", "violet")):
        save(f"level/{name}.svg", 100, 164, lantern(colour))


if __name__ == "__main__":
    main()
