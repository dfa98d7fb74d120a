#!/usr/bin/env python3
"""Unpacks the Japanese words of the dictionary naist-jdic into vocabulary.txt, and which of them
like to follow each other into connections.txt; makes Japanese sounds of English words for words.txt.
EDICT tells which readings people know best, and how English words are written in katakana.

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: ja_JP/edict.py ja_JP/institutions.py ja_JP/kana.py ja_JP/people.py ja_JP/places.py ja_JP/spellings.py ja_JP/kana.txt ja_JP/accents.txt ja_JP/verbs.txt frequent/english.txt
"""
import bz2
import collections
import difflib
import os.path
import pathlib
import re
import struct
import sys
import unicodedata
from array import array

import edict
import institutions
import people
import places
import sources
import spellings
from english_in_japanese import pronounce
from kana import MORA, marked, to_katakana, with_long_vowels

FOLDER = 'open-jtalk-mecab-naist-jdic/var/lib/mecab/dic/open-jtalk/naist-jdic'
WORD = re.compile('[ぁ-ゖァ-ヺー一-鿿㐀-䶿々〆〇]{1,6}')
LONG_WORD = re.compile('[ァ-ヺー]{7,}')
LONG_WORD_COST = 5000  # others are rare
KANA = re.compile('[ぁ-ゖァ-ヺー]+')
SMALL_KANA = re.compile('[ぁぃぅぇぉゃゅょァィゥェォャュョ]')
KATAKANA = re.compile('[ァ-ヺー]+')
U_AS_ITSELF = re.compile('[牛馬売海浦運打植上内氏歌腕魚兎姥受裏渦]')  # コウリ, センキョウンドー
LONG_FALL = 6  # how many moras are never low behind the accent of a name
LONG_NOUN = 5  # those without an accent take it from others, too: テンタイボーエンキョー
SHORT_COMPOUND = re.compile('[一-鿿]{2}')
ODD = re.compile('[ァ-ヺ]([ぁ-ゖ]|[ァ-ヺー]*$)')  # nobody writes ツイた or ツいた for ついた
UNUSED = ('フィラー', '記号', 'その他')
# Forms of verbs and adjectives that nobody uses, but that other words are taken for.
OBSOLETE = ('体言接続', '命令ｙｏ', '文語基本形', '基本形-促音便', '現代基本形', '仮定縮約２', '未然特殊', '音便基本形', '連用ゴザイ接続',
            '未然ヌ接続', '命令ｉ')
# How words change the accent of those before them, as the dictionary and accents.txt call it and as tags.txt does.
# Counters are other words: 人 is にん only behind numbers.
JOINS = {'C1': 'own', 'C2': 'first', 'C3': 'last', 'C4': 'flat'}
SUFFIXES = {'own': 'suffix-own', 'first': 'suffix-first', 'last': 'suffix', 'flat': 'quality'}
COUNTERS = {'own': 'counter-own', 'first': 'counter-first', 'last': 'counter', 'flat': 'counter-flat'}
NOUNS = {'own': 'noun-own', 'flat': 'noun-flat'}
# Last parts of words that have no accent, though the better dictionary puts one before them: ネンレージュン, ダイヒョーサク.
FLAT_ENDS = dict(zip('順歴表票評別末高安代犯作面比発来編便札台膜画色', (
    'ジュン', 'レキ', 'ヒョー', 'ヒョー', 'ヒョー', 'ベツ', 'マツ', 'ダカ', 'ヤス', 'ダイ', 'ハン', 'サク', 'メン', 'ヒ', 'ハツ', 'ライ', 'ヘン', 'ビン', 'サツ',
    'ダイ', 'マク', 'ガ', 'イロ')), 済み='ズミ', 済='ズミ', ずみ='ズミ')
SAME_SOUND = str.maketrans('ヂヅ', 'ジズ')
BEGIN_WITH_I = {'色': 'イロ', '石': 'イシ', '芋': 'イモ', '犬': 'イヌ', '板': 'イタ', '糸': 'イト'}  # キツネイロ is no キツネーロ
WITH_SUFFIX = 500  # how much rather a noun has one
# They stay flat behind others, as longer ones do: ショーヒゼーヒキアゲ.
VERBAL = re.compile(  # 運転見合わせ is flat as 見合わせ is
    '引き?([上下]げ|締め|継ぎ|当て)|差し?([止押]め?え?|替え)|見(直し|送り|合わせ|積も?り?|通し)|申し?込み|[打立]ち?上げ|立ち?(入り|退き|替え)|売り?(上げ|込み)|積み?(立て?|増し)|'
    '受け?入れ|貸し?(出し?|付け?|切り?)|借り?(入れ?|換え)|切り?(替え|[上下]げ)|入れ?替え|買い?(替え|付け?|取り?|上げ|占め)|持ち?(込み|出し)|割り?(当て|増し?)|書き?(込み|[換替]え)|聞き取り|'
    '取り?(消し?|組み?|立て|決め|壊し)|乗り?(入れ|[換継][えぎ])|繰り?(越し?|[上下]げ)|呼び?(出し|[か掛]け)|締め?(切り?|付け|出し)|組み?(立て|[換替]え)|埋め?立て?|建て替え|後押し|底上げ|上積み|'
    '押し(上げ|付け)|巻き上げ|炊き出し|追い(上げ|出し)|振り?(替え?|込み?|分け)|張り替え|突き上げ|塗り替え|読み上げ|[値利賃][上下]げ|値引き|水揚げ|品切れ|棚上げ|[先横]取り')
