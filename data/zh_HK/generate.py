#!/usr/bin/env python3
"""Makes a dictionary.txt of the words of rime-cantonese and a words.txt of the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: zh_CN/breaks.txt zh_CN/corrections.txt zh_CN/lexicon.txt zh_CN/readings.txt zh_HK/corrections.txt zh_HK/tables.txt zh_HK/trees.txt
"""
import math
import pathlib
import re
import sys

import cantonese
import english
import mandarin
import sources

VARIANTS = '説說 裏裡 着著 麪麵 牀床 綫線 衞衛 啓啟 峯峰 羣群 臺台 户戶 内內 没沒 温溫 强強 録錄 緑綠 脱脫 税稅 閲閱 悦悅 爲為 眾衆 舖鋪'.split()
RARE = 160  # words that are used less often are read by their characters
ODD = 50  # times at least, for short ones that sound otherwise than these
LEAST = -6  # as the score of words that somebody mended, or their parts win
PARTICLES = '啊呀㗎啦呢吖嘞咯喇喎囉啫嘛嗎咩添先咋'  # phrases that end in them are no words
TAGS = {'_': 'ns', 'l': 'i', 's': 'n', 'o': 'e', 'z': 'a'}  # others have the same name in tags.txt


def entry(word, tags, syllables):
    """A line of dictionary.txt; a blank ends the pronunciation, as the engine leaves out its last byte."""
    names = [cantonese.phonemes(syllable) for syllable in syllables]
    return f'{word}{tags} = "{" ".join(names)} "\n' if all(names) else ''


