#!/usr/bin/env python3
"""Draws the pictures of the shop: cards and ribbons for products, lives, packs, and the market at the top of the page."""
from cast import save
from compose import embed
from menu_pictures import awning
from piggy_bank import coin, pig
from shapes import C, E, G, L, P, R, Shine, star

HEART = "M0 40 C-62 0 -50 -46 -23 -44 C-10 -43 -3 -35 0 -25 C3 -35 10 -43 23 -44 C50 -46 62 0 0 40 Z"


def heart(x, y, size=1.0, turn=0, colour="red"):
    return G(f"translate({x} {y}) rotate({turn}) scale({size})", P(HEART, colour, w=5 / size) + Shine("M-33 -12 Q-33 -27 -21 -30", 6))


def wing(x, y, side):
    return G(f"translate({x} {y}) scale({side} 1)", P("M0 14 C20 22 46 16 62 -18 C66 -30 54 -34 48 -26 C54 -42 40 -46 34 -34 C34 -46 20 -46 18 -32 C10 -26 0 -10 0 14 Z", "white", w=5) + L("M18 4 Q34 2 48 -24 M12 -8 Q24 -10 34 -32", "#9db2c8", 4))


def infinity(x, y, size=1.0):
    loop = "M0 0 C-10 -15 -31 -15 -31 0 C-31 15 -10 15 0 0 C10 -15 31 -15 31 0 C31 15 10 15 0 0 Z"
    return G(f"translate({x} {y}) scale({size})", f'  <rect x="-48" y="-27" width="96" height="54" rx="27" fill="#123f7c"/>\n', f'  <rect x="-43" y="-22" width="86" height="44" rx="22" fill="#3a9cf0"/>\n',
             f'  <path d="{loop}" fill="none" stroke="#fff" stroke-width="9"/>\n')


# products with lives, 220 x 190
LIVES = {
    "heart": heart(110, 98, 1.5),
    "hearts": heart(56, 96, 0.92, -14) + heart(164, 96, 0.92, 14) + heart(110, 56, 0.92) + heart(82, 126, 0.92, -6) + heart(138, 126, 0.92, 6),
    "hearts_unlimited": wing(150, 96, 1) + wing(70, 96, -1) + heart(110, 88, 1.34) + infinity(110, 150),
    "extra_life": heart(100, 92, 1.5) + G("translate(166 136)", C(0, 0, 32, "green", w=5), L("M0 -15 V15 M-15 0 H15", "#15591a", 15), L("M0 -15 V15 M-15 0 H15", "#fff", 9)),
    "no_ads": L("M84 20 L110 44 L140 16", "#0a4257", 12) + L("M84 20 L110 44 L140 16", "#3cc3d6", 5) + R(28, 42, 164, 114, 20, "teal", w=5) + R(46, 58, 128, 82, 11, "sky", w=5) + L("M66 164 V176 M154 164 V176", "#0a4257", 12)
    + P("M92 74 L138 99 L92 124 Z", "white", w=5) + C(110, 99, 62, "none", "#74131b", 24) + L("M67 142 L153 56", "#74131b", 24) + C(110, 99, 62, "none", "#f0453a", 14) + L("M67 142 L153 56", "#f0453a", 14),
    "video": R(26, 44, 168, 122, 20, "violet", w=5) + R(42, 78, 136, 74, 10, "#fff1d6") + P("M24 44 L40 18 H190 Q196 18 194 26 L194 62 H26 Z", "navy", w=5) + L("M58 22 L44 56 M96 22 L82 56 M134 22 L120 56 M172 22 L158 56", "#fff", 13)
    + P("M92 88 L136 115 L92 142 Z", "green", w=5),
    "piggy_bank": pig(inside=coin(119, 24)),
}


def card(light, base, dark, paper, shade, glow="#fff"):
    """A 9-slice card for a product, with room for a button at the lower edge."""
    defs = (f'<linearGradient id="rim" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
            f'<linearGradient id="paper" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{paper}"/><stop offset="1" stop-color="{shade}"/></linearGradient>'
            '<filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="4"/></filter>')
    rect = '  <rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}" {}/>\n'
    return defs, (rect.format(8, 12, 144, 142, 34, "#2a1405", 'opacity="0.45" filter="url(#soft)"') + rect.format(4, 3, 152, 150, 36, dark, "") + rect.format(8, 7, 144, 140, 32, "url(#rim)", "")
                  + rect.format(16, 15, 128, 124, 25, dark, 'opacity="0.55"') + rect.format(16, 18, 128, 121, 24, "url(#paper)", "") + rect.format(18, 20, 124, 117, 22, "none", f'stroke="{glow}" stroke-width="3" opacity="0.6"'))


