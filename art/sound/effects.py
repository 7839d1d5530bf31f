#!/usr/bin/env python3
"""The sound effects of Brontavel: one function for each file.

    art/sound/effects.py                       makes every effect in assets/res/Sound/EffectSound/
    art/sound/effects.py Item_Coin Voice_Cat   makes those whose names contain these words

A function returns its samples as a list of numbers. It puts layers together
with mix(), each made by one of the tools below: tone, noise, bell, drip,
splash, whoosh, thump, say for voices, notes and band for real instruments.
Pitches are in Hz or names such as "F#5"; a tuple of pitches is a glide.
Loudness, fades and the file itself are the business of save().
"""
import array
import math
import random
import re
import subprocess
import sys
import tempfile
import wave
from concurrent.futures import ProcessPoolExecutor
from pathlib import Path

import music
from music import bass, comp, drums, tune

RATE = 44100
PEAK = 10 ** (-3 / 20)
FOLDER = music.SOUNDS / "EffectSound"

# Decibels above the peak that all share. Cries are shrill: among the other voices they are softer.
TRIM = {
    "EffectSound_OpenBox_Start": 3, "Voice_Cat_Damage_1": -3.3, "Voice_Cat_Damage_2": -2.4,
    "Voice_Cat_GameOver_1": -2.5, "Voice_Dog_Damage_2": -2.7, "Voice_Dog_GameOver_1": -1.4, "Voice_Dog_Skill": -1.6,
    "Voice_Vuzo_Lookout": -1.4, "ABM_MainMenu": -9,
}


# ---- tools -------------------------------------------------------------------

def hz(pitch):
    if isinstance(pitch, str):
        letter, mark, octave = re.fullmatch(r"([A-G])([#b]?)(\d)", pitch).groups()
        step = music.NOTES[letter] + {"#": 1, "b": -1, "": 0}[mark]
        return 440 * 2 ** ((step - 9) / 12 + int(octave) - 4)
    return pitch


def glide(points, place):
    """The value at `place` (0 to 1) of a row of values, gliding evenly from one to the next."""
    if not isinstance(points, tuple):
        return hz(points)
    place *= len(points) - 1
    step = min(int(place), len(points) - 2)
    low, high = hz(points[step]), hz(points[step + 1])
    return low * (high / low) ** (place - step)


def tone(pitch, length, level=1., attack=.003, ring=None, partials=(1,), shake=(0, 0), growl=(0, 0)):
    """A tone that dies away in `ring` seconds; 0 holds it. `partials` are the levels of its harmonics,
    `shake` is (speed, depth) of a vibrato, `growl` is (ratio, depth) of a frequency modulation."""
    size, phase, out = int(length * RATE), 0., []
    fade = math.exp(-6.9 / ((ring or length) * RATE)) if ring != 0 else 1
    power, rise, fall = level, attack * RATE, .012 * RATE
    for i in range(size):
        if i % 16 == 0:
            vibrato = 1 + shake[1] * math.sin(math.tau * shake[0] * i / RATE)
            step = glide(pitch, i / size) * vibrato * math.tau / RATE
        phase += step
        angle = phase + (growl[1] * math.sin(phase * growl[0]) if growl[1] else 0)
        value = sum(part * math.sin(angle * (k + 1)) for k, part in enumerate(partials) if part)
        power *= fade
        out.append(value * power * min(1, i / rise, (size - i) / fall))
    return out


def noise(length, centre, level=1., attack=.003, ring=None, width=.5):
    """Noise around a pitch; a small `width` whistles, a large one hisses."""
    size, low, band, out = int(length * RATE), 0., 0., []
    fade = math.exp(-6.9 / ((ring or length) * RATE)) if ring != 0 else 1
    power, rise, fall = 1., attack * RATE, .012 * RATE
    for i in range(size):
        if i % 16 == 0:
            turn = 2 * math.sin(math.pi * min(glide(centre, i / size), 7000) / RATE)
        low += turn * band
        band += turn * (random.uniform(-1, 1) - low - width * band)
        power *= fade
        out.append(band * power * min(1, i / rise, (size - i) / fall))
    return loud(level, out)


def mix(*layers):
    """Layers played together. A pair (seconds, layer) starts later."""
    placed = [layer if isinstance(layer, tuple) else (0, layer) for layer in layers]
    out = [0.] * max(int(at * RATE) + len(layer) for at, layer in placed)
    for at, layer in placed:
        start = int(at * RATE)
        for i, value in enumerate(layer, start):
            out[i] += value
    return out


def loud(level, layer):
    """A layer brought to a peak level, so that layers of different tools can be weighed."""
    peak = max(map(abs, layer)) or 1
    return [value * level / peak for value in layer]


def press(layer, drive=2.5):
    """Pushes a layer into soft saturation: it gets louder at the same peak, and small speakers carry it."""
    return [math.tanh(value) for value in loud(drive, layer)]


def swell(layer):
    """Rises to the middle and falls again."""
    return [value * math.sin(math.pi * i / len(layer)) ** 1.5 for i, value in enumerate(layer)]


def row(make, pitches, gap):
    """The same sound on a row of pitches."""
    return mix(*((i * gap, make(pitch)) for i, pitch in enumerate(pitches.split())))


class Loop(list):
    """Samples that are played round and round; save() leaves their ends alone."""


