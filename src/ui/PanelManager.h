// Every panel of the game: which panels there are, which are loaded, the one on the whole screen with the dialogs in
// front of it, and the way back to earlier ones. The game has one instance, a MainPanelMgr.
//
// A panel is loaded when it is first needed, and stays loaded after it was hidden, until there are too many.
#pragma once

#include <map>

#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/text/OrderedMap.h"
#include "ui/PanelBase.h"

namespace QEND {

class PanelManager : public engine::Component {
public:
    static constexpr int32_t MaxSortOrder = 1000;

    static void Describe(engine::Type<PanelManager>& type);

    // MaxCacheNumber is how many hidden panels stay loaded, besides those with "cache" in their row. MaxCacheTimes is a
    // time in seconds that only scripts use.
    static int32_t MaxCacheNumber();
    static void SetMaxCacheNumber(int32_t number);
    static int32_t MaxCacheTimes();
    static void SetMaxCacheTimes(int32_t seconds);

    // --- The panels

    // Adds a panel to the list. Of two with the same name the first counts.
    void RegPanel(engine::Ptr<MainPanelUICfg> config, const std::string& panelName);
    bool HasPanel(const std::string& panelName) const { return mPrefabMap.contains(panelName); }
    engine::Ptr<MainPanelUICfg> GetPanelConfig(const std::string& name) const;
    bool IsPreload(const std::string& panelName) const;

    bool isLoadedPanel(const std::string& panelName) const { return GetLoadedPanel(panelName); }
    PanelBase* GetLoadedPanel(const std::string& panelName) const;
    // Returns the panel, and loads it first if need be. Null if that isn't possible.
    PanelBase* GetPanel(const std::string& panelName);
    bool IsShow(const std::string& panelName) const;
    void LoadPanel(engine::Ptr<MainPanelUICfg> config, const std::string& panelName);
    // Makes a panel inside another one. The manager's other functions don't know it.
    PanelBase* AddPanel(const std::string& panelName, engine::SceneObject* parentPanel);

    // --- Full-screen panels

    // `onShown` is called once the panel is shown; not if it is shown already or can't be loaded.
    void ShowPanel(const std::string& panelName, bool hasEffect, engine::Callback<void()> onShown);
    void HidePanel(const std::string& panelName);
    // Hides all panels, also dialogs. `disable` has no effect.
    void HideAllPanel(bool disable);
    const std::string& CurPanelName() const { return mCurPanelName; }
    // Puts a panel on top of the stack of panels and hides the dialogs. They stay for a panel that is on the stack
    // already, and for an empty name.
    void SetCurPanelAndHideDialogs(const std::string& name);
    PanelBase* getCurPanelObj() { return GetPanel(mCurPanelName); }
    // Hides the dialogs: they belong to the panel that was shown before.
    void OnChangePanel();
    // Shows the panel before the present one. Skips panels that can't be loaded. Returns false if there is none to go
    // back to.
    bool ReturnPrePanel(bool hasEffect);
    // Returns the name of the panel before the present one; empty if there is none.
    std::string GetPrePanelName() const;
    std::vector<std::string>& PanelNameStack() { return m_PanelNameStack; }

    // --- Dialogs

    PanelBase* ShowDialog(const std::string& panelName, bool hasEffect, int32_t depth);
    void HideDialog(const std::string& panelName, bool hasEffect);
    // Disables all dialogs except for the bar at the top, but raises no event and doesn't call their scripts' "OnHide".
    // ShowDialog shows one again.
    void HideAllDialog();
    // Call it after panels were shown or hidden: the world is drawn unless a panel covers it.
    static void RefreshWorldVisibility();
    bool HasDialog() const;
    // Returns the dialogs in the order in which they were asked for, also hidden ones.
    const std::vector<engine::Ref<PanelBase>>& DialogsIncludingHidden() const { return mShowDlgList; }
    PanelBase* GetDialog(const std::string& panelName) const;

