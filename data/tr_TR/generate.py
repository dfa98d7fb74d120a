#!/usr/bin/env python3
"""How Turkish says English words, from the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import sys

import english

# What no Turkish word has.
LETTERS = 'th|sh|ch|ck|ph|gh|wh|oo|ee|ea|ou|ow|ew|[qwx]|tion|[^aeiou]y$|ll$|ss$|^j..'
OWN = 'ideal reel jet'.split()  # but for these

SOUNDS = {
    'aa': 'a*', 'ae': 'e*', 'ah1': 'a1', 'ah0': 'I0', 'ao': 'o*', 'aw': 'a* v', 'ay': 'a* j', 'eh': 'e*', 'er': 'oe* r', 'er0': 'I0 r',
    'ey': 'e* j', 'ih': 'i*', 'iy': 'i*', 'ow': 'o*', 'oy': 'o* j', 'uh': 'u*', 'uw': 'u*',
    'b': 'b', 'ch': 'tS', 'd': 'd', 'dh': 'd', 'f': 'f', 'g': 'g', 'hh': 'h', 'jh': 'dZ', 'k': 'k', 'l': 'l', 'm': 'm', 'n': 'n', 'ng': 'n g',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'S', 't': 't', 'th': 't', 'v': 'v', 'w': 'v', 'y': 'j', 'z': 'z', 'zh': 'Z'}

with open(f'{sys.argv[2]}/words.txt', 'w', encoding='utf-8') as out:
    english.write_common(out, 'words 1 any case', sys.argv[1], LETTERS, SOUNDS, OWN)