MADE_TO, ABLE_TO = re.compile('(.+)([かがさたなばまらわ])せる'), re.compile('(.+)([けげせてねべめれえ])る')
BASE_ENDINGS = dict(zip('かがさたなばまらわけげせてねべめれえ', 'くぐすつぬぶむるうくぐすつぬぶむるう'))  # of the verbs that they come from
STEM = re.compile('動詞,自立,.*,連用形')  # of verbs: 読み, 終わり
BEHIND_NOUNS = '助動詞,特殊・デス', '助動詞,特殊・ダ', '助詞,格助詞,一般,が', '助詞,格助詞,一般,を', '助詞,連体化,の'
MARGIN = 300  # how much less a compound costs than its parts
LEAD = 1200  # the same of nouns that sound otherwise than their parts
RARE = 5000  # what nouns cost at least that EDICT doesn't have: 幕張行く has no チョーギョー
NAME_LEAD = 600  # and of names
NUMERALS = '一二三四五六七八九十百千万何数半'
COMPOUND = re.compile('[一-鿿々]{2,6}')
COUNTED = re.compile(f'[{NUMERALS}]+[一-鿿々]?([{NUMERALS}]+[一-鿿々])?')  # 二十日, 十月十日, but 一戸建
ENDINGS = '前後上中下内外間用式系風製的化性側型別等員者家方'  # of the word before, rather than a beginning: 都庁前駅
WITH_KANA = re.compile('(?=.*[一-鿿])([一-鿿ァ-ヺ]|[ぁ-ゖ]{3})[一-鿿々ぁ-ゖァ-ヺー]{1,5}')
# Phrases, and words whose last kana may be a particle or end a verb: 森の都, 表に, 外そう
PHRASE = re.compile('.*[一-鿿ァ-ヺー][のはがをにともでや][一-鿿ァ-ヺー].*|.*([にはをがでとものかっ]|(?<!立)て|[おこそとのほもよろごぞどぼ]う)')
COMPOUND_CLASSES = '名詞,一般', '名詞,サ変接続', '名詞,形容動詞語幹', '名詞,副詞可能'
STEM_AS_NOUN = 6000
NOUN_OF_STEM = 3000  # how much more than the stem a noun like it may cost: 重なりを is no 重 and なり
CLAUSE_END = 1500  # what a noun costs there: 海で泳ぎ、 has a verb
REPEATED = re.compile('([ぁ-ゖ]{2})\\1')
MIXED = re.compile('[一-鿿]+[ぁ-ゖ]{1,3}|(?![おご])[ぁ-ゖ][一-鿿]+[ぁ-ゖ]*')
HALF_KANA = 4000  # what words half in kana cost more that EDICT doesn't have: 光が is rarely コーガ
SHORT_LOAN = 2000  # and katakana of two characters: they are parts of foreign names
ORDER = 2500  # what orders cost more where the word may also tell what one can do
SOFTENED = 3000  # what helping verbs cost more that begin softly where the verb itself doesn't: 兄として仕え has no ヅカエ
BEHIND_CITY = 4000  # what names of two characters with 市 cost more: 札幌市原町 has a 原町, but no 市原
UNUSUAL = 1500  # what a reading costs more than one that is better known
LETTERS = dict(zip('abcdefghijklmnopqrstuvwxyz', (
    'エ.', 'ビー', 'シー', 'ディー|デー', 'イー', 'エフ', 'ジー', 'エ.チ|エッチ', 'アイ', 'ジェ.', 'ケ.', 'エル', 'エム', 'エヌ', 'オー', 'ピー', 'キュー', 'アール',
    'エス', 'ティー', 'ユー', 'ブイ', 'ダブリュー', 'エックス', 'ワイ', 'ゼット')))
LOAN = 0.65  # a word in katakana is the English one that it translates if they sound alike so much
ROMAJI_NAME = 5  # shorter ones may be English words: mike, kate
SMALL = {'ya': 'ャ', 'yu': 'ュ', 'yo': 'ョ'}


