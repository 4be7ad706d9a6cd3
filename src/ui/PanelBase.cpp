/*
 * Opens and closes one panel and runs its script around that. Show leads to ActivateAndRunScript,
 * which activates the object, starts the animations, calls the script and then the C++ hook, and
 * raises the open event. Hide calls the closing functions but leaves the object active and out of
 * view. Scripts may call back into both at any point, so isShown, m_isActivating, m_isHiding and
 * the show counter tell a running call whether it still counts.
 */
#include "ui/PanelBase.h"

#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/TryStep.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/Raycaster.h"
#include "ui/GuideWidget.h"
#include "ui/MainPanelMgr.h"
#include "ui/UIAnimationMgr.h"

namespace QEND {
namespace {

constexpr float distanceOfLayer = 200;
constexpr int32_t slideInAnimation = 20;  // the animation of tabs

}  // namespace

void PanelBase::Describe(engine::Type<PanelBase>& type) {
    using Self = PanelBase;
    type.Base<LuaBehaviour>()
        .ScriptOnlyFields<&Self::mCfg>()
        .Property<&Self::PanelName, &Self::SetPanelName>()
        .Property<&Self::Canvas, &Self::SetCanvas>()
        .Property<&Self::Layer, &Self::SetLayer>()
        .Property<&Self::DefaultSortOrder, &Self::SetDefaultSortOrder>()
        .Property<&Self::SortOrder, &Self::SetSortOrder>()
        .Property<&Self::LastShowTime, &Self::SetLastShowTime>()
        .Property<&Self::InsistOnShowTime, &Self::SetInsistOnShowTime>()
        .Property<&Self::InMemoryTime, &Self::SetInMemoryTime>()
        .Properties<&Self::IsShown>()
        .Methods<&Self::Show, &Self::Hide, &Self::OnShow, &Self::OnHide, &Self::OnReturnPrePanel, &Self::OnMsg,
                 &Self::Close, &Self::AnimationDialogCallBack, &Self::ConnectStart, &Self::ConnectTimeOut,
                 &Self::ConnectSuccess, &Self::GetGuideWidget>();
}

void PanelBase::SetLayer(int32_t layer) {
    m_Layer = layer;
    // Layer 3 lies at distance 600. The canvas must be set before, since SetCanvas doesn't apply a
    // stored layer later.
    if (m_Canvas) m_Canvas->SetPlaneDistance(static_cast<float>(layer) * distanceOfLayer);
}

void PanelBase::SetSortOrder(int32_t order) {
    m_SortOrder = order;
    if (!m_Canvas) return;
    m_Canvas->overrideSorting = true;
    m_Canvas->sortingOrder = order;
}

float PanelBase::InsistOnShowTime() { return m_insistOnShowTime = GameTime() - m_lastShowTime; }

void PanelBase::OnCreated() {
    LuaBehaviour::OnCreated();
    auto script = GetEnvTable();
    // A panel without a script path counts as usable, because C++ alone may drive it; a path
    // without a script table doesn't.
    m_isUsable = script || LuaPath.empty();
    if (!script) return;
    luaOnShow = script->Get<Function>("OnShow");
    luaOnHide = script->Get<Function>("OnHide");
    AniCallFun = script->Get<Function>("AniCallFun");
}

// When the panel is disabled, a script with "OnDisable" loses its listeners. One with "OnEnable" gets them back by
// that; one without it gets them back here.
void PanelBase::OnEnabled() {
    LuaBehaviour::OnEnabled();
    // During activation nothing is done here, since ActivateAndRunScript registers the listeners
    // itself after the script's OnShow.
    if (isShown && !m_isActivating && luaOnDisable && !luaOnEnable) OnRegisterEvent();
}

void PanelBase::OnDestroyed() {
    // Runs while the script functions are still held, so that a panel destroyed while open gets
    // its OnHide.
    engine::RunAndLogFailure(mPanelName, [&] { Hide(); });
    luaOnShow = luaOnHide = AniCallFun = nullptr;
    LuaBehaviour::OnDestroyed();
}

void PanelBase::SetInView(bool inView) {
    CommonTools::SetlayerUI(GetTransform(), inView);
    if (auto* raycaster = GetComponent<engine::Raycaster>()) raycaster->SetEnabled(inView);
    // A hidden panel stays active. A field in it that kept the focus would go on taking the keys.
    auto& pointer = engine::Shared<engine::PointerInput>();
    const engine::SceneObject* selected = inView ? nullptr : pointer.Selected();
    if (selected && selected->GetTransform().IsBelow(GetTransform())) pointer.Select(nullptr);
}

void PanelBase::ShowWithConfiguredPopIn() {
    // A panel that is already shown must not pop in again. PlayShowAnimations consumes the flag.
    m_popsInNextTime = !isShown && mCfg && mCfg->AnimationType == MainPanelUICfg::PopIn;
    Show();
}

void PanelBase::Show() {
    if (m_isHiding) {
        m_showsAfterHiding = true;
        return;
    }
    const bool wasShown = std::exchange(isShown, true);
    // During activation only the flag changes, and ActivateAndRunScript reads it when SetActive
    // returns.
    if (m_isActivating || (wasShown && Owner().ActiveSelf())) return;
    if (!wasShown) return ActivateAndRunScript();
    // HideAllDialog only deactivates: such a panel is still flagged as shown.
    Owner().SetActive(true);
    SetInView(isShown);
    PanelManager::RefreshWorldVisibility();
}

void PanelBase::ActivateAndRunScript() {
    m_lastShowTime = GameTime();
    m_isActivating = true;
    Owner().SetActive(true);
    m_isActivating = false;
    if (WillBeDestroyed()) isShown = false;
    SetInView(isShown);  // also the objects that the script has made
    if (!isShown) return;

    const int32_t showCount = ++m_showCount;
    // If OnShow calls Hide and then Show, isShown is true again, but the inner call has raised the
    // count from 1 to 2 and done the whole opening. The outer call then stops, so that the
    // listeners and the open event don't come twice.
    auto isOutdated = [&] { return !isShown || m_showCount != showCount; };
    PlayShowAnimations();
    // If the script fails, the panel still opens, and the player can close it again.
    if (luaOnShow && !isOutdated() && !TryStep(mPanelName, [&] { luaOnShow(); })) m_isUsable = false;
    if (luaOnRegisterEvent && !isOutdated()) engine::RunAndLogFailure(mPanelName, [&] { luaOnRegisterEvent(); });
    if (isOutdated()) return;  // its script has closed it again
    OnShow();
    if (!isOutdated()) RaiseEventUnlessIgnored(GE_UI_OPEN);
}

void PanelBase::Hide() {
    // A Hide that follows a Show during the hiding takes back the pending reopening.
    m_showsAfterHiding = false;
    if (!isShown || !mCfg) return;
    // Cleared before any script runs, so that a nested Hide returns at once.
    isShown = false;
    if (m_isActivating) return;  // the panel was never seen
    m_lastShowTime = GameTime();
    SetInView(false);
    m_isHiding = true;
    // Each step is guarded on its own: a failure in one must not skip the others or leave
    // m_isHiding set, which would make later calls to Show only wait.
    if (luaOnHide) engine::RunAndLogFailure(mPanelName, [&] { luaOnHide(); });
    if (luaOnRemoveEvent) engine::RunAndLogFailure(mPanelName, [&] { luaOnRemoveEvent(); });
    engine::RunAndLogFailure(mPanelName, [&] { OnHide(); });
    m_isHiding = false;
    RaiseEventUnlessIgnored(GE_UI_CLOSE);
    // By now m_isHiding is false, so this Show opens the panel instead of being put off again.
    if (std::exchange(m_showsAfterHiding, false) && !WillBeDestroyed()) Show();
}

void PanelBase::RaiseEventUnlessIgnored(int32_t event) {
    if (mCfg && mCfg->ignoreguide) return;
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(event, EventParameter::Get(mPanelName));
}

void PanelBase::PlayShowAnimations() {
    auto& animations = UIAnimationMgr::Instance();
    if (std::exchange(m_popsInNextTime, false))
        animations.PlayAni(&Owner(), {this, &PanelBase::AnimationDialogCallBack}, MainPanelUICfg::PopIn, 0, 0);
    if (!mCfg || mCfg->AnimationType != MainPanelUICfg::SlideGroupIn) return;
    engine::Transform* group = CommonTools::DeepFindChild(GetTransform(), "ToggleGroup");
    if (!group) return;
    // Noted only the first time, because a later show might catch the tabs in the middle of a
    // slide and take that for their place of rest.
    if (auto* rectangle = dynamic_cast<engine::RectTransform*>(group); rectangle && !GroupPos)
        GroupPos = rectangle->AnchoredPosition();
    if (GroupPos) animations.PlayAni(&group->Owner(), nullptr, slideInAnimation, GroupPos->x, GroupPos->y);
}

void PanelBase::OnReturnPrePanel(bool) { log::Info("Error! 没有实现OnReturnPrePanel"); }

void PanelBase::Close() {
    if (mCfg) MainPanelMgr::Instance()->Close(mCfg->panelName);
}

void PanelBase::AnimationDialogCallBack() {
    if (AniCallFun) engine::RunAndLogFailure(mPanelName, [&] { AniCallFun(); });
}

void PanelBase::ConnectStart() { Schedule<&PanelBase::ConnectTimeOut>(10); }

void PanelBase::ConnectSuccess() { CancelScheduled<&PanelBase::ConnectTimeOut>(); }

GuideWidget* PanelBase::GetGuideWidget(const std::string& name) const {
    // Inactive widgets are passed over, so of several with one name the first active one is
    // returned.
    for (GuideWidget* widget : Owner().FindAllBelow<GuideWidget>()) {
        if (widget->Owner().ActiveInHierarchy() && widget->Name == name) return widget;
    }
    return nullptr;
}

void PanelBase::AddSubObject(const std::string& name) {
    if (engine::Transform* child = GetTransform().FindChild(name)) subObjects[name] = &child->Owner();
}

}  // namespace QEND
