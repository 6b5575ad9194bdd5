"""Functions from which all sounds are made: tones, noise, voices, envelopes and reverb. Also measures and sets the
loudness. Most functions return an array of samples; durations are in seconds."""
import subprocess

import numpy as np

RATE = 44100


def times(seconds):
    """Returns the time of each sample, in seconds."""
    return np.arange(int(seconds * RATE)) / RATE


def fade(seconds, attack, decay, hold=0.0):
    """Returns an envelope that rises for `attack` seconds, stays at 1 for `hold` seconds, and then loses 60 decibels every
    `decay` seconds."""
    t = times(seconds)
    rise = np.clip(t / max(attack, 1e-4), 0, 1)
    return rise * 10 ** (-3 * np.clip(t - attack - hold, 0, None) / decay)


def swell(seconds, top=0.5, sharp=1.0):
    """Returns a bell-shaped envelope from 0 to 1 and back. `top` is the position of its highest point, from 0 to 1."""
    x = np.linspace(0, 1, int(seconds * RATE))
    x = np.where(x < top, x / top / 2, 0.5 + (x - top) / (1 - top) / 2)
    return np.sin(np.pi * x) ** (2 * sharp)


def curve(points, seconds):
    """Returns a line through points. Each point is a pair of a position, from 0 to 1, and a value."""
    x = np.linspace(0, 1, int(seconds * RATE))
    return np.interp(x, [p[0] for p in points], [p[1] for p in points])


def tone(hertz, phase=0.0):
    """Returns a sine wave. `hertz` contains the frequency for each sample."""
    return np.sin(2 * np.pi * np.cumsum(hertz) / RATE + phase)


def falling_pitch(start, end, seconds, speed):
    """Returns a frequency that falls quickly, as on a drum."""
    return end + (start - end) * np.exp(-times(seconds) / speed)


def band_pass(sound, low, high, order=2):
    """Removes frequencies below `low` and above `high`. Apply envelopes afterwards, because this filter blurs a sharp
    beginning."""
    spectrum = np.fft.rfft(sound, 2 * len(sound))
    f = np.fft.rfftfreq(2 * len(sound), 1 / RATE) + 1e-9
    spectrum *= 1 / np.sqrt(1 + (low / f) ** (2 * order)) / np.sqrt(1 + (f / high) ** (2 * order))
    return np.fft.irfft(spectrum)[: len(sound)]


def noise(rng, seconds, low=20, high=20000, order=2):
    """Returns noise with frequencies between `low` and `high`."""
    n = int(seconds * RATE)
    sound = band_pass(rng.standard_normal(n + 2000), low, high, order)[1000:][:n]
    return sound / (np.sqrt(np.mean(sound**2)) + 1e-9) * 0.3


