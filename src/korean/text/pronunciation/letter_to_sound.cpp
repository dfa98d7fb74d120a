/*
 * Reads the letters of a morpheme as phones by rule. ReadKoreanByRule follows the steps of
 * Advance: vowels go through MoeumRule, finals are added in their closed sound, and a new initial
 * goes through JaeumRule, where CSeam changes the end of the phones already written. As a
 * consonant behind a vowel is first read as a final, that phone is taken back when a vowel
 * follows. ReadKoreanSpecial then melts 하 with the vowel behind it.
 */
#include "korean/text/pronunciation/letter_to_sound.h"

#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/morphemes.h"

#include <algorithm>

namespace qlv::korean {

namespace {

// By letter - 'A': as initials (clusters leave a final behind) and as finals.
constexpr std::string_view NPSC[] = {"g", "q", "Kx", "n", "Nj", "Nh", "d", "f", "r", "Lg", "Lm", "Lb", "Ls", "Lt", "Lp",
                                     "Lh", "m", "b", "v", "Px", "s", "x", "", "j", "z", "c", "k", "t", "p", "h"};
// One phone for each letter, which lets ReadKoreanByRule take a final back with a single
// pop_back().
constexpr std::string_view NPSF = "KKKNNNTTLKMLLLPLMPPPTTOTTTKTPT";
// By place in kVowelLetters.
constexpr std::string_view NPSV[] = {"a", "@", "ya", "ye", "^", "e", "y^", "ye", "o", "wa", "w@", "%", "yo", "u", "w^",
                                     "we", "+", "yu", "_", "=", "i"};

constexpr bool IsConsonantLetter(char letter) { return letter >= 'A' && letter <= '^'; }

char FinalPhone(char letter) { return NPSF[static_cast<std::size_t>(letter - 'A')]; }

// The seam of one final and one initial.
class CSeam
{
public:
    CSeam(std::string& phones, char final, char initial, char vowel, Link link)
        : m_phones(phones), m_final(final), m_initial(initial), m_vowel(vowel), m_link(link)
    {
    }

    void Join()
    {
        // A vowel letter as `final` means that the syllable before is open, so nothing in front
        // changes and just the initial is added.
        if (!IsConsonantLetter(m_final) || m_phones.empty())
            return AppendInitial(m_link == Link::Tense);
        switch (m_final)
        {
        case 'A': case 'B': case 'C': case '[':                       // ㄱ ㄲ ㄳ ㅋ
            return JoinObstruent('O', 'k');
        case 'G': case 'H': case 'U': case 'V': case 'Y': case 'Z':   // ㄷ ㄸ ㅅ ㅆ ㅉ ㅊ
        case 'X': case '\\':                                          // ㅈ ㅌ
            return JoinObstruent('N', AspiratedT());
        case 'O': case 'R': case 'S': case 'T': case ']':             // ㄿ ㅂ ㅃ ㅄ ㅍ
            return JoinObstruent('M', 'p');
        case 'J':                                                     // ㄺ
            // 읽고 gives "iKqo" at a plain link and "iLqo" at a tense one; the ㄱ is tense either
            // way.
            if (m_initial == 'A')
                return Change(m_link == Link::Tense ? 'L' : m_phones.back(), "q");
            return m_initial == '^' ? Change('L', "k") : JoinObstruent('O', 'k');
        case 'L':                                                     // ㄼ
            return m_initial == '^' ? Change('L', "p") : JoinObstruent('M', 'p');
        case 'D': return JoinNieun();                                 // ㄴ
        case 'E': return JoinNieunJieut();                            // ㄵ
        case 'F': return JoinWithH('n', "n");                         // ㄶ
        case 'P': return JoinWithH('r', "r");                         // ㅀ
        case 'I': case 'M': case 'N': return JoinRieul();             // ㄹ ㄽ ㄾ
        case 'K': case 'Q': return JoinMieum();                       // ㄻ ㅁ
        case 'W': return JoinIeung();                                 // ㅇ
        default: return JoinHieut();                                  // ㅎ
        }
    }

private:
    bool IsLax() const { return IsLaxInitial(m_initial); }

    // InitialPhone is empty for ㅇ, so this adds nothing before a bare vowel.
    void AppendInitial(bool isTense = false)
    {
        m_phones += InitialPhone(isTense && IsLax() ? TensePartner(m_initial) : m_initial);
    }
    void Change(char last, std::string_view behind = {})
    {
        m_phones.back() = last;
        m_phones += behind;
    }
    // The whole final moves to the next syllable, or all but what a cluster leaves.
    void MoveFinal()
    {
        // For ㄼ the closed L goes and "Lb" comes: "n^L" becomes "n^Lb", ready for the vowel.
        m_phones.pop_back();
        m_phones += InitialPhone(m_final);
    }

    // Behind ㄷ and its like a ㅎ gives ㅌ, but ㅊ where ㅣ follows.
    char AspiratedT() const
    {
        // ㅈ with ㅎ gives ㅊ before ㅣ and the y vowels; for the other finals of this group the link
        // decides, not the vowel.
        const bool isPalatal = m_final == 'X' ? IsYVowel(m_vowel) || m_vowel == '|' : m_link != Link::Plain;
        return isPalatal ? 'c' : 't';
    }

