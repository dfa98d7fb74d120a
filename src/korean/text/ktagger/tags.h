// The parts of speech of the Korean text side, and the classes and features that the
// analyser's rules ask for.
//
// Two numberings exist. The analyser and its files number the tags as in TagName; the
// stages behind it as in PosName. Between the two a tag travels as its name.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace qlv::korean {

// Tag ids of the analyser: rows of TagName.
namespace tag {
enum Id : std::uint8_t
{
    NCA, NCS, NCD, NCN,          // nouns: that 하다 makes a verb, an adjective; of time; others
    NQ,                          // a name
    NBU, NBN,                    // bound nouns: counters, others
    NPP, NPD,                    // pronouns: of persons, demonstrative
    NN,                          // a number
    PVD, PVG, PAD, PAA,          // verbs and adjectives: demonstrative, others
    PX, PB,                      // an auxiliary; one with few forms, as 대하
    MMD, MMA,                    // what only stands before nouns: demonstrative, others
    MDD, MDJW, MDJS, MDG,        // adverbs: demonstrative, joining words, joining sentences, others
    II,                          // a call
    JCS, JCO, JCC, JCM, JCV, JCD, JCJ, JCT, JCQ,  // particles: subject, object, complement, 의, calling,
                                                  // adverbial, "and", "together with", quoting
    JP,                          // the copula
    JX,                          // a particle of its own meaning
    EP,                          // an ending before the last one
    ECS, ECX, ETN, ETM, ETD, EF, // last endings: joining, before an auxiliary, making a noun, what
                                 // stands before nouns, an adverb; closing the sentence
    XP, XSN, XSV, XSM, XSA,      // a prefix; suffixes that make nouns, verbs, adjectives, adverbs
    NounGuess, VerbGuess,        // as the kind of a word, NounGuess is a Hangul run still to be analysed
    SF, SP, SL, SR, SD, SC, SU, SY,  // signs: full stop, comma, opening, closing, dash, currency, unit, others
    F,                           // a foreign word
    SPACE,                       // the edge of an eojeol
    UNK,                         // a Hangul run that nothing explains
    SentenceStart, SentenceEnd,
    Count
};
}

// NUL-padded, so that a row can be compared and printed as it stands.
extern const char TagName[tag::Count][8];

// A tag's id by its exact name.
std::optional<tag::Id> FindTag(std::string_view name);
int KomaRsc_IsTagName(std::string_view name);

// Ids of the later stages: indexes of PosName.
namespace pos {
enum Id : std::uint8_t
{
    DCARE, ECS, ECX, EF, EP, ETD, ETM, ETN, F, II,
    JCC, JCD, JCJ, JCM, JCO, JCQ, JCS, JCT, JCV, JP,
    JPB, JX, MDD, MDG, MDJS, MDJW, MMA, MMD, AnyNoun, NBN,
    NBU, NCA, NCD, NCN, NCS, NN, NPD, NPP, NQ, AnyPredicate,
    PAA, PAD, PB, PVD, PVG, PX, SC, SD, SF, SL,
    SP, SR, SU, SY, UNK, XP, XSA, XSM, XSN, XSV,
    XUA, NN0, SYL, WW, SYD,
    Count,
    Sorted = NN0  // the names before this one ascend and can be bisected
};
}

extern const char* const PosName[pos::Count];

// What the later stages call a tag of the analyser: a pos::Id, or -1. Unknown words count
// as nouns.
int GetPosID(std::string_view tag);

// A set of tags: bit t stands for tag t. Bits 48 to 56 mean the signs' tags only for
// words that are signs. In the dictionary they are markers, see p_sevv and its neighbours.
using PosSet = std::uint64_t;

template<class... Ids>
constexpr PosSet Tags(Ids... ids)
{
    return ((PosSet{1} << ids) | ... | 0);
}

inline constexpr PosSet
    p_nca = Tags(tag::NCA), p_ncs = Tags(tag::NCS), p_ncd = Tags(tag::NCD), p_ncn = Tags(tag::NCN),
    p_nq = Tags(tag::NQ), p_nbu = Tags(tag::NBU), p_nbn = Tags(tag::NBN), p_npp = Tags(tag::NPP),
    p_npd = Tags(tag::NPD), p_nn = Tags(tag::NN), p_pvd = Tags(tag::PVD), p_pvg = Tags(tag::PVG),
    p_pad = Tags(tag::PAD), p_paa = Tags(tag::PAA), p_px = Tags(tag::PX), p_pb = Tags(tag::PB),
    p_mmd = Tags(tag::MMD), p_mma = Tags(tag::MMA), p_mdd = Tags(tag::MDD), p_mdjw = Tags(tag::MDJW),
    p_mdjs = Tags(tag::MDJS), p_mdg = Tags(tag::MDG), p_ii = Tags(tag::II), p_jcs = Tags(tag::JCS),
    p_jco = Tags(tag::JCO), p_jcc = Tags(tag::JCC), p_jcm = Tags(tag::JCM), p_jcv = Tags(tag::JCV),
    p_jcd = Tags(tag::JCD), p_jcj = Tags(tag::JCJ), p_jct = Tags(tag::JCT), p_jcq = Tags(tag::JCQ),
    p_jp = Tags(tag::JP), p_jx = Tags(tag::JX), p_ep = Tags(tag::EP), p_ecs = Tags(tag::ECS),
    p_ecx = Tags(tag::ECX), p_etn = Tags(tag::ETN), p_etm = Tags(tag::ETM), p_etd = Tags(tag::ETD),
    p_ef = Tags(tag::EF), p_xp = Tags(tag::XP), p_xsn = Tags(tag::XSN), p_xsv = Tags(tag::XSV),
    p_xsm = Tags(tag::XSM), p_xsa = Tags(tag::XSA), p_un = Tags(tag::NounGuess), p_uv = Tags(tag::VerbGuess);

