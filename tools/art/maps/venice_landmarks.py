"""Draws the six landmarks of Venice."""
import pieces
from masonry import DIM, LIT, Landmark
from pen import dark, light

STONE, BRICK, LEAD, ROSE = "#f6e6d0", "#d9785a", "#9fb8cc", "#f0b8a0"


def water_foot(m, width):
    m.add(f'<ellipse cx="4" cy="4" rx="{width / 2 + 14}" ry="26" fill="#0b3040" opacity="0.35" filter="{m.blur(4)}"/>',
          f'<ellipse cx="0" cy="3" rx="{width / 2 + 6}" ry="22" fill="#fff" opacity="0.5"/>',
          f'<ellipse cx="0" cy="0" rx="{width / 2}" ry="19" fill="{dark(STONE, 0.3)}"/><ellipse cx="0" cy="-5" rx="{width / 2}" ry="18" fill="{STONE}"/>')


def salute():
    m = Landmark(size=0.92)
    water_foot(m, 284)
    for i in range(4):
        m.strokes(f"M{-96 + i * 7} {6 - i * 6} H{96 - i * 7}", light(STONE, 0.7) if i % 2 else dark(STONE, 0.25), 5)
    for x in (-98, 98):
        m.box(x, 8, 40, 190, STONE, 12, "rim")
        m.windows(x, 150, 0, 1, (14, 30), DIM)
        m.windows(x, 84, 0, 1, (14, 34), LIT)
        m.dome(x + 4, 206, 44, 28, LEAD, 3)
    m.box(0, 10, 168, 116, STONE, 0, "rim")
    for x in (-58, 58):
        m.windows(x, 34, 0, 1, (20, 54), LIT)
        m.box(x - 22, 12, 8, 102, light(STONE, 0.6), 0)
        m.box(x + 22, 12, 8, 102, light(STONE, 0.6), 0)
    m.arch(0, 10, 56, 92, STONE, m.down("#6b3a3a", "#ffb85c"))
    m.gable(0, 128, 92, 30, STONE)
    m.box(0, 150, 132, 54, light(STONE, 0.2), 0, "rim")
    m.windows(0, 160, 98, 6, (11, 28), LIT)
    for x in (-76, -46, 46, 76):
        m.disc(x, 158, 13, m.round("#fffaf0", STONE, dark(STONE, 0.2)), dark(STONE, 0.55), 2.8)
        m.disc(x, 158, 5, dark(STONE, 0.2), dark(STONE, 0.4), 1.5)
    m.dome(0, 212, 132, 86, LEAD, 5, None)
    m.box(0, 296, 26, 20, STONE, 0, "rim")
    m.dome(0, 322, 30, 14, LEAD, 0)
    m.strokes("M-120 14 H-84 M-60 22 H0 M26 18 H100", "#fff", 4, 0.6)
    m.write("venice/landmark_1")


def rialto():
    m = Landmark(346, 380)
    m.add(f'<path d="M-164 24 C-150 -30 150 -30 164 24 C100 40 -100 40 -164 24 Z" fill="{m.down("#5cc8c0", "#1f8a92")}"/>')
    m.strokes("M-110 18 h40 M-40 26 h50 M40 16 h50 M-20 6 h30", "#fff", 3.5, 0.6)
    line = dark(STONE, 0.6)
    m.shape("M-160 14 V-44 L-40 -116 H44 L164 -44 V14 H104 Q96 -74 2 -76 Q-92 -74 -100 14 Z", m.down("#fffaf0", STONE, "#dcb8a4"), line)
    m.shape("M-100 14 Q-92 -74 2 -76 Q96 -74 104 14 L92 14 Q84 -60 2 -62 Q-80 -60 -88 14 Z", m.across(light(STONE, 0.6), dark(STONE, 0.15)), line, 2.4)
    m.strokes("M-152 -24 H-118 M-146 -4 H-112 M156 -24 H120 M150 -4 H114 M-100 -56 H-70 M104 -56 H74", dark(STONE, 0.25), 2.4, 0.6)
    for i in range(4):   # shops on the bridge, higher towards the middle
        for side in (-1, 1):
            x, y = side * (46 + i * 31) + 2, 118 - i * 18.5
            m.shape(f"M{x - 14} {-y + 10} V{-y - 26} A14 13 0 0 1 {x + 14} {-y - 26} V{-y + 10} Z", STONE, line, 2.8)
            m.shape(f"M{x - 8} {-y + 4} V{-y - 22} A8 9 0 0 1 {x + 8} {-y - 22} V{-y + 4} Z", LIT if (i + side) % 3 else "#ffb85c", dark(STONE, 0.5), 2)
    m.shape("M-166 -78 L-34 -160 V-148 L-166 -66 Z M170 -78 L38 -160 V-148 L170 -66 Z", m.down("#ef8a5c", "#d2603f"), dark("#d2603f", 0.55))
    m.box(2, 112, 66, 62, STONE, 0, "rim")
    m.arch(2, 112, 38, 54, STONE, m.down("#ffd98a", "#ff9f6a"))
    m.gable(2, 182, 70, 28, "#e27a50")
    m.strokes("M-162 -46 L-38 -118 M166 -46 L42 -118", "#fff", 5, 0.8)
    m.glow_at(2, 136, 56, 0.5)
    m.piece(gondola(m), -16, -22, 0.92)
    m.write("venice/landmark_2")


