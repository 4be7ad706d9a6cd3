/*
 * Small trial tasks that fetch a file, log the server's list or open a downloaded bundle. Each
 * waits for its request without blocking the game, then logs the outcome.
 */
#include "res/LoadBundle.h"

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/assets/BundleRequest.h"
#include "engine/io/Files.h"
#include "engine/network/HttpFetch.h"
#include "engine/object/SceneObject.h"
#include "res/BundleCommon.h"

void LoadBundle::Describe(engine::Type<LoadBundle>& type) {
    type.Base<engine::Component>().Methods<&LoadBundle::CopyFile, &LoadBundle::download, &LoadBundle::Load>();
}

void LoadBundle::OnCreated() { Owner().SurviveSceneLoads(); }

engine::Task LoadBundle::CopyFile(std::string res, std::string target, engine::Callback<void()> callBack) {
    // Both are checked before the download starts. The parameters are taken by value because the
    // task outlives the call that started it.
    const std::string to = QEND::CheckedGamePath(target), from = QEND::CheckedAddress(res);
    auto fetch = engine::HttpFetch::Start(from);
    co_await fetch;
    QEND::log::Info(fetch->Error() + "," + res);
    if (fetch->Error().empty()) engine::files::WriteAtomically(to, fetch->Bytes());
    // Called after a failed download too; then no file has been written, and the caller learns of
    // the failure just from the log.
    if (callBack) callBack();
}

engine::Task LoadBundle::download() {
    const std::string address = Bundle::BundleCommon::RemoteUrl() + '/' + Bundle::BundleCommon::MainVersionFile;
    QEND::log::Info("LoadUrl:" + address);
    auto fetch = engine::HttpFetch::Start(address);
    co_await fetch;
    QEND::log::Info(fetch->Error());
    QEND::log::Info(fetch->Text());
}

engine::Task LoadBundle::Load() {
    auto request = engine::Bundle::OpenInBackground(Bundle::BundleCommon::DownloadedPath("/test"));
    co_await request;
    if (auto bundle = request->Result()) QEND::log::Info("allassets.Length {0}", bundle->LoadAll().size());
}
