"""Verbs and adjectives that naist-jdic has only in other spellings: 彷徨う is さまよう there."""
import collections
import re

import edict

KINDS = re.compile(r'\((?:\d\) \()?(?:[a-z-]+,)*(v1|v5[a-z]|adj-i)[,)]')
ROWS = dict(zip('kgstnbmru', ('カかきくけこ', 'ガがぎぐげご', 'サさしすせそ', 'タたちつてと', 'ナなにぬねの', 'バばびぶべぼ', 'マまみむめも', 'ラらりるれろ', 'ワわいうえお')))
KANJI = re.compile('[一-鿿]')
PHRASE = re.compile('.*[一-鿿][にをがのはも]')  # 身につける is read by its words


def class_of(kind):
    """How the classes of naist-jdic begin for a part of speech of EDICT."""
    return '一段' if kind == 'v1' else '形容詞' if kind == 'adj-i' else f'五段・{ROWS.get(kind[2], "?")[0]}行'  # v5k is 五段・カ行イ音便


def is_hidden(written, sound, kind, begun):
    """Whether other verbs begin like its forms: 終わって is no 終う, 亡くなる no 亡い, and 懐いて no 懐う."""
    stem = written[:-1]
    endings = ROWS.get(kind[2:3], ' ')[1:] if kind.startswith('v5') else ''
    others = begun[stem] if len(stem) == 1 or not endings else set().union(*(begun[stem + ending] for ending in endings if stem + ending != written))
    return any(kind == 'adj-i' or not other.startswith(sound[:-1]) for other in others)


def more_verbs(packages, entries):
    """Yields their forms, as `entries` has those of others."""
    bases, forms = collections.defaultdict(list), collections.defaultdict(list)
    for entry in entries:
        if entry.kind in ('動詞', '形容詞') and entry.group == '自立' and 'ウ音便' not in entry.conjugation:
            forms[entry.base, entry.conjugation].append(entry)
            if entry.form == '基本形':
                bases[entry.kana].append((entry.cost, entry.word, entry.conjugation))
    known, spelled = {base for base, _ in forms}, collections.defaultdict(list)
    nouns = {entry.word for entry in entries if entry.group == 'サ変接続'}
    begun = collections.defaultdict(set)  # how words that begin so sound
    for sound, others in bases.items():
        for _, base, _ in filter(lambda other: 'サ変' not in other[2], others):
            for length in range(1, len(base)):
                begun[base[:length]].add(sound)
    for written, sound, isCommon, meaning in edict.words(packages):
        kind = KINDS.match(meaning)
        if not kind or written in known or not KANJI.search(written) or PHRASE.match(written):
            continue
        isNoun = written[-1] == 'す' and written[:-1] in nouns  # 抽出して is no 抽出す
        if not isNoun and not is_hidden(written, sound, kind[1], begun):
            spelled[written] += [(not isCommon, cost, base, conjugation, sound) for cost, base, conjugation in bases[sound]
                                 if conjugation.startswith(class_of(kind[1])) and base[-1] == written[-1]]
    for written, others in spelled.items():
        if others:
            *_, base, conjugation, sound = min(others)
            for entry in forms[base, conjugation]:
                if entry.word.startswith(base[:-1]) and entry.kana.startswith(sound[:-1]):
                    yield entry._replace(word=written[:-1] + entry.word[len(base) - 1:], base=written)
