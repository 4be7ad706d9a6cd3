// Opens and closes the game's panels, which the scripts' table `t_MainPanelUI` lists. Reached through
// CoreEntry::gMainPanelMgr.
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

    // Sets the panel that the next scene with panels shows first, in place of "UIMain". This holds for one scene.
    static void gotoPanel(const std::string& panelName);
    // Returns the panel that the next scene with panels shows first: "UIMain" unless gotoPanel has set another.
    static std::string FirstPanelOfNextScene();
    // Called for each scene with panels: reads the table the first time, and shows the scene's first panel.
    void Init() override;

    // Opens a panel. Returns null if the table doesn't have it, or if it can't be loaded.
    PanelBase* Open(const std::string& name);
    // Loads a panel in the background and then opens it. `onOpened` may be null. It gets the panel, or null for a
    // dialog that can't be loaded. It isn't called for an unknown panel, for one that is closed before it has loaded,
    // nor for a full-screen panel that can't be loaded or is shown already.
    void OpenAsyn(const std::string& name, engine::Callback<void(PanelBase*)> onOpened);
    void Close(const std::string& name);
    // Closes the present full-screen panel, unless it is "UIMain".
    void CloseCurPanel();

    // Returns the front-most panel, or null. Panels with "ignoreguide" in their row don't count, except for the bar at
    // the top with `topbar`.
    PanelBase* GetTopUI(bool topbar) const;
    // Returns whether a panel covers the whole world.
    bool IsHaveFullView() const;

    // Scripts keep here what the next panel has to show.
    engine::Ptr<engine::ScriptTable> JumpParam;
    bool bInsertStatus = false;  // set by scripts; while it is true, no monsters appear

    // Loads a background picture from a bundle of its own. `path` is its path below "UI"; GetTexture2D finds it as
    // `realName`, or as `path` if that is empty. `fallbackPath` is loaded if `path` can't be. Does nothing while
    // `AppConst::UseAssetBundle` is off.
    static engine::Task LoadStreamTexture(std::string path, std::string realName, std::string fallbackPath);
    static void LoadTexture2DNow(const std::string& path, const std::string& cachedName,
                                 const std::string& fallbackPath);
    static engine::Ptr<engine::Texture> GetTexture2D(const std::string& name);
    static void ClearTexture2D();

    // For trying the game out on a desktop; scripts may call it in each frame. Does what UpdateCameraRotate,
    // UpdateCameraFarNear and UpdateCameraFocus do, unless the player types a text.
    void UpdateCameraControl();
    void UpdateCamera() {}  // does nothing; scripts may call it
    // Lets the camera circle around the player after Delete was pressed, until it is pressed again. Page Up and Page
    // Down change the speed.
    void UpdateCameraRotate();
    // Moves the camera nearer while Home is held, and farther away while End is held.
    void UpdateCameraFarNear();
    // Frees the camera from the player when 5 on the keypad is pressed, or ties it to him again. The free camera is
    // moved by 1, 2, 3, 4, 6 and 8 on the keypad; 7 and 9 change its speed.
    void UpdateCameraFocus();
    // Lets the player walk with W, A, S and D, as seen from the camera. Not on phones.
    void UpdateMainPlayerPos();
    // Asks the server for one item, by a game master's command.
    void CreateItem(int32_t itemId);

    void OnCreated() override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    // A panel that is being loaded in the background, until it opens.
    struct PendingPanel {
        std::string panel;
        int32_t closeCount;  // how often the panel had been closed when it was asked for
        std::function<void()> open;
        bool isLoadDone = false;
    };

    bool ReadPanelTable();

    std::deque<std::shared_ptr<PendingPanel>> m_pendingPanels;
};

}  // namespace QEND
