// A game with panels that differ only in their rows, and with scripts that note their calls.
#pragma once

#include "config/ClientSetting.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "engine/text/Format.h"
#include "res/PackedContent.h"
#include "types.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

class PanelWorld : public PackedContent {
protected:
    static constexpr const char* roots = "UI/Prefabs/root/FirstRes/";

    PanelWorld() { AddGameTypes(runtime.Types()); }
    // Ends the game while the test still exists: the panels close then, and raise events.
    ~PanelWorld() override {
        runtime.Quit();
        runtime.Step(0);
    }

    static Text Panel(const std::string& name, const std::string& script, const std::string& moreFields = "") {
        return {"UI/Prefabs/" + name + ".template",
                R"({"rect": {}, "active": false, "components": [{"class": "Canvas"}, {"class": "CanvasScaler"},
                {"class": "Raycaster"}, {"class": "PanelBase", "LuaPath": ")" +
                    script + "\"}]" + moreFields + "}"};
    }
    // Starts the game with these panels. `rows` is Lua code with `panel "Name" {column = value}` for each of them.
    void Begin(const std::string& rows, std::vector<Text> moreContent = {}) {
        std::vector<Text> content = std::move(moreContent);
        content.push_back({roots + std::string("uUIRoot.template"),
                           R"({"children": [{"name": "Camera", "components": [{"class": "Camera"}]}]})"});
        content.push_back({roots + std::string("UIRoot3D.template"), "{}"});
        content.push_back(Panel("Plain", ""));
        content.push_back({"Lua/main.lua", R"(
            heard = {}
            t_MainPanelUI = {}
            function panel(name)
                return function(row)
                    row.panelName = name
                    row.type = row.type or 1
                    row.prefabPath = row.prefabPath or "UI/Prefabs/Plain"
                    table.insert(t_MainPanelUI, row)
                end
            end
            )" + rows});
        Pack(content);
        panels = MainPanelMgr::Instance();
        ClientSetting::Instance();
        log.Take();
        auto listener = [this](int32_t event, EventParameter* parameter) {
            events.push_back((event == GE_UI_OPEN ? "+" : "-") + parameter->stringParameter);
        };
        for (int32_t event : {GE_UI_OPEN, GE_UI_CLOSE})
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunctionLua(listener), false);
    }

    void Step(double seconds) { runtime.Step(seconds); }
    // Runs frames until nothing loads in the background any more, and a moment longer.
    void Settle() {
        int idle = 0;  // frames without a load; some may lie between two loads
        StepUntil([&] {
            idle = runtime.Requests().PendingCount() == 0 ? idle + 1 : 0;
            return idle > 10;
        });
        Step(0.1);
    }
    std::vector<std::string> Events() { return std::exchange(events, {}); }
    std::vector<std::string> Heard() {
        auto scripts = LuaMgr::Instance()->Globals();
        auto heard = scripts->Get<std::vector<std::string>>("heard");
        LuaMgr::Instance()->DoString("heard = {}");
        return heard;
    }

    engine::Ref<MainPanelMgr> panels;
    std::vector<std::string> events;
};

}  // namespace QEND
