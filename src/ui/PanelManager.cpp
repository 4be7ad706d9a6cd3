/*
 * Loads, shows and unloads panels by name. RegPanel fills the table of rows; ShowPanel and
 * ShowDialog look up the row, let FindOrLoadPanel copy the template if needed, and show the
 * result. One full-screen panel is current, with a stack of names for the way back, while dialogs
 * have a list of their own. Hidden panels stay loaded until a cache check, a destroy call or
 * Release removes them. Init makes the root that holds the panels and their camera, so it belongs
 * before the first loading. Scripts that run during these calls may change the same lists.
 */
#include "ui/PanelManager.h"

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/TimeMgr.h"
#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/physics/Layers.h"
#include "engine/ui/CanvasScaler.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

struct Limits {
    int32_t MaxCacheNumber = 10;
    int32_t MaxCacheTimes = 180;
};

// HideAllDialog leaves this dialog alone.
constexpr std::string_view topBar = "CommonTopBar";

void LogUnknownPanel(const std::string& name) { log::Info("has not pannel:" + name); }

}  // namespace

void PanelManager::Describe(engine::Type<PanelManager>& type) {
    using Self = PanelManager;
    type.Base<engine::Component>()
        .Constant("MaxSortOrder", MaxSortOrder)
        .StaticProperty<&Self::MaxCacheNumber, &Self::SetMaxCacheNumber>()
        .StaticProperty<&Self::MaxCacheTimes, &Self::SetMaxCacheTimes>()
        .ScriptOnlyFields<&Self::uUIRootPath, &Self::uUIRootObj, &Self::layerHide>()
        .Properties<&Self::uiCamera>()
        .Property<&Self::UIRoot3d, &Self::SetUIRoot3d>()
        .ScriptOnlyField("CameraDepthList", &Self::m_cameraDepthList)
        .ScriptOnlyField("PanelNameStack", &Self::m_PanelNameStack)
        .Property<&Self::CurPanelName, &Self::SetCurPanelAndHideDialogs>()
        .Methods<&Self::RegPanel, &Self::HasPanel, &Self::GetPanelConfig, &Self::IsPreload, &Self::isLoadedPanel,
                 &Self::GetLoadedPanel, &Self::GetPanel, &Self::IsShow, &Self::LoadPanel, &Self::AddPanel>()
        .Methods<&Self::ShowPanel>()
        .Defaults(true, engine::Value())
        .Methods<&Self::HidePanel>()
        .Methods<&Self::HideAllPanel>()
        .Defaults(true)
        .Methods<&Self::getCurPanelObj, &Self::OnChangePanel>()
        .Methods<&Self::ReturnPrePanel>()
        .Defaults(true)
        .Methods<&Self::GetPrePanelName>()
        .Methods<&Self::ShowDialog>()
        .Defaults(true, 0)
        .Methods<&Self::HideDialog>()
        .Defaults(true)
        .Methods<&Self::HideAllDialog, &Self::HasDialog, &Self::GetDialog, &Self::DestroyPanel, &Self::DestroyDialog,
                 &Self::CheckMaxCache, &Self::CheckDestroyMemery, &Self::Release, &Self::Init, &Self::SetUIVisible>()
        .Statics<&Self::GetLayerSortOrder, &Self::GetUIScreenSize>();
}

int32_t PanelManager::MaxCacheNumber() { return engine::Shared<Limits>().MaxCacheNumber; }
void PanelManager::SetMaxCacheNumber(int32_t number) { engine::Shared<Limits>().MaxCacheNumber = number; }
int32_t PanelManager::MaxCacheTimes() { return engine::Shared<Limits>().MaxCacheTimes; }
void PanelManager::SetMaxCacheTimes(int32_t seconds) { engine::Shared<Limits>().MaxCacheTimes = seconds; }

// --- The panels

void PanelManager::RegPanel(engine::Ptr<MainPanelUICfg> config, const std::string& panelName) {
    // The first row for a name wins; registering the name again changes nothing.
    mPrefabMap.try_emplace(panelName, std::move(config));
}

engine::Ptr<MainPanelUICfg> PanelManager::GetPanelConfig(const std::string& name) const {
    return engine::Find(mPrefabMap, name);
}

bool PanelManager::IsPreload(const std::string& panelName) const {
    auto row = GetPanelConfig(panelName);
    return row && row->preload;
}

PanelBase* PanelManager::GetLoadedPanel(const std::string& panelName) const {
    return engine::Find(panelDic, panelName).Get();
}

