// How strongly a word is parted from the next one, by their places in the sentence.
#include "korean/phrasing/boundary.h"

namespace qlv::korean {

namespace {

enum class Bracket { Any, Long, None };  // which phrases before an opening bracket are parted from it

// A bracket or quotation opens behind the word: a long phrase ends before it.
void EndBeforeBracket(Boundary& b, Bracket bracket)
{
    // Both bracket tests weigh the distance to the head against the phrase so far: 8 and 15, or 21
    // and 7. `Long` allows only the second pair, `None` neither.
    const bool opens = FirstOf(b.next).pos == pos::SL;
    if (opens && bracket == Bracket::Any && b.toHead >= 8 && b.sincePause >= 15)
        b.Level() = kIntonation;
    else if (opens && bracket != Bracket::None && b.toHead >= 21 && b.sincePause >= 7)
        b.Level() = kIntonation;
    else if (IsItemOf(b.e.text, ",갈수록,"_ks) && !b.e.firstChild)
        b.Level() = kAccentual;
}

// The level is a proposal, since EndBeforeBracket has the last word. A weak break turns into a
// pause when a bracket opens next, the head is 10 syllables away and the phrase has 15.
void Decide(Boundary& b, int level, Bracket bracket = Bracket::Any)
{
    b.Level() = level;
    EndBeforeBracket(b, bracket);
}
// Leaves the level that was set before, yet still lets a bracket or the special word change it.
void Keep(Boundary& b, Bracket bracket = Bracket::Any) { EndBeforeBracket(b, bracket); }

// The topic before a time closes no phrase of its own: "그는 어제 | ..".
void JoinTopic(Boundary& b, EojeolNode& topic)
{
    // The topic keeps its pause when the time word depends on the word after next and the word
    // before depends on something else. Callers make sure that b.prev exists, also when `topic` is
    // prev2.
    const bool leadsElsewhere = b.prev->head != b.e.head && b.next2 && b.e.head == b.next2;
    if (!leadsElsewhere)
        topic.breakLevel = kAccentual;
    Keep(b);
}

// --- Near: words that hang together ---

// Behind a clause: "..하고", "..하지만".
bool EndsClause(const Boundary& b)
{
    // A pause right before the word rules it out, except one after a comma on a word that isn't
    // ECS.
    const bool isBehindClause = b.prev && b.prev->breakLevel == kIntonation &&
                                (b.prev->rightPos == pos::ECS || LastOf(*b.prev).text != ",");
    // Demands a word before, and DecideBehindClause relies on that when it reads b.prev unchecked.
    return b.prev && IsOneOf(b.e.rightPos, pos::ECS, pos::EF) && !isBehindClause;
}

// Sets the starting level that DecideBehindClause may later keep. If none of the three branches
// fits, the level from before the call remains.
void SetClauseLevel(Boundary& b)
{
    const std::string_view EfEcs =
        ",건만,ㄴ다건만,ㄴ다더만,ㄴ다지만,냐건만,느냐건만,느쟈지만,다건만,다지만,더니만,더라만,더만,드니만,ㄹ테지만,라건만,라지만,"
        "므로,ㅂ니다만,습니다만,으나,으냐건만,으라건만,을테지만,"_ks;
    const EojeolNode* const nextHead = b.next.head;
    if (nextHead && (nextHead->leftPos != pos::JP || nextHead->head) && b.LastTextIn(EfEcs))
        b.Level() = kIntonation;
    else if (!(IsOneOf(b.next.rightPos, pos::ECS, pos::ETM) && b.IsHeadNext()) && b.climb != -1)
    {
        const bool isCopulaNext = b.next2 && b.next2->leftPos == pos::JP && b.climb == 0 &&
                                  IsOneOf(b.next2->rightPos, pos::ECS, pos::EF, pos::ETM, pos::JCQ);
        // A next word without a head, or one followed by a copula at the same depth, gets a weak
        // break instead of a pause.
        b.Level() = !nextHead || isCopulaNext ? kAccentual : kIntonation;
    }
    else if (b.e.rightPos == pos::ECS && b.next.rightPos == pos::EF && b.next.text.size() < 8 && b.climb == -1)
        b.Level() = kNoBreak;
}

void DecideBehindClause(Boundary& b)
{
    SetClauseLevel(b);
    const EojeolNode* const head = b.e.head;
    const std::string_view before = b.prev->text, text = b.e.text;
    const int a = b.sincePause, s = b.toHead;
    // Fixed phrases pause whatever their length, so they come before the length tests.
    // IsHeadNext() also guarantees that `head` isn't null when it is read here.
    if ((text == "그렇고"_ks && b.IsHeadNext() && head->leftPos != pos::PAD) ||
        (text == "따르면"_ks && LastOf(*b.prev).text == "에"_ks) || (OccursIn("뿐만"_ks, before) && text == "아니라"_ks) ||
        (before == "예를"_ks && text == "들어"_ks))
        return Decide(b, kIntonation);
    if (IsItemOf(text, ",잇따라,앞서,"_ks) && !b.e.firstChild)
        return Decide(b, kAccentual);
    // Too little on either side for a pause: 5 syllables so far and 9 to the head give a weak
    // break, 6 and 9 go on to the tests below.
    if ((s <= 9 && a <= 5) || (s <= 4 && a <= 9))
        return Decide(b, kAccentual);

    // A chain of clauses: the short ones stay together.
    const bool isChained = head && !IsOneOf(head->rightPos, pos::JCQ, pos::EF) && LastOf(*head).text != "," &&
        ((head->parserStatus != 5 && !IsItemOf(LastOf(*head).text, ",지만,으나,나,은데,는데,다며,다고,라고,라며,다는,ㄴ다는,라는,으라는,"_ks)) ||
         b.LastTextIn(",지만,으나,나,은데,는데,다며,다고,라고,라며"_ks));
    const bool isCommaNext = !b.IsHeadNext() && LastOf(b.next).text == ",";
    // Outside a chain, and with no comma after the next word, more counts as short: 10 syllables
    // so far and 8 to the head still get a weak break, where a chained clause goes on.
    if (!isChained && !isCommaNext && ((s <= 8 && a <= 10) || (s <= 10 && a <= 8) || s <= 5))
        return Decide(b, kAccentual);
    if (s <= 6 && a <= 5 && b.LastTextIn(",고,"_ks))
        return Decide(b, kAccentual, Bracket::Long);
    // Past this line only the sentence's second word is left, with at most 3 syllables so far and
    // at least 10 to its head: too small a start for a phrase of its own.
    if (a >= 4 || b.i >= 2)
        return Keep(b);
    Decide(b, kAccentual, Bracket::Long);
}

// "..은", "..는": what the sentence is about stands alone when much follows.
void DecideBehindTopic(Boundary& b)
{
    const EojeolNode* const head = b.e.head;
    const int a = b.sincePause, s = b.toHead, both = s + a;
    const std::string_view headEnd = head ? std::string_view(LastOf(*head).text) : "";
    // A failed test doesn't remove a break; it leaves the level as it was.
    const auto pauseIf = [&b](bool pauses) { pauses ? Decide(b, kIntonation) : Keep(b); };

    // With 8 syllables so far and 12 to the head the sum is 20 and the level stays; 9 and 12 make
    // 21 and pause.
    if (head && head->rightPos == pos::EF)
        return pauseIf((s >= 15 && a >= 6) || (both > 20 && s >= 10) || (both > 27 && s >= 7));
    const bool isClause = head && (head->rightPos == pos::JCQ || (head->leftPos == pos::NCA && headEnd == ",") ||
        (IsOneOf(head->rightPos, pos::ECS, pos::ETM) && (head->parserStatus == 5 ||
         IsItemOf(headEnd, ",지만,으나,나,다는,ㄴ다는,은데,는데,다며,다고,라고,라며,라,으므로,므로,,,"_ks))));
    // Also taken without a head. These limits are lower than those for a clause: 6 and 8 syllables
    // are enough.
    if (!isClause)
        return pauseIf((both >= 14 && s >= 8) || (s > 5 && a >= 26));
    if (b.IsHeadNext())
        return Keep(b);
    if ((s >= 13 && a >= 5) || (both > 20 && s >= 10) || (both >= 27 && s >= 7))
        return Decide(b, kIntonation);
    if (both <= 21)
        return Keep(b);
    // The tests above leave sums from 22 up and at most 9 syllables to the head. With 14 so far
    // and 8 to the head it pauses; with 15 and 7 the level stays and even a bracket can't change
    // it.
    s <= 7 ? Keep(b, Bracket::None) : Decide(b, kIntonation);
}

// Nouns and adverbs that open a new thought. Answers whether the break is decided.
bool DecideBehindFrame(Boundary& b)
{
    const int a = b.sincePause, s = b.toHead, both = s + a;
    const EojeolNode& e = b.e;
    // The comma operator runs Decide and then yields true, so a rule can end in `condition &&
    // pause()`: false leaves the level alone and DecideNearBreak goes on.
    const auto pause = [&b] { return Decide(b, kIntonation), true; };
    const bool isFrame = e.rightPos == pos::NBN ||
                         (e.rightPos == pos::NCN && IsItemOf(e.text, ",가운데,나머지,결과,사이,뒤,순간,"_ks));
    if (e.rightPos == pos::NCN && IsItemOf(e.text, ",경우,반면,한편,"_ks))
        return !b.IsHeadNear() && pause();
    // NCN words that aren't frames end here, so the rules further down never see them.
    if (e.rightPos == pos::NCN && !isFrame)
        return e.text == "특징으로"_ks && b.prev && b.prev->rightPos == pos::JCS && !b.IsHeadNext() && pause();
    // A short frame isn't rejected for good: it falls through, and the caller's later rules may
    // still part it.
    if (isFrame && !b.IsHeadNear() &&
        ((a >= 6 && s >= 11 && both >= 20) || (s >= 16 && a >= 5) || (s >= 9 && a >= 11) || (s >= 5 && a >= 17)))
        return pause();
    // "..를 ..로"
    if (b.prev && b.prev->rightPos == pos::JCO && e.rightPos == pos::JCD && e.leftPos != pos::NQ &&
        b.LastTextIn(",으로,로,으로는,로는,"_ks) && !OccursIn("적으로"_ks, e.text) && ((s >= 10 && a >= 8) || e.text == "시작으로"_ks))
        return pause();
    // Returns either way, so a JCJ word that is too short skips the last rule but is still open to
    // the caller.
    if (e.rightPos == pos::JCJ)
        return ((a >= 11 && s >= 8 && both >= 21) || (s >= 7 && a >= 18) || (s >= 6 && a >= 21)) && pause();
    if (b.prev && e.rightPos == pos::MDJS && b.prev->breakLevel == kIntonation && OccursIn(LastOf(*b.prev).text, "은는"_ks) &&
        FirstOf(e).pos != pos::SL)
    {
        // Moves the pause from the topic to behind this word, so that the two are spoken together.
        // This rewrites a level that was decided one word earlier.
        b.prev->breakLevel = kAccentual;
        return pause();
    }
    return false;
}

// Words of time: "..한 뒤 사흘 동안".
bool IsTimeSpan(const Boundary& b)
{
    const EojeolNode& e = b.e;
    const int before = b.prev ? b.prev->rightPos : 0;
    // Every branch below answers with this value: they only settle whether the words name a time,
    // and a span close to its head is never reported.
    const bool isLong = !b.IsHeadNext() && b.toHead > 10;
    const ElistMorph& last = LastOf(e);
    if (b.prev && b.LastTextIn(",이후,"_ks) && IsOneOf(before, pos::ETM, pos::NCA))
        return isLong;
    if (e.rightPos == pos::NCD && before == pos::ETM)
        return isLong;
    if (last.text == "상"_ks && last.pos == pos::XSN)
        return isLong;
    if (e.rightPos == pos::NBU && before == pos::ETM && b.LastTextIn(",년,월,일,시,분,쯤,"_ks) && !OccursIn("몇"_ks, FirstOf(e).text))
        return isLong;
    return e.rightPos == pos::NBN && b.LastTextIn(",동안,무렵,대로,"_ks) && isLong;
}

// Behind quoted speech: "..라며", "..라고".
void DecideBehindQuote(Boundary& b)
{
    const int a = b.sincePause, s = b.toHead;
    const auto isPlainClause = [](const EojeolNode& e) {
        return e.rightPos == pos::ECS && OccursIn(LastOf(e).text, "지만,으나,고,다"_ks);
    };
    // "며" pauses at any length if the next two words don't soon end the sentence or a plain
    // clause. If only the second of them does, 9 syllables to the head are enough.
    if (b.LastTextIs("며"_ks) && b.next.rightPos != pos::EF && !isPlainClause(b.next) &&
        (!b.next2 || !IsOneOf(b.next2->rightPos, pos::EF, pos::ECS) ||
         (b.next2->rightPos == pos::ECS && !isPlainClause(*b.next2)) || s >= 9))
        return Decide(b, kIntonation);
    // The shorter one side, the longer the other must be: 8 to the head need 14 so far, and with
    // 13 the level stays.
    if ((s >= 11 && a >= 11) || (s >= 8 && a >= 14) || (s >= 16 && a >= 9) || (s >= 7 && a >= 19))
        return Decide(b, kIntonation);
    Keep(b);
}

}

void DecideFarBreak(Boundary& b)
{
    constexpr int kShortPhrase = 10;

    const EojeolNode& e = b.e;
    const ElistMorph& last = LastOf(e);
    const int a = b.sincePause;
    // The far case starts from a pause, and the rules below look for reasons to weaken it. That is
    // why Keep means a pause here, unlike in DecideNearBreak.
    b.Level() = kIntonation;
    if (last.pos == pos::SP || FirstOf(b.next).text == "“"_ks)
        return Keep(b);
    // A short first word with the same head gives its pause to the second word, so the sentence
    // doesn't open with two pauses in a row.
    if (EojeolNode& first = b.list.front(); b.i == 1 && first.breakLevel == kIntonation && first.head == e.head &&
                                            first.syllables <= 7 && LastOf(first).pos != pos::SP)
    {
        first.breakLevel = kAccentual;
        return Keep(b);
    }
    // Avoids a second pause within 6 syllables of the last. `Long` asks for 21 syllables to the
    // head, which the limit of 11 excludes, so no bracket brings the pause back.
    if (b.prev && b.prev->breakLevel == kIntonation && a <= 6 && b.toHead <= 11 && last.text != ",")
        return Decide(b, kAccentual, Bracket::Long);

    // Times and dates belong to the topic before them.
    const bool isDay = b.LastTextIn(TimeNoun()) || (e.rightPos == pos::NBU && b.LastTextIn(",년,월,일,"_ks));
    const bool isSpan = b.LastTextIn(",까지,부터,께,"_ks);
    const auto isTopic = [](const EojeolNode& word) {  // also one with a comma
        return word.rightPos == pos::JX && OccursIn(LastOf(word).text, "은,는"_ks);
    };
    const bool beginsWithTime = e.leftPos == pos::NBU || OccursIn(FirstOf(e).text, TimeNoun());
    // Only after a short phrase is the topic joined to the time; a longer one keeps its own pause.
    if (b.lastPhrase <= kShortPhrase)
    {
        if (b.prev && (isDay || (isSpan && beginsWithTime)) && isTopic(*b.prev))
            return JoinTopic(b, *b.prev);
        // Looks past "지난" or "오는" to the topic two words back. Prev2 being there implies prev,
        // which is read unchecked.
        if (b.prev2 && (isDay || (isSpan && e.leftPos == pos::NBU)) && isTopic(*b.prev2) && IsItemOf(b.prev->text, ",지난,오는,"_ks))
            return JoinTopic(b, *b.prev2);
    }
    // Comes after the topic rules, so a day with no topic to join gets just a weak break.
    if (isDay)
        return Decide(b, kAccentual);

    if (e.rightPos == pos::MDJS && b.prev && IsTopic(*b.prev))
    {
        // The pause moves from the topic to behind this word, whose level is still the one set at
        // the start.
        b.prev->breakLevel = kAccentual;
        return Keep(b);
    }
    const bool isFreeTime = e.rightPos == pos::NCD && (!b.prev || b.prev->breakLevel == kIntonation);
    if (last.text != "," && (e.rightPos == pos::MDJS || isFreeTime))
        return Decide(b, kAccentual);
    // A phrase of a single syllable can't stand alone.
    if (a < 2)
        return Decide(b, kAccentual, Bracket::Long);
    Keep(b);
}

void DecideNearBreak(Boundary& b)
{
    // The order of the rules matters: the first that fits decides, and the general length rules
    // come last. No level is set at the start, so Keep leaves what the caller had.
    if (EndsClause(b))
        return DecideBehindClause(b);

    const EojeolNode& e = b.e;
    const int a = b.sincePause, s = b.toHead, both = s + a;
    const bool isParticle = IsParticlePos(e.rightPos);
    const std::string_view JosaClass2 =
        ",이,가,도,부터,에,요,보다는,까지,에게,에게만,에게만은,에선,으로,으로도,으로는,으로서,으로부터,로서,로는,로,로도,로부터,"
        "마다,만,만으로,만으로도,만으로는,에서,에서도,엔,으로써,로써,는커녕,은커녕,"_ks;
    if (isParticle && a >= 3 && b.LastTextIn(",은,는,ㄴ,께는,에서는,에다,에도,에게는,에겐,부터는,부턴,까지는,이라도,이란,"_ks))
        return DecideBehindTopic(b);
    if (isParticle && !b.IsHeadNear() &&
        ((both >= 20 && ((s >= 13 && a >= 6) || (s >= 9 && a >= 9))) || (s >= 7 && a >= 18)) && b.LastTextIn(JosaClass2))
        return Decide(b, kIntonation);
    // If the word before already has a pause, no second one is added, and the rules below are
    // skipped as well.
    if (b.LastTextIn(",에는,"_ks) && both >= 20 && a >= 5 && s >= 6)
        return b.prev && b.prev->breakLevel == kIntonation ? Keep(b) : Decide(b, kIntonation);
    if (DecideBehindFrame(b))
        return;
    if (IsItemOf(e.text, "또,또,,물론,물론,,이어,그동안,당분간,이에대해,어디까지나,현재,그제서야,끝으로,특히,"_ks) &&
        !b.IsHeadNext() && b.prev && OccursIn(LastOf(*b.prev).text, "은는"_ks) && b.prev->breakLevel == kIntonation)
    {
        b.prev->breakLevel = kAccentual;
        return Decide(b, kIntonation);
    }

    // Counts words, not syllables. `lastPause` starts at -1, so before the first pause a head at
    // index 3 is far enough, as 3 - (-1) is 4.
    const bool isHeadFar = e.head && e.head->index - b.lastPause > 3;
    if (IsTimeSpan(b) && both >= 18 && isHeadFar)
        return Decide(b, kIntonation);
    // A nearer head needs a longer sum: 11 to the head pause with 8 so far, 10 need 11.
    if (IsOneOf(e.rightPos, pos::ETD, pos::JPB) && !b.IsHeadNext() && isHeadFar &&
        ((s >= 11 && both >= 19) || (s >= 7 && s <= 10 && both >= 21)))
        return Decide(b, kIntonation);
    // Quotes end here whatever the result, so the two rules below don't apply to them.
    if (e.rightPos == pos::JCQ)
        return DecideBehindQuote(b);

    const std::string_view end = LastOf(e).text;
    const bool says = OccursIn("함께"_ks, end) || OccursIn("달리"_ks, end) || OccursIn("같이"_ks, end) || OccursIn("더불어"_ks, end);
    const bool isTogether = (says && IsParticlePos(LastOf(e).pos)) ||
        (b.prev && IsOneOf(b.prev->rightPos, pos::JCJ, pos::JCT) && IsItemOf(e.text, ",별도로,마찬가지로,반대로,동시에,"_ks));
    if (isTogether && a >= 7 && s >= 7 && both >= 18)
        return Decide(b, kIntonation);
    // Last resort for particles that no list names: 13 so far and 15 to the head just reach the
    // sum of 28.
    if (isParticle && !b.IsHeadNext() && s >= 11 && a >= 13 && both >= 28)
        return Decide(b, kIntonation);
    Keep(b);
}

}
