"""Which words of naist-jdic the engine gets, how they are read, and what they cost."""
import re
import unicodedata

import edict
from accents import Accents
from kana import KANA, KATAKANA, marked, to_katakana
from known_readings import KnownReadings

WORD = re.compile('[ぁ-ゖァ-ヺー一-鿿㐀-䶿々〆〇]{1,6}')
LONG_WORD = re.compile('[ァ-ヺー]{7,}')
LONG_WORD_COST = 5000  # others are rare
SMALL_KANA = re.compile('[ぁぃぅぇぉゃゅょァィゥェォャュョ]')
LONG_U = re.compile('(?<=[オコゴソゾトドノホボポモヨロョュ])ウ(?![ァィェォ])')
U_AS_ITSELF = re.compile('[牛馬売海浦運打植上内氏歌腕魚兎姥受裏渦]')  # コウリ, センキョウンドー
ODD = re.compile('[ァ-ヺ]([ぁ-ゖ]|[ァ-ヺー]*$)')  # nobody writes ツイた or ツいた for ついた
UNUSED = ('フィラー', '記号', 'その他')
# Forms of verbs and adjectives that nobody uses, but that other words are taken for.
OBSOLETE = ('体言接続', '命令ｙｏ', '文語基本形', '基本形-促音便', '現代基本形', '仮定縮約２', '未然特殊', '音便基本形', '連用ゴザイ接続',
            '未然ヌ接続', '命令ｉ')
STEM = re.compile('動詞,自立,.*,連用形')  # of verbs: 読み, 終わり
NOUN_OF_STEM = 3000  # how much more than the stem a noun like it may cost: 重なりを is no 重 and なり
REPEATED = re.compile('([ぁ-ゖ]{2})\\1')
MIXED = re.compile('[一-鿿]+[ぁ-ゖ]{1,3}|(?![おご])[ぁ-ゖ][一-鿿]+[ぁ-ゖ]*')
HALF_KANA = 4000  # what words half in kana cost more that EDICT doesn't have: 光が is rarely コーガ
SHORT_LOAN = 2000  # and katakana of two characters: they are parts of foreign names
ORDER = 2500  # what orders cost more where the word may also tell what one can do
SOFTENED = 3000  # what helping verbs cost more that begin softly where the verb itself doesn't: 兄として仕え has no ヅカエ


def is_word(entry):
    """Whether the engine needs it."""
    word, kind, form = entry.word, entry.kind, entry.form
    if not WORD.fullmatch(word) and not (kind == '名詞' and entry.cost <= LONG_WORD_COST and LONG_WORD.fullmatch(word) and ':' not in entry.accent):
        return False
    if kind in UNUSED or form.startswith(OBSOLETE) or ':' in entry.sound:
        return False
    isStem = entry.conjugation == '一段' and entry.base.endswith('る') and KATAKANA.fullmatch(word)  # of ズレる
    if kind in ('動詞', '形容詞') and (form == '*' or (ODD.match(word) and not isStem)):  # づれる, as in 子連れる
        return False
    if form == '仮定形' and entry.sound.endswith('レレ') and not word.endswith(('れれ', 'レれ')):  # 吹き荒れ is no 吹き荒れれ
        return False
    if len(word) > 1 or not KANA.fullmatch(word):
        return True
    # A single kana is seldom a word, but for those of grammar.
    isContent = kind in ('名詞', '動詞', '形容詞', '副詞') and entry.group not in ('非自立', '接尾')
    return not KATAKANA.fullmatch(word) and (not isContent or entry.base in ('する', 'くる', 'いる'))


def reading(entry, accent):
    """The pronunciation in katakana, with ゠ behind the accent."""
    word = entry.word
    # Katakana sound as they are written; the dictionary makes イエ of イェ, and ミユ of みゅ.
    sound = entry.sound.replace('’', '')
    if entry.kind == '名詞' and not U_AS_ITSELF.search(word):
        sound = LONG_U.sub('ー', sound)
    if KATAKANA.fullmatch(word) or (KANA.fullmatch(word) and SMALL_KANA.search(word) and not SMALL_KANA.search(sound)):
        written = to_katakana(word)
        # But アリガトウ sounds like アリガトー.
        longs = sound if len(sound) == len(written) else written
        sound = ''.join('ー' if long == 'ー' and kana == 'ウ' else kana for kana, long in zip(written, longs))
    return marked(sound, accent)


