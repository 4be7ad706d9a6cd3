/*
 * Notes a text field by its owner, declaring class and member, and lets native code compare it and
 * then overwrite it once.
 */
#include "engine/script/NamedText.h"

#include "engine/object/Runtime.h"

namespace engine {

NamedText& NamedText::OfGame() { return Shared<NamedText>(); }

void NamedText::Note(const Value& owner, const TypeInfo& declaredIn, const Member& member) {
    owner_ = owner;
    declaredIn_ = &declaredIn;
    member_ = &member;
}

bool NamedText::Holds(const std::string& text) const { return member_ && member_->Read(Self()).Text() == text; }

bool NamedText::Fill(const std::string& text) {
    const Member& field = *std::exchange(member_, nullptr);
    Value before = field.Read(Self());
    field.Write(Self(), text);
    // Reading back shows whether the field has cut or changed the text; if so, the old value
    // returns.
    bool fits = field.Read(Self()).Text() == text;
    if (!fits) field.Write(Self(), before);
    owner_ = Value();
    return fits;
}

}  // namespace engine
