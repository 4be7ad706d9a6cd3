/*
 * Starts the downloads of two small text files, the version and the address, and puts what they
 * say into BundleCommon. Both go through FetchTextFile, and both wrap the caller's callback, so
 * that an unusable text reaches it as a failure with an empty string. The address file also feeds
 * BulletinMgr.
 */
#include "update/BundleServer.h"

#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/BundleCommon.h"
#include "ui/MyLoc.h"
#include "update/AssetUpdateMgr.h"
#include "update/BulletinMgr.h"

namespace Bundle {
namespace {

// The progress callback keeps a reference to `parent` and the bare pointer `textKey`, so both must
// outlive the download.
void FetchTextFile(const std::string& file, const char* textKey, AssetUpdateMgr& parent,
                   DownLoadTxtFileCallBack finish) {
    auto progress = [textKey, &parent](float fraction) { parent.UpdateProgress(QEND::MyLoc::Get(textKey), fraction); };
    engine::New<TextDownLoadTask>(BundleCommon::RootUrl() + file, std::move(finish), progress);
}

}  // namespace

void GetBundleVersion::Describe(engine::Type<GetBundleVersion>& type) { type.Statics<&GetBundleVersion::GetVersion>(); }
void GetBundleUrl::Describe(engine::Type<GetBundleUrl>& type) { type.Statics<&GetBundleUrl::GetRemoteDownloadUrl>(); }

// A web page is no version: networks that want a login first answer every request with theirs.
void GetBundleVersion::GetVersion(DownLoadTxtFileCallBack finishCallback, AssetUpdateMgr& parent) {
    auto finish = [finishCallback](bool success, const std::string& text) {
        // Only the stored version loses its line breaks: "12\r\n" is stored as "12", while the
        // callback gets the text as it came.
        std::string version = engine::ReplaceAll(engine::ReplaceAll(text, "\r", ""), "\n", "");
        if (version.empty() || version.find_first_of("<>/\\?#%") != version.npos) success = false;
        if (success) BundleCommon::RootUrlVersion() = version;
        finishCallback(success, success ? text : "");
    };
    FetchTextFile(BundleCommon::RootUrlVersionFileName(), "CS.GetBundleVersion.40.0", parent, finish);
}

void GetBundleUrl::GetRemoteDownloadUrl(DownLoadTxtFileCallBack finishCallback, AssetUpdateMgr& parent) {
    auto finish = [finishCallback](bool success, const std::string& text) {
        if (!engine::IsWebAddress(text)) success = false;
        if (success) {
            // The address is the first line. Without a line break find_first_of returns npos, and
            // substr takes the whole text.
            BundleCommon::BaseUrl() = text.substr(0, text.find_first_of("\r\n"));
            // A bulletin that can't be written is only logged, and the address still counts.
            engine::RunAndLogFailure("the bulletin", [&] { QEND::BulletinMgr::Instance().WriteBulletin(text); });
        }
        finishCallback(success, success ? text : "");
    };
    FetchTextFile(BundleCommon::RootUrlFileName(), "CS.GetBundleUrl.55.0", parent, finish);
}

}  // namespace Bundle