// Callers get their own list, so they can destroy or load panels while they walk through it. An
// entry can still become null on the way when a script destroys that panel.
std::vector<engine::Ref<PanelBase>> PanelManager::LoadedPanels() const {
    std::vector<engine::Ref<PanelBase>> panels;
    for (const auto& [name, panel] : panelDic) {
        if (panel) panels.push_back(panel);
    }
    return panels;
}

bool PanelManager::IsShow(const std::string& panelName) const {
    const PanelBase* panel = GetLoadedPanel(panelName);
    return panel && panel->IsShown() && panel->Owner().ActiveInHierarchy();
}

PanelBase* PanelManager::FindOrLoadPanel(const std::string& panelName) {
    if (!isLoadedPanel(panelName)) LoadPanel(GetPanelConfig(panelName), panelName);
    return GetLoadedPanel(panelName);
}

PanelBase* PanelManager::GetPanel(const std::string& panelName) {
    if (PanelBase* panel = GetLoadedPanel(panelName)) return panel;
    PanelBase* panel = FindOrLoadPanel(panelName);
    // Only a newly loaded panel gets here. Its script runs, but without a call to Show the panel
    // stays out of view.
    if (panel) panel->ActivateAndRunScript();
    return GetLoadedPanel(panelName);  // its script may have destroyed it
}

void PanelManager::LoadPanel(engine::Ptr<MainPanelUICfg> config, const std::string& panelName) {
    PanelBase* panel = config ? MakePanel(config, panelName, uUIRootObj.Get()) : nullptr;
    if (!panel) return;
    panel->SetDefaultSortOrder(GetLayerSortOrder(config->enumLayerType));
    panel->SetLayer(config->enumLayerType + 1);
    // With enumLayerType 2 and subTypeLayer 5 the panel gets layer 3, and its sort order lies 5
    // above the default order of its layer type.
    panel->SetSortOrder(panel->DefaultSortOrder() + config->subTypeLayer);
    panelDic.insert_or_assign(panelName, panel);
    panel->Owner().SetActive(false);
}

// A panel added here isn't entered in panelDic: GetLoadedPanel doesn't find it, the cache checks
// don't unload it, and each call makes another copy.
PanelBase* PanelManager::AddPanel(const std::string& panelName, engine::SceneObject* parentPanel) {
    auto row = GetPanelConfig(panelName);
    if (!row) return nullptr;
    engine::SceneObject* parent = parentPanel ? parentPanel : uUIRootObj.Get();
    PanelBase* panel = MakePanel(row, panelName, parent);
    if (!panel) return nullptr;
    panel->GetTransform().SetLocalScale({1, 1, 1});
    const PanelBase* outerPanel = parent ? parent->GetComponent<PanelBase>() : nullptr;
    if (outerPanel) CommonTools::SetLayer(&panel->Owner(), parent->Layer());  // both are seen and hidden together
    panel->SetDefaultSortOrder((outerPanel ? outerPanel->DefaultSortOrder() : 0) + 1);
    panel->SetLayer((parent ? parent->Layer() : 0) + 1);
    panel->SetSortOrder(panel->DefaultSortOrder() + row->subTypeLayer);
    panel->Owner().SetActive(true);
    return panel;
}

PanelBase* PanelManager::MakePanel(const engine::Ptr<MainPanelUICfg>& config, const std::string& panelName,
                                   engine::SceneObject* parent) {
    auto prefab = CoreEntry::gResLoader()->LoadResource(config->prefabPath);
    if (!prefab) {
        log::Error("没有找到 界面路径:" + config->prefabPath);
        return nullptr;
    }
    FindUiCamera();
    auto& runtime = engine::Runtime::Current();
    engine::SceneObject* object = runtime.Copy(prefab->Root(), parent ? &parent->GetTransform() : nullptr);
    // The components of an active copy could start before the canvas, row and name below are set.
    // This is only reported; the panel is used all the same.
    if (object->ActiveSelf()) log::Error("保存该UI预设体时，名字左侧不能勾选保存！ name:{0}", panelName);
    auto* panel = object->GetComponent<PanelBase>();
    if (!panel) {
        log::Error(config->prefabPath + ".template needs a PanelBase on its first object");
        runtime.Destroy(object);
        return nullptr;
    }
    // LoadPanel and AddPanel set the layer and sort order after this, and these reach the canvas
    // only if the panel already knows it.
    panel->SetCanvas(object->GetComponent<engine::Canvas>());
    if (auto canvas = panel->Canvas()) canvas->SetCamera(m_uiCamera);
    panel->mCfg = config;
    panel->SetPanelName(panelName);
    // GetDialog looks for this object name, so it must equal the name in the table.
    object->SetName(panelName);
    return panel;
}

