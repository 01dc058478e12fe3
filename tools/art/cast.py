#!/usr/bin/env python3
"""Draws the characters of the game: the dog in all his moods, the girl who explains the game, and others.

Add new poses here. A mood only changes the eyes and the mouth.
"""
from math import cos, pi, sin

from compose import ART, embed, tile
from shapes import C, E, G, L, P, R, colours_used, define

FUR = '<radialGradient id="fur" cx="0.4" cy="0.3" r="0.9"><stop offset="0" stop-color="#ffd9a0"/><stop offset="1" stop-color="#e39a48"/></radialGradient>'
BARK = "#5a2c0c"
INK = "#2b1204"


def line(d, width=5, colour=BARK):
    return L(d, colour, width)


def outlined(d, fill, width=5, colour=BARK):
    return f'  <path d="{d}" fill="{fill}" stroke="{colour}" stroke-width="{width}" stroke-linejoin="round"/>\n'


# The dog's head is 108 wide. His nose is at (54, 80).
DOG_EYES = {
    "happy": C(38, 64, 8, INK) + C(70, 64, 8, INK) + C(41, 61, 3, "#fff") + C(73, 61, 3, "#fff"),
    "joy": line("M29 66 Q38 54 47 66 M61 66 Q70 54 79 66", 5.5, INK),
    "sad": C(38, 66, 8.5, INK) + C(70, 66, 8.5, INK) + C(40, 62, 3.6, "#fff") + C(72, 62, 3.6, "#fff") + C(35, 69, 1.8, "#fff") + C(67, 69, 1.8, "#fff")
    + line("M28 56 L42 49 M80 56 L66 49", 4.5),
    "wow": C(38, 62, 11, "#fff", INK, 3.5) + C(70, 62, 11, "#fff", INK, 3.5) + C(39, 63, 6, INK) + C(69, 63, 6, INK) + C(41, 60, 2.2, "#fff") + C(71, 60, 2.2, "#fff"),
    "wink": C(38, 64, 8, INK) + C(41, 61, 3, "#fff") + line("M61 66 Q70 57 79 66", 5.5, INK),
}
DOG_MOUTHS = {
    "happy": outlined("M46 92 C46 112 62 112 62 92 Z", "#ff6f7d", 4.5) + line("M36 90 C44 97 52 95 54 86 C56 95 64 97 72 90"),
    "joy": outlined("M40 91 C42 116 66 116 68 91 C62 95 57 94 54 89 C51 94 46 95 40 91 Z", "#7d1b2a", 4.5) + E(54, 106, 8, 5, "#ff6f7d"),
    "sad": line("M42 99 Q54 89 66 99"),
    "wow": E(54, 98, 7, 8, "#7d1b2a", BARK, 4.5),
}


def dog_head(mood="happy"):
    return (f'  <path d="M54 26 C80 26 92 42 92 66 C92 98 78 118 54 118 C30 118 16 98 16 66 C16 42 28 26 54 26 Z" fill="url(#fur)" stroke="{BARK}" stroke-width="5"/>\n'
            '  <path d="M54 30 C60 44 62 56 66 70 C82 74 82 112 54 114 C26 112 26 74 42 70 C46 56 48 44 54 30 Z" fill="#fff8ea"/>\n'
            + outlined("M28 30 C10 24 2 44 4 68 C5 86 16 90 22 78 C28 66 26 50 36 36 Z M80 30 C98 24 106 44 104 68 C103 86 92 90 86 78 C80 66 82 50 72 36 Z", "#9a5424")
            + DOG_EYES[mood] + DOG_MOUTHS.get(mood, DOG_MOUTHS["happy"])
            + f'  <path d="M43 78 C43 72 65 72 65 78 C65 84 58 88 54 88 C50 88 43 84 43 78 Z" fill="{INK}"/>\n')


