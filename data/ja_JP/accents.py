"""Where words fall, and how they join others."""
import collections
import pathlib
import re

import sources
from kana import KANA, KATAKANA, MORA, closest, marked, to_katakana

LONG_FALL = 6  # how many moras are never low behind the accent of a name
LONG_NOUN = 5  # those without an accent take it from others, too: テンタイボーエンキョー
SHORT_COMPOUND = re.compile('[一-鿿]{2}')
# How words change the accent of those before them, as the dictionary and accents.txt call it and as tags.txt does.
# Counters are other words: 人 is にん only behind numbers.
JOINS = {'C1': 'own', 'C2': 'first', 'C3': 'last', 'C4': 'flat'}
SUFFIXES = {'own': 'suffix-own', 'first': 'suffix-first', 'last': 'suffix', 'flat': 'quality'}
COUNTERS = {'own': 'counter-own', 'first': 'counter-first', 'last': 'counter', 'flat': 'counter-flat'}
NOUNS = {'own': 'noun-own', 'flat': 'noun-flat'}
# Last parts of words that have no accent, though the better dictionary puts one before them: ネンレージュン, ダイヒョーサク.
FLAT_ENDS = dict(zip('順歴表票評別末高安代犯作面比発来編便札台膜画色', (
    'ジュン', 'レキ', 'ヒョー', 'ヒョー', 'ヒョー', 'ベツ', 'マツ', 'ダカ', 'ヤス', 'ダイ', 'ハン', 'サク', 'メン', 'ヒ', 'ハツ', 'ライ', 'ヘン', 'ビン', 'サツ',
    'ダイ', 'マク', 'ガ', 'イロ')), 済み='ズミ', 済='ズミ', ずみ='ズミ')
# They stay flat behind others, as longer ones do: ショーヒゼーヒキアゲ.
VERBAL = re.compile(  # 運転見合わせ is flat as 見合わせ is
    '引き?([上下]げ|締め|継ぎ|当て)|差し?([止押]め?え?|替え)|見(直し|送り|合わせ|積も?り?|通し)|申し?込み|[打立]ち?上げ|立ち?(入り|退き|替え)|売り?(上げ|込み)|積み?(立て?|増し)|'
    '受け?入れ|貸し?(出し?|付け?|切り?)|借り?(入れ?|換え)|切り?(替え|[上下]げ)|入れ?替え|買い?(替え|付け?|取り?|上げ|占め)|持ち?(込み|出し)|割り?(当て|増し?)|書き?(込み|[換替]え)|聞き取り|'
    '取り?(消し?|組み?|立て|決め|壊し)|乗り?(入れ|[換継][えぎ])|繰り?(越し?|[上下]げ)|呼び?(出し|[か掛]け)|締め?(切り?|付け|出し)|組み?(立て|[換替]え)|埋め?立て?|建て替え|後押し|底上げ|上積み|'
    '押し(上げ|付け)|巻き上げ|炊き出し|追い(上げ|出し)|振り?(替え?|込み?|分け)|張り替え|突き上げ|塗り替え|読み上げ|[値利賃][上下]げ|値引き|水揚げ|品切れ|棚上げ|[先横]取り')
MADE_TO, ABLE_TO = re.compile('(.+)([かがさたなばまらわ])せる'), re.compile('(.+)([けげせてねべめれえ])る')
BASE_ENDINGS = dict(zip('かがさたなばまらわけげせてねべめれえ', 'くぐすつぬぶむるうくぐすつぬぶむるう'))  # of the verbs that they come from


