"""Sounds of fighters, objects and menus. Most functions make one of several variants of a sound, number `i`."""
import numpy as np

from synth import (
    RATE, band_pass, curve, fade, falling_pitch, mix, moving_noise, noise, reverb, saturate, swell, times, tone, voice)

HIT, SOFT, VOICE, SIGNAL = -14, -20, -16, -19  # loudness of these kinds of sounds, in decibels


def crack(rng, seconds, low, high):
    """The short noise at the beginning of a hit. It shows how hard the hit was."""
    return noise(rng, seconds, low, high) * fade(seconds, 0.0006, seconds)


def thump(start, end, speed, seconds):
    """The deep tone of a body that is hit. `speed` is the time in which the frequency falls, in seconds."""
    return tone(falling_pitch(start, end, seconds, speed), 0.6) * fade(seconds, 0.001, seconds)


def punch(rng, i):
    deep = 1 - 0.06 * (i % 3) + 0.05 * rng.random()
    blow = mix(
        (crack(rng, 0.045, 1700 * deep, 6000), 3.0, 0),
        (crack(rng, 0.11, 350 * deep, 1500 * deep), 3.2, 0.002),
        (thump(340 * deep, 78 * deep, 0.03, 0.2), 1.0, 0.001),
        (thump(150 * deep, 52 * deep, 0.05, 0.26), 1.3, 0.003),  # very deep
        (crack(rng, 0.03, 1200, 4500), 0.5, 0.012 + 0.006 * rng.random()),  # the knuckles don't hit at the same time
    )
    return reverb(rng, saturate(blow, 2.2), 0.22, 0.12)


def heavy(rng, i):
    blow = mix(
        (crack(rng, 0.07, 1200, 5500), 3.2, 0),
        (crack(rng, 0.2, 250, 1300), 3.6, 0.003),
        (thump(260 - 20 * i, 48, 0.05, 0.45), 1.2, 0.001),
        (thump(520, 130, 0.03, 0.2), 0.9, 0),
        (crack(rng, 0.08, 900, 3500), 0.6, 0.028),
    )
    return reverb(rng, saturate(blow, 2.8), 0.5, 0.2, 90, 3500)


def swing(rng, i):
    length = 0.2 + 0.04 * i
    path = curve([(0, 350), (0.45, 1500 - 150 * i), (1, 450)], length)
    return moving_noise(rng, length, path, 0.55) * swell(length, 0.45, 1.3)


def throw(rng, i):
    path = curve([(0, 500), (0.3, 1900), (1, 700)], 0.34)
    return moving_noise(rng, 0.34, path, 0.4) * swell(0.34, 0.3, 1.2) * (1 + 0.5 * np.sin(2 * np.pi * 19 * times(0.34)))


def block(rng, i):
    deep = 1 - 0.1 * i
    knock = sum(
        tone(np.full(int(0.2 * RATE), f * deep)) * fade(0.2, 0.0008, d) * level
        for f, d, level in ((210, 0.14, 1.0), (465, 0.09, 0.7), (930, 0.05, 0.45), (1710, 0.03, 0.3))
    )
    return reverb(rng, saturate(mix((knock, 1, 0), (crack(rng, 0.03, 900, 4000), 1.0, 0)), 1.8), 0.15, 0.1)


def parry(rng, i):
    root = 1180 * (1 + 0.12 * i)
    ring = sum(
        tone(np.full(int(0.9 * RATE), root * ratio), rng.random() * 6) * fade(0.9, 0.0008, d) * level
        for ratio, d, level in (
            (1, 0.9, 0.5),
            (1.506, 0.7, 0.45),
            (2.31, 0.5, 0.35),
            (3.17, 0.3, 0.22),
            (4.42, 0.16, 0.15),
        )
    )
    blow = mix((ring, 0.7, 0), (crack(rng, 0.03, 2000, 7000), 1.0, 0), (thump(300, 120, 0.015, 0.12), 0.7, 0))
    return reverb(rng, saturate(blow, 1.4), 0.4, 0.12, 400, 6000)


