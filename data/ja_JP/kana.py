"""How kana sound and are counted."""
import os.path
import re

KANA = re.compile('[ぁ-ゖァ-ヺー]+')
KATAKANA = re.compile('[ァ-ヺー]+')
MORA = re.compile('.[ァィゥェォャュョヮ]?')


def to_katakana(text):
    return ''.join(chr(ord(kana) + 0x60) if 'ぁ' <= kana <= 'ゖ' else kana for kana in text)


def with_long_vowels(katakana):
    """ケイエイ sounds like ケーエー."""
    return re.sub('(?<=[オト])オ|(?<=[オコゴソゾトドノホボポモヨロョ])ウ|(?<=[エケゲセゼテデネヘベペメレ])イ|(?<=[クグスズツヌフブプムユルュ])ウ', 'ー', katakana)


def marked(sound, accent):
    """The sound with ゠ behind the accent, which no ン, ッ or ー has."""
    morae = MORA.findall(sound)
    while accent > 1 and morae[accent - 1:accent] in (['ン'], ['ッ'], ['ー']):
        accent -= 1
    return ''.join(morae[:accent]) + '゠' * (accent > 0) + ''.join(morae[accent:])


def closest(sounds, sound):
    """That which begins most like the sound."""
    return max(sorted(sounds), key=lambda other: len(os.path.commonprefix([other, sound]))) if len(sounds) > 1 else next(iter(sounds))
