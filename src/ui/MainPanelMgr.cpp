/*
 * Turns the scripts' panel table into panel rows, opens and closes panels by the type in their
 * row, and keeps background pictures by name. Init comes first: it fills the registry that Open,
 * OpenAsyn and Close look names up in, and then shows the scene's first panel. Open works at once,
 * while OpenAsyn puts a request into a queue that is worked off from its front as templates
 * arrive. The name of the next first panel and the pictures lie in a shared state beside the
 * component, so the static functions that use them need no instance.
 */
#include "ui/MainPanelMgr.h"

#include "core/AppConst.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Find.h"
#include "res/FileHelper.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

// Lives apart from the component, so gotoPanel can name a panel before any manager exists, and the
// pictures don't go when one is destroyed.
struct PanelManagerState {
    engine::Ref<MainPanelMgr> m_instance;
    std::string m_firstPanel;
    std::map<std::string, engine::Ptr<engine::Texture>> m_TextureSet;
};
PanelManagerState& State() { return engine::Shared<PanelManagerState>(); }

// Returns null if no bundle file is found or it can't be opened. The bundle's name comes from the
// whole path without its extension, but the texture inside is asked for by the last part of that
// path alone.
engine::Ptr<engine::Texture> ReadBackground(const std::string& path) {
    std::string fullPath = "UI/" + path;
    fullPath.resize(fullPath.size() - engine::Extension(fullPath).size());
    std::string file = FileHelper::SearchFilePath("UI_Bundles", FileHelper::CheckBundleName(fullPath));
    auto bundle = file.empty() ? nullptr : engine::Bundle::Open(FileHelper::GetAPKPath(file));
    return bundle ? bundle->Load<engine::Texture>(engine::FileName(fullPath)) : nullptr;
}

}  // namespace

void MainPanelMgr::Describe(engine::Type<MainPanelMgr>& type) {
    using Self = MainPanelMgr;
    // Defaults fills the last argument of the method registered just before it, so OpenAsyn and
    // GetTopUI each stand in a call of their own.
    type.Base<PanelManager>()
        .StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::JumpParam, &Self::bInsertStatus>()
        .Statics<&Self::gotoPanel>()
        .Methods<&Self::Open>()
        .Methods<&Self::OpenAsyn>()
        .Defaults(engine::Value())
        .Methods<&Self::Close, &Self::CloseCurPanel>()
        .Methods<&Self::GetTopUI>()
        .Defaults(false)
        .Methods<&Self::IsHaveFullView, &Self::UpdateCamera, &Self::UpdateCameraControl, &Self::UpdateCameraRotate,
                 &Self::UpdateCameraFarNear, &Self::UpdateCameraFocus, &Self::UpdateMainPlayerPos, &Self::CreateItem>()
        .Statics<&Self::LoadStreamTexture, &Self::GetTexture2D, &Self::ClearTexture2D>();
}

// Returns what CoreEntry holds. The instance in State() serves to recognise a second manager and
// isn't handed out.
engine::Ref<MainPanelMgr> MainPanelMgr::Instance() { return CoreEntry::gMainPanelMgr(); }

// Only one instance may exist: a second one destroys its own object.
void MainPanelMgr::OnCreated() {
    auto& instance = State().m_instance;
    // Leaves before PanelManager::OnCreated, so the second manager is never set up and the first
    // stays registered.
    if (instance) return engine::Runtime::Current().Destroy(&Owner());
    instance = this;
    PanelManager::OnCreated();
}

// Destroys the panels first, while the objects that their scripts use still exist.
void MainPanelMgr::OnQuit() {
    for (const auto& panel : LoadedPanels()) {
        if (panel) engine::Runtime::Current().DestroyNow(&panel->Owner());
    }
    // With the entry cleared here, OnDestroyed finds that it isn't the registered instance and
    // returns before its log line.
    State().m_instance = nullptr;
}

void MainPanelMgr::OnDestroyed() {
    auto& instance = State().m_instance;
    // A second manager that destroys itself also gets here; it must not clear the entry of the
    // first.
    if (instance.Get() != this) return;
    log::Info("{0} is gone", GetType().Name());
    instance = nullptr;
}

// --- The table and the first panel

void MainPanelMgr::gotoPanel(const std::string& panelName) { State().m_firstPanel = panelName; }

