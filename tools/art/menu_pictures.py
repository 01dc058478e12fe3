#!/usr/bin/env python3
"""Draws the pictures of the menu: the icons of the bottom bar, buttons beside the map, icons of the settings, and backgrounds of
the pages."""
from math import cos, pi, sin

from cast import save
from shapes import C, E, G, L, P, R, Shine, star


def gear(teeth, outer, inner, hole):
    points = []
    for i in range(teeth):
        for turn, radius in ((-0.32, inner), (-0.2, outer), (0.2, outer), (0.32, inner)):
            angle = 2 * pi * (i + turn) / teeth
            points.append(f"{radius * cos(angle):.1f} {radius * sin(angle):.1f}")
    return "M" + " L".join(points) + f" Z M{hole} 0 A{hole} {hole} 0 1 0 {-hole} 0 A{hole} {hole} 0 1 0 {hole} 0 Z"


def awning(x, y, width, height, stripes):
    """A red and white awning with a scalloped lower edge."""
    step = width / stripes
    cloth = "".join(P(f"M{x + i * step:g} {y} h{step:g} v{height} a{step / 2:g} {step / 2:g} 0 0 1 {-step:g} 0 Z", "red" if i % 2 == 0 else "white", w=0.01) for i in range(stripes))
    edge = f"M{x} {y} H{x + width} V{y + height} " + "".join(f"a{step / 2:g} {step / 2:g} 0 0 1 {-step:g} 0 " for _ in range(stripes)) + "Z"
    return cloth + f'  <path d="{edge}" fill="none" stroke="#74131b" stroke-width="5" stroke-linejoin="round"/>\n'


# icons of the pages, 104 x 104
PAGES = {
    "store": R(14, 46, 76, 48, 5, "wood", w=5) + R(24, 52, 56, 22, 3, "#5a2a0c") + C(52, 60, 14, "gold", w=4) + P(star(7), "#fff4b8").replace("<path", '<path transform="translate(52 60)"') + L("M18 84 H86", "#5a2a0c", 4)
    + awning(8, 12, 88, 26, 5),
    "events": R(10, 16, 84, 80, 14, "white", w=5) + P("M10 42 V30 C10 20 18 16 24 16 H80 C86 16 94 20 94 30 V42 Z", "red", w=5) + L("M32 10 V24 M72 10 V24", "#3d5a78", 11) + L("M32 10 V24 M72 10 V24", "#e8f2fa", 5)
    + G("translate(52 69)", P(star(23), "yellow", w=5)),
    "map": P("M8 26 L36 14 V82 L8 94 Z", "green", w=5) + P("M36 14 L68 26 V94 L36 82 Z", "cream", w=5) + P("M68 26 L96 14 V82 L68 94 Z", "teal", w=5) + '  <path d="M20 74 Q36 54 48 62 T76 58" fill="none" stroke="#a34a10" stroke-width="4.5" stroke-dasharray="7 6" stroke-linecap="round"/>\n'
    + P("M68 60 C52 40 48 32 48 24 C48 12 57 4 68 4 C79 4 88 12 88 24 C88 32 84 40 68 60 Z", "red", w=5) + C(68, 24, 8, "#fff", "#74131b", 4),
    "festival": P("M5 85 C5 77 12 74 20 80 C28 86 34 86 41 80 C48 74 56 74 63 80 C70 86 76 86 84 80 C92 74 99 77 99 85 V91 C99 97 96 99 92 99 H12 C8 99 5 97 5 91 Z", "teal", w=5) + L("M40 92 H64", "#ffe36b", 5) + P("M18 24 C18 -2 86 -2 86 24 L78 62 C74 72 30 72 26 62 Z", "orange", w=5)
    + P("M30 30 C32 14 72 14 74 30 L68 62 C64 67 40 67 36 62 Z", "#ffd84a") + P("M42 42 C44 32 60 32 62 42 L60 64 C56 66 48 66 44 64 Z", "#fffbe0") + L("M27 62 C34 70 70 70 77 62", "#7d2c08", 6) + Shine("M27 22 Q29 13 38 10", 5),
    "club": P("M52 6 L92 18 V50 C92 76 74 92 52 100 C30 92 12 76 12 50 V18 Z", "gold", w=5) + P("M52 16 L82 25 V50 C82 70 69 82 52 89 C35 82 22 70 22 50 V25 Z", "blue", w=4)
    + L("M52 38 V74 M36 58 C37 70 45 74 52 74 C59 74 67 70 68 58 M43 46 H61", "#123f7c", 13) + C(52, 33, 5, "none", "#123f7c", 13) + L("M52 38 V74 M36 58 C37 70 45 74 52 74 C59 74 67 70 68 58 M43 46 H61", "#fff", 6) + C(52, 33, 5, "none", "#fff", 5),
    "ranking": L("M26 22 C2 20 8 56 36 54 M78 22 C102 20 96 56 68 54", "#8a4a08", 13) + L("M26 22 C2 20 8 56 36 54 M78 22 C102 20 96 56 68 54", "#ffc93a", 5) + P("M42 62 H62 L66 82 H38 Z", "gold", w=5) + R(28, 80, 48, 17, 5, "wood", w=5)
    + P("M22 10 H82 C84 44 74 68 52 68 C30 68 20 44 22 10 Z", "gold", w=5) + G("translate(52 36)", P(star(15), "white", w=4)) + Shine("M31 20 Q31 34 36 44", 5),
}

