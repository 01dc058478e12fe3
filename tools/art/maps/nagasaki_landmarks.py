"""Draws the six landmarks of Nagasaki."""
import pieces
from masonry import DIM, LIT, Landmark
from pen import dark, light

STONE, RED, TILE, CREAM, GREEN = "#cfc3bc", "#e2462f", "#4f6388", "#fff1d8", "#8fbc5a"


def eaves(m, x, y, w, h, colour=TILE, deep=20, edge="#ffd04a"):
    """A roof with upturned corners."""
    l, r, b, line = x - w / 2, x + w / 2, -y, dark(colour, 0.6)
    top = b - h
    m.shape(f"M{r - 6} {b + 4} Q{r - 10} {b - h * 0.5:.1f} {r - w * 0.2:.1f} {top} L{r - w * 0.2 + deep:.1f} {top - 3} Q{r + deep * 0.4:.1f} {b - h * 0.5:.1f} {r + deep + 12} {b - 10} Q{r + deep * 0.4} {b - 2} {r - 6} {b + 4} Z", dark(colour, 0.32), line)
    m.shape(f"M{l - 14} {b - 8} Q{l + w * 0.1:.1f} {b - h * 0.42:.1f} {l + w * 0.2:.1f} {top} H{r - w * 0.2:.1f} Q{r - w * 0.08:.1f} {b - h * 0.42:.1f} {r + 10} {b - 8} Q{r - 10} {b + 5} {x} {b + 5} Q{l + 10} {b + 5} {l - 14} {b - 8} Z",
            m.down(light(colour, 0.42), colour, dark(colour, 0.15)), line)
    count = max(5, int(w / 15))
    m.strokes(" ".join(f"M{l + w * (0.22 + 0.56 * i / count):.1f} {top + 4:.1f} L{l + 4 + (w - 8) * i / count:.1f} {b:.1f}" for i in range(1, count)), dark(colour, 0.3), 2, 0.7)
    m.strokes(f"M{l - 10} {b - 6} Q{l + 10} {b + 5} {x} {b + 5} Q{r - 10} {b + 5} {r + 6} {b - 6}", edge, 3)
    m.strokes(f"M{l + w * 0.2:.1f} {top} H{r - w * 0.2:.1f}", light(colour, 0.5), 5)


def hung(m, x, y, size=1.0, colour="#ff5a3c"):
    """A paper lantern on a string."""
    m.add(f'<g transform="translate({x} {-y}) scale({size})"><circle cy="12" r="32" fill="{m.glow("#ffb84d", 0.65)}"/><path d="M0 0 V-10" stroke="#5a1a14" stroke-width="2.5"/>'
          f'<ellipse cy="12" rx="10" ry="12" fill="{m.round("#fff3a8", colour, at="0.45 0.4 0.7")}" stroke="#7a1a10" stroke-width="2.6"/><path d="M-5 0 H5 M-5 24 H5" stroke="#ffd04a" stroke-width="4"/></g>')


def spectacles_bridge():
    m = Landmark(348, 360)
    m.add(f'<path d="M-166 26 C-150 -34 150 -34 166 26 C100 44 -100 44 -166 26 Z" fill="{m.down("#6fb8c8", "#2f7fa0")}"/>')
    m.strokes("M-110 20 h34 M-50 30 h46 M46 20 h44 M-26 8 h30 M96 8 h24", "#fff", 3.5, 0.6)
    line = dark(STONE, 0.6)
    m.shape("M-164 10 V-70 Q-90 -122 0 -124 Q90 -122 164 -70 V10 H134 A58 58 0 0 0 18 10 H-18 A58 58 0 0 0 -134 10 Z", m.down(light(STONE, 0.5), STONE, "#a89ab0"), line)
    for x in (-76, 76):
        m.shape(f"M{x - 58} 10 A58 58 0 0 1 {x + 58} 10 L{x + 47} 10 A47 47 0 0 0 {x - 47} 10 Z", m.across(light(STONE, 0.6), dark(STONE, 0.12)), line, 2.6)
        m.strokes(" ".join(f"M{x - 54 + i * 18} {-8 - (18, 36, 44, 44, 36, 18, 8)[i]} l0 -7" for i in range(6)), dark(STONE, 0.35), 2.4, 0.7)
        # the reflection of the arch in the water
        m.shape(f"M{x - 46} 12 A46 26 0 0 0 {x + 46} 12 Z", "#1f5f80", None)
    for i in range(9):
        m.strokes(f"M{-150 + i * 37} {-60 - (0, 14, 24, 30, 32, 30, 24, 14, 0)[i]} h18", dark(STONE, 0.25), 2.5, 0.5)
    m.strokes("M-166 -90 Q-90 -142 0 -144 Q90 -142 166 -90", line, 14)
    m.strokes("M-166 -90 Q-90 -142 0 -144 Q90 -142 166 -90", light(STONE, 0.55), 8)
    for i, y in enumerate((0, 23, 39, 46, 49, 46, 39, 23, 0)):
        x = -156 + i * 39
        m.box(x, 66 + y, 12, 34, STONE, 4)
        m.disc(x + 1, 106 + y, 6, light(STONE, 0.4), line, 2.4)
    for x, y in ((-116, 100), (-38, 122), (40, 122), (118, 100)):
        hung(m, x, y - 10, 0.9)
    m.write("nagasaki/landmark_1")


