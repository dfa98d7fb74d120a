"""The words of Taiwan's Mandarin and how they sound, from the dictionary of libchewing."""

INITIALS = ['', 'b', 'p', 'm', 'f', 'd', 't', 'n', 'l', 'g', 'k', 'h', 'j', 'q', 'x', 'zh', 'ch', 'sh', 'r', 'z', 'c', 's']
# By what stands before them: nothing, ㄧ, ㄨ, ㄩ. The first of each stands alone.
FINALS = [
    ['ih', 'a', 'o', 'e', 'ei', 'ai', 'ei', 'ao', 'ou', 'an', 'en', 'ang', 'eng', 'er'],
    ['i', 'ia', 'o', 'ie', 'ie', 'ai', 'i', 'iao', 'iu', 'ian', 'in', 'iang', 'ing', ''],
    ['u', 'ua', 'uo', 'uo', '', 'uai', 'ui', '', '', 'uan', 'un', 'uang', 'ong', ''],
    ['v', '', '', '', 've', '', '', '', '', 'van', 'vn', '', 'iong', ''],
]
TONES = '15234'


def phonemes(key):
    """The names of phonemes.txt for a syllable as the dictionary numbers it."""
    initial, medial, final, tone = key >> 9, key >> 7 & 3, key >> 3 & 15, key & 7
    name = FINALS[medial][final]
    if name == 'ih' and INITIALS[initial] in ('z', 'c', 's'):
        name = 'iz'
    elif name == 'ong' and not initial:
        name = 'ueng'
    elif name == 'er' and TONES[tone] == '1':  # only ends the syllable before it
        return 'RR'
    return f'{INITIALS[initial]} {name}{TONES[tone]}'.strip().upper() if name else ''


def words(packages):
    """(word, count, names of its phonemes syllable by syllable) of each word in each reading."""
    folder = packages / 'libchewing3-data/usr/share/libchewing'
    texts, tree = (folder / 'dictionary.dat').read_bytes(), (folder / 'index_tree.dat').read_bytes()

    def node(number):
        """Its syllable and its children, or 0, where its text stands and how often it is used."""
        record = tree[8 * number:8 * number + 8]
        return tuple(int.from_bytes(part, 'little') for part in (record[:2], record[2:5], record[5:]))

    open_nodes = [(0, ())]
    while open_nodes:
        number, syllables = open_nodes.pop()
        _, first, last = node(number)
        for child in range(first, last):
            key, place, count = node(child)
            if key:
                open_nodes.append((child, (*syllables, key)))
                continue
            word = texts[place:texts.index(0, place)].decode('utf-8')
            if len(word) == len(syllables):
                yield word, count, [phonemes(syllable) for syllable in syllables]