# icons of the buttons beside the map, 104 x 104
BESIDE = {
    "inbox": R(8, 22, 88, 64, 10, "white", w=5) + L("M12 80 L42 52 M92 80 L62 52", "#3d5a78", 4) + P("M10 28 Q12 22 18 22 H86 Q92 22 94 28 L58 60 Q52 64 46 60 Z", "white", w=5) + C(52, 60, 14, "red", w=4) + P("M52 68 C41 60 44 52 48 53 C51 53 52 56 52 56 C52 56 53 53 56 53 C60 52 63 60 52 68 Z", "#fff"),
    "challenges": R(16, 14, 72, 84, 10, "wood", w=5) + R(26, 26, 52, 62, 4, "cream", w=3.5) + R(36, 6, 32, 18, 7, "silver", w=4.5) + "".join(L(f"M33 {y} l5 5 l9 -10", "#248a28", 6) + L(f"M55 {y} H70", "#b98d5e", 5) for y in (40, 57)) + L("M33 74 H45 M55 74 H70", "#d9b98a", 5),
    "souvenirs": P("M22 54 V24 H18 V14 H24 V18 H29 V14 H35 V18 H40 V14 H46 V24 H42 V54 Z", "cream", w=4.5) + L("M32 38 V32", "#7a4a1c", 6)
    + G("rotate(14 70 36)", R(50, 14, 38, 44, 4, "#ffffff", "#9b3a2a", 4.5) + R(56, 20, 26, 20, 2, "#ffc068") + C(69, 30, 5.5, "#ef5a3a") + P("M56 40 V35 Q62 31 69 35 T82 35 V40 Z", "#2a9fc0"))
    + P("M12 48 H92 L86 98 H18 Z", "teal", w=5) + L("M36 58 C37 71 67 71 68 58", "#0a4257", 9) + L("M36 58 C37 71 67 71 68 58", "#ffe9b8", 4) + P("M52 93 C45 87 43 85 43 81.5 A4.5 4.5 0 0 1 52 80 A4.5 4.5 0 0 1 61 81.5 C61 85 59 87 52 93 Z", "#ffffff"),
    "world": C(52, 54, 42, "blue", w=5) + P("M30 22 C44 18 54 28 46 36 C40 44 44 50 34 56 C26 58 20 50 14 46 C16 36 20 28 30 22 Z M60 52 C74 42 88 50 90 62 C86 78 74 88 62 90 C54 80 64 70 58 64 C54 60 54 56 60 52 Z M62 16 C70 18 80 26 84 34 C74 38 62 32 62 16 Z", "green", w=3.5) + Shine("M20 44 Q24 30 36 22", 5),
}

