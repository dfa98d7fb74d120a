#include "lang/european/finnish.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Finnish, CutsStressesAndDoubles)
{
    analyzer::TestSpeaker speaker(LANGUAGE_fi_FI, {
        {"phonemes.txt", "[phonemes]\na = A001\ne = A002\ni = A003\no = A004\nä = A005\nI = 8003\np = 4000\nt = 4002\nk = 4004\ns = 400E\n"
                         "n = 400C\nl = 400D\nr = 400F\nq = 400A\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN : \"n\" = {1} _n\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\nai = a I\na = a\ne = e\ni = i\no = o\nä = ä\np = p\nt = t\nk = k\ns = s\nn = n\nl = l\nr = r\nq = q\n"},
        {"letters.txt", "[letters]\nk K = k o\nt T = t e\n"},
        {"words.txt", "[words]\nkotelle = k o t e l l e\n"}});
    constexpr SyllableCase kCases[] = {
        {"long consonants part", "takka kotka", "'tak.ka 'kot.ka"},
        {"others follow a liquid", "katra", "'ka.tra"},
        {"diphthongs don't", "taitaa", "'taI.ta.a"},
        {"a consonant doubles behind some words", "tänne pitkä", "'tän.nep 'pit.kä"},
        {"and endings", "talolle kato", "'ta.lol.lek 'ka.to"},
        {"and verbs that are denied", "ei sano kotia, ei te kanna", "'e.i 'sa.nok 'ko.ti.a 'e.i 'te 'kan.na"},
        {"but no noun there", "ei katossa kato, ei kattia kato", "'e.i 'ka.tos.sa 'ka.to 'e.i 'kat.ti.a 'ka.to"},
        {"but not \"-sti\" of a verb", "pitkästi karisti katolta, pelasti koti, osti koti", "'pit.käs.tik 'ka.ris.ti 'ka.tol.ta 'pe.las.ti 'ko.ti 'os.ti 'ko.ti"},
        {"but no vowel", "tänne asti", "'tän.ne 'as.ti"},
        {"nor behind a pause", "tänne, pitkä", "'tän.ne 'pit.kä"},
        {"nor behind words of the lexicon", "kotelle kato", "ko.tel.le 'ka.to"},
        {"an ending of its own joins its word", "Teko:n kato", "'te.kon 'ka.to"},
        {"no vowel letter", "KT", "'ko.te"},
    };
    ExpectSyllables(speaker, kCases);
}
