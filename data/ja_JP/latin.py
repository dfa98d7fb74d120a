"""How words in Latin letters sound in Japanese text."""
import collections
import difflib
import pathlib
import re
import unicodedata

import edict
import sources
from english_in_japanese import pronounce
from kana import KATAKANA

LETTERS = dict(zip('abcdefghijklmnopqrstuvwxyz', (
    'エ.', 'ビー', 'シー', 'ディー|デー', 'イー', 'エフ', 'ジー', 'エ.チ|エッチ', 'アイ', 'ジェ.', 'ケ.', 'エル', 'エム', 'エヌ', 'オー', 'ピー', 'キュー', 'アール',
    'エス', 'ティー', 'ユー', 'ブイ', 'ダブリュー', 'エックス', 'ワイ', 'ゼット')))
DOUBLE = re.compile('T(.)')  # of phonemes: iTta
LOAN = 0.65  # a word in katakana is the English one that it translates if they sound alike so much
JAPANESE, LATIN = re.compile('[ぁ-ヿ一-鿿]'), re.compile('[A-Za-z]{2,}')
ROMAJI_NAME = 5  # shorter ones may be English words: mike, kate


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


def english_words(packages):
    """{word: phonemes} of the CMU dictionary."""
    entry, syllable = re.compile(r'\("([a-z]+)" \S+ \((.*)\)\)'), re.compile(r'\(\(([a-z ]+)\) [01]\)')
    found = {}
    with open(f'{packages}/festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out', encoding='latin-1') as lines:
        for word, phones in (line.groups() for line in map(entry.match, lines) if line):
            if word not in found and len(word) > 1:
                found[word] = pronounce(word, ' '.join(syllable.findall(phones)))
    return found


def loans(packages, kana, english):
    """The same of words that EDICT translates one in katakana with, if they sound alike."""
    found, alike = {}, collections.Counter()
    for text, sound, isCommon, meaning in edict.words(packages):
        if not KATAKANA.fullmatch(text):
            continue
        for word in re.findall('(?<=/)[a-z]{3,}(?=/)', re.sub(r'\([^)]*\) *', '', '/' + meaning)):
            phonemes, least = kana.phonemes(sound), max(alike[word], LOAN) - isCommon / 10
            likeness = difflib.SequenceMatcher(None, english.get(word, ' '.join(word)).lower(), phonemes.lower())
            if likeness.real_quick_ratio() > least and likeness.ratio() > least:
                alike[word] = likeness.ratio() + isCommon / 10
                found[word] = phonemes
    return found


def in_dictionary(entries, kana, others):
    """The same of words that naist-jdic writes in Latin letters, and of those that are spelled in capitals: IT and US are also words."""
    words, capitals, costs = {}, {}, {}
    for entry in entries:
        latin = '' if JAPANESE.match(entry.word) else unicodedata.normalize('NFKC', entry.word)
        small = latin.lower()
        if not LATIN.fullmatch(latin) or entry.cost >= costs.get(small, 10 ** 6):
            continue
        isSpelled = re.fullmatch(''.join(f'({LETTERS[letter]})' for letter in small), entry.sound)
        if isSpelled and (small in words or small in others):
            if latin.isupper():
                capitals[latin] = kana.phonemes(entry.sound)
        else:
            costs[small] = entry.cost
            words[small] = kana.phonemes(entry.sound)
    return words, capitals


def names(entries, kana, english):
    """The same of Japanese names that English says in its own way, but for shake and china."""
    common = set((pathlib.Path(__file__).parent.parent / 'frequent/english.txt').read_text().split())
    unusual, found = english.keys() - common, {}
    named = [entry for entry in entries if entry.kind == '名詞' and entry.group == '固有名詞' and entry.subgroup in ('人名', '地域', '組織')]
    for entry in sorted(named, key=lambda entry: -entry.cost):
        if not KATAKANA.fullmatch(entry.word):
            phonemes = kana.phonemes(entry.sound)
            romaji = DOUBLE.sub(r'\1\1', phonemes.replace(' ', '')).replace('E', 'ei').lower()
            if len(romaji) >= ROMAJI_NAME and romaji in unusual and phonemes != english[romaji]:
                found[romaji] = phonemes
    return found


def write(path, packages, entries):
    kana, english = Kana(), english_words(packages)
    words = english | loans(packages, kana, english)
    listed, capitals = in_dictionary(entries, kana, words)
    words |= listed
    with open(path, 'w', encoding='utf-8') as out:
        out.write('# Made by data/ja_JP/generate.py from naist-jdic, EDICT and the CMU dictionary.\n[words 1 any case]\n')
        out.writelines(f'{word} = {phonemes}\n' for word, phonemes in words.items())
        out.write('[words]\n')
        for name, phonemes in names(entries, kana, english).items():
            if words[name] == english[name]:
                out.write(f'{name.capitalize()} = {phonemes}\n{name.upper()} = {phonemes}\n')
        out.writelines(f'{word} = {phonemes}\n' for word, phonemes in capitals.items())