# icons in the list of settings, 64 x 64
SYMBOLS = {
    "privacy": P("M32 4 L56 12 V32 C56 48 45 56 32 61 C19 56 8 48 8 32 V12 Z", "green") + L("M21 32 L29 40 L44 24", "#fff", 7),
    "notifications": C(32, 54, 7, "orange") + P("M32 6 C48 6 50 20 50 32 C50 40 54 44 58 50 H6 C10 44 14 40 14 32 C14 20 16 6 32 6 Z", "yellow") + Shine("M22 24 Q23 16 29 14"),
    "service": P("M12 4 H40 L54 18 V60 H12 Z", "white") + P("M40 4 L54 18 H40 Z", "blue", w=3) + L("M22 28 H44 M22 38 H44 M22 48 H36", "#7f97b0", 4.5),
    "friends": P("M31 59 C31 39 61 39 61 59 Z", "teal", w=3.5) + C(47, 28, 11, "tan", "#4a220c") + P("M36 29 C34 12 60 12 58 29 C55 24 50 22 46 22 C42 22 39 24 36 29 Z", "#5a2c12") + L("M36 29 C34 12 60 12 58 29 C55 24 50 22 46 22 C42 22 39 24 36 29 Z", "#4a220c", 4)
    + C(44.5, 30, 1.9, "#4a220c") + C(52, 30, 1.9, "#4a220c") + L("M45.5 34 Q48.5 36.5 51.5 34", "#4a220c", 2)
    + P("M4 61 C4 40 42 40 42 61 Z", "red", w=3.5) + C(22, 26, 14, "skin", "#6b3512") + P("M8 27 C4 4 40 4 36 27 C34 21 30 18 26 17 C22 21 13 21 8 27 Z", "#a9602a") + L("M8 27 C4 4 40 4 36 27 C34 21 30 18 26 17 C22 21 13 21 8 27 Z", "#6b3512", 4)
    + C(17, 28, 2.2, "#4a220c") + C(27, 28, 2.2, "#4a220c") + L("M18.5 33 Q22 36.5 25.5 33", "#4a220c", 2.4),
    "support": C(32, 32, 21, "none", "#74131b", 19) + C(32, 32, 21, "none", "#fff", 12) + '  <circle cx="32" cy="32" r="21" fill="none" stroke="#e03a34" stroke-width="12" stroke-dasharray="16.5 16.5"/>\n',
    "languages": P("M4 8 H40 V36 H20 L10 46 V36 H4 Z", "blue") + L("M13 30 L22 14 L31 30 M17 25 H27", "#fff", 4.5) + P("M26 28 H60 V54 H54 V62 L44 54 H26 Z", "yellow") + L("M35 38 H51 M43 34 V38 M49 38 Q46 46 36 49 M38 40 Q42 47 50 49", "#7d2c08", 3.5),
    "games": P("M18 16 H46 C58 16 62 30 60 46 C58 56 48 54 42 44 H22 C16 54 6 56 4 46 C2 30 6 16 18 16 Z", "violet") + L("M20 24 V36 M14 30 H26", "#fff", 5) + C(42, 33, 4, "#ffe36b") + C(49, 26, 4, "#ff7a6b"),
    "profile": P("M6 60 C6 34 58 34 58 60 Z", "teal") + C(32, 22, 16, "skin") + P("M16 20 C16 2 48 2 48 20 C40 18 36 14 34 12 C30 18 22 20 16 20 Z", "chestnut", w=3.5),
    "apple": P("M32 20 C42 8 60 16 56 38 C54 52 42 62 32 56 C22 62 10 52 8 38 C4 16 22 8 32 20 Z", "red") + L("M32 20 Q32 10 36 4", "#5a2a0c", 5) + P("M36 12 C40 2 52 2 54 6 C50 14 42 16 36 12 Z", "green", w=3.5) + Shine("M17 32 Q18 24 23 22"),
    "cloud": P("M16 52 C-2 52 2 30 16 30 C16 8 46 6 48 26 C66 26 64 52 48 52 Z", "white") + C(27, 36, 6, "none", "#2a76d8", 5) + L("M33 36 H47 M42 37 V42 M47 37 V41", "#2a76d8", 5),
    "phone": R(14, 3, 36, 58, 8, "navy") + R(19, 11, 26, 38, 3, "sky", w=2.5) + P("M19 40 Q26 34 32 40 T45 38 V46 Q45 49 42 49 H22 Q19 49 19 46 Z", "teal", w=2) + C(38, 20, 4, "#ffe36b") + C(32, 55, 2.6, "#ffffff"),
    "account_data": P("M4 14 Q4 9 9 9 H24 L30 16 H55 Q60 16 60 21 V52 Q60 57 55 57 H9 Q4 57 4 52 Z", "yellow") + P("M20 50 C20 36 44 36 44 50 Z", "#8a4a08") + C(32, 32, 6.5, "#8a4a08"),
    "privacy_settings": R(4, 6, 56, 52, 10, "blue") + L("M14 20 H50 M14 32 H50 M14 44 H50", "#123f7c", 5) + C(24, 20, 6, "white", w=3) + C(41, 32, 6, "yellow", w=3) + C(20, 44, 6, "white", w=3),
    "rights": L("M32 8 V54 M18 57 H46 M10 18 H54", "#8a4a08", 9) + L("M32 8 V54 M18 57 H46 M10 18 H54", "#ffc93a", 4) + P("M2 36 L12 18 L22 36 C20 46 4 46 2 36 Z M42 36 L52 18 L62 36 C60 46 44 46 42 36 Z", "gold", w=3.5),
}