def scarf(width=6, knot=True):
    """A scarf for a neck at (0, 0). It is 100 wide."""
    blue = '<linearGradient id="scarf" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#5fb8ff"/><stop offset="1" stop-color="#1f7ad6"/></linearGradient>'
    return (f"  <defs>{blue}</defs>\n" + (outlined("M16 12 L46 60 L8 48 Z", "url(#scarf)", width, "#123f7c") if knot else "")
            + outlined("M-52 -18 C-20 6 20 6 52 -18 L46 10 C16 28 -16 28 -46 10 Z", "url(#scarf)", width, "#123f7c"))


def dog(mood="happy", paw=False):
    """The sitting dog. He is 228 high, and his feet are at (0, 0)."""
    tail = outlined("M62 -24 C100 -30 112 -64 98 -86 C92 -70 76 -60 56 -58 Z", "#e39a48", 6)
    body = (outlined("M-62 0 C-84 -60 -50 -130 0 -130 C50 -130 84 -60 62 0 Z", "url(#fur)", 6)
            + P("M-26 -2 C-40 -60 -24 -104 0 -104 C24 -104 40 -60 26 -2 Z", "#fff8ea")
            + outlined("M-66 0 C-70 -24 -36 -26 -32 0 Z M66 0 C70 -24 36 -26 32 0 Z", "#fff8ea", 6)
            + line("M-30 -4 V-54 M30 -4 V-54", 6)
            + outlined("M-30 0 C-30 -16 -4 -16 -4 0 Z M30 0 C30 -16 4 -16 4 0 Z", "#fff8ea", 6))
    raised = (line("M46 -78 Q78 -84 88 -112", 30) + L("M46 -78 Q78 -84 88 -112", "#efb068", 18) + C(90, -116, 17, "#fff8ea", BARK, 6)
              + line("M85 -122 V-114 M95 -122 V-114", 3.5)) if paw else ""
    return tail + body + G("translate(0 -104)", scarf()) + raised + G("translate(-78 -262) scale(1.45)", dog_head(mood))


# Faces of people are 104 wide, with the centre at (120, 100). Hair behind the face is drawn first.
EYES = {
    "open": "".join(E(x, 101, 8, 11, INK) + C(x + 3, 96, 3.6, "#fff") + C(x - 3, 105, 1.8, "#fff") for x in (98, 142)),
    "joy": L("M87 104 Q98 90 109 104 M131 104 Q142 90 153 104", INK, 5.5),
    "wink": E(98, 101, 8, 11, INK) + C(101, 96, 3.6, "#fff") + C(95, 105, 1.8, "#fff") + L("M131 103 Q142 93 153 103", INK, 5.5),
    "wow": "".join(E(x, 100, 11, 13, "#fff", INK, 3.5) + C(x, 101, 6.5, INK) + C(x + 2, 97, 2.6, "#fff") for x in (97, 143)),
    "small": "".join(C(x, 101, 6, INK) + C(x + 2, 99, 2.2, "#fff") for x in (100, 140)),
}
MOUTHS = {
    "smile": L("M106 125 Q120 137 134 125", "#8a2b22", 4.5),
    "open": outlined("M102 121 Q120 126 138 121 Q136 142 120 142 Q104 142 102 121 Z", "#8f2230", 4, "#6b1420") + E(120, 136, 9, 4.5, "#ff7d86"),
    "o": E(120, 130, 7.5, 9, "#8f2230", "#6b1420", 4),
    "grin": outlined("M101 121 Q120 128 139 121 Q137 139 120 139 Q103 139 101 121 Z", "#fff", 4, "#6b1420"),
}


def face(skin, eyes="open", mouth="smile", cheeks="#ff8f7a"):
    dark = {"skin": "#8a4a1c", "tan": "#7a3f16", "umber": "#4a230c"}[skin]
    return (P("M68 92 C68 60 90 48 120 48 C150 48 172 60 172 92 C172 128 146 148 120 148 C94 148 68 128 68 92 Z", skin, w=5)
            + f'  <g opacity="0.45">{E(84, 122, 10, 7, cheeks)}{E(156, 122, 10, 7, cheeks)}</g>\n' + EYES[eyes] + L("M118 111 Q120 115 123 112", dark, 4) + MOUTHS[mouth])