def moving_noise(rng, seconds, center, width=0.5):
    """Returns noise around a frequency that changes. `center` contains the frequency for each sample, and `width` is
    the distance to both sides in octaves."""
    block, hop = 1024, 256
    n = int(seconds * RATE)
    sound = np.zeros(n + 2 * block)
    source = rng.standard_normal(n + 2 * block)
    window = np.hanning(block)
    f = np.fft.rfftfreq(block, 1 / RATE) + 1e-9
    for start in range(0, n + block, hop):
        middle = center[min(max(start - block // 2, 0), n - 1)]
        shape = np.exp(-0.5 * (np.log2(f / middle) / width) ** 2)
        sound[start : start + block] += window * np.fft.irfft(
            np.fft.rfft(source[start : start + block] * window) * shape
        )
    sound = sound[block : block + n]
    return sound / (np.sqrt(np.mean(sound**2)) + 1e-9) * 0.3


VOWELS = {  # resonance frequencies of the throat, in hertz
    "a": (760, 1150, 2500, 3500),
    "e": (540, 1800, 2500, 3500),
    "i": (290, 2250, 3000, 3700),
    "o": (500, 860, 2450, 3400),
    "u": (310, 800, 2250, 3300),
    "uh": (630, 1180, 2400, 3400),
    "er": (480, 1330, 1700, 3300),
}


def voice(rng, seconds, pitch, vowels, size=1.15, rough=0.3, breath=0.02, bright=1.0):
    """Returns a singing voice. `pitch` contains the frequency for each sample. `vowels` contains pairs of a position, from 0
    to 1, and a vowel. A larger `size` makes the voice sound smaller, like that of a child."""
    n = int(seconds * RATE)
    wander = np.cumsum(rng.standard_normal(n)) / np.sqrt(RATE)
    pitch = pitch * (1 + 0.02 * rough * np.sin(2 * np.pi * 23 * times(seconds)) + 0.01 * wander)
    phase = 2 * np.pi * np.cumsum(pitch) / RATE
    rings = [curve([(x, VOWELS[v][i] * size) for x, v in vowels], seconds) for i in range(4)]

    def throat(f):
        return sum(
            level / np.sqrt(1 + ((f - ring) / (50 + ring * 0.045)) ** 2)
            for ring, level in zip(rings, (1, 0.75, 0.5, 0.35))
        )

    sound = np.zeros(n)
    for k in range(1, int(9000 / pitch.min())):
        f = k * pitch
        sound += np.where(f < 9000, throat(f) * k ** -(1.15 - 0.35 * bright), 0) * np.sin(k * phase + k * k * 0.4)
    # A rough voice also vibrates at half the pitch.
    sound *= 1 + rough * np.sin(phase / 2)
    air = noise(rng, seconds, 900 * size, 4500 * size, 4)
    return sound + breath * air * np.abs(sound).max() * 3


def reverb(rng, sound, seconds, level, low=150, high=5000):
    """Adds reverb, which lasts for `seconds` after the sound."""
    tail = noise(rng, seconds, low, high) * fade(seconds, 0.004, seconds)
    n = len(sound) + len(tail)
    wet = np.fft.irfft(np.fft.rfft(sound, n) * np.fft.rfft(tail, n), n)
    wet *= level * np.abs(sound).max() / (np.abs(wet).max() + 1e-9)
    wet[: len(sound)] += sound
    return wet


def saturate(sound, drive):
    """Makes a sound louder by saturation: limits its peaks softly. A higher `drive` has a stronger effect."""
    return np.tanh(sound / np.abs(sound).max() * drive) / np.tanh(drive)


def mix(*layers):
    """Mixes several sounds. Each layer consists of a sound, its volume and its start in seconds."""
    end = max(len(s) + int(at * RATE) for s, _, at in layers)
    sound = np.zeros(end)
    for s, level, at in layers:
        start = int(at * RATE)
        sound[start : start + len(s)] += s * level
    return sound


def weight_by_hearing(sound):
    """Returns the sound in mono, with each frequency as loud as people hear it."""
    if sound.ndim == 2:
        sound = sound.mean(axis=1)
    spectrum = np.fft.rfft(sound, len(sound) + RATE)
    f = np.fft.rfftfreq(len(sound) + RATE, 1 / RATE) + 1e-9
    shelf = 10 ** (4 / 20 / (1 + (1500 / f) ** 2))
    return np.fft.irfft(spectrum * shelf / np.sqrt(1 + (80 / f) ** 4), len(sound) + RATE)


def loudness(sound):
    """Returns the loudness of the loudest tenth of a second, in decibels relative to full scale. This shows how hard a hit
    sounds."""
    width = RATE // 10
    power = np.convolve(np.pad(weight_by_hearing(sound) ** 2, (width, 0)), np.ones(width) / width, "valid").max()
    return 10 * np.log10(power + 1e-12)


def average_loudness(sound):
    """Returns the average loudness of the whole sound, in decibels relative to full scale. Used for music."""
    return 10 * np.log10((weight_by_hearing(sound) ** 2).sum() / len(sound) + 1e-12)


def set_loudness(sound, level, measure=loudness, ceiling=0.89):
    """Changes the volume until the sound has the loudness `level`. Limits high peaks softly instead of clipping them."""
    sound = sound - sound.mean(axis=0)
    for _ in range(4):
        sound = sound * 10 ** ((level - measure(sound)) / 20)
        over = np.abs(sound) > ceiling * 0.7
        knee = ceiling * 0.7
        sound = np.where(
            over, np.sign(sound) * (knee + ceiling * 0.3 * np.tanh((np.abs(sound) - knee) / (ceiling * 0.3))), sound
        )
    return sound


def trim(sound, floor=0.0015, ending=0.02):
    """Removes the silence at the end, and adds a short fade-out."""
    last = np.nonzero(np.abs(sound) > floor * np.abs(sound).max())[0][-1]
    sound = sound[: last + 1].copy()
    n = min(int(ending * RATE), len(sound) // 2)
    sound[-n:] *= np.linspace(1, 0, n)
    return sound


def save(path, sound, quality=5):
    channels = 1 if sound.ndim == 1 else sound.shape[1]
    data = (np.clip(sound, -1, 1) * 32767).round().astype("<i2").tobytes()
    subprocess.run(
        [
            "oggenc",
            "-Q",
            "-r",
            "-B",
            "16",
            "-C",
            str(channels),
            "-R",
            str(RATE),
            "-q",
            str(quality),
            "-s",
            "1",
            "-o",
            path,
            "-",
        ],
        input=data,
        check=True,
    )
