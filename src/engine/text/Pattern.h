// A regular expression over UTF-8 texts, with lazy repeats and groups with names: "<color=#(.*?)>", "(?<ID>[0-9]{3})".
// Made once, it serves any number of threads.
//
//   static const Pattern emoji("{([0-9]+)}");
//   text = emoji.Replace(text, [](const PatternMatch& match) { return ImageOf(match[1]); });
#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/PatternMatch.h"

namespace engine {

class Pattern {
public:
    enum Options : uint8_t {
        Plain = 0,
        SingleLine = 1,  // "." stands for line breaks too
        IgnoreCase = 2,
    };

    // Throws ParseError for a wrong expression.
    explicit Pattern(std::string_view expression, int options = Plain);

    // Matches look into the text, which has to outlive them. A text that takes far too many steps to search throws
    // ParseError.
    std::optional<PatternMatch> Find(std::string_view text) const;
    // All matches from left to right, without overlaps.
    std::vector<PatternMatch> FindAll(std::string_view text) const;
    template <std::same_as<std::string> Passing>
    std::optional<PatternMatch> Find(Passing&& text) const = delete;
    template <std::same_as<std::string> Passing>
    std::vector<PatternMatch> FindAll(Passing&& text) const = delete;

    // The text with each match replaced by what `replace` returns for it.
    template <std::invocable<const PatternMatch&> Replacement>
    std::string Replace(std::string_view text, Replacement replace) const {
        std::string result;
        size_t copied = 0;
        for (const PatternMatch& match : FindAll(text)) {
            result += text.substr(copied, match.ByteBegin() - copied);
            result += replace(match);
            copied = match.ByteEnd();
        }
        return result += text.substr(copied);
    }

private:
    struct Code;
    std::shared_ptr<const Code> code_;
};

}  // namespace engine
