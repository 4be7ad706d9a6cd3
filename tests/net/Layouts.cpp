/*
 * Derives record layouts from the text of the .msg files and applies them to records through the
 * engine's type information. The constructor builds the map of layouts; Fill walks a layout to
 * write generated values, and ExpectedBytes walks it again to serialise what the members hold.
 * Both handle the base before a record's own fields and recurse into nested records. The value
 * counter lives on between calls to Fill, so filling a record twice gives different patterns.
 */
#include "net/Layouts.h"

#include <algorithm>
#include <bit>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/type/Type.h"

using engine::Value;
using engine::ValueType;

Layouts::Layouts() {
    // The path is relative: the process has to start in the folder that holds src, or the iterator
    // throws.
    for (const auto& entry : std::filesystem::directory_iterator("src/net/msg")) {
        if (entry.path().extension() != ".msg") continue;
        std::ifstream file(entry.path());
        Layout* layout = nullptr;
        for (std::string line; std::getline(file, line);) {
            // Without a '#', find gives npos; min turns that into the line's size, and erase then
            // removes nothing.
            line.erase(std::min(line.find('#'), line.size()));
            std::istringstream text(line);
            std::vector<std::string> words;
            for (std::string word; text >> word;) words.push_back(word);
            if (words.empty()) continue;
            if (line[0] != ' ') {
                // In "record A : B" the name is word 1, in "client 1 C_A A" word 3, and a base
                // follows two words later. Enumerations, messages without a record and those that
                // share one leave layout null.
                size_t name = words[0] == "record" ? 1 : 3;
                layout = words.size() > name && words[name] != "shares" ? &layouts_[words[name]] : nullptr;
                if (layout && words.size() > name + 2) layout->base = words[name + 2];
                continue;
            }
            if (!layout) continue;  // the line is a value of an enumeration
            Layout::Field field{.type = words[0], .name = words[1]};
            if (size_t bracket = field.type.find('['); bracket != std::string::npos) {
                field.counter = field.type.substr(bracket + 1, field.type.size() - bracket - 2);
                field.type.erase(bracket);
                // "text[32]" ends as type text with fixedCount 32 and no counter; "int8[Count]"
                // keeps the counter Count and fixedCount 0, which marks the length as variable.
                if (std::isdigit(field.counter[0])) field.fixedCount = std::stoul(std::exchange(field.counter, ""));
            }
            field.local = words.back() == "local";
            layout->fields.push_back(field);
        }
    }
}

void Layouts::Fill(QEND::MsgData& record, int count) {
    Fill(record.GetType(), static_cast<engine::Record*>(&record), count);
}

void Layouts::Fill(const engine::TypeInfo& type, void* record, int count) {
    const Layout& layout = layouts_.at(std::string(type.ShortName()));
    if (!layout.base.empty()) Fill(*type.Base(), record, count);
    auto makeValue = [&](const ValueType& kind) -> Value {
        // The factor is odd, so different counters give different 64-bit patterns.
        uint64_t pattern = ++lastValue_ * 0x9E3779B97F4A7C15;
        switch (kind.kind) {
            case ValueType::Kind::Int:
                return static_cast<int64_t>(pattern);
            case ValueType::Kind::Float:
                // The shift leaves 20 bits, so the largest value is 1048575 / 4 = 262143.75. A
                // float32 holds that exactly, and no rounding disturbs the comparison of bytes.
                return static_cast<double>(pattern >> 44) / 4;
            default: {
                Value element = engine::TypeInfo::Call(*kind.type().Constructor(), nullptr, {});
                Fill(kind.type(), element.RecordPtr().Get(), count);
                return element;
            }
        }
    };
    for (const Layout::Field& field : layout.fields) {
        const engine::Member& member = *type.Find(field.name);
        void* address = member.Address(record);
        // A field that counts another one must get the list's real length instead of a pattern, or
        // the record would contradict itself.
        bool isCounter = std::ranges::any_of(layout.fields, [&](auto& other) { return other.counter == field.name; });
        if (field.local) continue;
        if (isCounter) {
            member.type->write(address, count);
        } else if (field.type == "text") {
            // For a width of 4 the length runs from 0 to 4, so both padded and completely filled
            // texts occur.
            size_t length = field.fixedCount ? ++lastValue_ % (field.fixedCount + 1) : count;
            member.type->write(address, std::string(length, static_cast<char>('a' + ++lastValue_ % 26)));
        } else if (member.type->kind == ValueType::Kind::List) {
            if (member.type->clear) member.type->clear(address);
            // The comparison is unsigned, so count must not be negative.
            for (size_t i = 0; i < (field.fixedCount ? field.fixedCount : count); ++i)
                member.type->put(address, static_cast<int64_t>(i), makeValue(member.type->element()));
        } else {
            member.type->write(address, makeValue(*member.type));
        }
    }
}

std::vector<uint8_t> Layouts::ExpectedBytes(const QEND::MsgData& record) const {
    std::vector<uint8_t> bytes;
    // Append takes a plain void* and only reads through it, hence the const_cast.
    Append(bytes, record.GetType(), static_cast<engine::Record*>(const_cast<QEND::MsgData*>(&record)));
    return bytes;
}

void Layouts::Append(std::vector<uint8_t>& bytes, const engine::TypeInfo& type, void* record) const {
    const Layout& layout = layouts_.at(std::string(type.ShortName()));
    if (!layout.base.empty()) Append(bytes, *type.Base(), record);
    auto append = [&](const std::string& wire, const Value& value) {
        if (value.GetKind() == Value::Kind::Record) {
            Append(bytes, *value.RecordPtr()->RuntimeType(), value.RecordPtr().Get());
            return;
        }
        // The width is in the type's name: "int16" gives 16 / 8 = 2 bytes. Records have returned
        // by now, as their names need not hold a number.
        size_t width = std::stoul(wire.substr(wire.find_first_of("0123456789"))) / 8;
        uint64_t bits = 0;
        if (wire == "float32")
            bits = std::bit_cast<uint32_t>(static_cast<float>(value.Number()));
        else if (wire == "float64")
            bits = std::bit_cast<uint64_t>(value.Number());
        else
            bits = static_cast<uint64_t>(value.Int());
        // Lowest byte first: -2 as int16 becomes FE FF, since the cast to unsigned keeps the two's
        // complement bits.
        for (size_t i = 0; i < width; ++i) bytes.push_back(static_cast<uint8_t>(bits >> 8 * i));
    };
    for (const Layout::Field& field : layout.fields) {
        const engine::Member& member = *type.Find(field.name);
        if (field.local) continue;
        if (field.type == "text") {
            std::string text = member.Read(record).Text();
            // Pads with zero bytes or cuts to the width. A counted text goes out bare, because its
            // length is a field of its own.
            if (field.fixedCount) text.resize(field.fixedCount);
            bytes.insert(bytes.end(), text.begin(), text.end());
        } else if (member.type->kind == ValueType::Kind::List) {
            void* list = member.Address(record);
            for (size_t i = 0; i < member.type->size(list); ++i)
                append(field.type, member.type->element().read(member.type->at(list, static_cast<int64_t>(i))));
        } else {
            append(field.type, member.Read(record));
        }
    }
}