def jump(rng, i):
    puff = moving_noise(rng, 0.16, curve([(0, 500), (1, 1600)], 0.16), 0.6) * swell(0.16, 0.3)
    if i >= 3:  # some jumps have a voice
        length = 0.13
        pitch = curve([(0, 210), (0.4, 290 + 40 * (i - 3)), (1, 250)], length)
        hup = voice(rng, length, pitch, [(0, "uh"), (0.7, "uh"), (1, "u")], 1.2, rough=0.2) * swell(length, 0.3, 0.7)
        return mix((hup / np.abs(hup).max(), 0.5, 0), (puff, 0.6, 0.02))
    rise = tone(curve([(0, 190 + 20 * i), (0.5, 330 + 30 * i), (1, 560 + 50 * i)], 0.16)) * swell(0.16, 0.25)
    return mix((rise, 0.5, 0), (puff, 0.8, 0))


def land(rng, i):
    return mix(
        (thump(210 - 15 * i, 70, 0.025, 0.16), 1, 0),
        (noise(rng, 0.14, 200, 1300) * fade(0.14, 0.002, 0.14), 2.4, 0),
        (noise(rng, 0.2, 1200, 4500) * fade(0.2, 0.02, 0.2), 0.18, 0.01),  # dust
    )


def step(rng, i):
    high = 1 + 0.15 * rng.standard_normal()
    return mix(
        (noise(rng, 0.07, 180 * high, 900 * high) * fade(0.07, 0.0015, 0.07), 1.8, 0),
        (thump(170 * high, 90, 0.01, 0.06), 0.6, 0),
        (noise(rng, 0.04, 1500, 4000) * fade(0.04, 0.003, 0.04), 0.25, 0.012),
    )


def grab(rng, i):
    rustle = noise(rng, 0.12, 700, 4500) * swell(0.12, 0.3) * (1 + 0.8 * np.sin(2 * np.pi * 55 * times(0.12)))
    return mix((rustle, 0.8, 0), (thump(260, 120, 0.012, 0.08), 0.9, 0.02), (crack(rng, 0.03, 500, 2200), 0.9, 0.02))


def hurt(rng, i):
    length, pitch, vowels = [
        (0.24, [(0, 210), (0.15, 255), (1, 130)], [(0, "uh"), (0.5, "uh"), (1, "u")]),  # ugh
        (0.28, [(0, 260), (0.2, 300), (1, 150)], [(0, "o"), (0.4, "o"), (1, "u")]),  # oof
        (0.30, [(0, 240), (0.25, 340), (1, 190)], [(0, "a"), (0.45, "a"), (1, "u")]),  # ow
        (0.20, [(0, 300), (0.2, 330), (1, 210)], [(0, "e"), (1, "er")]),  # eh
        (0.26, [(0, 170), (0.2, 215), (1, 100)], [(0, "er"), (0.5, "uh"), (1, "o")]),  # urgh
    ][i]
    sound = voice(rng, length, curve(pitch, length), vowels, 1.12 + 0.04 * (i % 3), rough=0.45)
    sound *= np.clip(times(length) / 0.008, 0, 1) * curve([(0, 1), (0.35, 0.95), (1, 0)], length) ** 1.3
    breath = noise(rng, 0.1, 700, 2800, 4) * swell(0.1, 0.3)
    return reverb(rng, saturate(mix((sound, 1 / np.abs(sound).max(), 0), (breath, 0.12, length * 0.7)), 1.6), 0.15, 0.06)


def death(rng, i):
    length = 0.75 + 0.15 * i
    pitch = [[(0, 250), (0.1, 330), (0.5, 220), (1, 85)], [(0, 310), (0.12, 420), (0.45, 260), (1, 110)]][i]
    vowels = [[(0, "a"), (0.4, "a"), (0.8, "er"), (1, "u")], [(0, "e"), (0.3, "a"), (0.7, "o"), (1, "u")]][i]
    wobble = 1 + 0.05 * np.sin(2 * np.pi * 8 * times(length))
    sound = voice(rng, length, curve(pitch, length) * wobble, vowels, 1.15, rough=0.6)
    return reverb(rng, saturate(sound * curve([(0, 0.2), (0.03, 1), (0.5, 0.8), (1, 0)], length), 1.8), 0.3, 0.08)


