// Remembers the text field of a record that a script has read last. Scripts can't pass a text by reference: a function
// that fills a field, as in `Fill(text, record.Name)`, finds here which field its caller has named.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace engine {

class LastReadTextField {
public:
    static LastReadTextField& Current();

    void Remember(const Value& owner, const TypeInfo& declaredIn, const Member& member);
    // Returns whether the remembered field holds `text`.
    bool Holds(const std::string& text) const;
    // Writes `text` to the remembered field and forgets the field; call it only after `Holds` has returned true.
    // Returns false, with the field unchanged, when the text does not fit.
    bool WriteIfFits(const std::string& text);

private:
    void* Self() const { return TypeInfo::SelfAddress(owner_, *declaredIn_); }

    Value owner_;
    const TypeInfo* declaredIn_ = nullptr;
    const Member* member_ = nullptr;
};

}  // namespace engine
