"""The words of Mandarin and how they sound, for dictionary.txt of its languages. Takes both from
data/zh_CN, whose front end has them compiled in."""
import pathlib
import re

import lists
import sources
import syllables

ROOT = pathlib.Path(__file__).resolve().parents[2]


def phonemes(pinyin):
    """The names of phonemes.txt: zhong1 becomes "ZH ONG1". Empty for what is no syllable."""
    pinyin = re.sub('^(h?ng?|h?m)(?=[1-5])', 'en', pinyin)  # what one only hums
    match = re.fullmatch(r'([zcs]h|[bpmfdtnlgkhjqxzcsr](?=[a-zü])|)([a-zü]+)([1-5])', pinyin)
    if not match:
        return ''
    initial, final, tone = match.groups()
    if (initial, final) == ('', 'r') or pinyin == 'r5':
        return 'RR'
    if not initial:
        final = {'ê': 'ei', 'yai': 'ai', 'wong': 'ueng'}.get(final, syllables.ALONE.get(final, final))
    elif final == 'i':
        final = 'iz' if initial in ('z', 'c', 's') else 'ih' if initial in ('zh', 'ch', 'sh', 'r') else 'i'
    elif initial in ('j', 'q', 'x') and final in ('u', 'ue', 'uan', 'un'):
        final = 'ü' + final[1:]
    final = {'ue': 'üe', 'io': 'ou'}.get(final, final).replace('ü', 'v')
    return f'{initial} {final}{tone}'.strip().upper()


KNOWN = lists.Lists(ROOT / 'data/zh_CN')
ONES = '一二三四五六七八九'
# Minutes and points are words of their own, as 3:20開會 isn't 分開.
MINUTES = [f'零{one}分' for one in ONES] + [f'{tens}十{one}{unit}' for unit in ('分', '分鐘') for tens in ('', *ONES[1:]) for one in ('', *ONES)]


class Readings:
    """How data/zh_CN reads words, data/zh_CN_classes others, and Unicode the characters that both lack."""

    def __init__(self, packages):
        others = (line.split(' = ') for line in sources.sections(ROOT / 'data/zh_CN_classes/readings.txt')['words'])
        self.words, self.by_tag = {word: pinyin.split() for word, pinyin in others} | KNOWN.words, KNOWN.by_tag
        unihan = sources.unihan('kMandarin', packages / 'unicode-data/usr/share/unicode')
        self.full = {character: sources.numbered(reading.split()[0]) for character, reading in unihan}
        self.characters = self.full | KNOWN.default | KNOWN.single

    def of(self, word, tag):
        return self.words.get(word) or [self.by_tag.get((c, tag)) or self.characters.get(c, '') for c in word]

    def alone(self, character, tag):
        """As a word of its own: 一 and 不 get their tones from the neighbours, and only particles are light."""
        reading = {'一': 'yi1', '不': 'bu4'}.get(character) or self.of(character, tag)[0]
        full = self.full.get(character, '')
        return full if reading.endswith('5') and tag not in ('u', '_', 'k', 'y') and full else reading


def counted(packages):
    """{word: (tag, count)} of Mandarin. Where the package has no part of speech, data/zh_CN may."""
    tags = KNOWN.tags | {word: tag for word, _, tag in sources.counted_words(packages)}
    return {word: (tags.get(word, 'n'), count) for word, count, _ in sources.jieba_words(packages)}


AS_ADVERB = -1.5  # how rarely 地 stands behind an adjective, as a power of 10
USUAL = -4.7  # what share of all words an adverb has at least


def adverbs(words):
    """(word with 地, score) of adverbs and adjectives among {word: (tag, score)}: 不断地下降 holds no 地下."""
    for word, (tag, score) in words.items():
        if len(word) > 1 and tag in ('d', 'a', 'z') and score >= USUAL and word[-1] not in '地都' and word + '地' not in words:
            yield word + '地', score + AS_ADVERB


# Where the trees of a language see the words around a break: the features of frontend/words/tree_models.cpp.
PLACES = {'second before': 7, 'before': 8, 'word': 9, 'next': 10, 'second next': 11}


def write_breaks(path, tags):
    """A trees.txt that votes for pauses as data/zh_CN/breaks.txt does: a tree for each place. `tags` are
    those of the language that have another name there."""
    names = {place: place.replace(' ', '-') for place in PLACES}
    places = sources.sections(ROOT / 'data/zh_CN/breaks.txt')
    with open(path, 'w', encoding='utf-8') as out:
        out.write('# Made by tools/generators/mandarin.py from data/zh_CN/breaks.txt.\n[tree 1]\nfeatures = model 0 text, tree 1 number, '
                  + ''.join(f'{names[place]} {slot} tag, ' for place, slot in PLACES.items()) + 'class 31 number\n')
        out.write(f'given model SPB, tree 0\nclass 1 = {places["always"][0].split(" = ")[1]}\n')
        for number, place in enumerate(PLACES, 1):
            out.write(f'given model SPB, tree {number}\n')
            for line in places[place]:
                tag, weight = line.split(' = ')
                if tag not in ('etc', 's', 'l', 'z', 'e'):
                    out.write(f'{names[place]} {tags.get(tag, tag)}, class 1 = {weight}\n')
