"""How kana sound and are counted."""
import os.path
import re

KANA = re.compile('[ぁ-ゖァ-ヺー]+')
KATAKANA = re.compile('[ァ-ヺー]+')
OF_HIRAGANA = {kana: kana + 0x60 for kana in range(ord('ぁ'), ord('ゖ') + 1)}
LONG_VOWEL = re.compile('(?<=[オト])オ|(?<=[オコゴソゾトドノホボポモヨロョ])ウ|(?<=[エケゲセゼテデネヘベペメレ])イ|(?<=[クグスズツヌフブプムユルュ])ウ')
LONG_I = re.compile('(?<=[イキギシジチニヒビミリ])イ')
MORA = re.compile('.[ァィゥェォャュョヮ]?')


def to_katakana(text):
    return text.translate(OF_HIRAGANA)


def with_long_vowels(katakana):
    """ケイエイ sounds like ケーエー."""
    return LONG_VOWEL.sub('ー', katakana)


def alike(sound):
    """The same for readings that only differ in their accent, or in what is taken for a long vowel."""
    return LONG_I.sub('ー', with_long_vowels(sound.replace('゠', '')))


def marked(sound, accent):
    """The sound with ゠ behind the accent, which no ン, ッ or ー has."""
    if accent == 0:
        return sound
    morae = MORA.findall(sound)
    while accent > 1 and morae[accent - 1:accent] in (['ン'], ['ッ'], ['ー']):
        accent -= 1
    return ''.join(morae[:accent]) + '゠' + ''.join(morae[accent:])


def closest(sounds, sound):
    """That which begins most like the sound."""
    return max(sorted(sounds), key=lambda other: len(os.path.commonprefix([other, sound]))) if len(sounds) > 1 else next(iter(sounds))