def add_entries(vocabulary, entries, known_readings, accents):
    """Of words that are written alike and have the same class, the cheapest one counts."""
    words = vocabulary.words
    for entry in filter(is_word, entries):
        word, cost = entry.word, entry.cost + known_readings.penalty(entry)
        if entry.kind == '名詞':
            if entry.group not in ('固有名詞', '接尾', '非自立', '代名詞') and MIXED.fullmatch(word) and word not in known_readings.readings:
                cost += HALF_KANA
            if len(word) == 2 and KATAKANA.fullmatch(word):
                cost += SHORT_LOAN
        known = words.get((word, entry.word_class))
        if not known or cost < known[0]:
            vocabulary.add(word, entry.word_class, cost, reading(entry, accents.of(entry)), accents.tag(entry))


def add_katakana(vocabulary):
    """ふらふら is also written フラフラ."""
    for (word, word_class), known in list(vocabulary.words.items()):
        if REPEATED.fullmatch(word):
            vocabulary.words.setdefault((to_katakana(word), word_class), known)


def raise_orders(vocabulary):
    """取れなかった has no 取れ! in it, but 取れる."""
    words, able = vocabulary.words, set(vocabulary.classes_like('動詞,自立,一段,未然形$'))
    able = {word for word, word_class in words if word_class in able}
    orders = set(vocabulary.classes_like('動詞,自立,五段.*(命令ｅ|仮定形)'))
    for word, word_class in words:
        if word_class in orders and word in able:
            vocabulary.raise_cost(word, word_class, ORDER)


def raise_softened(vocabulary):
    """仕え is a verb by itself behind others, rather than their ヅカエ."""
    verbs, helpers = (set(vocabulary.classes_like(f'動詞,{group}')) for group in ('自立', '非自立'))
    independent = {(word, sound) for (word, word_class), (_, sound, _) in vocabulary.words.items() if word_class in verbs}
    for (word, word_class), (_, sound, _) in vocabulary.words.items():
        if word_class in helpers:
            hard = unicodedata.normalize('NFD', sound[:1])[:1] + sound[1:]
            if hard != sound and (word, hard) in independent:
                vocabulary.raise_cost(word, word_class, SOFTENED)


def drop_odd_spellings(vocabulary):
    """割り当てない is no 割り当 and て: that is an odd spelling of 割り当て."""
    words, verbs = vocabulary.words, set(vocabulary.classes_like('動詞,自立,一段'))
    for (word, word_class), (_, sound, _) in list(words.items()):
        if word_class in verbs and not KANA.fullmatch(word[-1]) and (word + chr(ord(sound.rstrip('゠')[-1]) - 0x60), word_class) in words:
            del words[word, word_class]


def lower_nouns_of_stems(vocabulary):
    """They cost little more than the stems of verbs that are written so."""
    words, noun, stems = vocabulary.words, vocabulary.classes.index('名詞,一般'), set(vocabulary.classes_like(STEM))
    costs = {}
    for (word, word_class), (cost, *_) in words.items():
        if word_class in stems and len(word) > 1:
            costs[word] = min(costs.get(word, cost), cost)
    for word, cost in costs.items():
        if (word, noun) in words:
            vocabulary.raise_cost(word, noun, min(0, cost + NOUN_OF_STEM - words[word, noun][0]))


def add(vocabulary, packages, entries):
    """Adds those of the dictionary."""
    verbs = {word for word, _, _, meaning in edict.words(packages) if 'able to' not in meaning}
    add_entries(vocabulary, entries, KnownReadings(packages, entries), Accents(entries, verbs))
    add_katakana(vocabulary)
    raise_orders(vocabulary)


def mend_verbs(vocabulary):
    """Where their forms would be taken for other words."""
    raise_softened(vocabulary)
    drop_odd_spellings(vocabulary)
    lower_nouns_of_stems(vocabulary)
