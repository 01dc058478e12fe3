#!/usr/bin/env python3
"""Draws the pictures for player profiles, avatars/NUMBER, and their frames, frames/NUMBER.

A picture is a disc with a diameter of 160. Its frame is drawn above it, with the same centre and a diameter of 200.
"""
from cast import FUR, INK, L, dog_head, face, girl_hair_before, girl_hair_behind, outlined, save, scarf
from compose import embed
from shapes import C, E, G, P, R, star

SHOULDERS = "M44 240 C46 184 74 164 120 164 C166 164 194 184 196 240 Z"


def person(skin, behind, before, clothes, eyes="open", mouth="smile", extra=""):
    return G("translate(-17 -9) scale(0.81)", behind, R(104, 136, 32, 36, 8, skin, w=5), clothes, face(skin, eyes, mouth), before, extra)


def dress(colour, more=""):
    return P(SHOULDERS, colour, w=5) + more


def cap(colour, sign=""):
    return (P("M62 70 C58 34 88 18 120 18 C152 18 182 34 178 70 Q120 54 62 70 Z", colour, w=5)
            + P("M62 68 Q120 48 178 68 Q196 78 198 88 Q160 72 120 72 Q84 72 66 84 Z", colour, w=5) + sign)


HAIR_SIDES = "M60 100 C50 40 90 26 120 26 C150 26 190 40 180 100 L172 126 H68 Z"
FRINGE = "M66 98 C60 58 86 36 120 36 C154 36 180 58 174 98 C166 90 158 80 154 68 C140 80 112 84 94 70 C90 82 78 92 66 98 Z"
CURLS = "".join(C(x, y, r, "hair", w=5) for x, y, r in ((66, 84, 22), (62, 114, 20), (174, 84, 22), (178, 114, 20), (82, 54, 24), (158, 54, 24), (120, 42, 27)))
BEARD = ("M68 98 C72 116 84 114 98 116 C110 112 130 112 142 116 C156 114 168 116 172 98 C180 140 154 172 120 172 C86 172 60 140 68 98 Z")


def seal():
    return (P("M26 170 C22 90 40 44 80 44 C120 44 138 90 134 170 Z", "grey", w=5) + E(64, 106, 19, 14, "white", w=4) + E(96, 106, 19, 14, "white", w=4) + E(80, 97, 10, 7, INK)
            + "".join(C(x, 80, 9, INK) + C(x + 3, 77, 3.4, "#fff") for x in (54, 106)) + L("M58 106 h0 M66 110 h0 M94 110 h0 M102 106 h0", INK, 4) + L("M40 112 L22 108 M40 118 L24 122 M120 112 L138 108 M120 118 L136 122", "#2f3d52", 3.5))


def octopus():
    return (P("M30 170 C10 150 34 130 38 112 C20 60 44 30 80 30 C116 30 140 60 122 112 C126 130 150 150 130 170 Z", "violet", w=5)
            + "".join(C(x, 84, 15, "#fff", "#2a0f63", 4) + C(x + d, 86, 8, INK) + C(x + d + 2, 82, 3, "#fff") for x, d in ((60, 2), (100, -2)))
            + L("M68 110 Q80 122 92 110", "#2a0f63", 5) + C(46, 106, 7, "#ff9ad0") + C(114, 106, 7, "#ff9ad0") + L("M50 52 Q58 42 70 40", "#fff", 5))


def turtle():
    return (P("M14 170 C14 128 44 112 80 112 C116 112 146 128 146 170 Z", "wood", w=5) + L("M50 124 L62 170 M110 124 L98 170", "#5a2a0c", 4)
            + P("M80 22 C116 22 126 52 124 80 C122 110 102 124 80 124 C58 124 38 110 36 80 C34 52 44 22 80 22 Z", "green", w=5)
            + "".join(C(x, 72, 10, INK) + C(x + 3, 68, 3.8, "#fff") for x in (60, 100)) + L("M60 96 Q80 112 100 96", "#15591a", 5) + L("M50 44 Q58 34 72 33", "#fff", 5))


