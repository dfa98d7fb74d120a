"""How characters are read that no word of the dictionary explains, from the Unihan database."""
import bz2
import re

SMALL = {'ya': 'ャ', 'yu': 'ュ', 'yo': 'ョ'}
ROMAJI = dict(zip(
    'a i u e o ka ki ku ke ko ga gi gu ge go sa shi su se so za ji zu ze zo ta chi tsu te to da di du de do na ni nu ne no ha hi fu he ho '
    'ba bi bu be bo pa pi pu pe po ma mi mu me mo ya yu yo ra ri ru re ro wa wi we wo n'.split(),
    'ア イ ウ エ オ カ キ ク ケ コ ガ ギ グ ゲ ゴ サ シ ス セ ソ ザ ジ ズ ゼ ゾ タ チ ツ テ ト ダ ジ ズ デ ド ナ ニ ヌ ネ ノ ハ ヒ フ ヘ ホ '
    'バ ビ ブ ベ ボ パ ピ プ ペ ポ マ ミ ム メ モ ヤ ユ ヨ ラ リ ル レ ロ ワ イ エ オ ン'.split()))
ROMAJI.update({'hu': 'フ', 'si': 'シ', 'ti': 'チ', 'tu': 'ツ', 'zi': 'ジ'})
for onset, kana in zip('k g n h b p m r sh ch j s t z d'.split(), 'キ ギ ニ ヒ ビ ピ ミ リ シ チ ジ シ チ ジ ジ'.split()):
    for vowel, small in SMALL.items():
        ROMAJI.setdefault(onset + vowel[onset in ('sh', 'ch', 'j'):], kana + small)
SYLLABLE = re.compile('|'.join(sorted(ROMAJI, key=len, reverse=True)) + '|[kstp](?=[kstpc])')


def katakana(romaji):
    kana = ''.join(ROMAJI.get(syllable, 'ッ') for syllable in SYLLABLE.findall(romaji))
    return re.sub('(?<=[オコゴソゾトドノホボポモヨロョウクグスズツヌフブプムユルュ])ウ', 'ー', kana)


def readings(packages):
    """{character: katakana}"""
    found = {}
    with bz2.open(f'{packages}/unicode-data/usr/share/unicode/Unihan_Readings.txt.bz2', 'rt', encoding='utf-8') as lines:
        for line in lines:
            if '\tkJapaneseOn\t' in line or '\tkJapaneseKun\t' in line:
                code, kind, romaji = line.split('\t')
                if kind == 'kJapaneseOn' or code not in found:
                    found[code] = romaji.split()[0].lower()
    return {chr(int(code[2:], 16)): katakana(romaji) for code, romaji in found.items()}
