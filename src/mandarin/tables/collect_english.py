#!/usr/bin/env python3
"""Lists the most used English words with their sounds, for voices that have no English ones:

    src/mandarin/tables/collect_english.py build/packages data/zh_CN
"""
import pathlib
import re
import sys

WORDS = 6849


def main(packages, folder):
    by_hand = {line.split(' = ')[0] for line in pathlib.Path(folder, 'english.txt').read_text(encoding='utf-8').splitlines()}
    sounds = {}
    dictionary = pathlib.Path(packages, 'festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out')
    for line in dictionary.read_text(encoding='latin-1').splitlines():
        if entry := re.match(r'\("([a-z]+)" \S+ \((.*)\)\)\s*$', line):
            sounds.setdefault(entry[1], ' '.join(re.findall(r'[a-z]+', entry[2])))
    ranked = pathlib.Path(folder).with_name('frequent').joinpath('english.txt').read_text(encoding='utf-8').lower().split()
    words = [word for word in dict.fromkeys(ranked) if word in sounds and word not in by_hand and len(word) > 1][:WORDS]
    with open(pathlib.Path(folder, 'english_sounds.txt'), 'w', encoding='utf-8') as out:
        out.write('# Made by src/mandarin/tables/collect_english.py from the CMU dictionary (see licences.txt).\n[sounds]\n')
        out.writelines(f'{word} = {sounds[word]}\n' for word in sorted(words))
    print(len(words), 'words', file=sys.stderr)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
