"""Helpers for all pictures of the maps: colours, gradients and files."""
from pathlib import Path

ART = Path(__file__).parents[3] / "assets/art"


def mix(first, second, share):
    """Mixes two colours. `share` is the share of the second one."""
    a, b = (int(colour.lstrip("#"), 16) for colour in (first, second))
    return "#" + "".join(f"{round((a >> at & 255) + ((b >> at & 255) - (a >> at & 255)) * share):02x}" for at in (16, 8, 0))


def light(colour, share=0.3):
    return mix(colour, "#fff3d0", share)


def dark(colour, share=0.35):
    return mix(colour, "#2a1440", share)


def number(value):
    return f"{value:.1f}".removesuffix(".0")


class Picture:
    """An SVG. `add` appends content. `down`, `across` and `round` create a gradient, and return a value for the attribute
    "fill"."""

    def __init__(self, width, height, scale=2, pivot=None, shown=1):
        self.width, self.height, self.shown = width, height, shown   # `shown` is the scale at which the game shows it
        self.extra = "" if scale == 2 else f' data-scale="{scale}"'
        if pivot:
            self.extra += f' data-pivot="{pivot[0]} {pivot[1]}"'
        self.defs, self.body = {}, []

    def define(self, content):
        """Adds a definition, and returns its id. Equal definitions share an id. `{id}` in the content is replaced by it."""
        if content not in self.defs:
            self.defs[content] = f"d{len(self.defs)}"
        return self.defs[content]

    def get_defs(self, content):
        """Returns the definitions that `content` needs. Definitions can only use earlier ones."""
        needed = {}
        for text, name in reversed(self.defs.items()):
            if f"#{name})" in content or f'#{name}"' in content:
                needed[text] = name
                content += text
        return dict(reversed(needed.items()))

    def gradient(self, kind, colours):
        stops = ""
        for at, colour in enumerate(colours):
            offset, opacity = at / (len(colours) - 1), 1
            if isinstance(colour, tuple):
                colour, opacity, *rest = colour
                offset = rest[0] if rest else offset
            stops += f'<stop offset="{offset:.3g}" stop-color="{colour}"' + \
                     (f' stop-opacity="{opacity}"' if opacity != 1 else "") + "/>"
        tag = kind.split(" ")[0]
        return f"url(#{self.define(f'<{kind} id=~{{id}}~>{stops}</{tag}>')})"

    def down(self, *colours):
        return self.gradient('linearGradient x1="0" y1="0" x2="0" y2="1"', colours)

    def across(self, *colours):
        return self.gradient('linearGradient x1="0" y1="0" x2="1" y2="0"', colours)

    def round(self, *colours, at="0.36 0.28 0.85"):
        x, y, r = at.split()
        return self.gradient(f'radialGradient cx="{x}" cy="{y}" r="{r}"', colours)

    def glow(self, colour, strength=0.8):
        return self.gradient("radialGradient", [(colour, strength), (colour, strength * 0.35, 0.5), (colour, 0)])

    def blur(self, radius):
        return "url(#" + self.define(f'<filter id=~{{id}}~ x="-50%" y="-50%" width="200%" height="200%">'
                                     f'<feGaussianBlur stdDeviation="{radius}"/></filter>') + ")"

    def add(self, *parts):
        self.body += parts

    def write(self, name):
        defs = "".join("    " + text.replace("~{id}~", f'"{name_}"') + "\n" for text, name_ in self.defs.items())
        text = f'<svg xmlns="http://www.w3.org/2000/svg" width="{number(self.width * self.shown)}" ' \
               f'height="{number(self.height * self.shown)}" ' \
               f'viewBox="0 0 {self.width} {self.height}"{self.extra}>\n'
        if defs:
            text += f"  <defs>\n{defs}  </defs>\n"
        file = ART / f"{name}.svg"
        file.parent.mkdir(parents=True, exist_ok=True)
        file.write_text(text + "".join(f"  {part}\n" for part in self.body) + "</svg>\n")
