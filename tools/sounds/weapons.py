"""Sounds of special weapons, thrown weapons and impacts. Most functions make one of several variants of a sound, number `i`."""
import numpy as np

from effects import HIT, SOFT, crack, thump
from synth import RATE, curve, fade, falling_pitch, mix, moving_noise, noise, reverb, saturate, swell, times, tone

CHARGE = 0.8  # seconds between the start of the sound and the laser beam


def laser(rng, i):
    """A whine that becomes higher while the laser charges, then the beam."""
    t = times(CHARGE)
    rise = curve([(0, 190), (0.6, 520), (1, 1500)], CHARGE)
    whine = (tone(rise) + 0.5 * tone(2.01 * rise) + 0.3 * tone(3.02 * rise)) * (0.1 + 0.9 * (t / CHARGE) ** 2)
    burn = sum(tone(falling_pitch(f, f / 9, 0.5, 0.1)) for f in (2600, 1740, 880)) * fade(0.5, 0.001, 0.5)
    blast = mix((burn, 0.5, 0), (crack(rng, 0.2, 900, 7000), 2.4, 0), (thump(260, 50, 0.05, 0.4), 1.2, 0))
    return reverb(rng, mix((whine, 0.16, 0), (saturate(blast, 2.4), 1, CHARGE)), 0.4, 0.1)


def rocket(rng, i):
    length = 0.9
    path = curve([(0, 900), (0.1, 2200), (1, 260)], length)
    jet = moving_noise(rng, length, path, 1.1) * fade(length, 0.02, length * 1.3)
    launch = mix((crack(rng, 0.05, 500, 4000), 2, 0), (thump(170, 55, 0.05, 0.35), 1.3, 0), (jet, 3, 0.01))
    return reverb(rng, saturate(launch, 2), 0.5, 0.15)


def rifle(rng, i):
    """A loud crack with an echo."""
    blast = mix(
        (crack(rng, 0.015, 3000, 10000), 2.4, 0),
        (crack(rng, 0.16, 450, 3200), 3.4, 0.001),
        (thump(260, 70, 0.02, 0.25), 0.8, 0),
    )
    echo = crack(rng, 0.3, 250, 1200) * swell(0.3, 0.2)
    return reverb(rng, mix((saturate(blast, 3), 1, 0), (echo, 0.5, 0.24), (echo, 0.25, 0.5)), 1.0, 0.3, 150, 2200)


def twang(rng, i):
    length, root = 0.4, 175 * (1 + 0.1 * i)
    string = sum(
        tone(falling_pitch(1.06 * root * k, root * k, length, 0.03)) * fade(length, 0.001, 0.5 / k) / k for k in range(1, 9)
    )
    swish = moving_noise(rng, 0.18, curve([(0, 2600), (1, 900)], 0.18), 0.5) * swell(0.18, 0.2)
    return mix((string, 0.5, 0), (crack(rng, 0.02, 900, 4000), 0.8, 0), (swish, 0.9, 0.01))


def slash(rng, i):
    length = 0.24 + 0.03 * i
    path = curve([(0, 700), (0.5, 3200 - 300 * i), (1, 900)], length)
    air = moving_noise(rng, length, path, 0.4) * swell(length, 0.5, 1.4)
    edge = sum(tone(np.full(int(0.5 * RATE), f * (1 + 0.05 * i))) * fade(0.5, 0.03, 0.4) for f in (2890, 4310, 5630))
    return mix((air, 1, 0), (edge, 0.025, length * 0.35))


def splat(rng, i):
    """Something soft and wet hits a surface."""
    length = 0.3
    wobble = 1 + 0.35 * np.sin(2 * np.pi * (31 + 6 * i) * times(length))
    sink = curve([(0, 420 - 60 * i), (0.25, 150), (0.6, 260), (1, 110)], length) * wobble
    wet = curve([(0, 1500), (0.3, 500), (1, 1100)], length) * wobble
    blob = tone(sink) * fade(length, 0.004, 0.35)
    juice = moving_noise(rng, length, wet, 0.4) * fade(length, 0.003, 0.3)
    return saturate(mix((blob, 0.7, 0), (juice, 1.3, 0), (crack(rng, 0.03, 400, 2500), 1.2, 0)), 1.6)


