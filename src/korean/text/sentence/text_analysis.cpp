/*
 * Takes one sentence through the text stages with each call and makes phone units of it. One
 * SentenceInWork is filled step by step: tokens, text, eojeols, morphemes and at last the Elist,
 * from which the units come. Control tags outlive words that can't be spoken: a sentence without
 * text becomes an Elist of tags only, and one without morphemes leaves its tags to the next.
 * Callers repeat the call until it answers Done.
 */
#include "korean/text/sentence/text_analysis.h"

#include "korean/synth/prosody/stored_prosody.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/normalise/special_patterns.h"
#include "korean/text/parser/parser.h"
#include "korean/text/pronunciation/inflection.h"
#include "korean/text/pronunciation/linguistic_code.h"
#include "korean/text/sentence/clean_up.h"
#include "korean/text/sentence/eojeol_list.h"
#include "korean/text/sentence/sentences.h"

namespace qlv::korean {

namespace {

class CSentenceAnalysis
{
public:
    CSentenceAnalysis(TTSThread& engine, const StageObserver& observer) : m_engine(engine), m_observer(observer) {}

    // Makes the sentence's Elist.
    TextResult Run()
    {
        const SentenceKind kind = GetSentence(m_engine, m_work.tokens);
        // The exchange empties the engine's list, so tags left at the end of the text are given
        // out once, and a later call can answer Done.
        if (kind == SentenceKind::None)
            return TakeTags(std::exchange(m_engine.controlTags, {}), -1, -1) ? TextResult::Sentence : TextResult::Done;

        std::shared_ptr<KTaggerInstance>& tagger = m_engine.textData->tagger;
        if (!tagger)
            tagger = CreateKTaggerInstance();
        m_work.tagger = tagger.get();
        Prepare(*tagger, kind == SentenceKind::Rest);
        if (m_work.text.empty())
            return TakeSilentSentence();
        // The eojeols are built from the tokens next, so what the matching leaves on the tokens
        // must be there by now.
        PatternMatchingWithCDB(m_engine, m_work.tokens);
        m_work.eojeols = ConvertInputType(m_engine, m_work.text, m_work.tokens);
        Show(Stage::Eojeols);

        // The tagger erases the second of two eojeols that it joins. MergeSynFeature first moves
        // its tags and end offset to the first, or they would be lost.
        GetKoreanTaggingResult(*tagger, m_work.text, m_work.eojeols, m_work.morphs, MergeSynFeature);
        if (m_work.morphs.empty())
        {
            KeepTags();
            return TextResult::Unreadable;
        }
        GetSentClassResult(m_engine, m_work.morphs);
        SetMorphInflection(m_work.eojeols, m_work.morphs);
        Show(Stage::Morphemes);

        m_work.elist = ConvertOutputType(GetKoreanParsingResult(m_work.morphs));
        ConvertOutputType3(m_work.elist, m_work.morphs);
        Show(Stage::Parsed);
        m_work.tagger = nullptr;
        return TextResult::Sentence;
    }

    Elist& elist() { return m_work.elist; }

private:
    void Show(Stage stage) const
    {
        if (m_observer)
            m_observer(stage, m_work);
    }

    // The rest of a sentence has been through most of this with its first part.
    void Prepare(KTaggerInstance& tagger, bool isRest)
    {
        if (!isRest)
        {
            ProcSpecialPattern(m_engine, m_work.tokens);
            JoinCompanySigns(m_work.tokens);
            if (!m_engine.readsBrackets)
                DeleteGwalho(m_engine, m_work.tokens);
            DeleteHanjaGlosses(m_engine, m_work.tokens);
        }
        ProcLFbtnKorean(m_engine, tagger, m_work.tokens);
        m_work.text = isRest ? JoinTokens(m_work.tokens) : ConvertQuotation(*m_engine.textData, m_work.tokens);
        Show(Stage::Tokens);
    }

    // An Elist for tags that have no word; false without tags.
    bool TakeTags(CtrlTagList tags, int startOffset, int endOffset)
    {
        if (tags.empty())
            return false;
        m_work.elist = MakeCtrlTagElist(std::move(tags), startOffset, endOffset);
        return true;
    }

    // Its tags still count.
    TextResult TakeSilentSentence()
    {
        // Guards the head and tail below, which are null in an empty list.
        if (m_work.tokens.empty())
            return TextResult::Unreadable;
        CtrlTagList tags;
        for (TokenNode* t = m_work.tokens.head(); t; t = t->next)
            MoveCtrlTagBehind(t->controlTags, tags);
        return TakeTags(std::move(tags), m_work.tokens.head()->startOffset, m_work.tokens.tail()->endOffset)
            ? TextResult::Sentence : TextResult::Unreadable;
    }

    // The next sentence gets the tags of one that can't be analysed.
    void KeepTags()
    {
        CtrlTagList tags;
        for (KomaInput& input : m_work.eojeols)
            MoveCtrlTagBehind(input.feature.controlTags, tags);
        // In front, because these tags stand earlier in the text than those already waiting, and
        // of two settings the later one has to win.
        MoveCtrlTag(tags, m_engine.controlTags);
    }

    TTSThread& m_engine;
    // Only a reference: the observer has to outlive the analysis.
    const StageObserver& m_observer;
    SentenceInWork m_work;
};

}

TextResult TextAnalysis(TTSThread& engine, UPList& units, const StageObserver& observer)
{
    // Cleared first, so that Done and Unreadable leave no units of the sentence before.
    units.clear();
    CSentenceAnalysis analysis(engine, observer);
    const TextResult result = analysis.Run();
    if (result != TextResult::Sentence)
        return result;
    // A stop drops the lines still waiting to be cut. When none wait, the sentence at hand is
    // finished all the same.
    if (engine.stop && !engine.textData->preSentence.empty())
    {
        engine.textData->preSentence.Clear();
        return TextResult::Done;
    }
    units = LinguisticCode(engine, analysis.elist());
    return TextResult::Sentence;
}

}
