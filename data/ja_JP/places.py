"""How places, stations, firms and works are called that the parts of their names would be read wrongly by, as ENAMDICT tells."""
import collections
import re
import unicodedata
from array import array

import edict
import kana
from accents import SUFFIXES
from kana import MORA, marked, with_long_vowels
from vocabulary import NEVER

NAME = re.compile('[一-鿿々ヶぁ-ゖノツッ]*[一-鿿々][一-鿿々ヶぁ-ゖノツッ]*')
BETWEEN_KANJI = re.compile('(?<=[一-鿿])ケ(?=[一-鿿])')
LONGEST = 6  # characters that the engine's words may have
IN_COUNTY = re.compile('(.+郡)(.+[町村])')
# How much each kind tells about a written name that sounds in several ways.
STATION, TOWN, WORK, OTHER = 4, 3, 2, 1
WORKS = {'wk', 'pr', 'c'}
PLACE = '名詞,固有名詞,地域,一般'
NAMES = PLACE, '名詞,固有名詞,一般'
SOFT = '\u3099'  # the mark that makes ガ of カ
STATION_BY_ITSELF = '名詞,固有名詞,地域,駅'  # the class of 津駅, which 沼津駅 has none of
LAST_OF_NAMES = '井中原尾田本木見谷川島沢崎村野江浦岡倉場'  # 桜井城 has a 桜井, but no 井城
LIKE_CASTLES = '山宮尾'  # with 城 behind them, these characters are names by themselves: 津山城 is no ツ|ヤマシロ
PARTICLES = re.compile('[はへを]')  # which don't sound as they are written: 男はつらいよ
# Last parts that these names have more often than other nouns. The longer ones keep an accent of their own: サクラヒガシ゠マチ.
ENDINGS = dict(zip('町橋口塚谷沢池川郷', 'チョー バシ グチ ズカ ダニ ザワ イケ ガワ ゴー'.split()))
LONG_ENDINGS = dict(zip('本町 新町 元町 東町 西町 南町 北町 中町 栄町'.split(), 'ホ゠ンマチ シ゠ンマチ モト゠マチ ヒガシ゠マチ ニシ゠マチ ミナミ゠マチ キタ゠マチ ナカ゠マチ サカエ゠マチ'.split()))
LONG_ENDINGS.update((of + last, f'ガ゠{sound}') for of in 'ヶケ' for last, sound in zip('丘岡崎原浜島池峰岳森関淵谷', 'オカ オカ サキ ハラ ハマ シマ イケ ミネ タケ モリ セキ フチ タニ'.split()))
ENDING_COST, LONG_ENDING_COST = 7600, 3700
LEAD = {True: 3000, False: 1200}  # how much less a name costs than its parts, if it is one of a station or a town, and otherwise
COST = 8000  # at most
BEHIND_CITY = 4000  # what names of two characters with 市 in front cost more
LIKE_WORDS = 8500  # what a small place costs whose name could as well be other words: 大平原
PHRASE = re.compile('[一-鿿]+の[上下前中裏横奥]')
LIKE_PHRASES = 6000  # what names cost more that are rather phrases
PLACES = '町村川山橋沢谷池寺島峠岳滝湖岬城'  # last characters that tell of a place, whatever stands before
FLAT_SIZE = 4  # moras of names that mostly fall nowhere if they end so
FLAT_ENDS = tuple('ヤマ ガワ シマ ジマ サワ ザワ ハマ ヌマ カミ ガミ ノ ダ バ オ エ ギ'.split())
# Characters that begin with what sounds like a long vowel behind others: 下浦 is no シモーラ.
VOWELS = dict(zip('上内浦植馬海牛梅裏打浮歌石池市岩今井入稲泉磯板犬生岡尾奥沖', (
    'ウ ウチ ウラ ウエ ウマ ウミ ウシ ウメ ウラ ウチ ウキ ウタ イシ イケ イチ イワ イマ イ イリ イナ イズミ イソ イタ イヌ イク オカ オ オク オキ').split()))


def spoken(name, sound):
    """The sound with long vowels, which two characters never share."""
    parts, done = [], 0
    for character in name[1:]:
        place = sound.find(VOWELS[character], done + 1) if character in VOWELS else -1
        if place > 0:
            parts.append(sound[done:place])
            done = place
    return ''.join(map(with_long_vowels, (*parts, sound[done:]))).translate(str.maketrans('ヂヅ', 'ジズ')).replace('ドオリ', 'ドーリ')


def alike(sound):
    """The same for readings that only differ in what kana.py says, or in how the country is called."""
    return kana.alike(sound).replace('ニッポン', 'ニホン')


def accented(name, sound):
    """Names fall on the third mora from their end, those of towns before what they are called, and many short ones nowhere, as
    those made of several words."""
    size = len(MORA.findall(sound))
    isFlat = (size == FLAT_SIZE and sound.endswith(FLAT_ENDS)) or 'の' in name
    return marked(sound, 0 if isFlat else size - 1 if name[-1] in '市区' else max(size - 2, 1))


