#!/usr/bin/env python3
"""Unpacks the Japanese words of the dictionary naist-jdic into vocabulary.txt, and which of them
like to follow each other into connections.txt; makes Japanese sounds of English words for words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import bz2
import re
import struct
import sys
from array import array

from english_in_japanese import pronounce

FOLDER = 'open-jtalk-mecab-naist-jdic/var/lib/mecab/dic/open-jtalk/naist-jdic'
WORD = re.compile('[ぁ-ゖァ-ヺー一-鿿㐀-䶿々〆〇]{1,6}')
LONG_WORD = re.compile('[ァ-ヺー]{7,}')
LONG_WORD_COST = 5000  # others are rare
KANA = re.compile('[ぁ-ゖァ-ヺー]+')
SMALL_KANA = re.compile('[ぁぃぅぇぉゃゅょァィゥェォャュョ]')
KATAKANA = re.compile('[ァ-ヺー]+')
MORA = re.compile('.[ァィゥェォャュョヮ]?')
UNUSED = ('フィラー', '記号', 'その他')
# Forms of verbs and adjectives that nobody uses, but that other words are taken for.
OBSOLETE = ('体言接続', '命令ｙｏ', '文語基本形', '基本形-促音便', '現代基本形', '仮定縮約２', '未然特殊', '音便基本形', '連用ゴザイ接続',
            '未然ヌ接続', '命令ｉ')
# How suffixes change the accent, as the dictionary calls it and as tags.txt does.
JOINS = {'C1': 'suffix-own', 'C2': 'suffix-first', 'C3': 'suffix', 'C4': 'quality'}
SMALL = {'ya': 'ャ', 'yu': 'ュ', 'yo': 'ョ'}


def words(path):
    """Yields each word with its class, cost and features."""
    with open(path, 'rb') as file:
        data = file.read()
    head = struct.unpack_from('<10I', data)
    first_unit = 72
    first_token = first_unit + head[6]
    first_text = first_token + head[7]
    units = array('i')
    units.frombytes(data[first_unit:first_token])
    base, check = units[0::2], units[1::2]

    # A double array: from the node with base b, the byte c leads to unit b + 1 + c.
    unit_of = {base[unit]: unit for unit in range(len(base)) if base[unit] > 0}
    for node, value in enumerate(base):
        if value >= 0 or check[node] != node:
            continue
        word = bytearray()
        at = node
        while at != base[0]:
            unit = unit_of[at]
            at = check[unit]
            word.append(unit - at - 1)
        word.reverse()
        tokens = -value - 1
        for token in range(tokens >> 8, (tokens >> 8) + (tokens & 255)):
            word_class, _, _, cost, text, _ = struct.unpack_from('<HHHhII', data, first_token + 16 * token)
            text += first_text
            yield word.decode(), word_class, cost, data[text:data.index(0, text)].decode().split(',')


def reading(word, features):
    """The pronunciation in katakana, with ゠ behind the accent."""
    accent = int(features[9].split('/')[0].replace('*', '0'))
    # Katakana sound as they are written; the dictionary makes イエ of イェ, and ミユ of みゅ.
    sound = features[8].replace('’', '')
    if KATAKANA.fullmatch(word) or (KANA.fullmatch(word) and SMALL_KANA.search(word) and not SMALL_KANA.search(sound)):
        written = ''.join(chr(ord(kana) + 0x60) if kana < 'ァ' else kana for kana in word)
        # But アリガトウ sounds like アリガトー.
        longs = sound if len(sound) == len(written) else written
        sound = ''.join('ー' if long == 'ー' and kana == 'ウ' else kana for kana, long in zip(written, longs))
    morae = MORA.findall(sound)
    while accent > 1 and morae[accent - 1:accent] in (['ン'], ['ッ'], ['ー']):
        accent -= 1
    return ''.join(morae[:accent]) + '゠' * (accent > 0) + ''.join(morae[accent:])


def rare_characters(path):
    """Readings of characters that no word of the dictionary explains, from the Unihan database."""
    found = {}
    with bz2.open(path, 'rt', encoding='utf-8') as lines:
        for line in lines:
            if '\tkJapaneseOn\t' in line or '\tkJapaneseKun\t' in line:
                code, kind, readings = line.split('\t')
                if kind == 'kJapaneseOn' or code not in found:
                    found[code] = readings.split()[0].lower()
    return ((chr(int(code[2:], 16)), romaji) for code, romaji in found.items())


ROMAJI = dict(zip(
    'a i u e o ka ki ku ke ko ga gi gu ge go sa shi su se so za ji zu ze zo ta chi tsu te to da di du de do na ni nu ne no ha hi fu he ho '
    'ba bi bu be bo pa pi pu pe po ma mi mu me mo ya yu yo ra ri ru re ro wa wi we wo n'.split(),
    'ア イ ウ エ オ カ キ ク ケ コ ガ ギ グ ゲ ゴ サ シ ス セ ソ ザ ジ ズ ゼ ゾ タ チ ツ テ ト ダ ジ ズ デ ド ナ ニ ヌ ネ ノ ハ ヒ フ ヘ ホ '
    'バ ビ ブ ベ ボ パ ピ プ ペ ポ マ ミ ム メ モ ヤ ユ ヨ ラ リ ル レ ロ ワ イ エ オ ン'.split()))
ROMAJI.update({'hu': 'フ', 'si': 'シ', 'ti': 'チ', 'tu': 'ツ', 'zi': 'ジ'})
for onset, kana in zip('k g n h b p m r sh ch j s t z d'.split(), 'キ ギ ニ ヒ ビ ピ ミ リ シ チ ジ シ チ ジ ジ'.split()):
    for vowel, small in SMALL.items():
        ROMAJI.setdefault(onset + vowel[onset in ('sh', 'ch', 'j'):], kana + small)
SYLLABLE = re.compile('|'.join(sorted(ROMAJI, key=len, reverse=True)) + '|[kstp](?=[kstpc])')


def katakana(romaji):
    kana = ''.join(ROMAJI.get(syllable, 'ッ') for syllable in SYLLABLE.findall(romaji))
    return re.sub('(?<=[オコゴソゾトドノホボポモヨロョウクグスズツヌフブプムユルュ])ウ', 'ー', kana)


def english_words(path):
    """Yields the words of the CMU dictionary with their phones."""
    entry, syllable = re.compile(r'\("([a-z]+)" \S+ \((.*)\)\)'), re.compile(r'\(\(([a-z ]+)\) [01]\)')
    known = set()
    with open(path, encoding='latin-1') as lines:
        for found in filter(None, map(entry.match, lines)):
            if found[1] not in known and len(found[1]) > 1:
                known.add(found[1])
                yield found[1], ' '.join(syllable.findall(found[2]))


def main(packages, output):
    folder = f'{packages}/{FOLDER}'
    best = {}
    for word, word_class, cost, features in words(f'{folder}/sys.dic'):
        kind, form = features[0], features[5]
        is_word = WORD.fullmatch(word) or (kind == '名詞' and cost <= LONG_WORD_COST and LONG_WORD.fullmatch(word) and ':' not in features[9])
        if not is_word or kind in UNUSED or form.startswith(OBSOLETE) or ':' in features[8]:
            continue
        # A single kana is seldom a word, but for those of grammar.
        is_content = kind in ('名詞', '動詞', '形容詞', '副詞') and features[1] not in ('非自立', '接尾')
        if len(word) == 1 and (KATAKANA.fullmatch(word) or (is_content and KANA.fullmatch(word) and features[6] not in ('する', 'くる', 'いる'))):
            continue
        key = word, word_class
        if key not in best or cost < best[key][0]:
            best[key] = cost, reading(word, features), JOINS.get(features[10], '') if features[1] == '接尾' and features[2] in ('一般', '助数詞', '副詞可能', 'サ変接続') else ''

    with open(f'{output}/vocabulary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic.\n[words]\n')
        for (word, word_class), (cost, sound, tag) in best.items():
            out.write(f'{word} {word_class} {cost} {tag} = {sound}\n')
        known = {word for word, _ in best}
        for character, romaji in rare_characters(f'{packages}/unicode-data/usr/share/unicode/Unihan_Readings.txt.bz2'):
            if character not in known and WORD.fullmatch(character):
                known.add(character)
                out.write(f'{character} 名詞,一般 15000 = {katakana(romaji)}\n')

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from the CMU dictionary.\n[words 1 any case]\n')
        for word, phones in english_words(f'{packages}/festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out'):
            out.write(f'{word} = {pronounce(word, phones)}\n')

    with open(f'{folder}/left-id.def', encoding='utf-8') as lines:
        classes = [line.split()[1].replace(',*', '') for line in lines]
    with open(f'{folder}/matrix.bin', 'rb') as file:
        size, _ = struct.unpack('<HH', file.read(4))
        costs = array('h')
        costs.frombytes(file.read())
    with open(f'{output}/connections.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic: what each class costs behind all others.\n[connections]\n')
        for behind, name in enumerate(classes):
            out.write(f'{name} = {" ".join(map(str, costs[behind * size:(behind + 1) * size]))}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
