"""Measures the size of a drawing by rendering it."""
import struct
import subprocess
import zlib


def read_png(data):
    """Returns the width, the height, and the rows of a PNG. Each pixel has red, green, blue and alpha."""
    at, packed = 8, b""
    while at < len(data):
        length, kind = struct.unpack(">I4s", data[at:at + 8])
        chunk = data[at + 8:at + 8 + length]
        if kind == b"IHDR":
            width, height = struct.unpack(">II", chunk[:8])
            assert chunk[8:10] == b"\x08\x06", "8 bits of red, green, blue and alpha are expected"
        if kind == b"IDAT":
            packed += chunk
        at += length + 12
    raw, size, rows = zlib.decompress(packed), width * 4, []
    above = bytearray(size)
    for y in range(height):
        kind, row = raw[y * (size + 1)], bytearray(raw[y * (size + 1) + 1:(y + 1) * (size + 1)])
        for i in range(size):
            left, up, corner = (row[i - 4] if i > 3 else 0), above[i], (above[i - 4] if i > 3 else 0)
            if kind == 1:
                row[i] = (row[i] + left) & 255
            elif kind == 2:
                row[i] = (row[i] + up) & 255
            elif kind == 3:
                row[i] = (row[i] + (left + up) // 2) & 255
            elif kind == 4:
                guess = left + up - corner
                nearest = min((abs(guess - left), 0, left), (abs(guess - up), 1, up), (abs(guess - corner), 2, corner))[2]
                row[i] = (row[i] + nearest) & 255
        rows.append(row)
        above = row
    return width, height, rows


def get_bounds(defs, content, room=(-60, -60, 200, 200)):
    """Returns the left, top, right and bottom edges of the visible part of a drawing."""
    x, y, width, height = room
    svg = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="{x} {y} {width} {height}">'
           f"<defs>{defs}</defs>{content}</svg>")
    png = subprocess.run(["rsvg-convert"], input=svg.encode(), stdout=subprocess.PIPE, check=True).stdout
    _, _, rows = read_png(png)
    seen = [(i, row[3::4]) for i, row in enumerate(rows) if max(row[3::4]) > 60]
    columns = [i for _, row in seen for i in (next(k for k, a in enumerate(row) if a > 60), width - next(k for k, a in enumerate(reversed(row)) if a > 60))]
    return x + min(columns), y + seen[0][0], x + max(columns), y + seen[-1][0] + 1