def glover_house():
    m = Landmark(376, 360)
    m.lawn(330, GREEN)
    m.shadow(270)
    m.box(-8, 8, 250, 78, CREAM, 28)
    for i in range(6):
        m.windows(-108 + i * 40, 24, 0, 1, (22, 44), LIT if i % 3 != 1 else DIM, "#4a7a58", "square")
        m.strokes(f"M{-108 + i * 40} -24 v-44 M{-119 + i * 40} -48 h22", "#4a7a58", 2)
    m.box(-8, 2, 284, 10, "#c89a78", 30, "rim")
    m.hip(-8, 90, 280, 50, TILE, 34, 12)
    for x in (-140, -96, -52, -8, 36, 80, 124):
        m.strokes(f"M{x} -16 V-86", "#3f6a4c", 8)
        m.strokes(f"M{x} -16 V-86", "#e8f6dc", 4.4)
    for i in range(6):   # lattice arches between the posts
        x = -140 + i * 44
        m.strokes(f"M{x} -66 Q{x + 22} -96 {x + 44} -66", "#3f6a4c", 6)
        m.strokes(f"M{x} -66 Q{x + 22} -96 {x + 44} -66", "#e8f6dc", 3)
    for x in (-92, 60):
        m.box(x, 128, 24, 38, "#d97a5a", 9, "rim")
    m.box(-10, 122, 62, 34, CREAM, 14)
    m.windows(-10, 126, 36, 2, (15, 24), LIT, "#4a7a58", "square")
    m.hip(-10, 156, 62, 24, TILE, 14)
    for x, colour in ((-140, "#ff6f9d"), (-112, "#ffd04a"), (102, "#ff6f9d"), (132, "#ff8a4a")):
        m.piece(pieces.crown(m, [(-9, -6, 8), (9, -6, 8), (0, -11, 9)], "#6fa84a") + "".join(f'<circle cx="{a}" cy="{b}" r="3.4" fill="{colour}"/>' for a, b in ((-11, -8), (-2, -15), (8, -9), (1, -4))), x, -10, 1.25)
    m.write("nagasaki/landmark_2")


def lantern_dragon():
    m = Landmark(340, 380)
    m.lawn(320, "#d9a88c")
    m.shadow(280)
    line, gold = "#6b1a14", "#ffd04a"
    body = "M-140 -52 C-150 -130 -84 -140 -62 -86 C-44 -32 22 -32 44 -84 C60 -124 98 -134 98 -176 C98 -212 70 -228 44 -232"
    for x, y in ((-112, 108), (-50, 64), (14, 76), (70, 128)):   # the poles that carry the dragon
        m.strokes(f"M{x} 0 V{-y}", "#5a2c24", 8)
        m.strokes(f"M{x} 0 V{-y}", "#d98a4e", 4)
    m.glow_at(0, 120, 150, 0.5)
    m.strokes(body, line, 58)
    m.strokes(body, "#d92f2a", 51)
    m.strokes(body, "#ff7a3c", 36)
    m.strokes(body, "#ffb84a", 19)
    m.add(f'<path d="{body}" fill="none" stroke="{line}" stroke-width="50" stroke-dasharray="3.5 15" opacity="0.5"/>',
          f'<path d="{body}" fill="none" stroke="#fff3b0" stroke-width="5" stroke-dasharray="5 13.5" stroke-linecap="round" opacity="0.9" transform="translate(-5 -9)"/>')
    m.shape("M-140 -46 C-164 -40 -164 -14 -144 -4 C-146 -16 -140 -22 -132 -24 C-128 -18 -122 -14 -114 -14 C-120 -24 -118 -38 -114 -52 Z", m.down(gold, "#ff8a2e"), line)
    # the head, which looks at the pearl on the left
    m.shape("M60 -296 L84 -330 L82 -290 Z M36 -300 L46 -336 L58 -296 Z", m.down("#fff3b0", gold), line, 3)
    m.shape("M82 -290 C112 -290 122 -262 108 -236 C120 -230 120 -214 108 -206 C96 -196 80 -200 74 -206 Z", m.across("#5fc07a", "#2f8a5a"), "#1a4a34")
    m.shape("M96 -256 C94 -296 56 -306 28 -292 C14 -286 -16 -282 -28 -266 C-38 -250 -26 -238 -8 -240 L22 -238 L-4 -226 C-10 -216 2 -208 18 -208 C52 -200 92 -208 96 -256 Z", m.round("#ff9a6a", "#e8402f", "#b8202a", at="0.4 0.3 0.8"), line)
    m.shape("M-20 -240 L-14 -228 L-8 -240 Z M4 -239 L9 -228 L15 -239 Z", "#fffaf0", line, 2)
    m.disc(40, 268, 13, "#fffaf0", line, 3)
    m.disc(36, 268, 6.5, "#2b1204", "#2b1204", 1)
    m.disc(34, 271, 2, "#fff", "#fff", 0)
    m.strokes("M24 -286 Q40 -296 56 -286", gold, 6)
    m.disc(-22, 262, 4, "#8a1a20", line, 1.5)
    m.strokes("M-26 -252 Q-56 -256 -62 -232 M-18 -246 Q-40 -236 -42 -214", gold, 4.5)
    m.disc(-104, 236, 22, m.round("#fffde0", "#ffe27a", "#ffab2e"), "#a85c08", 3.5)
    m.glow_at(-104, 236, 66, 0.9)
    m.strokes("M-112 -246 Q-106 -252 -98 -250", "#fff", 5)
    m.write("nagasaki/landmark_3")


