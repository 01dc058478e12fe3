#!/usr/bin/env python3
"""Draws the popup for daily gifts: a harbour in which seven lanterns lead to a boat with the large gift. Also draws the jetty
for players who come back after a long time."""
from cast import save
from compose import embed
from offers import put, scene, sparks
from shapes import C, E, G, L, P, R, Shine

FOLDER = "daily_gifts"
WIDTH, HEIGHT = 630, 850
LEFT, TOP = 250, 270   # upper left corner of the visible part of the town

# colours: disc (light, base, dark), its outline, and the rim (light, shade)
DAYS = {
    "day": (("#5fe3ee", "#1b8fbe", "#0d4f80"), "#0a3a55", ("#fffaf0", "#f2b95c")),
    "today": (("#fff6b8", "#ffc233", "#f08a12"), "#8a4a08", ("#ffffff", "#ffd777")),
    "taken": (("#c9f27a", "#57b83a", "#2c8030"), "#15591a", ("#fffaf0", "#f2b95c")),
}


def harbour():
    clip = f'<clipPath id="edge"><rect width="{WIDTH}" height="{HEIGHT}" rx="34"/></clipPath>'
    dusk = '<linearGradient id="dusk" x1="0" y1="0" x2="0" y2="1"><stop offset="0.4" stop-color="#0f2c58" stop-opacity="0"/><stop offset="1" stop-color="#0f2c58" stop-opacity="0.6"/></linearGradient>'
    picture = embed("backgrounds/lisbon.svg", -LEFT, -TOP)
    save(f"{FOLDER}/harbour.svg", WIDTH, HEIGHT, f'  <g clip-path="url(#edge)">\n{picture}  <rect width="{WIDTH}" height="{HEIGHT}" fill="url(#dusk)"/>\n  </g>\n'
         f'  <rect x="2" y="2" width="{WIDTH - 4}" height="{HEIGHT - 4}" rx="32" fill="none" stroke="#7a3f16" stroke-width="4"/>\n', 1, clip + dusk)


def float_(name):
    """A round float on the water, seen slightly from above."""
    (light, base, low), dark, (rim, shade) = DAYS[name]
    defs = (f'<radialGradient id="face" cx="0.42" cy="0.22" r="0.9"><stop offset="0" stop-color="{light}"/><stop offset="0.55" stop-color="{base}"/><stop offset="1" stop-color="{low}"/></radialGradient>'
            f'<linearGradient id="rim" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{rim}"/><stop offset="1" stop-color="{shade}"/></linearGradient>')
    water = E(65, 104, 58, 18, "#0b143088") + L("M12 112 q10 8 24 10 M94 122 q14 -2 24 -10", "#ffffff66", 4)
    save(f"{FOLDER}/{name}.svg", 130, 130, water + C(65, 69, 56, dark) + C(65, 68, 52, "#b68854") + C(65, 60, 52, "url(#rim)") + C(65, 61, 43, dark)
         + C(65, 62, 40, "url(#face)") + P("M31 52 C36 33 48 27 65 27 C82 27 94 33 99 52 C88 43 42 43 31 52 Z", "#ffffff66") + Shine("M21 45 C27 27 42 17 59 14", 5), 2, defs)


def boat():
    """The boat with the large gift, which stands on a thwart. The front of the boat hides the lower end of the gift."""
    ripple = E(140, 104, 132, 20, "#0b143077") + L("M8 112 q30 14 70 16 M200 128 q44 -2 72 -16", "#ffffff66", 5)
    save(f"{FOLDER}/boat_back.svg", 280, 140, ripple + P("M22 50 Q140 22 258 50 L240 76 H40 Z", "brown", w=5), 2)
    hull = (P("M12 46 Q140 84 268 46 C262 92 232 120 140 120 C48 120 18 92 12 46 Z", "wood", w=5) + L("M26 70 Q140 104 254 70", "#ffdc9c", 7)
            + L("M42 92 Q140 118 238 92", "#7a3f16", 4) + Shine("M30 62 Q40 66 52 69", 5) + G("translate(140 96) scale(0.9)", C(0, 0, 17, "gold", w=4), P("M0 -9 L3 -3 L9 -2 L4 2 L5 9 L0 5 L-5 9 L-4 2 L-9 -2 L-3 -3 Z", "red", w=2)))
    save(f"{FOLDER}/boat.svg", 280, 140, hull, 2)


def light():
    """A small light between two floats."""
    glow = '<radialGradient id="glow"><stop offset="0" stop-color="#fff3b0"/><stop offset="0.4" stop-color="#ffc95a" stop-opacity="0.65"/><stop offset="1" stop-color="#ffae3c" stop-opacity="0"/></radialGradient>'
    save(f"{FOLDER}/light.svg", 44, 44, C(22, 22, 22, "url(#glow)") + C(22, 22, 8, "#fffbe0", "#f08a12", 3), 2, glow)
    save(f"{FOLDER}/light_off.svg", 44, 44, C(22, 22, 8, "#2d6f9a", "#0a3a55", 3) + C(19, 19, 2.4, "#bfe8f7"), 2)


def preview():
    """A 9-slice bubble that shows the content of the large gift. Its tail points at the gift."""
    tail = P("M90 50 L120 74 L90 98 Z", "#8a4a08", "#8a4a08", 6)
    save(f"{FOLDER}/preview.svg", 126, 130, tail + R(3, 3, 94, 124, 30, "#8a4a08") + R(7, 6, 86, 114, 27, "gold", "#ffe9a0", 3)
         + P("M91 58 L111 74 L91 90 Z", "#f9bd4a") + L("M93 59 L112 74 L93 89", "#ffe9a0", 3) + R(13, 12, 74, 102, 21, "#fff8e8", "#c98b46", 3), 2, border="38 38 64 82")


def jetty():
    width, height, top = 620, 790, 545
    defs, content = scene("morning", width, height, 330, (0.5, 0.5))
    clip = f'<clipPath id="edge"><rect width="{width}" height="{height}" rx="34"/></clipPath>'
    planks = P(f"M60 {top} H560 L700 {height + 10} H-80 Z", "wood", w=5) + L(" ".join(f"M{310 + x} {top} L{310 + x * 1.55:.0f} {height}" for x in range(-200, 201, 50)), "#7a3f1699", 4)
    post = lambda x, y: R(x - 17, y - 74, 34, 96, 12, "brown", w=5) + E(x, y - 72, 17, 7, "wood", w=4)
    shadow = E(310, 622, 150, 26, "#3d1a0855") + E(118, 640, 84, 15, "#3d1a0855") + E(512, 636, 64, 13, "#3d1a0855")
    friends = put("cast/dog_joy.svg", 118, 556, 196) + put("popups/captain.svg", 512, 566, 158)
    save(f"{FOLDER}/return.svg", width, height, f'  <g clip-path="url(#edge)">\n{content}{post(66, top + 10)}{post(554, top + 10)}{planks}{shadow}{friends}{sparks((90, 90, 1.6), (520, 130, 1.8), (420, 60, 1.2), (210, 150, 1.1))}  </g>\n'
         f'  <rect x="2" y="2" width="{width - 4}" height="{height - 4}" rx="32" fill="none" stroke="#7a3f16" stroke-width="4"/>\n', 1.5, clip + defs)


if __name__ == "__main__":
    harbour()
    for name in DAYS:
        float_(name)
    boat()
    light()
    preview()
    jetty()