def blink(rng, i):
    """Teleportation: a rising tone for the disappearance, a falling one for the return."""
    away = tone(curve([(0, 380), (1, 2300)], 0.13)) * swell(0.13, 0.85)
    here = tone(falling_pitch(1500, 420, 0.22, 0.04)) * fade(0.22, 0.001, 0.22)
    dust = noise(rng, 0.25, 2500, 9000) * fade(0.25, 0.002, 0.25)
    return reverb(rng, mix((away, 0.5, 0), (here, 0.6, 0.13), (dust, 0.5, 0.13)), 0.35, 0.15, 800, 7000)


def void(rng, i):
    """The humming of a black hole. This sound loops, so the period of each part must fit into two seconds."""
    t = times(2.0)
    parts = ((41, 0.5), (82, 1), (82.5, 1), (123, 0.8), (164.5, 0.7), (246, 0.5), (329, 0.35), (493.5, 0.2))
    hum = sum(level * np.sin(2 * np.pi * f * t) for f, level in parts)
    spectrum = np.fft.rfft(rng.standard_normal(len(t)))
    f = np.fft.rfftfreq(len(t), 1 / RATE) + 1e-9
    wind = np.fft.irfft(spectrum * np.exp(-0.5 * (np.log2(f / 420) / 0.5) ** 2), len(t))
    return hum / np.abs(hum).max() + 0.5 * wind / np.abs(wind).max() * (1 + 0.5 * np.sin(2 * np.pi * 1.5 * t))


def clonk(rng, i):
    """A thrown weapon hits something, and its parts rattle."""

    def part(size):
        bars = ((1, 0.07, 1.0), (2.76, 0.05, 0.6), (5.4, 0.025, 0.35))
        ring = sum(tone(np.full(int(0.12 * RATE), 520 * size * f)) * fade(0.12, 0.0005, 2 * d) * l for f, d, l in bars)
        return mix((ring, 0.5, 0), (crack(rng, 0.03, 700 * size, 4500), 1.4, 0))

    body = mix((thump(240 - 25 * i, 95, 0.02, 0.18), 1, 0), (crack(rng, 0.05, 350, 1800), 1.6, 0))
    rattle = [(part(rng.uniform(0.8, 1.7)), 0.55 * 0.7**k, 0.05 * k + rng.uniform(0.01, 0.04)) for k in range(4)]
    return reverb(rng, saturate(mix((body, 1, 0), (part(1 - 0.1 * i), 0.9, 0), *rattle), 1.7), 0.2, 0.08)


def strike(rng, i):
    """A shot hits something, and crumbs fall off."""
    crumbs = [(crack(rng, 0.02, 1500, 6500), 0.5 * 0.7**k, 0.03 + 0.03 * k + rng.uniform(0, 0.015)) for k in range(4)]
    blow = mix((crack(rng, 0.04, 1300 - 200 * i, 7000), 2.4, 0), (thump(420 - 50 * i, 120, 0.015, 0.12), 1, 0), *crumbs)
    return reverb(rng, saturate(blow, 2), 0.15, 0.08)


SOUNDS = {
    "clonk": (clonk, 3, HIT),
    "strike": (strike, 3, HIT + 3),
    "laser": (laser, 1, HIT),
    "rocket": (rocket, 1, HIT),
    "rifle": (rifle, 1, HIT + 2),
    "twang": (twang, 2, SOFT + 3),
    "slash": (slash, 3, SOFT),
    "splat": (splat, 2, HIT - 3),
    "blink": (blink, 1, HIT - 4),
    "void": (void, 1, HIT),
}
LOOPS = {"void"}
