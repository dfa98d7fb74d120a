#!/usr/bin/env python3
"""Turns the syllables of hunspell into a dictionary.txt, and the CMU dictionary into a words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

How usual a syllable is comes from its rank in film subtitles.
"""
import math
import pathlib
import string
import sys

import english

UNUSUAL = 20000                 # the rank of syllables that nobody counted
VOWELS = set('aàáảãạăằắẳẵặâầấẩẫậeèéẻẽẹêềếểễệiìíỉĩịoòóỏõọôồốổỗộơờớởỡợuùúủũụưừứửữựyỳýỷỹỵ')


def syllables(packages):
    words = (packages / 'hunspell-vi/usr/share/hunspell/vi_VN.dic').read_text(encoding='utf-8').split()[1:]
    return sorted({word.lower() for word in words if word.isalpha() and not word.isupper() and VOWELS & set(word.lower())})


def main(packages, output):
    ranks = {word: rank for rank, word in reversed(list(enumerate(english.common_words('vietnamese'))))}
    vietnamese = syllables(packages)

    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/vi_VN/generate.py from hunspell.\n[words of syllables]\n')
        for syllable in vietnamese:
            share = 0.1 / (ranks.get(syllable, UNUSUAL) + 2)
            out.write(f'{syllable} noun {math.log10(share):.2f} =\n')
    # "con" is no English word here, and letters have Vietnamese names.
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'pieces any case', packages, without=set(vietnamese) | set(string.ascii_lowercase))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