def oura_church():
    m = Landmark(326, 394)
    wall = "#f3ead8"
    m.lawn(290, GREEN)
    m.shadow(200)
    for i in range(4):
        m.strokes(f"M{-84 + i * 6} {6 - i * 6} H{92 - i * 6}", light(STONE, 0.6) if i % 2 else dark(STONE, 0.2), 6)
    m.box(0, 18, 176, 92, wall, 24, "rim")
    for x in (-64, 64):
        m.arch(x, 18, 30, 58, wall, m.down("#5f8ae0", "#ffb85c"), "pointed", 5)
        m.box(x + (24 if x > 0 else -24), 18, 11, 92, light(wall, 0.4), 4)
        m.cone(x + (26 if x > 0 else -22), 118, 17, 26, TILE)
    m.box(0, 18, 86, 150, wall, 14)
    m.arch(0, 18, 40, 74, wall, m.down("#3f5a9a", "#ffb85c"), "pointed", 7)
    m.disc(0, 126, 21, "#3f5a9a", dark(wall, 0.5), 4)
    for i in range(8):
        m.add(f'<circle cy="-13" r="4.3" transform="translate(0 -126) rotate({i * 45})" fill="{["#ff8a6b", "#ffe27a", "#8fe0ff", "#b8f08a"][i % 4]}"/>')
    m.disc(0, 126, 5, "#fff3c0", dark(wall, 0.4), 1.5)
    m.gable(0, 168, 92, 36, TILE)
    m.shape("M-34 -171 L0 -198 L34 -171 Z", wall, dark(wall, 0.5), 2.4)
    m.box(0, 196, 42, 48, wall, 11, "rim")
    m.windows(0, 200, 22, 2, (11, 34), LIT, None, "pointed")
    m.cone(3, 252, 50, 78, TILE)
    m.strokes("M-2 -316 L-10 -262", "#fff", 4, 0.5)
    m.strokes("M3 -328 V-348 M-5 -341 H11", "#7a4208", 7)
    m.strokes("M3 -328 V-348 M-5 -341 H11", "#ffd04a", 3.5)
    m.piece(pieces.tree(m, "palm", "#6fa84a"), -122, -2, 1.5)
    m.piece(pieces.tree(m, "palm", "#6fa84a"), 118, -4, 1.3)
    m.write("nagasaki/landmark_4")