std::string MainPanelMgr::FirstPanelOfNextScene() {
    return State().m_firstPanel.empty() ? "UIMain" : State().m_firstPanel;
}

// If the table can't be read, this ends before the first panel's name is cleared, so the name
// still holds for the next call.
void MainPanelMgr::Init() {
    PanelManager::Init();
    if (!HasRegisteredPanels() && !ReadPanelTable()) return log::Error("请检查 MainPanelUIConfig ");
    // Without a role, as on the login panel, nothing is loaded ahead.
    if (PlayerData::Instance().RoleID != 0) {
        for (const auto& row : mPreloadList) {
            if (!isLoadedPanel(row->panelName)) LoadPanel(row, row->panelName);
        }
    }
    // The name is taken and cleared before the panel is shown, so a gotoPanel call made while it
    // opens counts for the next scene.
    const std::string first = FirstPanelOfNextScene();
    State().m_firstPanel.clear();
    ShowPanel(first, true, nullptr);
}

bool MainPanelMgr::ReadPanelTable() {
    using Row = engine::Ptr<engine::ScriptTable>;
    auto table = LuaMgr::Instance()->Globals()->Get<Row>("t_MainPanelUI");
    if (!table) return false;
    // Sorted by id, so panels are registered and preloaded in ascending order, whatever order the
    // script table yields its pairs in.
    std::map<int32_t, Row> rows;
    table->ForEachPair([&](const engine::Value& id, const engine::Value& columns) {
        // A row that can't be converted is logged by its id and left out; the others are still
        // read.
        engine::RunAndLogFailure("t_MainPanelUI, " + id.ToText(),
                                 [&] { rows[engine::FromValue<int32_t>(id)] = engine::FromValue<Row>(columns); });
    });
    for (const auto& [id, columns] : rows) {
        if (!columns) continue;
        auto row = engine::New<MainPanelUICfg>();
        // Columns are matched by the names under which MainPanelUICfg::Describe registers its
        // fields. A field whose column is missing keeps its default.
        for (const auto& field : engine::TypeOf<MainPanelUICfg>().Members()) {
            auto value = columns->Get<engine::Value>(field->name);
            if (value.IsNone()) continue;
            // A column that can't be read counts as missing.
            engine::RunAndLogFailure(engine::Format("t_MainPanelUI, {0}, {1}", id, field->name),
                                     [&] { field->Write(static_cast<engine::Record*>(row.Get()), value); });
        }
        // Names of one or two bytes don't register a panel: "ab" is passed over, "Bag" is taken.
        if (row->panelName.size() > 2) RegPanel(row, row->panelName);
        if (row->preload) mPreloadList.push_back(row);
    }
    return true;
}

// --- Opening and closing

PanelBase* MainPanelMgr::Open(const std::string& name) {
    auto row = GetPanelConfig(name);
    if (!row) return nullptr;
    if (row->type == MainPanelUICfg::FullScreen) {
        ShowPanel(name, true, nullptr);
        return GetPanel(name);
    }
    // A row whose type is neither FullScreen nor Dialog opens nothing.
    if (row->type != MainPanelUICfg::Dialog) return nullptr;
    // Closes the present panel only if the new one can be loaded.
    if (isLoadedPanel(name) || CoreEntry::gResLoader()->LoadResource(row->prefabPath)) CloseCurPanel();
    return ShowDialog(name, true, 0);
}