def girl_hair_behind():
    braid = "".join(E(58 - i * 3, 150 + i * 21, 15 - i, 14, "chestnut", w=4.5) for i in range(3)) + P("M50 205 L38 232 L60 226 L66 206 Z", "chestnut", w=4.5) + R(42, 197, 28, 11, 5, "yellow", w=4)
    return (P("M60 96 C52 44 86 28 120 28 C154 28 186 44 178 96 L174 132 H66 L62 96 Z", "chestnut", w=5) + braid
            + f'  <g transform="matrix(-1 0 0 1 240 0)">\n{braid}  </g>\n')


def girl_hair_before():
    return (P("M66 100 C58 60 84 40 120 40 C156 40 182 60 174 100 C164 92 157 82 152 70 C138 82 112 84 96 72 C92 84 80 94 66 100 Z", "chestnut", w=5)
            + P("M58 54 C54 22 88 8 120 8 C152 8 186 22 182 54 C170 62 152 56 120 56 C88 56 70 62 58 54 Z", "white", w=5)
            + P("M62 50 Q120 34 178 50 L176 66 Q120 50 64 66 Z", "teal", w=4.5) + C(120, 9, 12, "red", w=4.5) + L("M78 30 Q88 21 102 18", "#fff", 5))


def arm(path, hand, colour="teal", skin="skin"):
    from shapes import COLOURS
    _, base, dark = COLOURS[colour]
    x, y = hand
    return L(path, dark, 42) + L(path, base, 32) + C(x, y, 17, skin, w=5)


# A ship's rail in front of the girl. It hides that her picture ends at the belt.
RAIL = R(14, 252, 212, 28, 14, "wood", w=5) + L("M30 261 H210", "#ffd79a", 4)


def girl(eyes="open", mouth="open", held=""):
    """The girl from the belt up, 280 x 290. `held` is drawn on her raised hand, at (226, 150)."""
    raised = arm("M158 214 Q202 236 216 186", (222, 164))
    if not held:
        raised = (arm("M158 214 Q206 226 216 168", (222, 142)) + L("M212 130 L207 118 M221 126 V111 M231 129 L237 116", "#8a4a1c", 14)
                  + L("M212 130 L207 118 M221 126 V111 M231 129 L237 116", "#ffdcb8", 7) + C(222, 144, 12, "#ffdcb8"))
    body = (R(106, 138, 28, 30, 8, "skin", w=5) + P("M58 268 C58 206 80 170 120 170 C160 170 182 206 182 268 Z", "teal", w=5)
            + P("M82 176 L96 160 C108 174 132 174 144 160 L158 176 C150 202 138 212 120 222 C102 212 90 202 82 176 Z", "white", w=5)
            + L("M92 180 C98 196 108 204 120 211 C132 204 142 196 148 180", "#178ca8", 3.5)
            + P("M120 212 L98 208 L100 238 Z M120 212 L142 208 L140 238 Z", "red", w=4.5) + C(120, 214, 9, "red", w=4.5))
    resting = arm("M82 214 Q54 230 70 246", (74, 252))
    return girl_hair_behind() + body + RAIL + resting + girl_hair_before_face(eyes, mouth) + held + raised


def girl_hair_before_face(eyes, mouth):
    return face("skin", eyes, mouth) + girl_hair_before()


def goods(name, scale=0.98, x=229, y=88, turn=0):
    return embed(f"goods/{name}.svg", x - 48 * scale, y - 48 * scale, scale, turn=turn)


LESSONS = {
    "girl": girl("open", "open"),
    "shuffle": girl("joy", "open", goods("shuffle")),
    "hint": girl("open", "smile", goods("hint")),
    "bomb": girl("wow", "o", " "),   # the bomb in her hand is animated; see BOMB
    "combo": girl("joy", "open", goods("boost_score")),
    "starts": girl("joy", "grin", embed("ui/star.svg", 176, 44, 1.28)),
    "ticket": girl("open", "open", embed("map/ticket_2.svg", 176, 76, 0.78, turn=-14)),   # the first gate always opens at once
    "undo": girl("wink", "smile", goods("undo")),
    "dart": girl("wink", "open", goods("dart")),
}


