#include "engine/text/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <limits>

#include "engine/base/Errors.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/JsonBuilder.h"
#include "engine/text/PackedJson.h"
#include "engine/text/ParseError.h"

namespace engine {
namespace {

const char* NameOf(Json::Kind kind) {
    constexpr const char* names[] = {"nothing", "true or false", "a whole number", "a fraction",
                                     "a text",  "an array",      "an object"};
    return names[static_cast<size_t>(kind)];
}

std::string LinePrefix(const Json& value) {
    return value.Line() > 0 ? Format("line {0}: ", value.Line()) : std::string();
}

void WriteValue(const Json& value, rapidjson::Writer<rapidjson::StringBuffer>& writer) {
    auto writeText = [&](const std::string& text) {
        // Bad bytes would make a document that no reader takes.
        std::string clean = ToValidUtf8(BytesOf(text));
        writer.String(clean.data(), static_cast<rapidjson::SizeType>(clean.size()));
    };
    switch (value.GetKind()) {
        case Json::Kind::None:
            writer.Null();
            break;
        case Json::Kind::Bool:
            writer.Bool(value.Bool());
            break;
        case Json::Kind::Int:
            writer.Int64(value.Int());
            break;
        case Json::Kind::Number:
            if (!writer.Double(value.Number())) throw TypeMismatch("JSON has no infinite numbers");
            break;
        case Json::Kind::Text:
            writeText(value.Text());
            break;
        case Json::Kind::Array:
            writer.StartArray();
            for (const Json& item : value.Items()) WriteValue(item, writer);
            writer.EndArray();
            break;
        case Json::Kind::Object:
            writer.StartObject();
            for (const auto& [name, member] : value.Members()) {
                writeText(name);
                WriteValue(member, writer);
            }
            writer.EndObject();
            break;
    }
}

// Receives the parser's events and puts the values together.
class JsonParser : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, JsonParser> {
public:
    explicit JsonParser(std::string_view text) : text_(text), stream_(text.data(), text.size()) {}

    template <unsigned Flags>
    Json Read() {
        rapidjson::Reader reader;
        auto result = reader.Parse<Flags | rapidjson::kParseFullPrecisionFlag | rapidjson::kParseValidateEncodingFlag>(
            stream_, *this);
        if (result.Code() == rapidjson::kParseErrorTermination) {
            throw ParseError("nested too deeply", text_, result.Offset());
        }
        if (result.IsError()) throw ParseError(rapidjson::GetParseError_En(result.Code()), text_, result.Offset());
        // The parser takes a zero character for the end.
        if (stream_.Tell() < text_.size()) throw ParseError("zero character", text_, stream_.Tell());
        return std::move(root_);
    }

