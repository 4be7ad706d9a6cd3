#include "scene/StartFailure.h"

#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/assets/Assets.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"
#include "scene/MapMgr.h"

namespace QEND {

void StartFailure::Describe(engine::Type<StartFailure>& type) {
    type.Base<engine::Component>().Methods<&StartFailure::Retry, &StartFailure::Quit>();
}

void StartFailure::Show() {
    if (engine::Runtime::Current().FindComponent<StartFailure>()) return;
    auto dialog = engine::Shared<engine::Assets>().Resource<engine::Template>("UI/StartFailure.template");
    if (dialog) {
        engine::Runtime::Current().Copy(dialog->Root());
    } else {
        log::Error("the program's own dialog is missing");
        engine::Runtime::Current().Quit();
    }
}

void StartFailure::Retry() {
    engine::Guard("Lua/main", [] { LuaMgr::Instance()->DoString("require 'Lua/main'"); });
    MapMgr::Instance().EnterInitScene();
}

void StartFailure::Quit() { engine::Runtime::Current().Quit(); }

}  // namespace QEND
