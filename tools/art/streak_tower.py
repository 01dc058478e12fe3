#!/usr/bin/env python3
"""Draws the event in which players climb a lighthouse, one floor for each win in a row, and lose a balloon for each lost level:
art/streak."""
from cast import dog_head, save, scarf
from compose import embed
from shapes import C, E, G, L, P, R, Shine, star

# shades the round tower, with light from the left
DEFS = ('<linearGradient id="round" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="#2a1a50" stop-opacity="0.25"/><stop offset="0.22" stop-color="#fff" stop-opacity="0.28"/>'
        '<stop offset="0.55" stop-color="#2a1a50" stop-opacity="0.02"/><stop offset="1" stop-color="#2a1a50" stop-opacity="0.5"/></linearGradient>'
        '<radialGradient id="warm"><stop offset="0" stop-color="#fff0a8" stop-opacity="0.95"/><stop offset="0.5" stop-color="#ffd06a" stop-opacity="0.4"/><stop offset="1" stop-color="#ffb84a" stop-opacity="0"/></radialGradient>'
        '<linearGradient id="beam" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="#fff6c8" stop-opacity="0.85"/><stop offset="1" stop-color="#fff6c8" stop-opacity="0"/></linearGradient>')
EDGE = "#4a1d2c"


def box(x, y, width, height, fill, r=0, more=""):
    return f'  <rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}" fill="{fill}" {more}/>\n'


def wall(height, lit):
    """The wall of a floor, 300 wide, starting at x = 60. It has a red stripe and a white one."""
    white, red = ("#fff3dc", "#f0584a") if lit else ("#b9b4d6", "#8f4a78")
    return (box(60, 0, 300, height, white) + box(60, 0, 300, height * 0.46, red) + box(60, 0, 300, height, "url(#round)")
            + L(f"M62 0 V{height} M358 0 V{height}", EDGE, 6).replace("round", "butt", 1) + L(f"M64 {height * 0.46:g} H356", EDGE, 3.5).replace('"/>', '" opacity="0.45"/>'))


WINDOW = "M178 186 V118 A32 32 0 0 1 242 118 V186 Z"
WITHIN = {
    "cat": P("M196 184 C190 166 196 152 200 148 L199 134 L208 141 H214 L223 134 L222 148 C228 156 230 170 224 184 Z", "#5a2c0c"),
    "flowers": P("M172 178 H248 L242 200 H178 Z", "wood", w=4) + "".join(C(x, y, 9, c, w=3) for x, y, c in ((186, 172, "pink"), (204, 166, "yellow"), (222, 168, "red"), (238, 173, "pink"))),
    "lamp": L("M210 90 V122", "#8a4a08", 4) + P("M192 140 C192 118 228 118 228 140 Z", "red", w=4),
}


def window(lit, what=None):
    if not lit:
        return P(WINDOW, "navy", w=6) + L("M210 92 V184 M180 138 H240", "#0c1038", 4)
    return ('  <circle cx="210" cy="136" r="96" fill="url(#warm)"/>\n' + P(WINDOW, "yellow", w=6) + (WITHIN[what] if what != "flowers" else "") + L("M210 92 V184 M180 138 H240", "#b5700a", 4)
            + (WITHIN["flowers"] if what == "flowers" else ""))


def floor(lit, what=None):
    return wall(216, lit) + box(48, 200, 324, 16, "#d9a05a" if lit else "#7d6a90", 5, f'stroke="{EDGE}" stroke-width="4"') + window(lit, what)


def ground():
    rocks = "".join(P(d, c, w=6) for d, c in (("M6 430 C8 356 60 320 110 330 C130 350 150 400 150 430 Z", "stone"), ("M296 430 C296 366 332 318 368 330 C398 342 412 390 414 430 Z", "stone"), ("M70 440 C90 376 150 360 200 372 C260 366 330 384 350 440 Z", "grey")))
    door = P("M158 372 V250 A52 52 0 0 1 262 250 V372 Z", "wood", w=6) + L("M193 208 V370 M227 208 V370", "#5a2a0c", 4) + C(246, 300, 6, "gold", w=3)
    tower = box(60, 60, 300, 330, "#fff3dc") + box(60, 60, 300, 70, "#f0584a") + box(60, 60, 300, 330, "url(#round)") + L("M62 62 V380 M358 62 V380", EDGE, 6)
    return (tower + box(48, 44, 324, 18, "#d9a05a", 5, f'stroke="{EDGE}" stroke-width="4"') + '  <circle cx="210" cy="180" r="70" fill="url(#warm)"/>\n' + embed("level/lantern.svg", 185, 130, 0.5) + door + rocks
            + P("M150 372 H270 L286 396 H134 Z", "cream", w=5) + L("M12 436 q22 -18 44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0", "#0a4257", 15) + L("M12 436 q22 -18 44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0 t44 0", "#6fe6ee", 7))


def terrace():
    rail = R(24, 300, 372, 22, 6, "gold", w=5) + "".join(L(f"M{x} 252 V300", "#8a4a08", 8) + L(f"M{x} 252 V300", "#ffd36b", 3) for x in range(40, 390, 34)) + L("M32 250 H388", "#8a4a08", 13) + L("M32 250 H388", "#ffd36b", 6)
    room = ('  <circle cx="210" cy="180" r="170" fill="url(#warm)"/>\n' + R(128, 110, 164, 160, 8, "sky", w=6) + L("M180 112 V268 M240 112 V268", "#1c5a86", 5)
            + C(210, 190, 34, "yellow", w=5) + C(210, 190, 15, "#fffbe0"))
    roof = P("M108 112 C120 56 170 30 210 26 C250 30 300 56 312 112 Z", "red", w=6) + L("M210 26 V-4", "#74131b", 8) + C(210, 0, 10, "gold", w=4.5) + Shine("M142 92 Q152 66 176 54", 7)
    return G("translate(0 14)", room, roof, rail, box(60, 322, 300, 62, "#fff3dc"), box(60, 322, 300, 62, "url(#round)"), L("M62 322 V384 M358 322 V384", EDGE, 6))


