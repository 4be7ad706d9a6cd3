/*
 * Keeps one shared note of a record's text field, so that native code can compare the field with a
 * text through Holds and then put another text into it.
 */
#include "engine/script/LastReadTextField.h"

#include "engine/object/Runtime.h"

namespace engine {

LastReadTextField& LastReadTextField::Current() { return Shared<LastReadTextField>(); }

void LastReadTextField::Remember(const Value& owner, const TypeInfo& declaredIn, const Member& member) {
    owner_ = owner;
    declaredIn_ = &declaredIn;
    member_ = &member;
}

bool LastReadTextField::Holds(const std::string& text) const { return member_ && member_->Read(Self()).Text() == text; }

bool LastReadTextField::WriteIfFits(const std::string& text) {
    // Taking `member_` out first means that Holds returns false until the next Remember.
    const Member& field = *std::exchange(member_, nullptr);
    Value before = field.Read(Self());
    field.Write(Self(), text);
    bool fits = field.Read(Self()).Text() == text;
    if (!fits) field.Write(Self(), before);
    owner_ = Value();
    return fits;
}

}  // namespace engine
