#include "frontend/text/lexer_tables.h"

#include "util/characters.h"
#include "util/hangul.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>

namespace qlv::frontend {

using util::AppendCharacter;

namespace {

// ---- Latin letters ----

// The letters that a set keeps, in the order of their code points.
constexpr auto kLetterSets = std::to_array<std::u16string_view>({
    {},  // 0 keeps all, without a list
    {},  // 1 keeps none beyond A to Z
    u"ÀÁÈÉÌÍÒÓÙÚàáèéìíòóùú",  // Italian
    u"ÀÁÂÃÇÉÊÍÓÔÕÚàáâãçéêíóôõú",  // Portuguese
    u"ÁÉÍÑÓÚÜáéíñóúü",  // Spanish
    u"ÄÖÜßäöüẞ",  // German
    u"ÀÂÇÈÉÊËÎÏÔÖÙÛÜàâçèéêëîïôöùûü",  // French
    u"ÓóĄąĆćĘęŁłŃńŚśŹźŻż",  // Polish
    u"ÂÎâîĂăȘșȚț",  // Romanian
    u"ÀÁÄÇÈÉËÌÍÏÒÓÖÙÚÜàáäçèéëìíïòóöùúü",  // Dutch
    u"ÁÉÍÓÔÖÚÜáéíóôöúüŐőŰű",  // Hungarian
    u"ÁÉÍÓÚÝáéíóúýČčĎďĚěŇňŘřŠšŤťŮůŽž",  // Czech
    u"ÁÅÆÉÍÓØÚÜÝáåæéíóøúüý",  // Danish
    u"ÄÅÖäåöŠšŽž",  // Finnish
    u"ÄÅÉÖäåéö",  // Swedish
    u"ÁÂÄÅÆÈÉÊÒÓÔÖØÜáâäåæèéêòóôöøü",  // Norwegian
    u"ÁÄÉÍÓÔÚÝáäéíóôúýČčĎďĹĺĽľŇňŔŕŠšŤťŽž",  // Slovak
    u"ÇÖÜçöüĞğİıŞş",  // Turkish
    u"ÀÁÂÃÈÉÊÌÍÒÓÔÕÙÚÝàáâãèéêìíòóôõùúýĂăĐđĨĩŨũƠơƯưẠạẢảẤấẦầẨẩẪẫẬậẮắẰằẲẳẴẵẶặẸẹẺẻẼẽẾếỀềỂểỄễỆệỈỉỊịỌọ"
    u"ỎỏỐốỒồỔổỖỗỘộỚớỜờỞởỠỡỢợỤụỦủỨứỪừỬửỮữỰựỲỳỴỵỶỷỸỹ",  // Vietnamese
});
static_assert(kLetterSets.size() == LEXER_vietnamese + 1);
static_assert(std::ranges::all_of(kLetterSets, [](auto set) { return std::ranges::is_sorted(set); }));

// One or two plain letters for each letter of a stretch of the code table; 0 where it
// has none.
template<char16_t First, char16_t Last>
struct Folding
{
    std::array<std::array<char, 2>, Last - First + 1> plain{};

    // "ÀA ÆAE": each letter, what stands for it, a blank.
    consteval explicit Folding(std::u16string_view rows)
    {
        while (!rows.empty())
        {
            const std::size_t end = std::min(rows.find(u' '), rows.size());
            for (std::size_t i = 1; i < end; ++i)
                plain.at(rows[0] - First).at(i - 1) = static_cast<char>(rows[i]);
            rows.remove_prefix(std::min(end + 1, rows.size()));
        }
    }