def fall(rng, i):
    """A fighter falls into an abyss: a slide whistle that becomes quieter, and an impact far below. The game also plays the
    sound "death"."""
    length = 1.15 + 0.15 * i
    pitch = curve([(0, 1150), (0.08, 1500 - 200 * i), (1, 260 - 40 * i)], length)
    pitch *= 1 + 0.02 * np.sin(2 * np.pi * 7 * times(length)) * np.linspace(0, 1, len(pitch))
    air = moving_noise(rng, length, pitch, 0.08)
    whistle = tone(pitch) + 0.12 * tone(2 * pitch) + 0.05 * tone(3 * pitch) + 0.5 * air
    whistle *= curve([(0, 0), (0.04, 1), (0.5, 0.6), (0.92, 0.25), (1, 0)], length)
    puff = noise(rng, 0.3, 90, 500) * fade(0.3, 0.004, 0.3)
    bottom = mix((puff, 1.2, 0), (thump(120, 50, 0.03, 0.25), 0.5, 0))
    return reverb(rng, mix((whistle, 0.6, 0), (bottom, 0.5, length + 0.08)), 0.5, 0.12)


def explosion(rng, i):
    length = 1.7
    fire = moving_noise(rng, length, 130 + (1500 - 300 * i) * np.exp(-times(length) / 0.16), 1.2)
    crackle = noise(rng, length, 900, 6000) * (rng.random(int(length * RATE)) > 0.9985)
    crackle = np.convolve(crackle, np.exp(-np.arange(300) / 60), "same")
    blast = mix(
        (crack(rng, 0.06, 800, 7000), 2.2, 0),
        (fire * fade(length, 0.002, length * 0.9), 3.0, 0),
        (thump(110, 32, 0.12, 1.1), 1.8, 0),
        (crackle * fade(length, 0.1, length), 0.5, 0.05),
    )
    return reverb(rng, saturate(blast, 2.6), 0.9, 0.2, 70, 2500)


def shot(rng, i):
    blast = mix(
        (crack(rng, 0.02, 2500, 9000), 1.6, 0),
        (crack(rng, 0.11, 500 - 60 * i, 3200), 2.0, 0.001),
        (thump(320 - 40 * i, 70, 0.018, 0.2), 1.4, 0),
    )
    return reverb(rng, saturate(blast, 3), 0.45, 0.2, 250, 3500)


def pickup(rng, i):
    notes = [(523, 0), (784, 0.06), (1047, 0.12)]
    pling = [
        (tone(np.full(int(0.22 * RATE), f)) + 0.35 * tone(np.full(int(0.22 * RATE), 2 * f))) * fade(0.22, 0.002, 0.3)
        for f, _ in notes
    ]
    latch = crack(rng, 0.025, 1500, 6000)
    return mix(*[(p, 0.6, at) for p, (_, at) in zip(pling, notes)], (latch, 0.7, 0), (latch, 0.5, 0.035))


def arrived(rng, i):
    """Three bells with reverb. Played when new content has arrived."""
    bells = [(659, 0), (880, 0.11), (1319, 0.22)]
    chord = [
        (tone(np.full(int(0.7 * RATE), f)) + 0.3 * tone(np.full(int(0.7 * RATE), 2.76 * f))) * fade(0.7, 0.002, 0.16)
        for f, _ in bells
    ]
    return reverb(rng, mix(*[(bell, 0.5, at) for bell, (_, at) in zip(chord, bells)]), 0.6, 0.15)


def ice(rng, i):
    shards = [
        (
            tone(np.full(int(0.3 * RATE), f)) * fade(0.3, 0.0005, 0.05 + 0.2 * rng.random()),
            0.12 + 0.25 * rng.random(),
            0.25 * rng.random() ** 2,
        )
        for f in rng.uniform(1900, 6200, 26)
    ]
    return reverb(
        rng,
        saturate(mix((crack(rng, 0.08, 1200, 7000), 1.6, 0), (thump(240, 100, 0.02, 0.12), 0.8, 0), *shards), 1.6),
        0.3,
        0.1,
        800,
        7000,
    )


def ghost(rng, i):
    """A platform disappears or appears again."""
    length = 0.9
    t = times(length)
    hum = sum(tone(np.full(len(t), f) * (1 + 0.01 * np.sin(2 * np.pi * 5 * t))) for f in (330, 392, 494.0, 660))
    return reverb(
        rng,
        mix(
            (hum * swell(length, 0.3, 1.2), 0.25, 0),
            (moving_noise(rng, length, curve([(0, 900), (1, 2600)], length), 0.3) * swell(length, 0.4), 0.4, 0),
        ),
        0.5,
        0.2,
    )


