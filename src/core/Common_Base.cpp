/*
 * Registers the component searches for scripts and finds the canvas that a transform belongs to; a
 * null transform gives null instead of failing.
 */
#include "core/Common_Base.h"

#include "engine/ui/Canvas.h"

namespace QEND {

void Common_Base::Describe(engine::Type<Common_Base>& type) {
    type.Base<BaseUITransformShow>()
        .Statics<&Common_Base::FindPanel>()
        .Methods<&Common_Base::FindComponent, &Common_Base::FindComponentDeepSearch,
                 &Common_Base::GetARequiredComponent>();
}

engine::Canvas* Common_Base::FindPanel(engine::Transform* t) {
    return t ? t->Owner().FindAbove<engine::Canvas>() : nullptr;
}

}  // namespace QEND
