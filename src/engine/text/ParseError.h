// Thrown for a text that cannot be read as what it should be: a number, a pattern, an XML or JSON document.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

class ParseError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // "line 3, column 14: unexpected comma"; `offset` is where in `text` the reader stopped.
    ParseError(std::string_view problem, std::string_view text, size_t offset);
};

}  // namespace engine
