"""Draws the six landmarks of Istanbul."""
import pieces
from masonry import DIM, LIT, Landmark
from pen import dark, light

STONE, LEAD, SAND, GOLD, ROSE = "#f2dcc0", "#8fa6c8", "#e8bb8a", "#ffd04a", "#e8a088"


def crescent(m, x, y, size=1.0):
    """A crescent for the top of domes and minarets."""
    m.strokes(f"M{x} {-y} V{-y - 14 * size:.1f}", "#7a4208", 4 * size)
    m.add(f'<path d="M6 -5 A8 8 0 1 0 6 7 A6.5 6.5 0 1 1 6 -5 Z" transform="translate({x - 1} {-y - 20 * size:.1f}) rotate(-90) scale({size})" fill="{GOLD}" stroke="#7a4208" stroke-width="2"/>')


def minaret(m, x, y, height, wide=17, balconies=2, colour=STONE):
    m.box(x, y, wide + 6, 34, colour, 7)
    m.box(x, y + 34, wide, height - 34, colour, 5)
    for i in range(balconies):
        at = y + height - 12 - i * height * 0.27
        m.box(x, at, wide + 12, 9, light(colour, 0.3), 7, "rim")
        m.strokes(f"M{x - wide / 2 - 5} {-at - 3} h{wide + 10}", dark(colour, 0.3), 2.4, 0.8)
    m.cone(x + 1.5, y + height, wide + 6, wide * 2.7, LEAD)
    crescent(m, x + 1.5, y + height + wide * 2.6, 0.75)


def maiden_tower():
    m = Landmark()
    m.add(f'<ellipse cx="4" cy="4" rx="150" ry="28" fill="#0b1430" opacity="0.35" filter="{m.blur(4)}"/>', '<ellipse cx="0" cy="3" rx="144" ry="24" fill="#fff" opacity="0.5"/>',
          f'<path d="M-136 4 C-130 -24 -90 -34 -40 -34 H60 C100 -32 128 -18 136 4 C80 26 -80 26 -136 4 Z" fill="{m.down("#c9ab98", "#8a7088")}" stroke="#4a344e" stroke-width="3"/>')
    m.box(-44, 10, 118, 62, STONE, 24, "rim")
    m.windows(-44, 24, 82, 4, (13, 26), LIT)
    m.hip(-44, 78, 118, 24, "#d2603f", 24)
    m.box(50, 10, 82, 150, STONE, 26, "rim")
    m.joints(50, 14, 80, 130, STONE, 17)
    m.windows(50, 104, 46, 3, (12, 28), LIT)
    m.windows(50, 50, 38, 2, (12, 24), DIM)
    m.windows(50, 12, 0, 1, (17, 30), LIT)
    m.box(52, 166, 100, 9, dark(STONE, 0.1), 22, "rim")
    m.strokes("M2 -184 V-196 H104 V-184 M18 -184 V-196 M34 -184 V-196 M52 -184 V-196 M70 -184 V-196 M88 -184 V-196", dark(STONE, 0.5), 3)
    m.box(52, 182, 56, 42, STONE, 16, "rim")
    m.windows(52, 186, 36, 3, (10, 27), LIT)
    m.dome(58, 230, 70, 44, LEAD, 4, None)
    m.box(58, 274, 14, 14, STONE, 4)
    m.cone(60, 288, 20, 18, LEAD)
    m.flag(60, 296, "#e0303a", 0.9)
    m.strokes("M-132 14 H-90 M-70 22 H-6 M26 20 H92 M-36 29 H50", "#fff", 4, 0.6)
    m.glow_at(52, 200, 60, 0.4)
    m.write("istanbul/landmark_1")


