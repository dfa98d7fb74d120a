#!/usr/bin/env python3
"""Turns the word list of libthai and the names of places abroad into a dictionary.txt, and the CMU dictionary into
a words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

How usual a word is comes from its rank in film subtitles. Names of names.txt and words that script.txt reads in
a way of their own belong there, too.
Reads: th_TH/names.txt th_TH/script.txt
"""
import math
import os
import pathlib
import re
import subprocess
import sys

import english

ABOVE_AND_BELOW = re.compile('[\u0e31\u0e34-\u0e3a\u0e47-\u0e4e]')
COMMON = 820                    # ranks of words that stand for themselves, however short
UNUSUAL = 20000                 # the rank of words that nobody counted
LONG = 5                        # letters of words that are no parts of others
PLACES = ['libgweather-4-common/{}/libgweather-4.0-locations.mo', 'iso-codes/{}/iso_3166-1.mo', 'iso-codes/{}/iso_3166-2.mo']
ENGLISH_R = r'(?=[าอู]?ร์[กคจชซดตทธบปพฟส](?![ะ-ฺ็อ]))'
HIGH = re.compile(f'(?<=[คงชซทธนพฟภมยรลวฮ])(?=[าอู]){ENGLISH_R}|(?<=[คงชซทธนพฟภมยรลวฮ]ิ){ENGLISH_R}')
HERE = pathlib.Path(__file__).parent


def names(section):
    lines = (HERE / 'names.txt').read_text(encoding='utf-8').partition(f'[{section}]\n')[2].partition('\n[')[0].splitlines()
    return {name for line in lines if not line.startswith('#') for name in line.split()}


def words_read_otherwise():
    parts = (HERE / 'script.txt').read_text(encoding='utf-8').partition('[parts]')[2].partition('[syllables]')[0]
    return {word for word in re.findall(r'(?m)^(\S+) += ', parts) if len(ABOVE_AND_BELOW.sub('', word)) >= LONG}


def thai_words(packages):
    library = next((packages / 'libdatrie1').resolve().glob('usr/lib/*/libdatrie.so.1'))
    result = subprocess.run([packages / 'libdatrie1-bin/usr/bin/trietool', '-p', packages / 'libthai-data/usr/share/libthai', 'thbrk', 'list'],
                            env=os.environ | {'LD_LIBRARY_PATH': str(library.parent), 'LC_ALL': 'C.UTF-8'}, capture_output=True, check=True, encoding='utf-8')
    return [line.split('\t')[0] for line in result.stdout.splitlines()]


def places(packages, native):
    """Names of places abroad. Those that begin or end with a Thai word are read by their parts."""
    long = {word for word in native if len(ABOVE_AND_BELOW.sub('', word)) >= LONG - 1}
    for path in PLACES:
        text = (packages / path.format('usr/share/locale/th/LC_MESSAGES')).read_text(encoding='utf-8', errors='ignore')
        for name in re.findall('[ก-๎]{3,}', text):
            if not any(name[:i] in long or name[i:] in long for i in range(1, len(name))):
                yield name


def sound(word):
    """English words with an r before their last consonant are said higher than they are written: ฟอร์ด."""
    marked = HIGH.sub('้', word)
    return f' = "{marked}"' if marked != word else ''


def is_word(text):
    return all('ก' <= letter <= '๎' and letter not in 'ๆฯ' for letter in text)


def main(packages, output):
    ranks = {}
    for rank, word in enumerate(english.common_words('thai')):
        ranks.setdefault(word, rank)

    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/th_TH/generate.py from libthai.\n[words]\n')
        given = names('given-names') | {first + last for first in names('beginnings of names') for last in names('ends of names') if first != last}
        thai = set(thai_words(packages)) | names('others') | words_read_otherwise()
        foreign = names('surnames') | set(places(packages, thai)) - thai
        for word in filter(is_word, sorted(thai | given | foreign)):
            share = 0.1 / (ranks.get(word, UNUSUAL) + 2)
            is_short = len(ABOVE_AND_BELOW.sub('', word)) < 3
            tag = 'name' if word in given else 'foreign' if word in foreign else 'rare' if is_short and ranks.get(word, UNUSUAL) > COMMON else 'word'
            out.write(f'{word} {tag} {math.log10(share):.2f}{sound(word)}\n')
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'words 1 any case', packages)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