def gondola(picture):
    return ('<ellipse cx="4" cy="8" rx="66" ry="7" fill="#0b3040" opacity="0.3"/>'
            '<path d="M14 -14 V-44 M14 -44 L34 6" stroke="#5a2c1c" stroke-width="3" fill="none"/>'
            '<path d="M6 -14 L8 -34 H20 L22 -14 Z" fill="#fff" stroke="#2a1c3c" stroke-width="2.4"/><path d="M7 -30 H21 M7 -24 H21 M6 -18 H22" stroke="#2a6fc0" stroke-width="2.4"/>'
            '<circle cx="14" cy="-41" r="6.5" fill="#f6c79a" stroke="#2a1c3c" stroke-width="2.2"/><path d="M4 -44 H24 M9 -45 Q14 -53 19 -45" stroke="#ffd98a" stroke-width="4" stroke-linecap="round" fill="#ffd98a"/>'
            f'<path d="M-66 -26 C-58 -8 -40 -6 -10 -8 H30 C46 -8 56 -14 64 -24 C62 -2 44 8 20 8 H-24 C-48 8 -62 -4 -66 -26 Z" fill="{picture.down("#3a3a6a", "#181830")}" stroke="#0c0c1e" stroke-width="2.6" stroke-linejoin="round"/>'
            '<path d="M-66 -26 l-5 -7 M-64 -20 l-7 -3" stroke="#d9e2ee" stroke-width="3" stroke-linecap="round"/><path d="M-34 -8 Q-22 -20 -8 -8 Z" fill="#e0404a" stroke="#5c0a1c" stroke-width="2"/>'
            '<path d="M-52 -7 C-30 -2 20 -2 50 -9" stroke="#ffd04a" stroke-width="2.4" fill="none" opacity="0.8"/>')


def poles(picture, colours=("#e0404a", "#2a6fc0")):
    text = ""
    for x, tall, colour in ((-12, 62, colours[0]), (6, 52, colours[1]), (20, 66, colours[0])):
        text += f'<path d="M{x} 0 V{-tall}" stroke="#3a1c2c" stroke-width="10" stroke-linecap="round"/><path d="M{x} 0 V{-tall}" stroke="#fff6e8" stroke-width="6" stroke-linecap="round"/>' \
                f'<path d="M{x} 0 V{-tall + 4}" stroke="{colour}" stroke-width="6" stroke-dasharray="7 7"/><circle cx="{x}" cy="{-tall - 2}" r="5" fill="#ffd04a" stroke="#7a4208" stroke-width="2"/>'
    return '<ellipse cx="6" cy="2" rx="32" ry="6" fill="#fff" opacity="0.35"/>' + text


