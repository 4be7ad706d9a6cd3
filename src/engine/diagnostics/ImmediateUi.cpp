#include "engine/diagnostics/ImmediateUi.h"

#include <algorithm>

#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"

namespace engine {

ImmediateUi::ImmediateUi() {
    // Emptied before the hooks OnDraw, which follow this phase.
    Runtime::Current().OnPhase(Phase::Present, 100, [this] { items_.clear(); });
}

void ImmediateUi::Label(const Rect& area, std::string text, const Color& color, float size) {
    items_.push_back({Item::Kind::Label, area, std::move(text), color, size});
}

void ImmediateUi::Box(const Rect& area, std::string text) {
    items_.push_back({Item::Kind::Box, area, std::move(text), {1, 1, 1, 1}, 16});
}

bool ImmediateUi::Button(const Rect& area, std::string text) {
    items_.push_back({Item::Kind::Button, area, std::move(text), {1, 1, 1, 1}, 16});
    const auto& input = Shared<Input>();
    auto within = [&](Vec2 at) {
        float fromTop = static_cast<float>(Shared<Device>().screenHeight) - at.y;
        return at.x >= area.x && at.x < area.x + area.width && fromTop >= area.y && fromTop < area.y + area.height;
    };
    return (input.WentDown(MouseButton::Left) && within(input.MousePosition())) ||
           std::ranges::any_of(input.Touches(), [&](const Touch& touch) {
               return touch.phase == TouchPhase::Began && within(touch.position);
           });
}

}  // namespace engine
