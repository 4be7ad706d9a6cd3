/*
 * Fades out names that would cover other names. Add collects the areas of the names, then
 * FadeStepAndClear goes through them by rank, lowest first: a name that covers none of those kept
 * so far fades in and is kept, any other fades out. The list is emptied at the end, so names have
 * to be added anew for each step.
 */
#include "hud/OverlappingNames.h"

#include <algorithm>

#include "core/Clock.h"
#include "engine/ui/CanvasGroup.h"

namespace QEND {

void OverlappingNames::Add(engine::Transform& item, const engine::Text* text, engine::SceneObject& fadedObject,
                           float rank) {
    if (!text || !text->Running() || text->MeshBounds().width <= 0) return;
    const engine::Vec3 itemPosition = item.LocalPosition(),
                       textPosition = itemPosition + text->GetTransform().LocalPosition();
    engine::Rect area = text->MeshBounds();
    // The name's area reaches up to the top of the things above it, such as a title.
    for (const engine::Transform* part : text->GetTransform().Children()) {
        const auto* above = part->Owner().GetComponent<engine::Graphic>();
        if (!above || !above->Running() || above->MeshBounds().width <= 0) continue;
        const float top = part->LocalPosition().y + above->MeshBounds().y + above->MeshBounds().height;
        // Both heights are measured from the text's own origin here: with `area.y` at -10 and a
        // top at 30 the area becomes 40 high.
        area.height = std::max(area.height, top - area.y);
    }
    area.x += textPosition.x;
    area.y += textPosition.y;
    names.push_back({&item, &fadedObject, area, std::min(itemPosition.y, area.y), rank});
}

bool OverlappingNames::Covers(const Name& name, const Name& shownName) {
    constexpr float slack = 2;
    const engine::Rect &a = name.area, &b = shownName.area;
    // Areas that overlap by 2 or less do not count: one that ends at x 100 leaves room for one
    // that starts at 98. The shown name reaches down to its `bottom`, which may lie below its
    // text.
    return a.x + slack < b.x + b.width && b.x + slack < a.x + a.width && a.y + slack < b.y + b.height &&
           shownName.bottom + slack < a.y + a.height;
}

void OverlappingNames::FadeStep(engine::SceneObject& fadedObject, bool fadesIn) {
    constexpr float speed = 5;  // a second
    // A full fade takes 0.2 seconds, in time that is not scaled with the game's.
    const float step = speed * UnscaledFrameTime();
    float& alpha = fadedObject.GetOrAddComponent<engine::CanvasGroup>()->alpha;
    alpha = std::clamp(alpha + (fadesIn ? step : -step), 0.0f, 1.0f);
}

void OverlappingNames::FadeStepAndClear() {
    std::ranges::sort(names, {}, &Name::rank);
    auto shownEnd = names.begin();  // the end of the names that stay readable
    for (const Name& name : names) {
        const auto covering =
            std::find_if(names.begin(), shownEnd, [&](const Name& shownName) { return Covers(name, shownName); });
        FadeStep(*name.fadedObject, covering == shownEnd);
        // The kept names are gathered at the front of the same list. `shownEnd` never passes the
        // name being looked at, so no name is overwritten before its turn.
        if (covering == shownEnd)
            *shownEnd++ = name;
        else if (covering->item->SiblingIndex() < name.item->SiblingIndex())
            covering->item->MakeLast();  // else the fading name would be drawn over it
    }
    names.clear();
}

}  // namespace QEND