    // Finals that stop the breath: `nasal` is what they become before a nasal.
    void JoinObstruent(char nasal, char aspirated)
    {
        // ㄼ is left out before ㄹ because it closes as L: the ㄹ is simply added below, which gives
        // "Lr".
        if (m_initial == 'D' || (m_initial == 'I' && m_final != 'L'))
            return Change(nasal, "n");
        if (m_initial == 'Q')
            return Change(nasal, "m");
        // The ㅎ adds no phone of its own; the final takes it up, as K becoming k.
        if (m_initial == '^')
            return Change(aspirated);
        if (m_initial != 'W')
        {
            // Phones that are nothing but an open b have no vowel to lean on, so they are closed
            // to P before the tense initial.
            if (IsLax() && m_phones == "b")
                m_phones = "P";
            return AppendInitial(/*isTense=*/true);
        }
        // ㄼ moves on whatever the link is, so this stands before the tests of the link.
        if (m_final == 'L')
            return MoveFinal();
        // 꽃 with 잎 at this link: "qoT" becomes "qoNn", and the vowel follows.
        if (m_link == Link::InsertN && m_final != 'J')
            return Change(nasal, "n");
        if (m_link == Link::Palatal && (m_final == 'G' || m_final == '\\'))
            return Change(m_final == 'G' ? 'j' : 'c');
        // `nasal` also tells where the sound is made, so it picks the lax phone: 옷 before 안 turns
        // "oT" into "od". ㅋ always takes this way unless a ㄴ comes in.
        if (m_link == Link::Neutral || m_final == '[')
            return Change(nasal == 'O' ? 'g' : nasal == 'N' ? 'd' : 'b');
        MoveFinal();
    }

    void JoinNieun()
    {
        // 신라 gives "siLr" at a plain link; a tense link keeps the N and makes the ㄹ an n.
        if (m_initial == 'I')
            return m_link == Link::Tense ? Change('N', "n") : Change('L', "r");
        if (m_initial == 'W')
            return m_link == Link::InsertN ? Change('N', "n") : Change('n');
        if (m_initial == '^' && m_link == Link::Tense)
            return Change('n');
        // Before a lax initial, phones that are just an open n are closed to N.
        if (IsLax() && m_phones == "n")
            m_phones = "N";
        AppendInitial(m_link == Link::Tense);
    }

    // The phones end in N here, and the ㅈ comes back only before ㅇ, as j, or before ㅎ, as c: 앉아
    // goes from "aN" to "aNj". A ㅂ isn't made tense even at a tense link.
    void JoinNieunJieut()
    {
        if (m_initial == 'W' || m_initial == '^')
            m_phones += m_initial == 'W' ? 'j' : 'c';
        else
            AppendInitial(m_link == Link::Tense && m_initial != 'R');
    }

    // ㄶ and ㅀ: their ㅎ melts with what follows.
    void JoinWithH(char linked, std::string_view beforeNieun)
    {
        switch (m_initial)
        {
        case 'A': m_phones += 'k'; break;
        case 'D': m_phones += beforeNieun; break;
        case 'G': m_phones += 't'; break;
        case 'U': m_phones += 'x'; break;
        case 'X': m_phones += 'c'; break;
        case 'W': Change(linked); break;
        case 'I': Change('L', "r"); break;
        default: AppendInitial(); break;
        }
    }

    void JoinRieul()
    {
        if (m_initial == 'W')
            return m_link == Link::InsertN ? Change(m_phones.back(), "r") : MoveFinal();
        if (m_initial == '^' && m_link == Link::Tense)
            return Change('r');
        // Phones that are just "L" come from an ending such as ㄹ게, which makes the next initial
        // tense without a tense link: "Lqe".
        if (IsLax())
            return AppendInitial(m_phones == "L" || m_link == Link::Tense);
        if (m_phones == "r")
            m_phones = "L";
        // ㄴ behind ㄹ becomes a second ㄹ, so "L" is followed by r.
        if (m_initial == 'D')
            m_phones += 'r';
        else
            AppendInitial();
    }

    void JoinMieum()
    {
        if (m_initial == 'W')
            return m_link == Link::InsertN ? Change(m_phones.back(), "n") : MoveFinal();
        if (m_initial == '^' && m_link == Link::Tense)
            return Change('m');
        // ㄹ sounds as n behind ㅁ: 심리 begins "siMn".
        if (m_initial == 'I')
            m_phones += 'n';
        else
            AppendInitial(m_link == Link::Tense);
    }

    void JoinIeung()
    {
        // The final stays O in each case; ㄹ turns into n, as in 종로, "joOn".
        if (m_initial == 'I' || (m_initial == 'W' && m_link == Link::InsertN))
            m_phones += 'n';
        else
            AppendInitial(m_link == Link::Tense);
    }

