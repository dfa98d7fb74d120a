// What the steps ask about phones and morphemes.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/types/elist.h"

#include <string_view>

namespace qlv::korean {

constexpr bool IsOneOf(char phone, std::string_view all) { return all.find(phone) != all.npos; }

constexpr bool IsCommonNoun(int pos) { return pos >= pos::NCA && pos <= pos::NCS; }
constexpr bool IsSign(int pos) { return pos >= pos::SC && pos <= pos::SY; }
constexpr bool IsParticle(int pos) { return pos >= pos::JCC && pos <= pos::JX; }

// These take null for "there is none".
inline bool IsText(const ElistMorph* m, std::string_view text) { return m && m->text == text; }
inline bool IsOneOf(const ElistMorph* m, std::string_view list) { return m && IsListed(m->text, list); }
inline bool IsPos(const ElistMorph* m, int pos) { return m && m->pos == pos; }
inline bool IsClass(const ElistMorph* m, char readingClass) { return m && m->readingClass == readingClass; }
inline bool IsNumber(const ElistMorph* m) { return m && m->readingClass >= '0' && m->readingClass <= '3'; }

}
