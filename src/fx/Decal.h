// A picture on the ground that follows its ups and downs.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

enum CLIPSHAPE_TYPE : int32_t { CST_SQUARE = 0, CST_SECTOR = 1 };

class Decal : public engine::Component {
public:
    static void Describe(engine::Type<Decal>& type) {
        type.Base<engine::Component>()
            .Field("shapeType", &Decal::shapeType)
            .Field("sectorShapeAngle", &Decal::sectorShapeAngle)
            .Method("UpdateSelf", &Decal::UpdateSelf);
    }

    CLIPSHAPE_TYPE shapeType = CST_SQUARE;
    float sectorShapeAngle = 90;

    void UpdateSelf() {}
};

}  // namespace QEND