void MainPanelMgr::OpenAsyn(const std::string& name, engine::Callback<void(PanelBase*)> onOpened) {
    auto row = GetPanelConfig(name);
    if (!row) return;
    // `onOpened` may be empty, so it is called through this check.
    auto callIfSet = [onOpened](PanelBase* panel) {
        if (onOpened) onOpened(panel);
    };
    engine::Ref<MainPanelMgr> self = this;
    auto open = [self, row, name, callIfSet] {
        if (row->type == MainPanelUICfg::FullScreen)
            self->ShowPanel(name, false, [self, name, callIfSet] { callIfSet(self->GetPanel(name)); });
        else
            callIfSet(row->type == MainPanelUICfg::Dialog ? self->ShowDialog(name, true, 0) : nullptr);
    };
    // The close count is noted now. If it differs when the request's turn comes, the panel was
    // closed in between and must not open.
    const auto pending = std::make_shared<PendingPanel>(name, GetCloseCount(name), open);
    // Queued before the load starts, so a load that finishes at once already finds its request.
    m_pendingPanels.push_back(pending);
    // The template stays with the resource loader, which then has it for the panel.
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(row->prefabPath, [self, pending](const engine::Value&) {
        // The loaded value isn't looked at, so a callback that comes with none can't hold up the
        // queue either.
        pending->isLoadDone = true;
        // Panels open in the order in which they were asked for, whichever has loaded first.
        while (self && !self->m_pendingPanels.empty()) {
            // Say A and then B are asked for, and B loads first: the front is A, not done, so
            // nothing opens. When A's load ends, the loop opens A and then B.
            const auto next = self->m_pendingPanels.front();
            const bool closed = self->GetCloseCount(next->panel) != next->closeCount;
            // A closed request is dropped without waiting for its load, so it doesn't block those
            // behind it.
            if (!closed && !next->isLoadDone) return;
            // Removed before it opens: opening runs other code, which may get back to this queue
            // and must not open the same request twice.
            self->m_pendingPanels.pop_front();
            if (!closed) engine::RunAndLogFailure(next->panel, next->open);
        }
    });
}

void MainPanelMgr::Close(const std::string& name) {
    auto row = GetPanelConfig(name);
    if (!row) return;
    if (row->type == MainPanelUICfg::FullScreen) HidePanel(name);
    if (row->type == MainPanelUICfg::Dialog) HideDialog(name, true);
}

void MainPanelMgr::CloseCurPanel() {
    // The lowest full-screen panel, "UIMain", stays, so closing never leaves the scene without it.
    std::string name = CurPanelName();
    if (name != "UIMain") Close(name);
}

PanelBase* MainPanelMgr::GetTopUI(bool topbar) const {
    PanelBase* top = nullptr;
    // A panel without a canvas counts as order 0.
    auto orderOf = [](const PanelBase& panel) { return panel.Canvas() ? panel.Canvas()->sortingOrder : 0; };
    auto consider = [&](PanelBase* panel) {
        if (!panel || !IsShow(panel->PanelName())) return;
        bool counts = (panel->mCfg && !panel->mCfg->ignoreguide) || (topbar && panel->PanelName() == "CommonTopBar");
        // With >=, the later of two equal panels wins. Since dialogs are considered after the
        // panels, a dialog of order 10 beats a panel of order 10.
        if (counts && (!top || orderOf(*panel) >= orderOf(*top))) top = panel;
    };
    for (const auto& [name, panel] : panelDic) consider(panel.Get());
    // Dialogs with the same order: the one that was asked for last lies on top.
    for (const auto& dialog : mShowDlgList) consider(dialog.Get());
    return top;
}

bool MainPanelMgr::IsHaveFullView() const {
    // Panels stay in panelDic while they are hidden, so being there isn't enough; IsShow decides.
    return std::ranges::any_of(panelDic, [&](const auto& entry) {
        const auto& panel = entry.second;
        return panel && panel->mCfg && panel->mCfg->fullview && IsShow(panel->PanelName());
    });
}

// --- Backgrounds

engine::Task MainPanelMgr::LoadStreamTexture(std::string path, std::string realName, std::string fallbackPath) {
    // Loads in one go, without waiting anywhere. The strings are taken by value because a
    // coroutine keeps copies of such parameters, while references could outlive the caller's
    // strings.
    LoadTexture2DNow(path, realName, fallbackPath);
    co_return;
}

void MainPanelMgr::LoadTexture2DNow(const std::string& path, const std::string& cachedName,
                                    const std::string& fallbackPath) {
    if (!AppConst::UseAssetBundle) return;
    auto texture = ReadBackground(path);
    // The second call has no fallback, so there is one retry at most. A `cachedName` that is set
    // is passed on, and the substitute is then found under the name the caller knows.
    if (!texture && !fallbackPath.empty()) return LoadTexture2DNow(fallbackPath, cachedName, "");
    if (texture)
        State().m_TextureSet[cachedName.empty() ? path : cachedName] = texture;
    else
        log::Error("load " + path + " error");
}

engine::Ptr<engine::Texture> MainPanelMgr::GetTexture2D(const std::string& name) {
    return engine::Find(State().m_TextureSet, name);
}

void MainPanelMgr::ClearTexture2D() { State().m_TextureSet.clear(); }

}  // namespace QEND
