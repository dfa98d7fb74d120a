// The tagger gives morphemes as the dictionary spells them: 도와 is 돕 and 아. This finds out
// how they melted into the written word, since they are pronounced as written.
//
//   kind                                                    rules
//    1  a stem and 아/어 behind it, the stem changing        1-13   돕+아 도와
//    2  the same, vowels contracting                        1-6    보+아 봐
//    3  아/어 vanishing or changing                          1-8    가+아 가
//    4  an ending that begins with a lone consonant         1-6    돕+ㄴ 도운
//    5  하 and ㄱ, ㄷ or ㅈ                                   1-3    간편하+게 간편케
//    6  a stem before the honorific 시                      1-3    돕+시 도우시
//    7  a stem's final before a consonant or 으              1-6    걷+으면 걸으면
//    8  a stem's ㅣ and 야, 에, 오                            1-3
//    9  the honorific 시 and 어                              1-4    시+어 셔
//   11  the copula and 어, 에, 오                             1-3    이+어서 여서
//   12  the copula vanishing                                0
//   13  a pronoun and its particle                          1-10   나+에게 내게, 나+가 내가
//   14  것 and its particle                                 1-3    것+로 걸로
//   15  것 or 터 and the copula                              1-4    것+이 게
//   16  a noun or pronoun without its last letter           0      무엇 무어
//   17  listed contractions                                 1-5    그것 거
//
// Kind 0 stands for a morpheme that is written as it is.
#pragma once

#include "korean/text/types/eojeols.h"

namespace qlv::korean {

// Marks the morphemes of a sentence. From one that fits nowhere on, none of its eojeol gets
// a mark.
void SetMorphInflection(const EojList& eojeols, TaggedList& morphs);

}