def places(packages):
    """{name: {sound: weight}}, though firms and works are no places."""
    found = collections.defaultdict(collections.Counter)
    for name, sound, kinds, _ in edict.names(packages):
        name = BETWEEN_KANJI.sub('ヶ', name)
        if not NAME.fullmatch(name):
            continue
        if 'st' in kinds:
            found[name][sound] += STATION
            if name.endswith('駅') and sound.endswith('エキ'):
                found[name[:-1]][sound[:-2]] += STATION
        elif 'p' in kinds or ('u' in kinds and name[-1] in PLACES):
            found[name][sound] += OTHER
        elif kinds & WORKS and not PARTICLES.search(name):
            found[name][sound] += WORK
        county = IN_COUNTY.fullmatch(name)
        if county and 'グン' in sound:
            found[county[2]][sound[sound.index('グン', 1) + 2:]] += TOWN
    for name, sounds in list(found.items()):
        if name[-1] in LIKE_CASTLES and max(sounds.values()) >= TOWN:
            found[name + '城'][max(sounds, key=sounds.get) + 'ジョウ'] += TOWN
    return found


def add_class(vocabulary):
    """`STATION_BY_ITSELF` stands behind no noun."""
    classes, costs = vocabulary.classes, vocabulary.costs
    place = classes.index(PLACE)
    costs.append(array('h', (NEVER if name.startswith(('名詞', '接頭詞')) else cost for name, cost in zip(classes, costs[place]))))
    for row in costs:
        row.append(row[place])
    classes.append(STATION_BY_ITSELF)


def add_endings(vocabulary):
    place, suffix = map(vocabulary.classes.index, ('名詞,接尾,地域', '名詞,接尾,一般'))
    for word, sound in ENDINGS.items():
        vocabulary.add(word, place, ENDING_COST, sound)
    for word, sound in LONG_ENDINGS.items():
        vocabulary.add(word, suffix, LONG_ENDING_COST, sound, SUFFIXES['own'])
    of = vocabulary.classes.index('助詞,連体化,の')
    vocabulary.add('ヶ', of, vocabulary.words['の', of][0], 'ガ')


def raise_cities(vocabulary):
    """札幌市原町 has a 原町, but no 市原."""
    names = set(vocabulary.classes_like('名詞,固有名詞'))
    for word, word_class in vocabulary.words:
        if word[0] == '市' and len(word) == 2 and word_class in names:
            vocabulary.raise_cost(word, word_class, BEHIND_CITY)


def raise_phrases(vocabulary):
    """坂の上 and 家の上 are mostly no villages."""
    place = vocabulary.classes.index(PLACE)
    for word, word_class in vocabulary.words:
        if word_class == place and PHRASE.fullmatch(word):
            vocabulary.raise_cost(word, word_class, LIKE_PHRASES)


def keep_castles(vocabulary):
    """Names such as 井城 stand behind no noun."""
    names, station = set(vocabulary.classes_like('名詞,固有名詞')), vocabulary.classes.index(STATION_BY_ITSELF)
    for word, word_class in list(vocabulary.words):
        if len(word) == 2 and word[1] == '城' and word[0] in LAST_OF_NAMES and word_class in names:
            vocabulary.words[word, station] = vocabulary.words.pop((word, word_class))


def mend_voiced(vocabulary, found, others):
    """Known names whose parts begin with a softer or harder sound, as their stations tell: 茂原 is モバラ, no モハラ. `others` are no names."""
    names = {number for number, name in enumerate(vocabulary.classes) if name in NAMES}
    hard = lambda sound: unicodedata.normalize('NFD', alike(sound)).replace(SOFT, '')
    for (word, word_class), (cost, sound, _) in vocabulary.words.items():
        sounds = found.get(word) if word_class in names and word not in others else None
        if sounds and max(sounds.values()) >= STATION:
            own, other = sound.replace('゠', ''), spoken(word, max(sounds, key=sounds.get))
            if alike(own) != alike(other) and hard(own) == hard(other):
                vocabulary.add(word, word_class, cost, accented(word, other))


def add_misread(cutter, ordinary, found, others, surnames):
    """Adds names that are read otherwise than their parts, the shortest first: longer ones are missed only where these don't tell them.
    `others` and what `ordinary` cuts text into are no names. Those that are `surnames` only help find longer ones."""
    vocabulary = cutter.vocabulary
    known = {word for word, _ in vocabulary.words}
    place, station = map(vocabulary.classes.index, (PLACE, STATION_BY_ITSELF))
    for name, sounds in sorted(found.items(), key=lambda item: len(item[0])):
        usual = max(sounds.values())
        isKnown = name in known and (len(name) == 2 or usual == WORK)
        if not 2 <= len(name) <= LONGEST or name in others or name in ordinary.words or isKnown or (len(name) == 2 and usual == OTHER):
            continue
        # vocabulary.txt may have told those words apart: 落石駅
        isLikeWord = name.endswith('駅') and (len(name) == 2 or name[:-1] in ordinary.words)
        cut = cutter.cut(name)
        likely = [spoken(name, sound) for sound, weight in sounds.items() if weight == usual]
        isRight = cut and alike(''.join(cut[1])) in map(alike, likely)
        if isRight and not isLikeWord:
            continue
        if usual == OTHER and name[-1] not in PLACES:
            parts = ordinary.cut(name)
            if parts and parts[0] < LIKE_WORDS:
                continue
        word_class = station if isLikeWord else place
        cost, sound = min(cut[0] - LEAD[usual > OTHER] if cut else COST, COST), accented(name, likely[0])
        cutter.add(name, cost, word_class, sound)
        if len(name) == 2 or name not in surnames:  # 長谷川 is no サセガワ
            vocabulary.add(name, word_class, cost, sound)
