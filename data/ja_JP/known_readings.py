"""Which readings of a word people know best."""
import collections
import pathlib

import edict
import sources
from kana import KANA, closest, to_katakana

UNUSUAL = 1500  # what a reading costs more than one that is better known


class KnownReadings:
    """How well known the readings of a word are: 2 for the common ones, 1 for others of EDICT, 0 for the rest."""

    def __init__(self, packages, entries):
        self.readings = collections.defaultdict(dict)
        for word, sound, isCommon, _ in edict.words(packages):
            self.readings[word][sound] = max(self.readings[word].get(sound, 0), 1 + isCommon)
        self.bases = collections.defaultdict(set)  # of verbs and adjectives
        for entry in entries:
            if entry.group == '固有名詞' and len(entry.word) > 1:
                self.readings[entry.word][entry.kana] = 2  # 青山 is more often あおやま than せいざん
            elif entry.form == '基本形':
                self.bases[entry.word].add(entry.kana)
        verbs = sources.sections(pathlib.Path(__file__).with_name('verbs.txt'))['verbs']
        self.usual = {base: to_katakana(sound) for base, sound in (line.split(' = ') for line in verbs)}
        self.best = {}
        for entry in entries:
            if self.best.get(entry.word) != 2:
                self.best[entry.word] = max(self.best.get(entry.word, 0), self.rank(entry))

    def base_sound(self, entry):
        """How the base of an inflected form sounds."""
        return closest(self.bases[entry.base], entry.kana)

    def rank(self, entry):
        base, sound = entry.base, entry.kana
        if entry.conjugation == '一段' and base not in self.readings and not KANA.fullmatch(base):
            return 2  # 撮れる is only found as 撮る
        if entry.conjugation == '*':
            base = entry.word
        elif base in self.bases:
            sound = self.base_sound(entry)
        rank = self.readings[base].get(sound, 0) if base in self.readings else 0
        return 2 if rank and len(entry.word) == 1 else rank

    def penalty(self, entry):
        """What the reading costs more than the usual one."""
        if entry.kind == '接頭詞' or entry.group in ('接尾', '数', '固有名詞') or KANA.fullmatch(entry.word):
            return 0
        isOdd = entry.conjugation != '*' and entry.base in self.usual and self.base_sound(entry) != self.usual[entry.base]
        return UNUSUAL * (self.best[entry.word] - self.rank(entry) + 2 * isOdd)
