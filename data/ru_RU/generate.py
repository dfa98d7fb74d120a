#!/usr/bin/env python3
"""Turns the stressed words of Festival's Russian voice, and common English ones, into a words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A line of theirs is ("абажур" n (3)): the third vowel is stressed. rules.txt reads the words
and knows stressed vowels by letters of their own.
"""
import re
import sys

import english

ENTRY = re.compile(r'\("([а-яё]+)" \S+ \((\d+)\)\)')
VOWEL = re.compile('[аеёиоуыэюя]')
STRESSED = dict(zip('аеёиоуыэюя', 'áéëíóúýèûâ'))

# How Russians say English, see phonemes.txt.
ENGLISH = {
    'aa': 'A*', 'ae': 'E1', 'ae0': 'A0', 'ah': 'A*', 'ao': 'O*', 'aw': 'A* U0', 'ay': 'A* j', 'eh': 'E1', 'eh0': 'I0', 'er': 'O1 r', 'er0': 'I0 r',
    'ey': 'E1 j', 'ey0': 'I0 j', 'ih': 'I*', 'iy': 'I*', 'ow': 'O*', 'oy': 'O* j', 'uh': 'U*', 'uw': 'U*',
    'b': 'b', 'ch': "tS'", 'd': 'd', 'dh': 'z', 'f': 'f', 'g': 'g', 'hh': 'x', 'jh': 'd Z', 'k': 'k', 'l': "l'", 'm': 'm', 'n': 'n', 'ng': 'n',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'S', 't': 't', 'th': 's', 'v': 'v', 'w': 'v', 'y': 'j', 'z': 'z', 'zh': 'Z'}


def main(packages, output):
    path = f'{packages}/festvox-ru/usr/share/festival/voices/russian/msu_ru_nsh_clunits/dict/msu_ru_nsh_dict.scm'
    words = {}
    with open(path, encoding='utf-8') as lines:
        for entry in filter(None, map(ENTRY.match, lines)):
            word, number = entry[1], int(entry[2])
            places = [vowel.start() for vowel in VOWEL.finditer(word)]
            if len(places) == 1 or 'ё' in word:  # the stress needs no mark
                words.setdefault(word, word)
            elif len(places) >= number > 0:
                at = places[number - 1]
                words.setdefault(word, word[:at] + STRESSED[word[at]] + word[at + 1:])

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write("# Made by data/ru_RU/generate.py from Festival's Russian voice.\n[words 2 any case beside rules]\n")
        for word, stressed in words.items():
            out.write(f'{word} = "{stressed}"\n')
        english.write_common(out, 'words any case', packages, '', ENGLISH)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
