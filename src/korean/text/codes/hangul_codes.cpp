/*
 * Converts Korean text between the KS code and the TG code, and from UTF-8 to KS. For the first
 * two, a decoder (new_get_ks or new_get_tg) collects bytes until a character is complete and hands
 * out one value; new_CodeConv passes it through convTG or convKS and writes the result as bytes.
 * Syllables are found by their place in two sorted tables, signs and Hanja by arithmetic on their
 * rows, and what has no KS code is taken apart into letters. The text and stream functions loop
 * over these steps, while Ks and KsOfHost look up each UTF-8 character directly.
 */
#include "korean/text/codes/hangul_codes.h"

#include "korean/text/codes/letters.h"
#include "util/character_map.h"
#include "util/characters.h"
#include "util/hangul.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

namespace qlv::korean {

namespace {

constexpr std::uint32_t kUnknownKs = 0xA3BF;  // "？"

// --- Letters ---

// Of one letter alone.
constexpr std::uint16_t kNoForm = 0x0441;
constexpr std::uint16_t kFillForm = TgCode({kNoInitial, kNoMedial, kNoFinal});

// A letter code of 0 means that the letter can't stand in this place. The answer is then kNoForm,
// which lacks the top bit of real TG codes; Exists() tests that bit.
constexpr std::uint16_t InitialForm(char32_t letter)
{
    const std::uint8_t code = InitialCode(letter);
    return code ? TgCode({code, kNoMedial, kNoFinal}) : kNoForm;
}
constexpr std::uint16_t VowelForm(char32_t letter)
{
    const std::uint8_t code = MedialCode(letter);
    return code ? TgCode({kNoInitial, code, kNoFinal}) : kNoForm;
}
constexpr std::uint16_t FinalForm(char32_t letter)
{
    const std::uint8_t code = FinalCode(letter);
    return code ? TgCode({kNoInitial, kNoMedial, code}) : kNoForm;
}

// KS X 1001 and Unicode have the letters in the same order.
constexpr std::uint16_t KsLetter(char32_t letter) { return static_cast<std::uint16_t>(0xA4A1 + (letter - U'ㄱ')); }
constexpr std::uint16_t kKsFiller = 0xA4D4;

// The 51 modern letters from ㄱ to ㅣ. A consonant that can begin a syllable gets its initial form;
// one that can't, such as ㄳ, gets its final form.
constexpr auto KscJamo2TG = [] {
    std::array<std::uint16_t, 51> codes{};
    for (std::size_t i = 0; i < codes.size(); ++i)
    {
        const char32_t letter = U'ㄱ' + static_cast<char32_t>(i);
        codes[i] = InitialForm(letter) != kNoForm ? InitialForm(letter)
                 : VowelForm(letter) != kNoForm ? VowelForm(letter) : FinalForm(letter);
    }
    return codes;
}();

// One letter in the forms it can take. Its index plus 0xA1 is the row number that kJamoRows values
// carry.
struct JamoRow
{
    std::uint16_t first;  // TG code as an initial, or as a vowel
    std::uint16_t final;
    std::uint16_t ks;
};

constexpr char32_t kNoLetter = U'-';
constexpr std::u32string_view kConsonantRows =
    U"ㄱㄲ-ㄳ-ㄴ-ㅥㅦㅧㅨㄵㄶㄷ-ㄸㄹㄺㅩㅪㄻ-ㄼㅫ-ㄽㅬㅭㄾㄿㅀㅁ--ㅮㅯㅰㅱㅂㅲㅳ-ㅃㅄㅴㅵㅶㅷ-ㅸㅹㅅㅺㅻㅼ--ㅽ-ㅆㅾ"
    U"-----ㅿㅇ-ㆀㆆㆁㆂㆃㅈㅉㅊㅋㅌㅍㆄㅎㆅ";
constexpr std::u32string_view kVowelRows = U"ㅏㅐㅑㅒㅓㅔㅕㅖㅗㅘㅙㅚㅛㆇㆈㆉㅜㅝㅞㅟㅠㆊㆋㆌㅡㅢㅣㆍㆎ";

constexpr auto JamoConsTable = [] {
    std::array<JamoRow, 84> rows{JamoRow{kFillForm, kFillForm, kKsFiller}};
    static_assert(kConsonantRows.size() + 1 == rows.size());
    for (std::size_t r = 1; r < rows.size(); ++r)
    {
        const char32_t letter = kConsonantRows[r - 1];
        // A gap has the filler's low byte, which convKS would write, but not its high byte. So a
        // search for 0xA400 + byte can't end in a gap.
        rows[r] = letter == kNoLetter ? JamoRow{kNoForm, kNoForm, 0xD4}
                                      : JamoRow{InitialForm(letter), FinalForm(letter), KsLetter(letter)};
    }
    return rows;
}();

constexpr auto JamoVowelTable = [] {
    std::array<JamoRow, 30> rows{JamoRow{kFillForm, kFillForm, kKsFiller}};
    static_assert(kVowelRows.size() + 1 == rows.size());
    for (std::size_t r = 1; r < rows.size(); ++r)
        rows[r] = {VowelForm(kVowelRows[r - 1]), kNoForm, KsLetter(kVowelRows[r - 1])};
    return rows;
}();

constexpr std::uint32_t kFirstRow = 0xA1;

// The last row that has `code` in `column`, counted from 0xA1; the first row is the fill.
template<std::size_t N>
std::uint32_t RowOf(const std::array<JamoRow, N>& rows, std::uint16_t JamoRow::*column, std::uint32_t code)
{
    for (std::size_t r = N - 1; r > 0; --r)
        if (rows[r].*column == code)
            return kFirstRow + static_cast<std::uint32_t>(r);
    return kFirstRow;
}

// Null for a byte that is no row's.
template<std::size_t N>
const JamoRow* Row(const std::array<JamoRow, N>& rows, std::uint32_t byte)
{
    return byte >= kFirstRow && byte < kFirstRow + N ? &rows[byte - kFirstRow] : nullptr;
}

constexpr bool Exists(std::uint16_t form) { return form & 0x8000; }

// --- Signs and Hanja: two rows of the KS code share a row of the TG code ---

constexpr bool IsKsTrail(std::uint32_t trail) { return trail >= 0xA1 && trail <= 0xFE; }

// Rows count from 0. Even ones move to the trails 0x31 to 0x7E and 0x91 to 0xA0, odd ones keep
// 0xA1 to 0xFE: 0xA1A1 becomes 0xD931, 0xA1EF becomes 0xD991, and 0xA2A1 becomes 0xD9A1.
std::uint32_t SharedRowToTg(std::uint32_t firstTg, std::uint32_t row, std::uint32_t trail)
{
    if (row % 2 == 0)
        trail -= trail <= 0xEE ? 0x70 : 0x5E;
    return (firstTg + row / 2) << 8 | trail;
}

std::uint32_t SharedRowToKs(std::uint32_t firstKs, std::uint32_t row, std::uint32_t trail)
{
    // Trails that SharedRowToTg never gives out. Past this check, the trail alone tells the odd
    // row from the even one.
    if (trail < 0x31 || (trail >= 0x7F && trail <= 0x90) || trail > 0xFE)
        return kNoCode;
    if (trail >= 0xA1)
        return kKsValue + ((firstKs + 1 + 2 * row) << 8 | trail);
    return kKsValue + ((firstKs + 2 * row) << 8 | (trail + (trail <= 0x7E ? 0x70 : 0x5E)));
}

// --- The syllables that CP949 adds fill the gaps that KS X 1001 leaves ---

constexpr std::uint32_t kRow1 = 178, kFirstInRow2 = 32 * kRow1, kRow2 = 84, kFirstInLastRow = kFirstInRow2 + 37 * kRow2;

// Trails run over 26 capitals, 26 small letters and the bytes from 0x81. Up to lead 0xA0 that
// makes 26 + 26 + 126 = 178 in a row; from 0xA1 on it is 84, because trails from 0xA1 belong to KS
// X 1001 there.
std::uint32_t ExtendedTrail(std::uint32_t t) { return t + (t < 26 ? 0x41 : t < 52 ? 0x47 : 0x4D); }

// The index in ExtSyll2TG, or one behind its end.
std::uint32_t ExtendedIndex(std::uint32_t lead, std::uint32_t trail)
{
    std::uint32_t t = 0;
    if (trail >= 0x41 && trail <= 0x5A)
        t = trail - 0x41;
    else if (trail >= 0x61 && trail <= 0x7A)
        t = trail - 0x47;
    else if (trail >= 0x81 && trail <= 0xFE)
        t = trail - 0x4D;
    else
        return kNoCode;
    if (lead >= 0x81 && lead <= 0xA0)
        return (lead - 0x81) * kRow1 + t;
    if (lead >= 0xA1 && lead <= 0xC5 && t < kRow2)
        return kFirstInRow2 + (lead - 0xA1) * kRow2 + t;
    // The last row has 18 syllables: 5696 + 3108 + 18 = 8822, the size of ExtSyll2TG.
    if (lead == 0xC6 && trail <= 0x52)
        return kFirstInLastRow + t;
    return kNoCode;
}

// The last row needs no case of its own: index 8804 leaves 3108 after the subtraction, 3108 / 84 =
// 37, and 0xA1 + 37 is 0xC6.
std::uint32_t ExtendedCode(std::uint32_t index)
{
    if (index < kFirstInRow2)
        return (0x81 + index / kRow1) << 8 | ExtendedTrail(index % kRow1);
    index -= kFirstInRow2;
    return (0xA1 + index / kRow2) << 8 | ExtendedTrail(index % kRow2);
}

// A binary search, so the table must ascend. The position found is the syllable's place in KS
// order, from which the callers compute the code.
template<std::size_t N>
std::uint32_t IndexOf(const std::uint16_t (&codes)[N], std::uint32_t tg)
{
    const std::uint16_t* found = std::lower_bound(codes, codes + N, tg);
    return found != codes + N && *found == tg ? static_cast<std::uint32_t>(found - codes) : kNoCode;
}

std::uint32_t OtherToTg(std::uint32_t lead, std::uint32_t trail)
{
    // This comes before the signs, although 0xA4 is among their leads: the first 51 letters have
    // TG forms of their own. The old letters behind the filler do go with the signs, 0xA4D5 to
    // 0xDAD5.
    if (lead == 0xA4 && trail >= 0xA1 && trail < 0xA1 + KscJamo2TG.size())
        return KscJamo2TG[trail - 0xA1];
    if ((lead << 8 | trail) == kKsFiller || !IsKsTrail(trail))
        return kNoCode;
    if (lead >= 0xA1 && lead <= 0xAC)
        return SharedRowToTg(0xD9, lead - 0xA1, trail);
    if (lead == 0xAD)
        return 0xD480 + trail - 0xA1;
    if (lead == 0xAE && trail <= 0xC1)
        return 0xD4DE + trail - 0xA1;
    if (lead >= 0xB0 && lead <= 0xC8)
        return Syllables().KscSyll2TG[(lead - 0xB0) * 94 + trail - 0xA1];
    if (lead >= 0xCA && lead <= 0xFD)
        return SharedRowToTg(0xE0, lead - 0xCA, trail);
    return kNoCode;
}

std::uint32_t OtherToKs(std::uint32_t tg)
{
    const std::uint32_t lead = tg >> 8, trail = tg & 0xFF;
    if (lead >= 0xD9 && lead <= 0xDE)
        return SharedRowToKs(0xA1, lead - 0xD9, trail);
    if (lead >= 0xE0 && lead <= 0xF9)
        return SharedRowToKs(0xCA, lead - 0xE0, trail);
    // Undoes the two cases for 0xAD and 0xAE in OtherToTg. The trail is added whole: 0xAD21 + 0x80
    // is 0xADA1, and 0xADC3 + 0xDE is 0xAEA1.
    if (lead == 0xD4)
        return trail < 0x80 || trail > 0xFE ? kNoCode : kKsValue + (trail <= 0xDD ? 0xAD21 : 0xADC3) + trail;
    const auto letter = std::find(KscJamo2TG.begin(), KscJamo2TG.end(), tg);
    return letter == KscJamo2TG.end() ? kNoCode : kKsValue + 0xA4A1 + static_cast<std::uint32_t>(letter - KscJamo2TG.begin());
}

// Writes the low 16 bits only, so a kKsValue tag drops off.
void AppendCode(std::string& text, std::uint32_t code)
{
    text += static_cast<char>(code >> 8);
    text += static_cast<char>(code);
}

}

// Built on the first call. Goes through all 11,172 syllables in Unicode order, which is also the
// order within each KS set, and puts each into one table: 2350 + 8822.
const SyllableTables& Syllables()
{
    static const SyllableTables tables = [] {
        SyllableTables t{};
        std::size_t standard = 0, added = 0;
        for (char32_t syllable = util::kFirstSyllable; syllable <= util::kLastSyllable; ++syllable)
        {
            const auto tg = TgCode(LettersOf(syllable));
            // The map writes a few syllables as a near one. So ask whether this is the next
            // code of the standard.
            const std::size_t next = 0xB0A1 + (standard / 94 << 8) + standard % 94;
            // After 94 hits the expected code moves from 0xB0FE to 0xB1A1. A syllable that the map
            // writes as another one doesn't match and goes to the added ones.
            if (util::kEucKrMap[syllable] == next)
                t.KscSyll2TG[standard++] = tg;
            else
                t.ExtSyll2TG[added++] = tg;
        }
        return t;
    }();
    return tables;
}

// Looks at the low 16 bits only, so the code may come with its kKsValue tag or without.
std::uint32_t word_ks2tg(std::uint32_t ks)
{
    return OtherToTg(ks >> 8 & 0xFF, ks & 0xFF);
}

std::uint32_t word_tg2ks(std::uint32_t tg)
{
    const std::uint32_t index = IndexOf(Syllables().KscSyll2TG, tg);
    return index != kNoCode ? kKsValue + ((0xB0 + index / 94) << 8 | (0xA1 + index % 94)) : OtherToKs(tg);
}

std::uint32_t new_word_ks2tg(std::uint32_t ks)
{
    const std::uint32_t tg = word_ks2tg(ks);
    if (tg != kNoCode)
        return tg;
    const std::uint32_t index = ExtendedIndex(ks >> 8 & 0xFF, ks & 0xFF);
    // ExtendedIndex answers kNoCode for a pair outside its rows; that is far above the table's
    // size and fails this test too.
    return index < std::size(Syllables().ExtSyll2TG) ? Syllables().ExtSyll2TG[index] : kNoCode;
}

std::uint32_t new_word_tg2ks(std::uint32_t tg)
{
    const std::uint32_t index = IndexOf(Syllables().ExtSyll2TG, tg);
    return index != kNoCode ? kKsValue + ExtendedCode(index) : word_tg2ks(tg);
}

// Splits a TG code or a spelled syllable into rows. 가, 0x8861, gives 0x8841 for the initial and
// 0x8461 for the vowel, both in row 0xA2, and 0x8441 for the final, which is the fill: 0x8FA2A2A1.
// A part that isn't found becomes the fill, 0xA1, and so do all three for another kind of value.
std::uint32_t word_2h3(std::uint32_t value)
{
    std::uint32_t i = kFirstRow, m = kFirstRow, f = kFirstRow;
    if (value >= 0x100 && value <= 0xFFFF)
    {
        i = RowOf(JamoConsTable, &JamoRow::first, (value & 0x7C00) + 0x8041);
        m = RowOf(JamoVowelTable, &JamoRow::first, (value & 0x03E0) + 0x8401);
        f = RowOf(JamoConsTable, &JamoRow::final, (value & 0x001F) + 0x8440);
    }
    else if (value >> 24 == kFiller >> 24)
    {
        i = RowOf(JamoConsTable, &JamoRow::ks, 0xA400 + (value >> 16 & 0xFF));
        m = RowOf(JamoVowelTable, &JamoRow::ks, 0xA400 + (value >> 8 & 0xFF));
        f = RowOf(JamoConsTable, &JamoRow::ks, 0xA400 + (value & 0xFF));
    }
    return kJamoRows + (i << 16 | m << 8 | f);
}

std::uint32_t convTG(std::uint32_t value)
{
    // KS values share their top byte with kJamoRows, so they must be sorted out first. Rows can't
    // be taken for them: the highest is 0xF4, below the 0xFB of kKsValue.
    if ((value & 0xFFFF0000) == kKsValue)
        return new_word_ks2tg(value);
    if (value >> 24 == kFiller >> 24)
        value = word_2h3(value);
    const JamoRow* const initial = Row(JamoConsTable, value >> 16 & 0xFF);
    const JamoRow* const vowel = Row(JamoVowelTable, value >> 8 & 0xFF);
    const JamoRow* const final = Row(JamoConsTable, value & 0xFF);
    if (value >> 24 != kJamoRows >> 24 || !initial || !vowel || !final || !Exists(vowel->first) || !Exists(initial->first))
        return kNoCode;
    // Each form carries fill in the other two places, so the masks keep only its own bits: 0x8841
    // gives 0x8800, 0x8461 gives 0x60, and the empty final gives 1, together 0x8861.
    if (Exists(final->final))
        return (initial->first & 0xFC00) + (vowel->first & 0x03E0) + (final->final & 0x001F);
    // ㄸ, ㅃ and ㅉ are no finals: the letter takes the initial's place.
    return Exists(final->first) ? (final->first & 0xFC00) + (vowel->first & 0x03E0) + 1u : kNoCode;
}

std::uint32_t convKS(std::uint32_t tg)
{
    const std::uint32_t ks = new_word_tg2ks(tg);
    if (ks != kNoCode)
        return ks;
    // No KS code, so the syllable is spelled out. A final ㄴ alone has fill in the other places and
    // becomes 0xD4D4D4A4. Row() can't answer null here, since word_2h3 gives only rows that exist.
    const std::uint32_t rows = word_2h3(tg);
    const auto letter = [](const JamoRow* row) { return row->ks & 0xFFu; };
    return kFiller + (letter(Row(JamoConsTable, rows >> 16 & 0xFF)) << 16) +
           (letter(Row(JamoVowelTable, rows >> 8 & 0xFF)) << 8) + letter(Row(JamoConsTable, rows & 0xFF));
}

// A KS character is one byte, two, or, behind the filler 0xA4D4, three letters of two bytes each.
// A4 D4 A4 A1 A4 BF A4 D4 collects A1, BF and D4 and answers 0xD4A1BFD4, which is 가 without a
// final.
std::uint32_t new_get_ks(std::uint8_t byte, KsDecoder& state)
{
    if (state.spelled)
    {
        if (state.letter)
            state.letters = state.letters << 8 | byte;
        // Behind a low byte a new lead is due. Bytes other than 0xA4 in a lead's place are
        // skipped.
        state.letter = !state.letter && byte == kKsFiller >> 8;
        // The third low byte lifts the collected letters above 0xFFFF, provided the first wasn't
        // zero.
        if (state.letters <= 0xFFFF)
            return 0;
        const std::uint32_t value = kFiller + state.letters;
        state = {};
        return value;
    }
    if (state.pending == 0)
    {
        // A zero byte answers 0, which callers read as nothing complete, so it doesn't reach their
        // output.
        if (byte < 0x80)
            return byte;
        state.pending = byte;
        return 0;
    }
    const std::uint32_t code = state.pending << 8 | byte;
    state = {};
    state.spelled = code == kKsFiller;
    return state.spelled ? 0 : kKsValue + code;
}

std::uint32_t new_get_tg(std::uint8_t byte, std::uint8_t& pending)
{
    if (pending == 0)
    {
        if (byte < 0x80)
            return byte;
        pending = byte;
        return 0;
    }
    const std::uint32_t code = pending << 8 | byte;
    pending = 0;
    return code;
}

void new_CodeConv(std::uint32_t value, char (&output)[3], CodeDirection direction)
{
    std::uint32_t code = value;
    if (value >= 0x100)
        code = direction == CodeDirection::ToTg ? convTG(value) : convKS(value);
    // ASCII is the same in both codes and skipped the conversion above.
    if (code < 0x100)
    {
        output[0] = static_cast<char>(code);
        output[1] = 0;
        return;
    }
    // Two bytes hold just one letter of a spelled syllable, the last: 0xD4D4D4A4 is written as
    // 0xA4A4, ㄴ.
    if (code == kNoCode)
        code = kUnknownKs;
    else if (code >> 24 == kFiller >> 24)
        code = (kKsFiller & 0xFF00) | (code & 0xFF);
    output[0] = static_cast<char>(code >> 8);
    output[1] = static_cast<char>(code);
    output[2] = 0;
}

std::string ks2tg(std::string_view ks)
{
    std::string tg;
    tg.reserve(ks.size());
    KsDecoder state;
    const auto take = [&](std::uint8_t byte) {
        char character[3];
        if (const std::uint32_t value = new_get_ks(byte, state))
        {
            new_CodeConv(value, character, CodeDirection::ToTg);
            tg += character;
        }
    };
    for (std::size_t i = 0; i < ks.size(); ++i)
    {
        const auto lead = static_cast<std::uint8_t>(ks[i]);
        take(lead);
        if (lead < 0x80 || ++i == ks.size())
            continue;
        // For ㄴ, 0xA4A4, the decoder gets A4 D4, A4 D4, A4 D4, A4 A4: the filler, no initial, no
        // vowel, then the letter as final. The first A4 is the lead taken above, the last byte is
        // the trail taken below.
        const auto trail = static_cast<std::uint8_t>(ks[i]);
        // A lone consonant: spelled out without initial and vowel it becomes a final.
        if (lead == kKsFiller >> 8 && trail >= 0xA1 && trail <= 0xBE)
            for (const std::uint8_t byte : {0xD4, 0xA4, 0xD4, 0xA4, 0xD4, 0xA4})
                take(byte);
        take(trail);
    }
    return tg;
}

// A lone initial and a lone final of the same consonant both come out as its KS letter, so ks2tg
// gives a final back for either.
std::string tg2ks(std::string_view tg)
{
    std::string ks;
    ks.reserve(tg.size());
    std::uint8_t pending = 0;
    for (const char byte : tg)
        if (const std::uint32_t value = new_get_tg(static_cast<std::uint8_t>(byte), pending))
        {
            char character[3];
            new_CodeConv(value, character, CodeDirection::ToKs);
            ks += character;
        }
    return ks;
}

// Bytes reach the decoder as they are, without the spelling out of ks2tg. A lone consonant is
// therefore looked up in KscJamo2TG, which prefers the initial.
void stream_ks2tg(FILE* input, FILE* output)
{
    KsDecoder state;
    char character[3];
    // `byte` is an int, so that EOF stays apart from the byte values. A character half read at the
    // end is dropped.
    for (int byte; (byte = std::getc(input)) != EOF && byte != 0xFF;)
        if (const std::uint32_t value = new_get_ks(static_cast<std::uint8_t>(byte), state))
        {
            new_CodeConv(value, character, CodeDirection::ToTg);
            std::fputs(character, output);
        }
}

void stream_tg2ks(FILE* input, FILE* output)
{
    std::uint8_t pending = 0;
    char character[3];
    for (int byte; (byte = std::getc(input)) != EOF && byte != 0xFF;)
        if (const std::uint32_t value = new_get_tg(static_cast<std::uint8_t>(byte), pending))
        {
            new_CodeConv(value, character, CodeDirection::ToKs);
            std::fputs(character, output);
        }
}

namespace {

// The text's first character. False if it has no code.
bool AppendCharacter(std::string& ks, std::string_view utf8)
{
    const auto [bytes, c] = util::FirstCharacter(utf8);
    // Syllables go by the tables here, because the map writes some as a near one; as each syllable
    // is in one of the two tables, a code is found. For other characters a 0 from the map means no
    // code.
    const std::uint32_t code = bytes.size() < 2 ? 0 : util::IsSyllable(c) ? new_word_tg2ks(TgCode(LettersOf(c))) : util::kEucKrMap[c];
    if (bytes.size() == 1)
        ks += static_cast<char>(c);
    else if (code != 0)
        AppendCode(ks, code);
    return bytes.size() == 1 || code != 0;
}

}

std::string Ks(std::string_view utf8)
{
    std::string ks;
    for (; !utf8.empty(); utf8.remove_prefix(util::FirstBytes(utf8).size()))
        if (!AppendCharacter(ks, utf8))
            AppendCode(ks, kUnknownKs);
    return ks;
}

std::string KsOfHost(std::string_view text)
{
    // One ASCII character for each code point from U+00C0 to U+00FF: é is U+00E9, 0xE9 - 0xC0 =
    // 41, and at 41 stands e.
    constexpr std::string_view kLatin1Letters = "AAAAAAACEEEEIIIIDNOOOOO*OUUUUYTsaaaaaaaceeeeiiiidnooooo/ouuuuyty";
    constexpr std::uint32_t kFirstLetter = 0xC0;
    // Characters without a code that others look like.
    constexpr std::pair<std::uint32_t, std::string_view> kNear[] = {
        {0xC5, "\u212B"}, {0x2010, "-"}, {0x2011, "-"}, {0x2022, "·"}, {0x2027, "·"}, {0x301C, "∼"}, {0x30FB, "·"}};

    std::string prepared(text), ks;
    util::JoinSyllables(prepared);
    util::SettleParticles(prepared);
    for (std::string_view utf8 = prepared; !utf8.empty(); utf8.remove_prefix(util::FirstBytes(utf8).size()))
    {
        if (AppendCharacter(ks, utf8))
            continue;
        const std::uint32_t c = util::FirstCharacter(utf8).m_code;
        // kNear comes first, so Å goes to its entry there and not to the A of the Latin table. A
        // character in neither adds nothing to the text.
        if (const auto near = std::ranges::find(kNear, c, &std::pair<std::uint32_t, std::string_view>::first); near != std::end(kNear))
            AppendCharacter(ks, near->second);
        else if (c >= kFirstLetter && c - kFirstLetter < kLatin1Letters.size())
            ks += kLatin1Letters[c - kFirstLetter];
    }
    return ks;
}

}