CARDS = {
    "card": ("#ffcf7a", "#c9762d", "#7a3f16", "#fffaee", "#ffe6bd"),
    "card_blue": ("#8fe0ff", "#2a8de0", "#123f7c", "#f0fbff", "#b9e4fb"),
    "card_green": ("#c8f77a", "#3fb236", "#15591a", "#f8ffe8", "#cdf0a2"),
    "card_violet": ("#cfaaff", "#6a35cc", "#2a0f63", "#f9f1ff", "#d9bdfb"),
    "card_red": ("#ffa58a", "#e03a34", "#74131b", "#fff3ec", "#ffcdb8"),
    "card_gold": ("#fff3a0", "#f2941c", "#8a4a08", "#fffbe0", "#ffdf7a"),
}
TAGS = {"violet": ("#b98ffb", "#6a35cc", "#2a0f63"), "green": ("#a4e34f", "#35a532", "#15591a"), "blue": ("#6fd3ff", "#2a7fe0", "#123f7c")}
BURSTS = {"red": ("#ff8a6b", "#d92f32", "#74131b"), "violet": TAGS["violet"]}


def group(light, base):
    """A 9-slice tray for goods that belong together, on a card. Its transparent edge keeps neighbouring trays apart."""
    return (f'  <rect x="4" y="4" width="72" height="72" rx="22" fill="{base}" opacity="0.5"/>\n'
            f'  <rect x="6" y="6" width="68" height="68" rx="20" fill="{light}"/>\n  <rect x="6" y="9" width="68" height="65" rx="20" fill="#fff" opacity="0.75"/>\n')


def tag(light, base, dark):
    """A 9-slice ribbon for a few words, at the upper edge of a card."""
    defs = f'<linearGradient id="cloth" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
    return defs, (f'  <path d="M4 16 H26 V56 H4 L14 36 Z M156 16 H134 V56 H156 L146 36 Z" fill="{base}" stroke="{dark}" stroke-width="4" stroke-linejoin="round"/>\n'
                  f'  <path d="M16 46 L28 56 V44 Z M144 46 L132 56 V44 Z" fill="{dark}"/>\n  <rect x="16" y="4" width="128" height="43" rx="10" fill="url(#cloth)" stroke="{dark}" stroke-width="4"/>\n'
                  '  <rect x="24" y="9" width="112" height="11" rx="5.5" fill="#fff" opacity="0.3"/>\n')


def burst(light, base, dark):
    """A jagged star for a number, such as a discount or an extra amount."""
    return (
        f'<radialGradient id="face" cx="0.4" cy="0.3" r="0.8"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></radialGradient>',
        G("translate(65 65)", *(f'  <path d="{star(s, 0.8)}" transform="rotate({a})" fill="{c}" stroke="{c}" stroke-width="{w}" stroke-linejoin="round"/>\n'
                                for s, c, w in ((56, dark, 12), (56, "url(#face)", 3)) for a in (0, 18, 36, 54)),
          '  <circle r="41" fill="none" stroke="#fff" stroke-width="2.5" stroke-dasharray="5 5" opacity="0.7"/>\n'))


# packs with several goods, 330 x 230, from the smallest to the largest
def coins(*places):
    return "".join(G(f"translate({x} {y})", C(0, 0, 21, "gold", w=4.5), P(star(9.5), "#fff4b8")) for x, y in places)


def goods(name, x, y, size, turn=0):
    return embed(f"goods/{name}.svg", x - 48 * size, y - 48 * size, size, turn=turn)


PACKS = {
    "pack_net": P("M60 96 C70 50 262 50 272 96 C286 176 236 214 166 214 C96 214 46 176 60 96 Z", "wood", w=5) + L("M78 108 L150 208 M122 100 L206 206 M176 98 L248 180 M256 108 L184 208 M212 100 L128 206 M156 98 L86 180", "#5a2a0c", 4)
    + goods("hint", 112, 74, 0.95, -12) + goods("bomb", 214, 76, 0.95, 8) + coins((136, 104), (168, 92), (196, 106), (166, 114)) + P("M56 98 Q166 134 276 98 L272 114 Q166 152 60 114 Z", "gold", w=5),
    "pack_trunk": embed("goods/gold_pile_5.svg", 66, 26, 1.24) + goods("boost_bombs", 52, 160, 0.8, -10) + goods("boost_highlight", 282, 158, 0.8, 8) + coins((100, 198), (128, 202), (228, 200)),
    "pack_boat": P("M160 8 L234 112 H160 Z", "white", w=5) + P("M148 22 L96 112 H148 Z", "red", w=5) + L("M154 6 V128", "#5a2a0c", 9) + L("M154 6 V128", "#e5a35c", 4) + goods("heart", 90, 118, 0.74, -12) + goods("shuffle", 236, 116, 0.72, 8) + goods("hint", 196, 112, 0.7)
    + coins((116, 132), (142, 122), (168, 128), (214, 132), (190, 136), (92, 140), (240, 140)) + P("M30 128 Q166 164 302 124 C294 180 268 206 228 206 H108 C66 206 42 180 30 128 Z", "wood", w=5) + L("M52 160 Q166 186 282 156", "#5a2a0c", 4) + G("translate(166 184)", P(star(13), "yellow", w=4))
    + L("M16 216 q19 -14 38 0 t38 0 t38 0 t38 0 t38 0 t38 0 t38 0 t32 0", "#0a4257", 13) + L("M16 216 q19 -14 38 0 t38 0 t38 0 t38 0 t38 0 t38 0 t38 0 t32 0", "#6fe6ee", 6),
}


