// Places the active children of its object in a row, a column or a grid, from the top left on, before each frame is
// drawn. Rows and columns keep the children's sizes; a grid gives all of them the size of its cells.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class Layout : public Component {
public:
    static void Describe(Type<Layout>& type);
    void OnEnabled() override;
    void OnDisabled() override;

    enum class Kind : uint8_t { Row, Column, Grid };

    Kind kind = Kind::Column;
    Vec2 spacing;
    Vec2 margin;  // before the first child, to the left and above
    Vec2 cellSize{100, 100};
    int32_t columns = 0;  // of a grid; 0 = as many as fit

    // Places the children at once, for callers that read their positions next.
    void Arrange();
};

}  // namespace engine
