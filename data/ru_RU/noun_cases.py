"""Which gender and cases Russian nouns have, by how their forms end."""
import re

import noun_forms

CASES = dict(zip('ngdail', noun_forms.CASES))
LONG = 8  # letters; longer words end like shorter ones
# What people count in messages, shops and timetables: these must be right whatever others end like.
COUNTED = set("""
абзац автобус автомобиль акция актёр ампула анкета апельсин арбуз балл банан банка батон бабушка билет блок блюдо бокал болезнь больница бонус борщ ботинок бригада брат будка булка
бутерброд бутылка вагон ведро век велосипед версия вершина вещь вид визит вилка вклад внук внучка вода воздух вокзал волос вопрос воробей врач встреча выпуск выстрел выход газета гвоздь
герой гектар глава глаз глоток год голос голосование гол город гость градус грамм граница гриб группа груша девочка девушка дедушка дело день деревня дерево десяток деталь диван диск
договор документ дом дорога доска доллар дочка дюйм единица жена женщина жилец житель журнал забег задание задача заказ занятие запись заседание заявка звезда звонок здание зона зуб игра
игрок игрушка идея изменение имя инженер интервью исход кабинет кадр камень камера канал капля капсула карандаш карта картина касса кафе квадрат квартал квартира килограмм километр
класс клиент клиника ключ книга кнопка колбаса колесо колонка команда комментарий комната компания комплект компот компьютер конверт контакт концерт конфета копейка копия коробка корова
корпус костюм кот кошка кресло круг кружка кубик куб курс курица кусок кусочек лампа лампочка лекция лес лист литр лицо ложка лошадь магазин мальчик маршрут мастер матч машина мандарин
медаль мероприятие мёд место месяц метр мешок миллион минута модель модуль мост мужик муж набор награда находка неделя ножка новость номер нож ночь объект объявление обед овца огурец
озеро окно операция опрос орех остановка осмотр остров ответ отзыв отель отряд отчёт очередь очко ошибка пакет палатка палец палка пара параграф парень партия пассажир пациент пачка период
персона песня письмо пирог пирожок план платье платёж победа повар подарок подпись подруга подушка поезд поездка полка помидор помощник порция посёлок посылка пост
посетитель поток почта право праздник предмет предложение препарат пример приём приз приложение причина проблема проект процент процедура пункт птица пчела работа работник рабочий раз
размер район раунд ребёнок результат рейс рекорд рецепт решение роза розетка ролик роль рубль рубашка ряд самолёт сантиметр сапог свеча сеанс сезон секунда село семья серия сестра сет
сигарета синяк скамейка слово слон смена снимок собака событие совет сообщение сорт сосиска сотрудник спальня спортсмен стакан станция статья стена степень стол столик сторона стол страна
страница строка строчка студент ступенька стул сумка сутки сустав счёт сын таблетка тарелка телефон тема тетрадь товар том тонна торт точка трамвай тренировка турист тур тысяча угол удар
удочка ужин узел улица упаковка упражнение урок условие услуга участник ученик учитель файл факт фигура фильм флаг фото фотография футболка цвет цветок центр цех часть чашка человек час чемодан
число шаг шар шкаф школа штука штраф экзамен экран экземпляр этаж этап яблоко язык яйцо ящик царапина зарплата конференция пересадка попытка подход подъезд повторение
""".split())
PLURAL = {'ам': 'D', 'ям': 'D', 'ами': 'I', 'ями': 'I', 'ах': 'L', 'ях': 'L'}

