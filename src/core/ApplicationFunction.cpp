/*
 * Describes the component: its base class and one state, the reference to NetMgr.
 */
#include "core/ApplicationFunction.h"

#include "net/NetMgr.h"
#include "net/NetReconnect.h"

namespace QEND {

void ApplicationFunction::Describe(engine::Type<ApplicationFunction>& type) {
    type.Base<engine::Component>().State("netMgr", &ApplicationFunction::netMgr);
}

}  // namespace QEND
