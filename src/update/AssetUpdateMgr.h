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
    // What the event's `intParameter` means. All bring a text and the progress from 0 to 1.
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

    // Scripts set it when what has come needs a fresh start of the game.
    bool IsRestartGame = false;

    void BeginUpdate();
    void GetRemoteUrl();
    void ConfirmUpdate();
    // What the server lists now and is missing still; the player has agreed to it.
    void FetchRest();
    void UpdateProgress(const std::string& desInfo, float progress);
    // Unpacks all that came with the package, then lets the game start.
    void DoDecompress();

    // Of the background groups: megabytes and bundles, in all and so far.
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
    engine::Task GoOnAfter(double seconds);
    void OnBackUpdateComplete(bool isSucess);
    engine::Task LoadScnesForTime();
    void Raise(Code code);
    void RaiseGroup(int32_t event, const std::string& text);

    // What a step calls at its end; it does nothing once the update was begun anew.
    template <class... A>
    engine::Callback<void(A...)> Next(void (AssetUpdateMgr::*step)(A...)) {
        return [this, step, run = ++m_run](A... arguments) {
            if (run == m_run) (this->*step)(std::forward<A>(arguments)...);
        };
    }

    int32_t m_run = 0;
    int32_t m_noServer = 0;    // how often in a row none was found
    bool m_confirmed = false;  // one question, one answer
    bool m_agreed = false;     // the player has, also to what the next comparison finds
    // Groups that could not be had in the background, and the pause until they are asked for again.
    std::set<int32_t> m_missing;
    double m_pause = 0;
    // These keep the functions that are called at their end. Such a function must not hold this record: neither of them
    // would ever go.
    engine::Ptr<AssetVersionCompare> mAssetVersionCompare = engine::New<AssetVersionCompare>();
    engine::Ptr<AssetDecompress> mAssetDecompress = engine::New<AssetDecompress>();
    engine::Ptr<AssetDownload> mAssetDownload = engine::New<AssetDownload>();
    engine::Ptr<DownloadAssetSizeCaculate> mSizeData;  // none before the first comparison
    // One record for all events, which keeps its values from one to the next.
    engine::Ptr<QEND::EventParameter> mUpdateEventParam = QEND::EventParameter::Get();
};

}  // namespace Bundle
