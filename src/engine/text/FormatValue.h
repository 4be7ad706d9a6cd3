// One argument of a formatted text: nothing, a truth value, a number or a text. It lives for the call only, and does
// not copy its text.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

class FormatValue {
public:
    using Data = std::variant<std::monostate, bool, int64_t, uint64_t, float, double, std::string_view>;

    FormatValue() = default;
    template <std::same_as<bool> T>
    FormatValue(T value) : data_(value) {}
    template <std::signed_integral T>
    FormatValue(T value) : data_(int64_t{value}) {}
    template <std::unsigned_integral T>
    requires(!std::same_as<T, bool>) FormatValue(T value) : data_(uint64_t{value}) {}
    FormatValue(char) = delete;  // A character is a text: pass "," instead of ','.
    FormatValue(float value) : data_(value) {}
    FormatValue(double value) : data_(value) {}
    FormatValue(std::string_view text) : data_(text) {}
    FormatValue(const std::string& text) : data_(std::string_view(text)) {}
    FormatValue(const char* text) : data_(std::string_view(text)) {}

    const Data& Get() const { return data_; }

private:
    Data data_;
};

}  // namespace engine