def campanile():
    m = Landmark(size=0.94)
    m.lawn(230, "#e8c8a0")
    m.shadow(130)
    m.box(56, 0, 110, 54, STONE, 18, "rim")
    for i in range(3):
        m.arch(22 + i * 34, 2, 22, 38, STONE, LIT, rim=4)
    m.box(-10, 0, 72, 206, BRICK, 26)
    m.strokes("M-30 -6 V-196 M-10 -6 V-196 M10 -6 V-196", dark(BRICK, 0.22), 4, 0.6)
    m.joints(-10, 6, 70, 190, BRICK, 15)
    m.windows(-10, 120, 0, 1, (9, 20), DIM)
    m.windows(-10, 60, 0, 1, (9, 20), DIM)
    m.box(-10, 206, 76, 46, STONE, 26, "rim")
    m.windows(-10, 210, 50, 4, (11, 32), LIT)
    m.box(-10, 260, 66, 24, BRICK, 24, "rim")
    m.strokes("M-20 -272 h20", "#ffd04a", 5)
    line = "#2f5a50"
    m.shape("M23 -290 L3 -352 L50 -301 Z", "#4a9080", line)
    m.shape("M-47 -290 L3 -352 L27 -290 Z", m.down("#b8efd0", "#5fb59a"), line)
    m.disc(3, 354, 5, "#ffd04a", "#7a4208", 2.4)
    m.piece(pieces.lamp(m), -84, 4, 1.2)
    m.write("venice/landmark_3")


def palace():
    m = Landmark(340, 360)
    m.lawn(330, "#e8c8a0")
    m.shadow(290)
    pink = "#f6bfae"
    m.box(-8, 6, 284, 52, STONE, 24)
    for i in range(7):
        m.arch(-128 + i * 40, 6, 28, 44, STONE, m.down("#7a4a5a", "#ffc070"), "pointed", 5)
    m.box(-8, 62, 284, 44, light(STONE, 0.3), 24, "rim")
    for i in range(13):
        m.windows(-140 + i * 22, 64, 0, 1, (14, 27), m.down("#8a5a6a", "#ffcf8a"), "#b88a7a", "pointed")
        m.disc(-129 + i * 22, 97, 4, DIM, "#b88a7a", 2)
    m.box(-8, 114, 284, 102, pink, 24, "flat")
    for row in range(6):   # lozenges of pale and pink stone
        m.strokes(" ".join(f"M{-142 + i * 24 + row % 2 * 12} {-124 - row * 15} l6 -5 l6 5 l-6 5 Z" for i in range(11)), "#fff3e4", 3, 0.75)
    for i in (0, 1, 2, 4, 5, 6):
        m.windows(-128 + i * 40, 132, 0, 1, (21, 48), LIT if i % 2 else DIM, "#fff3e4", "pointed")
    m.box(-8, 128, 44, 84, STONE, 0)
    m.windows(-8, 134, 0, 1, (24, 56), LIT, None, "pointed")
    m.gable(-8, 214, 46, 24, STONE)
    m.strokes(" ".join(f"M{-146 + i * 14.8:.1f} -218 v-12" for i in range(20)), light(STONE, 0.6), 6)
    m.strokes(" ".join(f"M{140 + i * 7} {-222 - i * 3} v-10" for i in range(3)), dark(STONE, 0.2), 5)
    m.flag(-8, 238, "#c9283a", 1.0)
    m.write("venice/landmark_4")


def clock_tower():
    m = Landmark()
    m.lawn(280, "#e8c8a0")
    m.shadow(200)
    for x in (-90, 86):
        m.box(x, 0, 84, 116, ROSE, 18, "rim")
        m.windows(x, 60, 54, 3, (13, 32), LIT)
        m.windows(x, 10, 50, 3, (15, 32), DIM)
    m.box(-4, 0, 106, 256, STONE, 20, "rim")
    m.arch(-4, 0, 56, 80, STONE, m.down("#5a3a5a", "#ffb85c"))
    m.disc(-4, 134, 45, "#ffd04a", "#7a4208", 4)
    m.disc(-4, 134, 37, m.round("#5a8af0", "#2448b8", "#142870"), "#7a4208", 3)
    m.add('<g fill="#ffe27a">' + "".join(f'<circle cx="-4" cy="-134" r="2.8" transform="rotate({i * 30} -4 -134) translate(0 -29)"/>' for i in range(12)) + "</g>")
    m.disc(-4, 134, 11, "#ffd04a", "#7a4208", 2.6)
    m.strokes("M-4 -134 L14 -154 M-4 -134 L-16 -126", "#fff6d0", 5)
    m.windows(-4, 190, 0, 1, (22, 34), LIT)
    m.shape("M-51 -232 H43 V-256 H-51 Z", "#2448b8", dark(STONE, 0.55), 2.6)   # the starry background of the lion
    m.strokes("M-40 -248 h0 M-26 -238 h0 M22 -248 h0 M34 -238 h0", "#ffe27a", 5)
    m.shape("M-18 -234 Q-20 -250 -6 -250 Q8 -252 12 -234 Z M-16 -250 a6 6 0 1 1 0 .1 Z", "#ffd04a", "#7a4208", 2)
    m.shape("M-22 -268 Q-20 -304 -2 -306 Q14 -304 16 -268 Z", m.across("#ffe9a0", "#f0a52e", "#a8661c"), "#6b3a0c")   # the bell
    m.strokes("M-26 -268 H20", "#6b3a0c", 6)
    for x in (-40, 34):
        m.shape(f"M{x - 7} -266 L{x - 5} -294 H{x + 5} L{x + 7} -266 Z", "#4f8a80", "#1f4a44", 2.6)
        m.disc(x, 300, 6.5, "#6aa898", "#1f4a44", 2.6)
    m.write("venice/landmark_5")


