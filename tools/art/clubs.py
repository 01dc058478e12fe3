#!/usr/bin/env python3
"""Draws the pictures of the club page, clubs/NAME: speech bubbles, tabs, medals and small icons. All rankings use the medals."""
from cast import save
from shapes import COLOURS, C, E, G, L, P, Shine

HEART = "M48 88 C30 76 5 58 5 33 C5 17 16 8 28 8 C37 8 44 13 48 21 C52 13 59 8 68 8 C80 8 91 17 91 33 C91 58 66 76 48 88 Z"


def box(name, width, height, border, radius, light, base, edge, lip, extra=""):
    """A box with round corners, for 9-slices. The dark lip at its lower edge makes it look raised."""
    defs = f'<linearGradient id="face" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
    content = (f'  <rect x="2" y="5" width="{width - 4}" height="{height - 7}" rx="{radius}" fill="{lip}"/>\n'
               f'  <rect x="2" y="2" width="{width - 4}" height="{height - 8}" rx="{radius}" fill="{edge}"/>\n'
               f'  <rect x="5" y="5" width="{width - 10}" height="{height - 14}" rx="{radius - 3}" fill="url(#face)"/>\n'
               f'  <rect x="7" y="7" width="{width - 14}" height="{height - 18}" rx="{radius - 5}" fill="none" stroke="#fff" stroke-width="3" opacity="0.6"/>\n' + extra)
    save(f"clubs/{name}.svg", width, height, content, defs=defs, border=border)


def medal(colour, ribbon):
    """A medal on a ribbon, with room for a number."""
    return (P("M22 4 H44 L56 40 H36 Z", ribbon, w=4) + P("M78 4 H56 L44 40 H64 Z", ribbon, w=4) + C(50, 62, 34, colour, w=5)
            + C(50, 62, 24, COLOURS[colour][0], COLOURS[colour][1], 4) + Shine("M25 54 Q29 40 42 35", 5))


def helping_heart(face, ring, band):
    """A heart in a lifebelt."""
    belt = C(56, 58, 51, ring, w=5) + "".join(
        G(f"rotate({turn} 56 58)", P("M42 9 A51 51 0 0 1 70 9 L66 28 A32 32 0 0 0 46 28 Z", band, w=4)) for turn in (45, 135, 225, 315))
    return belt + C(56, 58, 30, "sky" if ring == "white" else "silver", w=5) + G("translate(20 24) scale(0.75)", P(HEART, face, w=6), Shine("M16 36 C15 25 21 19 29 18", 8))


