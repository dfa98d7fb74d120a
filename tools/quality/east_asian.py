"""Writes rows of sounds, as the program `pronounce` prints them, the way people know them best: pinyin for
Mandarin, Jyutping for Cantonese, kana for Japanese."""
import re
import sys

from pronunciation import ROOT, sections, sounds_of

sys.path.append(str(ROOT / 'src/mandarin/tables'))
from syllables import ALONE  # noqa: E402

WITHOUT_INITIAL = {final.replace('ü', 'v'): written for written, final in ALONE.items() if written != 'yo'}


def pinyin(row, ipa):
    """A third tone before another is 2, as it is said. English words are in IPA."""
    text, initial = '', ''
    for label in (sound.partition(':')[0] for sound in row.split()):
        if label.startswith('E'):
            text += ipa[label]
        elif label == 'rr':
            text = text[:-1] + 'r' + text[-1]
        elif label[-1].isdigit():
            final, tone = label[:-1], label[-1].replace('6', '2')
            final = re.sub('^i[hz]$', 'i', final) if initial else WITHOUT_INITIAL.get(final, final)
            text += initial + final.replace('v', 'u' if initial in 'jqx' else 'ü') + tone
            initial = ''
        else:
            initial = label.replace('xi', 'x')
    return text


def jyutping(row, ipa):
    """English words are in IPA."""
    text = ''
    for label in (sound.partition(':')[0] for sound in row.split()):
        if label.endswith('_c'):
            text = text[:-1] + label[:-2] + text[-1]
        else:
            text += ipa[label] if label.startswith('E') else label
    return text


def kana(row, _):
    """With ꜜ where the pitch falls, also before a vowel that is silent: です."""
    kana_of = {'T': 'ッ'}
    for texts, sounds in sections(ROOT / 'data/ja_JP/kana.txt')['kana']:
        kana_of.setdefault(sounds, texts.split()[0])
    text, onset = '', ''
    row = re.sub(r'(\b[a-z]1 )s(?= [^aeiouAEIOU]|$)', r'\1s u2', row)
    for sound in re.sub(r'\bs(?= [^aeiouAEIOU]|$)', 's u', row).split():
        name, pitch = sound.rstrip('0123456789'), sound[-1]
        if name[-1] not in 'aiueoAIUEONT':
            onset += name + ' '
            continue
        # Some vowels have their glide with them: yA is "y a".
        names = onset + (name if name in 'NT' else ' '.join(name.lower()))
        mora = kana_of.get(names, names.replace(' ', ''))  # no kana has the dya of "Judy and"
        text += 'ꜜ' * (pitch == '2') + mora + 'ꜜ' * (pitch == '5') + 'ー' * (name[-1] in 'AIUEO')
        onset = ''
    return text


WRITERS = {'ja_JP': kana, 'zh_CN_classes': pinyin, 'zh_TW': pinyin, 'zh_HK': jyutping}


def writer(locale):
    """A function that writes a row of sounds; None for other languages."""
    if locale not in WRITERS:
        return None
    ipa = sounds_of(locale)
    return lambda row: WRITERS[locale](row, ipa)
