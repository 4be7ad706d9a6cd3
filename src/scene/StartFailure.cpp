#include "scene/StartFailure.h"

#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/assets/Assets.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"
#include "engine/ui/Text.h"
#include "scene/MapMgr.h"

namespace QEND {

void StartFailure::Describe(engine::Type<StartFailure>& type) {
    type.Base<engine::Component>().Methods<&StartFailure::Retry, &StartFailure::Quit>();
}

void StartFailure::Show(const std::string& reason) {
    if (engine::Runtime::Current().FindComponent<StartFailure>()) return;
    auto dialog = engine::Shared<engine::Assets>().LoadResource<engine::Template>("UI/StartFailure.template");
    if (!dialog) {
        log::Error("the program's own dialog is missing");
        return engine::Runtime::Current().Quit();
    }
    const engine::Transform& window = engine::Runtime::Current().Copy(dialog->Root())->GetTransform();
    if (reason.empty()) return;
    auto* text = window.FindChild("Frame/Text")->GetComponent<engine::Text>();
    text->SetFontSize(16);
    text->SetText(reason);
    window.FindChild("Frame/Retry")->Owner().SetActive(false);
    auto* quit = window.FindChild("Frame/Quit")->GetComponent<engine::RectTransform>();
    quit->SetAnchoredPosition({0, quit->AnchoredPosition().y});
}

void StartFailure::Retry() {
    engine::RunAndLogFailure("Lua/main", [] { LuaMgr::Instance()->DoString("require 'Lua/main'"); });
    MapMgr::Instance().EnterInitScene();
}

void StartFailure::Quit() { engine::Runtime::Current().Quit(); }

}  // namespace QEND
