// The second updater, for bundles that the first one's packages don't hold: finds the server, compares the lists,
// fetches what the game needs before it starts and the other build groups while it runs. It tells each step by
// GE_DOWNLOAD_ASSET; the window (AssetUpdateUI) and scripts answer.
#pragma once

#include <set>
#include <string>

#include "core/EventParameter.h"
#include "update/AssetDecompress.h"
#include "update/AssetDownload.h"
#include "update/AssetVersionCompare.h"

namespace Bundle {

class AssetUpdateMgr : public engine::Record {
public:
    // The values of the event's `intParameter`. Each event also has a text, and the progress from 0 to 1.
    enum Code : int32_t {
        Progress = 0,
        Ready = 9999,            // the game may start
        Question = 10000,        // `objParameter` has the sizes; ConfirmUpdate goes on
        NoVersion = 10001,       // BeginUpdate tries again
        NoServer = 20000,        // GetRemoteUrl tries again
        DownloadFailed = 20001,  // the action in `objParameter` tries again; `objParameter1` tells why, as for NoServer
        NewProgram = 30000,      // raised by scripts; `objParameter1` is the address
        RestartNeeded = 40000
    };

    static void Describe(engine::Type<AssetUpdateMgr>& type);
    AssetUpdateMgr();
    static AssetUpdateMgr& Instance();

    // Scripts set it when the bundles that have come need a fresh start of the game.
    bool IsRestartGame = false;

    void BeginUpdate();
    void GetRemoteUrl();
    void ConfirmUpdate();
    // Fetches all that the server lists now and that is still missing, without a question: the player has agreed
    // already.
    void FetchMissingWithoutAsking();
    void UpdateProgress(const std::string& desInfo, float progress);
    // Unpacks all bundles that came with the package, then lets the game start.
    void DoDecompress();

    // The megabytes and the bundles of the background groups, in all and so far.
    float GetTotalDownloadSize() const { return mSizeData ? mSizeData->TotalSize : 0; }
    int32_t GetTotalDownloadNum() const { return mSizeData ? mSizeData->TotalNum : 0; }
    float GetCurrentDownloadSize() const { return mSizeData ? mSizeData->TotalDownloadSize : 0; }
    int32_t GetCurrentDownloadNum() const { return mSizeData ? mSizeData->TotalDownloadNum : 0; }

    bool IsPause() const;
    void SetPause();
    void SetContinue();

    const engine::Ptr<AssetDownload>& Download() const { return mAssetDownload; }

private:
    void OnGetVersionCallback(bool success, const std::string& content);
    void OnGetUrlCallback(bool success, const std::string& content);
    void OnGetNewVersionDataCallBack(bool sucess, const ABConfigs& dataConfig, const std::string& newVersionMD5);
    void ShowDownLoadAssetMsg();
    void OnDownLoadAssetComplete(bool isSucess);
    void DecompressCallback();
    void UpdateInBackground();
    engine::Task UpdateInBackgroundAfter(double seconds);
    void OnBackUpdateComplete(bool isSucess);
    engine::Task LoadScnesForTime();
    void RaiseUpdateEvent(Code code);
    void RaiseGroupEvent(int32_t event, const std::string& text);

    // Returns the callback by which a step goes on to the next one. It does nothing once a later callback was made, as
    // when the update is begun anew.
    template <class... A>
    engine::Callback<void(A...)> ReplaceStepCallback(void (AssetUpdateMgr::*step)(A...)) {
        return [this, step, run = ++m_stepNumber](A... arguments) {
            if (run == m_stepNumber) (this->*step)(std::forward<A>(arguments)...);
        };
    }

    int32_t m_stepNumber = 0;
    int32_t m_noServerCount = 0;  // how often in a row no server was found
    bool m_confirmed = false;     // ConfirmUpdate() was called for the present list; a second call does nothing
    // FetchMissingWithoutAsking() was called: what the next comparison finds is fetched without a question.
    bool m_skipsQuestion = false;
    // The groups that could not be had in the background, and the seconds until they are asked for again.
    std::set<int32_t> m_missingGroups;
    double m_retryDelay = 0;
    // These objects keep the callbacks for their ends. Such a callback must not hold this record: neither of them would
    // ever be destroyed.
    engine::Ptr<AssetVersionCompare> mAssetVersionCompare = engine::New<AssetVersionCompare>();
    engine::Ptr<AssetDecompress> mAssetDecompress = engine::New<AssetDecompress>();
    engine::Ptr<AssetDownload> mAssetDownload = engine::New<AssetDownload>();
    engine::Ptr<DownloadAssetSizeCaculate> mSizeData;  // null before the first comparison
    // One record for all events, which keeps its values from one to the next.
    engine::Ptr<QEND::EventParameter> mUpdateEventParam = QEND::EventParameter::Get();
};

}  // namespace Bundle