// --- Full-screen panels

void PanelManager::ShowPanel(const std::string& panelName, bool, engine::Callback<void()> onShown) {
    FindUiCamera();
    ++m_showTimesMap[panelName];
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    auto row = GetPanelConfig(panelName);
    if (!row) return LogUnknownPanel(panelName);
    if (panelName == mCurPanelName && IsShow(panelName)) return;
    // A script that runs while the old panel is being hidden can't start a second change. The
    // request is dropped, and onShown isn't called.
    if (IsReplacingPanel()) return;

    // The old panel stays if the new one can't be loaded.
    if (FindOrLoadPanel(panelName) && ReplaceCurrentPanel(panelName) && onShown) onShown();
}

bool PanelManager::ReplaceCurrentPanel(const std::string& loadedPanelName) {
    // m_incomingPanel is set only until the old panel is hidden. Show comes after it is restored,
    // so the new panel's script may itself change panels.
    const std::string previousName = mCurPanelName, outerIncoming = std::exchange(m_incomingPanel, loadedPanelName);
    SetCurPanelAndHideDialogs(loadedPanelName);
    PanelBase* previousPanel = previousName == loadedPanelName ? nullptr : GetLoadedPanel(previousName);
    if (previousPanel) previousPanel->Hide();
    m_incomingPanel = outerIncoming;
    // The old panel's script may have closed all panels.
    PanelBase* panel = mCurPanelName == loadedPanelName ? GetLoadedPanel(loadedPanelName) : nullptr;
    if (panel) panel->Show();
    return panel;
}

void PanelManager::SetCurPanelAndHideDialogs(const std::string& name) {
    if (name == mCurPanelName) return;
    mCurPanelName = name;
    if (name.empty() || engine::Contains(m_PanelNameStack, name)) return;
    m_PanelNameStack.push_back(name);
    OnChangePanel();
}

void PanelManager::OnChangePanel() {
    // Dialogs that the scripts open while these are being hidden stay open.
    for (const auto& dialog : std::exchange(mShowDlgList, {})) {
        if (dialog) dialog->Hide();
    }
}

int32_t PanelManager::GetCloseCount(const std::string& panelName) const {
    // Two calls that close everything and three for this panel give 5. A caller that compares the
    // number before and after some work learns whether a close was asked for meanwhile, even if
    // the panel wasn't loaded.
    return m_closeAllCount + engine::Lookup(m_closeCounts, panelName);
}

void PanelManager::HidePanel(const std::string& panelName) {
    ++m_closeCounts[panelName];
    if (PanelBase* panel = GetLoadedPanel(panelName)) panel->Hide();
    CheckMaxCache();
}

void PanelManager::HideAllPanel(bool) {
    ++m_closeAllCount;
    // Cleared before the scripts run: ReplaceCurrentPanel sees by this that its new panel must not
    // open any more.
    mCurPanelName.clear();
    for (const auto& panel : LoadedPanels()) {
        if (panel) panel->Hide();
    }
    CheckMaxCache();
}

std::string PanelManager::GetPrePanelName() const {
    return m_PanelNameStack.size() < 2 ? std::string() : m_PanelNameStack[m_PanelNameStack.size() - 2];
}

// Takes names off the stack until one is left that can be shown. With UIMain, A, B on it and B
// current, B and A come off, A is shown, and ReplaceCurrentPanel puts it back, which leaves
// UIMain, A. If no panel is current, as after HideAllPanel, the top name itself can be opened
// again.
bool PanelManager::ReturnPrePanel(bool) {
    auto& stack = m_PanelNameStack;
    auto pop = [&stack] {
        std::string name = std::move(stack.back());
        stack.pop_back();
        return name;
    };
    // These panels only ask the player to wait, so there is no way back to them.
    auto isWaitPanel = [](const std::string& name) { return name == "UIWaitDialog" || name == "PanelLoadingWindow"; };

    if (stack.empty() || IsReplacingPanel()) return false;
    std::string name = pop();
    if (stack.empty()) return false;
    // "UIMain" lies behind all other panels: the way leads there only if no older panel is left.
    while (!mCurPanelName.empty() && !stack.empty() && (isWaitPanel(name) || name == "UIMain" || name == mCurPanelName))
        name = pop();
    // A panel that can't be loaded is dropped, and the next older name is tried. The loop above
    // may have stopped at an empty stack, so the name is tested once more.
    for (;; name = pop()) {
        if (isWaitPanel(name) || name == mCurPanelName) return false;
        if (FindOrLoadPanel(name)) break;
        if (stack.empty()) return false;
    }
    ReplaceCurrentPanel(name);
    return true;
}

