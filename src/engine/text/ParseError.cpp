/*
 * Turns the byte offset where a reader stopped into the line and column of the error message.
 */
#include "engine/text/ParseError.h"

#include <algorithm>

#include "engine/text/Encoding.h"
#include "engine/text/Format.h"

namespace engine {
namespace {

std::string Describe(std::string_view problem, std::string_view text, size_t offset) {
    std::string_view before = text.substr(0, offset);
    // Without a line break before the offset, rfind gives npos, and npos + 1 wraps to 0: the line
    // is all of `before`.
    std::string_view line = before.substr(before.rfind('\n') + 1);
    return Format("line {0}, column {1}: {2}", std::ranges::count(before, '\n') + 1, Utf16Length(line) + 1, problem);
}

}  // namespace

ParseError::ParseError(std::string_view problem, std::string_view text, size_t offset)
    : std::runtime_error(Describe(problem, text, offset)) {}

}  // namespace engine