def heap(x, y, *rows):
    """A pile of coins. `rows` starts at the top."""
    return coins(*((x + (i - (count - 1) / 2) * 30, y + 17 * row) for row, count in enumerate(rows) for i in range(count)))


def market():
    """The market at the top of the page, with the captain behind his stall."""
    counter = (R(70, 266, 610, 104, 12, "wood", w=5) + L("M84 300 H666 M84 334 H666", "#5a2a0c", 4) + P("M56 250 H694 V272 Q694 278 688 278 H62 Q56 278 56 272 Z", "orange", w=5))
    posts = "".join(R(x, 60, 22, 210, 4, "wood", w=5) for x in (84, 644))
    return (posts + embed("popups/captain.svg", 275, 90, 0.94) + embed("goods/gold_pile_4.svg", 116, 132, 0.9) + embed("goods/gold_pile_6.svg", 488, 126, 0.96) + heart(262, 226, 0.46, -8) + heart(292, 234, 0.38, 10)
            + counter + G("translate(376 318)", P(star(30), "yellow", w=5)) + f'  <g transform="translate(0 2)">\n{awning(45, 8, 660, 52, 11)}  </g>\n')


def boat(*load):
    """A boat whose load is visible above the hull."""
    waves = "M6 178 q17 -13 34 0 t34 0 t34 0 t34 0 t34 0 t34 0"
    return ("".join(load) + P("M8 104 Q110 138 212 104 C206 150 186 170 152 170 H68 C34 170 14 150 8 104 Z", "wood", w=5) + L("M26 134 Q110 158 194 132", "#5a2a0c", 4)
            + G("translate(110 149)", P(star(13), "yellow", w=4)) + L(waves, "#0a4257", 12) + L(waves, "#6fe6ee", 6))


def mast(x, top):
    return L(f"M{x} {top} V110", "#5a2a0c", 10) + L(f"M{x} {top} V110", "#e5a35c", 5)


def gold():
    """Piles of gold, 220 x 190, from a few coins to a fully loaded ship."""
    flag = P("M116 10 L172 28 L116 46 Z", "red", w=5)
    sail = P("M117 8 C176 20 190 56 184 84 H117 Z", "yellow", w=5) + G("translate(144 56)", P(star(15), "orange", w=4))
    jib = P("M103 18 L44 84 H103 Z", "red", w=5)
    return {
        "gold_small": embed("goods/gold_100.svg", 35, 14, 1.56) + coins((28, 156), (56, 164), (164, 164), (192, 156)),
        "gold_medium": embed("goods/gold_pile_6.svg", 7, 2, 1.29),
        "gold_large": boat(mast(112, 6), flag, heap(110, 62, 2, 3, 4, 5)),
        "gold_large_2": boat(heap(110, 82, 4, 5, 6), embed("goods/gold_pile_6.svg", 56, 4, 0.68), heap(110, 112, 6)),
        "gold_large_3": boat(mast(110, 4), sail, jib, heap(110, 88, 4, 5, 6)),
        "gold_large_4": boat(mast(110, 4), sail, jib, embed("goods/gold_pile_6.svg", 6, 34, 0.6), embed("goods/gold_pile_6.svg", 118, 34, 0.6), heap(110, 96, 4, 6)),
    }


def main():
    for name, content in LIVES.items():
        save(f"shop/{name}.svg", 220, 190, content)
    for name, colours in CARDS.items():
        defs, content = card(*colours)
        save(f"shop/{name}.svg", 160, 160, content, defs=defs, border="56 56 56 56")
    save("shop/pack_group.svg", 80, 80, group(*CARDS["card_violet"][:2]), border="30 30 30 30")
    for name, colours in TAGS.items():
        defs, content = tag(*colours)
        save(f"shop/tag_{name}.svg", 160, 60, content, defs=defs, border="42 0 42 0")
    for name, colours in BURSTS.items():
        defs, content = burst(*colours)
        save(f"shop/burst_{name}.svg", 130, 130, content, defs=defs)
    for name, content in PACKS.items():
        save(f"shop/{name}.svg", 330, 230, content)
    save("shop/market.svg", 750, 372, market())
    for name, content in gold().items():
        save(f"shop/{name}.svg", 220, 190, content)


if __name__ == "__main__":
    main()