# Parts of the bar at the bottom of the menu. All of them are 168 high, and are stretched sideways.
BAR_DEFS = ('<linearGradient id="sea" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#1f86a8"/><stop offset="1" stop-color="#0b4260"/></linearGradient>'
            '<linearGradient id="rim" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#ffdf97"/><stop offset="1" stop-color="#d0803a"/></linearGradient>'
            '<linearGradient id="lit" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#7fe9f5"/><stop offset="1" stop-color="#1a8fb0"/></linearGradient>'
            '<radialGradient id="glow"><stop offset="0" stop-color="#fff6c4" stop-opacity="0.95"/><stop offset="0.5" stop-color="#ffe08a" stop-opacity="0.45"/><stop offset="1" stop-color="#ffd36b" stop-opacity="0"/></radialGradient>'
            '<filter id="soft" x="-20%" y="-20%" width="140%" height="150%"><feGaussianBlur stdDeviation="5"/></filter>')


def box(x, y, width, height, fill, r=0, more=""):
    return f'  <rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}" fill="{fill}" {more}/>\n'


BAR = {
    "bar": (120, box(-20, 2, 160, 40, "#0b1430", more='opacity="0.5" filter="url(#soft)"') + box(0, 14, 120, 154, "#5e2c0d") + box(0, 18, 120, 14, "url(#rim)") + box(0, 19, 120, 3, "#fff", more='opacity="0.5"') + box(0, 32, 120, 5, "#7a3f16") + box(0, 37, 120, 131, "url(#sea)")),
    "bar_element": (80, box(0, 44, 3, 124, "#062a3c", more='opacity="0.55"') + box(3, 44, 2, 124, "#4fb8d4", more='opacity="0.4"')),
    "bar_highlight": (160, box(2, 8, 156, 200, "#5e2c0d", 30) + box(6, 12, 148, 200, "url(#rim)", 26) + box(14, 21, 132, 200, "#0a4257", 19) + box(14, 25, 132, 200, "url(#lit)", 19) + box(24, 30, 112, 16, "#fff", 8, 'opacity="0.35"')),
}


