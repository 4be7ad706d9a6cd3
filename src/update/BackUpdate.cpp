#include "update/BackUpdate.h"

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"
#include "session/Account.h"
#include "ui/MyLoc.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

constexpr const char* shownKey = "HightAccoutShowed";
// If a package can't be had, the player may start after this time.
constexpr double progressTimeout = 10;  // seconds without progress

struct Shown {
    bool shown = false;
};

struct StateRow {
    EVersionState state;
    const char* tip;  // a localisation key
};
constexpr StateRow rows[] = {
    {EVersionState::PackageUpdating, "CS.BackUpdate.104.0"},
    {EVersionState::PackageUpdateFail, "CS.BackUpdate.113.0"},
    {EVersionState::AllPackageDownloaded, "CS.BackUpdate.107.0"},
    {EVersionState::PackageExtracting, "CS.BackUpdate.117.0"},
    {EVersionState::PackageExtractSuccess, "CS.BackUpdate.121.0"},
    {EVersionState::PackageExtractFail, "CS.BackUpdate.124.0"},
};

bool AllPackagesDownloaded() {
    auto updater = CVersionManager::Instance();
    return !updater || updater->IsAllSubPackageDownloaded();
}

}  // namespace

void BackUpdate::Describe(engine::Type<BackUpdate>& type) {
    type.Base<engine::Component>()
        .StaticField<&BackUpdate::ShowBackUpdate>("ShowBackUpdate")
        .Methods<&BackUpdate::OnUpdateResEvent>();
}

bool& BackUpdate::ShowBackUpdate() { return engine::Shared<Shown>().shown; }

bool BackUpdate::MustPlayerWait() const {
    if (AllPackagesDownloaded() || !CVersionManager::Instance()->IsFetchingPackages()) return false;
    if (CVersionManager::IsReview()) return true;
    const ClientSetting& settings = ClientSetting::Instance();
    int32_t level = settings.GetIntValue("SubpackageDownloadLevel");
    log::Info("SubpackageDownloadLevel: {0}", level);
    return engine::Shared<engine::Preferences>().GetInt(shownKey) <= 0 && settings.GetBoolValue("ShowBackDownload") &&
           level < Account::Instance().RoleMaxLevel();
}

void BackUpdate::OnCreated() {
    m_mustWait = MustPlayerWait();
    if (!m_mustWait) Owner().SetActive(false);
}

void BackUpdate::OnEnabled() { ShowBackUpdate() = m_mustWait; }
void BackUpdate::OnDisabled() { ShowBackUpdate() = false; }

void BackUpdate::OnFirstFrame() {
    auto part = [this](const char* path) {
        engine::Transform* found = GetTransform().FindChild(path);
        if (!found) throw std::runtime_error(std::string("the background update has no ") + path);
        return &found->Owner();
    };
    _proBar = part("Slider")->GetComponent<engine::ProgressBar>();
    _updatePro = part("Slider/updatePro")->GetComponent<engine::Text>();
    _txtTip = part("Tip")->GetComponent<engine::Text>();
    _proBar->SetValue(0);
    _updatePro->SetText("");
    _txtTip->SetText("");
    // All packages may have come since OnCreated().
    if (AllPackagesDownloaded()) return engine::Runtime::Current().Destroy(&Owner());
    if (engine::Transform* page = GetTransform().Parent()) _selectBtn = page->FindChild("PageRoleSelect/Start");
    SetStartButtonVisible(false);
    m_lastProgressTime = UnscaledTime();
    CVersionManager::Instance()->OnVersionProgressEvent->Add({this, &BackUpdate::OnUpdateResEvent});
}

void BackUpdate::OnFrame() {
    if (UnscaledTime() - m_lastProgressTime > progressTimeout) SetStartButtonVisible(true);
}

void BackUpdate::SetStartButtonVisible(bool shown) {
    if (_selectBtn) _selectBtn->Owner().SetActive(shown);
}

void BackUpdate::OnUpdateResEvent(VersionProgressEvent* data) {
    const StateRow* row = engine::Find(rows, data->state, &StateRow::state);
    if (!row) return;
    _txtTip->SetText(MyLoc::Get(row->tip));
    if (data->state == EVersionState::PackageUpdating) {
        _proBar->SetValue(data->Fraction());
        _updatePro->SetText(data->SizeText());
    } else if (data->state != EVersionState::PackageExtractSuccess &&
               data->state != EVersionState::PackageExtractFail) {
        _updatePro->SetText("");
    }
    if (data->state != EVersionState::PackageUpdateFail) m_lastProgressTime = UnscaledTime();
    if (data->state == EVersionState::AllPackageDownloaded) engine::Runtime::Current().Destroy(&Owner());
}

void BackUpdate::OnDestroyed() {
    SetStartButtonVisible(true);
    if (!m_mustWait) return;
    if (AllPackagesDownloaded()) {
        auto& preferences = engine::Shared<engine::Preferences>();
        preferences.SetInt(shownKey, 1);
        preferences.Save();
    }
    if (auto updater = CVersionManager::Instance())
        updater->OnVersionProgressEvent->Remove({this, &BackUpdate::OnUpdateResEvent});
}

}  // namespace QEND
