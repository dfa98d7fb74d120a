"""From pinyin to the syllables of the module, which syllables.txt lists."""
import pathlib
import re

INITIALS = {'zh': 'u', 'ch': 'a', 'sh': 'o'}  # all others stand for themselves

FINALS = {'a': 'aa', 'ang': 'ab', 'ai': 'ai', 'an': 'an', 'ao': 'ao', 'eng': 'eb', 'e': 'ee', 'ei': 'ei', 'en': 'en',
          'er': 'er', 'ia': 'ia', 'iao': 'ib', 'ian': 'ic', 'iang': 'id', 'ie': 'ie', 'iong': 'if', 'ing': 'ig', 'i': 'ii',
          'in': 'in', 'iu': 'iu', 'ong': 'ob', 'o': 'oo', 'ou': 'ou', 'ua': 'ua', 'uai': 'ub', 'uan': 'uc', 'uang': 'ud',
          'ue': 'ue', 'ueng': 'uf', 'ui': 'ui', 'un': 'un', 'uo': 'uo', 'u': 'uu', 'üan': 'vb', 'üe': 've', 'ün': 'vn',
          'ü': 'vv'}

# How finals are written that have no initial.
ALONE = {'yi': 'i', 'ya': 'ia', 'yao': 'iao', 'yan': 'ian', 'yang': 'iang', 'ye': 'ie', 'yong': 'iong', 'ying': 'ing', 'yin': 'in',
         'you': 'iu', 'yu': 'ü', 'yuan': 'üan', 'yue': 'üe', 'yun': 'ün', 'wu': 'u', 'wa': 'ua', 'wai': 'uai', 'wan': 'uan',
         'wang': 'uang', 'weng': 'ueng', 'wei': 'ui', 'wen': 'un', 'wo': 'uo', 'yo': 'ou'}

BEHIND_NUMBERS, BEFORE_NUMBERS = '月日号號一二三四五六七八九十零', '第初一二三四五六七八九十百千万萬零'
ENDS_WITH_ONE = '统統唯专專单單均独獨划劃'  # 统一发票: the 一 belongs to what stands before it


def inventory():
    """The texts of all syllables in the order of their numbers, from 1 on."""
    texts = []
    source = re.sub(r'^#.*$', '', pathlib.Path(__file__).with_name('syllables.txt').read_text(encoding='ascii'), flags=re.M)
    for initial, finals in re.findall(r'(\S) =([^=]*?)(?=\n\S =|\Z)', source):
        for final, tones in re.findall(r'([a-z]{2}|-)(\d+)', finals):
            texts += [(initial + final).replace('-', '') + tone for tone in tones]
    last = 'nab4'  # came later than the others
    return sorted(set(texts) - {last}) + [last]


def parts_of(pinyin):
    """The initial and the final of zhang3 as the inventory writes them, the final as it is spelled, and the tone."""
    letters, tone = pinyin[:-1], pinyin[-1]
    initial = re.match('[zcs]h|[bpmfdtnlgkhjqxzcsr]|', letters)[0] if letters != 'er' else ''
    final = letters[len(initial):] if initial else ALONE.get(letters, letters)
    if final == 'i' and initial in ('z', 'c', 's'):
        code = 'iz'
    elif final == 'i' and initial in ('zh', 'ch', 'sh', 'r'):
        code = 'ih'
    else:
        code = FINALS[final.replace('u', 'ü') if initial in ('j', 'q', 'x') and 'ü' + final[1:] in FINALS else final]
    return INITIALS.get(initial, initial), code, final, tone


TEXTS = inventory()
# The voice can say these, too. Hosts know the numbers above, so these only come behind them.
FURTHER = [initial + code + tone for initial, code, _, tone in map(parts_of, '''
    men1 liao1 lie1 rang1 lei1 zhuai1 ne2 e3 qia3 hong3 shai3 za3 diao3 dui3 zhuai3 long4 pen4 niu4 shua4
    ban5 bing5 cheng5 chi5 feng5 guang5 jiao5 kou5 lei5 nang5 nen5 nü5 pao5 sao5 shen5 sui5 tun5 xiong5 zhou5 zhuang5
    cuan2 tuan3 beng3 jue3 leng1 mang1 pan3 chao4 ruo2 hou1 tun3 le1
    mai5 zong5 gui5 lan5 niu5 rang5 ding5 zhuan5 zhui5 sang5 cuo5 chui5 diao5 hun5 chuo5 chan5 gou5 leng5 pan5 chao5 mang5 zhan5 zai5 qiu5
'''.split())]
ALL = TEXTS + FURTHER
NUMBERS = {text: number for number, text in enumerate(ALL, 1)}


def number_of(pinyin):
    """The number of a syllable as zhang3, lü4 or r5 (behind a vowel). Fails for one that doesn't exist."""
    if pinyin[:-1] == 'r':
        return NUMBERS[pinyin]
    initial, code, final, tone = parts_of(pinyin)
    # Some exist only as they are written.
    return NUMBERS.get(initial + code + tone) or NUMBERS[initial + FINALS[final] + tone]


def from_phonemes(names):
    """The pinyin of a syllable in the phonemes of data/mandarin: "ZH IH1" becomes zhi1."""
    return re.sub('(?<=[hrzcs])i[hz](?=[1-5])', 'i', names.lower().replace(' ', '')).replace('v', 'ü')


def exists(pinyin):
    try:
        return number_of(pinyin) > 0
    except KeyError:
        return False


def nearest(pinyin):
    """The syllable itself or, where the module hasn't got it, with another tone; empty if there is none."""
    return next((pinyin[:-1] + tone for tone in pinyin[-1:] + '51423' if exists(pinyin[:-1] + tone)), '')


def beside_others(word, reading):
    """The reading with the tones that 一 and 不 get from what follows, where 一 isn't part of a number. Each syllable ends with its tone."""
    result = list(reading)
    for at, (character, following) in enumerate(zip(word, word[1:])):
        is_fourth = reading[at + 1].endswith('4') or following in '个個'
        if character == '不' and is_fourth:
            result[at] = reading[at][:-1] + '2'
        elif character == '一' and reading[at].endswith('1') and following not in BEHIND_NUMBERS and (at == 0 or word[at - 1] not in BEFORE_NUMBERS + ENDS_WITH_ONE):
            result[at] = reading[at][:-1] + ('2' if is_fourth else '4')
    return result
