"""Draws the six landmarks of Lisbon, from the river to the castle."""
import pieces
from masonry import DIM, LIT, Landmark
from pen import dark, light

STONE, LEAF = "#f3dfbe", "#7da23f"


def belem_tower():
    m = Landmark()
    m.add(f'<ellipse cx="6" cy="4" rx="146" ry="26" fill="#0b1430" opacity="0.35" filter="{m.blur(4)}"/>',
          '<ellipse cx="0" cy="2" rx="140" ry="22" fill="#fff" opacity="0.5"/><ellipse cx="0" cy="0" rx="130" ry="19" fill="#b98a62"/>')
    m.box(-22, 2, 196, 62, STONE, 40, "merlons", 11)   # the bastion
    m.windows(-22, 22, 150, 5, (13, 17), DIM, "#8a6a4a")
    for x in (-118, 74):
        m.box(x, 40, 22, 40, STONE, 6)
        m.dome(x + 2, 80, 30, 18, STONE, 3)
    m.box(34, 60, 84, 160, STONE, 26, "merlons", 10)   # the tower
    m.joints(34, 70, 84, 150, STONE)
    m.box(34, 128, 66, 26, light(STONE, 0.4), 4, "rim")
    m.windows(34, 130, 48, 4, (9, 19))
    m.windows(34, 176, 40, 2, (12, 24))
    m.windows(34, 84, 34, 2, (11, 22))
    m.box(36, 226, 56, 42, STONE, 18, "merlons", 9)
    m.windows(36, 238, 26, 2, (9, 17))
    for x in (-8, 78):
        m.box(x, 206, 19, 26, STONE, 5)
        m.dome(x + 2, 232, 26, 17, STONE, 3)
    m.flag(44, 280, "#e03a34", 1.1)
    m.strokes("M-132 12 H-88 M-70 20 H-10 M20 18 H92 M-40 27 H46", "#fff", 4, 0.6)
    m.write("lisbon/landmark_1")


def augusta_arch():
    m = Landmark()
    m.shadow(250)
    for x in (-88, 76):
        m.box(x, 0, 66, 150, STONE, 20)
        for i in (-21, 21):
            m.box(x + i, 8, 13, 120, light(STONE, 0.45), 4, "rim")
        m.windows(x, 66, 0, 1, (15, 30), DIM, "#8a6a4a")
        m.box(x, 0, 74, 16, STONE, 22)
    m.box(-6, 120, 98, 34, STONE, 0)
    m.arch(-6, 0, 96, 138, STONE, m.down("#ffd9a0", "#f2b184", "#e9c79a"))
    m.shape("M-50 0 L-24 -62 H12 L38 0 Z", "#f7e2bc")
    m.shape("M-12 -124 L-6 -146 H4 L8 -124 Z", light(STONE, 0.5), dark(STONE, 0.55), 2.6)
    m.box(-6, 150, 244, 22, STONE, 24, "rim")
    m.box(-6, 180, 150, 42, STONE, 20, "rim")
    m.strokes("M-62 -201 H50", dark(STONE, 0.4), 3, 0.6)
    for x in (-96, 86):   # vases on both sides
        m.dome(x, 182, 26, 24, STONE, 0, "#ffd04a")
    m.disc(-6, 202, 15, "#fffaf0", "#8a5a2b", 4)
    m.strokes("M-6 -202 V-211 M-6 -202 L1 -199", "#4a2a1a", 3)
    # the statue on the arch: two sitting figures, and a winged one between them
    for x, turn in ((-42, 1), (30, -1)):
        m.shape(f"M{x - 17} -230 Q{x - 14} -256 {x + 4 * turn} -262 Q{x + 18} -254 {x + 17} -230 Z", m.across(light(STONE, 0.6), STONE), dark(STONE, 0.55), 2.6)
        m.disc(x + 3 * turn, 266, 7.5, light(STONE, 0.5), dark(STONE, 0.55), 2.6)
    m.box(-6, 230, 30, 14, STONE, 8)
    m.shape("M-22 -244 Q-16 -288 -6 -296 Q6 -288 12 -244 Z", m.across("#fffaf0", STONE, dark(STONE, 0.2)), dark(STONE, 0.55))
    m.shape("M-14 -276 Q-40 -290 -42 -306 Q-24 -300 -8 -284 Z M4 -276 Q28 -290 30 -306 Q14 -300 -2 -284 Z", "#fffaf0", dark(STONE, 0.55), 2.6)
    m.disc(-5, 304, 9, "#fff4dc", dark(STONE, 0.55), 2.8)
    m.glow_at(-6, 40, 80, 0.5)
    m.write("lisbon/landmark_2")


