// The layouts of all records as src/net/msg/*.msg states them, read without the message compiler. They fill any record
// with a pattern and say which bytes it must pack into.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "net/MsgData.h"

struct Layout {
    struct Field {
        std::string type, name, counter = {};
        size_t fixedCount = 0;
        bool local = false;
    };
    std::string base;
    std::vector<Field> fields;
};

class Layouts {
public:
    Layouts();

    const std::map<std::string, Layout>& All() const { return layouts_; }

    // Gives every field a value of its own, and every counted list `count` elements.
    void Fill(QEND::MsgData& record, int count);
    std::vector<uint8_t> ExpectedBytes(const QEND::MsgData& record) const;

private:
    void Fill(const engine::TypeInfo& type, void* record, int count);
    void Append(std::vector<uint8_t>& bytes, const engine::TypeInfo& type, void* record) const;

    std::map<std::string, Layout> layouts_;
    uint64_t lastValue_ = 0;
};
