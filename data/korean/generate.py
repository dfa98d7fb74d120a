#!/usr/bin/env python3
"""Writes what the Korean dictionaries take from packages of others:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: korean/morphology/text.txt

- spacing.txt, the text in which the engine counts where blanks stand. Each line is a text, a tab
  and a weight: text of weight 2 counts as if it stood there twice.
- english.txt, common English words, a tab, and their phonemes with blanks between.
"""
import html
import pathlib
import re
import sys
import unicodedata

import english

WHOLE_ELEMENT = r'(?s)<(%s)\b[^>]*>(.*?)</\1>'

# What may stand behind a noun, with a final consonant and without, and how often it does.
PARTICLES = [
    ('', '', 3), ('은', '는', 2), ('이', '가', 2), ('을', '를', 3), ('과', '와', 1), ('으로', '로', 1), ('의', '의', 3),
    ('에', '에', 3), ('에서', '에서', 1), ('도', '도', 1), ('만', '만', .5), ('이라는', '라는', .3), ('이었다', '였다', .3),
    ('입니다', '입니다', .5), ('일지', '일지', 1), ('이다', '이다', 1), ('들', '들', 1.5), ('들이', '들이', .5), ('들의', '들의', .5),
]

# The classes of hunspell's dictionary.
NOUNS = {'10': 0, '25': 1}  # with a final consonant, without
FORMS = {'2': .3, '3': .3, '4': .3, '67': 1}  # verbs and adjectives as they are written, adverbs
FUTURE = '4'  # 갈, of which 갈지, 갈지도 and 갈지는 are made


def manual(folder):
    """The paragraphs, headings, and cells of a manual, each text once."""
    texts = {}
    for path in sorted(folder.rglob('*.html')):
        page = re.sub(WHOLE_ELEMENT % 'script|style|head', '', path.read_text(encoding='utf-8', errors='replace'))
        for element in re.finditer(WHOLE_ELEMENT % r'p|h\d|li|td', page):
            text = ' '.join(html.unescape(re.sub('(?s)<[^>]+>', '', element[2])).split())
            if re.search('[가-힣]{2}', text):
                texts[text] = 1
    return texts.items()


def words(dictionary):
    """Nouns with their particles, and other words."""
    for line in dictionary.read_text(encoding='utf-8').splitlines():
        word, _, classes = unicodedata.normalize('NFC', line.strip()).partition('/')
        for name in classes.partition('/')[0].split(','):
            if name in NOUNS:
                if ord(word[-1]) % 28 == ord('갈') % 28:
                    yield word, .3  # 오늘날 and 본질 are no verbs as 나타날 and 가질
                for particle in PARTICLES:
                    yield word + particle[NOUNS[name]], particle[2] / 20
            elif name in FORMS:
                yield word, FORMS[name]
                if name == FUTURE:
                    yield word + '지', .2
                    yield word + '지도', .1
                    yield word + '지는', .1


def written_text(path):
    """Our own sentences, without the tags behind their words."""
    for line in path.read_text(encoding='utf-8').splitlines():
        if line and not line.startswith('#'):
            yield re.sub('/[A-Z+]+', '', line), 40


def english_words(packages):
    """As ("record" n (((r eh) 1) ((k er d) 0))) stands in Festival's CMU dictionary."""
    phonemes = {}
    with open(packages / 'festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out', encoding='latin-1') as lines:
        for line in lines:
            entry = re.match(r'\("([a-z]+)" \S+ (.*)\)$', line.strip())
            if entry:
                phonemes.setdefault(entry[1], ' '.join(re.findall(r'[a-z]+', entry[2])))
    for word in map(str.lower, english.common_words()):
        if len(word) > 1 and word in phonemes:
            yield word, phonemes[word]


def main(packages, output):
    packages = pathlib.Path(packages)
    sources = [
        manual(packages / 'libreoffice-help-ko/usr/share/libreoffice/help/ko'),
        words(packages / 'hunspell-ko/usr/share/hunspell/ko.dic'),
        written_text(pathlib.Path(__file__).parent / 'morphology/text.txt'),
        ((word, 3000 / (rank + 10)) for rank, word in enumerate(english.common_words('korean'))),
        [('닐', 5)],  # how 일 sounds behind 할
    ]
    with open(pathlib.Path(output) / 'spacing.txt', 'w', encoding='utf-8') as out:
        for source in sources:
            out.writelines(f'{text}\t{weight}\n' for text, weight in source)
    with open(pathlib.Path(output) / 'english.txt', 'w', encoding='utf-8') as out:
        out.writelines(f'{word}\t{phonemes}\n' for word, phonemes in english_words(packages))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
