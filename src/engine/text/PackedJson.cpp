#include "engine/text/PackedJson.h"

#include <cstring>

#include "engine/codec/CodecError.h"
#include "engine/text/JsonBuilder.h"

namespace engine {
namespace {

// Begins each packed file, but no JSON text. A value follows: a byte for its kind, its line, and what it holds. Whole
// numbers, lines and lengths take as many bytes as they need, seven bits in each, the lowest first; fractions are as in
// memory. Texts, arrays and objects begin with their length, members with their name.
constexpr std::string_view Mark = "tree 1\n";

class PackedWriter {
public:
    void Write(const Json& json) {
        bytes += static_cast<char>(json.GetKind());
        Write(json.Line());
        switch (json.GetKind()) {
            case Json::Kind::None:
                break;
            case Json::Kind::Bool:
                Write(uint64_t{json.Bool()});
                break;
            case Json::Kind::Int:  // the sign goes last, so that small numbers below zero are short too
                Write(static_cast<uint64_t>(json.Int()) << 1 ^ static_cast<uint64_t>(json.Int() >> 63));
                break;
            case Json::Kind::Number: {
                double number = json.Number();
                bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
                break;
            }
            case Json::Kind::Text:
                Write(json.Text());
                break;
            case Json::Kind::Array:
                Write(json.Items().size());
                for (const Json& item : json.Items()) Write(item);
                break;
            case Json::Kind::Object:
                Write(json.Members().size());
                for (const auto& [name, value] : json.Members()) {
                    Write(name);
                    Write(value);
                }
                break;
        }
    }

    std::string bytes{Mark};

private:
    void Write(uint64_t number) {
        for (; number > 127; number >>= 7) bytes += static_cast<char>(number | 128);
        bytes += static_cast<char>(number);
    }
    void Write(const std::string& text) {
        Write(text.size());
        bytes += text;
    }
};

class PackedReader {
public:
    explicit PackedReader(std::string_view bytes) : rest_(bytes) {}

    Json ReadAll() {
        Json json = Read(0);
        if (!rest_.empty()) Fail();
        return json;
    }

private:
    [[noreturn]] static void Fail() { throw CodecError("the file is damaged"); }

    std::string_view ReadBytes(uint64_t length) {
        if (length > rest_.size()) Fail();
        std::string_view taken = rest_.substr(0, length);
        rest_.remove_prefix(length);
        return taken;
    }

    uint64_t ReadNumber() {
        uint64_t number = 0;
        for (int shift = 0; shift < 64; shift += 7) {
            auto byte = static_cast<uint8_t>(ReadBytes(1)[0]);
            number |= uint64_t{byte & 127u} << shift;
            if (byte < 128) return number;
        }
        Fail();
    }

    std::string ReadText() { return std::string(ReadBytes(ReadNumber())); }

    // Reads how many values an array or object has.
    size_t ReadCount() {
        uint64_t count = ReadNumber();
        if (count > maxValuesLeft_) Fail();
        maxValuesLeft_ -= count;
        return count;
    }

    Json Read(size_t level) {
        if (level > JsonBuilder::DeepestLevel) Fail();
        auto kind = static_cast<Json::Kind>(ReadBytes(1)[0]);
        auto line = static_cast<uint32_t>(ReadNumber());
        Json value = ReadValue(kind, level);
        JsonBuilder::SetLine(value, line);
        return value;
    }

    Json ReadValue(Json::Kind kind, size_t level) {
        switch (kind) {
            case Json::Kind::None:
                return {};
            case Json::Kind::Bool:
                return ReadNumber() != 0;
            case Json::Kind::Int: {
                uint64_t number = ReadNumber();
                return static_cast<int64_t>(number >> 1 ^ (~(number & 1) + 1));
            }
            case Json::Kind::Number: {
                double number;
                std::memcpy(&number, ReadBytes(sizeof number).data(), sizeof number);
                return number;
            }
            case Json::Kind::Text:
                return ReadText();
            case Json::Kind::Array: {
                std::vector<Json> items(ReadCount());
                for (Json& item : items) item = Read(level + 1);
                return Json::Array(std::move(items));
            }
            case Json::Kind::Object: {
                std::vector<Json::Member> members(ReadCount());
                for (auto& [name, value] : members) {
                    name = ReadText();
                    value = Read(level + 1);
                }
                return Json::Object(std::move(members));
            }
        }
        Fail();
    }

    std::string_view rest_;
    // More values than this cannot follow, as each takes two bytes: a small file cannot ask for much memory.
    size_t maxValuesLeft_ = rest_.size() / 2;
};

}  // namespace

std::string PackJson(const Json& json) {
    PackedWriter writer;
    writer.Write(json);
    return std::move(writer.bytes);
}

bool IsPackedJson(std::string_view bytes) { return bytes.starts_with(Mark); }

Json UnpackJson(std::string_view bytes) {
    if (!IsPackedJson(bytes)) throw CodecError("this is no packed tree");
    return PackedReader(bytes.substr(Mark.size())).ReadAll();
}

}  // namespace engine
