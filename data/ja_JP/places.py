"""How places, stations, firms and works are called that the parts of their names would be read wrongly by, as ENAMDICT tells."""
import collections
import re
import unicodedata
from array import array

import edict
from kana import MORA, marked, with_long_vowels
from people import NEVER

NAME = re.compile('[一-鿿々ヶぁ-ゖノツッ]*[一-鿿々][一-鿿々ヶぁ-ゖノツッ]*')
LONGEST = 6  # characters that the engine's words may have
IN_COUNTY = re.compile('(.+郡)(.+[町村])')
# How much each kind tells about a written name that sounds in several ways.
STATION, TOWN, WORK, OTHER = 4, 3, 2, 1
WORKS = {'wk', 'pr', 'c'}
PLACE = '名詞,固有名詞,地域,一般'
NAMES = PLACE, '名詞,固有名詞,一般'
SOFT = '\u3099'  # the mark that makes ガ of カ
STATION_BY_ITSELF = '名詞,固有名詞,地域,駅'  # the class of 津駅, which 沼津駅 has none of
PARTICLES = re.compile('[はへを]')  # which don't sound as they are written: 男はつらいよ
# Last parts that these names have more often than other nouns. The longer ones keep an accent of their own: サクラヒガシ゠マチ.
ENDINGS = dict(zip('町橋口塚谷沢池川郷', 'チョー バシ グチ ズカ ダニ ザワ イケ ガワ ゴー'.split()))
LONG_ENDINGS = dict(zip('本町 新町 元町 東町 西町 南町 北町 中町 栄町'.split(), 'ホ゠ンマチ シ゠ンマチ モト゠マチ ヒガシ゠マチ ニシ゠マチ ミナミ゠マチ キタ゠マチ ナカ゠マチ サカエ゠マチ'.split()))
LONG_ENDINGS.update((of + last, f'ガ゠{sound}') for of in 'ヶケ' for last, sound in zip('丘岡崎原浜島池峰岳森関淵谷', 'オカ オカ サキ ハラ ハマ シマ イケ ミネ タケ モリ セキ フチ タニ'.split()))
ENDING_COST, LONG_ENDING_COST = 7600, 3700
LEAD = {True: 3000, False: 1200}  # how much less a name costs than its parts, if it is one of a station or a town, and otherwise
COST = 8000  # at most
LIKE_WORDS = 8500  # what a small place costs whose name could as well be other words: 大平原
PLACES = '町村川山橋沢谷池寺島峠岳滝湖岬'  # last characters that tell of a place, whatever stands before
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
    """The same for readings that only differ in where a long vowel ends, or in how the country is called."""
    return re.sub('(?<=[イキギシジチニヒビミリ])イ', 'ー', with_long_vowels(sound)).replace('ニッポン', 'ニホン')


def accented(name, sound):
    """Names fall on the third mora from their end, those of towns before what they are called, and many short ones nowhere, as
    those made of several words."""
    size = len(MORA.findall(sound))
    isFlat = (size == FLAT_SIZE and sound.endswith(FLAT_ENDS)) or 'の' in name
    return marked(sound, 0 if isFlat else size - 1 if name[-1] in '市区' else max(size - 2, 1))


def places(packages):
    """{name: {sound: weight}}, though firms and works are no places."""
    found = collections.defaultdict(collections.Counter)
    for name, sound, kinds in edict.names(packages):
        name = re.sub('(?<=[一-鿿])ケ(?=[一-鿿])', 'ヶ', name)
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
            found[county[2]][sound[sound.index('グン') + 2:]] += TOWN
    return found


def with_stations(costs, classes):
    """What the classes cost behind each other, with `STATION_BY_ITSELF` at the end, which stands behind no noun."""
    size, place = len(classes), classes.index(PLACE)
    rows = [costs[behind * size:(behind + 1) * size] for behind in range(size)]
    rows.append(array('h', (NEVER if name.startswith(('名詞', '接頭詞')) else cost for name, cost in zip(classes, rows[place]))))
    return sum((row + row[place:place + 1] for row in rows), array('h'))


def voiced_otherwise(found, best, classes, words):
    """Yields those of the known words `best` whose parts begin with a softer or harder sound, as their stations tell: 茂原 is モバラ, no モハラ.
    `words` are no names."""
    hard = lambda sound: unicodedata.normalize('NFD', alike(sound)).replace(SOFT, '')
    for (word, word_class), (cost, sound, _) in list(best.items()):
        sounds = found.get(word, {})
        if classes[word_class] in NAMES and word not in words and max(sounds.values(), default=0) >= STATION:
            right = max(sounds, key=sounds.get)
            own, other = sound.replace('゠', ''), spoken(word, right)
            if alike(own) != alike(other) and hard(own) == hard(other):
                yield word, word_class, cost, accented(word, other)


def misread(found, cutter, classes, words, known, ordinary):
    """Yields names of `found` with their class, cost and sound, the shortest first. They join the words of the cutter, so that longer
    ones are missed only where these don't tell them. `words` are no names, `known` are all words with names, and `ordinary` cuts text
    into those that are no names."""
    for name, sounds in sorted(found.items(), key=lambda item: len(item[0])):
        usual = max(sounds.values())
        isKnown = name in known and (len(name) == 2 or usual == WORK)
        if not 2 <= len(name) <= LONGEST or name in words or isKnown or (len(name) == 2 and usual == OTHER):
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
        word_class = classes.index(STATION_BY_ITSELF if isLikeWord else PLACE)
        cost, sound = min(cut[0] - LEAD[usual > OTHER] if cut else COST, COST), accented(name, likely[0])
        cutter.add(name, cost, word_class, sound)
        yield name, word_class, cost, sound
