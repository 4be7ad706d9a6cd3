// Text in a message field of fixed width: UTF-8, filled up with zero bytes. Reads and writes like a string; a text that
// is too long is cut behind its last whole character that fits.
#pragma once

#include <array>
#include <cstring>
#include <string>
#include <string_view>

#include "engine/text/Encoding.h"
#include "engine/type/ValueType.h"

namespace QEND {

void FillWholeField(char* field, size_t width, std::string_view text);

template <size_t N>
class FixedText {
public:
    static constexpr size_t Width = N;

    FixedText() = default;
    template <std::convertible_to<std::string_view> T>
    FixedText(const T& text) {
        FillWholeField(bytes_.data(), N, text);
    }

    // Returns the bytes before the first zero byte, or all of them, unchanged.
    std::string_view View() const { return std::string_view(bytes_.data(), strnlen(bytes_.data(), N)); }
    // Returns the text as valid UTF-8, whatever bytes have come.
    std::string Str() const { return engine::DecodeUntilZero(engine::BytesOf(View())); }
    operator std::string() const { return Str(); }
    bool empty() const { return bytes_[0] == 0; }

    friend bool operator==(const FixedText& left, const FixedText& right) { return left.View() == right.View(); }
    template <std::convertible_to<std::string_view> T>
    friend bool operator==(const FixedText& left, const T& right) {
        return left.View() == std::string_view(right);
    }

private:
    std::array<char, N> bytes_{};
};

}  // namespace QEND

template <size_t N>
struct engine::Convert<QEND::FixedText<N>> {
    static QEND::FixedText<N> From(const Value& value) { return Convert<std::string>::From(value); }
    static Value To(const QEND::FixedText<N>& text) { return text.Str(); }
    static ValueType Type() { return PlainValueType<QEND::FixedText<N>>(ValueType::Kind::Text); }
};