def balloon(colour):
    return L("M50 118 Q42 140 52 164", "#5a2a0c", 4) + P("M50 4 C82 4 96 28 94 54 C92 84 68 106 54 112 L60 122 H40 L46 112 C32 106 8 84 6 54 C4 28 18 4 50 4 Z", colour, w=5) + Shine("M20 50 Q20 30 36 20", 7)


def basket(mood="happy"):
    """The basket below the balloons, with the dog in it."""
    return (L("M22 92 L60 6 M138 92 L100 6", "#5a2a0c", 5) + G("translate(80 96)", G("translate(-46 -98) scale(0.85)", dog_head(mood))) + P("M12 90 H148 L134 158 H26 Z", "wood", w=5) + R(6, 82, 148, 18, 8, "gold", w=5)
            + L("M22 114 H138 M27 134 H133 M52 102 L58 156 M80 102 V156 M108 102 L102 156", "#5a2a0c", 3.5))


def scene(width, height, content):
    sky = '<linearGradient id="sky0" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#3a2a7c"/><stop offset="0.6" stop-color="#b0609a"/><stop offset="1" stop-color="#ffb07a"/></linearGradient>'
    stars = "".join(f'  <circle cx="{(x * 97) % width}" cy="{(x * 53) % 160 + 12}" r="{1.5 + x % 3}" fill="#fff" opacity="0.8"/>\n' for x in range(1, 22))
    sea = f'  <path d="M0 {height - 70} H{width} V{height} H0 Z" fill="#1c6f96"/>\n' + "".join(L(f"M{x} {height - 40 + x % 3 * 12} h46", "#7fd8e8", 4) for x in range(20, width, 92))
    return sky + f'<clipPath id="frame"><rect width="{width}" height="{height}" rx="30"/></clipPath>', f'  <g clip-path="url(#frame)">\n  <rect width="{width}" height="{height}" fill="url(#sky0)"/>\n{stars}{sea}{content}  </g>\n'


def small_tower(x, y, size):
    return G(f"translate({x} {y}) scale({size})", G("translate(0 0)", terrace()), G("translate(0 398)", floor(True, "cat")), G("translate(0 614)", floor(True, "flowers")), G("translate(0 786)", ground()))


def flight(x, y, size, colours):
    return G(f"translate({x} {y}) scale({size})", *(G(f"translate({dx} {dy}) rotate({turn} 50 160)", balloon(c)) for (dx, dy, turn), c in zip(((-20, 10, -16), (60, 10, 16), (20, -14, 0)), colours)), G("translate(-10 158)", basket()))


def main():
    def write(name, width, height, content, scale=None, defs=""):
        save(f"streak/{name}.svg", width, height, content, scale, DEFS + defs)

    write("base", 420, 452, ground())
    write("floor", 420, 216, floor(False))
    for name in WITHIN:
        write(f"floor_lit_{name}", 420, 216, floor(True, name))
    write("terrace", 420, 398, terrace())
    write("balcony", 420, 90, R(30, 58, 360, 24, 7, "gold", w=5) + "".join(L(f"M{x} 20 V58", "#8a4a08", 8) + L(f"M{x} 20 V58", "#ffd36b", 3) for x in range(46, 384, 36)) + L("M38 18 H382", "#8a4a08", 13) + L("M38 18 H382", "#ffd36b", 6))
    for name, colour in (("gold", "gold"), ("silver", "silver")):
        write(f"plate_{name}", 76, 60, R(3, 3, 70, 54, 14, colour, w=5) + R(11, 11, 54, 38, 8, "#fffbe8").replace("/>", ' opacity="0.55"/>') + Shine("M16 12 H40", 4))
    write("checkpoint", 420, 110, L("M62 12 Q210 88 358 12", "#5a2a0c", 5) + "".join(P(f"M{x - 15} {y} H{x + 15} L{x} {y + 34} Z", c, w=4) for x, y, c in ((96, 26, "red"), (142, 42, "yellow"), (188, 49, "teal"), (234, 49, "pink"), (280, 42, "green"), (326, 26, "blue"))))
    for colour in ("red", "yellow", "blue"):
        write(f"balloon_{colour}", 100, 168, balloon(colour))
    for mood in ("happy", "joy", "wow"):
        write(f"basket_{mood}", 160, 164, basket(mood))
    write("button", 120, 120, C(60, 60, 56, "violet", w=5) + G("translate(20 8) scale(0.19)", terrace(), G("translate(0 398)", wall(130, True))))
    save("level/lost_streak.svg", 88, 88, G("translate(18 1) scale(0.52)", balloon("red")), None, DEFS)
    for name, content in (("event_intro", small_tower(330, 40, 0.42) + flight(110, 110, 0.92, ("yellow", "blue", "red"))), ("event_info", small_tower(60, 30, 0.42) + flight(390, 120, 0.86, ("yellow", "blue", "red")))):
        defs, picture = scene(600, 420, content)
        write(name, 600, 420, picture, defs=defs)


if __name__ == "__main__":
    main()