def basilica():
    m = Landmark(460, 420)
    m.add(f'<ellipse cx="0" cy="6" rx="220" ry="30" fill="{dark(STONE, 0.45)}"/><ellipse cx="0" cy="0" rx="220" ry="29" fill="{m.across("#fff3dc", "#f0d2ac", "#cfa08a")}"/>')
    m.strokes("M-190 2 H190 M-160 14 H160", "#d9a98a", 3, 0.7)
    for x, size in ((-112, 0.86), (112, 0.86)):
        m.box(x, 180, 62, 34, STONE, 0, "rim")
        m.windows(x, 184, 42, 4, (8, 20), LIT)
        m.dome(x, 220, 78, 58, LEAD, 4, None)
        m.dome(x, 274, 26, 15, "#ffd04a", 0)
    m.box(0, 200, 82, 42, STONE, 0, "rim")
    m.windows(0, 206, 58, 5, (9, 24), LIT)
    m.dome(0, 250, 104, 76, LEAD, 5, None)
    m.dome(0, 322, 32, 18, "#ffd04a", 0)
    m.box(0, 10, 340, 100, STONE, 26, "rim")
    m.box(0, 118, 316, 54, light(STONE, 0.25), 24)
    for i, (x, w, h) in enumerate(((-130, 50, 76), (-68, 50, 80), (0, 70, 92), (68, 50, 80), (130, 50, 76))):
        m.arch(x, 10, w, h, STONE, m.down("#ffc94a", "#e88a4a", "#5a2f4a"), rim=8)
        m.shape(f"M{x - w / 2 + 8} {-10 - h * 0.56:.0f} H{x + w / 2 - 8}", "none", "#fff3e4", 4)
        m.windows(x, 12, 0, 1, (w * 0.34, h * 0.42), "#3a2444", "#ffd04a")
    for i, x in enumerate((-126, -64, 0, 64, 126)):
        r = 36 if i == 2 else 28
        m.shape(f"M{x - r} -124 V-150 A{r} {r} 0 0 1 {x + r} -150 V-124 Z", m.down("#ffe08e", "#f0a54a") if i != 2 else "#3a3a7a", "#fff3e4", 7)
        m.shape(f"M{x - r - 3} -124 V-150 Q{x - r - 2} {-150 - r * 0.9:.0f} {x} {-168 - r * 0.9:.0f} Q{x + r + 2} {-150 - r * 0.9:.0f} {x + r + 3} -150 V-124", "none", dark(STONE, 0.5), 3)
        m.disc(x, 172 + r * 0.9, 4.5, "#ffd04a", "#7a4208", 2)
        m.disc(x, 146, r * 0.3, "#ff8a6b" if i != 2 else "#ffd04a", "#7a4208", 2.2)
    for x in (-160, -97, 97, 160):
        m.box(x, 116, 14, 66, STONE, 4)
        m.cone(x, 184, 22, 30, "#f0c08a")
    m.glow_at(0, 50, 90, 0.45)
    m.write("venice/landmark_6")


def draw():
    salute()
    rialto()
    campanile()
    palace()
    clock_tower()
    basilica()


if __name__ == "__main__":
    draw()