def as_one(features):
    """Verbs such as せっぱ詰まる are one word, though the dictionary accents their parts: セッパ:ツマル 1/3:2/3."""
    *before, (accent, size) = [map(int, part.split('/')) for part in features[9].split(':')] if ':' in features[9] else [(0, 0)]
    if not before:
        return features
    length = sum(size for _, size in before)
    return [*features[:7], *(sound.replace(':', '') for sound in features[7:9]), f'{length + accent if accent else 0}/{length + size}', *features[10:]]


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
            features = data[text:data.index(0, text)].decode().split(',')
            yield word.decode(), word_class, cost, as_one(features) if features[0] == '動詞' else features


class Accents:
    """Behind how many morae words fall, and how they join others. `verbs`: those that aren't what one can do, as 乗れる."""

    def __init__(self, entries, verbs):
        source = sources.sections(pathlib.Path(__file__).with_name('accents.txt'))
        self.better = {}
        for word, sound in (line.split(' = ') for line in source['accents']):
            self.better[word, sound.replace('゠', '')] = len(MORA.findall(sound.partition('゠')[0])) if '゠' in sound else 0
        self.joins = dict(line.split(' = ') for line in source['joins'])
        self.bases = collections.defaultdict(lambda: collections.defaultdict(set))
        self.verbs = verbs
        self.simple = {(word, features[8]): self.of_base(word, features) for word, _, _, features in entries if features[5] == '基本形' and features[4].startswith('五段')}
        self.nouns = {}  # of two characters: how many moras they have, and behind how many they fall
        for word, _, _, features in entries:
            if features[0] == '名詞' and features[1] in ('一般', 'サ変接続') and SHORT_COMPOUND.fullmatch(word):
                self.nouns[word, features[8]] = len(MORA.findall(features[8])), self.of_base(word, features)
            if features[5] == '基本形':
                self.bases[word, features[4]][features[8]].add(self.of_base(word, features))

    def of_base(self, word, features):
        sound = features[8].replace('’', '')
        known = self.better.get((word, sound), int(features[9].split('/')[0].replace('*', '0')))
        if features[4] != '一段':
            return known
        # 乗れる and 咲かせる fall if 乗る and 咲く do, whatever the dictionaries say.
        for made in (MADE_TO.fullmatch(word), word not in self.verbs and ABLE_TO.fullmatch(word)):
            if made and not KANA.fullmatch(word):
                ending = BASE_ENDINGS[made[2]]
                simple = self.simple.get((made[1] + ending, sound[:len(made[1]) - len(word)] + chr(ord(ending) + 0x60)))
                if simple is not None:
                    return len(MORA.findall(sound)) - 1 if simple > 0 else 0
        return known

    def of(self, word, features):
        """Forms of verbs and adjectives have the accent of the base, but for some."""
        kind, form, sound, base = features[0], features[5], features[8], self.bases.get((features[6], features[4]))
        if kind not in ('動詞', '形容詞') or form == '基本形' or not base:
            return self.of_base(word, features)
        accents, own = base[max(sorted(base), key=lambda other: len(os.path.commonprefix([other, sound])))], self.of_base(word, features)
        accent = own if own in accents else max(accents)
        morae = MORA.findall(sound)
        if kind == '形容詞' and accent == 0 and form.startswith(('連用タ接続', '仮定')):
            return len(morae) - (1 if sound.endswith('キャ') else 2)  # アカ゠カッタ
        if accent == len(morae) > 1 and form.startswith(('未然形', '連用形', 'ガル接続')) and (features[4].startswith('サ変') or (kind == '形容詞' and accent == 2)):
            accent -= 2 if accent > 2 and morae[accent - 2] == 'イ' else 1  # タ゠イシ, タ゠カサ; other verbs do so by themselves
        return accent

    def of_name(self, word, features):
        """Long names fall in their last noun, if anywhere: アサヒシ゠ンブン, ジユーミンシュトー."""
        accent, sound = self.of(word, features), features[8]
        size = len(MORA.findall(sound))
        isLow = accent > 0 and size - accent >= LONG_FALL
        if features[1] != '固有名詞' or len(word) < 4 or not SHORT_COMPOUND.fullmatch(word[-2:]) or not (isLow or (accent == 0 and features[2] == '組織')):
            return accent
        for begin in range(size - 3, 2, -1):
            length, own = self.nouns.get((word[-2:], ''.join(MORA.findall(sound)[begin:])), (0, 0))
            if length:
                return begin + (own if 0 < own < length - 1 else 1)
        return accent if features[2] == '地域' else 0

    def tag(self, word, features):
        """The part of speech of words that join others in a way of their own, else nothing."""
        if features[8] == FLAT_ENDS.get(word) and features[0] == '名詞' and features[2] != '助数詞':
            return SUFFIXES['flat'] if features[1] == '接尾' else NOUNS['flat']
        if features[1] != '接尾':
            if features[0] != '名詞' or features[1] in ('固有名詞', '代名詞', '副詞可能', '非自立'):
                return NOUNS.get(self.joins.get(f'{word} noun {features[8]}'), '') if features[1] in ('副詞可能', '非自立') else ''
            size = len(MORA.findall(features[8]))
            # コーツージ゠コ and コーギデ゠モ, but トーキョ゠ーエキ
            hasOwn = KATAKANA.fullmatch(word) or (SHORT_COMPOUND.fullmatch(word) and size == 2)
            isLong = size >= LONG_NOUN or VERBAL.fullmatch(word)
            join = 'own' if hasOwn else 'flat' if isLong and self.of_base(word, features) == 0 else ''
            if len(word) == 1:  # as where they are suffixes: ジツゲントー
                join = self.joins.get(f'{word} suffix {features[8]}', '')
            return NOUNS.get(self.joins.get(f'{word} noun {features[8]}', join), '')
        tags = COUNTERS if features[2] == '助数詞' else SUFFIXES if features[2] in ('一般', '副詞可能', 'サ変接続') else {}
        return tags.get(self.joins.get(f'{word} suffix {features[8]}', JOINS.get(features[10])), '')


