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
    subprocess.run(['ninja', '-C', ROOT / 'build', '--quiet', 'pronounce', 'speak', f'voice-{locale}'], check=True, stdout=sys.stderr)


def pronounce(locale, words):
    """For each word its sounds, with a blank between them and ˈ before a stressed vowel, or the
    tone behind the vowel if notation.txt tells how to write tones."""
    data = ROOT / 'build/voices' / f'qlv_{locale}.lng'
    ipa = sounds_of(locale)

    def sound_of(label):
        pattern = next((pattern for pattern in (label, label[:-1] + '?') if pattern in ipa), None)
        return ipa.get(pattern, label)

    result = subprocess.run([ROOT / 'build/tools/quality/pronounce', locale, data], input='\n'.join(words) + '\n',
                            capture_output=True, check=True, text=True)
    notation = source_of(locale, 'notation.txt')
    tones = dict(sections(notation)['tones']) if notation else {}
    for line in result.stdout.splitlines():
        sounds = [sound.partition(':') for sound in line.split()]
        if tones:
            yield ' '.join(ipa.get(label, label) + tones.get(tone, '') for label, _, tone in sounds)
            continue
        # 2 is a weaker stress, or in words without a 1 the second accent.
        main = '1' if any(stress == '1' for _, _, stress in sounds) else '2'
        yield ' '.join(('ˈ' if stress == main else '') + sound_of(label) for label, _, stress in sounds)
