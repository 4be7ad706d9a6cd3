#include "core/Common_Base.h"

#include "engine/ui/Canvas.h"

namespace QEND {

void Common_Base::Describe(engine::Type<Common_Base>& type) {
    type.Base<BaseUITransformShow>()
        .Static("FindPanel", &Common_Base::FindPanel)
        .Method("FindComponent", &Common_Base::FindComponent)
        .Method("FindComponentDeepSearch", &Common_Base::FindComponentDeepSearch)
        .Method("GetARequiredComponent", &Common_Base::GetARequiredComponent);
}

engine::Canvas* Common_Base::FindPanel(engine::Transform* t) {
    return t ? t->Owner().FindAbove<engine::Canvas>() : nullptr;
}

}  // namespace QEND
