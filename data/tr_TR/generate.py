#!/usr/bin/env python3
"""Tells which verbs Turkish has, as an endings.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A spell checker's dictionary has their infinitives. Those that endings.txt can make of others, or has itself, are left out.
Reads: tr_TR/endings.txt
"""
import collections
import pathlib
import re
import sys

import spelling

# "yapıl", "yaptır", "yapama", "yapabil", "yapıver" of "yap"
MADE = re.compile('(?:t|[dt][ıiuü]r|[ıiuü]?[nlş]|[ıiuü]r|y?[ae]?m[ae]|y?[ae]bil|y?[ıiuü]ver)$')
# No noun in -mak, as "parmak", has forms such as "yapan" and "yapıp".
FORMS = [glide + form for glide in ('', 'y') for form in 'an en arak erek ıp ip up üp acak ecek'.split()]
PLAIN = str.maketrans('âîû', 'aiu')
SHORT = re.compile('[^aeıioöuü]*[aeıioöuü][^aeıioöuü]+')


def main(packages, output):
    listed, title = set(), ''
    for line in (pathlib.Path(__file__).parent / 'endings.txt').read_text(encoding='utf-8').splitlines():
        if line.startswith('['):
            title = line
        elif re.match(r'\[(short )?verbs', title):
            listed.update(line.partition('#')[0].translate(PLAIN).split())
    words = {word for word, _ in spelling.Dictionary(f'{packages}/hunspell-tr/usr/share/hunspell/tr_TR.dic').entries}
    verbs = {word[:-3] for word in words if re.fullmatch('([aeıioöuü]|[a-zçğıöşü]{2})[a-zçğıöşü]+m[ae]k', word)} - listed
    verbs = {verb for verb in verbs if any(stem + form in words for stem in (verb, re.sub('t$', 'd', verb)) for form in FORMS)}
    roots = sorted(verb for verb in verbs if not any(MADE.fullmatch(verb[size:]) and verb[:size] in verbs | listed for size in range(2, len(verb))))
    sections = collections.defaultdict(list)
    for verb in roots:
        isNoun = any(verb + plural in words for plural in ('lar', 'ler'))  # "güreşin" asks nobody to wrestle
        sections['short verbs' if SHORT.fullmatch(verb) else 'verbs in -la' if verb.endswith(('la', 'le')) else
                 'verbs' if isNoun else 'verbs in requests'].append(verb)
    with open(f'{output}/endings.txt', 'w', encoding='utf-8') as out:
        out.write("# Made by data/tr_TR/generate.py from the dictionary of a spell checker.\n")
        for title, section in sections.items():
            out.write(f'[{title}]\n{" ".join(section)}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
