// The panels of the game, as the scripts' table `t_MainPanelUI` lists them; opens and closes each as its kind asks for.
// Reached through CoreEntry::gMainPanelMgr.
#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "engine/render/Texture.h"
#include "engine/script/ScriptTable.h"
#include "ui/PanelManager.h"

namespace QEND {

class MainPanelMgr : public PanelManager {
public:
    static void Describe(engine::Type<MainPanelMgr>& type);

    static engine::Ref<MainPanelMgr> Instance();

    // The panel that the next Init shows, in place of "UIMain".
    static void gotoPanel(const std::string& panelName);
    static std::string FirstPanel();
    // For each scene with panels: reads the table at the first time, and shows the scene's first panel.
    void Init() override;

    // None for a panel that is not in the table or cannot be had.
    PanelBase* Open(const std::string& name);
    // Loads in the background first. `call` may be none. It gets the panel, or none for a dialog that cannot be had. It
    // is not called for an unknown panel, for one that is closed before it comes, nor for one on the whole screen that
    // cannot be had or shows already.
    void OpenAsyn(const std::string& name, engine::Callback<void(PanelBase*)> call);
    void Close(const std::string& name);
    // "UIMain" stays.
    void CloseCurPanel();

    // The front-most one; those that open unnoticed do not count, but for the bar at the top if `topbar`.
    PanelBase* GetTopUI(bool topbar) const;
    // Whether one covers the world.
    bool IsHaveFullView() const;

    // Kept for scripts: what the next panel shall show.
    engine::Ptr<engine::ScriptTable> JumpParam;
    bool bInsertStatus = false;  // no monster comes while scripts have it on

    // Backgrounds, each from a bundle of its own. `res` is the picture's path below "UI"; it is kept as `realName`, or
    // as `res` without one. `defaultRes` is taken when the first cannot be had.
    static engine::Task LoadStreamTexture(std::string res, std::string realName, std::string defaultRes);
    static void LoadTexture2D(const std::string& res, const std::string& realName, const std::string& defaultRes);
    static engine::Ptr<engine::Texture> GetTexture2D(const std::string& strKey);
    static void ClearTexture2D();

    // For those who try the game out on a desktop; scripts call them. The keys turn the camera (Delete, Page Up and
    // Down), take it nearer and farther (Home, End) and away from the player (the keypad).
    void UpdateCameraControl();
    void UpdateCamera() {}  // nothing is left to it, but scripts may call it
    void UpdateCameraRotate();
    void UpdateCameraFarNear();
    void UpdateCameraFocus();
    // W, A, S and D walk, by the camera's side. Not on phones.
    void UpdateMainPlayerPos();
    // Asks the server for one, as a game master.
    void CreateItem(int32_t m_itemID);

    void OnCreated() override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    // A panel that is loaded in the background.
    struct Wish {
        std::string panel;
        int32_t closed;  // how often it had been by then
        std::function<void()> open;
        bool isThere = false;
    };

    bool ReadTable();

    std::deque<std::shared_ptr<Wish>> m_wishes;
};

}  // namespace QEND
