// Remembers the latest answers to a question about texts that takes long, and whose answers never change. It never
// grows beyond its places: a new answer takes that of another one. Several threads may ask at once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::util {

template<class Answer, std::size_t kPlaces = 4096>
class CMemo
{
public:
    static constexpr std::size_t kLongest = 256;  // longer texts are rare, and aren't kept

    // Questions of several kinds may share a memo. `find` answers what isn't known; it may ask here, too.
    template<class Find>
    Answer Ask(std::string_view text, std::uint32_t kind, Find find) const
    {
        if (text.size() > kLongest)
            return find();
        const std::size_t place = (std::hash<std::string_view>()(text) + kind) % kPlaces;
        {
            const std::lock_guard lock(m_state->mutex);
            if (!m_state->known.empty())
                if (const Known* const known = m_state->known[place].get(); known && known->kind == kind && known->text == text)
                    return known->answer;
        }
        auto known = std::make_unique<const Known>(std::string(text), kind, find());
        Answer answer = known->answer;
        const std::lock_guard lock(m_state->mutex);
        m_state->known.resize(kPlaces);
        m_state->known[place] = std::move(known);
        return answer;
    }

private:
    struct Known
    {
        Known(std::string t, std::uint32_t k, Answer a) : text(std::move(t)), kind(k), answer(std::move(a)) {}
        std::string text;
        std::uint32_t kind;
        Answer answer;
    };
    struct State
    {
        std::mutex mutex;
        std::vector<std::unique_ptr<const Known>> known;  // empty until something is
    };

    std::unique_ptr<State> m_state = std::make_unique<State>();
};

}