def loop(length, *layers):
    """A loop: what rings past its end is heard at its start."""
    out, size = Loop([0.] * int(length * RATE)), int(length * RATE)
    for i, value in enumerate(mix(*layers)):
        out[i % size] += value
    return out


def held(pitch, length, level, partials=(1,), growl=(0, 0)):
    """A steady tone for a loop of whole cycles: its fade-out is folded over its fade-in."""
    return tone(pitch, length + .012, level, .012, 0, partials, growl=growl)


def bell(pitch, length=.5, level=1.):
    """A small metal bar: harmonics that are none."""
    base = hz(pitch)
    return mix(*(tone(base * ratio, length, level * power, .001, length * ring)
                 for ratio, power, ring in ((1, 1, 1), (2.76, .45, .55), (5.4, .25, .3), (8.93, .1, .15))
                 if base * ratio < 16000))


def drip(pitch=700, length=.09, level=1.):
    """A bubble: a short tone that slides up."""
    return tone((pitch, pitch * 1.25, pitch * 2), length, level, .002, length * 1.3)


def splash(length=.5, level=1., pitch=1500, drops=8):
    """Water: a slap, a spray that sinks, and drops that fall back."""
    spray = press(mix(noise(length * .35, (pitch * .7, pitch * .3), 1, .002, length * .35, 1.2),
                      noise(length, (pitch * 2.4, pitch), .8, .012, length, .9)), 2)
    falling = ((random.uniform(.1, .75) * length, drip(random.uniform(500, 1500), random.uniform(.03, .07),
                                                       random.uniform(.1, .3))) for _ in range(drops))
    return loud(level, mix(spray, *falling))


def whoosh(centre, length, level=1., width=.6):
    return loud(level, swell(noise(length, centre, 1, .01, 0, width)))


def thump(pitch=140, length=.25, level=1.):
    """A soft blow: a low tone that drops, with a short knock."""
    body = tone((pitch * 2, pitch, pitch * .55), length, 1, .001, length * 1.1, (1, .45, .3, .15))
    return loud(level, press(mix(body, noise(.03, 1800, .5, .001, .03, 1)), 1.8))


def hall(samples, size=40, amount=.3, tail=.5):
    """Reverberation, by sox."""
    wet = sox(samples, "pad", 0, tail, "reverb", "-w", 60, 40, size, 100, 8)
    return mix(samples, loud(amount * max(map(abs, samples)), wet))


def sox(samples, *effect):
    raw = ["-t", "f32", "-r", str(RATE), "-c", "1", "-"]
    return pipe(["sox", *raw, *raw, *map(str, effect), "remix", "-"], array.array("f", loud(.5, samples)).tobytes())


def pipe(command, data=None):
    """The samples that a command writes to its output."""
    done = subprocess.run(list(map(str, command)), input=data, capture_output=True, check=True)
    return array.array("f", done.stdout).tolist()


