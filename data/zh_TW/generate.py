#!/usr/bin/env python3
"""Makes a dictionary.txt of the words of libchewing and a words.txt of the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: zh_CN/breaks.txt zh_CN/corrections.txt zh_CN/lexicon.txt zh_CN/readings.txt zh_CN_classes/readings.txt zh_TW/corrections.txt ../src/mandarin/tables/syllables.py
"""
import collections
import itertools
import math
import pathlib
import re
import sys

import english
import mandarin
import sources
import taiwan
from syllables import beside_others

RARE = 15  # words that are used less often are read by their characters
USED = 100  # times at least, for words that data/zh_CN has
MOST_WAYS = 8
USUAL, NUMBER = -4.8, -4.0  # how usual words of corrections.txt are, 六十一 and 第六十一, as a power of 10
DIFFERS = 0.01  # a reading with a smaller share is none of Taiwan
FUNCTION_WORDS = '的了是在有我你他和就都不'  # what libchewing joins with them is no word
TELLING = '分難相會數量應當處正教空好倒號興少曲看種只差沒待'  # sound otherwise by what they mean
COUNTED = re.compile('百分之[二三四五六七八九十]+|(?!一)[一二三四五六七八九十百千萬億]+[^一二三四五六七八九十百千萬億點月日分半]')  # 第六|十一屆, 百分之七|十六
LED = '市縣鄉鎮局部署處院會隊廠所站館團校庭科組'  # what a 長 may lead
PARTICLES = '地得的了著'
STREETS = '路', '街', '大道'
TAGS = {'_': 'ns', 'l': 'i', 's': 'n', 'e': 'o', 'z': 'a'}  # others have the same name in tags.txt


def as_spoken(word, reading):
    """With the tones that syllables get beside others. 們 has none, and nor has 個 at the end."""
    result = [syllable if character != '們' else 'M EN5' for character, syllable in zip(word, beside_others(word, reading))]
    return result[:-1] + ['G E5' if word[-1] == '個' else result[-1]]