def cat():
    return (P("M24 176 C24 140 44 122 80 122 C116 122 136 140 136 176 Z", "orange", w=5) + P("M32 28 L60 42 Q80 34 100 42 L128 28 C138 70 132 122 80 122 C28 122 22 70 32 28 Z", "orange", w=5)
            + P("M40 42 L56 51 L42 64 Z M120 42 L104 51 L118 64 Z", "#ffd0c0") + E(80, 98, 27, 19, "cream", w=3.5) + "".join(E(x, 76, 8, 11, INK) + C(x + 3, 71, 3.5, "#fff") for x in (58, 102))
            + P("M73 89 H87 L80 97 Z", "#c0392b") + L("M80 97 Q74 107 67 101 M80 97 Q86 107 93 101", INK, 4) + L("M80 44 V56 M68 46 V54 M92 46 V54", "#b5540e", 5)
            + L("M40 92 L20 88 M40 100 L22 104 M120 92 L140 88 M120 100 L138 104", "#7d2c08", 3.5))


def parrot():
    return (P("M28 176 C24 120 36 34 84 32 C126 32 134 70 130 110 C128 140 134 160 136 176 Z", "red", w=5) + P("M28 176 C24 140 40 122 60 132 C70 146 70 164 68 176 Z", "blue", w=5)
            + E(92, 78, 27, 24, "white", w=4) + C(88, 74, 9, INK) + C(91, 70, 3.4, "#fff") + P("M106 62 C138 56 146 84 132 108 C128 96 118 92 104 92 Z", "yellow", w=5) + L("M62 30 Q54 14 66 12 M78 28 Q76 10 90 12", "#74131b", 9) + L("M62 30 Q54 14 66 12 M78 28 Q76 10 90 12", "#ffb21f", 4))


def whale():
    return (L("M80 42 V28 M80 30 Q66 10 50 20 M80 30 Q94 10 110 20", "#123f7c", 11) + L("M80 42 V28 M80 30 Q66 10 50 20 M80 30 Q94 10 110 20", "#a9e6ff", 5)
            + P("M14 176 C4 92 34 46 80 46 C126 46 156 92 146 176 Z", "blue", w=5) + P("M26 126 Q80 150 134 126 C142 150 140 176 140 176 H20 C20 176 18 150 26 126 Z", "#e6f6ff")
            + L("M50 142 V170 M70 146 V170 M90 146 V170 M110 142 V170", "#9cc9ea", 4) + "".join(C(x, 98, 9, INK) + C(x + 3, 94, 3.4, "#fff") for x in (46, 114)) + L("M60 116 Q80 130 100 116", "#123f7c", 5) + L("M36 74 Q46 62 60 58", "#fff", 5))


