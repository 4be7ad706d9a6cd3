/*
 * Makes the settings of TriggerMovie and its two empty methods known to the type system.
 */
#include "scene/TriggerMovie.h"

namespace QEND {

void TriggerMovie::Describe(engine::Type<TriggerMovie>& type) {
    type.Base<engine::Component>()
        .Fields<&TriggerMovie::m_showObject, &TriggerMovie::IsUseTiggerTimer, &TriggerMovie::TiggerTimer>()
        .Methods<&TriggerMovie::TimeOut, &TriggerMovie::OnPlayerEnter>();
}

}  // namespace QEND