def reading(word, features, accent):
    """The pronunciation in katakana, with ゠ behind the accent."""
    # Katakana sound as they are written; the dictionary makes イエ of イェ, and ミユ of みゅ.
    sound = features[8].replace('’', '')
    if features[0] == '名詞' and not U_AS_ITSELF.search(word):
        sound = re.sub('(?<=[オコゴソゾトドノホボポモヨロョュ])ウ(?![ァィェォ])', 'ー', sound)
    if KATAKANA.fullmatch(word) or (KANA.fullmatch(word) and SMALL_KANA.search(word) and not SMALL_KANA.search(sound)):
        written = to_katakana(word)
        # But アリガトウ sounds like アリガトー.
        longs = sound if len(sound) == len(written) else written
        sound = ''.join('ー' if long == 'ー' and kana == 'ウ' else kana for kana, long in zip(written, longs))
    return marked(sound, accent)


class KnownReadings:
    """How well known the readings of a word are: 2 for the common ones, 1 for others of EDICT, 0 for the rest."""

    def __init__(self, packages, entries):
        self.readings = collections.defaultdict(dict)
        for word, sound, isCommon, _ in edict.words(packages):
            self.readings[word][sound] = max(self.readings[word].get(sound, 0), 1 + isCommon)
        self.bases = collections.defaultdict(set)  # of verbs and adjectives
        for word, _, _, features in entries:
            if features[1] == '固有名詞' and len(word) > 1:
                self.readings[word][features[7]] = 2  # 青山 is more often あおやま than せいざん
            elif features[5] == '基本形':
                self.bases[word].add(features[7])
        verbs = sources.sections(pathlib.Path(__file__).with_name('verbs.txt'))['verbs']
        self.usual = {base: to_katakana(sound) for base, sound in (line.split(' = ') for line in verbs)}
        self.best = collections.Counter()
        for word, _, _, features in entries:
            self.best[word] = max(self.best[word], self.rank(word, features))

    def base_sound(self, features):
        """How the base of an inflected form sounds: that which begins like it."""
        return max(sorted(self.bases[features[6]]), key=lambda other: len(os.path.commonprefix([other, features[7]])))

    def rank(self, word, features):
        base, sound = features[6], features[7]
        if features[4] == '一段' and base not in self.readings and not KANA.fullmatch(base):
            return 2  # 撮れる is only found as 撮る
        if features[4] == '*':
            base = word
        elif base in self.bases:
            sound = self.base_sound(features)
        rank = self.readings[base].get(sound, 0) if base in self.readings else 0
        return 2 if rank and len(word) == 1 else rank

    def penalty(self, word, features):
        isOther = features[0] == '接頭詞' or features[1] in ('接尾', '数', '固有名詞') or KANA.fullmatch(word)
        isOdd = features[4] != '*' and features[6] in self.usual and self.base_sound(features) != self.usual[features[6]]
        return 0 if isOther else UNUSUAL * (self.best[word] - self.rank(word, features) + 2 * isOdd)


def rare_characters(path):
    """Readings of characters that no word of the dictionary explains, from the Unihan database."""
    found = {}
    with bz2.open(path, 'rt', encoding='utf-8') as lines:
        for line in lines:
            if '\tkJapaneseOn\t' in line or '\tkJapaneseKun\t' in line:
                code, kind, readings = line.split('\t')
                if kind == 'kJapaneseOn' or code not in found:
                    found[code] = readings.split()[0].lower()
    return {chr(int(code[2:], 16)): romaji for code, romaji in found.items()}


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


