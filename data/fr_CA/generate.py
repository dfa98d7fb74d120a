#!/usr/bin/env python3
"""Writes a words.txt with French dictionaries' words as Canada says them:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import sys

import french

LAX = {'i': 'I', 'ue': 'Y', 'u': 'U'}


def canadian(phones):
    """"tu" has a ts, "vite" and "toute" a lax vowel, "pas" a dark one."""
    phones = [{'t': 'ts', 'd': 'dz'}.get(phone, phone) if following in ('i', 'ue', 'j', 'hu') else phone
              for phone, following in zip(phones, [*phones[1:], ''])]
    last = max((at for at, phone in enumerate(phones) if phone in french.VOWELS), default=None)
    if last is not None:
        if last == len(phones) - 1:
            phones[last] = 'A' if phones[last] == 'a' else phones[last]
        elif phones[-1] not in ('v', 'z', 'Z', 'r'):
            phones[last] = LAX.get(phones[last], phones[last])
    return phones


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    french.write_words(sys.argv[2], {word: canadian(phones) for word, phones in french.words_of(sys.argv[1]).items()})