def background(top, middle, bottom, light):
    """The background of a page, with blurred lanterns. It is so soft that half the resolution is enough, and can be repeated
    sideways."""
    spots = "".join(f'  <circle cx="{x}" cy="{y}" r="{r}" fill="{light}" opacity="{o}" filter="url(#far)"/>\n'
                    for x, y, r, o in ((240, 260, 60, 0.25), (860, 190, 80, 0.22), (560, 420, 46, 0.18), (160, 700, 70, 0.14), (930, 640, 54, 0.2), (380, 980, 60, 0.12), (800, 1060, 84, 0.13), (560, 1380, 60, 0.1)))
    waves = "".join(f'  <path d="M-60 {y} ' + "q45 -30 90 0 t90 0 " * 7 + f'" fill="none" stroke="#fff" stroke-width="5" opacity="0.05"/>\n' for y in range(90, 1700, 84))
    return (f'<linearGradient id="dusk" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{top}"/><stop offset="0.5" stop-color="{middle}"/><stop offset="1" stop-color="{bottom}"/></linearGradient>'
            '<filter id="far" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="16"/></filter>',
            '  <rect width="1080" height="1700" fill="url(#dusk)"/>\n' + waves + spots)


BACKGROUNDS = {
    "store": ("#7a3a2a", "#b8653a", "#5a2440", "#ffd98a"),
    "events": ("#3a2a7c", "#7a4aa8", "#2a1f5c", "#ffc98a"),
    "club": ("#0f5a72", "#1f8aa0", "#0c3a58", "#ffe6a0"),
    "ranking": ("#1f3f8c", "#3a74c8", "#16265c", "#ffe08a"),
}


def string_of_lanterns(width):
    lanterns = "".join(G(f"translate({x} {y})", L("M0 -22 V-14 M0 16 V24", "#74131b", 4), E(0, 1, 21, 16, c, w=4.5), L("M0 -15 C-11 -8 -11 10 0 17 C11 10 11 -8 0 -15", "#74131b" if c == "red" else "#7d2c08", 2.6), L("M-8 -15 H8 M-8 17 H8", "#ffe36b", 5))
                       for x, y, c in ((70, 62, "red"), (190, 88, "orange"), (width / 2, 98, "red"), (width - 190, 88, "orange"), (width - 70, 62, "red")))
    rope = f"M0 18 Q{width / 2} 122 {width} 18"
    return L(rope, "#3d1a08", 7) + L(rope, "#c98b46", 3) + lanterns


def main():
    for name, content in {**PAGES, **BESIDE}.items():
        save(f"menu/{name}.svg", 104, 104, content, 2.5)
    save("menu/settings.svg", 104, 104, G("translate(52 52)", C(0, 0, 14, "#3a4c63", w=0), f'  <path d="{gear(8, 46, 35, 13)}" fill="url(#silver)" stroke="#3a4c63" stroke-width="5" stroke-linejoin="round" fill-rule="evenodd"/>\n', C(0, 0, 23, "none", "#7f93aa", 4), Shine("M-28 -10 Q-24 -22 -12 -28", 5)), 2.5)
    for name, content in SYMBOLS.items():
        save(f"menu/symbol_{name}.svg", 64, 64, content)
    for name, (width, content) in BAR.items():
        save(f"menu/{name}.svg", width, 168, content, defs=BAR_DEFS)
    save("menu/bar_glow.svg", 200, 200, '  <circle cx="100" cy="100" r="100" fill="url(#glow)"/>\n', 0.5, BAR_DEFS)
    for name, colours in BACKGROUNDS.items():
        defs, content = background(*colours)
        save(f"menu_pages/{name}.svg", 1080, 1700, content, 0.5, defs)
    save("menu/lanterns.svg", 750, 130, string_of_lanterns(750))
    save("menu/awning.svg", 720, 130, f'  <g transform="translate(0 -6)">\n{awning(-60, 0, 840, 86, 14)}  </g>\n'
         + '  <rect width="720" height="16" fill="#74131b" opacity="0.35"/>\n')
    save("menu/counter.svg", 750, 160, R(10, 20, 730, 150, 8, "wood", w=5) + L("M26 70 H724 M26 114 H724", "#5a2a0c", 4)
         + P("M4 4 H746 V24 Q746 32 738 32 H12 Q4 32 4 24 Z", "orange", w=5) + Shine("M18 11 H732", 4), border="20 120 20 20")


if __name__ == "__main__":
    main()