def galata_tower():
    m = Landmark(size=0.94)
    m.lawn(250, "#dcae92")
    m.shadow(140)
    for x, w, h, colour in ((-84, 66, 84, "#e88a6a"), (86, 58, 70, "#f2c27a")):
        m.box(x, 0, w, h, colour, 16)
        m.windows(x, 46, w * 0.6, 3, (10, 20), LIT)
        m.windows(x, 10, w * 0.6, 3, (10, 22), DIM)
        m.hip(x, h, w, 20, "#b8503c", 16)
    l, r, line = -50, 50, dark(SAND, 0.6)
    m.shape(f"M{l - 4} 0 Q0 16 {r + 4} 0 L{r} -196 H{l} Z", m.across(light(SAND, 0.55), SAND, dark(SAND, 0.16), dark(SAND, 0.42)), line)
    for i in range(11):
        m.strokes(f"M{-36 + (i % 2) * 18} {-14 - i * 16} h14 M{6 + (i % 2) * 12} {-12 - i * 16} h12", dark(SAND, 0.25), 2.4, 0.55)
    m.windows(-4, 6, 0, 1, (22, 36), LIT)
    m.windows(-4, 66, 44, 2, (9, 20), DIM)
    m.windows(-4, 116, 44, 2, (9, 20), LIT)
    m.shape("M-60 -196 Q0 -184 60 -196 V-210 Q0 -198 -60 -210 Z", m.across(light(SAND, 0.7), dark(SAND, 0.3)), line)
    m.shape("M-50 -204 Q0 -192 50 -204 V-250 Q0 -240 -50 -250 Z", m.across(light(SAND, 0.5), SAND, dark(SAND, 0.38)), line)
    m.windows(-2, 209, 74, 5, (11, 28), LIT)
    m.shape("M-58 -248 Q0 -234 58 -248 V-256 Q0 -244 -58 -256 Z", m.across(light(SAND, 0.7), dark(SAND, 0.3)), line, 2.6)
    m.shape("M-52 -252 Q0 -240 52 -252 L4 -326 Z", m.across(light(LEAD, 0.5), LEAD, dark(LEAD, 0.4)), dark(LEAD, 0.6))
    crescent(m, 4, 320, 0.8)
    m.glow_at(0, 226, 66, 0.4)
    m.write("istanbul/landmark_2")


def bazaar():
    m = Landmark(340, 360)
    m.lawn(330, "#dcae92")
    m.shadow(290)
    m.box(-10, 4, 290, 92, ROSE, 26, "rim")
    m.strokes(" ".join(f"M-152 {-18 - i * 18} H132" for i in range(4)), light(ROSE, 0.5), 6, 0.55)
    for i, x in enumerate((-126, -82, 62, 106)):
        m.arch(x, 4, 34, 62, STONE, m.down("#6b2f4a", "#ffb85c"), rim=6)
    for x in (-126, -76, 56, 106):
        m.box(x, 102, 34, 12, STONE, 8)
        m.dome(x + 3, 116, 42, 26, LEAD, 3)
    m.box(-10, 4, 98, 138, STONE, 14, "rim")
    m.arch(-10, 4, 62, 100, STONE, m.down("#4a2448", "#ff9f4a", "#ffe08e"), "pointed", 9)
    m.windows(-10, 112, 60, 5, (7, 20), "#3fb4cf")
    m.box(-10, 150, 78, 20, STONE, 10)
    m.dome(-6, 174, 90, 58, LEAD, 5, None)
    crescent(m, -6, 230, 1.0)
    goods = ["#ffb02e", "#e0404a", "#8fc83f", "#b083f7", "#ff7a3c"]   # spices in front of the bazaar
    for i in range(5):
        x = -118 + i * 21 if i < 2 else 40 + (i - 2) * 22
        m.shape(f"M{x - 11} 6 L{x - 9} -8 H{x + 9} L{x + 11} 6 Z", "#b8743c", "#5a2c14", 2.2)
        m.shape(f"M{x - 10} -8 Q{x} -30 {x + 10} -8 Z", m.across(light(goods[i], 0.4), goods[i]), dark(goods[i], 0.5), 2.2)
    for x in (-34, 14):
        m.strokes(f"M{x} -104 V-84", "#7a4208", 2.5)
        m.disc(x, 78, 6.5, "#ffe08e", "#a84a10", 2)
        m.glow_at(x, 78, 24, 0.8)
    m.write("istanbul/landmark_3")


def palace_gate():
    m = Landmark(330, 380)
    m.lawn(300, "#9ab858")
    m.shadow(240)
    m.box(-6, 4, 270, 86, SAND, 26, "merlons", 13)
    m.joints(-100, 8, 60, 70, SAND, 16)
    m.joints(90, 8, 60, 70, SAND, 16)
    m.box(-6, 4, 92, 118, STONE, 0, "merlons", 12)
    m.shape("M-48 -100 H36 V-116 H-48 Z", "#1f6a5a", dark(STONE, 0.5), 2.6)
    m.strokes("M-38 -108 q7 -8 14 0 t14 0 t14 0 t14 0", GOLD, 3.5)
    m.arch(-6, 4, 50, 82, STONE, m.down("#4a2448", "#ffb85c"), rim=8)
    for x in (-78, 66):
        m.box(x, 4, 54, 172, STONE, 20, "merlons", 11)
        m.joints(x, 8, 50, 150, STONE, 17)
        m.windows(x, 128, 0, 1, (12, 28), LIT)
        m.windows(x, 66, 0, 1, (10, 22), DIM)
        m.cone(x + 5, 184, 52, 82, LEAD)
        m.strokes(f"M{x + 2} -240 L{x - 8} -192", "#fff", 4, 0.5)
        crescent(m, x + 5, 262, 0.8)
    for x, kind in ((-140, "cypress"), (136, "cypress")):
        m.piece(pieces.tree(m, kind, "#5f9650"), x, -4, 1.45)
    m.write("istanbul/landmark_4")


