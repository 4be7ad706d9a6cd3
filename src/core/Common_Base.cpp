#include "core/Common_Base.h"

namespace QEND {

void Common_Base::Describe(engine::Type<Common_Base>& type) {
    type.Base<engine::Component>()
        .Method("FindComponent", &Common_Base::FindComponent)
        .Method("FindComponentDeepSearch", &Common_Base::FindComponentDeepSearch)
        .Method("GetARequiredComponent", &Common_Base::GetARequiredComponent);
}

}  // namespace QEND
