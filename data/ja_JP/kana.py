"""How kana sound and are counted."""
import re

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
