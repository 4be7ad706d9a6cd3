/*
 * Computes positions for the active children in sibling order and writes them to their rectangles.
 * `Arrange` anchors each child to the parent's top left corner and keeps a running offset that
 * counts downwards, which is turned into an upward y only when the position is made. Enabled
 * layouts register themselves in a shared list.
 */
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/object/ComponentList.h"
#include "engine/ui/RectTransform.h"

namespace engine {

void Layout::Describe(Type<Layout>& type) {
    type.Base<Component>()
        .Fields<&Layout::kind, &Layout::spacing, &Layout::margin, &Layout::cellSize, &Layout::columns>()
        .Methods<&Layout::Arrange>();
}

void Layout::OnEnabled() { Shared<ComponentList<Layout>>().Add(*this); }
void Layout::OnDisabled() { Shared<ComponentList<Layout>>().Remove(*this); }

void Layout::Arrange() {
    int32_t columnCount = columns;
    if (columnCount <= 0) {
        // The last cell needs no gap after it, so one spacing is added: width 320, cells of 100
        // and spacing 10 give 330 / 110 = 3 columns.
        float width = RectTransform::GetOrConvert(Owner()).Size().x - margin.x + spacing.x,
              cell = cellSize.x + spacing.x;
        // The small addend keeps an exact fit from being rounded down to one column fewer.
        columnCount = cell > 0 ? std::max(1, static_cast<int32_t>(width / cell + 1e-3f)) : 1;
    }
    Vec2 offset = margin;  // downwards
    int32_t index = 0;
    for (Transform* childTransform : GetTransform().Children()) {
        SceneObject* child = &childTransform->Owner();
        // Skipped before `index` grows, so inactive children leave no gap.
        if (!child->ActiveSelf()) continue;
        RectTransform& rectangle = RectTransform::GetOrConvert(*child);
        constexpr Vec2 topLeft{0, 1};
        if (rectangle.AnchorMin() != topLeft || rectangle.AnchorMax() != topLeft) {
            // Read before the anchors change, as the size of a stretched rectangle depends on
            // them.
            Vec2 size = rectangle.Size();
            rectangle.SetAnchors(topLeft, topLeft);
            rectangle.SetSize(size);
        }
        if (kind == Kind::Grid) {
            if (rectangle.Size() != cellSize) rectangle.SetSize(cellSize);
            // With 3 columns, index 4 lands in column 1 of row 1.
            offset = margin + Vec2{static_cast<float>(index % columnCount), static_cast<float>(index / columnCount)} *
                                  (cellSize + spacing);
        }
        Vec2 size = rectangle.Size(), pivot = rectangle.Pivot();
        // The position is that of the pivot: offset (10, 20), size 100 by 40 and a centred pivot
        // give (60, -40).
        Vec2 position{offset.x + size.x * pivot.x, -offset.y - size.y * (1 - pivot.y)};
        if (rectangle.AnchoredPosition() != position) rectangle.SetAnchoredPosition(position);
        if (kind == Kind::Row) offset.x += size.x + spacing.x;
        if (kind == Kind::Column) offset.y += size.y + spacing.y;
        ++index;
    }
}

}  // namespace engine