    bool Null() { return AddScalar({}); }
    bool Bool(bool value) { return AddScalar(value); }
    bool Int(int value) { return AddScalar(value); }
    bool Uint(unsigned value) { return AddScalar(value); }
    bool Int64(int64_t value) { return AddScalar(value); }
    bool Uint64(uint64_t value) {
        return value <= static_cast<uint64_t>(std::numeric_limits<int64_t>::max())
                   ? AddScalar(value)
                   : AddScalar(static_cast<double>(value));
    }
    bool Double(double value) { return AddScalar(value); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return AddScalar(std::string(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        name_.assign(text, length);
        return true;
    }
    bool StartArray() { return OpenContainer(Json::Array()); }
    bool EndArray(rapidjson::SizeType) { return CloseContainer(); }
    bool StartObject() { return OpenContainer(Json::Object()); }
    bool EndObject(rapidjson::SizeType) { return CloseContainer(); }

private:
    bool AddScalar(Json value) {
        AddValue(std::move(value));
        return true;
    }

    bool OpenContainer(Json container) {
        if (openContainers_.size() == JsonBuilder::DeepestLevel) return false;
        openContainers_.push_back(&AddValue(std::move(container)));
        return true;
    }

    // A container grows only while it is the innermost one, so the places of those around it stay valid.
    bool CloseContainer() {
        openContainers_.pop_back();
        return true;
    }

    Json& AddValue(Json value) {
        line_ += static_cast<uint32_t>(std::count(text_.begin() + countedUpTo_, text_.begin() + stream_.Tell(), '\n'));
        countedUpTo_ = stream_.Tell();
        JsonBuilder::SetLine(value, line_);
        if (openContainers_.empty()) return root_ = std::move(value);
        return JsonBuilder::Append(*openContainers_.back(), std::move(name_), std::move(value));
    }

    std::string_view text_;
    rapidjson::MemoryStream stream_;
    size_t countedUpTo_ = 0;
    uint32_t line_ = 1;
    Json root_;
    std::vector<Json*> openContainers_;
    std::string name_;
};

}  // namespace

Json Json::Array(std::vector<Json> items) {
    Json json;
    json.data_ = std::move(items);
    return json;
}

Json Json::Object(std::vector<Member> members) {
    Json json;
    json.data_ = std::move(members);
    return json;
}

Json Json::Parse(std::string_view text) {
    return JsonParser(WithoutByteOrderMark(text)).Read<rapidjson::kParseNoFlags>();
}

Json Json::ParseContentFile(std::string_view text) {
    if (IsPackedJson(text)) return UnpackJson(text);
    return JsonParser(WithoutByteOrderMark(text)).Read<rapidjson::kParseCommentsFlag>();
}

std::string Json::Write() const {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer writer(buffer);
    WriteValue(*this, writer);
    return {buffer.GetString(), buffer.GetSize()};
}

void Json::ThrowWrongKind(std::string_view expected, std::string_view hint) const {
    throw TypeMismatch(Format("{0}{1} where {2} should be{3}", LinePrefix(*this), NameOf(GetKind()), expected, hint));
}

template <class T>
const T& Json::As(const char* expected) const {
    if (auto* value = std::get_if<T>(&data_)) return *value;
    ThrowWrongKind(expected);
}

template <class T>
T& Json::GetOrCreate(const char* expected) {
    if (Is(Kind::None)) data_ = T();
    return const_cast<T&>(As<T>(expected));
}

bool Json::Bool() const { return As<bool>("true or false"); }
int64_t Json::Int() const { return As<int64_t>("a whole number"); }
double Json::Number() const { return Is(Kind::Int) ? static_cast<double>(Int()) : As<double>("a number"); }
const std::string& Json::Text() const { return As<std::string>("a text"); }
const std::vector<Json>& Json::Items() const { return As<std::vector<Json>>("an array"); }
const std::vector<Json::Member>& Json::Members() const { return As<std::vector<Member>>("an object"); }

const Json* Json::Find(std::string_view name) const {
    auto* members = std::get_if<std::vector<Member>>(&data_);
    if (!members) return nullptr;
    auto found = std::find_if(members->rbegin(), members->rend(), [&](auto& member) { return member.name == name; });
    return found == members->rend() ? nullptr : &found->value;
}

const Json& Json::At(std::string_view name) const {
    if (const Json* member = Find(name)) return *member;
    throw TypeMismatch(Format("{0}\"{1}\" is missing", LinePrefix(*this), name));
}

bool Json::Bool(std::string_view name, bool valueIfMissing) const {
    const Json* member = Find(name);
    return member ? member->Bool() : valueIfMissing;
}

int64_t Json::Int(std::string_view name, int64_t valueIfMissing) const {
    const Json* member = Find(name);
    return member ? member->Int() : valueIfMissing;
}

double Json::Number(std::string_view name, double valueIfMissing) const {
    const Json* member = Find(name);
    return member ? member->Number() : valueIfMissing;
}

std::string Json::Text(std::string_view name, std::string_view valueIfMissing) const {
    const Json* member = Find(name);
    return member ? member->Text() : std::string(valueIfMissing);
}

void Json::Set(std::string_view name, Json value) {
    auto& members = GetOrCreate<std::vector<Member>>("an object");
    if (const Json* member = Find(name)) {
        const_cast<Json&>(*member) = std::move(value);
    } else {
        members.push_back({std::string(name), std::move(value)});
    }
}

void Json::Add(Json item) { GetOrCreate<std::vector<Json>>("an array").push_back(std::move(item)); }

bool Json::operator==(const Json& other) const { return data_ == other.data_; }

}  // namespace engine