def burst(rays, radius, inner, fill, outline=None):
    tips = [(radius if i % 2 == 0 else inner, pi * (i / rays - 0.5)) for i in range(2 * rays)]
    d = "M" + " L".join(f"{r * cos(a):.1f} {r * sin(a):.1f}" for r, a in tips) + " Z"
    return outlined(d, fill, 4, outline) if outline else f'  <path d="{d}" fill="{fill}"/>\n'


def held_bomb(scale, turn, spark):
    """A bomb with a diameter of 96. The spark is at the end of the fuse, (34, -29)."""
    tip = f"rotate({turn}) scale({scale}) translate(34 -29) scale({spark})"
    return embed("goods/bomb.svg", -48 * scale, -48 * scale, scale, turn=turn) + G(tip, burst(8, 15, 8, "#fff3a0", "#e0560c"))


# The frames of the explosion, from the spark to the smoke. Each is 140 x 140.
BOMB = [
    held_bomb(0.98, 0, 1),
    held_bomb(0.98, -4, 1.4),
    held_bomb(1.08, 5, 1.1),
    burst(11, 50, 30, "#ff8a3c", "#a82c0c") + burst(11, 34, 20, "#ffd93a") + C(0, 0, 15, "#fff"),
    burst(13, 66, 42, "#ffb92e", "#e0560c") + burst(13, 50, 32, "#fff3a0") + C(0, 0, 27, "#fff"),
    "".join(C(x, y, r + edge, colour) for edge, colour in ((4, "#d9bb90"), (0, "#fff6e2")) for x, y, r in ((-26, 8, 20), (24, 12, 22), (2, -20, 24)))
    + "".join(G(f"translate({x} {y})", burst(4, r, r / 4, "#ffd93a")) for x, y, r in ((-46, -34, 13), (48, -32, 16), (-8, 46, 12))),
]


def save(path, width, height, content, scale=None, defs="", border=""):
    content = content.replace("\n\n", "\n")
    more = (f' data-border="{border}"' if border else "") + (f' data-scale="{scale}"' if scale else "")
    (ART / path).parent.mkdir(exist_ok=True, parents=True)
    (ART / path).write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}"{more}>\n'
                            f"  <defs>{defs}{FUR}{define(colours_used(content))}</defs>\n{content}</svg>\n")


def main():
    for mood, paw in (("happy", False), ("joy", True), ("sad", False), ("wow", False), ("wink", True)):
        save(f"cast/dog_{mood}.svg", 260, 240, G("translate(120 235)", dog(mood, paw)))
    for name in ("popups/dog", "PU_CatchTheDog/dog"):   # the second one is downloaded together with its popup
        save(name + ".svg", 260, 240, G("translate(120 235)", dog("joy", True)))
    save("tiles/face_44.svg", 108, 140, G("translate(3.5 -3) scale(0.94)", G("translate(54 112) scale(0.66)", scarf(7, knot=False)), dog_head()), 1.5)
    save("goods/boost_bunny.svg", 96, 96, G("translate(5 -16) scale(0.8)", G("translate(54 112) scale(0.72)", scarf(7, knot=False)), dog_head()), 3)
    for name, content in LESSONS.items():
        save(f"lessons/{name}.svg", 280, 290, G("translate(-4 6)", content))
    for number, content in enumerate(BOMB, 1):
        save(f"lessons/bomb_{number}.svg", 140, 140, G("translate(70 70)", content))
    save("lessons/match.svg", 280, 290, G("translate(-4 6)", girl("joy", "open", tile(1, 188, 26, turn=8, scale=0.62))))
    save("lessons/dog.svg", 280, 290, G("translate(130 284) scale(1.16)", dog("happy", True)))


if __name__ == "__main__":
    main()
