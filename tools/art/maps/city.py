"""Draws the map of a city: a road that winds uphill, with terraces, houses and trees beside it. Also places the levels, gates
and landmarks. Heights are measured upwards from the first level. The lower edge of the map is at BOTTOM, which is negative."""
from math import cos, hypot, pi, sin
from random import Random

import pieces
from pen import ART, Picture, dark, light, mix

BOTTOM, WIDTH = -350, 1000
DUSK = 0.3   # how dark the map is at its edges, and beyond them
TEMPLATES = ART.parent / "templates/maps"


def smooth(points, step=6):
    """Returns points at equal distances on a smooth curve through all given points."""
    points = [points[0], *points, points[-1]]
    dense = []
    for a, b, c, d in zip(points, points[1:], points[2:], points[3:]):
        for i in range(40):
            t = i / 40
            dense.append(tuple(0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t * t + (3 * q - p - 3 * r + s) * t ** 3)
                               for p, q, r, s in zip(a, b, c, d)))
    row, left = [dense[0]], step
    for a, b in zip(dense, dense[1:]):
        length = hypot(b[0] - a[0], b[1] - a[1])
        while length and left <= length:
            row.append((a[0] + (b[0] - a[0]) * left / length, a[1] + (b[1] - a[1]) * left / length))
            left += step
        left -= length
    return row


