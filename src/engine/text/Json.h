// One JSON value with everything below it: content files, web replies, messages to the host application, small stores.
//
//   Json reply = Json::Parse(body);
//   if (reply.Int("Status", -1) == 0) Apply(reply.At("data").Text());
//
//   Json::Object({{"roleId", id}, {"level", 12}}).Write()   // {"roleId":"17","level":12}
//
// A value of another kind than asked for, or a missing member, throws TypeMismatch; the message names the line when the
// value was parsed.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

class Json {
public:
    enum class Kind : uint8_t { None, Bool, Int, Number, Text, Array, Object };
    struct Member;

    Json() = default;
    template <std::same_as<bool> T>
    Json(T value) : data_(value) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) Json(T value) : data_(static_cast<int64_t>(value)) {}
    Json(double value) : data_(value) {}
    Json(std::string text) : data_(std::move(text)) {}
    Json(std::string_view text) : data_(std::string(text)) {}
    Json(const char* text) : data_(std::string(text)) {}
    static Json Array(std::vector<Json> items = {});
    static Json Object(std::vector<Member> members = {});

    // Both throw ParseError with line and column. ParseContentFile also takes // and /* */ comments, and packed files
    // (PackedJson.h).
    static Json Parse(std::string_view text);
    static Json ParseContentFile(std::string_view text);

    // Returns the value as text, without white space and with the members in their order. Fractions keep a point or an
    // exponent, so that they read back as such.
    std::string Write() const;

    Kind GetKind() const { return static_cast<Kind>(data_.index()); }
    bool Is(Kind kind) const { return GetKind() == kind; }
    // The line of the parsed text where the value begins, from 1; 0 for one made by code.
    uint32_t Line() const { return line_; }

    // Throws for a value of another kind: "a text where a number should be", and then the hint.
    [[noreturn]] void ThrowWrongKind(std::string_view expected, std::string_view hint = "") const;

    // Return the value, and throw when it is of another kind. Number takes whole numbers, too.
    bool Bool() const;
    int64_t Int() const;
    double Number() const;
    const std::string& Text() const;
    const std::vector<Json>& Items() const;
    const std::vector<Member>& Members() const;

    // Returns a member of an object; null when it is missing or this is no object. If several members have the same
    // name, the last one counts.
    const Json* Find(std::string_view name) const;
    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    // Returns a member of an object, and throws when there is none.
    const Json& At(std::string_view name) const;

    // Return a member's value, or `valueIfMissing` when there is none. A member of another kind throws.
    bool Bool(std::string_view name, bool valueIfMissing) const;
    int64_t Int(std::string_view name, int64_t valueIfMissing) const;
    double Number(std::string_view name, double valueIfMissing) const;
    std::string Text(std::string_view name, std::string_view valueIfMissing) const;

    // Replaces the member or appends it. A value that is none yet becomes an object; any other kind throws.
    void Set(std::string_view name, Json value);
    // Appends an item to an array. A value that is none yet becomes an array; any other kind throws.
    void Add(Json item);

    bool operator==(const Json& other) const;

private:
    friend class JsonBuilder;

    template <class T>
    const T& As(const char* expected) const;
    template <class T>
    T& GetOrCreate(const char* expected);

    std::variant<std::monostate, bool, int64_t, double, std::string, std::vector<Json>, std::vector<Member>> data_;
    uint32_t line_ = 0;
};

struct Json::Member {
    std::string name;
    Json value;
    bool operator==(const Member&) const = default;
};

}  // namespace engine