def torii():
    m = Landmark(330, 370)
    m.lawn(310, GREEN)
    line = "#6b1a14"
    for i in range(6):   # steps that lead through the gate
        m.shape(f"M{-58 + i * 6} {10 - i * 12} H{58 - i * 6} V{-2 - i * 12} H{-58 + i * 6} Z", m.down(light(STONE, 0.5), STONE), dark(STONE, 0.5), 2.2)
    m.glow_at(0, 130, 120, 0.35)
    for x in (-88, 88):
        m.shape(f"M{x - 15} 6 L{x - 11} -206 H{x + 11} L{x + 15} 6 Z", m.across("#ff8a66", RED, "#a8242a"), line)
        m.box(x, -8, 44, 20, "#4a4258", 8, "rim")
    m.shape("M-112 -152 H112 V-174 H-112 Z", m.down("#ff8a66", RED, "#b8282c"), line)
    m.shape("M-14 -174 H14 V-210 H-14 Z", m.down("#3a3f6a", "#22264a"), "#ffd04a", 4)
    m.strokes("M0 -182 v18 M-6 -190 h12 M-5 -197 h10", "#ffd04a", 3.4)
    m.shape("M-150 -232 Q0 -206 150 -232 L144 -204 Q0 -184 -144 -204 Z", m.down("#ff8a66", RED, "#b8282c"), line)
    m.shape("M-162 -254 Q0 -222 162 -254 L154 -230 Q0 -204 -154 -230 Z", m.down("#66718f", "#3a3f5c"), "#1c2038")
    m.strokes("M-148 -244 Q0 -216 120 -240", "#fff", 4, 0.5)
    m.strokes("M-92 -138 Q0 -108 92 -138", "#a8823c", 11)
    m.strokes("M-92 -138 Q0 -108 92 -138", "#f2d08a", 6)
    for x, y in ((-48, 126), (0, 118), (48, 126)):
        m.shape(f"M{x} {-y} l8 9 l-8 3 l8 10 l-8 4", "none", "#fffaf0", 5)
    for x in (-130, 130):   # stone lanterns
        m.box(x, -2, 34, 12, STONE, 8, "rim")
        m.box(x, 12, 13, 36, STONE, 5)
        m.box(x, 48, 30, 24, STONE, 9, "rim")
        m.windows(x, 51, 0, 1, (14, 15), LIT, None, "square")
        m.glow_at(x, 60, 34, 0.8)
        m.cone(x + 3, 78, 50, 24, STONE)
    m.write("nagasaki/landmark_5")


def pagoda():
    m = Landmark(460, 420, size=0.97)
    m.add(f'<path d="M-222 22 C-208 -30 -166 -46 -120 -50 H130 C180 -46 208 -26 222 22 Q0 44 -222 22 Z" fill="{m.down("#a5cf6a", "#6f9f4a")}" stroke="#35562c" stroke-width="3.2"/>')
    for x, size in ((-176, 1.5), (182, 1.4)):
        m.piece(pieces.cherry(m), x, 10, size)
    m.box(0, 34, 276, 16, STONE, 26, "rim")
    for x in (-104, 102):   # halls on both sides
        m.box(x, 56, 104, 50, CREAM, 18)
        m.windows(x, 62, 70, 4, (14, 34), LIT, RED, "square")
        m.strokes(f"M{x - 50} -108 h100 M{x - 50} -58 h100", RED, 6)
        eaves(m, x, 108, 128, 34, TILE, 18)
    width, y = 104, 52
    for floor in range(5):
        tall = 32 if floor else 44
        m.box(0, y, width, tall, CREAM, 16)
        m.strokes(f"M{-width / 2 + 2} {-y - 3} H{width / 2 - 2} M{-width / 2 + 2} {-y - tall + 3} H{width / 2 - 2}", RED, 5)
        m.strokes(" ".join(f"M{x:.0f} {-y} V{-y - tall}" for x in (-width / 2 + 4, -width / 6, width / 6, width / 2 - 4)), RED, 5, cap="butt")
        m.windows(0, y + 7, width * 0.66, 3, (12, tall - 15), LIT, "#a8322a", "square")
        eaves(m, 0, y + tall, width + 38, 20, TILE, 15)
        for x in (-width / 2 - 18, width / 2 + 22):
            hung(m, x, y + tall - 6, 0.55)
        y += tall + 17
        width -= 12
    m.strokes(f"M2 {-y} V{-y - 46}", "#7a4208", 8)
    m.strokes(f"M2 {-y} V{-y - 46}", "#ffd04a", 4)
    m.strokes(f"M-7 {-y - 12} h18 M-6 {-y - 20} h16 M-5 {-y - 28} h14", "#7a4208", 6)
    m.strokes(f"M-7 {-y - 12} h18 M-6 {-y - 20} h16 M-5 {-y - 28} h14", "#ffd04a", 3)
    m.disc(2, y + 48, 5, "#ffd04a", "#7a4208", 2.2)
    m.shape("M-26 -34 H26 L50 26 Q0 36 -50 26 Z", m.down(light(STONE, 0.5), STONE), dark(STONE, 0.5), 3)
    m.strokes("M-30 -22 H30 M-34 -10 H34 M-39 3 H39 M-44 15 H44", dark(STONE, 0.35), 2.5)
    m.glow_at(0, 90, 110, 0.35)
    m.write("nagasaki/landmark_6")


def draw():
    spectacles_bridge()
    glover_house()
    lantern_dragon()
    oura_church()
    torii()
    pagoda()


if __name__ == "__main__":
    draw()
