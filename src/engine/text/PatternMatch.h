// A match of a Pattern: its place in the text and the contents of its groups. These are views into the searched text,
// which has to outlive the match.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class PatternMatch {
public:
    // The place of the match, in UTF-16 units.
    size_t Utf16Index() const { return index_; }
    size_t LengthInUtf16() const;
    // The begin and the end of the match, as byte offsets.
    size_t ByteBegin() const { return begin_; }
    size_t ByteEnd() const { return begin_ + groups_[0].size(); }

    // The whole match, also group 0.
    std::string_view Text() const { return groups_[0]; }
    // A group that took no part in the match is empty. An unknown number or name throws std::out_of_range.
    std::string_view operator[](size_t group) const { return groups_.at(group); }
    std::string_view operator[](std::string_view name) const;

private:
    friend class Pattern;

    size_t index_ = 0;
    size_t begin_ = 0;
    std::vector<std::string_view> groups_;
    std::shared_ptr<const std::vector<std::string>> names_;  // by group number
};

}  // namespace engine