    // --- Unloading

    void DestroyPanel(const std::string& panelName);
    void DestroyDialog(const std::string& panelName);
    // Destroys the panel that has been hidden longest, if too many are loaded.
    void CheckMaxCache();
    // Destroys one panel that wasn't used for long; those that were shown often stay longer. Only scripts call this.
    void CheckDestroyMemery();
    // Called before a change of scene. Destroys the panels, with `clearAll` also those with "preload" or "cache" in
    // their row.
    virtual void Release(bool clearAll);

    // --- The objects above the panels

    // Makes uUIRootObj and UIRoot3d if they are missing.
    virtual void Init();
    // Returns the camera that draws all panels.
    engine::Ref<engine::Camera> uiCamera() const { return m_uiCamera; }
    void SetUIVisible(bool visible);
    // The parents of all panels, and of the scenes that are drawn into panels (UIRoot3d).
    engine::Ref<engine::SceneObject> uUIRootObj;
    engine::Ref<engine::SceneObject> UIRoot3d() const { return mUIRoot3d; }
    void SetUIRoot3d(engine::Ref<engine::SceneObject> root) { mUIRoot3d = root; }
    // The heights below UIRoot3d that such scenes take up.
    std::map<int32_t, bool>& CameraDepthList() { return m_cameraDepthList; }

    static int32_t GetLayerSortOrder(int32_t layer) { return MaxSortOrder - 100 * std::clamp(layer, -100, 100); }
    // Returns the size of the screen in the units of a canvas.
    static engine::Vec2 GetUIScreenSize(const engine::Canvas& canvas);

    std::string uUIRootPath = "UI/Prefabs/root/FirstRes/uUIRoot";
    std::string root3DPrefabPath = "UI/Prefabs/root/FirstRes/UIRoot3D";
    int32_t layerHide = 0;

    void OnCreated() override;

protected:
    bool HasRegisteredPanels() const { return !mPrefabMap.empty(); }
    // Returns the loaded panels, in the order of loading.
    std::vector<engine::Ref<PanelBase>> LoadedPanels() const;
    // Returns how often a panel was closed, loaded or not. OpenAsyn uses it: a panel that was closed while it was
    // loading doesn't open any more.
    int32_t GetCloseCount(const std::string& panelName) const;

    std::vector<engine::Ptr<MainPanelUICfg>> mPreloadList;
    engine::OrderedMap<std::string, engine::Ref<PanelBase>> panelDic;
    std::vector<engine::Ref<PanelBase>> mShowDlgList;

private:
    // Loads a panel if need be, but doesn't wake it: PanelBase::Show does that. Returns null if it can't be loaded.
    PanelBase* FindOrLoadPanel(const std::string& panelName);
    // Returns whether another panel is just taking the place of one that closes. A panel that the script of the closing
    // one opens now comes too late.
    bool IsReplacingPanel() const { return !m_incomingPanel.empty() && m_incomingPanel == mCurPanelName; }
    // Shows a panel in place of the present one. Returns false if a script has closed all panels meanwhile.
    bool ReplaceCurrentPanel(const std::string& loadedPanelName);
    PanelBase* MakePanel(const engine::Ptr<MainPanelUICfg>& config, const std::string& panelName,
                         engine::SceneObject* parent);
    void FindUiCamera();

    std::map<std::string, engine::Ptr<MainPanelUICfg>> mPrefabMap;
    std::map<std::string, int32_t> m_showTimesMap;
    std::map<std::string, int32_t> m_closeCounts;
    int32_t m_closeAllCount = 0;
    engine::Ref<engine::Camera> m_uiCamera;
    engine::Ref<engine::SceneObject> mUIRoot3d;
    std::map<int32_t, bool> m_cameraDepthList;
    std::vector<std::string> m_PanelNameStack;
    std::string mCurPanelName;
    std::string m_incomingPanel;  // the panel that takes the place of one that is closing now
};

}  // namespace QEND
