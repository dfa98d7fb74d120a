#!/usr/bin/env python3
"""Collects in accents.txt where naist-jdic has another accent than UniDic, which is surer but too large to fetch for a build.

    collect_accents.py PACKAGES_FOLDER

The folder holds naist-jdic, as packages.txt has it, and unidic-mecab beside it. generate.py reads the result.
"""
import collections
import csv
import pathlib
import re
import sys

import naist_jdic
from kana import KANA, MORA, marked

LEXICON = 'unidic-mecab/usr/share/mecab/dic/unidic/lex_3_1.csv'
SURFACE, COST, KIND, SOUND, ACCENT, JOIN = 0, 3, 4, 13, 28, 29  # its columns
KINDS = {'名詞': ('名詞', '代名詞', '形状詞', '副詞'), '動詞': ('動詞',), '形容詞': ('形容詞',), '副詞': ('副詞', '名詞', '形状詞')}
# What compound verbs end with: 詰め込む, 詰めかける
SECOND_VERB = re.compile('[一-鿿].*[一-鿿]|[一-鿿][ぁ-ゖ]+(かける|つける|あげる|あがる|だす|こむ|きる|とる|あう|あわせる|たてる|いれる|なおす|ためる|まわる|かえす|おえる|きれる)$')
WORD = re.compile('.{1,6}|[ァ-ヺー]{7,12}')  # the engine has longer ones in katakana only
RARE = 9000  # the cost of words that nobody misses
# How words join those before them: behind their own accent, on their first mora, on the last one before them, without any.
JOINS = {'C1': 'own', 'C2': 'first', 'C3': 'last', 'C4': 'flat'}


def main(packages):
    unidic = collections.defaultdict(list)
    with open(f'{packages}/{LEXICON}', encoding='utf-8') as rows:
        for row in csv.reader(rows):
            unidic[row[SURFACE], row[SOUND]].append((int(row[COST]), row[KIND], row[ACCENT], row[JOIN].split(',')[0]))

    accents, joins = {}, {}
    for entry in naist_jdic.entries(packages):
        word, kind, sound = entry.word, entry.kind, entry.sound.replace('’', '')
        if kind not in KINDS or entry.form not in ('*', '基本形') or ':' in sound or (entry.cost > RARE and entry.group != '接尾') or not WORD.fullmatch(word):
            continue
        size = len(MORA.findall(sound))
        found = sorted(unidic.get((word, sound), []))
        if entry.group == '接尾':
            join = next((join for wanted in ('接尾辞', '名詞') for _, kind, _, join in found if kind == wanted and join in JOINS), None)
            if join:
                joins[word, sound, 'suffix'] = JOINS[join]
            continue
        accent = entry.accent.split('/')[0]
        known = [choices.split(',') for _, other, choices, _ in found if other in KINDS[kind] and choices not in ('', '*')]
        usual = str(size - 1)  # of verbs and adjectives that have one, and today of 詰め込む
        isOld = accent == '0' and kind == '動詞' and size > 3 and SECOND_VERB.search(word) and any(usual in choices for choices in known)
        if known and (isOld or not any(accent in choices for choices in known)):
            accents[word, sound] = int(usual if kind in ('動詞', '形容詞') and usual in known[0] else known[0][0])
        # Short nouns have it on the last mora before them, longer ones as their own accent tells.
        join = next((join for _, other, _, join in found if other == '名詞' and join in ('C1', 'C3', 'C4')), 'C3')
        if kind == '名詞' and entry.group != '固有名詞' and size == 2 and join != 'C3' and not KANA.fullmatch(word):
            joins[word, sound, 'noun'] = JOINS[join]

    with open(pathlib.Path(__file__).with_name('accents.txt'), 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/collect_accents.py from unidic-mecab 3.1.1 (see packages.txt).\n[accents]\n')
        out.writelines(f'{word} = {marked(sound, accent)}\n' for (word, sound), accent in sorted(accents.items()))
        out.write('[joins]\n')
        out.writelines(f'{word} {kind} {sound} = {join}\n' for (word, sound, kind), join in sorted(joins.items()))


if __name__ == '__main__':
    if len(sys.argv) != 2:
        sys.exit('usage: collect_accents.py PACKAGES_FOLDER')
    main(sys.argv[1])