def tram():
    m = Landmark()
    yellow, line = "#ffc62e", "#5c2f0c"
    m.lawn(300, "#c9a27c")
    m.strokes("M-142 0 L150 -6 M-136 16 L146 12", "#6b5a6a", 6)
    m.strokes("M-142 -2 L150 -8 M-136 14 L146 10", "#e9dfe6", 2.4)
    m.strokes("M-150 -262 L150 -276", "#4a3a54", 3)
    m.box(118, 2, 9, 268, "#4a5a6a", 3)
    m.shadow(220, 14, 0.1)
    for x in (-66, 44):
        m.disc(x, 13, 15, "#4a3a48", "#241826", 4)
        m.disc(x, 13, 6, "#b8a8b4", "#241826", 2)
    # the pole that connects the tram to the overhead line
    m.strokes("M-8 -186 L-34 -268 M6 -186 L-34 -268 M-48 -267 H-20", "#4a3a54", 4.5)
    m.box(-16, 18, 186, 148, yellow, 40, "flat", rise=12)
    m.shape("M-108 -84 H77 V-22 Q77 -18 73 -18 H-104 Q-109 -18 -109 -22 Z", m.down("#ffd75a", "#f09a12"), line)
    m.shape("M-108 -84 H77 V-74 H-108 Z", "#fffaf0", line, 2)
    m.shape("M77 -84 L117 -96 V-86 L77 -74 Z", "#e3cfc0", line, 2)
    for i in range(4):
        x = -94 + i * 42
        m.shape(f"M{x} -92 V-146 Q{x} -150 {x + 4} -150 H{x + 31} Q{x + 35} -150 {x + 35} -146 V-92 Z", m.down("#fff3c0", "#ffd478"), line, 3)
        m.strokes(f"M{x + 5} -133 H{x + 30}", "#fffdf0", 3, 0.8)
    m.shape("M85 -100 V-148 L109 -155 V-107 Z", m.down("#ffe9a8", "#e0a458"), line, 3)
    m.disc(97, 56, 8, "#fff8d0", line, 3)
    m.glow_at(97, 56, 42, 0.8)
    m.shape("M-116 -164 Q-110 -188 -86 -190 H62 Q78 -188 84 -166 L122 -178 Q108 -200 86 -201 H-70 Q-100 -200 -116 -164 Z", "#c9a890", line)
    m.shape("M-116 -164 Q-108 -192 -84 -192 H58 Q78 -190 84 -164 Z", m.down("#fffaf0", "#ecd3b0"), line)
    m.shape("M-40 -172 H8 V-194 H-40 Z", "#2b3350", line, 3)
    m.add('<text x="-16" y="-176" font-family="Quicksand" font-weight="700" font-size="18" text-anchor="middle" fill="#ffe27a">28</text>')
    m.disc(-16, 52, 13, "#fff8e8", "#c03a2a", 4)
    m.strokes("M-98 -30 H-44 M12 -30 H66", "#fff0b0", 4, 0.6)
    m.piece(pieces.tree(m, "bush", LEAF), -124, -18, 1.3)
    m.write("lisbon/landmark_3")


def santa_justa():
    m = Landmark()
    iron = "#a9b3c4"
    m.shadow(130)
    m.box(-70, 0, 100, 92, "#f4b9a4", 16)   # the neighbouring house
    m.windows(-74, 50, 62, 3, (13, 22))
    m.windows(-74, 10, 62, 3, (13, 24), DIM)
    m.hip(-70, 92, 100, 24, "#e0683e", 16)
    m.box(26, 0, 86, 246, iron, 26)
    for i in range(4):
        y = 8 + i * 60
        m.windows(26, y, 50, 3, (17, 46), m.down("#ffe9a8", "#f2b45c") if i % 2 == 0 else "#6a7190", dark(iron, 0.5), "pointed")
        m.strokes(f"M-14 {-y - 52} H66", light(iron, 0.7), 4.5)
        m.strokes(f"M70 {-y - 20} L92 {-y - 40} M70 {-y - 44} L92 {-y - 28}", dark(iron, 0.55), 2.6)
    m.box(12, 246, 140, 14, iron, 30, "rim")
    m.strokes("M-54 -268 V-286 H82 V-268 M-36 -268 V-286 M-18 -268 V-286 M0 -268 V-286 M18 -268 V-286 M36 -268 V-286 M54 -268 V-286", dark(iron, 0.5), 3)
    m.box(26, 266, 74, 44, iron, 22, "rim")
    m.windows(26, 270, 44, 3, (15, 32), LIT, dark(iron, 0.5), "pointed")
    m.flag(36, 312, "#2f9a4a", 0.6)
    m.glow_at(26, 286, 60, 0.45)
    m.piece(pieces.lamp(m), -134, 0, 1.3)
    m.piece(pieces.tree(m, "bush", LEAF), 116, -4, 1.3)
    m.write("lisbon/landmark_4")


