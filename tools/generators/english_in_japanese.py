"""How Japanese says English words: with its own sounds, and a vowel behind each consonant."""
import re

# Vowels whose letter tells nothing more.
VOWELS = {
    'ae': 'a', 'ao': 'O', 'aw': 'a u', 'ay': 'a i', 'eh': 'e', 'er': 'A', 'ey': 'E', 'ih': 'i', 'iy': 'I', 'ow': 'O', 'oy': 'o i',
    'uh': 'u', 'uw': 'U',
}
CONSONANTS = {
    'b': 'b', 'ch': 'ch', 'd': 'd', 'dh': 'z', 'f': 'f', 'g': 'g', 'hh': 'h', 'jh': 'j', 'k': 'k', 'l': 'r', 'm': 'm', 'n': 'n', 'p': 'p',
    'r': 'r', 's': 's', 'sh': 'sh', 't': 't', 'th': 's', 'v': 'b', 'w': 'w', 'y': 'y', 'z': 'z', 'zh': 'j',
}
# Where the sounds of Japanese don't go together.
PAIRS = {('s', 'i'): 'sh i', ('z', 'i'): 'j i', ('t', 'u'): 'ts u', ('d', 'u'): 'd u', ('h', 'u'): 'f u', ('w', 'u'): 'u', ('y', 'i'): 'i', ('y', 'e'): 'i e'}
BEHIND = {'t': 'o', 'd': 'o', 'ch': 'i', 'j': 'i'}  # all others: u
SHORT = {'ae', 'eh', 'ih', 'uh', 'ah', 'aa', 'ax'}
STOPS = {'p', 't', 'k', 'ch', 'd', 'g', 'jh'}
SPELLED_VOWELS = re.compile('[aeiouy]+')


def pronounce(word, phones):
    """From the phones of the CMU dictionary, as "k ae t", to names of data/ja_JP/phonemes.txt."""
    phones = phones.split()
    letters = SPELLED_VOWELS.findall(re.sub('(?<=[^aeiou])e$', '', word)) or ['u']
    is_vowel = [phone in VOWELS or phone in ('aa', 'ah', 'ax') for phone in phones]
    result, vowels = [], 0

    def add(onset, vowel):
        """One syllable, or two for "a i"."""
        first = vowel[0].lower()
        pair = PAIRS.get((onset, first))
        if pair:
            onset, _, kana = pair.rpartition(' ')
            if pair == 'i e':
                onset, kana = 'i', vowel[0]
            vowel = (kana.upper() if vowel[0].isupper() else kana) + vowel[1:]
        result.extend(part for part in (onset, *vowel.split()) if part)

    at = 0
    while at < len(phones):
        phone = phones[at]
        following = phones[at + 1] if at + 1 < len(phones) else ''
        if is_vowel[at]:
            onset, vowel_at = '', at
        elif phone == 'ng':
            result.append('N')
            if following not in ('g', 'k'):
                result += ['g'] if following and is_vowel[at + 1] else ['g', 'u']
            at += 1
            continue
        elif following and is_vowel[at + 1]:
            onset, vowel_at = CONSONANTS[phone], at + 1
        elif phone == 'n' or (phone == 'm' and following in ('p', 'b', 'm')):
            result.append('N')
            at += 1
            continue
        elif phone == 'r' and result and result[-1][-1] in 'aiueoAIUEO':
            # "car" and "door" are long, "chair" is チェア.
            last = result[-1]
            if last[-1] in 'ao':
                result[-1] = last[:-1] + last[-1].upper()
            elif last[-1] in 'ieu':
                result.append('a')
            at += 1
            continue
        elif phones[at:] in (['t', 's'], ['d', 'z']):  # ライツ, フレンズ
            if phones[at - 1] in SHORT:
                result.append('T')
            result += ['ts' if phone == 't' else 'z', 'u']
            break
        elif following in ('y', 'w') and phone != 'r' and at + 2 < len(phones) and is_vowel[at + 2]:
            result += [CONSONANTS[phone]] if following == 'y' else [CONSONANTS[phone], 'u']
            at += 1
            continue
        else:
            sound = CONSONANTS[phone]
            ends_short = phone in STOPS and not following and at > 0 and phones[at - 1] in SHORT and sum(is_vowel[:at]) > 0
            if ends_short:
                result.append('T')
            add(sound, BEHIND.get(sound, 'u'))
            at += 1
            continue

        vowel = phones[vowel_at]
        spelled = letters[min(vowels, len(letters) - 1)]
        vowels += 1
        behind = phones[vowel_at + 1:]
        if vowel in ('aa', 'ah', 'ax'):
            is_stressed = vowel in ('aa', 'ah') and vowels == 1
            letter = spelled[-1] if vowel == 'ax' or not is_stressed else 'o' if vowel == 'aa' and spelled[0] == 'o' else 'a'
            kana = {'y': 'i'}.get(letter, letter)
            if vowel == 'aa' and behind[:1] == ['r']:
                kana = 'a'
            if behind == ['l'] and word.endswith('le'):
                kana = 'u'
        elif vowel == 'ao' and behind[:1] != ['r'] and spelled == 'o':
            kana = 'o'
        elif vowel == 'iy' and not behind and word.endswith('y'):
            kana = 'i'
        else:
            kana = VOWELS[vowel]
        if vowel == 'ae' and onset in ('k', 'g'):
            onset += ' y'
        parts = onset.split()
        result += parts[:-1]
        add(parts[-1] if parts else '', kana)
        at = vowel_at + 1
    return ' '.join(result)
