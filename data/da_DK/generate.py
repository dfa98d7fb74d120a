#!/usr/bin/env python3
"""Writes a tables.txt with the Danish nouns that are neuter, which ask for "et":

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A spell checker's dictionary knows which of them end in -en or -et when they are definite.
Reads: da_DK/tables.txt
"""
import re
import sys

import genders


def main(packages, output):
    folder = f'{packages}/hunspell-da/usr/share/hunspell/da_DK'
    articles, more = {}, {}  # by the flag of an ending: its last letter, and the flags that it adds
    with open(f'{folder}.aff', encoding='utf-8') as lines:
        for _, flag, _, add, *rest in (line.split() for line in lines if line.startswith('SFX') and len(line.split()) > 4):
            ending, _, flags = add.partition('/')
            if '+BESTEMT_ENTAL' in rest:
                articles[flag] = ending[-1]
            more.setdefault(flag, set()).update(flags.split(','))
    nouns = {}
    with open(f'{folder}.dic', encoding='utf-8') as lines:
        for word, flags in re.findall(r'(?m)^([a-zæøå]{2,})/(\S+)', lines.read()):
            flags = set(flags.split(','))
            found = {articles[flag] for flag in flags.union(*(more.get(flag, ()) for flag in flags)) if flag in articles}
            if len(found) == 1:
                nouns[word] = found == {'t'} or nouns.get(word, False)
    genders.write_tables(output, nouns, 'neuter', 'common-gender')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
