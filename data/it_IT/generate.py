#!/usr/bin/env python3
"""Turns Festival's Italian dictionary into a words.txt, and a tables.txt with feminine nouns:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A line of the dictionary is ("pezzo" S-MS (((p E1 ts) 1) ((ts o) 0))).
Reads: it_IT/tables.txt
"""
import re
import sys

import genders

ENTRY = re.compile(r'\("([^" ]+)" (\S+) \((.*)\)\)\s*$')
SYLLABLE = re.compile(r'\(\(([^()]+)\) [01]\)')
AFFRICATES = {'ts', 'dz', 'tS', 'dZ'}

# Of words with several readings the usual one is that of these kinds, first ones first: small
# words, nouns, adjectives, verbs. Names of places (S-np) and parts of others come last.
KINDS = ['R', 'P', 'E', 'C', 'B', 'N', 'S', 'A', 'V']


def rank(kind):
    if kind in ('S-np', 'S-cp'):
        return len(KINDS) + 1
    return KINDS.index(kind[0]) if kind[0] in KINDS else len(KINDS)


def phonemes_of(syllables):
    """The names of phonemes.txt: a consonant on both sides of a syllable's end is a long one."""
    phones = []
    for syllable in SYLLABLE.findall(syllables):
        first, *rest = syllable.split()
        if phones and phones[-1] == first and first[0] not in 'aeiouEO':
            phones[-1] = first[0] + first if first in AFFRICATES else first * 2
        else:
            phones.append(first)
        phones += rest
    # The dictionary parts all vowels; "mai" and "causa" have one syllable less.
    for at, phone in enumerate(phones):
        if phone in ('i', 'u') and (phones[at - 1 if at else 0][0] in 'aeoEO' or (at and phones[at + 1:] and phones[at + 1][0] in 'aeoEO')):
            phones[at] = 'j' if phone == 'i' else 'w'
    return phones


def main(packages, output):
    words = {}  # by spelling: the rank of the reading, and the reading
    feminine = {}  # nouns and adjectives
    with open(f'{packages}/festlex-ifd/usr/share/festival/dicts/ifd/lex.out', encoding='latin-1') as lines:
        for line in lines:
            entry = ENTRY.match(line)
            if not entry or set(' #=') & set(entry[1]):
                continue
            if gender := re.match('[SA]-([MF])[SPN]$', entry[2]):
                feminine[entry[1]] = gender[1] == 'F' and feminine.get(entry[1], True)
            phones = phonemes_of(entry[3])
            if not any(phone.endswith('1') for phone in phones):
                continue
            # "citta" has lost its accent; the rules read it where it stands.
            if phones[-1].endswith('1') and entry[1][-1] in 'aeiou' and sum(p[0] in 'aeiouEO' for p in phones) > 1:
                continue
            reading = (rank(entry[2]), ' '.join(phones))
            word = entry[1].lower()
            words[word] = min(words.get(word, reading), reading)

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/it_IT/generate.py from the Italian Festival Dictionary.\n[words 1 any case beside rules]\n')
        for word, (_, phonemes) in words.items():
            out.write(f'{word} = {phonemes}\n')
    genders.write_tables(output, feminine, 'feminine-nouns', 'masculine-nouns')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
