#!/usr/bin/env python3
"""How Hindi writes English words, from the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import re
import sys

import english

# In IT3, see src/frontend/text/devanagari.h.
SOUNDS = {
    'aa:o': 'o~',  # Johnson
    'aa': 'aa', 'ae': 'ai', 'ah': 'a', 'ao': 'o~', 'aw': 'aau', 'ay': 'aai', 'eh': 'e', 'er': 'ar', 'ey': 'e', 'ih': 'i', 'iy': 'ii',
    'ow': 'o', 'oy': 'o~y', 'uh': 'u', 'uw': 'uu',
    'b': 'b', 'ch': 'ch', 'd': 'd', 'dh': 'd:', 'f': 'ph~', 'g': 'g', 'hh': 'h', 'jh': 'j', 'k': 'k', 'l': 'l', 'm': 'm', 'n': 'n', 'ng': 'ng~',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'sh', 't': 't:', 'th': 'th', 'v': 'v', 'w': 'v', 'y': 'y', 'z': 'j~', 'zh': 'jh~'}

with open(f'{sys.argv[2]}/tables.txt', 'w', encoding='utf-8') as out:
    out.write('[english any case]\n')
    for word, sounds in english.common(sys.argv[1]):
        letters = ''.join(SOUNDS.get(re.sub(r'\d', '', sound)) or SOUNDS[re.sub(r'\d.*', '', sound)] for sound in sounds)
        # A short vowel at the end would be silent.
        out.write(f'{word} = {re.sub("(?<!a)a$", "aa", letters)}\n')