PICTURES = [
    ("#6fb3c4", G("translate(80 82) scale(1.3)", L("M0 -44 V-30 M0 30 V46", "#74131b", 6), E(0, 0, 40, 31, "red"), L("M0 -31 C-22 -20 -22 20 0 31 C22 20 22 -20 0 -31 M0 -31 V31", "#74131b", 4), R(-16, -38, 32, 11, 4, "gold"), R(-16, 27, 32, 11, 4, "gold"))),
    ("#7fd0e6", G("translate(9 -1) scale(1.31)", G("translate(54 112) scale(0.8)", scarf(6)), dog_head())),
    ("#ffd27a", person("skin", girl_hair_behind(), girl_hair_before(), dress("teal", P("M82 172 L96 160 C108 172 132 172 144 160 L158 172 C150 198 138 208 120 216 C102 208 90 198 82 172 Z", "white", w=5)), "open", "open")),
    ("#8fb8f0", embed("popups/captain.svg", -10, 8, 0.9)),
    ("#a9e6c4", embed("crab/happy.svg", 5, 32, 0.65)),
    ("#9ad0c0", person("skin", "", P(BEARD, "white", w=5) + L("M106 132 Q120 142 134 132", "#8a2b22", 4.5) + P("M60 74 C62 30 90 20 120 20 C150 20 178 30 180 74 Z", "yellow", w=5) + P("M42 78 Q120 46 198 78 Q202 94 188 92 Q120 68 52 92 Q38 94 42 78 Z", "yellow", w=5) + L("M84 42 Q94 32 108 31", "#fff", 5), dress("yellow"), "small", "smile")),
    ("#f7b6a0", person("umber", CURLS, P("M62 78 C64 40 92 26 120 26 C148 26 176 40 178 78 Q120 44 62 78 Z", "red", w=5) + C(176, 62, 10, "red", w=4.5) + P("M178 62 L202 50 L198 74 Z", "red", w=4.5) + C(70, 126, 6, "gold", w=3.5) + C(170, 126, 6, "gold", w=3.5), dress("orange"), "open", "grin")),
    ("#c4b0f0", cat()),
    ("#a8dc8a", person("tan", P(HAIR_SIDES, "hair", w=5), P(FRINGE, "hair", w=5) + cap("red", C(120, 42, 12, "#fff") + P(star(10), "#e03a34").replace("<path", '<path transform="translate(120 42)"')), dress("blue", L("M70 200 H170 M66 220 H174", "#fff", 8)), "joy", "open")),
    ("#8fe0e0", octopus()),
    ("#f0a8c0", person("skin", P("M58 100 C48 36 92 24 120 24 C148 24 192 36 182 100 L190 168 H50 Z", "red", w=5), P(FRINGE, "red", w=5) + L("M72 78 L170 110", INK, 5) + P("M126 88 H160 V104 C160 118 128 118 126 104 Z", "hair", w=4) + P("M60 64 C64 30 92 16 120 16 C148 16 176 30 180 64 Q120 46 60 64 Z", "navy", w=5) + C(120, 38, 8, "#fff") + L("M104 50 L136 42 M104 42 L136 50", "#fff", 4), dress("white", L("M66 196 H174 M60 218 H180", "#d92f32", 9)), "open", "grin")),
    ("#b8e08a", seal()),
    ("#f4c878", parrot()),
    ("#d8b0f4", person("tan", "", P(FRINGE, "hair", w=5) + E(120, 52, 88, 17, "cream", w=5) + P("M74 50 V34 C74 16 166 16 166 34 V50 Q120 62 74 50 Z", "cream", w=5) + P("M74 42 Q120 54 166 42 V50 Q120 62 74 50 Z", "red", w=4), dress("white", L("M64 200 H176 M58 222 H182", "#232f6b", 11) + P("M88 166 Q120 186 152 166 L146 184 Q120 196 94 184 Z", "red", w=4.5)), "wink", "smile")),
    ("#f4a890", person("tan", "", P("M78 60 L86 12 H154 L162 60 Q120 46 78 60 Z", "red", w=5) + L("M120 14 Q156 16 164 44", "#24140c", 5) + P("M160 42 L172 66 L154 64 Z", "hair", w=3) + P("M92 128 C100 112 116 114 120 120 C124 114 140 112 148 128 C138 128 130 126 120 126 C110 126 102 128 92 128 Z", "hair", w=4), dress("violet", P("M100 166 L120 216 L140 166 Z", "white", w=4.5)), "small", "smile")),
    ("#f4b8d0", person("skin", C(78, 34, 24, "hair", w=5) + C(162, 34, 24, "hair", w=5) + P(HAIR_SIDES, "hair", w=5), P(FRINGE, "hair", w=5) + C(158, 50, 9, "pink", w=4) + C(172, 62, 8, "red", w=4) + C(66, 42, 6, "gold", w=3), dress("pink", P("M88 164 L122 222 L152 164 L136 160 L120 190 L104 160 Z", "white", w=4.5)), "joy", "smile")),
    ("#a0c8f4", turtle()),
    ("#ffe0a0", whale()),
    ("#b0d8b0", person("umber", "", P("M64 94 C56 50 86 30 120 30 C154 30 184 50 176 94 C170 80 160 66 146 62 H94 C80 66 70 80 64 94 Z", "hair", w=5) + L("M80 100 h0", INK, 1) + "".join(C(x, 101, 19, "none", "#ffc93a", 6) for x in (97, 143)) + L("M116 98 Q120 94 124 98", "#ffc93a", 6), dress("green"), "small", "open")),
    ("#d0d8f0", person("skin", "", P("M62 104 C48 66 74 44 88 46 C92 28 120 26 128 38 C146 26 170 40 166 54 C186 62 184 88 178 104 C170 94 166 84 160 76 C140 84 100 84 82 74 C76 84 70 94 62 104 Z", "white", w=5) + "".join(C(x, 101, 18, "none", "#b5305a", 5) for x in (98, 142)) + L("M116 99 Q120 96 124 99", "#b5305a", 5), dress("violet", "".join(C(x, y, 7, "white", w=3.5) for x, y in ((84, 178), (100, 188), (120, 192), (140, 188), (156, 178)))), "small", "grin")),
]

