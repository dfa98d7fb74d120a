"""Compounds and names whose parts the engine would take for other words."""
import collections
import re

import edict
import places
from accents import NOUNS, SUFFIXES
from kana import KANA, MORA, marked, with_long_vowels

SAME_SOUND = str.maketrans('ヂヅ', 'ジズ')
BEGIN_WITH_I = {'色': 'イロ', '石': 'イシ', '芋': 'イモ', '犬': 'イヌ', '板': 'イタ', '糸': 'イト'}  # キツネイロ is no キツネーロ
MARGIN = 300  # how much less a compound costs than its parts
LEAD = 1200  # the same of nouns that sound otherwise than their parts
SHORT = 2  # morae of a last part that the accent stands before
RARE = 5000  # what nouns cost at least that EDICT doesn't have: 幕張行く has no チョーギョー
NAME_LEAD = 600  # and of names
PLACE_LEAD = 2000  # ... and places of three characters or more, so that they win beside any word
NUMERALS = '一二三四五六七八九十百千万何数半'
COMPOUND = re.compile('[一-鿿々]{2,6}')
COUNTED = re.compile(f'[{NUMERALS}]+[一-鿿々]?([{NUMERALS}]+[一-鿿々])?')  # 二十日, 十月十日, but 一戸建
ENDINGS = '前後上中下内外間用式系風製的化性側型別等員者家方'  # of the word before, rather than a beginning: 都庁前駅
WITH_KANA = re.compile('(?=.*[一-鿿])([一-鿿ァ-ヺ]|[ぁ-ゖ]{3})[一-鿿々ぁ-ゖァ-ヺー]{1,5}')
# Phrases, and words whose last kana may be a particle or end a verb: 森の都, 表に, 外そう
PHRASE = re.compile('.*[一-鿿ァ-ヺー][のはがをにともでや][一-鿿ァ-ヺー].*|.*([にはをがでとものかっ]|(?<!立)て|[おこそとのほもよろごぞどぼ]う)')
NOUN, OLD = re.compile(r'\((n|adj-na)\b'), re.compile(r'\((arch|obs|obsc)\)')  # what EDICT calls them
COMPOUND_CLASSES = '名詞,一般', '名詞,サ変接続', '名詞,形容動詞語幹', '名詞,副詞可能'


def is_compound(word, meaning, known):
    """Whether it is a noun that may stand anywhere. 突出し isn't, for 突出した; nor are counted ones."""
    if COMPOUND.fullmatch(word):
        return not COUNTED.fullmatch(word) and not OLD.search(meaning)
    return (len(word) <= 6 and WITH_KANA.fullmatch(word) and NOUN.match(meaning) and '(uk)' not in meaning and not OLD.search(meaning)
            and word[0] not in NUMERALS and not PHRASE.fullmatch(word) and not (word[-1] == 'し' and word[:-1] in known))


def of_edict(packages, known):
    """Its compounds: (word, reading, meaning). `known`: words that there are."""
    return [(word, sound, meaning) for word, sound, _, meaning in edict.words(packages) if is_compound(word, meaning, known)]


def lower_nouns(cutter, compounds, listed):
    """Nouns of several characters cost less than their parts, unless these are read alike. `compounds`: those of EDICT, `listed`: all its words."""
    words, others = cutter.vocabulary.words, {word for word, *_ in compounds}
    classes = {number for number, name in enumerate(cutter.vocabulary.classes) if name in COMPOUND_CLASSES}
    nouns = collections.defaultdict(set)
    for word, word_class in words:
        if word_class in classes and (COMPOUND.fullmatch(word) or word in others):
            if not COUNTED.fullmatch(word) and (len(word) > 2 or word[0] not in NUMERALS + ENDINGS):
                nouns[word].add(word_class)
    for word, classes in sorted(nouns.items(), key=lambda item: len(item[0])):
        parts = cutter.cut(word, in_parts=True)  # often names: 渡英 is no わたり and えい
        usual, sound = min(words[word, word_class][:2] for word_class in classes)
        isAlike = parts and ''.join(parts[1]) == sound.replace('゠', '')
        if not parts or (isAlike and len(word) > 2):
            continue
        surplus = usual - parts[0] + (MARGIN if isAlike else LEAD)
        if word not in listed:
            surplus = min(surplus, usual - RARE)
        if surplus > 0:
            cutter.lower(word, classes, surplus)


