// The base of every panel: a canvas, the script that does the work, and its place among the other panels.
//
// PanelManager makes panels and shows them. The script may define "OnShow", "OnHide" and "AniCallFun" (the pop-in has
// ended) besides the functions of every LuaBehaviour.
#pragma once

#include <map>

#include "core/LuaBehaviour.h"
#include "engine/ui/Canvas.h"
#include "ui/MainPanelUICfg.h"

namespace QEND {

class GuideWidget;

class PanelBase : public LuaBehaviour {
public:
    static void Describe(engine::Type<PanelBase>& type);

    engine::Ptr<MainPanelUICfg> mCfg;

    const std::string& PanelName() const { return mPanelName; }
    void SetPanelName(const std::string& name) { mPanelName = name; }
    engine::Ref<engine::Canvas> Canvas() const { return m_Canvas; }
    void SetCanvas(engine::Ref<engine::Canvas> canvas) { m_Canvas = canvas; }

    // Panels of a higher layer are further from the camera; only the sort order decides which panel is in front.
    int32_t Layer() const { return m_Layer; }
    void SetLayer(int32_t layer);
    int32_t DefaultSortOrder() const { return m_DefaultSortOrder; }
    void SetDefaultSortOrder(int32_t order) { m_DefaultSortOrder = order; }
    int32_t SortOrder() const { return m_SortOrder; }
    void SetSortOrder(int32_t order);

    // Returns when the panel was last shown or hidden, in seconds of game time.
    float LastShowTime() const { return m_lastShowTime; }
    void SetLastShowTime(float time) { m_lastShowTime = time; }
    // Returns how many seconds ago the panel was last shown or hidden.
    float InsistOnShowTime();
    void SetInsistOnShowTime(float secondsSinceShown) { m_insistOnShowTime = secondsSinceShown; }
    // Returns how many seconds longer than others the panel may stay loaded while it is hidden.
    float InMemoryTime() const { return m_inMemoryTime; }
    void SetInMemoryTime(float extraSeconds) { m_inMemoryTime = extraSeconds; }

    // Shows the panel. Its script may call Show and Hide at any time, also while the panel is being shown or hidden:
    // the last call counts.
    virtual void Show();
    // Hides the panel, which goes on running where the UI's camera doesn't see it.
    virtual void Hide();
    // Shows the panel as a dialog, which pops in if its row asks for that.
    void ShowWithConfiguredPopIn();
    // Activates the panel, which runs its script. The panel opens if Show() was called before, or by the script; else
    // it stays out of sight.
    void ActivateAndRunScript();
    bool IsShown() const { return isShown; }
    // Returns false if the panel's script couldn't be read, or has failed in "OnShow".
    bool IsUsable() const { return m_isUsable; }

    // For panels that are written in C++. OnShow and OnHide are called after the script's functions.
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnReturnPrePanel(bool hasEffect);
    virtual void OnMsg(std::vector<engine::Value> param) { (void)param; }

    // Closes the panel, as a dialog or a full-screen panel.
    void Close();
    void AnimationDialogCallBack();

    // Calls ConnectTimeOut in ten seconds, unless ConnectSuccess is called before.
    void ConnectStart();
    void ConnectTimeOut() {}
    void ConnectSuccess();

    // Returns the active GuideWidget with this name on the panel, or null.
    GuideWidget* GetGuideWidget(const std::string& name) const;

    // Keeps a direct child, so that FindSubObject() needn't search for it.
    void AddSubObject(const std::string& name);
    template <class T>
    T* FindSubObject(const std::string& name) const {
        auto found = subObjects.find(name);
        return found == subObjects.end() || !found->second ? nullptr : found->second->template GetComponent<T>();
    }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

private:
    void SetInView(bool inView);
    void PlayShowAnimations();
    void RaiseEventUnlessIgnored(int32_t event);

    std::string mPanelName;
    engine::Ref<engine::Canvas> m_Canvas;
    int32_t m_Layer = 0;
    int32_t m_DefaultSortOrder = 0;
    int32_t m_SortOrder = 0;
    std::map<std::string, engine::Ref<engine::SceneObject>> subObjects;
    float m_lastShowTime = 0;
    float m_insistOnShowTime = 0;
    bool isShown = false;
    bool m_isUsable = false;
    bool m_popsInNextTime = false;  // pops in the next time that it is shown
    bool m_isActivating = false, m_isHiding = false;
    bool m_showsAfterHiding = false;  // Show() was called while it was being hidden
    int32_t m_showCount = 0;
    float m_inMemoryTime = 0;
    Function luaOnShow, luaOnHide, AniCallFun;
    std::optional<engine::Vec2> GroupPos;  // the place of the tabs when they don't move
};

}  // namespace QEND