class City:
    offset = 0   # horizontal distance from the middle of the map
    scale = 1

    def __init__(self, name, height, look, seed=1):
        self.name, self.top, self.look = name, BOTTOM + height, look
        self.height = height
        self.folder = name.split("_")[0].lower()
        self.strips = f"{self.folder}/{'short_' if '_' in name else ''}strip_{{}}"
        self.chance = Random(seed)
        self.picture = Picture(WIDTH, height)   # collects the gradients. The map is cut into strips later.
        self.ground, self.things = [], []       # each thing has its height on the map, its SVG, its vertical range and x
        self.road, self.canals = [], []
        self.blocked = []                       # rectangles where nothing else may stand: left, bottom, right, top
        self.levels, self.gates, self.landmarks = [], [], []
        self.lively, self.looks, self.particles = [], {}, []   # moving things, their pictures, and particles

    # Converts a position on the map to SVG coordinates, which start at the upper left corner.
    def at(self, x, y):
        return f"{x + WIDTH / 2:.1f} {self.top - y:.1f}"

    def line(self, points, close=False):
        return "M" + " L".join(self.at(x, y) for x, y in points) + (" Z" if close else "")

    def put(self, x, y, content, size=1.0, reach=(70, 30, 160), flip=False):
        """Adds an object that stands at (x, y). `reach` is how far it extends to the sides, down and up."""
        side, down, up = (value * size for value in reach)
        turn = f"scale({-size:.3g} {size:.3g})" if flip else f"scale({size:.3g})" if size != 1 else ""
        self.things.append((y, f'<g transform="translate({self.at(x, y)}) {turn}">{content}</g>', (y - down, y + up), x))

    def enliven(self, x, y, name, draw, size=1.0, animation="MapBoat", flip=False):
        """Adds a moving object. `draw` creates its picture, which all objects with the same name share."""
        self.looks[name] = draw
        self.lively.append((x, y, name, size, animation, flip))

    # The road -----------------------------------------------------------------------------------------------------

    def lay_road(self, points, gates, levels, gate_room=(135, 262)):
        """`gates` has the positions of the gates. `levels` levels are placed before each of them, at equal distances."""
        self.road = smooth(points)
        places = []
        for gate in gates:
            places.append(min(range(len(self.road)), key=lambda i: abs(self.road[i][1] - gate[1]) + abs(self.road[i][0] - gate[0])))
        start = 0
        for place in places:
            end = place
            while hypot(self.road[end][0] - self.road[place][0], self.road[end][1] - self.road[place][1]) < gate_room[0]:
                end -= 1
            for i in range(levels):
                self.levels.append(self.road[round(start + (end - start) * i / (levels - 1))])
            self.gates.append(self.road[place])
            x, y = self.road[place]
            self.blocked.append((x - 130, y - 30, x + 130, y + 240))
            start = place
            while start < len(self.road) - 1 and self.road[start][1] < y + gate_room[1]:
                start += 1

    def add_landmarks(self, *places, width=280, height=340):
        for x, y in places:
            self.landmarks.append((x, y))
            self.blocked.append((x - width / 2, y - 40, x + width / 2, y + height))

    def is_free(self, left, bottom, right, top, side=62, below=70, above=64):
        """Returns True if an object with these edges wouldn't hide the road, a gate or a landmark."""
        if any(left < r and right > l and bottom < t and top > b for l, b, r, t in self.blocked):
            return False
        return not any(left - side < x < right + side and bottom - above < y < top + below for x, y in self.road[::3])

    # Ground -------------------------------------------------------------------------------------------------------

    def across(self, height, step=20):
        """Returns a line that is a bit wider than the map. `height` returns the height for each distance from the middle."""
        return [(x, height(x + self.offset)) for x in range(-500 - step, 501 + step, step)]

    def edge(self, y, wave, phase, down=0):
        return self.across(lambda x: y - down + wave * sin(x / 170 + phase) + wave * 0.45 * sin(x / 71 + phase * 2))

    def add_terrace(self, y, colour, wall, wave=14, phase=0.0, wall_height=30, dusk=0.2):
        """Covers everything above `y` with ground, and adds the wall that supports it."""
        rim, foot = self.edge(y, wave, phase), self.edge(y, wave, phase, wall_height)
        deep = self.edge(y, wave, phase, wall_height + 26)
        back, span = [(500, self.top), (-500, self.top)], (y - wall_height - 60, self.top)
        p = self.picture
        face = p.gradient(f'linearGradient gradientUnits="userSpaceOnUse" x1="0" y1="{self.top - y + 20:.0f}" x2="0" y2="{self.top - y - 430:.0f}"',
                          [light(colour, 0.3), colour, mix(colour, "#5a4a80", dusk)])
        self.ground.append((f'<path d="{self.line(foot + deep[::-1], True)}" fill="{pieces.SHADE}" opacity="0.2"/>'
                            f'<path d="{self.line(rim + foot[::-1], True)}" fill="{p.down(wall, dark(wall, 0.25))}" stroke="{dark(wall, 0.55)}" stroke-width="3"/>'
                            f'<path d="{self.line(self.edge(y, wave, phase, wall_height * 0.5))}" stroke="{dark(wall, 0.3)}" stroke-width="2.5" stroke-dasharray="24 5 36 5 18 5" fill="none" opacity="0.6"/>'
                            f'<path d="{self.line(self.edge(y, wave, phase, wall_height * 0.8))}" stroke="{dark(wall, 0.35)}" stroke-width="2" stroke-dasharray="30 6 17 6" fill="none" opacity="0.45"/>'
                            f'<path d="{self.line(rim + back, True)}" fill="{face}"/>'
                            f'<path d="{self.line(rim)}" stroke="{light(wall, 0.7)}" stroke-width="7" fill="none"/>'
                            f'<path d="{self.line(self.edge(y, wave, phase, -6))}" stroke="{dark(colour, 0.3)}" stroke-width="2.5" fill="none" opacity="0.6"/>', span))

    def add_water(self, low, high, colours, glint="#ffe0a0"):
        """Adds water. `colours` starts at the shore and goes down."""
        p, chance = self.picture, self.chance
        face = p.gradient(f'linearGradient gradientUnits="userSpaceOnUse" x1="0" y1="{self.top - high:.0f}" x2="0" y2="{self.top - low:.0f}"', colours)
        deep = colours[-1] if isinstance(colours[-1], str) else colours[-1][0]
        self.ground.append((f'<rect x="0" y="{self.top - high:.0f}" width="{WIDTH}" height="{high - low:.0f}" fill="{face}"/>', (low, high)))
        for colour, count, width, opacity in (("#ffffff", 0.05, 3.5, 0.2), (glint, 0.035, 4.5, 0.38), (dark(deep, 0.2), 0.05, 6, 0.22)):
            waves = ""
            for _ in range(int((high - low) * count * 2)):
                x, y, length = chance.uniform(-500, 480), chance.uniform(low + 8, high - 12), chance.uniform(16, 70)
                waves += f"M{self.at(x, y)} q{length / 4:.0f} -5 {length / 2:.0f} 0 t{length / 2:.0f} 0 "
            self.ground.append((f'<path d="{waves}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round" opacity="{opacity}"/>', (low, high)))

    def add_canal(self, y, width, colours, wall, wave=14, phase=0.0):
        """Adds a canal across the whole map, between two quays."""
        p = self.picture
        high, low = self.edge(y + width / 2, wave, phase), self.edge(y - width / 2, wave, phase + 0.5)
        foot = [(x, a - 24) for x, a in high]
        face = p.gradient(f'linearGradient gradientUnits="userSpaceOnUse" x1="0" y1="{self.top - y - width / 2:.0f}" x2="0" y2="{self.top - y + width / 2:.0f}"', colours)
        waves = "".join(f"M{self.at(self.chance.uniform(-490, 470), y + self.chance.uniform(-width * 0.36, width * 0.2))} q7 -5 14 0 t14 0 " for _ in range(26))
        self.ground.append((f'<path d="{self.line(high + low[::-1], True)}" fill="{face}"/><path d="{waves}" fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.45"/>'
                            f'<path d="{self.line([(x, a - 34) for x, a in high])}" stroke="{pieces.SHADE}" stroke-width="20" opacity="0.16" fill="none"/>'
                            f'<path d="{self.line(high + foot[::-1], True)}" fill="{p.down(wall, dark(wall, 0.3))}" stroke="{dark(wall, 0.55)}" stroke-width="3"/>'
                            f'<path d="{self.line([(x, a - 12) for x, a in high])}" stroke="{dark(wall, 0.3)}" stroke-width="2.5" stroke-dasharray="24 5 36 5 18 5" fill="none" opacity="0.6"/>'
                            f'<path d="{self.line(high)}" stroke="{light(wall, 0.7)}" stroke-width="7" fill="none"/>'
                            f'<path d="{self.line(low)}" stroke="{dark(wall, 0.5)}" stroke-width="10" fill="none"/><path d="{self.line([(x, a - 4) for x, a in low])}" stroke="{light(wall, 0.6)}" stroke-width="8" fill="none"/>',
                            (y - width, y + width)))
        self.canals.append((y, width))

    def add_bridges(self):
        """Adds rails and an arch wherever the road crosses a canal."""
        for y, width in self.canals:
            crossing = [i for i, (_, b) in enumerate(self.road) if abs(b - y) < width / 2 + 26]
            runs = [[]]
            for i in crossing:
                if runs[-1] and i != runs[-1][-1] + 1:
                    runs.append([])
                runs[-1].append(i)
            for run in runs:
                if len(run) < 6:
                    continue
                part = self.road[run[0]:run[-1] + 2]
                for side in (-1, 1):
                    rail = []
                    for (x, b), (c, d) in zip(part, part[1:]):
                        length = hypot(c - x, d - b) or 1
                        rail.append((x - (d - b) / length * 41 * side, b + (c - x) / length * 41 * side))
                    high = [(x, b + 15) for x, b in rail]
                    stone = self.look["rail"]
                    text = f'<path d="{self.line(rail + high[::-1], True)}" fill="{mix(stone, "#a86a7a", 0.35)}" stroke="{dark(stone, 0.55)}" stroke-width="2.5" stroke-linejoin="round"/>' \
                           f'<path d="{self.line(high)}" stroke="{dark(stone, 0.55)}" stroke-width="11" fill="none" stroke-linecap="round"/><path d="{self.line(high)}" stroke="{light(stone, 0.5)}" stroke-width="6.5" fill="none" stroke-linecap="round"/>'
                    for x, b in (rail[0], rail[-1]):
                        text += f'<path d="M{self.at(x, b - 3)} V{self.top - b - 24:.1f}" stroke="{dark(stone, 0.55)}" stroke-width="17" stroke-linecap="round"/><path d="M{self.at(x, b - 3)} V{self.top - b - 24:.1f}" stroke="{stone}" stroke-width="11" stroke-linecap="round"/>'
                    self.ground.append((text, (y - width - 40, y + width + 60)))

    def add_marks(self, low, high, colour, count):
        """Adds tufts of grass, and stones."""
        tufts, stones = "", ""
        for _ in range(count):
            x, y = self.chance.uniform(-490, 490), self.chance.uniform(low, high)
            if self.chance.random() < 0.7:
                tufts += f"M{self.at(x, y)} l-5 -7 M{self.at(x, y)} l0 -10 M{self.at(x, y)} l5 -7 "
            else:
                stones += f"M{self.at(x, y)} h{self.chance.uniform(2, 9):.0f} "
        self.ground.append((f'<path d="{tufts}" stroke="{dark(colour, 0.28)}" stroke-width="2.6" stroke-linecap="round" opacity="0.55"/>'
                            f'<path d="{stones}" stroke="{light(colour, 0.55)}" stroke-width="5" stroke-linecap="round" opacity="0.7"/>', (low, high)))

    def add_waves(self, low, high, colour, wave=14, phase=0.0):
        """Adds a pavement with wavy lines of dark stones."""
        y, rows = low + 26, ""
        while y < high:
            rows += self.line(self.across(lambda x: y + wave * sin(x / 170 + phase) + 7 * sin(x / 13), 5)) + " "
            y += 34
        self.ground.append((f'<path d="{rows}" fill="none" stroke="{dark(colour, 0.3)}" stroke-width="9" opacity="0.2" stroke-linejoin="round"/>', (low, high + 40)))

    def lay_winding_road(self, side=1):
        """Lays the road that all large cities use. It has six bends with landmarks, and then goes straight up to the seventh."""
        end = [(-36 * side, 5614), (8 * side, 5672), (0, 5740), (0, 5840), (0, 5980)]
        self.lay_road(wind(40, 6, side=side)[:-3] + end, [(170 * side, 1920), (170 * side, 3800), (0, 5726)], 20)

    def pave_from_water(self):
        """Draws the road: a wooden jetty on the water, and stone above the quay."""
        quay = next(i for i, (_, y) in enumerate(self.road) if y > 384) / len(self.road)
        self.pave(quay - 0.002, 1)
        self.pave(0, quay, "wood")
        self.blocked.append((-500, -350, 500, 372))

    def pave(self, first, last, style="stone"):
        """Draws a part of the road. `first` and `last` are from 0 to 1, where 1 is the end of the road."""
        road = self.road[int(first * (len(self.road) - 1)):int(last * (len(self.road) - 1)) + 1]
        path, low = self.line(road[::3] + road[-1:]), self.line([(x, y - 7) for x, y in road[::3] + road[-1:]])
        fall = self.line([(x + 8, y - 17) for x, y in road[::3] + road[-1:]])
        top = self.look["road"] if style == "stone" else "#d09a62"
        line = dark(top, 0.62)
        joints = "2.5 15" if style == "stone" else "3 17"
        text = f'<g fill="none" stroke-linejoin="round" stroke-linecap="{"round" if style == "stone" else "butt"}">' \
               f'<path d="{fall}" stroke="{pieces.SHADE}" stroke-width="76" opacity="0.24"/>' \
               f'<path d="{low}" stroke="{line}" stroke-width="82"/><path d="{path}" stroke="{line}" stroke-width="82"/>' \
               f'<path d="{low}" stroke="{dark(top, 0.34)}" stroke-width="76"/>' \
               f'<path d="{path}" stroke="{light(top, 0.6)}" stroke-width="76"/><path d="{path}" stroke="{top}" stroke-width="62"/></g>' \
               f'<g fill="none"><path d="{path}" stroke="{dark(top, 0.3)}" stroke-width="62" stroke-dasharray="{joints}" opacity="{0.3 if style == "stone" else 0.6}"/>'
        if style == "stone":
            text += f'<path d="{path}" stroke="{dark(top, 0.3)}" stroke-width="21" opacity="0.16"/><path d="{path}" stroke="{light(top, 0.25)}" stroke-width="17"/>' \
                    f'<path d="{path}" stroke="{dark(top, 0.3)}" stroke-width="17" stroke-dasharray="2.5 21" opacity="0.3"/>'
        text += "</g>"
        heights = [y for _, y in road]
        self.ground.append((text, (min(heights) - 70, max(heights) + 60)))
        if style == "wood":   # posts
            for i in range(4, len(road) - 4, 17):
                (x, y), (a, b) = road[i], road[i + 1]
                length = hypot(a - x, b - y)
                for side in (-1, 1):
                    px, py = x - (b - y) / length * 41 * side, y + (a - x) / length * 41 * side
                    self.ground.append((f'<path d="M{self.at(px, py - 20)} V{self.top - py - 14:.1f}" stroke="#4a220a" stroke-width="13" stroke-linecap="round"/>'
                                        f'<path d="M{self.at(px, py - 19)} V{self.top - py - 14:.1f}" stroke="#b8743c" stroke-width="7.5" stroke-linecap="round"/>'
                                        f'<path d="M{self.at(px - 1, py + 14)} h2" stroke="#ffe0a8" stroke-width="6" stroke-linecap="round"/>', (py - 30, py + 30)))

    # Objects ----------------------------------------------------------------------------------------------------

    def draw_house(self, width, floors):
        look, chance = self.look, self.chance
        return pieces.house(self.picture, chance, width, floors, chance.choice(look["walls"]), chance.choice(look["roofs"]),
                            look["style"], look.get("lit", "#ffd98a"))

    def build_houses(self, low, high, share=1.0, size=(0.92, 1.12), step=34):
        look, chance = self.look, self.chance
        placed = []
        y = high
        while y > low:
            x = -510 + chance.uniform(0, 50)
            while x < 520:
                width, floors = chance.choice(look["houses"])
                scale = chance.uniform(*size)
                half, tall = width * scale / 2, (floors * 25 + 34) * scale
                spot = y + chance.uniform(-9, 9)
                near = any(abs(x - a) < half + b - 4 and abs(spot - c) < 44 for a, b, c in placed)
                if not near and chance.random() < share and self.is_free(x - half, spot - 8, x + half + 6, spot + tall):
                    placed.append((x, half, spot))
                    self.put(x, spot, self.draw_house(width, floors), scale, (width / 2, 20, floors * 25 + 50))
                    self.blocked.append((x - half * 0.8, spot - 4, x + half * 0.8, spot + 30))
                    x += half * 1.5
                x += chance.uniform(14, 34)
            y -= step

    def plant(self, low, high, count, kinds=None, size=(1.15, 1.6), shore=None):
        chance, kinds = self.chance, kinds or self.look["trees"]
        for _ in range(count):
            x, y, scale, kind = chance.uniform(-500, 500), chance.uniform(low, high), chance.uniform(*size), chance.choice(kinds)
            half, tall = (15, 66) if kind in ("cypress", "palm") else (15, 48) if kind not in ("pine", "bush") else (30, 55) if kind == "pine" else (18, 20)
            if kind == "bush":
                scale *= 0.85
            if self.is_free(x - half * scale, y - 6, x + half * scale, y + tall * scale, 58, 66, 56):
                self.put(x, y, pieces.tree(self.picture, kind, chance.choice(self.look["leaves"])), scale, (half, 10, 80))
                self.blocked.append((x - half * scale, y - 10, x + half * scale, y + 26))

    def scatter(self, low, high, count, make, half=24, tall=46, size=(1.0, 1.2), where=(-480, 480)):
        """Places up to `count` objects at random, where there is room. `make` draws one of them."""
        chance, left = self.chance, count
        for _ in range(count * 40):
            if not left:
                break
            x, y, scale = chance.uniform(*where), chance.uniform(low, high), chance.uniform(*size)
            if self.is_free(x - half * scale, y - 8, x + half * scale, y + tall * scale, 56, 64, 52):
                self.put(x, y, make(), scale, (half, 20, tall + 30))
                self.blocked.append((x - half * scale, y - 12, x + half * scale, y + tall * 0.7 * scale))
                left -= 1

    def add_sky(self, horizon, colours, bend=70, far=("#b98ab0", "#d99a98")):
        """Adds the sky, the sun and distant hills behind the last hill."""
        p = self.picture
        crest = self.across(lambda x: horizon - bend * min((x / 500) ** 2, 1) + 5 * sin(x / 60))
        high = self.top - horizon + bend
        face = p.gradient(f'linearGradient gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="{high:.0f}"', colours)
        clip = p.define(f'<clipPath id=~{{id}}~><path d="{self.line(crest + [(500, self.top), (-500, self.top)], True)}"/></clipPath>')
        text = f'<rect width="{WIDTH}" height="{high:.0f}" fill="{face}"/>'
        sun = 330 - self.offset
        text += f'<ellipse cx="{sun}" cy="{high - 60:.0f}" rx="560" ry="330" fill="{p.glow("#ffe6a0", 0.95)}"/><circle cx="{sun}" cy="{high - 120:.0f}" r="46" fill="#fff3c4"/>'
        for i, colour in enumerate(far):
            rise = 90 - 45 * i
            hills = self.across(lambda x: horizon - bend + rise + 26 * sin(x / (130 - 30 * i) + i * 2) + 9 * sin(x / 37 + i))
            text += f'<path d="{self.line(hills + [(500, horizon - bend - 20), (-500, horizon - bend - 20)], True)}" fill="{colour}" opacity="{0.6 + 0.25 * i}"/>'
        for x, y, size in ((110, 120, 1.0), (700, 70, 1.3), (860, 190, 0.8), (480, 40, 0.7)):
            text += f'<path d="M-90 8 Q-84 -12 -56 -10 Q-40 -34 -6 -24 Q22 -40 44 -16 Q78 -18 88 8 Z" transform="translate({x} {y}) scale({size})" fill="#ffe9d0" opacity="0.5"/>'
        self.ground.append((f'<g clip-path="url(#{clip})">{text}</g><path d="{self.line(crest)}" fill="none" stroke="#fff0b8" stroke-width="5" opacity="0.6"/>', (horizon - bend - 30, self.top)))
        self.blocked.append((-500, horizon - 30, 500, self.top + 200))

    def release_lanterns(self, y, rate=0.7):
        """Adds lanterns that rise behind the last hill."""
        self.particles.append(f'<object name="Lanterns" position="0 {y}"><ParticleEmitter sprite="fx/sky_lantern" playsOnEnable="true" loops="true" rate="{rate}" burst="7" '
                              'lifetime="7 11" speed="12 38" direction="90" spread="30" size="44 100" area="900 200" sizeOverLife="0:0 0.1:1 1:0.8" endColor="#ffffff00" '
                              'maximum="40" sortingOrder="2"/></object>')

    def drop_petals(self):
        """Adds petals that the wind blows over the whole map."""
        for y in range(700, 6000, 1300):
            self.particles.append(f'<object name="Petals_{y}" position="60 {y}"><ParticleEmitter sprite="map/petal" playsOnEnable="true" loops="true" rate="2.2" burst="10" '
                                  'lifetime="6 9" speed="30 70" direction="205" spread="40" size="16 27" spin="-90 90" area="900 1300" sizeOverLife="0:0 0.1:1 0.85:1 1:0" '
                                  'maximum="30" sortingOrder="14"/></object>')

    def float_lanterns(self, *places):
        for x, y in places:
            self.put(x, y, pieces.paper_lantern(self.picture), 1.0, (50, 50, 50))

    def light_lamps(self, distance=330):
        """Adds lamps at regular distances beside the road, where there is room."""
        for i in range(30, len(self.road) - 20, distance // 6):
            (x, y), (a, b) = self.road[i], self.road[i + 1]
            for side in (1, -1):
                px, py = x - (b - y) / 6 * 56 * side, y + (a - x) / 6 * 56 * side - 6
                hides = any(abs(px - c) < 72 and -66 - 62 < py - d < 86 for c, d in self.levels)
                if not hides and not any(l < px + 14 and r > px - 14 and low < py + 64 and t > py - 8 for l, low, r, t in self.blocked) \
                        and not any(hypot(px - c, py - d) < 46 for c, d in self.road[::4]):
                    self.put(px, py, pieces.lamp(self.picture), 1.0, (40, 10, 90))
                    self.blocked.append((px - 14, py - 10, px + 14, py + 50))
                    break

    # Files --------------------------------------------------------------------------------------------------------

    def add_light(self):
        """Adds sunlight from the upper left, and makes the edges darker."""
        p, content = self.picture, ""
        for i, y in enumerate(range(0, self.height, 900)):
            content += f'<ellipse cx="{80 + 160 * (i % 2) - self.offset}" cy="{y + 200}" rx="520" ry="480" fill="{p.glow("#ffdc8a", 0.2)}"/>'
        return content + f'<rect width="{WIDTH}" height="{self.height}" fill="{self.get_dusk()}"/>'

    def get_dusk(self):
        dusk = self.look["dusk"]
        return self.picture.across((dusk, DUSK), (dusk, 0, 0.17), (dusk, 0, 0.8), (dusk, DUSK))

    def write_looks(self):
        for name, draw in self.looks.items():
            picture = Picture(170, 170, scale=1.5, pivot=(0.5, 0.2))
            picture.add(f'<g transform="translate(85 136)">{draw(picture)}</g>')
            picture.write(f"{self.folder}/{name}")

    def write(self, strips=4):
        self.things.sort(key=lambda thing: -thing[0])
        tall = self.height // strips
        for number in range(1, strips + 1):
            high = BOTTOM + tall * number
            low = high - tall
            strip = Picture(WIDTH, tall, scale=self.scale)
            inside = [text for text, (a, b) in self.ground if a < high and b > low]
            inside += [text for _, text, (a, b), _ in self.things if a < high and b > low]
            content = "\n".join(inside) + self.add_light()
            strip.defs = self.picture.get_defs(content)
            strip.add(f'<g transform="translate(0 {high - self.top})">{content}</g>')
            strip.write(self.strips.format(number))

    def write_template(self, strips=4):
        self.write_looks()
        tall, top = self.height // strips, len(self.levels)
        text = ["<!-- Written by tools/art/maps. Levels and gates count down: the first one on the road has the highest number. -->",
                f'<object name="{self.name}">', "    <SortingGroup/>", '    <object name="Strips">']
        for i in range(strips):
            text.append(f'        <object name="{i + 1}" extends="MapStrip" position="0 {BOTTOM + tall * i + tall // 2}" sprite="{self.strips.format(i + 1)}">'
                        f'<LvlBgQuad left="{self.strips.format(i + 1)}_left" right="{self.strips.format(i + 1)}_right"/></object>')
        text += ["    </object>", '    <object name="Life">', "        <Drifting/>"]
        for i, (x, y, look, size, animation, flip) in enumerate(self.lively, 1):
            text += [f'        <object name="{i}" position="{x:.0f} {y:.0f}" scale="{-size if flip else size:.3g} {size:.3g}"><Animator animation="{animation}"/>',
                     f'            <object name="Look"><object name="Picture" scale="100 100"><SpriteRenderer sprite="{self.folder}/{look}" sortingOrder="2"/></object></object>',
                     "        </object>"]
        text += ["        " + emitter for emitter in self.particles]
        text += ["    </object>", '    <object name="Landmarks">']
        for i, (x, y) in enumerate(self.landmarks, 1):
            picture = f'sprite="{self.folder}/landmark_{i}"'
            text.append(f'        <object name="{i}" position="0 {y:.0f}"><object name="Landmark" extends="Landmark" position="{x:.0f} 0">')
            text += [f'            <object name="{part}" {picture}/>' for part in ("Finished", "Asleep", "Moment", "Dissolve", "Shine")]
            text.append("        </object></object>")
        text += ["    </object>", '    <object name="Gates">']
        for i, (x, y) in enumerate(self.gates):
            text.append(f'        <object name="Gate_{len(self.gates) - i}"><object name="Gate" extends="CityGate" position="{x:.0f} {y:.0f}" scale="0.8 0.8"/></object>')
        text += ["    </object>", '    <object name="Levels">']
        for i, (x, y) in enumerate(self.levels):
            text.append(f'        <object name="Level_{top - i:02}"><object name="Button" extends="LevelButton" position="{x:.0f} {y:.0f}"/></object>')
        text += ["    </object>", "</object>"]
        (TEMPLATES / f"{self.name}.xml").write_text("\n".join(text) + "\n")


class Outskirts(City):
    """The land beside a map, which is only visible in wide windows. It looks like the map, but has no road, and is less sharp."""
    scale = 0.4

    def __init__(self, city, side):
        super().__init__(city.name, city.height, city.look, seed=side + 2)
        self.offset = side * WIDTH
        self.strips = city.strips + ("_left" if side < 0 else "_right")
        # Objects that cross the edge of the map continue here. Nothing else may cross that edge, or the outer edge.
        self.picture = city.picture
        self.things = [(y, f'<g transform="translate({-self.offset} 0)">{content}</g>', span, x - self.offset)
                       for y, content, span, x in city.things if x * side > 440]
        self.blocked = [(left - self.offset, low, right - self.offset, high) for left, low, right, high in city.blocked
                        if right * side > 500 or left * side > 500]
        self.blocked.append((-500 - self.offset, BOTTOM, 500 - self.offset, self.top))
        self.blocked.append((500 * side - 1, BOTTOM, 500 * side + 1, self.top))

    def pave_from_water(self):
        self.blocked.append((-500, BOTTOM, 500, 372))

    def across(self, height, step=20):
        return super().across(height, step * 2)

    def enliven(self, *_):
        pass

    def float_lanterns(self, *places):
        super().float_lanterns(*((self.chance.uniform(-450, 450), y) for _, y in places))

    def build_houses(self, low, high, share=1.0):
        super().build_houses(low, high, share * 0.5)

    def draw_house(self, width, floors):
        """Returns one of three houses for each width, so that the file stays small."""
        chance, self.chance = self.chance, Random(width + self.chance.randrange(3))
        house = super().draw_house(width, floors)
        self.chance = chance
        return house

    def put(self, x, y, content, size=1.0, reach=(70, 30, 160), flip=False):
        """Adds an object. If the same object occurs often, its SVG is only written once."""
        if abs(x) + reach[0] * size < 500:
            name = self.picture.define(f"<g id=~{{id}}~>{content}</g>")
            super().put(x, y, f'<use href="#{name}"/>', size, reach, flip)

    def get_dusk(self):
        return f'{self.look["dusk"]}" opacity="{DUSK}'


def write(city, furnish, strips=4):
    """Writes the map, its template, and the land on both sides. `furnish` adds the same objects there as on the map."""
    city.write(strips)
    city.write_template(strips)
    for side in (-1, 1):
        land = Outskirts(city, side)
        furnish(land)
        land.write(strips)


def wind(start, blocks, rise=940, side=1):
    """Returns the points of a winding road. Each block has room for a landmark, and then three bends. The next block is
    mirrored."""
    bends = [(170, 0), (205, 120), (203, 255), (150, 372), (0, 418), (-140, 446), (-212, 535), (-150, 632), (0, 655), (130, 690), (208, 768), (140, 852), (0, 868), (-115, 888)]
    points = []
    for block in range(blocks):
        points += [(x * side, start + rise * block + y * rise / 940) for x, y in bends]
        side = -side
    return points + [(170 * side, start + rise * blocks)]
