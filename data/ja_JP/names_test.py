#!/usr/bin/env python3
"""How people.py, places.py and institutions.py read names: names_test.py"""
import collections
import pathlib
import tempfile
import unittest
from array import array

import generate
import institutions
import people
import places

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
CLASSES = ['BOS/EOS', '名詞,一般', places.PLACE, people.SURNAME, people.GIVEN, places.STATION_BY_ITSELF]
NOUN, PLACE, SURNAME, GIVEN = 1, 2, 3, 4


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
        """{name: (class, sound)} of the places that these words lack. All classes cost nothing behind each other, but for 津駅."""
        costs = places.with_stations(array('h', [0] * 25), CLASSES[:5])
        best = {(word, word_class): (4000, sound, '') for word, word_class, sound in words}
        cutter = generate.Cutter(best, len(CLASSES), costs)
        ordinary = generate.Cutter({key: rest for key, rest in best.items() if key[1] == NOUN}, len(CLASSES), costs)
        found = places.places(self.packages)
        return cutter, {name: (word_class, sound.replace('゠', '')) for name, word_class, _, sound in
                        places.misread(found, cutter, CLASSES, set(), {word for word, _ in best}, ordinary)}

    def test_places_that_their_parts_misread(self):
        cutter, found = self.places_beside([('相', NOUN, 'ショー'), ('可', NOUN, 'カ'), ('駅', NOUN, 'エキ'), ('津', NOUN, 'ツ'), ('沼', NOUN, 'ヌマ'),
                                            ('沼津', PLACE, 'ヌマズ'), ('山田', PLACE, 'ヤマダ')])
        self.assertEqual(found, {'相可': (PLACE, 'オーカ'), '茂原': (PLACE, 'モバラ'), '津駅': (CLASSES.index(places.STATION_BY_ITSELF), 'ツエキ')})
        for name, sound in ('相可駅', 'オーカエキ'), ('津駅', 'ツエキ'), ('沼津駅', 'ヌマズエキ'):
            self.assertEqual(''.join(cutter.cut(name)[1]), sound)

    def test_stations_tell_soft_sounds(self):
        best = {('茂原', PLACE): (8000, 'モ゠ハラ', ''), ('相可', PLACE): (8000, 'ショ゠ーカ', '')}
        found = places.voiced_otherwise(places.places(self.packages), best, CLASSES, words=set())
        self.assertEqual([(name, sound.replace('゠', '')) for name, _, _, sound in found], [('茂原', 'モバラ')])

    def test_institutions_sound_chinese(self):
        classes = [*CLASSES, institutions.BEGINS_LIKE, institutions.ENDS_LIKE]
        costs = institutions.with_institutions(array('h', [0] * len(classes) ** 2), classes)
        suffix, classes = len(classes) - 1, classes + list(institutions.CLASSES)
        best = {('博文', GIVEN): (7000, 'ヒロフミ', ''), ('聖人', GIVEN): (7000, 'マサト', ''), ('泉', NOUN): (9000, 'イズミ', ''), ('聖', NOUN): (9000, 'ヒジリ', ''),
                ('泉子', GIVEN): (7000, 'モトコ', ''), ('館', suffix): (7000, 'カン', ''), ('山田', SURNAME): (5000, 'ヤマダ', '')}
        readings = {'博': 'ハク', '文': 'ブン', '聖': 'セイ', '泉': 'セン', '山': 'サン', '田': 'デン'}
        best.update(list(institutions.institutions(readings, best, classes, costs)))
        cutter = generate.Cutter(best, len(classes), costs)
        for name, sound in ('博文', 'ヒロフミ'), ('博文館', 'ハクブンカン'), ('聖泉館', 'セーセンカン'), ('山田館', 'ヤマダカン'):
            self.assertEqual(''.join(cutter.cut(name)[1]), sound)


if __name__ == '__main__':
    unittest.main()
