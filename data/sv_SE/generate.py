#!/usr/bin/env python3
"""Writes a tables.txt with the Swedish nouns that are neuter, which ask for "ett":

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
Reads: sv_SE/tables.txt
"""
import gzip
import re
import sys

import genders

ENTRY = re.compile(r'(\w+) /[^/]+/ <n, (ut|neut)>')


def main(packages, output):
    with gzip.open(f'{packages}/dict-freedict-swe-deu/usr/share/dictd/freedict-swe-deu.dict.dz', 'rt', encoding='utf-8') as lines:
        nouns = dict(entry.groups() for entry in map(ENTRY.match, lines) if entry)
    genders.write_tables(output, {noun: gender == 'neut' for noun, gender in nouns.items()}, 'neuter', 'common-gender')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