def boing(rng, i):
    """A spring, or a mushroom on which fighters bounce."""
    length = 0.5
    t = times(length)
    pitch = (170 + 190 * t / length) * (1 + 0.22 * np.sin(2 * np.pi * 19 * t) * np.exp(-t / 0.22))
    wave = tone(pitch) + 0.5 * tone(2 * pitch) + 0.25 * tone(3 * pitch)
    return saturate(mix((wave * fade(length, 0.003, 0.6), 1, 0), (thump(200, 90, 0.03, 0.12), 0.8, 0)), 1.4)


def glass(rng, i):
    """Breaking glass, higher than the sound of ice."""
    splinters = [
        (
            tone(np.full(int(0.5 * RATE), f)) * fade(0.5, 0.0004, 0.1 + 0.35 * rng.random()),
            0.1 + 0.2 * rng.random(),
            0.4 * rng.random() ** 2,
        )
        for f in rng.uniform(3200, 9500, 40)
    ]
    return reverb(rng, saturate(mix((crack(rng, 0.06, 2200, 11000), 1.8, 0), *splinters), 1.5), 0.5, 0.12, 1500, 9000)


def melon(rng, i):
    """A hit on a hollow melon."""
    deep = 1 - 0.09 * i
    hollow = mix(
        (thump(260 * deep, 118 * deep, 0.02, 0.3), 1.0, 0),
        (thump(420 * deep, 305 * deep, 0.015, 0.16), 0.7, 0.001),
        (crack(rng, 0.04, 300, 1500), 1.6, 0),
    )
    length = 0.16
    slosh = moving_noise(rng, length, curve([(0, 900), (0.4, 380), (1, 700)], length), 0.35) * swell(length, 0.3)
    return reverb(rng, saturate(mix((hollow, 1, 0), (slosh, 0.8, 0.05)), 1.8), 0.2, 0.1)


def wood(rng, i):
    """Breaking boards."""
    snaps = [
        (
            mix((crack(rng, 0.05, 500, 3200), 1, 0), (thump(300, 130, 0.015, 0.1), 0.5, 0)),
            rng.uniform(0.3, 0.8),
            0.16 * rng.random(),
        )
        for _ in range(6)
    ]
    whole = mix((crack(rng, 0.09, 350, 2600), 1.5, 0), (thump(190, 80, 0.03, 0.18), 1, 0), *snaps)
    return reverb(rng, saturate(whole, 1.8), 0.22, 0.08)


def rattle(rng, i):
    """The wheels of a train on the rails. This sound loops."""
    length = 1.2
    n = int(length * RATE)
    f = np.fft.rfftfreq(n, 1 / RATE) + 1e-9
    rumble = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) / np.sqrt(1 + (60 / f) ** 4) / (1 + (f / 220) ** 2), n)
    rumble *= 0.16 / np.sqrt(np.mean(rumble**2))
    for at, level in ((0.02, 1), (0.14, 0.8), (0.62, 0.9), (0.74, 0.75)):
        knock = mix((thump(260, 110, 0.02, 0.14), 0.7, 0), (crack(rng, 0.03, 900, 4200), 0.5, 0))
        start = int(at * RATE)
        rumble[start : start + len(knock)] += knock * level
    return rumble


def toot(rng, i):
    """The horn of a locomotive."""
    chord = sum(horn(f, 0.42, 0.55) for f in (466, 554, 698))
    return reverb(rng, chord / np.abs(chord).max(), 0.8, 0.18)


def alarm(rng, i):
    """The alarm of the museum."""
    length = 0.7
    t = times(length)
    pitch = np.where((t * 8).astype(int) % 2 == 0, 1180.0, 880.0)
    return saturate(tone(pitch) + 0.3 * tone(3 * pitch), 1.6) * np.clip(t / 0.004, 0, 1) * np.clip((length - t) / 0.05, 0, 1)


