#!/usr/bin/env python3
"""How Hindi writes English words, from the CMU dictionary, and its own words that people type in Latin letters, from
roman.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: hi_IN/roman.txt hi_IN/spelling.txt
"""
import pathlib
import re
import sys

import english

# In IT3, see src/frontend/text/devanagari.h.
SOUNDS = {
    'aa:o': 'o~',  # Johnson
    'aa': 'aa', 'ae': 'ai', 'ah': 'a', 'ao': 'o~', 'aw': 'aau', 'ay': 'aai', 'eh': 'e', 'er': 'ar', 'ey': 'e', 'ih': 'i', 'iy': 'ii',
    'ow': 'o', 'oy': 'o~y', 'uh': 'u', 'uw': 'uu',
    'b': 'b', 'ch': 'ch', 'd': 'd', 'dh': 'd:', 'f': 'ph~', 'g': 'g', 'hh': 'h', 'jh': 'j', 'k': 'k', 'l': 'l', 'm': 'm', 'n': 'n', 'ng': 'ng~',
    'p': 'p', 'r': 'r', 's': 's', 'sh': 'sh', 't': 't:', 'th': 'th', 'v': 'v', 'w': 'v', 'y': 'y', 'z': 'j~', 'zh': 'jh~'}

HERE = pathlib.Path(__file__).parent

# Unstressed vowels are read as they are spelled where English has a mere "uh": इंटेलिजेंस, चॉकलेट, पैकेज, डॉक्यूमेंट.
AS_SPELLED = [(r'\b[ai]h0:i\b', 'ih'), (r'\b[ai]h0:e(?= n [ts]\b| [dt]$)', 'eh'), (r'\b[ai]h0:a(?= t$| jh\b)', 'eh'), (r'\by ah0:u\b', 'y uh')]


def sections_of(name):
    """Titles with their lines, in pairs."""
    sections = {}
    for line in (HERE / name).read_text(encoding='utf-8').splitlines():
        line = re.sub(r'(^|\s)#\s.*', '', line).strip()
        if title := re.fullmatch(r'\[(.*)\]', line):
            lines = sections.setdefault(title[1], [])
        elif ' = ' in line:
            lines.append(line.split(' = '))
    return sections


def write_roman(out):
    """Words of sentences are respelled before they are read, those of tables aren't."""
    spelling = {left.strip(): right.strip() for left, right in sections_of('spelling.txt')['spelling']}
    longest_first = re.compile('|'.join(map(re.escape, sorted(spelling, key=len, reverse=True))))
    out.write('[roman 40 any case]\n')
    known = {}
    for hindi, typed in sections_of('roman.txt')['words']:
        for word in typed.split():
            known.setdefault(word, longest_first.sub(lambda match: spelling[match[0]], hindi))
    out.writelines(f'{word} = {hindi}\n' for word, hindi in known.items())


with open(f'{sys.argv[2]}/tables.txt', 'w', encoding='utf-8') as out:
    out.write('[english any case]\n')
    for word, sounds in english.common(sys.argv[1]):
        phones = ' '.join(sounds)
        for spelled, phone in AS_SPELLED:
            phones = re.sub(spelled, phone, phones)
        if word.endswith('s'):
            phones = re.sub(r'((^| )[a-z]+) z$', r'\1 s', phones)  # गेम्स
        letters = ''.join(SOUNDS.get(re.sub(r'\d', '', sound)) or SOUNDS[re.sub(r'\d.*', '', sound)] for sound in phones.split())
        letters = letters.replace('nj~', 'n:j~')  # no ञ
        # A short vowel at the end would be silent.
        out.write(f'{word} = {re.sub("(?<!a)a$", "aa", letters)}\n')
    write_roman(out)
