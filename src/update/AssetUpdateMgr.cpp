/*
 * Leads the update from the version to the running game. Before the start, each step hands the
 * next one over as a callback: version, server address, comparison, question, download, and then
 * the Ready event. After Ready the remaining build groups are fetched one by one, and those that
 * failed are asked for again in later rounds with growing pauses. The steps share the size record
 * of the present list, which a new comparison replaces, and one event record, which carries the
 * results to the window and to scripts.
 */
#include "update/AssetUpdateMgr.h"

#include <algorithm>

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/object/Runtime.h"
#include "ui/MyLoc.h"
#include "update/BundleServer.h"
#include "update/HttpDownloadManager.h"

namespace Bundle {
namespace {

namespace log = QEND::log;
using QEND::CoreEntry;
using QEND::MyLoc;

}  // namespace

void AssetUpdateMgr::Describe(engine::Type<AssetUpdateMgr>& type) {
    using Self = AssetUpdateMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::IsRestartGame>()
        .Property("AssetDownload", &Self::Download)
        .Methods<&Self::BeginUpdate, &Self::GetRemoteUrl, &Self::ConfirmUpdate, &Self::UpdateProgress,
                 &Self::DoDecompress, &Self::LoadScnesForTime, &Self::GetTotalDownloadSize, &Self::GetTotalDownloadNum,
                 &Self::GetCurrentDownloadSize, &Self::GetCurrentDownloadNum, &Self::IsPause, &Self::SetPause,
                 &Self::SetContinue>();
}

// This record is raised again and again, so it must not be recycled after an event.
AssetUpdateMgr::AssetUpdateMgr() { mUpdateEventParam->autoRecycle = false; }
AssetUpdateMgr& AssetUpdateMgr::Instance() { return engine::Shared<AssetUpdateMgr>(); }

// --- Events

void AssetUpdateMgr::RaiseUpdateEvent(Code code) {
    // A handler may answer during the event: ConfirmUpdate(), for one, can raise a progress event
    // that overwrites this same record. Handlers must read what they need before they call back.
    mUpdateEventParam->intParameter = code;
    CoreEntry::gEventMgr()->TriggerEvent(QEND::GE_DOWNLOAD_ASSET, mUpdateEventParam);
    mUpdateEventParam->intParameter = Progress;
}

void AssetUpdateMgr::RaiseGroupEvent(int32_t event, const std::string& text) {
    // In group events this field holds the number of the group, not a Code. The next
    // RaiseUpdateEvent writes a Code over it.
    mUpdateEventParam->intParameter = mSizeData->CurBuild;
    mUpdateEventParam->stringParameter = text;
    CoreEntry::gEventMgr()->TriggerEvent(event, mUpdateEventParam);
}

void AssetUpdateMgr::UpdateProgress(const std::string& desInfo, float progress) {
    mUpdateEventParam->floatParameter = progress;
    mUpdateEventParam->stringParameter = desInfo;
    RaiseUpdateEvent(Progress);
}

// --- Before the game starts

void AssetUpdateMgr::BeginUpdate() {
    // If this is called twice in a row, the first callback has number 1 and the second number 2.
    // The answer to the first then finds 2 as the current number and is dropped.
    GetBundleVersion::GetVersion(ReplaceStepCallback(&AssetUpdateMgr::OnGetVersionCallback), *this);
}

void AssetUpdateMgr::OnGetVersionCallback(bool success, const std::string& content) {
    log::Info("got version:{0};{1}", success, content);
    if (success) return GetRemoteUrl();
    UpdateProgress(MyLoc::Get("CS.AssetUpdateMgr.71.0"), 0);
    RaiseUpdateEvent(NoVersion);
}

void AssetUpdateMgr::GetRemoteUrl() {
    // Clears the reason of an earlier failure, so that the next message isn't chosen by it.
    mUpdateEventParam->objParameter1 = {};
    // After two failures the version is asked for again: the site may have been published anew.
    if (m_noServerCount > 1) {
        m_noServerCount = 0;
        return BeginUpdate();
    }
    GetBundleUrl::GetRemoteDownloadUrl(ReplaceStepCallback(&AssetUpdateMgr::OnGetUrlCallback), *this);
}

void AssetUpdateMgr::OnGetUrlCallback(bool success, const std::string& content) {
    log::Info("got remote download url:{0};{1}", success, content);
    // Only failures in a row add up: after the second one, the next GetRemoteUrl() starts again
    // from the version.
    m_noServerCount = success ? 0 : m_noServerCount + 1;
    if (success)
        return mAssetVersionCompare->BeginCompare(*this,
                                                  ReplaceStepCallback(&AssetUpdateMgr::OnGetNewVersionDataCallBack));
    UpdateProgress(MyLoc::Get("CS.AssetUpdateMgr.101.0"), 0);
    RaiseUpdateEvent(NoServer);
}

void AssetUpdateMgr::OnGetNewVersionDataCallBack(bool sucess, const ABConfigs& dataConfig,
                                                 const std::string& newVersionMD5) {
    if (!sucess) {
        // When the comparison fails, this argument is passed on as the reason of the failure.
        mUpdateEventParam->objParameter1 = newVersionMD5;
        // A failed comparison is treated like a server that wasn't found: it is counted and
        // NoServer is raised.
        return OnGetUrlCallback(false, "");
    }
    // From here on the state belongs to the new list. Reports for the old one must be cut off
    // first, and the answer, the missing groups and the retry pause start afresh.
    mAssetDownload->IgnoreRunningGroup();
    mSizeData = engine::New<DownloadAssetSizeCaculate>(dataConfig, newVersionMD5);
    mSizeData->SetDownLoadType(DownLoadType::FIRST_PHASE);
    m_confirmed = false;
    m_missingGroups.clear();
    m_retryDelay = 0;
    // The exchange stands first so that the flag is cleared in either case and holds for one
    // comparison only. With an empty list ConfirmUpdate() goes straight through to the end of the
    // download.
    if (std::exchange(m_skipsQuestion, false) || mSizeData->mVersionDataConfig.empty()) return ConfirmUpdate();
    ShowDownLoadAssetMsg();
}

void AssetUpdateMgr::ShowDownLoadAssetMsg() {
    mUpdateEventParam->floatParameter = 0;
    mUpdateEventParam->objParameter = engine::ToValue(mSizeData);
    RaiseUpdateEvent(Question);
}

void AssetUpdateMgr::ConfirmUpdate() {
    // The order matters: without a list the flag stays unset, so an early call doesn't use up the
    // answer. A second click on the same question ends here.
    if (!mSizeData || std::exchange(m_confirmed, true)) return;
    mAssetDownload->BeginDownLoadAsset(mSizeData->mCurrentType, this, mSizeData,
                                       [this](bool sucess) { OnDownLoadAssetComplete(sucess); });
}

void AssetUpdateMgr::FetchMissingWithoutAsking() {
    m_skipsQuestion = true;
    GetRemoteUrl();
}

// The result needs no look: in the first phase a failure is told by DownloadFailed, and this
// callback comes only with success.
void AssetUpdateMgr::OnDownLoadAssetComplete(bool) {
    UpdateProgress(MyLoc::Get("CS.AssetUpdateMgr.177.0"), 1);
    // With a restart due, Ready isn't raised and the background groups aren't begun.
    if (IsRestartGame) return RaiseUpdateEvent(RestartNeeded);
    DecompressCallback();
}

void AssetUpdateMgr::DoDecompress() {
    mAssetDecompress->DoStreamAssetDecompress(*this, [this] { DecompressCallback(); });
}

// Both the first download and the unpacking end here. Unpacking can come before any comparison,
// and then there is no list to go on with.
void AssetUpdateMgr::DecompressCallback() {
    mUpdateEventParam->stringParameter = MyLoc::Get("CS.AssetUpdateMgr.198.0");
    RaiseUpdateEvent(Ready);
    // The background groups may be loading already.
    if (mSizeData && mSizeData->mCurrentType == DownLoadType::FIRST_PHASE) UpdateInBackground();
}

engine::Task AssetUpdateMgr::LoadScnesForTime() {
    co_await engine::Seconds(1);
    RaiseUpdateEvent(Ready);
}

// --- While the game runs

// Doesn't stop the downloader after the last group: its worker ends by itself when nothing is left, and other code may
// still ask for bundles.
void AssetUpdateMgr::UpdateInBackground() {
    constexpr double maxPause = 600;  // seconds
    // The first round has a retry pause of 0 and takes each group in turn. In later rounds the
    // loop passes over the groups that aren't in m_missingGroups.
    do {
        if (!mSizeData->SetDownLoadType(DownLoadType::BACKGROUND_PHASE)) {
            if (m_missingGroups.empty()) return;
            // The pause doubles with each round: 2, 4, 8 and so on up to 512 seconds, then it
            // stays at 600. The lower bound turns the initial 0 into 2.
            m_retryDelay = std::clamp(2 * m_retryDelay, 2.0, maxPause);
            // Lets the next round look through the groups from the start.
            mSizeData->CurBuild = 0;
            QEND::MonoInstance::Instance().StartTask(UpdateInBackgroundAfter(m_retryDelay));
            return;
        }
    } while (m_retryDelay > 0 && !m_missingGroups.contains(mSizeData->CurBuild));
    log::Info("AssetUpdateMgr Build:{0} begin download!!!", mSizeData->CurBuild);
    RaiseGroupEvent(QEND::GE_Bundle_Group_BeginDowload,
                    "bundle group " + std::to_string(mSizeData->CurBuild) + "begin download");
    mAssetDownload->BeginDownLoadAsset(mSizeData->mCurrentType, this, mSizeData,
                                       [this](bool sucess) { OnBackUpdateComplete(sucess); });
}

engine::Task AssetUpdateMgr::UpdateInBackgroundAfter(double seconds) {
    // Keeping the old list alive also means that a new one can't have the same address, so the
    // comparison after the wait is reliable. If the list was replaced meanwhile, this chain ends
    // and the new list starts its own.
    const auto list = mSizeData;
    co_await engine::Seconds(seconds);
    if (list == mSizeData) UpdateInBackground();
}

void AssetUpdateMgr::OnBackUpdateComplete(bool isSucess) {
    if (!isSucess) {
        // The failed group is only noted, and the next one begins at once. It gets its next chance
        // when the round is over.
        m_missingGroups.insert(mSizeData->CurBuild);
        return UpdateInBackground();
    }
    m_missingGroups.erase(mSizeData->CurBuild);
    const std::string group = std::to_string(mSizeData->CurBuild);
    log::Info("AssetUpdateMgr Build:{0} downloaded completed!!!", group);
    log::Info("TriggerEvent GE_Bundle_Group_Downloaded");
    RaiseGroupEvent(QEND::GE_Bundle_Group_Downloaded,
                    MyLoc::Get("CS.AssetUpdateMgr.236.0") + group + MyLoc::Get("CS.AssetUpdateMgr.236.1"));
    // Groups with nothing to fetch end at once: many of them in a row must not begin one within the other.
    QEND::MonoInstance::Instance().StartTask(UpdateInBackgroundAfter(0));
}

// The pause belongs to the shared downloader, so it also holds for bundles that other code has
// asked for.
bool AssetUpdateMgr::IsPause() const { return CoreEntry::gHttpDownloadMgr()->IsPause(); }
void AssetUpdateMgr::SetPause() { CoreEntry::gHttpDownloadMgr()->SetPause(true); }
void AssetUpdateMgr::SetContinue() { CoreEntry::gHttpDownloadMgr()->SetPause(false); }

}  // namespace Bundle
