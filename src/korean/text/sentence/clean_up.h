// What happens to a sentence's tokens between cutting and analysis: brackets go if they
// aren't to be read, words that a line's end cut in two are joined, quotes get a direction.
#pragma once

#include "korean/text/types/engine_record.h"

#include <string>

namespace qlv::korean {

struct KTaggerInstance;

// (주)한국 becomes ㈜한국, which is read 주식회사.
void JoinCompanySigns(TokenList& sentence);

// Takes bracketed parts away, but not the area codes of phone numbers.
void DeleteGwalho(TTSThread& engine, TokenList& sentence);

// The same for Chinese characters behind a Korean word, which say it again: 한국(韓國)은
void DeleteHanjaGlosses(TTSThread& engine, TokenList& sentence);

// Joins a word with the one on the next line if both together are more likely one word.
void ProcLFbtnKorean(const TTSThread& engine, KTaggerInstance& tagger, TokenList& sentence);

// Answers the sentence's text; empty when nothing is left to read. Quotes pair up across
// sentences. Not for the rest of a sentence, whose quotes have their direction already.
std::string ConvertQuotation(TextData& data, TokenList& sentence);

// The text of the tokens as they stand.
std::string JoinTokens(const TokenList& sentence);

}
