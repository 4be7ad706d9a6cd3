// Panels whose scripts close themselves and open others at any moment: the player sees the panels that the game says
// are shown.
#include <random>

#include "PanelWorld.h"
#include "Seed.h"
#include "engine/physics/Layers.h"
#include "engine/ui/Raycaster.h"

namespace QEND {
namespace {

// Lets random calls reach the panel manager while the scripts of its panels make further random
// calls from their own callbacks. After each step, Fault compares three views of every panel: what
// the manager says, what is in the scene, and what the panel's script has noted about itself.
class RandomPanelActions : public PanelWorld {
protected:
    static constexpr const char* names[] = {"Main", "Shop", "Arena", "Film", "Ask", "Tip", "Chat", "Letter", "Rule"};
    static constexpr size_t fullScreens = 4;  // so many of the first names
    // Each callback takes one action from the end of the global list, so the list also limits how
    // deep the calls can nest. The flags are set before Act, because the action may close or open
    // the same panel again. Set afterwards, they would overwrite what the inner callback noted.
    static constexpr const char* script = R"(
        local function Act()
            local action = table.remove(actions)
            if action then load(action, action, "t", {panels = Native.QEND.MainPanelMgr.Instance})() end
        end
        function Awake() Act() end
        function OnShow() shows = true Act() end
        function OnHide() shows = false Act() end
        function OnRegisterEvent() listens = true end
        function OnRemoveEvent() listens = false end
    )";

    void SetUp() override {
        std::string rows;
        for (size_t i = 0; const char* name : names)
            rows += engine::Format("panel '{0}' {{type = {1}, prefabPath = 'UI/Prefabs/Odd'}} ", name,
                                   i++ < fullScreens ? 1 : 2);
        Begin(rows, {{"Lua/Odd.lua", script}, Panel("Odd", "Lua/Odd.lua")});
        MainPanelMgr::gotoPanel("Main");
        // With room for so few hidden panels, unloading happens in the middle of the stories too.
        PanelManager::SetMaxCacheNumber(2);
        // The list has to exist before the first script runs, as table.remove fails on nil.
        Run("actions = {}");
        panels->Init();
    }
    void Run(const std::string& text) { LuaMgr::Instance()->DoString(text); }
    std::string RandomAction() {
        // Repeated entries set the odds: Open and Close come up three times each among 13.
        // ShowDialog takes {1}, which is always one of the dialogs, while {0} may be any panel.
        static constexpr const char* actions[] = {
            "Open('{0}')",     "Open('{0}')",     "Open('{0}')",         "Close('{0}')",      "Close('{0}')",
            "Close('{0}')",    "GetPanel('{0}')", "DestroyPanel('{0}')", "ShowDialog('{1}')", "ReturnPrePanel()",
            "HideAllDialog()", "HideAllPanel()",  "Release(false)"};
        const size_t dialog = fullScreens + random() % (std::size(names) - fullScreens);
        return "panels:" + engine::Format(actions[random() % std::size(actions)], names[random() % std::size(names)],
                                          names[dialog]);
    }
    // Returns everything that doesn't fit together at this moment; empty if all is well.
    std::string Fault() {
        std::string fault;
        for (size_t i = 0; i < std::size(names); ++i) {
            const std::string name = names[i];
            const PanelBase* panel = panels->GetLoadedPanel(name);
            const bool shows = panels->IsShow(name);
            int visibleCount = 0;
            for (const engine::SceneObject* object : panels->uUIRootObj->Children()) {
                const auto* raycaster = object->GetComponent<engine::Raycaster>();
                // A panel that is hidden only by half, with its layer changed but its raycaster
                // still on, counts as visible.
                visibleCount += object->Name() == name && object->ActiveInHierarchy() &&
                                (object->Layer() == engine::LayerNumber("UI") || raycaster->Enabled());
            }
            // The count is compared with a bool, so a shown panel has to be there exactly once.
            // Two copies under one name are a fault as well.
            if (visibleCount != shows)
                fault += engine::Format("{0} is seen {1} times and shows {2}; ", name, visibleCount, shows);
            if (shows && i < fullScreens && panels->CurPanelName() != name) fault += name + " is not the present one; ";
            if (shows && i >= fullScreens && !panels->GetDialog(name)) fault += name + " is not listed; ";
            const auto script = panel ? panel->GetEnvTable() : nullptr;
            if (script &&
                (script->Get<bool>("shows") != panel->IsShown() || script->Get<bool>("listens") != panel->IsShown()))
                fault += name + "'s script thinks otherwise; ";
        }
        return fault;
    }

    // The whole run follows from this one seed.
    std::mt19937 random{Seed()};
};

TEST_F(RandomPanelActions, VisiblePanelsMatchReportedState) {
    for (int story = 0; story < 1500; ++story) {
        std::string notes;
        for (int step = 0; step < 6; ++step) {
            std::string actions;
            // Gives zero to four actions. They use single quotes inside, so they can stand in
            // double quotes in the Lua list.
            for (unsigned i = random() % 5; i > 0; --i) actions += '"' + RandomAction() + "\", ";
            const std::string action = RandomAction();
            notes += action + " while scripts do " + actions + "\n";
            Run("actions = {" + actions + "} local panels = Native.QEND.MainPanelMgr.Instance " + action);
            // Drops the actions that no callback has taken, so that the frame that follows brings
            // only what the manager still had to finish.
            Run("actions = {}");
            Step(0.02);
            ASSERT_EQ(Fault(), "") << notes << "in story " << story;
        }
        // A panel that is opened now is shown.
        const std::string last = names[random() % std::size(names)];
        // The action list is empty here, so no script interferes and the panel has to be shown at
        // once, whatever state the story has left.
        panels->Open(last);
        ASSERT_TRUE(panels->IsShow(last)) << notes << last << " in story " << story;
    }
}

}  // namespace
}  // namespace QEND