def creak(rng, i):
    """A creaking door, which then hits its frame. The wood sticks and slips in turns, faster and faster."""
    length = 0.55
    rate = curve([(0, 28), (0.5, 75 + 20 * i), (0.8, 110 + 25 * i), (1, 60)], length)
    slips = np.diff(np.floor(np.cumsum(rate) / RATE), prepend=0) * rng.uniform(0.6, 1, len(rate))
    ring = sum(
        tone(np.full(int(0.03 * RATE), f * (1 + 0.08 * i))) * fade(0.03, 0.0004, d) * level
        for f, d, level in ((410, 0.03, 0.7), (930, 0.025, 1.0), (1640, 0.018, 0.7), (2750, 0.01, 0.3))
    )
    wood = np.convolve(slips, ring)[: len(slips)] * curve([(0, 0.3), (0.5, 1), (0.9, 0.8), (1, 0)], length)
    bump = mix((thump(170, 70, 0.03, 0.2), 1, 0), (crack(rng, 0.06, 250, 1600), 1.6, 0))
    return reverb(rng, mix((wood, 0.8, 0), (bump, 0.8, length)), 0.3, 0.12)


def lava(rng, i):
    """Boiling lava. This sound loops."""
    length = 3.0
    n = int(length * RATE)
    f = np.fft.rfftfreq(n, 1 / RATE) + 1e-9
    pot = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) / np.sqrt(1 + (90 / f) ** 4) / (1 + (f / 260) ** 2), n)
    pot *= 0.1 / np.sqrt(np.mean(pot**2))
    for at in np.arange(22) / 22 * length + rng.uniform(0, 0.08, 22):
        seconds = rng.uniform(0.05, 0.13)
        low = rng.uniform(130, 330)
        bubble = tone(curve([(0, low), (0.6, low * 1.3), (1, low * 2.4)], seconds)) * swell(seconds, 0.6, 0.8)
        np.add.at(pot, (int(at * RATE) + np.arange(len(bubble))) % n, bubble * rng.uniform(0.15, 0.6))
    return pot


def sizzle(rng, i):
    """The place where a heat ray hits. This sound loops. It is very high and very loud, because the game plays it at
    less than a third of its speed and a tenth of its volume."""
    n = RATE
    f = np.fft.rfftfreq(n, 1 / RATE) + 1e-9
    fat = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) * np.exp(-0.5 * (np.log2(f / 7000) / 0.5) ** 2), n)
    spit = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) * (f < 60), n)
    return saturate(fat / np.abs(fat).max() * (1 + 0.8 * spit / np.abs(spit).max()), 5)


def steam(rng, i):
    """Steam that suddenly escapes from a pipe."""
    length = 0.55
    path = curve([(0, 900), (0.12, 3000), (0.5, 2300), (1, 1100)], length)
    hiss = moving_noise(rng, length, path, 0.7) * curve([(0, 0), (0.05, 1), (0.6, 0.7), (1, 0)], length)
    return mix((hiss, 1, 0), (thump(190, 80, 0.03, 0.14), 0.5, 0), (crack(rng, 0.05, 500, 2500), 0.7, 0))


def saw(rng, i):
    """A circular saw: its teeth, and the vibration of the blade. This sound loops."""
    t = times(0.5)  # the period of each part below fits into this time, so that the loop has no gap
    teeth = 0.5 + 0.5 * np.sin(2 * np.pi * 44 * t)
    ring = sum(np.sin(2 * np.pi * 176 * k * t + rng.random() * 6) / k**0.7 for k in range(1, 24))
    f = np.fft.rfftfreq(len(t), 1 / RATE) + 1e-9
    rasp = np.fft.irfft(np.fft.rfft(rng.standard_normal(len(t))) * np.exp(-0.5 * (np.log2(f / 2400) / 0.8) ** 2), len(t))
    return saturate(ring / np.abs(ring).max() * (0.5 + 0.5 * teeth) + rasp / np.abs(rasp).max() * teeth**3, 1.5)


def flame(rng, i):
    """Burning fire. This sound loops."""
    length = 2.0
    n = int(length * RATE)
    spectrum = np.fft.rfft(rng.standard_normal(n))  # a sound that is made from a spectrum loops without a gap
    f = np.fft.rfftfreq(n, 1 / RATE) + 1e-9
    body = np.fft.irfft(spectrum / np.sqrt(1 + (120 / f) ** 4) / (1 + (f / 500) ** 2) ** 0.5, n)
    slow = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) * (f < 14), n)
    return body * (1 + 0.35 * slow / np.abs(slow).max())


