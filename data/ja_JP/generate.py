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


def collect(packages, entries, readings):
    """The vocabulary. Each step sees the words of those before."""
    vocabulary = Vocabulary(naist_jdic.classes(packages), naist_jdic.costs(packages))
    connections.mend_ends(vocabulary)
    people.add_chinese_classes(vocabulary)
    places.add_class(vocabulary)
    institutions.add_classes(vocabulary)

    dictionary_words.add(vocabulary, packages, entries)
    names, listed = people.Names(packages), edict.written(packages)
    people.add_names(vocabulary, names, listed)
    dictionary_words.mend_verbs(vocabulary)

    people.add_chinese(vocabulary, readings)
    institutions.add(vocabulary, readings)
    places.add_endings(vocabulary)
    found_places = places.places(packages)
    places.mend_voiced(vocabulary, found_places, listed)

    # From here on, words join that the engine would read wrongly by their parts.
    cutter = Cutter(vocabulary)
    edict_compounds = compounds.of_edict(packages, cutter.words)
    compounds.lower_nouns(vocabulary, cutter, edict_compounds, listed)
    compounds.add_misread(vocabulary, cutter, edict_compounds)
    ordinary = Cutter(vocabulary, but='名詞,固有名詞')
    compounds.lower_torn_names(vocabulary, cutter, ordinary, names.all())
    places.add_misread(vocabulary, found_places, cutter, ordinary, listed, names.surnames())
    del cutter, ordinary
    people.add_whole_names(vocabulary, names, Cutter(vocabulary))
    places.raise_cities(vocabulary)
    connections.mend_nouns(vocabulary)
    return vocabulary


def main(packages, output):
    gc.disable()  # millions of words, and none refers to itself
    entries = list(naist_jdic.entries(packages))
    entries += spellings.more_verbs(packages, entries)
    latin.write(f'{output}/words.txt', packages, entries)
    readings = characters.readings(packages)
    vocabulary = collect(packages, entries, readings)

    with open(f'{output}/vocabulary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic.\n[words]\n')
        for (word, word_class), (cost, sound, tag) in vocabulary.words.items():
            out.write(f'{word} {word_class} {cost} {tag} = {sound}\n')
        known = {word for word, _ in vocabulary.words}
        for character, sound in readings.items():
            if character not in known and dictionary_words.WORD.fullmatch(character):
                out.write(f'{character} 名詞,一般 {RARE_CHARACTER} = {sound}\n')

    with open(f'{output}/connections.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic: what each class costs behind all others.\n[connections]\n')
        for name, costs in zip(vocabulary.classes, vocabulary.costs):
            out.write(f'{name} = {" ".join(map(str, costs))}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
