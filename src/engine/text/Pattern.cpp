/*
 * Compiles expressions with PCRE2 and turns its results into PatternMatch objects. The constructor
 * builds one constant Code, which copies of a Pattern share. Find and FindAll both go through
 * Code::Find, which works in bytes and hands each match the shared list of group names; they then
 * add the UTF-16 index themselves. Each search makes its own match data, because PCRE2 writes its
 * results there, so searching threads share nothing that changes.
 */
#include "engine/text/Pattern.h"

// Has to stand before the include: it selects the PCRE2 functions for 8-bit units, the ones that
// take UTF-8.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <algorithm>
#include <stdexcept>

#include "engine/text/Encoding.h"
#include "engine/text/ParseError.h"

namespace engine {
namespace {

PCRE2_SPTR ToPatternText(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

std::string ErrorMessage(int error) {
    PCRE2_UCHAR text[256];
    pcre2_get_error_message(error, text, sizeof(text));
    return reinterpret_cast<const char*>(text);
}

struct PcreDeleter {
    void operator()(pcre2_code* code) const { pcre2_code_free(code); }
    void operator()(pcre2_match_data* data) const { pcre2_match_data_free(data); }
};

std::vector<std::string> GroupNames(const pcre2_code* code) {
    uint32_t groups = 0, count = 0, entrySize = 0;
    PCRE2_SPTR entry = nullptr;
    pcre2_pattern_info(code, PCRE2_INFO_CAPTURECOUNT, &groups);
    pcre2_pattern_info(code, PCRE2_INFO_NAMECOUNT, &count);
    pcre2_pattern_info(code, PCRE2_INFO_NAMEENTRYSIZE, &entrySize);
    pcre2_pattern_info(code, PCRE2_INFO_NAMETABLE, &entry);
    // Slot 0 is the whole match, and groups without a name keep an empty string, so a group's
    // number is its index here.
    std::vector<std::string> names(groups + 1);
    // An entry is the group's number in two bytes and its name.
    for (; count > 0; --count, entry += entrySize) {
        // The high byte comes first: bytes 1 and 4 give 1 << 8 | 4 = 260.
        names[entry[0] << 8 | entry[1]] = reinterpret_cast<const char*>(entry + 2);
    }
    return names;
}

}  // namespace

struct Pattern::Code {
    std::unique_ptr<pcre2_code, PcreDeleter> compiled;
    std::shared_ptr<const std::vector<std::string>> names;

    // Searches from `offset` on; the UTF-16 index of the match is left to the caller.
    std::optional<PatternMatch> Find(std::string_view text, size_t offset, pcre2_match_data* data) const;
};

std::optional<PatternMatch> Pattern::Code::Find(std::string_view text, size_t offset, pcre2_match_data* data) const {
    int count = pcre2_match(compiled.get(), ToPatternText(text), text.size(), offset, 0, data, nullptr);
    if (count == PCRE2_ERROR_NOMATCH) return {};
    if (count < 0) throw ParseError("pattern: " + ErrorMessage(count));
    const size_t* offsets = pcre2_get_ovector_pointer(data);
    PatternMatch match;
    match.begin_ = offsets[0];
    match.names_ = names;
    match.groups_.resize(names->size());
    // `count` is one more than the highest group that matched. For "(a)|(b)|(c)" on "b" it is 3:
    // group 1 is unset, group 3 is not reached, and both stay empty views.
    for (int i = 0; i < count; ++i) {
        if (offsets[2 * i] != PCRE2_UNSET)
            match.groups_[i] = text.substr(offsets[2 * i], offsets[2 * i + 1] - offsets[2 * i]);
    }
    return match;
}

Pattern::Pattern(std::string_view expression, int options) {
    // With the second flag, bytes that are not valid UTF-8 merely match nothing; without it they
    // would make the search fail.
    uint32_t flags = PCRE2_UTF | PCRE2_MATCH_INVALID_UTF;
    if (options & SingleLine) flags |= PCRE2_DOTALL;
    if (options & IgnoreCase) flags |= PCRE2_CASELESS;
    int error = 0;
    size_t offset = 0;
    std::unique_ptr<pcre2_code, PcreDeleter> compiled(
        pcre2_compile(ToPatternText(expression), expression.size(), flags, &error, &offset, nullptr));
    if (!compiled) throw ParseError("pattern: " + ErrorMessage(error), expression, offset);
    auto names = std::make_shared<const std::vector<std::string>>(GroupNames(compiled.get()));
    code_ = std::make_shared<Code>(std::move(compiled), std::move(names));
}

std::optional<PatternMatch> Pattern::Find(std::string_view text) const {
    std::unique_ptr<pcre2_match_data, PcreDeleter> data(
        pcre2_match_data_create_from_pattern(code_->compiled.get(), nullptr));
    auto match = code_->Find(text, 0, data.get());
    if (match) match->index_ = Utf16Length(text.substr(0, match->begin_));
    return match;
}

std::vector<PatternMatch> Pattern::FindAll(std::string_view text) const {
    std::unique_ptr<pcre2_match_data, PcreDeleter> data(
        pcre2_match_data_create_from_pattern(code_->compiled.get(), nullptr));
    std::vector<PatternMatch> matches;
    size_t index = 0, counted = 0;
    for (size_t offset = 0; offset <= text.size();) {
        // The whole text is passed with an offset, not cut there, so that anchors and look-behinds
        // still see what stands before.
        auto match = code_->Find(text, offset, data.get());
        if (!match) break;
        // Counts only the stretch since the last match, not from the start each time. For "[0-9]"
        // in "é1é2" the matches begin at bytes 2 and 5, and the index goes to 1, then to 1 + 2 =
        // 3.
        index += Utf16Length(text.substr(counted, match->ByteBegin() - counted));
        counted = match->ByteBegin();
        match->index_ = index;
        offset = match->ByteEnd();
        // The search goes on one character behind an empty match, or it would find that again.
        if (match->Text().empty()) {
            // At the end there is no character to step over; an offset beyond the size ends the
            // loop.
            if (offset == text.size())
                ++offset;
            else
                NextCharacter(text, offset);
        }
        matches.push_back(std::move(*match));
    }
    return matches;
}

size_t PatternMatch::LengthInUtf16() const { return Utf16Length(groups_[0]); }

std::string_view PatternMatch::operator[](std::string_view name) const {
    auto found = std::ranges::find(*names_, name);
    // Unnamed groups are stored as empty strings, so an empty name would otherwise find group 0.
    if (name.empty() || found == names_->end()) throw std::out_of_range("no group named " + std::string(name));
    return groups_[found - names_->begin()];
}

}  // namespace engine
