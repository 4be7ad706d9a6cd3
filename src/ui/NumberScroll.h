// A number that runs from its old value to a new one within `ScrollTime`.
#pragma once

#include <optional>

#include "engine/object/LazyComponent.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/Text.h"

namespace QEND {

class NumberScroll : public engine::LazyComponent<engine::MeshEffect> {
public:
    enum class ScrollType : int32_t { Count = 0, PetBit = 1 };

    static void Describe(engine::Type<NumberScroll>& type);

    // Set by the template. Null: the text on the same object.
    engine::Ref<engine::Text> TextShow;
    float ScrollTime = 0.5f;  // seconds
    ScrollType Type = ScrollType::Count;

    int64_t Value() const { return mValue; }
    void SetValue(int64_t value) { SetValue(value, true); }
    void SetValue(int64_t value, bool animated);

    void OnInitialized() override;
    void OnFrame() override;
    void ModifyMesh(engine::UiMesh&) override {}

protected:
    // Returns the text for a value.
    virtual std::string ValueToText(int64_t value) const { return std::to_string(value); }

private:
    void SetShownValue(int64_t value);

    int64_t mValue = 0, mOldValue = 0, mShowValue = 0;
    float mScrollCount = 0;  // seconds left
};

// Rolls the number of the player's power, whose text scripts may write.
class NumberScrollPower : public NumberScroll {
public:
    static void Describe(engine::Type<NumberScrollPower>& type);

    std::string GetPowerText(double power) const;
    // Returns the text that the scripts give; empty if they have no function for it.
    static std::optional<std::string> GetPowerTextFromScripts(double power);

protected:
    std::string ValueToText(int64_t value) const override { return GetPowerText(static_cast<double>(value)); }
};

}  // namespace QEND
