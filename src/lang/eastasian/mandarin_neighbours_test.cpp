#include "lang/eastasian/mandarin_neighbours.h"

#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

#include <vector>

using namespace qlv::eastasian;

TEST(MandarinNeighbours, DecideTones)
{
    // Words as text/part of speech, a comma for a pause; all 一 sound "i4" and all 为 "ui0" before.
    struct Case { const char* words; const char* tones; };
    constexpr Case kCases[] = {
        {"十/m 一个/m", "1"}, {"二零/m 一一年/t", "11"}, {"周三/t 一起/d", "4"}, {"一点/m 五/m", "1"}, {"一点/m 水/n", "4"}, {"三千/m 一百/m", "4"},
        {"三/m , 一个/m", "4"}, {"第/m 一步/n", "1"}, {"三月/t 一日/m", "1"}, {"三/m 一日/m", "1"}, {"每/r 一日/m", "4"}, {"每周/r 一/m 开会/v", "1"}, {"每周/r 一/m 封信/n", "4"}, {"每周/r 一/m 到/p 两次/m", "4"}, {"每周/r 一上午/m", "1"}, {"一/m 为/v 英国/ns", "12"}, {"三/m 比/p 一/m 战胜/v", "1"},
        {"面积/n 为/p 五/m 米/q", "2"}, {"他/r 为/p 我们/r 写/v 书/n", "4"}, {"校名/n 为/p 民生/n 中学/n", "2"}, {"为/p 提高/v 质量/n", "4"},
        {"以/p 他/r 为/p 人民/n 服务/v 的/u", "2"}, {"为/p 人民/n 服务/v", "4"}, {"它/r 为/p 最/d 受/v 欢迎/v 的/u 书/n", "2"}, {"它/r 为/p 全国/n 制作/v 成本/n 最高/a 的/u 电影/n", "2"}, {"此/r 为/p", "2"},
        {"他/r 为/p 钱/n 而/c 工作/v", "4"}, {"他/r 为/p 生活/n 所/u 迫/v", "2"}, {"为/p 家人/n 做饭/v", "4"}, {"该片/n 为/p 导演/v 的/u 作品/n", "2"}, {"他/r 曾/d 为/p 多/m 家/q 报纸/n 撰稿/v", "4"},
        {"草/n , 为/p 直立/v 植物/n", "2"}, {"草/n , 为/p 提高/v 产量/n 提供/v 保障/n", "4"}, {"草/n , 为/p 提高/v 产量/n , 它/r", "4"},
        {"专/d 为/p 儿童/n 的/u 玩具/n", "4"}, {"批发商/n 为/p 主体/n 的/u 协会/n", "2"}, {"湖/n , 为/p 该国/r 第三/m 大/a 湖/n", "2"}, {"他/r 为/p 该国/r 效力/v", "4"}, {"它/r 为/p 韩国/ns 演唱/v 团体/n", "2"},
        {"任命/v 他/r 为/p 领导/v", "2"}, {"下卷/n 为/p 实践/v", "2"}, {"两者/n 为/p 合作/v 关系/n", "2"}, {"家长/n 为/p 孩子/n 补课/v", "4"}, {"舰长/n 为/p 五/m 米/q", "2"}, {"图/n 为/p 五/m 枚/q 金币/n 而/c 设计/v", "4"},
    };
    for (const Case& c : kCases)
    {
        std::vector<std::string> sounds;
        std::vector<SpokenWord> words;
        for (std::string_view rest = c.words; !rest.empty();)
        {
            const std::string_view word = rest.substr(0, rest.find(' '));
            rest.remove_prefix(std::min(word.size() + 1, rest.size()));
            if (word == ",")
            {
                words.back().is_before_pause = true;
                continue;
            }
            words.push_back({.text = std::string(word.substr(0, word.find('/'))), .tag = word.substr(word.find('/') + 1)});
            std::string& text = sounds.emplace_back();
            for (std::size_t at = 0; at < words.back().text.size(); at += 3)
                text += words.back().text.substr(at, 3) == "一" ? "i4 " : words.back().text.substr(at, 3) == "为" ? "ui0 " : "a7 ";
        }
        for (std::size_t i = 0; i < words.size(); ++i)
            words[i].sounds = &sounds[i];
        ListenToNeighbours(words, ChineseTables());
        std::string tones;
        for (const std::string& text : sounds)
            for (const char tone : text)
                if (tone >= '0' && tone < '7')
                    tones += tone;
        EXPECT_EQ(tones, c.tones) << c.words;
    }
}
