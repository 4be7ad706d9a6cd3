// Every panel of the game: which there are, which are loaded, the one on the whole screen with the dialogs before it,
// and the way back. MainPanelMgr is the one that the game has.
//
// A panel is loaded when it is first wanted and stays loaded after it was hidden, until there are too many.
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

    // How many hidden panels stay loaded, besides those that are to be kept, and a time in seconds for scripts to go
    // by.
    static int32_t MaxCacheNumber();
    static void SetMaxCacheNumber(int32_t number);
    static int32_t MaxCacheTimes();
    static void SetMaxCacheTimes(int32_t seconds);

    // --- What there is

    // Of two with one name the first counts.
    void RegPanel(engine::Ptr<MainPanelUICfg> mpCfg, const std::string& panelName);
    bool HasPanel(const std::string& panelName) const { return mPrefabMap.contains(panelName); }
    engine::Ptr<MainPanelUICfg> GetPanelConfig(const std::string& name) const;
    bool IsPreload(const std::string& pname) const;

    bool isLoadedPanel(const std::string& panelName) const { return GetLoadedPanel(panelName); }
    PanelBase* GetLoadedPanel(const std::string& panelName) const;
    // Loads it if need be; none when that is not possible.
    PanelBase* GetPanel(const std::string& panelName);
    bool IsShow(const std::string& panelName) const;
    void LoadPanel(engine::Ptr<MainPanelUICfg> mpUI, const std::string& panelName);
    // A panel inside another one, known to that one alone.
    PanelBase* AddPanel(const std::string& panelName, engine::SceneObject* fatherPanel);

    // --- One on the whole screen

    // `finishCallBack` is called once the panel shows; not when it is there already or cannot be had.
    void ShowPanel(const std::string& panelName, bool hasEffect, engine::Callback<void()> finishCallBack);
    void HidePanel(const std::string& panelName);
    // Dialogs too.
    void HideAllPanel(bool disable);
    const std::string& CurPanelName() const { return mCurPanelName; }
    void SetCurPanelName(const std::string& name);
    PanelBase* getCurPanelObj() { return GetPanel(mCurPanelName); }
    // Closes the dialogs that belong to the last one.
    void OnChangePanel();
    // Passes over those that can't be had; false when there is nothing to go back to.
    bool ReturnPrePanel(bool hasEffect);
    // Where that leads; empty for nowhere.
    std::string GetPrePanelName() const;
    std::vector<std::string>& PanelNameStack() { return m_PanelNameStack; }

    // --- Dialogs before it

    PanelBase* ShowDialog(const std::string& panelName, bool hasEffect, int32_t depth);
    void HideDialog(const std::string& panelName, bool hasEffect);
    // Out of sight, but nobody is told; the next ShowDialog brings one back.
    void HideAllDialog();
    // Call it after such a change: the world is drawn unless a panel covers it.
    static void FollowView();
    bool HasDialog() const;
    // In the order in which they were asked for, hidden ones too.
    const std::vector<engine::Ref<PanelBase>>& Dialogs() const { return mShowDlgList; }
    PanelBase* GetDialog(const std::string& panelName) const;

    // --- Letting go

    void DestroyPanel(const std::string& panelName);
    void DestroyDialog(const std::string& panelName);
    // Each destroys one panel at the most: that hidden longest when there are too many, and for scripts one that nobody
    // has wanted for long, which is later for those that were shown often.
    void CheckMaxCache();
    void CheckDestroyMemery();
    // Before a change of scene: keeps the panels that are to be kept, unless `clearAll`.
    virtual void Release(bool clearAll);

    // --- Where they hang

    // Makes the two roots when they are missing.
    virtual void Init();
    // Draws all panels.
    engine::Ref<engine::Camera> uiCamera() const { return m_uiCamera; }
    void SetUIVisible(bool v);
    // Parent of all panels, and of the scenes that are drawn into panels.
    engine::Ref<engine::SceneObject> uUIRootObj;
    engine::Ref<engine::SceneObject> UIRoot3d() const { return mUIRoot3d; }
    void SetUIRoot3d(engine::Ref<engine::SceneObject> root) { mUIRoot3d = root; }
    // The heights below it that such scenes take up.
    std::map<int32_t, bool>& CameraDepthList() { return m_cameraDepthList; }

    static int32_t GetLayerSortOrder(int32_t layer) { return MaxSortOrder - 100 * std::clamp(layer, -100, 100); }
    // The screen in the units of a canvas.
    static engine::Vec2 GetUIScreenSize(const engine::Canvas& canvas);

    std::string uUIRootPath = "UI/Prefabs/root/FirstRes/uUIRoot";
    std::string root3DPrefabPath = "UI/Prefabs/root/FirstRes/UIRoot3D";
    int32_t layerHide = 0;

    void OnCreated() override;

protected:
    bool HasPanels() const { return !mPrefabMap.empty(); }
    // The loaded panels that live, in the order of loading.
    std::vector<engine::Ref<PanelBase>> Loaded() const;
    // How often it was closed, loaded or not: one that is still on its way then does not open any more.
    int32_t TimesClosed(const std::string& name) const;

    std::vector<engine::Ptr<MainPanelUICfg>> mPreloadList;
    engine::OrderedMap<std::string, engine::Ref<PanelBase>> panelDic;
    std::vector<engine::Ref<PanelBase>> mShowDlgList;

private:
    // Loaded, but not woken: its script does that when it shows. None when it can't be had.
    PanelBase* Load(const std::string& panelName);
    // Whether another panel is just taking the place of one that closes: what the script of that one opens now comes
    // too late.
    bool IsPlaceTaken() const { return !m_next.empty() && m_next == mCurPanelName; }
    // Puts it in the place of the present one. False when a script has closed all panels meanwhile.
    bool ChangeTo(const std::string& panelName);
    PanelBase* MakePanel(const engine::Ptr<MainPanelUICfg>& cfg, const std::string& panelName,
                         engine::SceneObject* parent);
    void FindCamera();

    std::map<std::string, engine::Ptr<MainPanelUICfg>> mPrefabMap;
    std::map<std::string, int32_t> m_showTimesMap;
    std::map<std::string, int32_t> m_closedTimes;
    int32_t m_allClosedTimes = 0;
    engine::Ref<engine::Camera> m_uiCamera;
    engine::Ref<engine::SceneObject> mUIRoot3d;
    std::map<int32_t, bool> m_cameraDepthList;
    std::vector<std::string> m_PanelNameStack;
    std::string mCurPanelName;
    std::string m_next;  // takes the place of those that are closing now
};

}  // namespace QEND
