#include "net/FixedText.h"

#include <algorithm>

namespace QEND {

void FillWholeField(char* field, size_t width, std::string_view text) {
    size_t length = std::min(text.size(), width);
    // Bytes of the form 10xxxxxx belong to a character that began before them.
    while (length < text.size() && length > 0 && (text[length] & 0xC0) == 0x80) --length;
    std::fill(std::copy_n(text.begin(), length, field), field + width, '\0');
}

}  // namespace QEND
