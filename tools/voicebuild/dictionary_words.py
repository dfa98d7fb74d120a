#!/usr/bin/env python3
"""Turns Festival's CMU dictionary into a words.txt for langc (see data/README.md):

    dictionary_words.py cmudict-0.4.out OUTPUT_FILE

A line of the dictionary is ("record" n (((r eh) 1) ((k er d) 0))).
"""
import re
import sys

ENTRY = re.compile(r'\("([^"]+)" (\S+) \((.*)\)\)\s*$')
SYLLABLE = re.compile(r'\(\(([a-z ]+)\) ([01])\)')
VOWELS = {'aa', 'ae', 'ah', 'ao', 'aw', 'ax', 'ay', 'eh', 'er', 'ey', 'ih', 'iy', 'ow', 'oy', 'uh', 'uw'}

# What the dictionary calls a noun and so on, in the names of tags.txt.
TAGS = {'n': ('nn', 'nns'), 'v': ('vb', 'vbp', 'vbz'), 'v_p': ('vbd', 'vbn'), 'j': ('jj',), 'dt': ('dt',)}


def phonemes_of(syllables):
    """The names of phonemes.txt: stress stands behind the vowel, a dot between syllables."""
    def name(phone, stress):
        if phone not in VOWELS:
            return phone
        return ('ah' if phone == 'ax' else phone) + stress
    return ' . '.join(' '.join(name(phone, stress) for phone in phones.split())
                      for phones, stress in SYLLABLE.findall(syllables))


def main(source, output):
    words = {}  # by spelling in lower case: the pronunciations, each with its kind
    with open(source, encoding='latin-1') as lines:
        for line in lines:
            entry = ENTRY.match(line)
            if entry and (phonemes := phonemes_of(entry[3])) and not set(' #="') & set(entry[1]):
                words.setdefault(entry[1].lower(), {}).setdefault(entry[2], phonemes)

    with open(output, 'w', encoding='utf-8') as out:
        out.write('# Made by dictionary_words.py from the CMU dictionary.\n[words 1 any case]\n')
        for word, kinds in words.items():
            usual = kinds.get('nil') or next(iter(kinds.values()))
            out.write(f'{word} = {usual}\n')
            for kind, phonemes in kinds.items():
                for tag in TAGS.get(kind, ()) if phonemes != usual else ():
                    out.write(f'{word} {tag} = {phonemes}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: dictionary_words.py DICTIONARY OUTPUT_FILE')
    main(*sys.argv[1:])
