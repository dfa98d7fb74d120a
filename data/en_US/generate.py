#!/usr/bin/env python3
"""Turns the CMU dictionary into a words.txt, and a lexicon of parts of speech into a trees.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Festival's edition comes first, for it knows syllables and parts of speech. A line there is
("record" n (((r eh) 1) ((k er d) 0))). data/english/pronunciations.txt adds others.
"""
import collections
import itertools
import pathlib
import re
import sys

import english
import parts_of_speech

ENTRY = re.compile(r'\("([^"]+)" (\S+) \((.*)\)\)\s*$')
SYLLABLE = re.compile(r'\(\(([a-z ]+)\) ([01])\)')
VOWELS = {'aa', 'ae', 'ah', 'ao', 'aw', 'ax', 'ay', 'eh', 'er', 'ey', 'ih', 'iy', 'ow', 'oy', 'uh', 'uw'}

# What the dictionary calls a noun and so on, in the names of tags.txt.
TAGS = {'n': ('nn', 'nns'), 'v': ('vb', 'vbp', 'vbz'), 'v_p': ('vbd', 'vbn'), 'j': ('jj',), 'dt': ('dt',)}

# How British spellings differ. Some results are no words; nobody will look them up.
BRITISH = [
    (r'(..)iz(e[drs]?|ers|ing|able|ations?|ational)$', r'\1is\2'),  # organise
    (r'lyz(e[drs]?|ers|ing)$', r'lys\1'),                          # analyse
    (r'(behavi|neighb|harb|hon|col|fav|flav|lab|hum|rum|arm|clam|endeav|glam|parl|sav|splend|tum|vap|vig)or', r'\1our'),
    (r'(met|lit|fib|theat|cent|calib|somb|spect)er(s?)$', r'\1re\2'),
    (r'([^aeiouy][aeiou]l)(e[dr]|ers|ing)$', r'\1l\2'),            # travelled
    (r'^skept', 'scept'),
    (r'^mold', 'mould'),
    (r'(.)ense$', r'\1ence'),                                      # defence
]


def phonemes_of(syllables):
    """The names of phonemes.txt: stress stands behind the vowel, a dot between syllables."""
    def name(phone, stress):
        if phone not in VOWELS:
            return phone
        return ('ah' if phone == 'ax' else phone) + stress
    return ' . '.join(' '.join(name(phone, stress) for phone in phones.split())
                      for phones, stress in SYLLABLE.findall(syllables))


def onsets_of(words):
    """The consonants that a word may begin with, and so a syllable."""
    counts = collections.Counter()
    for kinds in words.values():
        for phonemes in kinds.values():
            counts[tuple(itertools.takewhile(str.isalpha, phonemes.split()))] += 1
    return {onset for onset, count in counts.items() if count >= 30}


def in_syllables(phones, onsets):
    """Puts a dot before as many consonants as a syllable may begin with."""
    vowels = [i for i, phone in enumerate(phones) if not phone.isalpha()]
    for before, vowel in reversed(list(zip(vowels, vowels[1:]))):
        start = next(i for i in range(before + 1, vowel + 1) if tuple(phones[i:vowel]) in onsets)
        phones.insert(start, '.')
    return ' '.join(phones)


def add_newer_words(words):
    onsets = onsets_of(words) | {()}
    for word, phones in english.newer_words().items():
        # Short ones are mostly letters, as "eu", and an ending with ' is read by rule.
        if word not in words and len(word) > 3 and word[-2:] not in ("'s", "'d") and set(word) & set('aeiouy') and any('1' in phone for phone in phones):
            words[word] = {'nil': in_syllables([phone.replace('2', '1') for phone in phones], onsets)}


def main(packages, output):
    words = {}  # by spelling in lower case: the pronunciations, each with its kind
    with open(f'{packages}/festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out', encoding='latin-1') as lines:
        for line in lines:
            entry = ENTRY.match(line)
            if entry and (phonemes := phonemes_of(entry[3])) and not set(' #="') & set(entry[1]):
                words.setdefault(entry[1].lower(), {}).setdefault(entry[2], phonemes)
    add_newer_words(words)

    for word, kinds in list(words.items()):
        for american, british in BRITISH:
            words.setdefault(re.sub(american, british, word), kinds)

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/en_US/generate.py from the CMU dictionary.\n[words 1 any case]\n')
        for word, kinds in words.items():
            usual = kinds.get('nil') or next(iter(kinds.values()))
            out.write(f'{word} = {usual}\n')
            for kind, phonemes in kinds.items():
                for tag in TAGS.get(kind, ()) if phonemes != usual else ():
                    out.write(f'{word} {tag} = {phonemes}\n')

    with open(f'{output}/trees.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by tools/generators/parts_of_speech.py.\n[tree 0]\n')
        for rule in parts_of_speech.rules(pathlib.Path(packages) / 'festlex-poslex/usr/share/festival/dicts'):
            out.write(rule + '\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