def hagia_sophia():
    m = Landmark(340, 390, size=0.94)
    wall = "#e39a80"
    m.lawn(340, "#9ab858")
    for x in (-146, 140):
        minaret(m, x, 6, 226, 17, 1)
    m.box(0, 6, 246, 78, wall, 22, "rim")
    m.windows(0, 16, 200, 7, (14, 34), LIT)
    m.windows(0, 60, 200, 9, (9, 15), DIM)
    for x in (-88, 88):
        m.dome(x, 90, 82, 40, LEAD, 3, None)
    m.box(0, 86, 146, 66, wall, 14, "rim")
    m.shape("M-56 -96 Q-56 -146 0 -148 Q56 -146 56 -96 Z", light(wall, 0.45), dark(wall, 0.5), 2.8)
    m.windows(0, 100, 78, 5, (11, 24), LIT)
    m.windows(0, 128, 40, 3, (9, 14), LIT)
    for x in (-82, 84):
        m.box(x, 86, 24, 76, dark(wall, 0.06), 8, "rim")
    m.box(0, 158, 128, 24, wall, 8, "rim")
    m.windows(0, 161, 108, 9, (8, 18), LIT)
    m.dome(2, 186, 144, 72, LEAD, 7, None)
    crescent(m, 2, 256, 1.2)
    for x in (-46, 46):
        m.piece(pieces.tree(m, "round", "#7fa84a"), x, -4, 1.0)
    m.glow_at(0, 40, 90, 0.35)
    m.write("istanbul/landmark_5")


def blue_mosque():
    m = Landmark(460, 420)
    stone, lead = "#f4e4d4", "#6f9ad0"
    m.add(f'<path d="M-222 22 C-206 -24 -160 -34 -120 -36 H130 C180 -34 208 -20 222 22 Q0 44 -222 22 Z" fill="{m.down("#b5c060", "#86a04c")}" stroke="#4a5a34" stroke-width="3.2"/>')
    for x, tall, size in ((-120, 262, 14), (120, 262, 14)):
        minaret(m, x, 60, tall, size, 3, stone)
    for x, tall in ((-192, 236), (188, 236)):
        minaret(m, x, 22, tall, 15, 2, stone)
    for x in (-92, 92):
        m.box(x, 24, 96, 92, stone, 14, "rim")
        m.windows(x, 66, 66, 4, (11, 26), LIT)
        m.windows(x, 30, 66, 4, (11, 24), DIM)
        m.dome(x, 122, 74, 40, lead, 3, None)
        crescent(m, x, 160, 0.6)
    m.box(0, 30, 176, 136, stone, 0, "rim")
    m.windows(0, 142, 136, 8, (9, 18), LIT)
    for x in (-62, 62):
        m.dome(x, 172, 62, 34, lead, 3, None)
    m.box(0, 168, 116, 34, stone, 0, "rim")
    m.windows(0, 174, 92, 8, (8, 20), LIT)
    m.dome(0, 208, 134, 80, lead, 6, None)
    crescent(m, 0, 286, 1.5)
    m.dome(0, 122, 96, 46, lead, 4, None)
    m.box(0, 24, 210, 50, light(stone, 0.3), 18, "rim")
    for i in range(5):
        m.arch(-80 + i * 40, 24, 28, 42, stone, m.down("#35509a", "#ffb85c"), "pointed", 5)
    m.box(0, 24, 48, 82, stone, 8, "rim")
    m.arch(0, 24, 32, 60, stone, m.down("#35509a", "#ffc46a"), "pointed", 7)
    m.shape("M-34 -24 H34 L58 26 Q0 36 -58 26 Z", m.down("#f7e2cc", "#f0d0b0"), "#a9865e", 3)
    for x in (-150, 152):
        m.piece(pieces.tree(m, "cypress", "#5f9650"), x, -4, 1.3)
    m.glow_at(0, 60, 90, 0.4)
    m.write("istanbul/landmark_6")


def draw():
    maiden_tower()
    galata_tower()
    bazaar()
    palace_gate()
    hagia_sophia()
    blue_mosque()


if __name__ == "__main__":
    draw()