DISC = '<clipPath id="disc"><circle cx="80" cy="80" r="77"/></clipPath><radialGradient id="light" cx="0.5" cy="0.35" r="0.7"><stop offset="0" stop-color="#fff" stop-opacity="0.55"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>'

# colours of the frame (light, base, dark), and its ornaments
FRAMES = [
    ("#ffd888", "#c9762d", "#7a3f16", ""),
    ("#6fe6ee", "#178ca8", "#0a4257", ""),
    ("#ffc79a", "#b0602b", "#5e2a10", "studs"),
    ("#ffffff", "#9db2c8", "#3a4c63", "studs"),
    ("#fff3a0", "#f2a01c", "#8a4a08", "star"),
    ("#d8f6ff", "#5ab4f0", "#1c3f8c", "gems"),
    ("#c8f77a", "#35a532", "#15591a", "leaves"),
    ("#ff9a7a", "#d92f32", "#74131b", "lanterns"),
]


def around(count, shape, start=0.0, radius=85):
    return "".join(G(f"rotate({start + i * 360 / count:g}) translate(0 {-radius})", shape) for i in range(count))


ORNAMENTS = {
    "": lambda dark: "",
    "studs": lambda dark: around(8, C(0, 0, 4.5, "#fff8e0", dark, 3)),
    "star": lambda dark: around(8, C(0, 0, 4.5, "#fff8e0", dark, 3), 22.5) + G("translate(0 -82)", P(star(17), "yellow")),
    "gems": lambda dark: around(6, P("M-9 -4 L-5 -9 H5 L9 -4 L0 9 Z", "sky", w=3.5)),
    "leaves": lambda dark: around(10, P("M-13 4 C-8 -10 8 -12 14 -5 C8 8 -4 9 -13 4 Z", "green", w=3.5)) + "".join(G(f"rotate({a}) translate(0 -84)", C(0, 0, 8, "pink", w=3.5), C(0, 0, 3, "#ffe36b")) for a in (-36, 0, 36)),
    "lanterns": lambda dark: around(8, C(0, 0, 4, "#ffe36b", dark, 2.5), 22.5) + "".join(G(f"rotate({a}) translate(0 -84) rotate({-a})", E(0, 0, 13, 11, "orange", w=3.5), L("M-5 -11 H5 M-5 11 H5", "#ffe36b", 4)) for a in (0, 90, 180, 270)),
}


def wreath():
    """A laurel wreath for the winner of the latest tournament. It surrounds the frame."""
    side = "".join(G(f"rotate({a}) translate(0 96) rotate({t})", P("M-15 0 C-8 -13 10 -12 16 0 C10 12 -8 13 -15 0 Z", "gold", w=3.5))
                   for a in range(8, 96, 16) for t in (-28, 34))
    return G("translate(115 14)", side, f'  <g transform="scale(-1 1)">\n{side}  </g>\n', C(0, 97, 12, "red", w=4))


def main():
    save("avatars/wreath.svg", 230, 130, wreath())
    for number, (colour, content) in enumerate(PICTURES):
        save(f"avatars/{number}.svg", 160, 160, f'  <g clip-path="url(#disc)">\n  <rect width="160" height="160" fill="{colour}"/>\n'
             f'  <circle cx="80" cy="80" r="80" fill="url(#light)"/>\n{content}  </g>\n', defs=DISC)
    for number, (light, base, dark, ornament) in enumerate(FRAMES):
        metal = f'<linearGradient id="metal" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
        save(f"frames/{number}.svg", 200, 200, G("translate(100 100)", C(0, 0, 84, "none", dark, 25), C(0, 0, 84, "none", "url(#metal)", 17),
             f'  <path d="M-79 -32 A85 85 0 0 1 -32 -79" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.8"/>\n', ORNAMENTS[ornament](dark)), defs=metal)


if __name__ == "__main__":
    main()
