#!/usr/bin/env python3
"""Writes the notice that goes with a language's files: from which packages of others they
were made, and under which licences those stand.

    write_notice.py LOCALE OUTPUT PACKAGES_FOLDER PACKAGES_TXT...
"""
import itertools
import pathlib
import sys


def packages_in(path):
    """Pairs of name and purpose."""
    for line in path.read_text(encoding='utf-8').splitlines():
        if line.strip() and not line.startswith('#'):
            _, name, *purpose = line.split(maxsplit=2)
            yield name[0] + name[1:].partition('@')[0], ''.join(purpose)


def licence_of(folder, name):
    debian = folder / name / 'usr/share/doc' / name / 'copyright'
    texts = [debian] if debian.exists() else sorted((folder / name).glob('[Ll][Ii][Cc][Ee][Nn][CcSs][Ee]*'))
    texts = texts or [folder / name / 'package.json']  # names at least the licence
    return '\n'.join(text.read_text(encoding='utf-8', errors='replace').strip() for text in texts)


def sources_of(path):
    """The first comment of a list of pronunciations or packages: it tells where words of others come from that stand here."""
    lines = path.read_text(encoding='utf-8').splitlines() if path.exists() else []
    return '\n'.join(line[2:] for line in itertools.takewhile(lambda line: line.startswith('#'), lines))


def main(locale, output, folder, *lists):
    packages = dict(package for path in lists for package in packages_in(pathlib.Path(path)))
    title = f'The voice of {locale}'
    files = pathlib.Path(output).name.removesuffix('notice.txt').rstrip('.')  # qlv_en_US
    width = max(map(len, packages), default=0)
    parts = [f'{title}\n{"=" * len(title)}\n\n'
             f'The files {files}* beside this one were made from these packages, and changed on the way: brought\n'
             "into this engine's form, with sounds blended and words added and corrected.\n\n"
             + '\n'.join(f'{name:{width}}  {purpose}' for name, purpose in packages.items())
             + '\n\nTheir licences follow.\n']
    parts += [f'{name}\n\n{licence_of(pathlib.Path(folder), name)}\n' for name in packages]
    texts = [sources_of(pathlib.Path(path).with_name(name)) for path in lists for name in ('packages.txt', 'pronunciations.txt')]
    parts += [text + '\n' for text in dict.fromkeys(texts) if text]
    pathlib.Path(output).write_text(('\n' + '-' * 80 + '\n\n').join(parts), encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) < 4:
        sys.exit(__doc__)
    main(*sys.argv[1:])