// --- Dialogs

PanelBase* PanelManager::ShowDialog(const std::string& panelName, bool, int32_t) {
    auto row = GetPanelConfig(panelName);
    if (!row) {
        LogUnknownPanel(panelName);
        return nullptr;
    }
    ++m_showTimesMap[panelName];
    PanelBase* panel = FindOrLoadPanel(panelName);
    if (!panel) return nullptr;
    // Listed before it is shown, so that a script that closes the dialog in OnShow finds and
    // removes the entry.
    mShowDlgList.push_back(panel);
    if (auto canvas = panel->Canvas()) canvas->BringToFrontWithinOrder();  // the newest dialog lies on top
    panel->ShowWithConfiguredPopIn();
    return GetLoadedPanel(panelName);  // its script may have destroyed it
}

void PanelManager::HideDialog(const std::string& panelName, bool) {
    ++m_closeCounts[panelName];
    PanelBase* panel = GetLoadedPanel(panelName);
    if (!panel || !HasPanel(panelName)) return LogUnknownPanel(panelName);
    auto listed = std::ranges::find(mShowDlgList, engine::Ref<PanelBase>(panel));
    if (listed != mShowDlgList.end()) mShowDlgList.erase(listed);
    panel->Hide();
    CheckMaxCache();
}

void PanelManager::HideAllDialog() {
    // Deactivating can run scripts that change the list, hence the copy. The dialogs stay listed
    // and flagged as shown, and Show only has to activate them again.
    for (const auto& dialog : std::vector(mShowDlgList)) {
        if (dialog && dialog->Owner().ActiveInHierarchy() && dialog->Owner().Name() != topBar)
            dialog->Owner().SetActive(false);
    }
    RefreshWorldVisibility();
    CheckMaxCache();
}

void PanelManager::RefreshWorldVisibility() {
    if (auto follow = CoreEntry::gCameraMgr()->FindFollowCamera()) follow->RefreshWorldVisibility();
}

bool PanelManager::HasDialog() const {
    return std::ranges::any_of(mShowDlgList, [](const auto& dialog) {
        return dialog && dialog->IsShown() && dialog->Owner().ActiveInHierarchy() && dialog->Owner().Name() != topBar;
    });
}

PanelBase* PanelManager::GetDialog(const std::string& panelName) const {
    auto found = std::find_if(mShowDlgList.rbegin(), mShowDlgList.rend(),
                              [&](const auto& dialog) { return dialog && dialog->Owner().Name() == panelName; });
    return found == mShowDlgList.rend() ? nullptr : found->Get();
}

// --- Unloading

void PanelManager::DestroyPanel(const std::string& panelName) {
    PanelBase* panel = GetLoadedPanel(panelName);
    // The entry goes before the panel is hidden, so a script that asks for this name during the
    // hiding gets a new copy and not the old one.
    panelDic.erase(panelName);
    if (!panel) return;
    // Comes before the hiding, so that Hide sees WillBeDestroyed and doesn't reopen the panel for
    // a script that called Show. When OnDestroyed calls Hide again, the panel is no longer shown
    // and nothing is repeated.
    engine::Runtime::Current().Destroy(&panel->Owner());
    panel->Hide();  // at once: the panel may be opened anew in this frame
}

void PanelManager::DestroyDialog(const std::string& panelName) {
    // Must come first, as it also takes the dialog off the list. CheckMaxCache inside it may
    // already have unloaded the panel, which DestroyPanel tolerates.
    HideDialog(panelName, false);
    DestroyPanel(panelName);
}

// Unloads at most one panel for each call. With the default limit of 10, an eleventh hidden panel
// makes the one with the greatest age go. Panels with cache set in their row neither count nor go.
void PanelManager::CheckMaxCache() {
    int32_t hiddenCount = 0;
    float longestHidden = 0;
    std::string oldest;
    for (const auto& panel : LoadedPanels()) {
        if (panel->IsShown() || (panel->mCfg && panel->mCfg->cache)) continue;
        ++hiddenCount;
        if (panel->PanelName() == mCurPanelName) continue;  // it may be about to show
        float age = panel->InsistOnShowTime();
        // The comparison starts at 0, so a panel hidden at this very moment isn't chosen; without
        // another candidate nothing is unloaded.
        if (age <= longestHidden) continue;
        longestHidden = age;
        oldest = panel->PanelName();
    }
    if (hiddenCount > MaxCacheNumber() && !oldest.empty()) DestroyPanel(oldest);
}

