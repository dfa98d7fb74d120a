"""What publishers, schools and museums are called before the word that tells what they are. Unlike persons and places, they mostly
sound Chinese: 博文館 is ハクブンカン, whatever ヒロフミ is called, and 聖泉大学 is セーセン."""
import re
from array import array

from kana import with_long_vowels
from people import CHINESE_OTHERWISE, GIVEN
from vocabulary import NEVER

# Names of two characters; or each of them by itself, for those that nobody else is called.
CLASSES = WHOLE, FIRST, LAST, KIND = '名詞,固有名詞,組織,前', '名詞,固有名詞,組織,前,一', '名詞,固有名詞,組織,前,二', '名詞,固有名詞,組織,後'
BEGINS_LIKE, ENDS_LIKE = '名詞,固有名詞,組織', '名詞,接尾,一般'  # what stands before and behind them takes them for these
KINDS = dict.fromkeys('社 館 堂 舎 閣'.split(), 'suffix') | dict.fromkeys('書房 書院 書店 文庫 学園 女学園 学院 女学院 大学 女子大学 高校 高等学校 中学校'.split(), 'suffix-first')
OTHERWISE = CHINESE_OTHERWISE | dict(zip('大代史木内江重治石', 'ダイ ダイ シ モク ナイ コー ジュー ジ セキ'.split()))
PAIR = re.compile('[一-鿿][一-鿿]')
PERSONAL = re.compile('.[子夫男雄郎彦]')  # such names are no institution's
WHOLE_COST, CHARACTER_COST = 5800, 4700  # so that two characters cost more than a place or a surname
RARELY = 20000  # what they cost as words, but not beside each other: how they sound here is no reading for other places


def add_classes(vocabulary):
    """They follow what other organisations follow, and each other."""
    classes, costs = vocabulary.classes, vocabulary.costs
    size, begins, ends = len(classes), classes.index(BEGINS_LIKE), classes.index(ENDS_LIKE)
    whole = costs[begins] + array('h', [NEVER] * 4)
    first = array('h', (cost if cost == NEVER else cost - RARELY for cost in whole))
    never = [NEVER] * size
    last = array('h', (*never, NEVER, -RARELY, NEVER, NEVER))
    kind = array('h', (*never, 0, NEVER, 0, NEVER))
    for row in costs:
        row.extend((NEVER, NEVER, NEVER, row[ends]))
    costs += whole, first, last, kind
    classes += CLASSES


def add(vocabulary, readings):
    """Adds the words. `readings`: those of characters."""
    classes, words = vocabulary.classes, vocabulary.words
    whole, first, last, kind, given = map(classes.index, (*CLASSES, GIVEN))
    names = {word for word, word_class in words if word_class == given}
    others = {word for word, word_class in words if word_class != given}
    known = {}
    for (word, word_class), (cost, sound, _) in words.items():
        if word in KINDS and not classes[word_class].startswith('名詞,固有名詞'):
            known.setdefault(word, []).append((cost + vocabulary.costs[word_class][given], sound.replace('゠', '')))
    sounds = {character: with_long_vowels(OTHERWISE.get(character) or readings[character]) for character in sorted(set(''.join(names))) if character in readings}
    for character, sound in sounds.items():
        for word_class in (first, last):
            vocabulary.add(character, word_class, CHARACTER_COST + RARELY, sound)
    for name in sorted(names - others):
        if PAIR.fullmatch(name) and not PERSONAL.fullmatch(name) and sounds.keys() >= set(name):
            vocabulary.add(name, whole, WHOLE_COST, sounds[name[0]] + sounds[name[1]])
    for word, ways in known.items():
        cost, sound = min(ways)
        vocabulary.add(word, kind, cost, sound, KINDS[word])