def cathedral():
    m = Landmark()
    stone = "#ecc79c"
    m.lawn(300)
    m.shadow(230)
    m.box(10, 0, 190, 108, stone, 34)
    m.hip(10, 108, 190, 36, "#e0683e", 34)
    m.box(-4, 0, 82, 156, stone, 0, "merlons", 10)
    m.disc(-4, 116, 24, "#7a4a8a", dark(stone, 0.55), 4)
    for i, (x, y) in enumerate([(0, 0), (12, 0), (-12, 0), (0, 12), (0, -12), (8.5, 8.5), (-8.5, 8.5), (8.5, -8.5), (-8.5, -8.5)]):
        m.disc(-4 + x, 116 + y, 4.6, ["#ffe9a0", "#ff8a6b", "#6fd3ff", "#a4e34f"][i % 4], dark(stone, 0.55), 1.6)
    m.arch(-4, 0, 42, 74, stone, m.down("#6b3a2a", "#ffc46a"))
    for x in (-82, 74):
        m.box(x, 0, 74, 206, stone, 22, "merlons", 12)
        m.joints(x, 6, 74, 190, stone, 16)
        m.windows(x, 150, 26, 2, (15, 34), LIT)
        m.windows(x, 92, 0, 1, (13, 30), DIM)
        m.strokes(f"M{x - 36} -138 H{x + 36}", dark(stone, 0.35), 4, 0.7)
        m.windows(x, 36, 0, 1, (11, 26), DIM)
    m.flag(-82, 216, "#e03a34", 0.9)
    for x, kind in ((-138, "cypress"), (126, "round")):
        m.piece(pieces.tree(m, kind, LEAF), x, -6, 1.25)
    m.write("lisbon/landmark_5")


def castle():
    m = Landmark(460, 420)
    stone = "#e9bf92"
    m.add(f'<path d="M-222 22 C-210 -40 -170 -66 -120 -74 H130 C180 -66 210 -36 222 22 Q0 44 -222 22 Z" fill="{m.down("#a9bb58", "#8fa648", "#6f8a40")}" stroke="#4a5a34" stroke-width="3.2"/>')
    m.strokes("M-190 -10 l-6 -10 m6 10 l6 -10 M-150 14 l-6 -10 m6 10 l6 -10 M150 12 l-6 -10 m6 10 l6 -10 M188 -8 l-6 -10 m6 10 l6 -10", "#6a8038", 3, 0.8)
    for x in (-172, 182):
        m.piece(pieces.tree(m, "pine", LEAF), x, 30, 1.5)
    m.box(10, 96, 210, 112, stone, 30, "merlons", 13)         # the rear walls
    m.box(-96, 90, 56, 176, stone, 20, "merlons", 12)
    m.box(116, 90, 54, 158, stone, 20, "merlons", 12)
    m.box(10, 150, 66, 168, stone, 24, "merlons", 13)
    for x, y in ((-96, 218), (116, 200), (10, 268)):
        m.windows(x, y, 0, 1, (13, 28), LIT)
        m.joints(x, y - 110, 52, 170, stone, 18)
    m.box(0, 44, 300, 92, stone, 34, "merlons", 15)           # the front walls
    m.joints(0, 48, 280, 80, stone, 16)
    for x in (-146, 150):
        m.box(x, 30, 62, 142, stone, 20, "merlons", 13)
        m.windows(x, 112, 0, 1, (12, 27), LIT)
        m.joints(x, 34, 58, 120, stone, 18)
    m.arch(0, 40, 58, 78, stone, m.down("#5a3340", "#ffb85c"), rim=9)
    m.strokes("M-16 -42 V-104 M0 -42 V-112 M16 -42 V-104 M-26 -62 H26 M-26 -84 H26", "#4a2a28", 3, 0.8)
    m.shape("M-30 -42 H30 L52 24 Q0 34 -52 24 Z", m.down("#f7e2bc", "#f3dcb6"), "#a9865e", 3)
    m.flag(-96, 276, "#e03a34", 1.1)
    m.flag(116, 256, "#2f9a4a", 1.1)
    m.flag(12, 328, "#ffc62e", 1.2)
    m.glow_at(0, 70, 80, 0.5)
    m.write("lisbon/landmark_6")


def draw():
    belem_tower()
    augusta_arch()
    tram()
    santa_justa()
    cathedral()
    castle()


if __name__ == "__main__":
    draw()
