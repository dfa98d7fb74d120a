#!/usr/bin/env python3
"""Writes a words.txt with all forms of the words in roots.txt, which tells how their "e" sounds:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

and of those without any. The Indonesian spell checker knows which beginnings and endings each of them takes; the "e" of
these is weak.
Reads: malayic/roots.txt
"""
import pathlib
import re
import sys

import spelling

ROOTS = pathlib.Path(__file__).with_name('roots.txt')


def roots(dictionary):
    """How the words are written without accents, and with them."""
    for line in ROOTS.read_text(encoding='utf-8').splitlines():
        for root in line.partition('#')[0].split():
            yield spelling.without_accents(root).lower(), root.lower()
    for word in dictionary.words:
        if re.fullmatch('[a-df-z]+', word):
            yield word, word


def beginnings(dictionary, stem, flags, is_bound):
    """What these flags put before a stem, and how many of its letters they take."""
    for add, entries in dictionary.affixes['PFX'].items():
        for entry in entries:
            if entry.flag in flags and ('A1' in entry.more) == is_bound and re.match(entry.condition, stem):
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
            if not is_bound:
                yield '', root, apart
            for add, taken in beginnings(dictionary, word, entry.more if is_bound else flags, is_bound):
                yield add, root[taken:], apart


def main(packages, output):
    dictionary = spelling.Dictionary(packages / 'hunspell-id/usr/share/hunspell/id_ID.dic')
    found = {}
    made = [form for word, root in roots(dictionary) for form in forms(dictionary, word, root)]
    for beginning, stem, ending in sorted(made, key=lambda form: len(form[0] + form[2])):  # what is nearer to its root
        for enclitic in ('', 'nya'):
            form = beginning + stem + ending + enclitic
            if '-' not in form:
                found.setdefault(spelling.without_accents(form), form)
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/malayic/generate.py from roots.txt.\n[words 1 any case beside rules]\n')
        for word, form in found.items():
            out.write(f'{word} = "{form.replace("e", "ê")}"\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
