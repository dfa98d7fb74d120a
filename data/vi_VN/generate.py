#!/usr/bin/env python3
"""Turns the syllables of hunspell into a dictionary.txt, and the CMU dictionary into a words.txt; tables.txt has what people type
without accents:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

How usual a syllable is comes from its rank in film subtitles.
Reads: vi_VN/dictionary.txt vi_VN/typed.txt
"""
import math
import pathlib
import string
import sys

import english
import spelling

UNUSUAL = 20000                 # the rank of syllables that nobody counted
LOANS = {'gin', 'hop', 'rap'}   # which say nothing about the accents beside them
DICTIONARY = pathlib.Path(__file__).with_name('dictionary.txt')
TYPED = pathlib.Path(__file__).with_name('typed.txt')
VOWELS = set('aàáảãạăằắẳẵặâầấẩẫậeèéẻẽẹêềếểễệiìíỉĩịoòóỏõọôồốổỗộơờớởỡợuùúủũụưừứửữựyỳýỷỹỵ')


def syllables(packages):
    words = (packages / 'hunspell-vi/usr/share/hunspell/vi_VN.dic').read_text(encoding='utf-8').split()[1:]
    return sorted({word.lower() for word in words if word.isalpha() and not word.isupper() and VOWELS & set(word.lower())})


def plain_form(word):
    return spelling.without_accents(word).replace('đ', 'd').replace('Đ', 'D')


def typed_plain(vietnamese, ranks, rows):
    """Syllables and rows of them by what is left without accents: those that can't be anything else, and those that mostly aren't."""
    common = 3000
    best = {}
    for syllable in sorted(vietnamese, key=lambda syllable: ranks.get(syllable, UNUSUAL)):
        best.setdefault(plain_form(syllable), syllable)
    changed = {plain: syllable for plain, syllable in best.items() if plain != syllable}
    english_words = set(english.common_words()[:common])
    sure = {plain: syllable for plain, syllable in changed.items()
            if plain not in vietnamese and plain not in english_words | LOANS and ranks.get(syllable, UNUSUAL) < common}
    likely = {plain: syllable for plain, syllable in changed.items() if plain not in sure and ranks.get(syllable, UNUSUAL) < common}
    for row in rows:
        if (plain := plain_form(row)) != row:
            likely.setdefault(plain, row)
    return sure, likely


def main(packages, output):
    ranks = {word: rank for rank, word in reversed(list(enumerate(english.common_words('vietnamese'))))}
    vietnamese = syllables(packages)

    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/vi_VN/generate.py from hunspell.\n[words of syllables]\n')
        for syllable in vietnamese:
            share = 0.1 / (ranks.get(syllable, UNUSUAL) + 2)
            out.write(f'{syllable} noun {math.log10(share):.2f} =\n')
    rows = [line.split()[0] for line in DICTIONARY.read_text(encoding='utf-8').splitlines() if '_' in line.split(' ')[0]]
    typed = [row for line in TYPED.read_text(encoding='utf-8').splitlines() if not line.startswith(('#', '[')) for row in line.split()]
    rows[:0] = [row for row in typed if '_' in row]
    with open(output / 'tables.txt', 'w', encoding='utf-8') as out:
        for title, words in zip(('plain 40', 'plain-rows 41'), typed_plain(set(vietnamese), ranks, rows)):
            out.write(f'[{title} any case]\n')
            out.writelines(f'{plain} = {written}\n' for plain, written in sorted(words.items()))
        out.write('[plain-names 42]\n')
        names = {plain_form(name): name for name in reversed(typed) if name[0].isupper() and plain_form(name) != name}
        out.writelines(f'{plain} = {name}\n' for plain, name in names.items())
    # "con" is no English word here, and letters have Vietnamese names.
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'pieces any case', packages, without=set(vietnamese) | set(string.ascii_lowercase))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