class Cutter:
    """Finds the cheapest row of words for a text, as the engine does."""

    def __init__(self, best, size, costs):
        self.size, self.costs = size, costs
        self.words = collections.defaultdict(list)
        for (word, word_class), (cost, sound, _) in best.items():
            self.add(word, cost, word_class, sound)

    def add(self, word, cost, word_class, sound):
        self.words[word].append((cost, word_class, sound.replace('゠', '').replace('’', '')))

    def cut(self, text, longest=6):
        """The cost and the sounds of the words, as if a noun stood there."""
        ways = [{} for _ in range(len(text) + 1)]  # by the last word's class
        ways[0][0] = 0, ()
        for begin in filter(lambda place: ways[place], range(len(text))):
            for end in range(begin + 1, min(begin + longest, len(text)) + 1):
                for cost, word_class, sound in self.words.get(text[begin:end], ()):
                    way, sounds = min((way + self.costs[word_class * self.size + last], sounds) for last, (way, sounds) in ways[begin].items())
                    if word_class not in ways[end] or way + cost < ways[end][word_class][0]:
                        ways[end][word_class] = way + cost, (*sounds, sound)
        cost, sounds = min(((way + self.costs[last], sounds) for last, (way, sounds) in ways[-1].items()), default=(people.NEVER, ()))
        return (cost, sounds) if cost < people.NEVER else None

    def whole(self, word):
        """The cost if it is one word, which it has to be."""
        return min(cost + self.costs[word_class * self.size] + self.costs[word_class] for cost, word_class, _ in self.words[word])

    def lower(self, word, classes, surplus):
        """Makes the word cost less where it has one of these classes."""
        self.words[word] = [(cost - surplus * (word_class in classes), word_class, sound) for cost, word_class, sound in self.words[word]]


def compound_nouns(best, classes, mixed):
    """[word, its classes] of all nouns of several kanji, or of those in `mixed`, but names and numbers, the shortest first."""
    found = collections.defaultdict(set)
    for word, word_class in best:
        isCounted = COUNTED.fullmatch(word) or (len(word) == 2 and word[0] in NUMERALS + ENDINGS)
        if (COMPOUND.fullmatch(word) or word in mixed) and not isCounted and classes[word_class] in COMPOUND_CLASSES:
            found[word].add(word_class)
    return sorted(found.items(), key=lambda item: len(item[0]))


def is_compound(word, meaning, known):
    """Whether it is a noun that may stand anywhere. 突出し isn't, for 突出した; nor are counted ones."""
    if re.search(r'\((arch|obs|obsc)\)', meaning):
        return False
    if COMPOUND.fullmatch(word):
        return not COUNTED.fullmatch(word)
    isNoun = re.match(r'\((n|adj-na)\b', meaning) and '(uk)' not in meaning
    return (isNoun and WITH_KANA.fullmatch(word) and len(word) <= 6 and word[0] not in NUMERALS and not PHRASE.fullmatch(word)
            and not (word[-1] == 'し' and word[:-1] in known))


def torn_names(names, best, classes, cutter, ordinary):
    """Yields names whose characters would sooner be taken for a short surname and a short given name, with their classes and how much
    less they have to cost: 晴明 is no ハレ and アキラ. `ordinary` cuts text into words that are no names."""
    persons = {word for read in names.read.values() for word in read}
    found = collections.defaultdict(dict)
    for (word, word_class), (_, sound, _) in best.items():
        if classes[word_class].startswith('名詞,固有名詞') and COMPOUND.fullmatch(word) and (len(word) == 2 or word in persons):
            found[word][word_class] = places.alike(sound.replace('゠', ''))
    for word, sounds in sorted(found.items(), key=lambda item: len(item[0])):
        parts = cutter.cut(word, longest=len(word) - 1)
        if not parts or places.alike(''.join(parts[1])) in sounds.values():
            continue
        surplus = cutter.whole(word) - parts[0] + NAME_LEAD
        words = ordinary.cut(word)
        if surplus > 0 and (not words or words[0] > places.LIKE_WORDS):
            yield word, sounds.keys(), surplus


def compounds(packages, cutter, flat):
    """Yields words of EDICT, with class, cost and reading, whose parts would be read wrongly: 楕円形 is no だえんがた, 飲み薬 no のみやく.
    They cost less than their parts wherever these stand. `flat`: {character: sounds} of suffixes that leave no accent."""
    short = 2
    readings, kinds = collections.defaultdict(list), {}
    for word, sound, _, meaning in edict.words(packages):
        if is_compound(word, meaning, cutter.words):
            last = BEGIN_WITH_I.get(word[-1], '')
            last = last if sound.endswith(last) else ''
            sound = sound.translate(SAME_SOUND)
            readings[word].append(with_long_vowels(sound[:len(sound) - len(last)]) + last)
            kinds.setdefault(word, 'サ変接続' if re.search(r'\([^)]*\bvs\b', meaning) else '形容動詞語幹' if 'adj-na' in meaning else '一般')
    found = set()
    for word, sounds in sorted(readings.items(), key=lambda item: len(item[0])):
        cut = cutter.cut(word)
        # Once 恵方巻 is a word, so must 恵方巻き be.
        isHidden = any(word[:end] in found and KANA.fullmatch(word[end:]) for end in range(2, len(word)))
        # The parts of 独立運動 are right, though ツウ there looks like a long vowel.
        isRight = cut and (len(cut[1]) == 1 or ''.join(cut[1]) in sounds or with_long_vowels(''.join(cut[1])) in sounds)
        if not cut or (isRight and not isHidden):
            continue
        found.add(word)
        # As words that join do, it falls at the end of the first part, or behind the beginning of a long last one.
        sound, first, last = sounds[0], ''.join(cut[1][:-1]), cut[1][-1]
        if sound.endswith(last) or sound.startswith(first):
            first = sound[:-len(last)] if sound.endswith(last) else first
            rest = MORA.findall(sound[len(first):])
            if ''.join(rest) not in flat.get(word[-1], ()) and not ('ぁ' <= word[-1] <= 'ゖ'):  # 日払い, 深掘り
                sound = marked(first + ''.join(rest), len(MORA.findall(first)) + (len(rest) > short))
        yield word, f'名詞,{kinds[word]}', cut[0] - (LEAD if len(word) > 2 else MARGIN), sound


