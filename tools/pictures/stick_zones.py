#!/usr/bin/python3
"""Creates two pictures for the on-screen stick, in content/touch. They mark the directions that count as up or down (red) and
as sideways (green)."""
import math
import os
import struct
import zlib

SIZE = 64
OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/touch")


def save(name, get_color):
    """Saves a PNG picture. `get_color` returns the color of a point, whose coordinates are from -1 to 1."""
    rows = b""
    for row in range(SIZE):  # from top to bottom
        rows += b"\0"
        for column in range(SIZE):
            x, y = (2 * column + 1) / SIZE - 1, 1 - (2 * row + 1) / SIZE
            rows += bytes(get_color(x, y))
    chunk = lambda kind, data: (
        struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    )
    with open(os.path.join(OUT, name), "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n")
        file.write(chunk(b"IHDR", struct.pack(">IIBBBBB", SIZE, SIZE, 8, 6, 0, 0, 0)))
        file.write(chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def zone(color_channel, is_in_zone):
    color = [0, 0, 0, 255]
    color[color_channel] = 255
    return lambda x, y: color if math.hypot(x, y) <= 1.05 and is_in_zone(x, y) else [0, 0, 0, 0]


# Angles to the horizontal above 35 degrees count as up or down, and those below 65 degrees as sideways. The ranges overlap,
# so that a fighter can duck while running.
save("zone_upright.png", zone(0, lambda x, y: abs(y) > abs(x) * math.tan(math.radians(35))))
save("zone_sideways.png", zone(1, lambda x, y: abs(x) > abs(y) * math.tan(math.radians(25))))
