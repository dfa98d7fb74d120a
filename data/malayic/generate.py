#!/usr/bin/env python3
"""Writes a words.txt with all forms of the words in roots.txt, which tells how their "e" sounds:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

and of those without any. The Indonesian spell checker knows which beginnings and endings each of them takes; the "e" of
these is weak. Those of names.txt sound as Indonesians say names of other languages.
Reads: malayic/roots.txt malayic/names.txt
"""
import pathlib
import re
import sys

import spelling

HERE = pathlib.Path(__file__).parent
SOUNDS_OF_NAMES = [  # the first that fits
    ('sch', 'sy'), ('tch', 'c'), ('ch(?=[^aeiouy]|$)|c?ck|cqu?|cc?(?=[^ceihy]|$)', 'k'), ('cc', 'c'), ('c(?=[eiy])', 's'),
    ('(?<=ll|tt|nn)e$', ''), ('er$', 'er'), ('e', 'é'), ('a$', 'à')]

# dúnia, rádio, sérius: before the last vowel an "i" is hardly a syllable, if there is a full vowel before it. Not so "mencium".
GLIDING = re.compile(r'(?<=[aéiou])([b-df-hj-np-tv-z]*[bd-hj-np-tv-z])i(?=(?:a|à|o|um|us|or|on|én)$)')


def words_of(name):
    for line in (HERE / name).read_text(encoding='utf-8').splitlines():
        yield from line.partition('#')[0].split()


def say_name(name):
    return re.sub('|'.join(f'({letters})' for letters, _ in SOUNDS_OF_NAMES), lambda found: SOUNDS_OF_NAMES[found.lastindex - 1][1], name)


def roots(dictionary):
    """How the words are written without accents, and with them."""
    for root in words_of('roots.txt'):
        yield spelling.without_accents(root).lower(), root.lower()
    for word in dictionary.words:
        if re.fullmatch('[a-df-z]+', word):
            yield word, word


def beginnings(dictionary, stem, flags, is_bound):
    """What these flags put before a stem, and how many of its letters they take."""
    for add, entries in dictionary.affixes['PFX'].items():
        for entry in entries:
            if entry.flag in flags and ('A1' in entry.more) == is_bound and entry.fits(stem):
                yield add, len(entry.strip)


def forms(dictionary, word, root):
    """The root with its accents in all that the spell checker makes of it."""
    flags = dictionary.words.get(word, frozenset())
    yield '', root, ''
    for add, taken in beginnings(dictionary, word, flags, False):
        yield add, root[taken:], ''
    for ending, entries in dictionary.affixes['SFX'].items():
        for entry in entries:
            if entry.flag not in flags:
                continue
            is_bound = 'A1' in entry.more
            apart = 'ï' + ending[1:] if word.endswith('a') and ending.startswith('i') else ending  # no "ai" as in "pakai"
            yield '', root, apart  # Bound ones, too: "Targetkan!"
            for add, taken in beginnings(dictionary, word, entry.more if is_bound else flags, is_bound):
                yield add, root[taken:], apart
                if apart.startswith('ï') and add.startswith('me'):  # mencederai, dicederai
                    yield 'di', root, apart


def main(packages, output):
    dictionary = spelling.Dictionary(packages / 'hunspell-id/usr/share/hunspell/id_ID.dic')
    found = {}
    made = [form for word, root in roots(dictionary) for form in forms(dictionary, word, root)]
    for beginning, stem, ending in sorted(made, key=lambda form: len(form[0] + form[2])):  # what is nearer to its root
        for enclitic in ('', 'nya'):
            form = beginning + stem + ending + enclitic
            if '-' not in form:
                found.setdefault(spelling.without_accents(form), form)
    for name in map(str.lower, words_of('names.txt')):
        if not dictionary.knows(name):
            found.setdefault(name, say_name(name))
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/malayic/generate.py from roots.txt.\n[words 1 any case beside rules]\n')
        for word, form in found.items():
            form = GLIDING.sub('\\1ĭ', form).replace('e', 'ê')
            out.write(f'{word} = "{form}"\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