def main():
    box("bubble_friend", 100, 84, "36 36 36 36", 28, "#fffdf6", "#fff3da", "#d9a05c", "#b97a36")
    box("bubble_mine", 100, 84, "36 36 36 36", 28, "#e2fbd0", "#c3efa4", "#6dba4c", "#43892c")
    box("request_friend", 100, 84, "36 36 36 36", 28, "#ffe9ec", "#ffd0d6", "#e58392", "#b84f62")
    box("request_mine", 100, 84, "36 36 36 36", 28, "#fff0f8", "#fbd9ec", "#d98bb8", "#a95a88")
    box("week", 100, 84, "36 36 36 36", 28, "#e8f6ff", "#c7e7fb", "#66a9d8", "#3a78ab")
    box("gift", 100, 84, "36 36 36 36", 28, "#f4ecff", "#dfcdfb", "#a07fdc", "#6d4bb0")
    box("mine", 100, 84, "36 36 36 36", 28, "#f3ffd9", "#d5f2a0", "#86c044", "#558a22")
    box("tab_off", 100, 92, "38 38 38 38", 30, "#3aa9c4", "#1d7f9d", "#0a4257", "#08303f")
    box("tab_on", 100, 92, "38 38 38 38", 30, "#ffdf8f", "#f9b443", "#a8651c", "#7a4410")

    save("clubs/medal_gold.svg", 100, 100, medal("gold", "red"))
    save("clubs/medal_silver.svg", 100, 100, medal("silver", "blue"))
    save("clubs/medal_bronze.svg", 100, 100, medal("copper", "green"))
    save("clubs/heart_help.svg", 112, 116, helping_heart("red", "white", "orange"))
    save("clubs/heart_wait.svg", 112, 116, helping_heart("grey", "silver", "stone"))

    # Icons for round buttons and beside texts
    save("clubs/write.svg", 80, 80, P("M20 10 H60 C70 10 75 16 75 24 V42 C75 50 70 56 60 56 H40 L22 73 V56 H20 C10 56 5 50 5 42 V24 C5 16 10 10 20 10 Z", "white", "#17559c", 5) + C(24, 34, 4.5, "#17559c") + C(40, 34, 4.5, "#17559c") + C(56, 34, 4.5, "#17559c"))
    save("clubs/pen.svg", 64, 64, G("translate(32 32) rotate(45)", P("M-8 -28 H8 V-18 H-8 Z", "red", w=4), P("M-8 -18 H8 V16 H-8 Z", "yellow", w=4), P("M-8 16 H8 L0 30 Z", "tan", w=4)))
    save("clubs/pin.svg", 56, 56, G("translate(28 26) rotate(20)", L("M0 6 V26", "#5a2a0c", 5), C(0, -4, 14, "red", w=4), Shine("M-6 -8 Q-4 -12 1 -13", 4)))
    save("clubs/people.svg", 56, 56, C(20, 18, 10, "skin") + P("M4 48 C4 32 12 30 20 30 C28 30 36 32 36 48 Z", "blue") + C(38, 20, 9, "tan") + P("M24 50 C24 34 31 32 38 32 C46 32 53 34 53 50 Z", "orange"))
    save("clubs/search.svg", 64, 64, L("M40 40 L56 56", "#5a2a0c", 14) + L("M40 40 L56 56", "#e5a35c", 7) + C(26, 26, 20, "sky", w=5) + Shine("M15 24 Q17 15 26 14", 4))
    save("clubs/kick.svg", 64, 64, P("M10 6 H40 V58 H10 Z", "wood", w=5) + C(32, 34, 3.5, "#ffe97a") + L("M34 32 H56 M46 20 L58 32 L46 44", "#74131b", 12) + L("M34 32 H56 M46 20 L58 32 L46 44", "#ff7a6b", 6))
    save("clubs/promote.svg", 64, 64, P("M32 6 L56 34 H42 V58 H22 V34 H8 Z", "green", w=5))
    save("clubs/demote.svg", 64, 64, P("M32 58 L56 30 H42 V6 H22 V30 H8 Z", "orange", w=5))
    save("clubs/check.svg", 64, 64, L("M12 34 L27 49 L53 17", "#15591a", 18) + L("M12 34 L27 49 L53 17", "#ffffff", 9))
    save("clubs/cross.svg", 64, 64, L("M16 16 L48 48 M48 16 L16 48", "#74131b", 18) + L("M16 16 L48 48 M48 16 L16 48", "#ffffff", 9))
    save("clubs/line.svg", 40, 12, L("M6 6 H34", "#ffb21f", 6), border="10 5 10 5")
    save("menu/badge_green.svg", 56, 56, C(28, 27, 25, "#fff") + C(28, 27, 20.5, "green", "#3fb236", 0) + '  <ellipse cx="28" cy="17" rx="12" ry="6" fill="#fff" opacity="0.35"/>\n', border="27 27 27 27")
    save("clubs/harvest.svg", 112, 104, E(56, 62, 50, 38, "orange", w=5) + E(56, 62, 30, 38, "orange", w=5) + E(56, 62, 11, 38, "orange", w=5) + P("M50 28 C50 14 58 8 68 6 L72 14 C64 18 62 22 62 28 Z", "green", w=5) + Shine("M18 56 Q20 42 30 38", 6))


if __name__ == "__main__":
    main()
