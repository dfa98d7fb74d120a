#!/usr/bin/env python3
"""Unpacks the Japanese words of the dictionary naist-jdic into vocabulary.txt, and which of them
like to follow each other into connections.txt; makes Japanese sounds of English words for words.txt.
EDICT tells which readings people know best, and how English words are written in katakana.

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: ja_JP/kana.txt ja_JP/accents.txt ja_JP/verbs.txt frequent/english.txt
"""
import gc
import sys

import characters
import compounds
import connections
import dictionary_words
import edict
import institutions
import latin
import naist_jdic
import people
import places
import spellings
from cutter import Cutter
from vocabulary import Vocabulary

RARE_CHARACTER = 15000  # what those cost that no word has


class Lists:
    """What other dictionaries have."""

    def __init__(self, packages):
        self.words = edict.written(packages)
        self.names = people.Names(packages)
        self.places = places.places(packages)
        self.characters = characters.readings(packages)


def of_dictionary(packages, output):
    """A vocabulary with the words of naist-jdic. Those in Latin letters go into words.txt."""
    entries = list(naist_jdic.entries(packages))
    entries += spellings.more_verbs(packages, entries)
    latin.write(f'{output}/words.txt', packages, entries)
    vocabulary = Vocabulary(naist_jdic.classes(packages), naist_jdic.costs(packages))
    dictionary_words.add(vocabulary, packages, entries)
    return vocabulary


def add_names(vocabulary, lists):
    """Adds names, and gives known ones their usual reading."""
    people.add_classes(vocabulary)
    places.add_class(vocabulary)
    institutions.add_classes(vocabulary)
    people.add(vocabulary, lists.names, lists.words)
    people.add_chinese(vocabulary, lists.characters)
    institutions.add(vocabulary, lists.characters)
    places.add_endings(vocabulary)
    places.mend_voiced(vocabulary, lists.places, lists.words)


def mend_parts(vocabulary, lists, packages):
    """Words join, or cost less, whose parts the engine would take for others. Each step sees what those before have mended."""
    cutter = Cutter(vocabulary)
    known = compounds.of_edict(packages, cutter.words)
    compounds.lower_nouns(cutter, known, lists.words)
    compounds.add_misread(cutter, known)
    ordinary = Cutter(vocabulary, but='名詞,固有名詞')
    compounds.lower_torn_names(cutter, ordinary, lists.names.all())
    places.add_misread(cutter, ordinary, lists.places, lists.words, lists.names.surnames())


def write(vocabulary, lists, output):
    with open(f'{output}/vocabulary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic.\n[words]\n')
        for (word, word_class), (cost, sound, tag) in vocabulary.words.items():
            out.write(f'{word} {word_class} {cost} {tag} = {sound}\n')
        known = {word for word, _ in vocabulary.words}
        for character, sound in lists.characters.items():
            if character not in known and dictionary_words.WORD.fullmatch(character):
                out.write(f'{character} 名詞,一般 {RARE_CHARACTER} = {sound}\n')

    with open(f'{output}/connections.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic: what each class costs behind all others.\n[connections]\n')
        for name, costs in zip(vocabulary.classes, vocabulary.costs):
            out.write(f'{name} = {" ".join(map(str, costs))}\n')


def main(packages, output):
    gc.disable()  # none of the millions of words refers to itself
    vocabulary = of_dictionary(packages, output)
    lists = Lists(packages)
    connections.mend_ends(vocabulary)
    add_names(vocabulary, lists)
    dictionary_words.mend_verbs(vocabulary)
    mend_parts(vocabulary, lists, packages)
    people.add_whole_names(Cutter(vocabulary), lists.names)
    places.raise_cities(vocabulary)
    places.raise_phrases(vocabulary)
    places.keep_castles(vocabulary)
    connections.mend_nouns(vocabulary)
    write(vocabulary, lists, output)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
