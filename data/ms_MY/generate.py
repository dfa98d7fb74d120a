#!/usr/bin/env python3
"""How Malay says English words, from the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import sys

import english

# What no Malay word has.
LETTERS = 'th|sh|ch|ck|ph|gh|wh|oo|ee|ea|ou|ow|ew|[qx]|tion|[^aeiou]y$|ll$|ss$|[bdfjvz]$'
OWN = 'korea arab area real ad ideal solid qatar afghanistan valid had bangladesh linear guinea golf salad trend zoo sad relief'.split()  # but for these

SOUNDS = {
    'aa': 'ah*', 'ae': 'eh*', 'ah1': 'ah1', 'ah0': 'ax0', 'ao': 'ow*', 'aw': 'ah* w', 'ay': 'ah* y', 'eh': 'eh*', 'er': 'ax0', 'ey': 'eh* y',
    'ih': 'iy*', 'iy': 'iy*', 'ow': 'ow*', 'oy': 'ow* y', 'uh': 'uw*', 'uw': 'uw*',
    'b': 'b', 'ch': 'c', 'd': 'd', 'dh': 'd', 'f': 'f', 'g': 'g', 'hh': 'h', 'jh': 'j', 'k': 'k', 'l': 'l', 'm': 'm', 'n': 'n', 'ng': 'ng',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'sy', 't': 't', 'th': 't', 'v': 'v', 'w': 'w', 'y': 'y', 'z': 'z', 'zh': 'j'}

with open(f'{sys.argv[2]}/words.txt', 'w', encoding='utf-8') as out:
    english.write_common(out, 'words 1 any case', sys.argv[1], LETTERS, SOUNDS, OWN)
