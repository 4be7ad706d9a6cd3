// The text field of a record that a script has read last. Texts themselves can't be changed, so a function that fills a
// field, as in `Fill(text, record.Name)`, finds here which one its caller has named.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace engine {

class NamedText {
public:
    static NamedText& OfGame();

    void Note(const Value& owner, const TypeInfo& declaredIn, const Member& member);
    // Whether that field holds `text`.
    bool Holds(const std::string& text) const;
    // False, with the field unchanged, when the text does not fit. It is named only once.
    bool Fill(const std::string& text);

private:
    void* Self() const { return TypeInfo::Self(owner_, *declaredIn_); }

    Value owner_;
    const TypeInfo* declaredIn_ = nullptr;
    const Member* member_ = nullptr;
};

}  // namespace engine
