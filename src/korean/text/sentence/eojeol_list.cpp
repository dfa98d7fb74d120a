/*
 * Carries a sentence between the forms that tokens, parser and tagger use. ConvertInputType groups
 * tokens into eojeols with their place in the text, and ConvertOutputType turns the parser's
 * result into linked nodes, to which ConvertOutputType3 adds the tagger's inflections. Control
 * tags, modes and offsets travel along, moved from token to eojeol and copied to the node.
 * GetSentClassResult works from the tagged morphs alone and leaves its answer in the engine.
 */
#include "korean/text/sentence/eojeol_list.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <cstdlib>

namespace qlv::korean {

namespace {

constexpr std::size_t kMostEojeols = 49;
// In bytes. It limits the joining of tokens; a single longer token still gets an eojeol of its
// own.
constexpr std::size_t kLongestEojeol = 39;

// --- Tokens to eojeols ---

// A list without blanks: 사과,배,귤
bool SeparatesWords(const TokenNode& comma)
{
    const auto isWord = [](const TokenNode* t) { return t && t->charClass == kKorean && t->text.size() > 1; };
    return (comma.text == "," || comma.text == "，"_ks) && comma.blankSize == 0 && isWord(comma.prev) && isWord(comma.next);
}

// What a tag says of the border before it.
BreakCode BreakOf(const CtrlTagNode& tag)
{
    switch (tag.id)
    {
    case ctrl::NoBreak:
    case ctrl::AccentualBreak:
    case ctrl::IntonationBreak:
        // The value of these tags is itself the BreakCode.
        return static_cast<BreakCode>(tag.value);
    case ctrl::DigitMark:
        return BreakCode::DigitsNext;
    case ctrl::Speed: case ctrl::EndSpeed:
    case ctrl::Volume: case ctrl::EndVolume:
    case ctrl::Pitch: case ctrl::EndPitch:
    case ctrl::EndEmphasis:
    case ctrl::EndName: case ctrl::Digit: case ctrl::EndDigit:
        return BreakCode::NewSetting;
    default:
        return BreakCode::None;
    }
}

// The break that belongs at the end of the eojeol before this token. Among the tags the last one
// that asks for a break wins, and those from a Name tag on are ignored. A car number overrules the
// tags, and a change of pattern mark overrules both.
BreakCode BreakBefore(const TokenNode& token)
{
    BreakCode code = BreakCode::None;
    for (const CtrlTagNode& tag : token.controlTags)
    {
        if (tag.id == ctrl::Name)
            break;
        if (const BreakCode asked = BreakOf(tag); asked != BreakCode::None)
            code = asked;
    }
    if (token.mode == mode::CarNumber)
        code = BreakCode::Accentual;
    const TokenNode* const before = token.prev;
    // Leaving a positive mark counts, entering one from 0 does not: 1 to 2 and 1 to 0 give
    // NewSetting, 0 to 1 doesn't. A negative mark on the token never does.
    if (before && before->blankSize != 0 && before->patternMark > 0 && token.patternMark >= 0 &&
        token.patternMark != before->patternMark)
        code = BreakCode::NewSetting;
    return code;
}

bool HasTag(const CtrlTagList& tags, ctrl::Id id)
{
    return std::ranges::any_of(tags, [id](const CtrlTagNode& tag) { return tag.id == id; });
}

// Empties the token's tag list, so whatever reads the tags, such as BreakBefore, must run first.
KomaInput MakeInput(TokenNode& token, std::size_t start)
{
    KomaInput input;
    input.start = start;
    // A name is fixed as NQ over this token's bytes: 홍길동 gives 0 to 6. Tokens that join the eojeol
    // later are not covered.
    if (HasTag(token.controlTags, ctrl::Name))
        input.forced.push_back({0, token.text.size(), tag::NQ});
    if (HasTag(token.controlTags, ctrl::DigitMark))
        input.breakCode = BreakCode::DigitsHere;
    input.feature = {.startOffset = token.startOffset, .endOffset = token.endOffset,
                     .controlTags = std::move(token.controlTags), .mode = token.mode, .patternMark = token.patternMark};
    return input;
}

// --- Sentence classes ---

// What a list's item begins and ends with, and how long it is.
struct ListItem
{
    char first = 0, last = 0;
    std::size_t size = 0;
    int eojeolChanges = 0;
};

// Folds tags into coarse kinds so that list items can be compared: ETN and JX count as N, while EF
// is E. The tag must not be empty.
char Kind(std::string_view tag)
{
    return IsListed(tag, "F,XSN,ETN,XSM,ETM,XP,JX,UNK") ? 'N' : tag[0];
}

// Splits the first `end` morphs at SP. Two SP give three items, and an item may be empty.
std::vector<ListItem> ItemsOf(const TaggedList& tagged, std::size_t end)
{
    std::vector<ListItem> items(1);
    for (std::size_t i = 0; i < end; ++i)
    {
        ListItem& item = items.back();
        if (tagged[i].tag == "SP")
        {
            items.emplace_back();
            continue;
        }
        if (item.size == 0)
            item.first = Kind(tagged[i].tag);
        else
            item.eojeolChanges += tagged[i].eojeol != tagged[i - 1].eojeol;
        item.last = Kind(tagged[i].tag);
        item.size += tagged[i].text.size();
    }
    return items;
}

// Items of up to 8 bytes fit any list. A longer one must span fewer than three eojeol changes and
// either begin and end like the item before it or share an N at the end. The first item is only
// compared with.
bool IsList(const std::vector<ListItem>& items)
{
    constexpr std::size_t kShortItem = 8;
    constexpr int kManyEojeols = 3;
    for (std::size_t i = 1; i < items.size(); ++i)
    {
        const ListItem& item = items[i];
        const ListItem& before = items[i - 1];
        if (item.size <= kShortItem)
            continue;
        const bool isAlike = item.first == before.first && item.last == before.last;
        if (item.eojeolChanges >= kManyEojeols || (!isAlike && (item.last != 'N' || before.last != 'N')))
            return false;
    }
    return true;
}

}

// `text` must be the tokens' text in the same order, as JoinTokens makes it, since each start is
// found by walking both together. In 서울 안. the eojeols start at 0 and 5, and the full stop joins
// the second.
EojList ConvertInputType(TTSThread& engine, std::string& text, TokenList& tokens)
{
    EojList eojeols;
    std::size_t position = 0, size = 0;
    bool isBorder = true;
    for (TokenNode* token = tokens.head(); token; token = token->next)
    {
        if (token->text.empty())
        {
            // An empty token makes no eojeol, so its tags move on to the next token, or to the
            // engine at the end.
            MoveCtrlTag(token->controlTags, token->next ? token->next->controlTags : engine.controlTags);
            // While there is no eojeol yet, the border must stand, or the next token would be
            // added to one that doesn't exist.
            isBorder = token->blankSize != 0 || eojeols.empty();
            continue;
        }
        // Has to come before the blank is read below. The text gets no space, but 사과, and 배,
        // become separate eojeols.
        if (SeparatesWords(*token))
            token->blankSize = 1;
        const std::size_t start = std::min(text.find_first_not_of(' ', position), text.size());
        // A tagged token begins an eojeol even without a blank, because tags are kept per eojeol.
        if (isBorder || size + token->text.size() > kLongestEojeol || !token->controlTags.empty())
        {
            if (eojeols.size() == kMostEojeols)
            {
                // The rest waits in the engine with its tags. The text is cut behind the last
                // token taken, so that it still matches the eojeols.
                engine.pendingTokens = tokens.CutFrom(token);
                text.resize(position);
                break;
            }
            const BreakCode code = BreakBefore(*token);
            // A DigitsHere set by MakeInput survives unless the border to the next eojeol asks for
            // something else.
            if (!eojeols.empty() && (code != BreakCode::None || eojeols.back().breakCode == BreakCode::None))
                eojeols.back().breakCode = code;
            eojeols.push_back(MakeInput(*token, start));
            size = 0;
        }
        else
        {
            EojeolFeature& feature = eojeols.back().feature;
            feature.mode = mode::Join(feature.mode, token->mode);
            feature.endOffset = token->endOffset;
        }
        size += token->text.size();
        position = start + token->text.size();
        isBorder = token->blankSize != 0;
    }
    return eojeols;
}

// `absorbed` must follow `kept` in the sentence: the start stays, while the end offset and the
// break behind come from the absorbed one.
void MergeSynFeature(KomaInput& kept, KomaInput& absorbed)
{
    kept.feature.mode = mode::Join(kept.feature.mode, absorbed.feature.mode);
    kept.feature.endOffset = absorbed.feature.endOffset;
    MoveCtrlTagBehind(absorbed.feature.controlTags, kept.feature.controlTags);
    kept.breakCode = absorbed.breakCode;
}

Elist ConvertOutputType(const ParserResult& parsed)
{
    // All nodes exist before the loop, since links may point to later ones. An index outside the
    // list, such as -1, becomes null.
    Elist elist(parsed.size());
    const auto link = [&elist](int index) {
        return index >= 0 && index < static_cast<int>(elist.size()) ? &elist[static_cast<std::size_t>(index)] : nullptr;
    };
    // Kept across eojeols, to recognise a source that the parser has split over several of them.
    const KomaInput* last = nullptr;  // that an eojeol came from
    for (std::size_t i = 0; i < parsed.size(); ++i)
    {
        const ParsedEojeol& from = parsed[i];
        EojeolNode& node = elist[i];
        const auto posAt = [&from](int form) {
            return form >= 0 && form < static_cast<int>(from.forms.size()) ? from.forms[static_cast<std::size_t>(form)].pos : -1;
        };
        node.index = static_cast<int>(i);
        node.parserStatus = from.status;
        node.leftPos = posAt(from.leftIdx);
        node.rightPos = posAt(from.rightIdx);
        for (const ParsedForm& form : from.forms)
        {
            ElistMorph& morph = node.morphs.emplace_back();
            morph.text = form.form;
            morph.pos = form.pos;
            morph.eojeol = node.index;
        }

        // An eojeol that the parser has split gives its tags to the first part only.
        for (const KomaInput* source : from.sources)
        {
            const bool isFirst = source == from.sources.front();
            if (isFirst)
            {
                node.mode = source->feature.mode;
                node.patternMark = source->feature.patternMark;
                node.startOffset = source->feature.startOffset;
            }
            // Each part of a split eojeol gets the whole source text. With two merged sources the
            // texts are strung together, the start comes from the first, and end and break from
            // the last.
            if (isFirst || source != last)
                node.text += source->text;
            if (source != last)
                node.controlTags.insert(node.controlTags.end(), source->feature.controlTags.begin(),
                                        source->feature.controlTags.end());
            node.endOffset = source->feature.endOffset;
            node.breakCode = source->breakCode;
            last = source;
        }
        node.head = link(from.head);
        node.firstChild = link(from.firstChild);
        node.prevSibling = link(from.prevSib);
        node.nextSibling = link(from.nextSib);
    }
    // Needs all morphs in place, so it comes after the loop.
    LinkMorphs(elist);
    return elist;
}

// Walks both morph lists in step and copies inflections. One node morph may cover several tagged
// ones, and the first kind other than 0 wins. At the first mismatch it stops, leaving the later
// morphs as they were.
void ConvertOutputType3(Elist& elist, const TaggedList& tagged)
{
    std::size_t next = 0;
    for (EojeolNode& node : elist)
        for (ElistMorph& morph : node.morphs)
        {
            if (next == tagged.size())
                return;
            // The tagger's single 온 stands against two morphs here, 오 and ㄴ. The first is passed
            // over and the second uses up the 온; neither gets an inflection.
            if (tagged[next].text == "온"_ks && morph.text == "오"_ks && morph.nextInSentence && morph.nextInSentence->text == "ㄴ"_ks)
                continue;
            if (tagged[next].text == "온"_ks && morph.text == "ㄴ"_ks && morph.prevInSentence && morph.prevInSentence->text == "오"_ks)
            {
                ++next;
                continue;
            }
            std::string_view rest = morph.text;
            while (!rest.empty() && next < tagged.size() && rest.starts_with(tagged[next].text))
            {
                if (morph.inflectionKind == 0)
                {
                    morph.inflectionKind = tagged[next].inflectionKind;
                    morph.inflectionRule = tagged[next].inflectionRule;
                }
                rest.remove_prefix(tagged[next].text.size());
                ++next;
            }
            if (!rest.empty())
                return;
        }
}

// One node without text or morphs, which carries tags that have no word to go with.
Elist MakeCtrlTagElist(CtrlTagList tags, int startOffset, int endOffset)
{
    Elist elist(1);
    elist[0].controlTags = std::move(tags);
    elist[0].startOffset = startOffset;
    elist[0].endOffset = endOffset;
    return elist;
}

void GetSentClassResult(TTSThread& engine, const TaggedList& tagged)
{
    constexpr std::string_view kSettled = "FLXYZ";
    if (tagged.empty() || kSettled.find(engine.sentenceClass) != kSettled.npos)
        return;
    const std::uint32_t lastEojeol = tagged.back().eojeol;
    const auto isTag = [&tagged](std::size_t i, std::string_view tag) { return i < tagged.size() && tagged[i].tag == tag; };

    // Starts at 1, so that there is a morph before the mark even in the shortest sentence. An SR
    // right before an SF ends the sentence as well.
    std::size_t end = 1;  // the mark behind the sentence
    while (end < tagged.size() && !(isTag(end, "SF") && tagged[end].eojeol == lastEojeol) &&
           !(isTag(end, "SR") && isTag(end + 1, "SF")))
        ++end;
    const std::string_view last = tagged[end - 1].tag;
    // The class set before stays for these endings.
    if (IsListed(last, "EF,ECS,EP"))
        return;
    const std::size_t mark = isTag(end, "SR") ? end + 1 : end;
    if (isTag(mark, "SF") && tagged[mark].text == "?")
        engine.sentenceClass = 'G';
    else if (lastEojeol == 0)
    {
        constexpr std::size_t kFew = 3;
        // One eojeol of up to three morphs is N, whatever its tags. With four, the last tag
        // decides: a noun gives N, anything else T.
        engine.sentenceClass = end - 1 < kFew || last.starts_with('N') ? 'N' : 'T';
    }
    else
    {
        constexpr std::size_t kListItems = 3;
        const std::vector<ListItem> items = ItemsOf(tagged, end);
        // A list needs at least three items, hence two SP before the end.
        engine.sentenceClass = items.size() >= kListItems && IsList(items) ? 'L' : 'T';
    }
}

}