    void JoinHieut()
    {
        // The phones end in T, the closed ㅎ. It melts into most initials, 좋고 giving "jok", and
        // vanishes before a vowel, 좋아 giving "jo".
        switch (m_initial)
        {
        case 'A': return Change('k');
        case 'D': return Change('N', "n");
        case 'G': case '^': return Change('t');
        case 'Q': return Change('N', "m");
        // The closed T stays here and the ㅂ becomes tense.
        case 'R': m_phones += 'v'; break;
        case 'U': return Change('x');
        case 'W': m_phones.pop_back(); break;
        case 'X': return Change('c');
        default: AppendInitial(); break;
        }
    }

    std::string& m_phones;
    const char m_final, m_initial, m_vowel;
    const Link m_link;
};

// `next` is the letter behind the vowel, 0 at the morpheme's end.
void MoeumRule(std::string& phones, char vowel, char next, int pos)
{
    // ㅢ keeps its own sound "=" at the very start, as ㅇ added no phone; behind an initial it is i,
    // so 희 is "hi". The tag JCM is asked first, since a lone 의 would otherwise match the empty
    // phones.
    if (vowel == '{')  // ㅢ
    {
        if (next == 0 && pos == pos::JCM)
            phones += 'e';
        else if (phones.empty() || (phones[0] == 'e' && pos == pos::JPB))
            phones += '=';
        else
            phones += 'i';
        return;
    }
    std::string_view phone = NPSV[kVowelLetters.find(vowel)];
    // Cutting the y from "y^" leaves "^". ㅒ is written "ye", so cutting it would leave e, the
    // sound of ㅔ; it is set to "@" by hand.
    if (IsYVowel(vowel) && !phones.empty() && IsOneOf(phones.back(), "jzc"))
        phone = vowel == 'e' ? "@" : phone.substr(1);  // 져 is 저, and 쟤 재
    phones += phone;
}

}

// The range check lets callers pass a vowel letter or 0. Clusters give two phones, the first of
// them closed.
std::string_view InitialPhone(char letter)
{
    return IsConsonantLetter(letter) ? NPSC[letter - 'A'] : std::string_view();
}

// Works because each lax letter has its tense one right behind it: A and B, G and H, R and S, U
// and V, X and Y. Other letters must not be passed.
char TensePartner(char laxInitial) { return static_cast<char>(laxInitial + 1); }

void JaeumRule(std::string& phones, char final, char initial, char vowel, Link link)
{
    CSeam(phones, final, initial, vowel, link).Join();
}

std::string ReadKoreanByRule(std::string_view letters, int pos)
{
    std::string phones;
    SyllableState state = SyllableState::Start;
    char previous = 0, beforeFinal = 0;  // letters that were no invalid ones
    for (std::size_t i = 0; i < letters.size(); ++i)
    {
        const char letter = letters[i], next = i + 1 < letters.size() ? letters[i + 1] : '\0';
        switch (Advance(state, letter))
        {
        case SyllableStep::Open:
            // A consonant with no vowel behind it sounds closed, as a final: "DGb" starts with "N"
            // and becomes "Nda".
            if (next && !IsInitialLetter(next))
                phones = InitialPhone(letter);
            else
                phones = FinalPhone(letter);
            break;
        case SyllableStep::AddVowel:
            MoeumRule(phones, letter, next, pos);
            break;
        case SyllableStep::AddFinal:
            phones += FinalPhone(letter);
            break;
        case SyllableStep::Next:
            // `previous` is the final, or the vowel if the syllable had none, which Join() tells
            // apart.
            JaeumRule(phones, previous, letter, next, Link::Plain);
            break;
        case SyllableStep::TakeFinal:
            // The final was an initial after all. Its closed phone goes, and the seam is read
            // again with the vowel before it as `final`: "gaK" goes back to "ga", then "gag" and
            // "gaga".
            phones.pop_back();
            JaeumRule(phones, beforeFinal, previous, letter, Link::Plain);
            MoeumRule(phones, letter, next, pos);
            break;
        case SyllableStep::Invalid:
            // Skips the two assignments below, so the next seam is judged as if this letter
            // weren't there.
            continue;
        }
        // Must come before `previous` is overwritten, as TakeFinal needs the letter in front of
        // the final.
        beforeFinal = previous;
        previous = letter;
    }
    return phones;
}

std::string ReadKoreanSpecial(ElistMorph& morph)
{
    std::string phones = ReadKoreanByRule(C2ToN(morph.text), morph.pos);
    // "haa" is 하 with 아 behind it, not yet melted; kind 1 makes it 해, kind 3 하여. Without it, or
    // with another kind, phones and morph stay as they are.
    const std::size_t at = phones.find("haa");
    if (at != phones.npos && (morph.inflectionKind == 1 || morph.inflectionKind == 3))
    {
        phones.replace(at, 3, morph.inflectionKind == 1 ? "h@" : "hay^");
        // Marks the melting as done in the caller's morph. Its text is unchanged, so a second call
        // would return "haa" unmelted.
        morph.inflectionKind = 0;
    }
    return phones;
}

}