class Accents:
    """Behind how many morae words fall, and how they join others. `verbs`: those that aren't what one can do, as 乗れる."""

    def __init__(self, entries, verbs):
        source = sources.sections(pathlib.Path(__file__).with_name('accents.txt'))
        self.better = {}
        for word, sound in (line.split(' = ') for line in source['accents']):
            self.better[word, sound.replace('゠', '')] = len(MORA.findall(sound.partition('゠')[0])) if '゠' in sound else 0
        self.joins = dict(line.split(' = ') for line in source['joins'])
        self.verbs = verbs
        bases = [entry for entry in entries if entry.form == '基本形']
        self.simple = {(entry.word, entry.sound): self.of_base(entry) for entry in bases if entry.conjugation.startswith('五段')}
        self.bases = collections.defaultdict(lambda: collections.defaultdict(set))
        for entry in bases:
            self.bases[entry.word, entry.conjugation][entry.sound].add(self.of_base(entry))
        self.nouns = {}  # of two characters: how many moras they have, and behind how many they fall
        for entry in entries:
            if entry.kind == '名詞' and entry.group in ('一般', 'サ変接続') and SHORT_COMPOUND.fullmatch(entry.word):
                self.nouns[entry.word, entry.sound] = len(MORA.findall(entry.sound)), self.of_base(entry)

    def of_base(self, entry):
        word, sound = entry.word, entry.sound.replace('’', '')
        known = self.better.get((word, sound))
        if known is None:
            known = int(entry.accent.split('/')[0].replace('*', '0'))
        if entry.conjugation != '一段':
            return known
        # 乗れる and 咲かせる fall if 乗る and 咲く do, whatever the dictionaries say.
        for made in (MADE_TO.fullmatch(word), word not in self.verbs and ABLE_TO.fullmatch(word)):
            if made and not KANA.fullmatch(word):
                ending = BASE_ENDINGS[made[2]]
                simple = self.simple.get((made[1] + ending, sound[:len(made[1]) - len(word)] + chr(ord(ending) + 0x60)))
                if simple is not None:
                    return len(MORA.findall(sound)) - 1 if simple > 0 else 0
        return known

    def of_form(self, entry):
        """Forms of verbs and adjectives have the accent of the base, but for some."""
        kind, form, sound, base = entry.kind, entry.form, entry.sound, self.bases.get((entry.base, entry.conjugation))
        if kind not in ('動詞', '形容詞') or form == '基本形' or not base:
            return self.of_base(entry)
        accents, own = base[closest(base, sound)], self.of_base(entry)
        accent = own if own in accents else max(accents)
        morae = MORA.findall(sound)
        if kind == '形容詞' and accent == 0 and form.startswith(('連用タ接続', '仮定')):
            return len(morae) - (1 if sound.endswith('キャ') else 2)  # アカ゠カッタ
        if accent == len(morae) > 1 and form.startswith(('未然形', '連用形', 'ガル接続')) and (entry.conjugation.startswith('サ変') or (kind == '形容詞' and accent == 2)):
            accent -= 2 if accent > 2 and morae[accent - 2] == 'イ' else 1  # タ゠イシ, タ゠カサ; other verbs do so by themselves
        return accent

    def of(self, entry):
        """Long names fall in their last noun, if anywhere: アサヒシ゠ンブン, ジユーミンシュトー."""
        word, sound, accent = entry.word, entry.sound, self.of_form(entry)
        if entry.group != '固有名詞' or len(word) < 4 or not SHORT_COMPOUND.fullmatch(word[-2:]):
            return accent
        morae = MORA.findall(sound)
        isLow = accent > 0 and len(morae) - accent >= LONG_FALL
        if not isLow and (accent > 0 or entry.subgroup != '組織'):
            return accent
        for begin in range(len(morae) - 3, 2, -1):
            length, own = self.nouns.get((word[-2:], ''.join(morae[begin:])), (0, 0))
            if length:
                return begin + (own if 0 < own < length - 1 else 1)
        return accent if entry.subgroup == '地域' else 0

    def tag(self, entry):
        """The part of speech of words that join others in a way of their own, else nothing."""
        word, sound, group = entry.word, entry.sound, entry.group
        if sound == FLAT_ENDS.get(word) and entry.kind == '名詞' and entry.subgroup != '助数詞':
            return SUFFIXES['flat'] if group == '接尾' else NOUNS['flat']
        if group == '接尾':
            tags = COUNTERS if entry.subgroup == '助数詞' else SUFFIXES if entry.subgroup in ('一般', '副詞可能', 'サ変接続') else {}
            return tags.get(self.joins.get(f'{word} suffix {sound}', JOINS.get(entry.join)), '')
        if entry.kind != '名詞' or group in ('固有名詞', '代名詞'):
            return ''
        join = '' if group in ('副詞可能', '非自立') else self.usual_join(entry)
        return NOUNS.get(self.joins.get(f'{word} noun {sound}', join), '')

    def usual_join(self, noun):
        """How a noun joins others that accents.txt doesn't have."""
        word, size = noun.word, len(MORA.findall(noun.sound))
        if len(word) == 1:  # as where they are suffixes: ジツゲントー
            return self.joins.get(f'{word} suffix {noun.sound}', '')
        # コーツージ゠コ and コーギデ゠モ, but トーキョ゠ーエキ
        if KATAKANA.fullmatch(word) or (SHORT_COMPOUND.fullmatch(word) and size == 2):
            return 'own'
        isLong = size >= LONG_NOUN or VERBAL.fullmatch(word)
        return 'flat' if isLong and self.of_base(noun) == 0 else ''
