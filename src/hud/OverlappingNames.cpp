#include "hud/OverlappingNames.h"

#include <algorithm>

#include "core/Clock.h"
#include "engine/ui/CanvasGroup.h"

namespace QEND {

void OverlappingNames::Add(engine::Transform& item, const engine::Text* text, engine::SceneObject& fades, float rank) {
    if (!text || !text->Running() || text->MeshBounds().width <= 0) return;
    const engine::Vec3 place = item.LocalPosition(), at = place + text->GetTransform().LocalPosition();
    engine::Rect area = text->MeshBounds();
    // The name's area reaches up to the top of the things above it, such as a title.
    for (const engine::Transform* part : text->GetTransform().Children()) {
        const auto* above = part->Owner().GetComponent<engine::Graphic>();
        if (!above || !above->Running() || above->MeshBounds().width <= 0) continue;
        const float top = part->LocalPosition().y + above->MeshBounds().y + above->MeshBounds().height;
        area.height = std::max(area.height, top - area.y);
    }
    area.x += at.x;
    area.y += at.y;
    names.push_back({&item, &fades, area, std::min(place.y, area.y), rank});
}

bool OverlappingNames::Overlap(const Name& name, const Name& read) {
    constexpr float slack = 2;
    const engine::Rect &a = name.area, &b = read.area;
    return a.x + slack < b.x + b.width && b.x + slack < a.x + a.width && a.y + slack < b.y + b.height &&
           read.bottom + slack < a.y + a.height;
}

void OverlappingNames::Fade(engine::SceneObject& fades, bool in) {
    constexpr float speed = 5;  // a second
    const float step = speed * UnscaledFrameTime();
    float& alpha = fades.GetOrAddComponent<engine::CanvasGroup>()->alpha;
    alpha = std::clamp(alpha + (in ? step : -step), 0.0f, 1.0f);
}

void OverlappingNames::FadeOverlapping() {
    std::ranges::sort(names, {}, &Name::rank);
    auto end = names.begin();  // the end of the names that are read
    for (const Name& name : names) {
        const auto above = std::find_if(names.begin(), end, [&](const Name& read) { return Overlap(name, read); });
        Fade(*name.fadedObject, above == end);
        if (above == end)
            *end++ = name;
        else if (above->item->SiblingIndex() < name.item->SiblingIndex())
            above->item->MakeLast();  // else the fading name would be drawn over it
    }
    names.clear();
}

}  // namespace QEND
