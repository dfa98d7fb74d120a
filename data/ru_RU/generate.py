#!/usr/bin/env python3
"""Turns the stressed words of Festival's Russian voice into a words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A line of theirs is ("абажур" n (3)): the third vowel is stressed. rules.txt reads the words
and knows stressed vowels by letters of their own.
"""
import re
import sys

ENTRY = re.compile(r'\("([а-яё]+)" \S+ \((\d+)\)\)')
VOWEL = re.compile('[аеёиоуыэюя]')
STRESSED = dict(zip('аеёиоуыэюя', 'áéëíóúýèûâ'))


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


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
