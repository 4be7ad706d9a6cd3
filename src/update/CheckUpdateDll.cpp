#include "update/CheckUpdateDll.h"

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/AssetBundleLoadManager.h"
#include "res/BundleCommon.h"
#include "scene/MapMgr.h"
#include "ui/MyLoc.h"
#include "update/Transfer.h"

namespace QEND {
namespace {

namespace files = engine::files;

constexpr const char* DllVersion = "DllVersion.txt";
constexpr const char* dllName = "libgame.so";  // the library's name here, on the server and for the host
constexpr const char* helperClass = "com.bemo.tools.helper";

struct InUse {
    std::string version = "1.0.1";
};

std::string FirstLine(const std::string& text) {
    return std::string(engine::Trim(engine::Split(engine::Trim(std::string_view(text)), '\n')[0]));
}

}  // namespace

void CheckUpdateDll::Describe(engine::Type<CheckUpdateDll>& type) {
    type.Base<engine::Component>()
        .StaticField<&CheckUpdateDll::_version>("_version")
        .Fields<&CheckUpdateDll::_slider, &CheckUpdateDll::_text>()
        .Methods<&CheckUpdateDll::CheckDllVersion, &CheckUpdateDll::DownLoadDll, &CheckUpdateDll::GetPath>();
}

std::string& CheckUpdateDll::_version() { return engine::Shared<InUse>().version; }

std::string CheckUpdateDll::GetPath() const {
    const auto& folders = engine::Shared<engine::Folders>();
    size_t begin = folders.applicationData.find("com."), end = folders.applicationData.find('-', begin);
    if (begin == std::string::npos || end == std::string::npos) return folders.persistent + "/files/";
    return "/data/data/" + folders.applicationData.substr(begin, end - begin) + "/files/";
}

void CheckUpdateDll::OnFirstFrame() {
    if (Bundle::AssetBundleLoadManager::IsTestMode()) return MapMgr::Instance().EnterUpdateScene();
    engine::RunAndLogFailure(
        "the host", [&] { CallHostHelper("init", {engine::ToValue(engine::Shared<engine::Host>().Activity())}); });
    StartTask(CheckDllVersion());
}

void CheckUpdateDll::CallHostHelper(const char* method, const std::vector<engine::Value>& arguments) {
    engine::Shared<engine::Host>().RequireClass(helperClass)->Call(method, arguments);
}

void CheckUpdateDll::OnFrame() {
    if (!isUpdate || !_slider) return;
    _slider->SetValue(progress);
    if (progress >= 1) isUpdate = false;
}

engine::Task CheckUpdateDll::RunJobWithProgress(BackgroundJob::Work work, const char* textKey, std::string& error) {
    auto job = BackgroundJob::Start(std::move(work));
    isUpdate = true;
    if (_text) _text->SetText(MyLoc::Get(textKey));
    while (!job->Done()) {
        progress = job->Progress();
        co_await engine::EndOfFrame();
    }
    isUpdate = false;
    error = job->Error();
}

engine::Task CheckUpdateDll::CheckDllVersion() {
    const std::string file = GetPath() + DllVersion;
    log::Info(file);
    std::string error;
    if (!files::IsFile(file)) {
        const std::string packaged =
            "jar:file://" + engine::Shared<engine::Folders>().applicationData + "!/assets/" + DllVersion;
        engine::Task copy = RunJobWithProgress(
            [=, from = ToLocalPath(packaged).value_or("")](auto&) {
                files::CreateFolder(files::FolderOf(file));
                files::WriteAtomically(file, files::ReadBytes(from));
            },
            "CS.CheckUpdateDll.72.0", error);
        co_await copy;
        if (!error.empty()) {
            log::Error("网络下载dll dllappPatn 出错！" + error);
            co_return MapMgr::Instance().EnterUpdateScene();
        }
    }

    const std::string address = Bundle::BundleCommon::RootUrl() + "dll/" + DllVersion;
    auto published = std::make_shared<WebText>();
    engine::Task fetch =
        RunJobWithProgress([=](BackgroundJob::JobContext& context) { DownloadText(address, *published, context); },
                           "CS.CheckUpdateDll.104.0", error);
    co_await fetch;
    if (!error.empty()) {
        log::Error("网络下载dll ver 出错！" + error + "==netDllVersionPath=" + address);
        co_return MapMgr::Instance().EnterUpdateScene();
    }
    // Line ends, and what follows them, don't make another version.
    const std::string newest = FirstLine(published->text);
    std::string installed;
    engine::RunAndLogFailure(file, [&] { installed = FirstLine(files::ReadText(file)); });
    if (installed == newest) {
        _version() = newest;
        co_return MapMgr::Instance().EnterUpdateScene();
    }
    StartTask(DownLoadDll(newest));
}

engine::Task CheckUpdateDll::DownLoadDll(std::string netVer) {
    const std::string folder = GetPath();
    const std::string address = Bundle::BundleCommon::RootUrl() + "dll/" + netVer + '/' + dllName;
    std::string error;
    engine::Task fetch = RunJobWithProgress(
        [=](BackgroundJob::JobContext& context) {
            const std::string library = folder + dllName, newLibrary = library + ".new";
            files::CreateFolder(folder);
            WebText digest;
            DownloadText(address + ".md5", digest, context);
            try {
                DownloadFile(address, newLibrary, context);
                CheckDigest(newLibrary, engine::Trim(digest.text));
                files::SyncWholeDisk(folder);
                files::Rename(newLibrary, library);
                files::WriteAtomically(folder + DllVersion, netVer);
            } catch (const std::exception&) {
                files::Delete(newLibrary);
                throw;
            }
        },
        "CS.CheckUpdateDll.153.0", error);
    co_await fetch;
    if (!error.empty()) {
        log::Error("download dll 出错 " + error);
        co_return MapMgr::Instance().EnterUpdateScene();
    }
    co_await engine::EndOfFrame();
    bool isRestarting = false;
    engine::RunAndLogFailure("the host", [&] {
        CallHostHelper("restartApplication", {});
        isRestarting = true;
    });
    if (!isRestarting) MapMgr::Instance().EnterUpdateScene();
}

}  // namespace QEND