// Markers of dictionary entries, in place of the signs' tags.
inline constexpr PosSet
    p_sevv = Tags(48), p_sevj = Tags(49),  // an ending and the auxiliary behind it, written together: they fit
    p_sho = Tags(50),                      // before this ending 하 may be left out
    p_sdb = Tags(51),                      // these morphemes never follow each other
    p_sdn = Tags(52),
    p_sbxv = Tags(53), p_sbxj = Tags(54),  // a bound noun of one syllable with a suffix
    p_scvv = Tags(55), p_scvj = Tags(56),
    p_res58 = Tags(57), p_res59 = Tags(58), p_res60 = Tags(59), p_res61 = Tags(60),
    p_res62 = Tags(61), p_res63 = Tags(62), p_res64 = Tags(63);

// Classes of several tags.
inline constexpr PosSet
    p_pxall = p_px, p_dp = p_mdg, p_xsam = p_xsa,
    p_nb = p_nbu | p_nbn, p_np = p_npp | p_npd, p_xsnb = p_xsn | p_nbu,
    p_n3 = p_nca | p_ncs | p_ncd | p_ncn | p_nq | p_nbn | p_np,
    p_n2 = p_nca | p_ncs | p_ncd | p_ncn | p_nq | p_np | p_nn,
    p_n1 = p_n2 | p_nbn, p_n0 = p_n1 | p_nbu, p_n = p_n0 | p_xsn,
    p_pmain = p_pvd | p_pvg | p_pad | p_paa, p_xsp = p_xsv | p_xsm,
    p_pv = p_pvd | p_pvg | p_px | p_pb | p_xsv | p_sevv | p_sbxv | p_scvv,
    p_pa = p_pad | p_paa | p_px | p_xsm | p_sevj | p_sbxj | p_scvj,
    p_p = p_pv | p_pa,
    p_m = p_mmd | p_mma, p_d = p_mdd | p_mdjw | p_mdjs | p_mdg, p_mdi = p_m | p_d | p_ii | p_xsa,
    p_j = p_jcs | p_jco | p_jcc | p_jcm | p_jcv | p_jcd | p_jcj | p_jct | p_jcq | p_jx,
    p_efinal = p_ecs | p_ecx | p_etn | p_etm | p_etd | p_ef | p_xsa, p_e = p_efinal | p_ep,
    p_jpe = p_j | p_jp | (p_e & ~p_xsa),
    p_sev = p_sevv | p_sevj, p_sd = p_sdb | p_sdn, p_sbx = p_sbxv | p_sbxj,
    // What the last morpheme of a Hangul run may be.
    p_we = p_n0 | p_m | p_d | p_ii | p_j | p_efinal | p_xp | p_xsn | p_un | p_sd;

// What a dictionary entry demands of its neighbours.
using Features = std::uint32_t;

inline constexpr Features
    f_def = 1u << 31,    // a morpheme found as it is written
    f_inf = 1u << 30,    // one that a rule restored or inserted
    f_e_n = 1u << 29, f_e_p = 1u << 28,
    f_e_ir = 1u << 27,   // the ending may follow an irregular stem
    f_e_hc = 1u << 26,   // its first consonant can merge with 하
    f_e_hx = 1u << 25,   // before it a final ㅎ can go
    f_e_lx = 1u << 24,   // before it a final ㄹ can go
    // The ending stands behind a stem whose last consonant is ㄹ, ㅄ or ㅆ, any other, none.
    f_e_l = 1u << 23, f_e_s = 1u << 22, f_e_c = 1u << 21, f_e_v = 1u << 20,
    f_e_r_p = 1u << 19,  // required: may stand before a particle
    // The ending stands behind another ending, a copula that was left out, the copula, an
    // adjective, a verb.
    f_e_l_p = 1u << 18, f_e_l_ix = 1u << 17, f_e_l_i = 1u << 16, f_e_l_j = 1u << 15, f_e_l_v = 1u << 14,
    f_p_ir = 1u << 13,
    // The particle stands behind ㄹ, another final consonant, none.
    f_p_l = 1u << 12, f_p_c = 1u << 11, f_p_v = 1u << 10,
    f_p_r_i = 1u << 9,   // required: may stand before the copula
    f_v_nc = 1u << 8,    // this stem merges with 아 and 어
    // The forms that an adjective (vj) or a verb (vv) has in the dictionary: of the 러 kind,
    // irregular, regular.
    f_vj_l = 1u << 7, f_vj_i = 1u << 6, f_vj_r = 1u << 5,
    f_vv_l = 1u << 4, f_vv_i = 1u << 3, f_vv_r = 1u << 2,
    f_n_cm = 1u << 1,    // the noun joins no compound
    f_n_ir = 1u << 0;    // required: the pronoun or bound noun has short forms, as 거 for 것

inline constexpr Features
    f_e_pc = f_e_l | f_e_s | f_e_c | f_e_v,
    f_e_cc = f_e_l_p | f_e_l_ix | f_e_l_i | f_e_l_j | f_e_l_v,
    f_p_pc = f_p_l | f_p_c | f_p_v,
    f_v_l = f_vj_l | f_vv_l, f_v_i = f_vj_i | f_vv_i, f_v_r = f_vj_r | f_vv_r;

// Start and end of a sentence, as the only morpheme of an eojeol.
inline constexpr std::uint8_t IniCndPos[] = {tag::SentenceStart};
inline constexpr std::uint8_t EndCndPos[] = {tag::SentenceEnd};
inline constexpr char IniCndMorph[] = "$$";
inline constexpr char EndCndMorph[] = "@@";

}