# By gender, and how the base form ends: what the others end with, and their cases; capitals are plurals.
# What ends with none of these is a genitive of many: "книг", "окон".
PARADIGMS = {
    ('feminine', 'а'): {'а': 'n', 'ы': 'gNA', 'и': 'gNA', 'е': 'dl', 'у': 'a', 'ой': 'i', 'ою': 'i', 'ей': 'i', 'ею': 'i'},
    ('feminine', 'ия'): {'я': 'n', 'ии': 'gdlNA', 'ю': 'a', 'ией': 'i', 'иею': 'i'},
    ('feminine', 'я'): {'я': 'n', 'и': 'gNA', 'е': 'dl', 'ю': 'a', 'ей': 'i', 'ею': 'i'},
    ('feminine', 'ь'): {'ь': 'na', 'и': 'gdlNA', 'ью': 'i'},
    ('neuter', 'о'): {'о': 'na', 'а': 'gNA', 'у': 'd', 'е': 'l', 'ом': 'i'},
    ('neuter', 'ие'): {'ие': 'na', 'ия': 'gNA', 'ию': 'd', 'ием': 'i', 'ии': 'l'},
    ('neuter', 'е'): {'е': 'nal', 'я': 'gNA', 'а': 'gNA', 'ю': 'd', 'у': 'd', 'ем': 'i'},
    ('masculine', ''): {'а': 'g', 'я': 'g', 'у': 'd', 'ю': 'd', 'е': 'l', 'ом': 'i', 'ем': 'i', 'ы': 'NA', 'и': 'NA'},
    ('plural', ''): {'ы': 'NA', 'и': 'NA', 'а': 'NA'},
}


def paradigm_of(word, forms, flags):
    """Its key in PARADIGMS, if it is a noun."""
    if not any(form.endswith(('ам', 'ям', 'ом', 'ем', 'ём', 'ой', 'ей', 'ью')) for form in forms) or word.endswith(('ть', 'ти', 'чь', 'ся')) and not flags & set('FNGK'):
        return None  # a verb, or a word that never changes
    for gender, end in PARADIGMS:
        if end and word.endswith(end) and (end != 'ь' or flags & {'F', 'N'}):
            return gender, end
    if word[-1] in 'ыи':
        return 'plural', ''
    return None if word[-1] in 'эую' else ('masculine', '')


def cases_of(word, forms, flags):
    """(form, what forms.txt says of it)"""
    key = paradigm_of(word, forms, flags)
    if any(form.endswith(('ого', 'его')) for form in forms) and re.search('([ыи]й|ой)(ся)?$', word):
        return [(form, 'masculine instrumentals' if form.endswith(('ими', 'ыми')) else 'adjective') for form in forms]
    if not key:
        return [(form, '') for form in forms]
    gender, end = key
    ends = PARADIGMS[key]
    base = word.removesuffix(end) if end else re.sub('[йь]$', '', word)
    hasPlural = any(form[-1] in 'ыи' for form in forms)
    found = []
    for written in forms:
        gender = key[0]
        form = written.replace('ё', 'е')
        last = next((last for last in sorted(PLURAL, key=len, reverse=True) if form.endswith(last)), None)
        letters = PLURAL[last] if last else ''
        if written == word and not end and gender == 'masculine':
            letters = 'na'
        elif not letters:
            last = next((last for last in sorted(ends, key=len, reverse=True) if form.endswith(last)), None)
            letters = ends[last] if last else 'G'
            if last == 'ей' and base + 'ей' != form:  # "семей", of "семья"
                letters = 'G'
            if gender == 'masculine' and letters == 'g' and not hasPlural:  # "дома"
                letters = 'gNA'
            if word.endswith('ий') and form.endswith('ии'):
                letters = 'lNA'
        if letters in 'GDIL' or gender == 'plural' or (gender == 'neuter' and 'n' not in letters):
            gender = 'masculine'  # numbers sound alike before these
        kind = ' '.join([gender, *(CASES[letter.lower()] + 's' * letter.isupper() for letter in letters)])
        found.append((written, kind))
    return found


def write(entries, packages, path):
    """Entries are (word, flags, its forms)."""
    words = {}
    for word, flags, forms in entries:
        if len(word) <= LONG or word in COUNTED:
            for form, kind in cases_of(word, forms, set(flags)):
                weight = (0.2 if not kind else 0.4 if kind == 'adjective' else 0.6) * (2.5 if len(word) <= 5 else 1.6 if len(word) <= 7 else 0.6)
                weight = 9 if word in COUNTED and kind else weight
                for written in {form, form.replace('ё', 'е')}:
                    words[written] = max(words.get(written, ('', 0)), (kind, weight), key=lambda known: known[1])
    noun_forms.write(noun_forms.by_frequency(words, packages, 'russian'), path, 'data/ru_RU/generate.py from a spell checker\'s list.')