class Kana:
    """The names of phonemes.txt for katakana."""

    def __init__(self):
        lines = sources.sections(pathlib.Path(__file__).with_name('kana.txt'))['kana']
        self.sounds = {kana: sounds for left, sounds in (line.split(' = ') for line in lines) for kana in left.split()}
        self.syllable = re.compile('|'.join(sorted(self.sounds, key=len, reverse=True)) + '|ー')

    def phonemes(self, text):
        names = []
        for syllable in self.syllable.findall(text):
            if syllable != 'ー':
                names += self.sounds[syllable].split()
            elif names:
                names[-1] = names[-1].upper()
        return ' '.join(names)


def latin_words(packages, entries):
    """{word: phonemes} of words that Japanese text writes in Latin letters, the same of names that their spelling
    doesn't tell, and of words that sound otherwise in capitals."""
    kana = Kana()
    english = {word: pronounce(word, phones) for word, phones in
               english_words(f'{packages}/festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out')}
    result = dict(english)

    alike = collections.Counter()
    for text, sound, isCommon, meaning in edict.words(packages):
        if not KATAKANA.fullmatch(text):
            continue
        for word in re.findall('(?<=/)[a-z]{3,}(?=/)', re.sub(r'\([^)]*\) *', '', '/' + meaning)):
            phonemes = kana.phonemes(sound)
            likeness = difflib.SequenceMatcher(None, result.get(word, ' '.join(word)).lower(), phonemes.lower()).ratio() + isCommon / 10
            if likeness > max(alike[word], LOAN):
                alike[word] = likeness
                result[f'{word} '] = phonemes
    for word in list(alike):
        if f'{word} ' in result:
            result[word] = result.pop(f'{word} ')

    # Those of the dictionary itself are the surest, but IT and US are also words.
    costs, capitals = {}, {}
    for word, _, cost, features in entries:
        latin = unicodedata.normalize('NFKC', word)
        small = latin.lower()
        if not re.fullmatch('[A-Za-z]{2,}', latin) or cost >= costs.get(small, 10 ** 6):
            continue
        isSpelled = re.fullmatch(''.join(f'({LETTERS[letter]})' for letter in small), features[8])
        if small in result and isSpelled:
            if latin.isupper():
                capitals[latin] = kana.phonemes(features[8])
        else:
            costs[small] = cost
            result[small] = kana.phonemes(features[8])

    # Names that English says in its own way, but for shake and china.
    common = set((pathlib.Path(__file__).parent.parent / 'frequent/english.txt').read_text().split())
    unusual, names = english.keys() - common, {}
    for word, _, _, features in sorted(entries, key=lambda entry: -entry[2]):
        if features[:2] == ['名詞', '固有名詞'] and features[2] in ('人名', '地域', '組織') and not KATAKANA.fullmatch(word):
            phonemes = kana.phonemes(features[8])
            romaji = re.sub('T(.)', r'\1\1', phonemes.replace(' ', '')).replace('E', 'ei').lower()
            if len(romaji) >= ROMAJI_NAME and romaji in unusual and result[romaji] == english[romaji] != phonemes:
                names[romaji] = phonemes
    return result, names, capitals


