#!/usr/bin/env python3
"""How people.py, places.py and institutions.py read names: names_test.py"""
import collections
import pathlib
import tempfile
import unittest
from array import array

import institutions
import people
import places
from cutter import Cutter
from vocabulary import Vocabulary

ENAMDICT = '''
山田 [やまだ] /(s) Yamada/
太郎 [たろう] /(m) Tarou/
三田 [さんだ] /(p,s) Sanda/
三田 [みた] /(p,s) Mita/
源 [みなもと] /(s) Minamoto/
順 [したごう] /(g) Shitagou/
山田太郎 [やまだたろう] /(h) Yamada Tarou (1900-)/
三田太郎 [みたたろう] /(h) Mita Tarou/
三田順 [みたしたごう] /(h) Mita Shitagou/
源太郎 [みなもとのたろう] /(h) Minamoto No Tarou/
相可駅 [おうかえき] /(st) Ouka Station/
津駅 [つえき] /(st) Tsu Station/
茂原 [もはら] /(p) Mohara/
茂原駅 [もばらえき] /(st) Mobara Station/
山田駅 [やまだえき] /(st) Yamada Station/
'''
CLASSES = ['BOS/EOS', '名詞,一般', places.PLACE, people.SURNAME, people.GIVEN]
NOUN, PLACE, SURNAME, GIVEN, STATION = 1, 2, 3, 4, 5


def vocabulary(words, classes=CLASSES):
    """Its classes cost nothing behind each other."""
    made = Vocabulary(list(classes), [array('h', [0] * len(classes)) for _ in classes])
    for word, word_class, cost, sound in words:
        made.add(word, word_class, cost, sound)
    return made


class Names(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        path = pathlib.Path(folder.name, 'enamdict/usr/share/edict/enamdict')
        path.parent.mkdir(parents=True)
        path.write_text('header' + ENAMDICT, encoding='euc-jp')
        self.packages = folder.name
        self.names = people.Names(folder.name)

    def test_spelling_parts_surnames_from_given_names(self):
        for sound, latin, end in ('ヤマダタロウ', 'Yamada', 3), ('オオノマコト', 'Oono', 3), ('シンドウケン', 'Shindou', 4):
            self.assertEqual(people.end_of_surname(sound, latin), end, latin)

    def test_persons_tell_the_usual_reading(self):
        for kind, name, sound, persons in (
                (people.SURNAME, '三田', 'ミタ', 2), (people.GIVEN, '太郎', 'タロウ', 3), (people.SURNAME, '源', 'ミナモト', 1)):
            self.assertEqual(self.names.usual(kind, name), (sound, persons), name)
        self.assertEqual({person.of for person in self.names.persons if person.surname == '源'}, {'ノ'})

    def test_a_name_that_is_a_word_needs_persons(self):
        def is_name(persons, word_cost, written='大木', name=None):
            return people.is_name(self.names, people.Known(written, people.SURNAME, persons, word_cost, name), 'オーキ', is_whole=False)
        self.assertFalse(is_name(persons=1, word_cost=4000))
        self.assertTrue(is_name(persons=people.BESIDE_PERSONS, word_cost=4000))
        self.assertTrue(is_name(persons=1, word_cost=None))
        self.assertTrue(is_name(persons=1, word_cost=4000, name=(7000, 'オーキ', '')))
        self.assertFalse(is_name(persons=people.BESIDE_PERSONS, word_cost=None, written='木'))
        self.assertFalse(is_name(persons=9, word_cost=None, written='山田の'))

    def places_beside(self, words):
        """What cuts texts, and {name: (class, sound)} of the places that these words lack."""
        known = vocabulary((word, word_class, 4000, sound) for word, word_class, sound in words)
        places.add_class(known)
        before, cutter = set(known.words), Cutter(known)
        places.add_misread(cutter, Cutter(known, but='名詞,固有名詞'), places.places(self.packages), others=set(), surnames=set())
        return cutter, {word: (word_class, sound.replace('゠', '')) for (word, word_class), (_, sound, _) in known.words.items() if (word, word_class) not in before}

    def test_places_that_their_parts_misread(self):
        cutter, found = self.places_beside([('相', NOUN, 'ショー'), ('可', NOUN, 'カ'), ('駅', NOUN, 'エキ'), ('津', NOUN, 'ツ'), ('沼', NOUN, 'ヌマ'),
                                            ('沼津', PLACE, 'ヌマズ'), ('山田', PLACE, 'ヤマダ')])
        self.assertEqual(found, {'相可': (PLACE, 'オーカ'), '茂原': (PLACE, 'モバラ'), '津駅': (STATION, 'ツエキ')})
        for name, sound in ('相可駅', 'オーカエキ'), ('津駅', 'ツエキ'), ('沼津駅', 'ヌマズエキ'):
            self.assertEqual(''.join(cutter.cut(name)[1]), sound)

    def test_stations_tell_soft_sounds(self):
        known = vocabulary([('茂原', PLACE, 8000, 'モ゠ハラ'), ('相可', PLACE, 8000, 'ショ゠ーカ')])
        places.mend_voiced(known, places.places(self.packages), others=set())
        self.assertEqual([sound.replace('゠', '') for _, sound, _ in known.words.values()], ['モバラ', 'ショーカ'])

    def test_institutions_sound_chinese(self):
        suffix = len(CLASSES) + 1
        known = vocabulary([('博文', GIVEN, 7000, 'ヒロフミ'), ('聖人', GIVEN, 7000, 'マサト'), ('泉', NOUN, 9000, 'イズミ'), ('聖', NOUN, 9000, 'ヒジリ'),
                            ('泉子', GIVEN, 7000, 'モトコ'), ('館', suffix, 7000, 'カン'), ('山田', SURNAME, 5000, 'ヤマダ')],
                           [*CLASSES, institutions.BEGINS_LIKE, institutions.ENDS_LIKE])
        institutions.add_classes(known)
        institutions.add(known, {'博': 'ハク', '文': 'ブン', '聖': 'セイ', '泉': 'セン', '山': 'サン', '田': 'デン'})
        cutter = Cutter(known)
        for name, sound in ('博文', 'ヒロフミ'), ('博文館', 'ハクブンカン'), ('聖泉館', 'セーセンカン'), ('山田館', 'ヤマダカン'):
            self.assertEqual(''.join(cutter.cut(name)[1]), sound)


if __name__ == '__main__':
    unittest.main()