def plop(start, end, seconds):
    """A short, soft tone like a bubble, for buttons."""
    pitch = curve([(0, start), (0.35, start * 0.9 + end * 0.1), (1, end)], seconds)
    return (tone(pitch) + 0.2 * tone(2 * pitch)) * swell(seconds, 0.35, 0.8)


def click(rng, i):
    return mix((plop(330, 820, 0.075), 1, 0), (thump(260, 150, 0.012, 0.06), 0.5, 0), (crack(rng, 0.01, 900, 3500), 0.3, 0))


def hover(rng, i):
    return plop(420, 640, 0.04)


def back(rng, i):
    return mix((plop(760, 300, 0.09), 1, 0), (thump(220, 120, 0.015, 0.07), 0.6, 0.05))


def horn(hertz, seconds, length):
    """A cheap toy horn."""
    t = times(length)
    wave = sum(
        tone(np.full(len(t), hertz * k) * (1 + 0.006 * np.sin(2 * np.pi * 6 * t))) / k**1.3
        for k in range(1, int(6500 / hertz))
    )
    return wave * np.clip(t / 0.012, 0, 1) * np.clip((seconds - t) / 0.05 + 1, 0, 1) ** 2


def countdown(rng, i):
    return mix((horn(392, 0.12, 0.2), 0.35, 0), (thump(300, 130, 0.015, 0.1), 0.5, 0))


def go(rng, i):
    return reverb(
        rng,
        mix((horn(784, 0.42, 0.5), 0.3, 0), (horn(588, 0.42, 0.5), 0.22, 0), (crack(rng, 0.05, 900, 6000), 0.6, 0)),
        0.4,
        0.08,
    )


def fanfare(rng, beat, score, chord, crashes):
    """Toy horns that are slightly out of tune, and a drum. `score` and `chord` contain the start of each note in beats, its
    frequency in hertz, and its length in beats. `crashes` contains the beats of the drum."""
    layers = [
        (horn(f * (1 + 0.004 * rng.standard_normal()), n * beat, n * beat + 0.1), 0.3, at * beat)
        for at, f, n in score + chord
    ]
    layers += [(crack(rng, 0.16, 1500, 8000), 0.6, at * beat) for at in crashes]
    layers += [(thump(160, 50, 0.03, 0.3), 1.0, at * beat) for at in crashes]
    return reverb(rng, saturate(mix(*layers), 1.3), 0.6, 0.1)


def win(rng, i):
    """A fanfare for the winner of a match."""
    score = [(0, 392, 0.8), (1, 392, 0.8), (2, 392, 0.8), (3, 523, 2.6), (6, 466, 1.7), (8, 523, 6.5)]
    chord = [(8, 330, 6.5), (8, 392, 6.5), (3, 330, 2.6), (6, 294, 1.7), (8, 131, 6.5), (3, 131, 2), (6, 117, 1.7)]
    return fanfare(rng, 0.115, score, chord, (3, 6, 8))


def point(rng, i):
    """A short fanfare for the winner of a round."""
    score = [
        [(0, 392, 0.8), (1, 523, 0.8), (2, 659, 0.8), (3, 784, 3.5)],
        [(0, 523, 1.3), (2, 523, 0.7), (3, 698, 3.5)],
        [(0, 659, 0.8), (1, 587, 0.8), (2, 523, 0.8), (3, 659, 3.5)],
    ][i]
    chord = [[(3, 523, 3.5), (3, 131, 2)], [(3, 440, 3.5), (3, 175, 2)], [(3, 392, 3.5), (3, 131, 2)]][i]
    return fanfare(rng, 0.1, score, chord, (3,))


def crowd(rng, people, length, late, sing):
    """Mixes many voices. `sing` returns one voice, and is called for each person. The voices begin up to `late` seconds
    after the start."""
    whole = np.zeros(int((length + late + 0.3) * RATE))
    for _ in range(people):
        one = sing()
        one *= rng.uniform(0.3, 1) / np.abs(one).max()
        at = int(rng.uniform(0, late) * RATE)
        whole[at : at + len(one)] += one[: len(whole) - at]
    return whole / np.abs(whole).max()


