"""Shapes for pictures that are drawn by scripts. Each shape has a gradient and a matching outline."""
import re
from math import cos, pi, sin

# colours: light, base, dark
COLOURS = {
    "red": ("#ff7a6b", "#d92f32", "#74131b"),
    "wine": ("#c2405c", "#7a1230", "#3d0616"),
    "orange": ("#ffc068", "#ef7f1a", "#7d2c08"),
    "yellow": ("#ffe97a", "#ffb21f", "#8a4a08"),
    "gold": ("#fff0a0", "#f2a01c", "#8a4a08"),
    "green": ("#a4e34f", "#35a532", "#15591a"),
    "teal": ("#6fe6ee", "#178ca8", "#0a4257"),
    "sky": ("#e3f9ff", "#8ad8f7", "#1c5a86"),
    "blue": ("#6fc4ff", "#2a76d8", "#123f7c"),
    "navy": ("#5a74b8", "#232f6b", "#0c1038"),
    "violet": ("#b98ffb", "#6a35cc", "#2a0f63"),
    "pink": ("#ffb8da", "#ec5a9c", "#7d1349"),
    "white": ("#ffffff", "#d5e3ee", "#3d5a78"),
    "cream": ("#fff8e8", "#f0cf98", "#7a4a1c"),
    "wood": ("#e5a35c", "#a85b24", "#5a2a0c"),
    "brown": ("#a8663a", "#6b3512", "#3d1a08"),
    "copper": ("#ffb98a", "#c0602b", "#5e2410"),
    "silver": ("#f4f9ff", "#a3b5c9", "#3a4c63"),
    "grey": ("#c3cfdd", "#7688a0", "#2f3d52"),
    "stone": ("#dbe0e8", "#98a3b5", "#434c5e"),
    "skin": ("#ffe6cc", "#ffc79a", "#8a4a1c"),
    "tan": ("#f2bd8a", "#d99458", "#6b3512"),
    "umber": ("#a8683c", "#7d4522", "#3d1a08"),
    "chestnut": ("#a8552b", "#6e2f14", "#3b1607"),
    "hair": ("#4a3b4a", "#1f1624", "#0f0a12"),
}


def _paint(fill, dark, width):
    """Returns the attributes for filling a shape. Names from COLOURS give a gradient with an outline. Other colours have no
    outline."""
    if fill in COLOURS:
        return f'fill="url(#{fill})" stroke="{dark or COLOURS[fill][2]}" stroke-width="{width}" stroke-linejoin="round"'
    return f'fill="{fill}"' + (f' stroke="{dark}" stroke-width="{width}"' if dark else "")


def P(d, fill, dark=None, w=4):
    return f'  <path d="{d}" {_paint(fill, dark, w)}/>\n'


def C(x, y, r, fill, dark=None, w=4):
    return f'  <circle cx="{x}" cy="{y}" r="{r}" {_paint(fill, dark, w)}/>\n'


def E(x, y, rx, ry, fill, dark=None, w=4):
    return f'  <ellipse cx="{x}" cy="{y}" rx="{rx}" ry="{ry}" {_paint(fill, dark, w)}/>\n'


def R(x, y, width, height, r, fill, dark=None, w=4):
    return f'  <rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}" {_paint(fill, dark, w)}/>\n'


def L(d, colour, w):
    return f'  <path d="{d}" fill="none" stroke="{colour}" stroke-width="{w}" stroke-linecap="round" stroke-linejoin="round"/>\n'


def G(transform, *content):
    return f'  <g transform="{transform}">\n{"".join(content)}  </g>\n'


def Shine(d, w=4):
    return f'  <path d="{d}" fill="none" stroke="#fff" stroke-width="{w}" stroke-linecap="round" opacity="0.85"/>\n'


def star(radius, inner=0.5):
    points = [(radius * (inner if i % 2 else 1) * sin(i * pi / 5), -radius * (inner if i % 2 else 1) * cos(i * pi / 5)) for i in range(10)]
    return "M" + " L".join(f"{x:.1f} {y:.1f}" for x, y in points) + " Z"


def colours_used(content):
    return sorted(set(re.findall(r"url\(#(\w+)\)", content)) & set(COLOURS))


def define(names):
    return "".join(f'<linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{COLOURS[name][0]}"/>'
                   f'<stop offset="1" stop-color="{COLOURS[name][1]}"/></linearGradient>' for name in names)