def main(packages, output):
    folder = f'{packages}/{FOLDER}'
    best = {}
    entries = list(words(f'{folder}/sys.dic'))
    entries += spellings.more_verbs(packages, entries)
    listed = {word for word, *_ in edict.words(packages)}
    known_readings, accents = KnownReadings(packages, entries), Accents(entries, {word for word, _, _, meaning in edict.words(packages) if 'able to' not in meaning})
    for word, word_class, cost, features in entries:
        kind, form = features[0], features[5]
        is_word = WORD.fullmatch(word) or (kind == '名詞' and cost <= LONG_WORD_COST and LONG_WORD.fullmatch(word) and ':' not in features[9])
        is_part = kind in ('動詞', '形容詞') and form == '*'  # づれる, as in 子連れる
        is_part |= kind in ('動詞', '形容詞') and bool(ODD.match(word))
        is_part |= form == '仮定形' and features[8].endswith('レレ') and not word.endswith(('れれ', 'レれ'))  # 吹き荒れ is no 吹き荒れれ
        if not is_word or is_part or kind in UNUSED or form.startswith(OBSOLETE) or ':' in features[8]:
            continue
        # A single kana is seldom a word, but for those of grammar.
        is_content = kind in ('名詞', '動詞', '形容詞', '副詞') and features[1] not in ('非自立', '接尾')
        if len(word) == 1 and (KATAKANA.fullmatch(word) or (is_content and KANA.fullmatch(word) and features[6] not in ('する', 'くる', 'いる'))):
            continue
        key = word, word_class
        cost += known_readings.penalty(word, features)
        if kind == '名詞' and features[1] not in ('固有名詞', '接尾', '非自立', '代名詞') and MIXED.fullmatch(word) and word not in known_readings.readings:
            cost += HALF_KANA
        if kind == '名詞' and len(word) == 2 and KATAKANA.fullmatch(word):
            cost += SHORT_LOAN
        if key not in best or cost < best[key][0]:
            best[key] = cost, reading(word, features, accents.of_name(word, features)), accents.tag(word, features)

    # ふらふら is also written フラフラ.
    for (word, word_class), known in list(best.items()):
        if REPEATED.fullmatch(word):
            best.setdefault((to_katakana(word), word_class), known)

    with open(f'{folder}/left-id.def', encoding='utf-8') as lines:
        classes = [line.split()[1].replace(',*', '') for line in lines]
    # 取れなかった has no 取れ! in it, but 取れる.
    able = {word for word, word_class in best if classes[word_class] == '動詞,自立,一段,未然形'}
    for (word, word_class), (cost, *rest) in best.items():
        if word in able and re.search('^動詞,自立,五段.*(命令ｅ|仮定形)', classes[word_class]):
            best[word, word_class] = cost + ORDER, *rest
    names = people.Names(packages)
    for word, word_class, cost, sound in people.readings(names, best, classes, listed):
        best[word, word_class] = cost, sound, ''
    independent = {(word, sound) for (word, word_class), (_, sound, _) in best.items() if classes[word_class].startswith('動詞,自立')}
    for (word, word_class), (cost, sound, *rest) in list(best.items()):
        hard = unicodedata.normalize('NFD', sound[:1])[:1] + sound[1:]
        if classes[word_class].startswith('動詞,非自立') and hard != sound and (word, hard) in independent:
            best[word, word_class] = cost + SOFTENED, sound, *rest
    # 割り当てない is no 割り当 and て: that is an odd spelling of 割り当て.
    for (word, word_class), (_, sound, _) in list(best.items()):
        if classes[word_class].startswith('動詞,自立,一段') and not KANA.fullmatch(word[-1]) and (word + chr(ord(sound.rstrip('゠')[-1]) - 0x60), word_class) in best:
            del best[word, word_class]
    noun, stem_costs = classes.index('名詞,一般'), collections.defaultdict(lambda: 32767)
    for (word, word_class), (cost, *_) in best.items():
        if STEM.match(classes[word_class]) and len(word) > 1:
            stem_costs[word] = min(stem_costs[word], cost)
    for word, cost in stem_costs.items():
        if (word, noun) in best:
            best[word, noun] = min(best[word, noun][0], cost + NOUN_OF_STEM), *best[word, noun][1:]
    with open(f'{folder}/matrix.bin', 'rb') as file:
        size, _ = struct.unpack('<HH', file.read(4))
        costs = array('h')
        costs.frombytes(file.read())
    # Texts end at signs far more often than without any.
    comma, stop = (next(i for i, name in enumerate(classes) if name.startswith(f'記号,{sign}')) for sign in ('読点', '句点'))
    for before in range(size):
        costs[before] = (costs[comma * size + before] + costs[stop * size + before]) // 2
    rare = rare_characters(f'{packages}/unicode-data/usr/share/unicode/Unihan_Readings.txt.bz2')
    costs = people.with_chinese(costs, classes)
    classes += people.CHINESE
    costs = places.with_stations(costs, classes)
    classes.append(places.STATION_BY_ITSELF)
    costs = institutions.with_institutions(costs, classes)
    classes += institutions.CLASSES
    size = len(classes)
    readings = {character: katakana(romaji) for character, romaji in rare.items()}
    for word, word_class, cost, sound in people.chinese(readings, best, classes):
        best[word, word_class] = cost, sound, ''
    best.update(list(institutions.institutions(readings, best, classes, costs)))
    place_end, suffix = map(classes.index, ('名詞,接尾,地域', '名詞,接尾,一般'))
    best.update(((word, place_end), (places.ENDING_COST, sound, '')) for word, sound in places.ENDINGS.items())
    best.update(((word, suffix), (places.LONG_ENDING_COST, sound, SUFFIXES['own'])) for word, sound in places.LONG_ENDINGS.items())
    of = classes.index('助詞,連体化,の')
    best['ヶ', of] = best['の', of][0], 'ガ', ''
    found_places = places.places(packages)
    for word, word_class, cost, sound in places.voiced_otherwise(found_places, best, classes, listed):
        best[word, word_class] = cost, sound, ''
    cutter = Cutter(best, size, costs)
    mixed = {word for word, _, _, meaning in edict.words(packages) if is_compound(word, meaning, cutter.words)}
    for word, kinds in compound_nouns(best, classes, mixed):
        parts = cutter.cut(word, longest=len(word) - 1)  # often names: 渡英 is no わたり and えい
        usual, sound = min(best[word, kind][:2] for kind in kinds)
        isAlike = parts and ''.join(parts[1]) == sound.replace('゠', '')
        if not parts or (isAlike and len(word) > 2):
            continue
        surplus = max(0, usual - parts[0] + (MARGIN if isAlike else LEAD))
        if word not in listed:
            surplus = min(surplus, max(0, usual - RARE))
        cutter.lower(word, kinds, surplus)
        for kind in kinds:
            best[word, kind] = best[word, kind][0] - surplus, *best[word, kind][1:]
    flat = collections.defaultdict(set)
    for (word, _), (_, sound, tag) in best.items():
        if tag in (SUFFIXES['flat'], NOUNS['flat']):
            flat[word].add(sound.replace('゠', ''))
    for word, word_class, cost, sound in compounds(packages, cutter, flat):
        best[word, classes.index(word_class)] = cost, sound, ''
    ordinary = Cutter({(word, word_class): rest for (word, word_class), rest in best.items() if '固有名詞' not in classes[word_class]}, size, costs)
    for word, kinds, surplus in torn_names(names, best, classes, cutter, ordinary):
        cutter.lower(word, kinds, surplus)
        for kind in kinds:
            best[word, kind] = best[word, kind][0] - surplus, *best[word, kind][1:]
    for word, word_class, cost, sound in places.misread(found_places, cutter, classes, listed | ordinary.words.keys(), {word for word, _ in best}, ordinary):
        if len(word) < 3 or names.read[people.SURNAME].get(word, collections.Counter()).total() < people.BESIDE_PERSONS:  # 長谷川 is no サセガワ
            best[word, word_class] = cost, sound, ''

    for word, word_class, cost, sound in people.whole_names(names, best, classes, Cutter(best, size, costs)):
        best[word, word_class] = cost, sound, ''

    for (word, word_class), (cost, *rest) in list(best.items()):
        if word[0] == '市' and len(word) == 2 and classes[word_class].startswith('名詞,固有名詞'):
            best[word, word_class] = cost + BEHIND_CITY, *rest

    # What a suffix makes is a noun, before です as well: else 案内板です has an いた.
    noun = classes.index('名詞,一般')
    for behind, name in enumerate(classes):
        if name.startswith('助動詞'):
            costs[behind * size + suffix] = min(costs[behind * size + suffix], costs[behind * size + noun] - WITH_SUFFIX)

    # 終わりです and 読みが have nouns, which fall elsewhere than the verbs.
    stems = [i for i, name in enumerate(classes) if STEM.match(name)]
    for behind, name in enumerate(classes):
        if name.startswith(BEHIND_NOUNS):
            for stem in stems:
                costs[behind * size + stem] = min(costs[behind * size + stem] + STEM_AS_NOUN, 32767)

    for noun in ('名詞,一般', '名詞,サ変接続'):
        costs[classes.index(noun)] += CLAUSE_END

    with open(f'{output}/vocabulary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic.\n[words]\n')
        for (word, word_class), (cost, sound, tag) in best.items():
            out.write(f'{word} {word_class} {cost} {tag} = {sound}\n')
        known = {word for word, _ in best}
        for character, romaji in rare.items():
            if character not in known and WORD.fullmatch(character):
                known.add(character)
                out.write(f'{character} 名詞,一般 15000 = {katakana(romaji)}\n')

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic, EDICT and the CMU dictionary.\n[words 1 any case]\n')
        latin, names, capitals = latin_words(packages, entries)
        out.writelines(f'{word} = {phonemes}\n' for word, phonemes in latin.items())
        out.write('[words]\n')
        out.writelines(f'{word.capitalize()} = {phonemes}\n{word.upper()} = {phonemes}\n' for word, phonemes in names.items())
        out.writelines(f'{word} = {phonemes}\n' for word, phonemes in capitals.items())

    with open(f'{output}/connections.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic: what each class costs behind all others.\n[connections]\n')
        for behind, name in enumerate(classes):
            out.write(f'{name} = {" ".join(map(str, costs[behind * size:(behind + 1) * size]))}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