void PanelManager::CheckDestroyMemery() {
    constexpr float secondsForEachShow = 20;
    for (const auto& panel : LoadedPanels()) {
        const std::string& name = panel->PanelName();
        if (name == "UIMain" || (panel->mCfg && panel->mCfg->preload) || engine::Contains(m_PanelNameStack, name))
            continue;
        // A panel requested 3 times is kept for 60 seconds after it was last shown or hidden, and
        // with an InMemoryTime of 30 for 90 seconds.
        const float keepSeconds = static_cast<float>(engine::Lookup(m_showTimesMap, name)) * secondsForEachShow;
        if (GameTime() - panel->LastShowTime() <= keepSeconds + panel->InMemoryTime() ||
            panel->Owner().Layer() != layerHide)
            continue;
        // The name refers to a string inside the panel, so a copy is passed. One panel at most
        // goes for each call.
        return DestroyPanel(std::string(name));
    }
}

void PanelManager::Release(bool clearAll) {
    ++m_closeAllCount;
    // The lists are emptied before the panels are hidden, so that their scripts find no current
    // panel, no way back and no open dialogs.
    m_PanelNameStack.clear();
    m_showTimesMap.clear();
    mShowDlgList.clear();
    mCurPanelName.clear();
    for (const auto& panel : LoadedPanels()) {
        if (!panel) continue;
        if (clearAll || !panel->mCfg || !(panel->mCfg->preload || panel->mCfg->cache)) {
            DestroyPanel(std::string(panel->PanelName()));
        } else {
            // Kept panels are also deactivated, which Hide alone doesn't do. The hiding may have
            // destroyed the panel, hence the second test.
            panel->Hide();
            if (panel) panel->Owner().SetActive(false);
        }
    }
}

// --- The objects above the panels

void PanelManager::OnCreated() { layerHide = engine::LayerNumber("outui"); }

// Can be called again: each root is made only if it is missing. If the 3D root can't be loaded,
// the other isn't made either, and the next call tries both.
void PanelManager::Init() {
    auto& runtime = engine::Runtime::Current();
    auto makeRoot = [&runtime](const std::string& path) -> engine::SceneObject* {
        auto prefab = CoreEntry::gResLoader()->LoadResource(path);
        if (!prefab) return nullptr;
        engine::SceneObject* root = runtime.Copy(prefab->Root());
        root->SurviveSceneLoads();
        return root;
    };

    mUIRoot3d = runtime.Find("UIRoot3D");
    if (!mUIRoot3d) {
        int32_t number = ClientSetting::Instance().GetIntValue("MaxCacheNumbe");
        if (number > 0) SetMaxCacheNumber(number);
        // The setting can only lengthen the time: 60 leaves the default of 180, 300 replaces it.
        SetMaxCacheTimes(std::max(MaxCacheTimes(), ClientSetting::Instance().GetIntValue("MaxCacheTimes")));
        mUIRoot3d = makeRoot(root3DPrefabPath);
        if (!mUIRoot3d) return;
        mUIRoot3d->SetName("UIRoot3D");
        mUIRoot3d->GetTransform().SetPosition({0, 1000, 0});
    }
    if (uUIRootObj) return;
    uUIRootObj = makeRoot(uUIRootPath);
    if (uUIRootObj) uUIRootObj->SetActive(true);
}

void PanelManager::FindUiCamera() {
    // Looked up again on later calls until it is found, since the root may not exist yet at the
    // first one.
    if (!m_uiCamera && uUIRootObj) m_uiCamera = uUIRootObj->FindBelow<engine::Camera>();
}

void PanelManager::SetUIVisible(bool visible) {
    if (m_uiCamera) m_uiCamera->SetEnabled(visible);
    if (visible) CoreEntry::gCameraMgr()->moveToPlayer();
}

engine::Vec2 PanelManager::GetUIScreenSize(const engine::Canvas& canvas) {
    const auto& device = engine::Shared<engine::Device>();
    engine::Vec2 screen{static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
    auto* scaler = canvas.GetComponent<engine::CanvasScaler>();
    // With a scaler the size is in the canvas's units, without one in the pixels of the screen.
    return scaler ? scaler->SizeInUnits(screen) : screen;
}

}  // namespace QEND