def band(key, tempo, chords, *parts, beats=4, length=2.):
    """Real instruments: a score as in music.py, whose parts have their text in `every`."""
    tonic, mode = key.split()
    piece = music.Piece("jingle", music.Key(music.NOTES[tonic], music.MODES[mode]), tempo, ["A"], {"A": chords},
                        parts, beats, loops=False)
    with tempfile.TemporaryDirectory() as room:
        samples = pipe(["ffmpeg", "-v", "error", "-i", music.record(piece, Path(room)), "-af",
                        "volume=8dB,alimiter=limit=.7:attack=3:release=60:level=0", "-ac", 1, "-f", "f32le", "-"])
    samples = samples[:int(length * RATE)]
    fall = min(int(.5 * RATE), len(samples) // 3)
    for i in range(fall):
        samples[-1 - i] *= math.sin(math.pi / 2 * i / fall)
    return loud(1, samples)


def notes(instrument, degrees, gap=.07, length=.7, octave=5, key="D major", room=.3):
    """A quick run of notes in equal steps."""
    count = len(degrees.split())
    return band(key, 60 / gap, "I", tune(instrument, octave=octave, room=room, hold=4, every=degrees), beats=count,
                length=length)


# ---- voices ------------------------------------------------------------------
# They babble: syllables without words. "nya 0>5 .2" is the syllable nya, gliding
# from the voice's own pitch up five semitones, in a fifth of a second.

VOWELS = {"a": (820, 1250, 2700), "e": (520, 1900, 2600), "i": (300, 2350, 3100), "o": (480, 860, 2500),
          "u": (330, 720, 2300)}
GLIDES = {"y": (280, 2400, 3100), "w": (310, 650, 2200), "r": (400, 1250, 1650), "l": (380, 1100, 2700),
          "m": (260, 950, 2200), "n": (270, 1500, 2500)}
BURSTS = {"b": (500, .012), "p": (900, .02), "d": (2600, .014), "t": (3800, .02), "k": (1900, .025),
          "g": (1500, .015), "h": (1300, .07), "f": (4500, .09), "s": (6000, .08)}

#       pitch, size of the mouth, roughness, vibrato
CAT = (400, 1.26, .01, .014)
DOG = (225, 1.06, .06, .008)
VUZO = (150, .88, .03, .028)


def say(voice, text):
    pitch, size, rough, vibrato = voice
    frames, air, now = [], [], 0.               # every 3 ms: pitch, level and formants
    for syllable in text.split(","):
        sound, bend, length = syllable.split()
        start, _, end = bend.partition(">")
        start, end, length = float(start), float(end or start), float(length)
        spans = [(letter, .045 if letter in GLIDES else .022 if letter in BURSTS else 0) for letter in sound]
        rest = max(.05, length - sum(span for _, span in spans)) / sum(letter in VOWELS for letter in sound)
        done = 0.
        for letter, span in spans:
            span = span or rest
            if letter in BURSTS:
                centre, hiss = BURSTS[letter]
                air.append((now + done, noise(hiss + .02, centre * size, .35, .003, hiss * 1.6, .8)))
            shape = VOWELS.get(letter) or GLIDES.get(letter) or (frames[-1][2] if frames else VOWELS["a"])
            if letter in VOWELS:
                air.append((now + done, noise(span, shape[1] * size, .05, .02, 0, .6)))
            power = 1 if letter in VOWELS else .4 if letter in GLIDES else 0
            for _ in range(round(span / .003)):
                place = min(1, done / length)
                steps = start + (end - start) * place - 2.5 * math.exp(-done / .02)      # the voice scoops up
                frames.append([pitch * 2 ** (steps / 12), power * (1 - .75 * place ** 1.3), shape])
                done += .003
        now += done
        for frame in frames[-4:]:
            frame[1] = 0                        # a short gap keeps the syllables apart
    return mix(voiced(frames, size, rough, vibrato), *air)


def voiced(frames, size, rough, vibrato):
    """Harmonics under moving formants."""
    hop, phase, out = int(.003 * RATE), 0., []
    power, shape, levels = 0., [pitch * size for pitch in frames[0][2]], {}
    for number, (note, aim, target) in enumerate(frames + [(frames[-1][0], 0, frames[-1][2])] * 12):
        time = number * .003
        note *= 1 + vibrato * math.sin(math.tau * 6.2 * time) * min(1, time * 4) + random.uniform(-1, 1) * rough * .12
        power += (aim - power) * .35
        shape = [old + (new * size - old) * .28 for old, new in zip(shape, target)]
        before, levels = levels, {}
        for k in range(1, int(min(60, 9000 / note)) + 1):
            gain = sum(height / (1 + ((k * note - centre) / (width * size)) ** 2)
                       for centre, width, height in zip(shape, (110, 150, 260), (1, .65, .4)))
            levels[k] = power * (gain + .02) / k ** .2 * (1 + rough * random.uniform(-2, 2))
        step = math.tau * note / RATE
        for i in range(hop):
            phase += step
            part = i / hop
            out.append(sum((before.get(k, 0) * (1 - part) + level * part) * math.sin(k * phase + k * k * .3)
                           for k, level in levels.items()))
    return loud(1, out)


# ---- buttons, windows, menus -------------------------------------------------

def EffectSound_Button_Common():
    return mix(tone((560, 880), .1, 1, .005, .1, (1, .12)), noise(.012, 2600, .15, .002, .012, 1))


def EffectSound_Button_Card():
    return mix(noise(.045, (4200, 2400), .35, .004, .05, .8), tone(("A5", "C#6"), .08, .8, .004, .085, (1, .1)))


def EffectSound_Button_MenuClick():
    return mix(tone(("D5", "E5"), .06, .8, .004, .07), (.045, tone(("A5", "B5"), .08, 1, .004, .08)))


def EffectSound_WindowClose():
    return mix(whoosh((2600, 600), .12, .45), (.04, tone((620, 310), .1, 1, .005, .1)))


def EffectSound_SlideUI():
    return whoosh((500, 2600, 1200), .3)


def EffectSound_Popup_Reward():
    return mix(loud(.8, notes("harp", "1 3 5 1' 3' 5'", .05, 1.3)), (.28, noise(.5, 6500, .06, .05, .5, 1)),
               (.28, loud(.7, notes("glockenspiel", "5 1' 3'", .075, 1.1, octave=6))))


def EffectSound_Popup_cannot():
    wood = (1, .2, .45, .1, .2)
    return mix(tone("A4", .11, .9, .004, .16, wood), (.125, tone(("F4", "E4"), .18, 1, .004, .25, wood)))


def EffectSound_WorldMap():
    paper = mix(noise(.12, (1500, 4200), .5, .02, .2, .8), (.1, noise(.16, (3800, 2000), .4, .02, .2, .8)))
    return mix(paper, (.1, loud(.9, notes("harp", "1 2 3 5 6 1' 2'", .045, .8))))


def EffectSound_TouchCharacter():
    return mix(tone((480, 1150, 900), .17, 1, .006, .3, (1, .25), shake=(20, .03)), (.12, drip(1000, .09, .6)),
               (.15, bell("A6", .3, .25)))


def ABM_MainMenu():
    """Waves run up the harbour's beach, and the sea behind them is never quite still."""
    def wave(power):
        return mix(noise(11, (1000, 400), power, 1.8, 16, 1.3), (.8, noise(6, (4500, 2000), power * .12, 1, 6, 1)))
    sea = ((at, whoosh((450, 700, 450), 12, .18, 1.3)) for at in range(0, 41, 5))
    waves = ((1, .8), (6.5, .6), (13.1, .9), (19.8, .7), (25.2, .8), (30.4, 1), (36.6, .6))
    return loop(1764 * music.FRAME / RATE, *sea, *((at, wave(power)) for at, power in waves))


# ---- rewards, shop, summoning ------------------------------------------------

def EffectSound_LevelUp():
    return band("D major", 150, "bVI bVII I -", tune("trumpet", 0, 4, room=.5, every="1' 1' 2' 2' 3' - - -"),
                comp("brass", -4, low=57, room=.5, hold=.9, every="x x x x X - - -"),
                comp("glockenspiel", -5, low=86, room=.5, every=". . . . a b c d"),
                drums("orchestra", -4, every="""snare o o x x X . . .
                                                crash . . . . X . . .
                                                kick  x . x . X . . ."""), length=2.1)


def EffectSound_Buy():
    return mix(noise(.03, 1800, .5, .001, .03, 1), (.05, thump(260, .07, .6)), (.09, bell("E6", .5, .8)),
               (.16, bell("B6", .6, .7)), (.2, row(lambda pitch: bell(pitch, .2, .25), "F#7 E7 G#7", .04)))


def EffectSound_Summon():
    """Hums on until the summoned one appears."""
    pad = band("D major", 100, "Iadd9", comp("halo pad", low=57, hold=1, room=.6, every="x"), length=4.6)
    return loop(2.4, notes("harp", "1 5 1' 2' 3' 5' 3' 2' 1' 5 6 1' 2' 6' 2' 1'", .15, 4.6, room=.6), loud(.5, pad),
                *((at, bell(pitch, .5, .12)) for at, pitch in ((.3, "A6"), (.9, "D7"), (1.5, "E7"), (2.1, "B6"))))


def EffectSound_SummonSuccess():
    return mix(whoosh((600, 5000), .3, .4), (.2, band(
        "D major", 150, "IV V I -", tune("horns", 0, 4, room=.6, every="6 - 7 - 1' - - -"),
        comp("brass", -3, low=57, room=.5, every="x - x - X - - -"), comp("oohs", -4, low=62, room=.7, every="x"),
        comp("harp", -4, low=62, hold=3, every="a b c d e f g h"),
        drums("orchestra", -4, every="""crash . . . . X . . .
                                        snare o x o x X . . ."""), length=2.1)))


def EffectSound_SummonFairyResault():
    return mix(notes("celesta", "1 2 3 5 6 1' 2' 3' 5'", .05, 1.3, room=.6),
               (.4, bell("D7", .8, .3)), (.46, bell("A7", .7, .15)), (.1, noise(.7, 6500, .05, .2, .7, 1)))


def EffectSound_OpenBox_Start():
    creak = tone((90, 130, 105, 150), .26, .35, .02, 0, (1, .8, .7, .6, .5, .4), growl=(2, 1.5))
    return mix(creak, (.24, thump(150, .16, .8)), (.28, loud(.9, notes("harp", "5 1' 3' 5' 1''", .045, 1.1))),
               (.45, loud(.4, notes("glockenspiel", "5 1' 3'", .05, .8, octave=6))))


def EffectSound_GetItem():
    return mix(drip(520, .09, .9), (.04, bell("A6", .35, .6)), (.1, bell("D7", .42, .6)))


def EffectSound_Aquarium_CoinDrop():
    return mix(bell("C#7", .28, .7), (.05, bell("F#7", .25, .4)), (.12, drip(420, .13, .9)), (.2, drip(800, .07, .4)))


def EffectSound_Aquarium_DeleteFish():
    return mix(*((i * .055, drip(1100 - 110 * i, .1, .9 - .07 * i)) for i in range(7)), (.1, splash(.4, .5, 1100)))


# ---- the sea map -------------------------------------------------------------

def EffectSound_SettingGoal():
    return mix(thump(330, .09, 1), (.05, drip(620, .1, .7)), (.12, drip(930, .08, .35)))


def EffectSound_FootstepWater():
    """Two wading steps, round and round."""
    step = lambda pitch: mix(drip(pitch * .35, .06), splash(.28, .4, pitch, 4), (.07, drip(pitch * .5, .06, .4)))
    return loop(.84, step(1300), (.42, step(1600)))


def EffectSound_Goal():
    return mix(notes("marimba", "5 1' 3'", .09, .8), (.18, loud(.35, notes("glockenspiel", "3'", .1, .7))))


def EffectSound_FindBox():
    """The motif of the music, very fast."""
    return mix(thump(190, .12, .5), (.04, notes("harp", "5, 1 2 5 3", .085, 1.3)),
               (.38, loud(.5, notes("glockenspiel", "3 5 1'", .06, 1, octave=6))))


def EffectSound_Teleport():
    return hall(mix(tone((180, 500, 1900), .55, .6, .05, 0, (1, .4, .2), (26, .05)), whoosh((400, 6000), .6, .5, .4),
                    (.5, bell("D7", .4, .5)), (.55, bell("A7", .4, .3))), 50, .25, .4)


def EffectSound_WaterPortal():
    whirl = (300, 900, 380, 1200, 480, 1600, 700, 2200)
    return mix(whoosh(whirl, 1.1, .8, .3), tone((110, 300), .95, .3, .1, 0, (1, .5), (9, .12)),
               *((.08 * i + .1, drip(350 + 90 * i, .1, .45)) for i in range(11)))


# ---- fishing -----------------------------------------------------------------

def EffectSound_Fishing_Biting_Alarm():
    return mix(*((at, bell("A6", .16, 1)) for at in (0, .07, .14, .34, .41, .48)), (0, drip(400, .1, .5)))


def ratchet(count, gap, pitch=2600, level=.5):
    """The clicks of a reel that turns faster and faster."""
    return mix(*((sum(gap * .97 ** j for j in range(i)), noise(.012, pitch + 25 * i, level, .001, .012, .5))
                 for i in range(count)))


def EffectSound_Fishing():
    return press(mix(ratchet(14, .022), whoosh((500, 2400), .26, .5),
                     (.2, splash(.32, .9, 1500)), (.2, drip(380, .12, .6))), 1.8)


def EffectSound_Fishing2():
    return press(mix(ratchet(17, .02, 3000), whoosh((700, 3000), .3, .5),
                     (.24, splash(.3, .9, 1900)), (.24, drip(520, .12, .6))), 1.8)


def EffectSound_GetFish():
    return mix(drip(330, .13, .9), splash(.34, .8, 1500), (.05, loud(.75, notes("marimba", "1 3 5 1'", .055, .5))),
               (.2, drip(900, .1, .6)))


def EffectSound_ComboShot():
    return mix(drip(420, .12, .9), splash(.34, .7, 1900), (.04, loud(.75, notes("marimba", "3 5 1' 3' 5'", .048, .5))),
               (.2, loud(.45, notes("glockenspiel", "1' 3' 5'", .045, .5, octave=6))), (.24, drip(1300, .1, .4)))


def EffectSound_Fishing_Trash():
    can = mix(*(tone(pitch, .3, power, .001, .25) for pitch, power in ((410, 1), (733, .6), (1190, .5), (1720, .3))))
    return mix(can, noise(.05, 1500, .5, .001, .05, 1),
               (.14, tone(("E4", "Eb4", "B3"), .36, .7, .03, 0, (1, .6, .4, .2), (7, .02))))


def EffectSound_Item_Coin():
    return row(lambda pitch: bell(pitch, .32, 1), "F#6 B6 F#7", .05)


def EffectSound_Item_Dia():
    return mix(row(lambda pitch: bell(pitch, .5, .8), "A6 E7 C#7 A7", .055), (.1, noise(.35, 6800, .06, .05, .35, 1)))


def EffectSound_Item_Potion():
    return mix(drip(300, .12), (.12, drip(360, .12)), (.24, drip(440, .12)),
               (.32, loud(.7, notes("vibraphone", "1 3 5 1'", .05, .6))))


def EffectSound_TimePlus():
    tick = lambda pitch: mix(noise(.02, pitch, .8, .001, .02, .3), tone(pitch * .6, .03, .5, .001, .03))
    return mix(tick(2400), (.11, tick(1900)), (.22, bell("D6", .3, .7)), (.3, bell("A6", .45, .8)))


def EffectSound_Item_Card():
    return mix(noise(.05, (4800, 2500), .7, .004, .06, .8), (.07, noise(.05, (3200, 5200), .6, .004, .06, .8)),
               (.13, bell("E6", .35, .8)), (.17, bell("B6", .35, .5)))


def EffectSound_WarningGameOver():
    """Health is low."""
    beep = lambda pitch: mix(tone(pitch, .2, .6, .004, .3, (1, .15, .2)), bell(pitch, .2, .4))
    return mix(beep("A5"), (.17, beep("F5")), (.5, beep("A5")), (.67, beep("F5")))


# ---- what goes wrong in the water --------------------------------------------

def blast(length, pitch=75, level=1.):
    return loud(level, press(mix(thump(pitch, length * .6, .8), noise(length, (2000, 300), 1.8, .002, length, 1.3),
                                 noise(length * .5, (5000, 1500), 1, .001, length * .5, 1)), 3))


def EffectSound_Hit_RobotFish():
    return mix(blast(.7), *((random.uniform(.05, .4), bell(random.uniform(700, 2200), .25, .22)) for _ in range(7)))


def EffectSound_PoisonFish():
    return mix(press(tone((290, 400, 230, 330, 180), .38, 1, .02, .6, (1, .6, .4, .2), (15, .06)), 1.5),
               *((.05 + .07 * i, drip(420 + 90 * (i % 3), .09, .6)) for i in range(4)))


def EffectSound_Ink():
    drops = ((random.uniform(.15, .45), drip(random.uniform(250, 500), .08, .35)) for _ in range(5))
    return mix(press(mix(noise(.25, (2400, 400), 1.6, .002, .28, 1.2), thump(150, .18, .6)), 2.5),
               (.1, noise(.25, (700, 280), .5, .02, .3, .7)), *drops)


def EffectSound_Shock():
    """Buzzes as long as the angler is stunned."""
    buzz = [value * (.55 + .45 * math.sin(math.tau * 15 * i / RATE)) for i, value in
            enumerate(held(110, 1, .5, (1, .2, .8, .2, .7, .2, .6, .2, .5, .1, .4), (3, 1.2)))]
    sparks = [(random.uniform(0, 1), noise(.025, random.uniform(3000, 6500), random.uniform(.3, 1), .001, .03, .8))
              for _ in range(26)]
    return loop(1, buzz, *sparks)


def EffectSound_VampireBite():
    return mix(noise(.05, 1900, .9, .001, .05, .8), thump(240, .08, .8), (.09, noise(.06, 1300, .9, .001, .06, .8)),
               (.12, tone((1700, 2300, 1500), .18, .4, .01, 0, (1, .5), (30, .04))))


# ---- pets and skills ---------------------------------------------------------

def EffectSound_SummonPet():
    return mix(drip(300, .14, .9), noise(.1, (900, 3500), .35, .01, .15, 1),
               (.08, loud(.8, notes("glockenspiel", "1 3 5 1' 5'", .05, .8, octave=6))),
               (.4, tone((1500, 2100, 1800), .12, .35, .01, 0, (1, .3))),
               (.54, tone((1700, 2500), .12, .35, .01, 0, (1, .3))))


def EffectSound_Fairy_BlueSlime():
    return mix(tone((300, 760, 360, 900, 520), .42, 1, .02, .6, (1, .35, .1)),
               (.05, noise(.3, (500, 1400), .25, .05, .3, .3)), (.36, drip(700, .11, .7)))


def EffectSound_Pet_TovelHeal():
    return mix(loud(.9, notes("harp", "1 3 5 6 1' 3' 5' 6'", .055, 1.2, room=.6)),
               (.1, loud(.5, band("D major", 200, "I6", comp("oohs", low=62, room=.7, every="x"), length=1.1))),
               (.5, bell("F#7", .5, .15)))


def EffectSound_SkillStart():
    """Charges, then lightning strikes."""
    charge = tone((160, 900), .36, .35, .08, 0, (1, .6, .4, .3), (30, .04))
    crack = mix(noise(.09, (6500, 1500), 1, .001, .1, 1), (.05, noise(.07, (5000, 900), .8, .001, .1, 1)))
    return mix(charge, whoosh((500, 5000), .42, .4), (.38, crack), (.4, blast(.9, 60, .9)))


# ---- stage bosses ------------------------------------------------------------

def EffectSound_BossGauge():
    return mix(tone((220, 880), .22, .7, .01, 0, (1, .4, .3), (22, .03)),
               (.2, bell("A6", .35, .8)), (.2, thump(200, .12, .5)))


def EffectSound_WarningBoss():
    siren = tone(("A4", "E5", "A4", "E5", "A4"), 1.7, .45, .03, 0, (1, .5, .45, .3, .25, .15))
    return mix(siren, band("D minor", 140, "i bII i -",
                           comp("brass", 0, low=50, room=.4, hold=.7, every="X . X . X - - -"),
                           bass("timpani", -1, low=38, every="1 . 1 . 1 . . ."),
                           drums("orchestra", -4, every="""kick  X . X . X . . .
                                                           crash . . . . X . . ."""), length=2.1))


def EffectSound_ShowBossHPBar():
    ticks = ((.22 + .045 * i, tone(330 * 2 ** (i / 12), .05, .3 + .02 * i, .002, .06, (1, 0, .3))) for i in range(13))
    return mix(blast(.5, 80, .9), *ticks, (.8, bell("A5", .3, .5)))


def EffectSound_Fishing_Biting_Loop():
    """The reel runs while the boss pulls."""
    clicks = [(i / 20, noise(.014, 2300 + 500 * (i % 2), .7, .001, .014, .4)) for i in range(20)]
    line = [value * (.7 + .3 * math.sin(math.tau * 2 * i / RATE)) for i, value in
            enumerate(held(330, 1, .2, (1, .3, .2)))]
    return loop(1, line, *clicks)


def EffectSound_Boss_TouchButton():
    return press(mix(thump(260, .12), noise(.05, 2400, 1.2, .001, .05, 1)), 2.2)


def EffectSound_Boss_Damage1():
    return press(mix(noise(.12, (3500, 900), 1.8, .001, .13, 1), thump(160, .22), (.05, splash(.3, .5, 1300))), 2.5)


def EffectSound_Boss_Damage2():
    yelp = tone((700, 950, 480), .22, .5, .01, .4, (1, .6, .4), (28, .05))
    return press(mix(noise(.1, (4500, 1300), 1.8, .001, .11, 1), thump(200, .18), (.05, yelp)), 2.5)


def EffectSound_BossHit_Miss():
    return mix(whoosh((900, 3200, 700), .22, .8, .4),
               (.18, tone((620, 260), .28, .8, .01, .4, (1, .4, .2), (16, .05))))


def cry(pitches, length, rough, hiss, partials=(1, .7, .5, .4, .3, .2)):
    """The last cry of a boss, and the splash as it gives in."""
    voice = tone(pitches, length, 1, .05, length * 2.2, partials, (7, .03), rough)
    return hall(press(mix(loud(.8, voice), loud(.3, swell(noise(length, hiss, 1, .05, 0, .7))),
                          (length * .75, splash(.6, .9, 1000, 12)), (length * .75, thump(100, .3, .8))), 2), 60, .2, .4)


def EffectSound_Boss_Dead_1():
    return cry((190, 330, 240, 110), .75, (.5, 1.3), (900, 400))


def EffectSound_Boss_Dead_3():
    return cry((260, 520, 430, 160), .7, (1.5, .9), (1500, 500))


def EffectSound_Boss_Dead_6():
    return cry((420, 640, 380, 600, 330, 480, 200), .75, (2, 1.1), (2600, 900), (1, .5, .6, .2))


def EffectSound_Boss_Dead_7():
    return cry((430, 330, 560, 210), 1., (.25, .8), (1200, 500), (1, .4, .25, .1))


def EffectSound_Boss_Dead_14():
    return cry((95, 150, 120, 55), .9, (3.3, 2.4), (2800, 700), (1, .6, .7, .5, .5, .4))


def EffectSound_Boss_Dead_15():
    return cry((150, 420, 340, 390, 120), 1.1, (.5, 1.5), (1900, 500))


# ---- the world boss ----------------------------------------------------------

def EffectSound_WB_Atk_Slide():
    """A tentacle ploughs through the water until it is gone."""
    wake = lambda shift: swell(noise(.8, (400 + shift, 1100 + shift, 450 + shift), 1, .1, 0, 1))
    return loop(1.2, loud(.8, wake(0)), (.4, loud(.8, wake(200))), (.8, loud(.8, wake(90))),
                *((random.uniform(0, 1.2), drip(random.uniform(250, 700), .09, .3)) for _ in range(12)))


def EffectSound_WB_Atk_Under():
    return mix(press(tone((90, 220), .3, .7, .05, 0, (1, .7, .6, .4, .3))),
               (.24, blast(.5, 110)), (.24, splash(.7, .9, 1300, 16)))


def EffectSound_WB_Skill_Shield():
    return hall(mix(tone((140, 420, 380), .6, .8, .03, 1, (1, .5, .4, .3), (11, .04)),
                    whoosh((900, 3500, 1500), .6, .4, .3),
                    (.12, bell("D6", .8, .4)), (.12, bell("G#6", .7, .25))), 60, .3, .4)


def EffectSound_WB_Skill_Leg():
    return mix(whoosh((300, 1300), .2, .5), (.16, blast(.5, 85)), (.2, splash(.6, .8, 1000, 14)))


def EffectSound_WB_Target():
    lock = lambda pitch, length: tone(pitch, length, 1, .002, length, (1, 0, .3))
    return mix(lock("E6", .08), (.09, lock("E6", .08)), (.18, lock("A6", .25)))


def EffectSound_WB_Bomb():
    return hall(mix(blast(.8, 70), (.08, blast(.5, 110, .4))), 50, .2, .3)


# ---- captions: small fanfares ------------------------------------------------

def EffectSound_ReadyGo():
    """The last tone comes with the word "Go!", 1.12 s after the first."""
    return band("D major", 107, "I", tune("trumpet", 0, 4, room=.4, hold=.8, every="5, . 5, . 5 - - ."),
                comp("brass", -4, low=57, room=.4, hold=.8, every=". . . . X - - ."),
                drums("standard", -2, every="""snare x . x . . . . .
                                               tom2  . x . x . . . .
                                               kick  x . x . X . . .
                                               crash . . . . X . . ."""), length=1.9)


def EffectSound_Clear():
    """The motif turned into a fanfare."""
    return band("D major", 196, "IV V | I", tune("trumpet", 0, 4, room=.5, every="5, 1 2 5 - 5 6 7 | 1' - - - - - - ."),
                tune("horns", -4, 4, room=.5, every="1 - - 4 - 2 - 5 | 5 - - - - - - ."),
                comp("brass", -4, low=54, room=.5, hold=.8, every="x . . x x . x x | X - - - - - - ."),
                comp("glockenspiel", -6, low=86, room=.5, every=". | a b c d e . . ."),
                bass("tuba", -4, low=33, every="1 . . 1 1 . 1 . | 1 - - - - - - ."),
                drums("orchestra", -4, every="""snare x . o x x . x x | X . . . . . . .
                                                crash .               | X . . . . . . .
                                                kick  x . . . x . . . | X . . . . . . ."""), length=2.9)


def EffectSound_TimeOver():
    """Also the caption Game over: a sigh, not a blow."""
    return mix(*((at, bell("A6", .3, .3)) for at in (0, .1, .2)), (.3, band(
        "D minor", 140, "i V", tune("muted trumpet", 0, 4, room=.4, every="5 - #4 - 4 - - -"),
        tune("bassoon", -3, 3, room=.4, every="3 - 2 - 2 - - -"), bass("tuba", -3, low=33, every="1 - - - 1 - - -"),
        drums("orchestra", -8, every="kick x . . . X . . ."), length=2)))


def EffectSound_GameResult():
    return band("D major", 176, "I IV | I", tune("marimba", 0, 5, hold=1.5, every="5, - 1 2 5 - 6 - | 5 - - - - - - ."),
                tune("flute", -3, 5, every="5, - 1 2 5 - 6 - | 5 - - - - - - ."),
                comp("ukulele", -5, low=60, strum=.015, every="x . x o x . x o | X - - - - - - ."),
                comp("glockenspiel", -8, low=86, room=.5, every=". | . b c d e . . ."),
                bass("bass", -3, every="1 . 5 . 1 . 5 . | 1 - - - - - - ."),
                drums("standard", -7, every="""kick x . . . x . . . | x . . . . . . .
                                               tamb . . x . . . x . | x . . . . . . ."""), length=2.8)


# ---- voices ------------------------------------------------------------------

def EffectSound_NiceVoice_1():
    return say(CAT, "nya 2>5 .15, ui 7>12 .42")


def EffectSound_NiceVoice_2():
    return say(DOG, "wa 3>5 .14, wu 7>9 .13, wai 10>14 .36")


def EffectSound_NiceVoice_3():
    return mix(say(CAT, "yu 2>5 .15, pai 7>10 .44"), (.03, loud(.7, say(DOG, "yu 2>5 .15, pai 7>10 .42"))))


def EffectSound_NiceVoice_4():
    return say(CAT, "mi 4 .11, mi 7 .11, mya 9>14 .44")


def Voice_Cat_Damage_1():
    return say(CAT, "nya 10>3 .3")


def Voice_Cat_Damage_2():
    return say(CAT, "myi 14>8 .26")


def Voice_Cat_Damage_3():
    return say(CAT, "fu 9 .12, nyu 6>0 .24")


def Voice_Cat_GameOver_1():
    return say(CAT, "myu 6>4 .24, nya 2>-5 .62")


def Voice_Cat_GameOver_2():
    return say(CAT, "nya 4>2 .2, mu 0>-1 .2, myu -2>-8 .55")


def Voice_Cat_Skill():
    return say(CAT, "nya 0>4 .15, pa 7 .12, nyai 9>13 .48")


def Voice_Dog_Damage_1():
    return say(DOG, "wau 9>1 .3")


def Voice_Dog_Damage_2():
    return say(DOG, "kyi 15>10 .2")


def Voice_Dog_Damage_3():
    return say(DOG, "bu 5 .1, wo 4>-3 .27")


def Voice_Dog_GameOver_1():
    return say(DOG, "wu 6>5 .26, wau 3>-6 .65")


def Voice_Dog_GameOver_2():
    return say(DOG, "myu 12>9 .22, myu 10>7 .22, wuo 3>-5 .55")


def Voice_Dog_Skill():
    return say(DOG, "ra 0>3 .15, wa 5 .12, wuo 9>13 .46")


def Voice_Vuzo_ShopStart():
    return say(VUZO, "bwo 0>4 .17, lu 7>5 .14, dya 9>12 .2, mo 7 .13, bwa 5>0 .36")


def Voice_Vuzo_ShopThanks_1():
    return say(VUZO, "du 5 .13, bi 9 .13, dwa 12>5 .42")


def Voice_Vuzo_ShopThanks_2():
    return say(VUZO, "mu 2>4 .15, ma 7 .12, lo 4 .12, bwi 9>14 .36")


def Voice_Vuzo_GameStart():
    return say(VUZO, "ba 5 .12, da 5 .12, dwai 10>17 .46")


def Voice_Vuzo_TimeOver():
    return say(VUZO, "bwa 12>10 .22, mo 7>5 .22, lu 3>-4 .5")


def Voice_Vuzo_Fever():
    return say(VUZO, "wu 3>7 .15, wi 7>12 .15, wa 12>19 .52")


def Voice_Vuzo_Lookout():
    return say(VUZO, "wa 14 .11, wa 14 .11, bya 19>12 .36")


def Voice_Vuzo_BossClear_1():
    return say(VUZO, "ya 5>9 .16, ba 9 .11, da 12 .11, bwi 14>19 .5")


def Voice_Vuzo_BossClear_2():
    return say(VUZO, "bo 0 .11, bo 5 .11, bo 9 .11, lai 17>12 .55")


# ---- files -------------------------------------------------------------------

def write(path, data, channels=1):
    with wave.open(str(path), "wb") as file:
        file.setparams((channels, 2, RATE, 0, "NONE", ""))
        file.writeframes(data.tobytes())


def pack(name, data):
    """A long loop becomes .m4a. The right ear hears it half a round later, so it comes from all around."""
    half, both = len(data) // 2, array.array("h", bytes(4 * len(data)))
    both[::2], both[1::2] = data, data[half:] + data[:half]
    with tempfile.TemporaryDirectory() as room:
        write(Path(room) / "loop.wav", both, 2)
        music.encode_loop(Path(room) / "loop.wav", len(data), FOLDER / f"{name}.m4a", Path(room))


def save(name, samples):
    """Writes 16 bit mono with its peak at -3 dBFS and ends that do not click."""
    mean = sum(samples) / len(samples)
    samples, looped = type(samples)(value - mean for value in samples), isinstance(samples, Loop)
    if not looped:
        limit = max(map(abs, samples)) * 10 ** (-52 / 20)
        first = next(i for i, value in enumerate(samples) if abs(value) > limit)
        last = next(i for i in range(len(samples) - 1, 0, -1) if abs(samples[i]) > limit)
        samples = samples[max(0, first - 20):last + 200]
        rise, fall = 30, min(len(samples) // 4, int(.02 * RATE))
        for i in range(rise):
            samples[i] *= i / rise
        for i in range(fall):
            samples[-1 - i] *= i / fall
    data = array.array("h", (round(value * 32767) for value in loud(PEAK, samples)))
    if name in TRIM:
        data = array.array("h", (round(value * 10 ** (TRIM[name] / 20)) for value in data))
    if name.startswith("ABM"):
        pack(name, data)
    else:
        write(FOLDER / f"{name}.wav", data)
    return f"{name}: {len(data) / RATE:.2f} s"


def make(name):
    random.seed(name)
    return save(name, globals()[name]())


def main(words):
    names = [name for name in globals() if name.startswith(("ABM_", "EffectSound_", "Voice_"))]
    chosen = [name for name in names if not words or any(word in name for word in words)]
    with ProcessPoolExecutor() as pool:
        for line in pool.map(make, chosen):
            print(line)


if __name__ == "__main__":
    main(sys.argv[1:])
