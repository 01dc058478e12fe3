#!/usr/bin/env python3
"""Draws what flies home on the map, a city's stamp, and what stands for people without a picture."""
from cast import save
from compose import embed
from shapes import C, E, G, L, P, R, Shine

SOFT = '<filter id="soft" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="8"/></filter>'
FACE = ('<linearGradient id="rim" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff0b0"/><stop offset="1" stop-color="#e8912a"/></linearGradient>'
        '<radialGradient id="tile" cx="0.5" cy="0.35" r="0.8"><stop offset="0" stop-color="#8fe6f5"/><stop offset="1" stop-color="#1a7fa8"/></radialGradient>')


def box(x, size, radius, fill, more=""):
    return f'  <rect x="{x}" y="{x}" width="{size}" height="{size}" rx="{radius}" fill="{fill}" {more}/>\n'


def person(colour):
    return P("M30 160 C30 104 56 96 80 96 C104 96 130 104 130 160 Z", colour, w=5) + C(80, 62, 32, colour, w=5)


def main():
    save("rewards/tile.svg", 150, 150, box(3, 144, 38, "#7a3f16") + box(7, 136, 34, "url(#rim)") + box(16, 118, 26, "#0a4257") + box(16, 116, 26, "url(#tile)") + Shine("M28 50 Q30 30 52 27", 6), defs=FACE)
    save("rewards/tile_glow.svg", 200, 200, box(30, 140, 38, "#fff6d0", 'filter="url(#soft)"') + box(30, 140, 38, "none", 'stroke="#fff" stroke-width="7"'), 1, SOFT)
    save("rewards/stamp.svg", 180, 210, E(90, 190, 74, 14, "#2a1405").replace("/>", ' opacity="0.3"/>') + R(18, 150, 144, 36, 10, "red", w=6) + P("M46 150 C52 120 70 116 72 92 H108 C110 116 128 120 134 150 Z", "wood", w=6)
         + P("M62 62 C50 22 70 8 90 8 C110 8 130 22 118 62 C112 86 108 92 108 96 H72 C72 92 68 86 62 62 Z", "wood", w=6) + Shine("M70 52 Q64 30 80 20", 7) + L("M58 136 H122", "#ffc93a", 7))
    ink = '<g fill="none" stroke="#d92f32" stroke-linecap="round" stroke-linejoin="round" opacity="0.85">'
    save("rewards/stamp_print.svg", 170, 170, f'  <g transform="rotate(-9 85 85)">{ink}<circle cx="85" cy="85" r="76" stroke-width="8"/><circle cx="85" cy="85" r="62" stroke-width="3.5"/>'
         '<path d="M52 88 L76 112 L120 60" stroke-width="17"/></g></g>\n')
    save("avatars/photo.svg", 160, 160, '  <g clip-path="url(#disc)">\n  <rect width="160" height="160" fill="#b9d4e0"/>\n' + person("white") + "  </g>\n", defs='<clipPath id="disc"><circle cx="80" cy="80" r="77"/></clipPath>')
    save("avatars/mask.svg", 160, 160, '  <circle cx="80" cy="80" r="77" fill="#fff"/>\n')
    save("avatars/unclaimed.svg", 160, 160, '  <circle cx="80" cy="80" r="77" fill="#ffd98a"/>\n' + G("translate(22 22) scale(1.12)", embed("menu/inbox.svg", 0, 0)))


if __name__ == "__main__":
    main()