def main(packages, output):
    simplified = {c: chr(int(forms.split()[0][2:], 16)) for c, forms in
                  sources.unihan('kSimplifiedVariant', packages / 'unicode-data/usr/share/unicode', 'Variants')}
    mainland = mandarin.counted(packages)
    readings = mandarin.Readings(packages)

    def in_mainland(word):
        return mainland.get(''.join(simplified.get(c, c) for c in word), ('n', 0))

    def on_mainland(word):
        return list(map(mandarin.phonemes, readings.of(''.join(simplified.get(c, c) for c in word), in_mainland(word)[0])))

    corrections = sources.sections(pathlib.Path(__file__).with_name('corrections.txt'))
    words, rare, characters = {}, {}, collections.defaultdict(set)
    uses = collections.defaultdict(collections.Counter)  # how each character is read in words
    said = {}
    for line in corrections['everywhere']:
        left, reading = line.split(' = ')
        character, there = left.split()
        said[character, mandarin.phonemes(there)] = mandarin.phonemes(reading)
    for word, count, syllables in taiwan.words(packages):
        syllables = [said.get(pair, pair[1]) for pair in zip(word, syllables)]
        if len(word) == 1:
            characters[word].add(syllables[0])
        # Of several readings that are used as much, as 朝鮮 has them, the mainland's counts.
        elif count > words.get(word, (RARE - 1,))[0] or (count >= RARE and count == words[word][0]
                                                         and syllables == on_mainland(word)):
            words[word] = count, syllables
        elif len(word) > 2 and count < RARE:
            rare[word] = syllables
        for c, syllable in zip(word, syllables):
            uses[c][syllable] += count

    settled = {*' '.join(corrections['no words'] + corrections['usual n'] + corrections['usual v']).split(), *(line.split()[0] for line in corrections['words'])}
    for word in settled:
        words.pop(word, None)
    alone, corrected = {}, set()
    for line in corrections['readings']:
        word, pinyin = line.split(' = ')
        if len(word) == 1:
            alone[word] = mandarin.phonemes(pinyin)
        else:
            words[word] = words.get(word, (RARE,))[0], list(map(mandarin.phonemes, pinyin.split()))
            corrected.add(word)

    def reading_of(character):
        """By itself: as on the mainland, unless words show that Taiwan reads it otherwise."""
        if character in alone:
            return alone[character]
        usual = mandarin.phonemes(readings.alone(simplified.get(character, character), in_mainland(character)[0]))
        here = uses[character]
        if usual in characters[character] and here[usual] >= DIFFERS * sum(here.values()):
            return usual
        return max(sorted(characters[character]) or [usual], key=lambda syllable: here[syllable])

    total = sum(count for count, _ in words.values())
    total_mainland = sum(count for _, count in mainland.values())

    def add_mainland_words():
        """Those whose characters don't tell how they sound, in all ways to write them here: 欽差 is qīn chāi.
        What Taiwan reads otherwise in all its words sounds so in these, too."""
        written = collections.defaultdict(dict)
        for character in characters:
            written[simplified.get(character, character)][character] = sum(uses[character].values())
        for ways in written.values():
            for character in [c for c, used in ways.items() if used <= DIFFERS * max(ways.values())]:
                del ways[character]

        def sound_here(character, syllable):
            here = uses[character]
            if character in PARTICLES and syllable.endswith('5'):
                return syllable  # 極大地
            return syllable if here[syllable] >= DIFFERS * sum(here.values()) and syllable in here else reading_of(character)

        def with_words_inside(way, here, there):
            """友誼關 sounds like 友誼 here, but 笑臉相迎 doesn't hold 臉相."""
            here = list(here)
            for at in range(len(way) - 1):
                _, inside = package_words.get(way[at:at + 2], (0, []))
                for i, syllable in enumerate(inside, at):
                    is_light = there[i].endswith('5')
                    if syllable == there[i] or way[i] not in TELLING and (is_light or (syllable[:-1] in (here[i][:-1], there[i][:-1]) and not syllable.endswith('5'))):
                        here[i] = syllable
            return here

        package_words = dict(words)
        for word in {**mainland, **mandarin.KNOWN.tags}:
            _, count = mainland.get(word, ('', 0))
            if word in mandarin.KNOWN.tags:
                count = max(count, USED)
            if len(word) == 1 or count < RARE or word in words or word.endswith('地') and mandarin.KNOWN.tags.get(word) == 'd':
                continue
            syllables = [{'一': 'I1', '不': 'B U4'}.get(c, syllable) for c, syllable in zip(word, on_mainland(word))]
            ways = [written[c] for c in word]
            if math.prod(map(len, ways)) > MOST_WAYS:
                continue
            for way in map(''.join, itertools.product(*ways)):
                here = with_words_inside(way, [sound_here(c, syllable) for c, syllable in zip(way, syllables)], syllables)
                # 朝陽區 has the usual readings, but 朝陽 hasn't.
                hides_others = any(way[i:i + 2] in words for i in range(len(way) - 1))
                if way not in words and way not in settled and ('為' in way or hides_others or here != list(map(reading_of, way))):
                    words[way] = max(RARE, round(count * total / total_mainland)), here

    def told_by_rare_words():
        """What tells how to read a character, as 侍衛長 does, if no word inside tells it."""
        telling = {(character, mandarin.phonemes(syllable)) for line in corrections['told by rare words']
                   for character, there in [line.split(' = ')] for syllable in there.split()}
        found = {}
        for word, syllables in rare.items():
            if word in words or word in settled:
                continue
            here = dict(enumerate(map(reading_of, word)))
            told = {i: syllable for i, syllable in enumerate(syllables) if (word[i], syllable) in telling and syllable != here[i]}
            for size in (2, 3):
                for at in range(len(word) - size + 1):
                    for i, syllable in enumerate(words.get(word[at:at + size], (0, []))[1], at):
                        here[i] = syllable
                        told.pop(i, None)
            if told:
                found[word] = RARE, list({**here, **told}.values())
        return found

    add_mainland_words()
    words.update(told_by_rare_words())
    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/zh_TW/generate.py from libchewing.\n[words]\n')
        for line in corrections['words']:
            left, pinyin = line.split(' = ')
            out.write(f'{left} = {" ".join(map(mandarin.phonemes, pinyin.split()))}\n')
        for tag in 'nv':
            for word in ' '.join(corrections[f'usual {tag}']).split():
                out.write(f'{word} {tag} {USUAL} = {" ".join(as_spoken(word, list(map(reading_of, word))))}\n')
        for word in mandarin.MINUTES:
            score = NUMBER if word.endswith('分') else -6  # 第八十三|分鐘
            out.write(f'{word} m {score} = {" ".join(map(reading_of, word))}\n')
        for tens in range(1, 10):
            for ones in mandarin.ONES:
                number = f'{"一二三四五六七八九"[tens - 1] if tens > 1 else ""}十{ones}'
                for word in (number, f'第{number}'):
                    if word not in words:
                        out.write(f'{word} m {NUMBER} = {" ".join(map(reading_of, word))}\n')
        for word, (count, syllables) in words.items():
            tag, count_there = in_mainland(word)
            if not count_there and len(word) == 4:
                tag = 'i'  # a saying, not a noun
            if tag == 'm' and len(word) > 1 and COUNTED.fullmatch(word) and syllables == list(map(reading_of, word)):
                continue  # they would cut longer numbers
            if all(syllables) and len(word) <= 8 and (count_there or word in corrected or not set(word) & set(FUNCTION_WORDS)):
                out.write(f'{word} {TAGS.get(tag, tag)} {math.log10(count / total):.2f} = {" ".join(as_spoken(word, syllables))}\n')
        scored = {word: (in_mainland(word)[0], math.log10(count / total)) for word, (count, _) in words.items()}
        for word, score in mandarin.adverbs(scored):
            out.write(f'{word} d {score:.2f} = {" ".join(as_spoken(word[:-1], words[word[:-1]][1]))} D E5\n')
        # 忠孝東路一段: its first section
        for word, (count, syllables) in words.items():
            if len(word) > 2 and word.endswith(STREETS):
                out.write(f'{word}一段 n {math.log10(count / total) - 1:.2f} = {" ".join(as_spoken(word, syllables))} I1 D UAN4\n')
        # 高雄市長, 消防局長
        offices = {word: (USED, list(map(reading_of, word))) for word in ' '.join(corrections['usual n']).split() if len(word) > 2}
        for word, (count, syllables) in {**offices, **words}.items():
            if 2 < len(word) < 6 and word[-1] in LED and word + '長' not in words and not set(word) & set(FUNCTION_WORDS):
                out.write(f'{word}長 n {math.log10(count / total) - 2:.2f} = {" ".join(as_spoken(word, syllables))} ZH ANG3\n')
        for character in {**characters, **readings.full}:
            tag, count = in_mainland(character)
            tags = f' {TAGS.get(tag, tag)} {math.log10(count / total_mainland):.2f}' if count else ''
            if syllable := reading_of(character):
                out.write(f'{character}{tags} = {syllable}\n')
    mandarin.write_breaks(output / 'trees.txt', {'nx': 'latin'})
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'words 1 any case', packages)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*map(pathlib.Path, sys.argv[1:]))