def accented(word, sound, parts, flat):
    """As words that join do, it falls at the end of the first part, or behind the beginning of a long last one."""
    first, last = ''.join(parts[:-1]), parts[-1]
    if not sound.endswith(last) and not sound.startswith(first):
        return sound
    first, last = (sound[:-len(last)], last) if sound.endswith(last) else (first, sound[len(first):])
    if last in flat[word[-1]] or 'ぁ' <= word[-1] <= 'ゖ':  # 日払い, 深掘り
        return sound
    return marked(sound, len(MORA.findall(first)) + (len(MORA.findall(last)) > SHORT))


def add_misread(cutter, compounds):
    """Adds those of EDICT whose parts would be read wrongly: 楕円形 is no だえんがた, 飲み薬 no のみやく.
    They cost less than their parts wherever these stand."""
    vocabulary, flat = cutter.vocabulary, collections.defaultdict(set)  # how suffixes sound that leave no accent
    for (word, _), (_, sound, tag) in vocabulary.words.items():
        if tag in (SUFFIXES['flat'], NOUNS['flat']):
            flat[word].add(sound.replace('゠', ''))
    readings, kinds = collections.defaultdict(list), {}
    for word, sound, meaning in compounds:
        last = BEGIN_WITH_I.get(word[-1], '')
        last = last if sound.endswith(last) else ''
        sound = sound.translate(SAME_SOUND)
        readings[word].append(with_long_vowels(sound[:len(sound) - len(last)]) + last)
        kinds.setdefault(word, 'サ変接続' if re.search(r'\([^)]*\bvs\b', meaning) else '形容動詞語幹' if 'adj-na' in meaning else '一般')
    found = set()
    for word, sounds in sorted(readings.items(), key=lambda item: len(item[0])):
        cut = cutter.cut(word)
        # Once 恵方巻 is a word, so must 恵方巻き be.
        isHidden = KANA.fullmatch(word[-1]) and any(word[:end] in found and KANA.fullmatch(word[end:]) for end in range(2, len(word)))
        # The parts of 独立運動 are right, though ツウ there looks like a long vowel.
        isRight = cut and (len(cut[1]) == 1 or ''.join(cut[1]) in sounds or with_long_vowels(''.join(cut[1])) in sounds)
        if cut and (isHidden or not isRight):
            found.add(word)
            sound = accented(word, sounds[0], cut[1], flat)
            vocabulary.add(word, vocabulary.classes.index(f'名詞,{kinds[word]}'), cut[0] - (LEAD if len(word) > 2 else MARGIN), sound)


def lower_torn_names(cutter, ordinary, persons):
    """Lowers names whose characters would sooner be taken for a short surname and a short given name: 晴明 is no ハレ and アキラ.
    So it does mountains and the like: 大岩山 is no ダイ and イワヤマ. `ordinary` cuts text into words that are no names, `persons`
    are the surnames and given names."""
    found, classes = collections.defaultdict(dict), set(cutter.vocabulary.classes_like('名詞,固有名詞'))
    for (word, word_class), (_, sound, _) in cutter.vocabulary.words.items():
        if word_class in classes and COMPOUND.fullmatch(word) and (len(word) == 2 or word in persons or word[-1] in places.PLACES):
            found[word][word_class] = places.alike(sound.replace('゠', ''))
    for word, sounds in sorted(found.items(), key=lambda item: len(item[0])):
        parts = cutter.cut(word, in_parts=True)
        if not parts or places.alike(''.join(parts[1])) in sounds.values():
            continue
        isPlace = len(word) > 2 and word[-1] in places.PLACES  # which has a last part that tells of one
        surplus = cutter.whole(word) - parts[0] + (PLACE_LEAD if isPlace else NAME_LEAD)
        if surplus > 0:
            words = None if isPlace else ordinary.cut(word)
            if not words or words[0] > places.LIKE_WORDS:
                cutter.lower(word, sounds.keys(), surplus)