def main(packages, output):
    counts = cantonese.counts(packages)
    total = sum(counts.values())
    words, uses = cantonese.words(packages, counts)

    # Both ways to write some characters.
    for a, b in VARIANTS:
        for one, other in ((a, b), (b, a)):
            uses[one].update(uses[other])
            for word in [word for word in words if one in word]:
                words.setdefault(word.replace(one, other), words[word])
                counts.setdefault(word.replace(one, other), counts.get(word, 0))

    single = {c: max(readings, key=lambda s: uses[c][s]) for c, readings in cantonese.characters(packages).items()}

    simplified = {c: chr(int(forms.split()[0][2:], 16)) for c, forms in
                  sources.unihan('kSimplifiedVariant', packages / 'unicode-data/usr/share/unicode', 'Variants')}
    written = mandarin.counted(packages)
    corrections = sources.sections(pathlib.Path(__file__).with_name('corrections.txt'))
    for line in corrections['everywhere']:
        character, wrong, right = line.replace(' = ', ' ').split()
        for word, syllables in words.items():
            if character in word and wrong in syllables:
                words[word] = [right if (c, s) == (character, wrong) else s for c, s in zip(word, syllables)]
    # Long words sound as the words inside do: 衛生局 as 衛生.
    for line in corrections['as in shorter words']:
        character, wrong, right = line.replace(' = ', ' ').split()
        for word, syllables in words.items():
            for i in range(len(word) if len(word) > 2 else 0):
                if (word[i], syllables[i]) == (character, wrong):
                    inside = {words[word[at:end]][i - at] for at in range(i + 1) for end in range(i + 1, len(word) + 1)
                              if 1 < end - at < len(word) and word[at:end] in words}
                    if inside == {right}:
                        words[word] = syllables = syllables[:i] + [right] + syllables[i + 1:]
    mended = set()
    for line in corrections['readings']:
        word, jyutping = line.split(' = ')
        (words if len(word) > 1 else single)[word] = jyutping.split() if len(word) > 1 else jyutping
        mended.add(word)
    tags = {word: line.split(' = ')[0] for line in corrections['tags'] for word in line.split(' = ')[1].split()}

    def tag_of(word):
        tag, _ = written.get(''.join(simplified.get(c, c) for c in word), ('n', 0))
        return tags.get(word) or TAGS.get(tag, tag)

    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/zh_HK/generate.py from rime-cantonese.\n[words]\n')
        for line in corrections['words']:
            left, jyutping = line.split(' = ')
            word, parts = left.split(maxsplit=1)
            out.write(entry(word, ' ' + parts, jyutping.split()))
        for word in mandarin.MINUTES:
            out.write(entry(word, ' m -4' if word.endswith('分') else ' m -6', [{'零': 'ling4'}.get(c) or single[c] for c in word]))
        for pronoun, syllable, section in ('呢', 'ni1', 'behind 呢 and 嗰'), ('嗰', 'go2', 'behind 呢 and 嗰'), ('成', 'seng4', 'behind 成'):
            for measure in ''.join(corrections[section]).replace(' ', ''):
                out.write(entry(pronoun + measure, ' r -4.5', [syllable, single[measure]]))
        for verb in ''.join(corrections['before 下']).replace(' ', ''):
            out.write(entry(verb + '下', ' v -4.5', [single[verb], 'haa5']))
            if verb not in '等做約見':  # 等下個月
                out.write(entry(verb + '下個', ' v -5', [single[verb], 'haa5', 'go3']))
        for section, endings in ('rather', '哋地'), ('rather, but with 哋 only', '哋'):
            for character in ''.join(corrections[section]).replace(' ', ''):
                syllable = single[character]
                again = syllable if syllable.endswith('1') else syllable[:-1] + '2'
                for ending in endings:
                    out.write(entry(character * 2 + ending, ' d -5.3', [syllable, again, 'dei2']))
        # Whoever stands in trees.txt may sound otherwise when alone: 名貴, but 佢個名.
        trees = pathlib.Path(__file__).with_name('trees.txt').read_text(encoding='utf-8')
        several = set(re.findall(r'^word (.),? ', trees, re.MULTILINE))

        def is_odd(word):
            return len(word) <= 4 and (words[word] != [single.get(c) for c in word] or not several.isdisjoint(word))

        def least(word):
            if len(word) > 4:  # its parts are words, too
                return 10 * RARE
            return ODD if is_odd(word) else RARE

        usual = {word for word in words if 1 < len(word) <= 10 and counts.get(word, 0) >= least(word)}

        def tells(word):
            """Whether a rare word sounds otherwise than usual words inside and its other characters do: 名譽."""
            inside = [(at, at + size) for size in (2, 3, 4) for at in range(len(word) - size + 1) if word[at:at + size] in usual]
            others = sorted(set(range(len(word))) - {i for at, end in inside for i in range(at, end)})
            if any(words[word][i] != single.get(word[i]) for i in others):
                return True
            return len(word) > 4 and (any(words[word[at:end]] != words[word][at:end] for at, end in inside)
                                      or any(word[i] in several or i + 1 in others for i in others))  # 馬其頓共和國

        for word, syllables in words.items():
            known = is_odd(word) or (4 < len(word) <= 10 and counts.get(word, 0) >= RARE)
            if word in mended or word in usual or (len(word) > 1 and known and word[-1] not in PARTICLES and tells(word)):
                score = math.log10(max(counts.get(word, 0), 1) / total)
                out.write(entry(word, f' {tag_of(word)} {max(score, LEAST) if word in mended else score:.2f}', syllables))
        for character, syllable in single.items():
            count = counts.get(character, 0)
            out.write(entry(character, f' {tag_of(character)} {math.log10(count / total):.2f}' if count >= RARE else '', [syllable]))
        # Sounds without a character, which people write in Jyutping: tei1si2.
        tables = sources.sections(pathlib.Path(__file__).with_name('tables.txt'))
        for syllable in ' '.join(tables['romanised']).split():
            for tone in '123456':
                out.write(entry(syllable + tone, ' e -6', [syllable + tone]))
    # What the parts of speech don't tell about pauses.
    breaks = output / 'trees.txt'
    mandarin.write_breaks(breaks, {'nx': 'latin'})
    always = 'given model SPB, tree 0\n'
    text = breaks.read_text(encoding='utf-8').replace('tree 1 number, ', 'tree 1 number, last 4 text, first 5 text, syllables 28 range, ', 1)
    breaks.write_text(text.replace(always, '\n'.join([always.strip(), *corrections['pauses'], ''])), encoding='utf-8')
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'words 1 any case', packages)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*map(pathlib.Path, sys.argv[1:]))
