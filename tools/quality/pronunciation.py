"""What our front end says, in IPA: for the tools of this folder."""
import collections
import pathlib
import re
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parents[2]


def sections(path):
    """The lines "left = right" of a file, by section."""
    found = collections.defaultdict(list)
    title = ''
    for line in path.read_text(encoding='utf-8').splitlines():
        line = re.sub(r'(^|\s)#(\s.*)?$', '', line).strip()
        if re.fullmatch(r'\[.*\]', line):
            title = line[1:-1]
        elif line:
            left, _, right = re.sub(r'\s+', ' ', line + ' ').partition(' = ')
            found[title].append((left.strip(), right.strip()))
    return found


def source_of(locale, name):
    """A file of the language, or of the one that it builds on; None if neither has it."""
    folder = ROOT / 'data' / locale
    if (folder / name).exists():
        return folder / name
    base = folder / 'base.txt'
    return source_of(base.read_text().split()[0], name) if base.exists() else None


def sounds_of(locale):
    """The IPA of each label in voice.txt, also of the folders that several languages share."""
    folder = source_of(locale, 'voice.txt').parent
    lines = []
    while True:
        lines += sections(folder / 'voice.txt')['sounds'] if (folder / 'voice.txt').exists() else []
        base = (folder / 'base.txt').read_text().split()[0] if (folder / 'base.txt').exists() else '_'
        if '_' in base:
            return {label: sound.partition('/')[2].partition('/')[0] for labels, sound in lines for label in labels.split()}
        folder = folder.parent / base


def build(locale):
    subprocess.run([ROOT / 'tools/install-packages', 'quality'], check=True)
    program = 'mandarin-words' if locale == 'zh_CN' else 'pronounce'
    subprocess.run(['ninja', '-C', ROOT / 'build', '--quiet', program, 'speak', f'voice-{locale}'], check=True, stdout=sys.stderr)


def speaker(locale):
    """A function that writes a row of sounds, as the program `pronounce` prints them, in IPA: with ˈ before a
    stressed vowel, or the tone behind the vowel if notation.txt tells how to write tones."""
    ipa = sounds_of(locale)
    notation = source_of(locale, 'notation.txt')
    tones = dict(sections(notation)['tones']) if notation else {}

    def sound_of(label):
        pattern = next((pattern for pattern in (label, label[:-1] + '?') if pattern in ipa), None)
        return ipa.get(pattern, label)

    def write(row):
        sounds = [sound.partition(':') for sound in row.split()]
        if tones:
            return ' '.join(ipa.get(label, label) + tones.get(tone, '') for label, _, tone in sounds)
        # 2 is a weaker stress, or in words without a 1 the second accent.
        main = '1' if any(stress == '1' for _, _, stress in sounds) else '2'
        return ' '.join(('ˈ' if stress == main else '') + sound_of(label) for label, _, stress in sounds)

    return write


def run(locale, texts, *options, language=None):
    """What the program `pronounce` prints for these texts, with the language's data or other ones."""
    command = [ROOT / 'build/tools/quality/pronounce', locale, language or ROOT / 'build/voices' / f'qlv_{locale}.lng', *options]
    return subprocess.run(command, input='\n'.join(texts) + '\n', capture_output=True, check=True, text=True).stdout


def pronounce(locale, words):
    """For each word its sounds in IPA, with a blank between them."""
    yield from map(speaker(locale), run(locale, words).splitlines())


def read(locale, sentences, write=None):
    """For each sentence its words, as (text, sounds, sign of the pause behind it). `write` makes text of a row of
    sounds, IPA without one. The first voice of Mandarin has a front end of its own, which answers pinyin for a
    whole sentence."""
    if locale == 'zh_CN':
        command = [ROOT / 'build/tools/quality/mandarin-words', ROOT / 'build/voices/qlv_zh_CN']
        # The program takes each line for one sentence.
        parts = [[part for part in re.split('(?<=。)[”』」]?', text) if re.search(r'\w', part)] for text in sentences]
        lines = '\n'.join(part for several in parts for part in several)
        output = iter(subprocess.run(command, input=lines + '\n', capture_output=True, check=True, text=True).stdout.split('\n'))
        ipa = sounds_of(locale)
        for sentence, several in zip(sentences, parts):
            said = ' | '.join(next(output) for _ in several)
            said = re.sub(r'( E[A-Z]+ )+', lambda english: ' ' + ''.join(ipa[label] for label in english[0].split()) + ' ', said)
            yield [(sentence, re.sub('(?<=[jqx])[ǖǘǚǜü]', lambda vowel: 'ūúǔùu'['ǖǘǚǜü'.index(vowel[0])], said), '')]
        return
    write = write or speaker(locale)
    words = []
    for line in run(locale, sentences, '--words').splitlines():
        if line:
            text, sounds, pause = line.split('\t')
            words.append((text, write(sounds).replace(' ', ''), pause))
        else:  # behind each sentence, also one that is silent
            yield words
            words = []
