"""Parts of landmarks, lit in the same way as the houses. (x, y) is the middle of a part's lower edge, and y goes upwards."""
from pen import Picture, dark, light, mix
from pieces import SHADE

LIT, DIM = "#ffe08e", "#5c4a78"


class Landmark(Picture):
    """A picture of a landmark. (0, 0) is the middle of its lower edge."""

    def __init__(self, width=320, height=380, foot=40, line=3.2, size=1.0):
        super().__init__(width, height, scale=1.5, pivot=(0.5, f"{foot / height:.4f}"))
        self.foot, self.stroke, self.size = foot, line, size

    def write(self, name):
        self.body = [f'<g transform="translate({self.width / 2} {self.height - self.foot})' + (f" scale({self.size})" if self.size != 1 else "") + '" stroke-linejoin="round">'] + self.body + ["</g>"]
        super().write(name)

    def shape(self, path, fill, line=None, width=None):
        self.add(f'<path d="{path}" fill="{fill}"' + (f' stroke="{line}" stroke-width="{width or self.stroke}"' if line else "") + "/>")

    def strokes(self, path, colour, width=2.4, opacity=1.0, cap="round"):
        self.add(f'<path d="{path}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="{cap}"' + (f' opacity="{opacity}"' if opacity < 1 else "") + "/>")

    def shadow(self, width, shift=24, depth=0.13):
        self.add(f'<ellipse cx="{shift}" cy="2" rx="{width / 2 + 10}" ry="{width * depth:.0f}" fill="{SHADE}" opacity="0.34" filter="{self.blur(4)}"/>')

    def lawn(self, width, colour="#8fae48"):
        """An oval lawn below the landmark."""
        self.add(f'<ellipse cx="0" cy="6" rx="{width / 2}" ry="{width * 0.09:.0f}" fill="{dark(colour, 0.45)}"/>',
                 f'<ellipse cx="0" cy="1" rx="{width / 2}" ry="{width * 0.09:.0f}" fill="{self.across(light(colour, 0.35), colour, dark(colour, 0.2))}"/>')

    # Walls

    def box(self, x, y, w, h, colour, deep=18, top="flat", merlon=9, rise=None):
        """A wall, with the side wall on its right. `top` is "flat", "merlons" or "rim"."""
        line, rise = dark(colour, 0.6), deep * 0.45 if rise is None else rise
        l, r, b, t = x - w / 2, x + w / 2, -y, -y - h
        edge, side = f"L{r} {t} L{l} {t}", f"L{r + deep} {t - rise:.1f} L{r} {t}"
        if top == "merlons":
            count = max(2, round(w / merlon / 2))
            gap = w / (2 * count - 1)
            edge = f"L{r} {t - merlon} " + " ".join(
                f"L{r - gap * (2 * i + 1):.1f} {t - merlon} V{t} H{r - gap * (2 * i + 2):.1f} V{t - merlon}" for i in range(count - 1)) + f" L{l} {t - merlon}"
            side = f"L{r + deep} {t - rise - merlon:.1f} L{r + deep * 0.62:.1f} {t - rise * 0.62 - merlon:.1f} V{t - rise * 0.62:.1f} L{r + deep * 0.36:.1f} {t - rise * 0.36:.1f} V{t - rise * 0.36 - merlon:.1f} L{r} {t - merlon}"
        self.shape(f"M{r} {b} L{r + deep} {b - rise:.1f} {side} Z", self.down(dark(colour, 0.24), dark(colour, 0.42)), line)
        self.shape(f"M{l} {b} H{r} {edge} Z", self.down(light(colour, 0.5), colour, mix(colour, "#a8708a", 0.2)), line)
        self.strokes(f"M{l + 4.5} {b - 6} V{t + 5}", "#fff", 3, 0.5)
        if top == "rim":
            self.shape(f"M{l - 4} {t} H{r + 4} L{r + deep + 4} {t - rise:.1f} V{t - rise - 8:.1f} L{r + 4} {t - 8} H{l - 4} Z", self.across(light(colour, 0.65), colour, dark(colour, 0.25)), line)

    def joints(self, x, y, w, h, colour, step=13):
        marks = " ".join(f"M{x - w / 2 + (w * 0.08 if row % 2 else w * 0.42):.0f} {-y - row * step} h{w * 0.2:.0f}" for row in range(1, int(h / step)))
        self.strokes(marks, dark(colour, 0.25), 2, 0.5)

    # Openings

    def windows(self, x, y, w, count, size=(8, 14), lit=LIT, frame=None, kind="round"):
        path = ""
        for i in range(count):
            a = x + (w * (i / (count - 1) - 0.5) if count > 1 else 0)
            half, tall = size[0] / 2, size[1]
            if kind == "round":
                path += f"M{a - half:.1f} {-y} V{-y - tall + half:.1f} A{half} {half} 0 0 1 {a + half:.1f} {-y - tall + half:.1f} V{-y} Z "
            elif kind == "pointed":
                path += f"M{a - half:.1f} {-y} V{-y - tall + half * 1.4:.1f} Q{a - half:.1f} {-y - tall + half * 0.6:.1f} {a:.1f} {-y - tall} Q{a + half:.1f} {-y - tall + half * 0.6:.1f} {a + half:.1f} {-y - tall + half * 1.4:.1f} V{-y} Z "
            else:
                path += f"M{a - half:.1f} {-y} v{-tall} h{size[0]} v{tall} Z "
        self.add(f'<path d="{path}" fill="{lit}" stroke="{frame or "#6b4426"}" stroke-width="2.2" stroke-linejoin="round"/>')

    def arch(self, x, y, w, h, colour, inside="#4a3558", kind="round", rim=7):
        half = w / 2
        curve = f"M{x - half} {-y} V{-y - h + half} A{half} {half} 0 0 1 {x + half} {-y - h + half} V{-y} Z" if kind == "round" else \
            f"M{x - half} {-y} V{-y - h * 0.6:.1f} Q{x - half} {-y - h * 0.85:.1f} {x} {-y - h} Q{x + half} {-y - h * 0.85:.1f} {x + half} {-y - h * 0.6:.1f} V{-y} Z"
        self.shape(curve, inside, dark(colour, 0.55), rim + 4)
        self.shape(curve, inside, light(colour, 0.5), rim)
        self.shape(curve, inside, dark(colour, 0.55), 2)

    def disc(self, x, y, r, fill, line, width=3):
        self.add(f'<circle cx="{x}" cy="{-y}" r="{r}" fill="{fill}" stroke="{line}" stroke-width="{width}"/>')

    # Roofs

    def cone(self, x, y, w, h, colour):
        l, r, b = x - w / 2, x + w / 2, -y
        self.shape(f"M{l} {b} Q{x} {b + w * 0.16:.1f} {r} {b} L{x} {b - h} Z", self.across(light(colour, 0.45), colour, dark(colour, 0.35)), dark(colour, 0.6))

    def dome(self, x, y, w, h, colour, ribs=0, finial="#ffd04a", pointed=0.0):
        l, r, b, line = x - w / 2, x + w / 2, -y, dark(colour, 0.6)
        peak = b - h - pointed
        path = f"M{l} {b} C{l - w * 0.03:.1f} {b - h * 0.75:.1f} {x - w * 0.26:.1f} {b - h:.1f} {x} {peak:.1f} C{x + w * 0.26:.1f} {b - h:.1f} {r + w * 0.03:.1f} {b - h * 0.75:.1f} {r} {b} Q{x} {b + w * 0.1:.1f} {l} {b} Z"
        self.shape(path, self.round(light(colour, 0.6), colour, dark(colour, 0.38), at="0.32 0.3 0.8"), line)
        for i in range(1, ribs + 1):
            a = l + w * i / (ribs + 1)
            self.strokes(f"M{a:.1f} {b + 2} Q{a + (x - a) * 0.08:.1f} {b - h * 0.7:.1f} {x + (a - x) * 0.12:.1f} {peak + 4:.1f}", dark(colour, 0.25), 2, 0.6)
        self.strokes(f"M{x - w * 0.3:.1f} {b - h * 0.45:.1f} Q{x - w * 0.24:.1f} {b - h * 0.75:.1f} {x - w * 0.08:.1f} {b - h * 0.88:.1f}", "#fff", max(2.5, w * 0.045), 0.6)
        if finial:
            self.strokes(f"M{x} {peak} V{peak - max(9, w * 0.16):.1f}", line, 4.5)
            self.disc(x, -peak + max(6, w * 0.1), max(3, w * 0.045), finial, line, 2)

    def hip(self, x, y, w, h, colour, deep=18, over=6):
        """A tiled roof for a box."""
        l, r, b, line = x - w / 2 - over, x + w / 2 + over * 0.6, -y + 2, dark(colour, 0.55)
        inset = min(w * 0.22, h)
        self.shape(f"M{r} {b} L{r - inset * 0.5:.1f} {b - h} L{r + deep + over} {b - deep * 0.45 - 2:.1f} Z", dark(colour, 0.3), line)
        self.shape(f"M{l} {b} L{l + inset:.1f} {b - h} H{r - inset * 0.5:.1f} L{r} {b} Z", self.down(light(colour, 0.4), colour, dark(colour, 0.1)), line)
        count = max(3, int(w / 13))
        self.strokes(" ".join(f"M{l + inset + (r - l - inset * 1.5) * i / count:.1f} {b - h + 4} L{l + (r - l) * i / count:.1f} {b - 2}" for i in range(1, count)), dark(colour, 0.28), 1.8, 0.7)

    def gable(self, x, y, w, h, colour, over=6):
        """A triangular gable."""
        self.shape(f"M{x - w / 2 - over} {-y} L{x} {-y - h} L{x + w / 2 + over} {-y} Z", self.down(light(colour, 0.4), colour), dark(colour, 0.6))

    def flag(self, x, y, colour, size=1.0):
        s = size
        self.strokes(f"M{x} {-y} V{-y - 40 * s}", "#4a2430", 3.4)
        self.shape(f"M{x + 1} {-y - 40 * s} Q{x + 12 * s} {-y - 46 * s} {x + 28 * s} {-y - 38 * s} L{x + 22 * s} {-y - 30 * s} L{x + 28 * s} {-y - 21 * s} Q{x + 12 * s} {-y - 28 * s} {x + 1} {-y - 22 * s} Z",
                   self.across(light(colour, 0.3), colour), dark(colour, 0.6), 2.4)

    def glow_at(self, x, y, r, strength=0.55):
        self.add(f'<circle cx="{x}" cy="{-y}" r="{r}" fill="{self.glow("#ffcf6a", strength)}"/>')

    def piece(self, content, x, y, size=1.0):
        self.add(f'<g transform="translate({x} {-y}) scale({size})">{content}</g>')