    const std::array<char, 2>* Find(char32_t letter) const
    {
        return letter >= First && letter <= Last ? &plain[letter - First] : nullptr;
    }
};

constexpr Folding<0x00C0, 0x024F> kFoldLatin(
    u"ÀA ÁA ÂA ÃA ÄA ÅA ÆAE ÇS ÈE ÉE ÊE ËE ÌI ÍI ÎI ÏI ÐDH ÑN ÒO ÓO ÔO ÕO ÖO ØOE ÙU ÚU ÛU ÜU ÝY ÞTH ßss àa "
    u"áa âa ãa äa åa æae çs èe ée êe ëe ìi íi îi ïi ðdh ñn òo óo ôo õo öo øoe ùu úu ûu üu ýy þth ÿy "
    u"ĀA āa ĂA ăa ĄA ąa ĆC ćc ĈC ĉc ĊC ċc ČCH čch ĎD ďd ĐD đd ĒE ēe ĔE ĕe ĖE ėe ĘE ęe ĚE ěe ĜG ĝg ĞG ğg ĠG "
    u"ġg ĢG ģg ĤH ĥh ĦH ħh ĨI ĩi ĪI īi ĬI ĭi ĮI įi İI ıi ĲIJ ĳij ĴJ ĵj ĶK ķk ĸk ĹL ĺl ĻL ļl ĽL ľl ĿL ŀl ŁL "
    u"łl ŃN ńn ŅN ņn ŇN ňn ŉn ŊNG ŋng ŌO ōo ŎO ŏo ŐO őo ŒOE œoe ŔR ŕr ŖR ŗr ŘR řr ŚS śs ŜS ŝs ŞS şs ŠS šs "
    u"ŢT ţt ŤT ťt ŦT ŧt ŨU ũu ŪU ūu ŬU ŭu ŮU ůu ŰU űu ŲU ųu ŴW ŵw ŶY ŷy ŸY ŹZ źz ŻZ żz ŽZ žz ſs "
    u"ƀb ƁB ƂB ƃb ƇC ƈc ƊD ƋD ƌd ƏA ƑF ƒf ƓG ƗI ƘK ƙk ƚl ƝN ƞn ƟO ƠO ơo ƢOI ƣoi ƤP ƥp ƦYR ƫt ƬT ƭt ƮT ƯU "
    u"ưu ƲV ƳY ƴy ƵZ ƶz ǄDZ ǅDz ǆdz ǇLJ ǈLj ǉlj ǊNJ ǋNj ǌnj ǍA ǎa ǏI ǐi ǑO ǒo ǓU ǔu ǕU ǖu ǗU ǘu ǙU ǚu ǛU "
    u"ǜu ǞA ǟa ǠA ǡa ǢAE ǣae ǤG ǥg ǦG ǧg ǨK ǩk ǪO ǫo ǬO ǭo ǰj ǱDZ ǲDz ǳdz ǴG ǵg ǸN ǹn ǺA ǻa ǼAE ǽae ǾO ǿo "
    u"ȀA ȁa ȂA ȃa ȄE ȅe ȆE ȇe ȈI ȉi ȊI ȋi ȌO ȍo ȎO ȏo ȐR ȑr ȒR ȓr ȔU ȕu ȖU ȗu ȘS șs ȚT țt ȞH ȟh ȠN ȡd ȢOU "
    u"ȣou ȤZ ȥz ȦA ȧa ȨE ȩe ȪO ȫo ȬO ȭo ȮO ȯo ȰO ȱo ȲY ȳy ȴl ȵn ȶt ȸdb ȹqp ȺA ȻC ȼc ȽL ȾT ȿs ɀz ɃB ɄU ɆE "
    u"ɇe ɈJ ɉj ɊQ ɋq ɌR ɍr ɎY ɏy");

constexpr Folding<0x1E00, 0x1EFF> kFoldLatinAdditional(
    u"ḀA ḁa ḂB ḃb ḄB ḅb ḆB ḇb ḈC ḉc ḊD ḋd ḌD ḍd ḎD ḏd ḐD ḑd ḒD ḓd ḔE ḕe ḖE ḗe ḘE ḙe ḚE ḛe ḜE ḝe ḞF ḟf ḠG "
    u"ḡg ḢH ḣh ḤH ḥh ḦH ḧh ḨH ḩh ḪH ḫh ḬI ḭi ḮI ḯi ḰK ḱk ḲK ḳk ḴK ḵk ḶL ḷl ḸL ḹl ḺL ḻl ḼL ḽl ḾM ḿm ṀM ṁm "
    u"ṂM ṃm ṄN ṅn ṆN ṇn ṈN ṉn ṊN ṋn ṌO ṍo ṎO ṏo ṐO ṑo ṒO ṓo ṔP ṕp ṖP ṗp ṘR ṙr ṚR ṛr ṜR ṝr ṞR ṟr ṠS ṡs ṢS "
    u"ṣs ṤS ṥs ṦS ṧs ṨS ṩs ṪT ṫt ṬT ṭt ṮT ṯt ṰT ṱt ṲU ṳu ṴU ṵu ṶU ṷu ṸU ṹu ṺU ṻu ṼV ṽv ṾV ṿv ẀW ẁw ẂW ẃw "
    u"ẄW ẅw ẆW ẇw ẈW ẉw ẊX ẋx ẌX ẍx ẎY ẏy ẐZ ẑz ẒZ ẓz ẔZ ẕz ẖh ẗt ẘw ẙy ẚa ẛs ẜs ẝs ẞSS ẠA ạa ẢA ảa ẤA ấa "
    u"ẦA ầa ẨA ẩa ẪA ẫa ẬA ậa ẮA ắa ẰA ằa ẲA ẳa ẴA ẵa ẶA ặa ẸE ẹe ẺE ẻe ẼE ẽe ẾE ếe ỀE ềe ỂE ểe ỄE ễe ỆE "
    u"ệe ỈI ỉi ỊI ịi ỌO ọo ỎO ỏo ỐO ốo ỒO ồo ỔO ổo ỖO ỗo ỘO ộo ỚO ớo ỜO ờo ỞO ởo ỠO ỡo ỢO ợo ỤU ụu ỦU ủu "
    u"ỨU ứu ỪU ừu ỬU ửu ỮU ữu ỰU ựu ỲY ỳy ỴY ỵy ỶY ỷy ỸY ỹy ỺLL ỻll ỼV ỽv ỾY ỿy");

// ---- Arabic letters ----

struct Range
{
    char16_t first, last;
};

constexpr auto kArabicLetters = std::to_array<Range>({
    {0x060C, 0x060C}, {0x061B, 0x061B}, {0x061F, 0x061F}, {0x0621, 0x063A}, {0x0640, 0x0652},
    {0x0660, 0x066A}, {0x066C, 0x066C},
});

// Forms of a letter and its ordinary one; with `series` each has its own.
struct ArabicForms
{
    char16_t first, last, letter;
    bool series = false;
};

constexpr auto kArabicForms = std::to_array<ArabicForms>({
    {0x06A9, 0x06A9, 0x0643}, {0x06BE, 0x06BE, 0x0647}, {0x06D5, 0x06D5, 0x0647}, {0x06F0, 0x06F9, 0x0660, true},
    {0xFBA6, 0xFBA6, 0x0647}, {0xFBAA, 0xFBAD, 0x0647}, {0xFBFC, 0xFBFC, 0x0649}, {0xFE70, 0xFE70, 0x064B},
    {0xFE72, 0xFE72, 0x064C}, {0xFE74, 0xFE74, 0x064D}, {0xFE76, 0xFE76, 0x064E}, {0xFE78, 0xFE78, 0x064F},
    {0xFE7A, 0xFE7A, 0x0650}, {0xFE7C, 0xFE7C, 0x0651}, {0xFE7E, 0xFE7E, 0x0652}, {0xFE80, 0xFE80, 0x0621},
    {0xFE81, 0xFE82, 0x0622}, {0xFE83, 0xFE84, 0x0623}, {0xFE85, 0xFE86, 0x0624}, {0xFE87, 0xFE88, 0x0625},
    {0xFE89, 0xFE8A, 0x0626}, {0xFE8D, 0xFE8E, 0x0627}, {0xFE8F, 0xFE90, 0x0628}, {0xFE93, 0xFE94, 0x0629},
    {0xFE95, 0xFE96, 0x062A}, {0xFE99, 0xFE9A, 0x062B}, {0xFE9D, 0xFEA0, 0x062C}, {0xFEA1, 0xFEA4, 0x062D},
    {0xFEA5, 0xFEA8, 0x062E}, {0xFEA9, 0xFEAA, 0x062F}, {0xFEAB, 0xFEAC, 0x0630}, {0xFEAD, 0xFEAE, 0x0631},
    {0xFEAF, 0xFEB0, 0x0632}, {0xFEB1, 0xFEB4, 0x0633}, {0xFEB5, 0xFEB8, 0x0634}, {0xFEB9, 0xFEBC, 0x0635},
    {0xFEBD, 0xFEC0, 0x0636}, {0xFEC1, 0xFEC4, 0x0637}, {0xFEC5, 0xFEC8, 0x0638}, {0xFEC9, 0xFECC, 0x0639},
    {0xFECD, 0xFED0, 0x063A}, {0xFED1, 0xFED4, 0x0641}, {0xFED5, 0xFED8, 0x0642}, {0xFED9, 0xFEDC, 0x0643},
    {0xFEDD, 0xFEE0, 0x0644}, {0xFEE1, 0xFEE4, 0x0645}, {0xFEE5, 0xFEE8, 0x0646}, {0xFEE9, 0xFEEC, 0x0647},
    {0xFEED, 0xFEEE, 0x0648}, {0xFEEF, 0xFEF0, 0x0649}, {0xFEF1, 0xFEF4, 0x064A},
});
static_assert(std::ranges::is_sorted(kArabicForms, {}, &ArabicForms::first));

constexpr auto kPersianLetters = std::to_array<Range>({
    {0x0621, 0x063A}, {0x0641, 0x0642}, {0x0644, 0x0649}, {0x064B, 0x0652}, {0x0654, 0x0654},
    {0x0670, 0x0671}, {0x067E, 0x067E}, {0x0686, 0x0686}, {0x0698, 0x0698}, {0x06A9, 0x06A9},
    {0x06AF, 0x06AF}, {0x06BE, 0x06BE}, {0x06C0, 0x06C0}, {0x06CC, 0x06CC}, {0xFB58, 0xFB59},
    {0xFB7B, 0xFB7C}, {0xFB8F, 0xFB91}, {0xFB93, 0xFB95}, {0xFBFC, 0xFBFF}, {0xFE81, 0xFE81},
    {0xFE8D, 0xFE92}, {0xFE95, 0xFE98}, {0xFE9B, 0xFE9C}, {0xFE9F, 0xFEA0}, {0xFEA3, 0xFEA3},
    {0xFEA6, 0xFEAA}, {0xFEAC, 0xFEB8}, {0xFEBA, 0xFEBB}, {0xFEBD, 0xFEBD}, {0xFEBF, 0xFEC0},
    {0xFEC2, 0xFEC4}, {0xFEC9, 0xFECF}, {0xFED1, 0xFED4}, {0xFED6, 0xFED8}, {0xFEDB, 0xFEDB},
    {0xFEDD, 0xFEEE}, {0xFEF3, 0xFEF4},
});

// The range that holds a character, or null.
template<class T, std::size_t N>
const T* FindRange(const std::array<T, N>& ranges, char32_t c)
{
    const auto range = std::ranges::lower_bound(ranges, c, {}, &T::last);
    return range != ranges.end() && range->first <= c ? &*range : nullptr;
}

// ---- Signs ----

constexpr auto kSuperscripts = std::to_array<const char*>({  // U+2070
    "0", "i", "", "", "4", "5", "6", "7", "8", "9", "+", "-", "=", "(", ")", "n",
});
constexpr auto kSubscripts = std::to_array<const char*>({  // U+2080
    "0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "+", "-", "=", "(", ")", "",
    "a", "e", "o", "x", "schw", "h", "k", "l", "m", "n", "p", "s", "t",
});
constexpr auto kCurrencies = std::to_array<const char*>({  // U+20A0
    "euro currency", "colon", "cruzeiro", "franc", "lira", "mill", "naira", "peseta", "rupee", "won",
    "new sheqel", "dong", "euro", "kip", "tugrik", "drachma", "penny", "peso", "guarani", "austral",
    "hryvnia", "cedi", "livre tournois", "spesmilo", "tenge", "rupee", "lira", "mark", "manat", "ruble",
    "lari", "bitcoin",
});

// "" for the minus, the slash and the asterisk, which are tokens of their own.
constexpr auto kOperators = std::to_array<const char*>({  // U+2200
    "ForAll", "Complement", "PartialDifferential", "ThereExists", "ThereDoesNotExist", "EmptySet",
    "Increment", "Nabla", "ElementOf", "NotAnElementOf", "ElementOf", "ContainsAsMember",
    "DoesNotContainsAsMember", "ContainsAsMember", "EndOfProof", "N-ARY Product", "N-ARY Coproduct",
    "N-ARY Summation", "", "MinusOrPlus", "DotPlus", "", "SetMinus", "", "Ring", "Bullet", "SquareRoot",
    "CubeRoot", "FourthRoot", "ProportionalTo", "Infinity", "RightAngle", "Angle", "MeasuredAngle",
    "SphericalAngle", "Divides", "DoesNotDivide", "ParallelTo", "NotParallelTo", "LogicalAND", "LogicalOR",
    "Intersection", "Union", "Integral", "DoubleIntegral", "TripleIntegral", "ContourIntegral",
    "SurfaceIntegral", "VolumeIntegral", "ClockwiseIntegral", "ClockwiseContourIntegral",
    "AnticlockwiseContourIntegral", "Therefore", "Because", "Ratio", "Proportion", "DotMinus", "Excess",
    "GeometricProportion", "Homothetic", "Tilde", "ReversedTilde", "InvertedLazyS", "SineWave",
    "WreathProduct", "NotTilde", "MinusTilde", "AsymptoticallyEqualTo", "NotAsymptoticallyEqualTo",
    "ApproximatelyEqualTo", "Approximately_BUT_NotActually_EqualTo",
    "NEITHER_Approximately_NOR_Actually_EqualTo", "AlmostEqualTo", "NotAlmostEqualTo",
    "AlmostEqual_OR_Equal_To", "TripleTilde", "AllEqualTo", "EquivalentTo", "GeometricallyEquivalentTo",
    "DifferenceBetween", "ApproachesTheLimit", "GeometricallyEqualTo", "ApproximatelyEqualTo_OR_TheImageOf",
    "ImageOf_OR_ApproximatelyEqualTo", "ColonEquals", "EqualsColon", "RingInEqualTo", "RingEqualTo",
    "CorrespondsTo", "Estimates", "EquiangularTo", "StarEquals", "DeltaEqualTo", "EqualToByDefinition",
    "MeasuredBy", "QuestionedEqualTo", "NotEqualTo", "IdenticalTo", "NotIdenticalTo",
    "STRICTLY_EQUIVALENT_TO", "LessThan_OR_EqualTo", "GreaterThan_OR_EqualTo", "LessThan_OVER_EqualTo",
    "GreaterThan_OVER_EqualTo", "LessThan_BUT_NotEqualTo", "GreaterThan_BUT_NotEqualTo", "MuchLessThan",
    "MuchGreaterThan", "Between", "NotEquivalentTo", "NotLessThan", "NotGreaterThan",
    "NEITHER_LessThan_NOR_EqualTo", "NEITHER_GreaterThan_NOR_EqualTo", "LessThan_OR_EquivalentTo",
    "GreaterThan_OR_EquivalentTo", "NEITHER_LessThan_NOR_EquivalentTo",
    "NEITHER_GreaterThan_NOR_EquivalentTo", "LessThan_OR_GreaterThan", "GreaterThan_OR_LessThan",
    "Neither_LessThan_NOR_GreaterThan", "Neither_GreaterThan_NOR_LessThan", "Precedes", "Succeeds",
    "Precedes_OR_EqualTo", "Succeeds_OR_EqualTo", "Precedes_OR_EquivalentTo", "Succeeds_OR_EquivalentTo",
    "DoesNotPrecede", "DoesNotSucceed", "SubsetOf", "SupersetOf", "NotASubsetOf", "NotASupersetOf",
    "SubsetOf_OR_EqualTo", "SupersetOf_OR_EqualTo", "NEITHER_ASubsetOf_NOR_EqualTo",
    "NEITHER_ASupersetOf_NOR_EqualTo", "SubsetOfWithNotEqualTo", "SupersetOfWithNotEqualTo", "Multiset",
    "MultisetMultiplication", "MultisetUnion", "SquareImageOf", "SquareOriginalOf",
    "SquareImageOf_OR_EqualTo", "SquareOriginalOf_OR_EqualTo", "SquareCap", "SquareCup", "CircledPlus",
    "CircledMinus", "CircledTimes", "CircledDivisionSlash", "CircledDot", "CircledRing", "CircledAsterisk",
    "CircledEquals", "CircledDash", "SquaredPlus", "SquaredMinus", "SquaredTimes", "SquaredDot", "RightTack",
    "LeftTack", "DownTack", "UpTack", "Assertion", "Models", "True", "Forces",
    "TripleVerticalBarRightTurnstile", "DoubleVerticalBarDoubleRightTurnstile", "DoesNotProve", "NotTrue",
    "DoesNotForce", "NegatedDoubleVerticalBarDoubleRightTurnstile", "PrecedesUnderRelation",
    "SucceedsUnderRelation", "NormalSubgroupOf", "ContainsAsNormalSubgroup", "NormalSubgroupOf_OR_EqualTo",
    "ContainsAsNormalSubgroup_OR_EqualTo", "OriginalOf", "ImageOf", "Multimap", "HermitianConjugateMatrix",
    "Intercalate", "XOR", "XAND", "NOR", "RightAngleWithArc", "RightTriangle", "N-ARY LogicalAND",
    "N-ARY LogicalOR", "N-ARY Intersection", "N-ARY Union", "Diamond", "Dot", "Star", "DivisionTimes",
    "Bowtie", "LeftNormalFactorSemidirectProduct", "RightNormalFactorSemidirectProduct",
    "LeftSemidirectProduct", "RightSemidirectProduct", "ReversedTildeEquals", "CurlyLogicalOR",
    "CurlyLogicalAND", "DoubleSubset", "DoubleSuperset", "DoubleIntersection", "DoubleUnion", "Pitchfork",
    "Equal_AND_ParallelTo", "LessThanWithDot", "GreaterThanWithDot", "VeryMuchLessThan",
    "VeryMuchGreaterThan", "LessThan_EqualTo_OR_GreaterThan", "GreaterThan_EqualTo_OR_LessThan",
    "EqualTo_OR_LessThan", "EqualTo_OR_GreaterThan", "EqualTo_OR_Precedes", "EqualTo_OR_Succeeds",
    "DoesNotPrecede_OR_Equal", "DoesNotSucceed_OR_Equal", "NotSquareImageOf_OR_EqualTo",
    "NotSquareOriginalOf_OR_EqualTo", "SquareImageOf_OR_NotEqualTo", "SquareOriginalOf_OR_NotEqualTo",
    "LessThanButNotEquivalentTo", "GreaterThanButNotEquivalentTo", "PrecedesButNotEquivalentTo",
    "SucceedsButNotEquivalentTo", "NotNormalSubgroupOf", "DoesNotContainAsNormalSubgroup",
    "NotNormalSubgroupOf_OR_EqualTo", "DoesNotContainAsNormalSubgroup_OR_Equal", "VerticalEllipsis",
    "MidlineHorizontalEllipsis", "UpRightDiagonalEllipsis", "DownRightDiagonalEllipsis",
    "ElementOfWithLongHorizontalstroke", "ElementOfWithVerticalBarAtEndOfHorizontalStroke",
    "ElementOfWithVerticalBarAtEndOfHorizontalStroke", "ElementOfWithDotAbove", "ElementOfWithOverbar",
    "ElementOfWithOverbar", "ElementOfWithUnderbar", "ElementOfWithTwoHorizontalStrokes",
    "ContainsWithLongHorizontalStroke", "ContainsWithVerticalBarAtEndOfHorizontalStroke",
    "ContainsWithVerticalBarAtEndOfHorizontalStroke", "ContainsWithOverbar", "ContainsWithOverbar",
    "ZNotationBagMembership",
});
static_assert(kOperators.size() == 256);

// A stretch of signs that are read as a text.
struct SignBlock
{
    char32_t first, last;
    TokenType type;
    const char* (*text)(std::uint32_t index);
};

template<const auto& table>
const char* From(std::uint32_t index) { return table[index]; }
const char* OneToTwenty(std::uint32_t index) { return UNICODE_GetUTF8_DIGIT(index + 1); }
const char* HangulLetter(std::uint32_t index) { return UNICODE_GetUTF8_HANGUL_SimpleConsonant(index, nullptr); }
const char* HangulSyllable(std::uint32_t index) { return UNICODE_GetUTF8_HANGUL_SimpleSyllable(index, nullptr); }

constexpr auto kSigns = std::to_array<SignBlock>({
    {0x2070, 0x207F, T_SUPERSCRIPT, From<kSuperscripts>},
    {0x2080, 0x209C, T_SUBSCRIPT, From<kSubscripts>},
    {0x20A0, 0x20BF, TOKEN_CURRENCY, From<kCurrencies>},
    {0x2200, 0x22FF, TOKEN_MATHEMATICAL_OPERATOR, From<kOperators>},
    {0x2460, 0x2473, TOKEN_DIGIT_CIRCLED, OneToTwenty},
    {0x2474, 0x2487, TOKEN_DIGIT_PARENTHESIZED, OneToTwenty},
    {0x3200, 0x320D, TOKEN_HANGUL_CONSONANT_PARENTHESIZED, HangulLetter},
    {0x320E, 0x321B, TOKEN_HANGUL_SYLLABLE_PARENTHESIZED, HangulSyllable},
    {0x3260, 0x326D, TOKEN_HANGUL_CONSONANT_CIRCLED, HangulLetter},
    {0x326E, 0x327B, TOKEN_HANGUL_SYLLABLE_CIRCLED, HangulSyllable},
    {0xFFE5, 0xFFE5, TOKEN_CURRENCY, [](std::uint32_t) { return "yen"; }},
});

}

void AppendLatin(std::string& text, char32_t letter, std::uint32_t set)
{
    if (letter < 0x80)
    {
        text += static_cast<char>(letter);
        return;
    }
    if (set == 0 || set >= kLetterSets.size() || std::ranges::binary_search(kLetterSets[set], letter))
        return AppendCharacter(text, letter);

    const std::array<char, 2>* plain = kFoldLatin.Find(letter);
    if (!plain)
        plain = kFoldLatinAdditional.Find(letter);
    if (!plain || !(*plain)[0])
        text += ' ';
    else
        text.append(plain->data(), (*plain)[1] ? 2 : 1);
}

void AppendArabic(std::string& text, char32_t letter, ArabicLetters letters)
{
    if (letters == ArabicLetters::Persian)
        return AppendCharacter(text, FindRange(kPersianLetters, letter) ? letter : U' ');
    if (letters == ArabicLetters::Standard && !FindRange(kArabicLetters, letter))
    {
        const ArabicForms* forms = FindRange(kArabicForms, letter);
        letter = !forms ? U' ' : forms->series ? forms->letter + (letter - forms->first) : forms->letter;
    }
    AppendCharacter(text, letter);
}

SignText TextOfSign(char32_t c)
{
    const SignBlock* block = FindRange(kSigns, c);
    const char* text = block ? block->text(c - block->first) : nullptr;
    return text && *text ? SignText{block->type, text} : SignText{};
}

}
