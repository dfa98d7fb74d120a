#!/usr/bin/env python3
"""How Indonesian says English words, from the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import sys

import english

# What no Indonesian word has.
LETTERS = 'th|sh|ch|ck|ph|gh|wh|oo|ee|ea|ou|ow|ew|[qx]|tion|[^aeiou]y$|ll$|ss$|[bdfjvz]$'
OWN = 'korea arab area real ad ideal lab solid qatar afghanistan valid had bangladesh linear guinea golf salad sad relief'.split()  # but for these

SOUNDS = {
    'aa': 'A*', 'ae': 'E*', 'ah1': 'A1', 'ah0': 'L0', 'ao': 'O*', 'aw': 'A* w', 'ay': 'A* y', 'eh': 'E*', 'er': 'L* r', 'ey': 'E* y',
    'ih': 'I*', 'iy': 'I*', 'ow': 'O*', 'oy': 'O* y', 'uh': 'U*', 'uw': 'U*',
    'b': 'b', 'ch': 'c', 'd': 'd', 'dh': 'd', 'f': 'f', 'g': 'g', 'hh': 'h', 'jh': 'j', 'k': 'k', 'l': 'l', 'm': 'm', 'n': 'n', 'ng': 'ng',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'sy', 't': 't', 'th': 't', 'v': 'f', 'w': 'w', 'y': 'y', 'z': 'z', 'zh': 'j'}

with open(f'{sys.argv[2]}/words.txt', 'w', encoding='utf-8') as out:
    english.write_common(out, 'words 1 any case', sys.argv[1], LETTERS, SOUNDS, OWN)