def cheer(rng, i):
    length = 2.3
    calls = [[(0, "e"), (1, "a")], [(0, "u"), (0.3, "o"), (1, "o")], [(0, "a"), (1, "a")], [(0, "i"), (0.2, "e"), (1, "e")]]

    def one():
        seconds = rng.uniform(1, length)
        base = rng.uniform(170, 430)
        pitch = curve([(0, base * 0.8), (0.2, base * rng.uniform(1, 1.25)), (1, base * rng.uniform(0.7, 0.95))], seconds)
        sound = voice(rng, seconds, pitch, calls[rng.integers(4)], rng.uniform(0.95, 1.3), rough=0.3)
        return sound * swell(seconds, 0.3, 0.6)

    people = crowd(rng, 40, length, 0.35, one)
    hands = np.zeros(len(people))
    for _ in range(260):
        clap = crack(rng, 0.03, rng.uniform(700, 1300), 4500)
        at = rng.integers(0, len(hands) - len(clap))
        hands[at : at + len(clap)] += clap * rng.uniform(0.3, 1)
    whole = people + 0.35 * hands / np.abs(hands).max()
    whole *= curve([(0, 0), (0.12, 1), (0.6, 0.9), (1, 0)], len(whole) / RATE)[: len(whole)]
    return reverb(rng, band_pass(whole, 180, 5500), 0.8, 0.25)


def ooh(rng, i):
    """The audience reacts to a painful hit."""
    length = 1.1

    def one():
        seconds = rng.uniform(0.7, length)
        base = rng.uniform(150, 300) * (1 + 0.1 * i)
        pitch = curve([(0, base * 0.85), (0.25, base * rng.uniform(1.25, 1.45)), (1, base * 0.7)], seconds)
        sound = voice(rng, seconds, pitch, [(0, "u"), (0.25, "o"), (1, "u")], rng.uniform(0.95, 1.2), rough=0.15, breath=0.05)
        return sound * swell(seconds, 0.25, 0.7)

    return reverb(rng, band_pass(crowd(rng, 30, length, 0.12, one), 150, 4000), 0.7, 0.25)


# name: function, number of variants, loudness
SOUNDS = {
    "punch": (punch, 5, HIT),
    "heavy": (heavy, 3, HIT + 2),
    "swing": (swing, 4, SOFT - 2),
    "throw": (throw, 2, SOFT),
    "block": (block, 3, HIT - 2),
    "parry": (parry, 2, HIT - 2),
    "grab": (grab, 2, SOFT + 6),
    "jump": (jump, 5, SOFT - 3),
    "land": (land, 3, SOFT + 4),
    "step": (step, 5, SOFT + 6),
    "hurt": (hurt, 5, VOICE),
    "death": (death, 2, VOICE + 1),
    "fall": (fall, 2, VOICE - 2),
    "explosion": (explosion, 2, HIT + 3),
    "shot": (shot, 3, HIT),
    "pickup": (pickup, 1, SIGNAL + 1),
    "../game/artist/ui/patch/arrived": (arrived, 1, SIGNAL + 1),
    "ice": (ice, 2, HIT - 2),
    "ghost": (ghost, 1, SOFT - 2),
    "boing": (boing, 1, SOFT + 1),
    "glass": (glass, 1, HIT - 2),
    "melon": (melon, 3, HIT),
    "wood": (wood, 2, HIT - 2),
    "rattle": (rattle, 1, SOFT - 2),
    "toot": (toot, 1, SOFT + 1),
    "alarm": (alarm, 1, SOFT - 3),
    "creak": (creak, 2, SOFT + 3),
    "lava": (lava, 1, SOFT - 8),
    "sizzle": (sizzle, 1, HIT + 10),
    "steam": (steam, 1, SOFT + 2),
    "saw": (saw, 1, HIT - 2),
    "flame": (flame, 1, SOFT),
    "click": (click, 1, SIGNAL),
    "hover": (hover, 1, SIGNAL - 7),
    "back": (back, 1, SIGNAL),
    "countdown": (countdown, 1, SIGNAL + 2),
    "go": (go, 1, SIGNAL + 3),
    "win": (win, 1, SIGNAL + 2),
    "point": (point, 3, SIGNAL),
    "cheer": (cheer, 2, SIGNAL - 1),
    "ooh": (ooh, 2, SIGNAL),
}
LOOPS = {"flame", "rattle", "saw", "lava", "sizzle"}
