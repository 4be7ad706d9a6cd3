// The updater's steps to newer content: they find its version and its package, fetch the package and install it.
#include "update/CVersionManager.h"
#include "config/ClientSetting.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "platform/SDKMgr.h"
#include "res/Downloads.h"
#include "update/CurrentBundleVersion.h"
#include "update/Packages.h"

namespace QEND {
namespace {

constexpr const char* BackstagePath = "backstage/{AppOS}/{AppName}/{AppVersion}/backstage.csv";
constexpr const char* ResVersionFilePath = "update/res/{AppOS}/{AppVersion}/";
constexpr const char* STR_RES_MAX_RESVERSION_FILE = "update/res/{AppOS}/{AppVersion}/MaxResVersion.txt";
constexpr const char* ApkUrlFile = "update/pak/{AppOS}/{AppName}/{AppVersion}/apkUrl.txt";

struct ProgramVersion {
    int32_t major = 0, minor = 0;
};
std::optional<ProgramVersion> ReadVersion(std::string_view text) {
    auto parts = engine::Split(text, '.');
    if (parts.size() < 2) return std::nullopt;
    auto major = engine::TryParse<int32_t>(parts[0]), minor = engine::TryParse<int32_t>(parts[1]);
    if (!major || !minor) return std::nullopt;
    return ProgramVersion{*major, *minor};
}

engine::XmlElement ParseXml(const std::string& text, const std::string& address) {
    try {
        return engine::XmlElement::Parse(text);
    } catch (const std::exception& failure) {
        log::Error("{0} 解析 SecurityElementRoot 失败---{1}", address, failure.what());
        return {};
    }
}

// Returns the name of the file that says how to get from `version` to the newest content: that of the entry with this
// version, or else of the entry MinResVersion, which stands for all others.
std::string ChooseDownInfo(const engine::XmlElement& list, int32_t version, const std::string& address) {
    const engine::XmlElement entries = list.Child("AppName");
    if (list && !entries) log::Error("{0} 解析 AppName 失败---", address);
    std::string fallbackFile;
    bool hasNamelessEntry = false;
    for (const engine::XmlElement& entry : entries.Children()) {
        std::string id = entry.Text("id"), file = entry.Text("downinfo");
        if (id == std::to_string(version) && !file.empty()) return file;
        hasNamelessEntry |= id == std::to_string(version);
        if (id == std::to_string(CVersionManager::MinResVersion)) fallbackFile = file;
    }
    if (fallbackFile.empty())
        log::Error("{0} 未找到 downinfo.xml 配置信息 {1}", address, version);
    else if (hasNamelessEntry)
        log::Error("{0} 未找到 downinfo.xml 配置信息 {1} 默认取1000信息", address, version);
    return fallbackFile;
}

// The folder of new content that is complete, with its version's file, but not in its place yet. If the game ends while
// the content is being moved, the next start goes on with that.
constexpr const char* ReadyFolder = "DirReady";

// Moves new content into its place. If that fails, deletes both the new and the old content: then the packaged content
// counts, and all newer content is fetched again.
void InstallReadyContent(const std::string& dataFolder, const std::string& packagedRecord) {
    const std::string readyFolder = dataFolder + ReadyFolder,
                      contentFolder = dataFolder + CVersionManager::STR_VERSION_DIR;
    if (!engine::files::IsFolder(readyFolder)) return;
    try {
        // If the game ends meanwhile, this record tells whose files these are.
        EnsureFileCanBeCreated(contentFolder + '/' + Downloads::ContentRecord);
        engine::files::WriteAtomically(contentFolder + '/' + Downloads::ContentRecord, packagedRecord);
        MergeFolder(readyFolder, contentFolder, Downloads::ContentRecord);
        engine::files::WriteAtomically(contentFolder + Downloads::ContentFiles, ListFilesBelow(contentFolder));
    } catch (const engine::FileError&) {
        engine::files::DeleteFolder(readyFolder);
        engine::files::DeleteFolder(contentFolder);
        engine::files::CreateFolder(contentFolder);
        engine::files::WriteAtomically(contentFolder + '/' + Downloads::ContentRecord, packagedRecord);
        throw;
    }
}

}  // namespace

engine::Task CVersionManager::FinishLastUpdate() {
    const StepGuard guard(*this, &CVersionManager::FinishLastUpdate);
    const std::string dataFolder = Util::DataPath();
    const std::string packagedRecord = Downloads::Instance().FormatContentRecord(CurrentBundleVersion::ResVersion());
    const std::vector<std::string> otherVersionFolders = Downloads::Instance().OtherVersionFolderNames();
    const bool hasChanges = !otherVersionFolders.empty() || engine::files::IsFolder(dataFolder + ReadyFolder);
    auto job = BackgroundJob::Start([=](BackgroundJob::JobContext&) {
        const TemporaryPath unfinished{dataFolder + STR_UPDATE_DIR};
        for (const std::string& folder : otherVersionFolders) engine::files::DeleteFolder(dataFolder + folder);
        InstallReadyContent(dataFolder, packagedRecord);
    });
    co_await job;
    if (!job->Error().empty()) log::Error(job->Error());
    if (hasChanges) Downloads::Instance().ReloadOnNextUse();
    m_localResVersion = 0;
    StartTask(SDKMgr::Instance().IsMultyPlatform() ? GetPartnerId() : RequestLimitResVersion());
}

engine::Task CVersionManager::LoadBackStageFile() {
    const StepGuard guard(*this, &CVersionManager::LoadBackStageFile);
    const std::string address = UncachedAddress(BackstagePath);
    log::DebugWarning("GetTextFromBackstagePath=  " + address);
    WebText fetched;
    engine::Task get = FetchText(address, fetched);
    co_await get;
    if (fetched.error.empty())
        ClientSetting::Instance().ReloadClientBackstage(fetched.text);
    else
        log::Error("GetTextFromBackstagePath 文件失败---------" + address + " " + fetched.error);
    StartTask(RequestBackParam());
}

engine::Task CVersionManager::LoadResVersionFile() {
    const StepGuard guard(*this, &CVersionManager::LoadResVersionFile);
    const std::string address = UncachedAddress(STR_RES_MAX_RESVERSION_FILE);
    log::Info("LoadResNewVersion  " + address);
    WebText fetched;
    engine::Task get = FetchText(address, fetched);
    co_await get;
    if (!fetched.error.empty()) {
        log::Error("获取apk版本对应远程资源版本文件失败---------" + address + " " + fetched.error);
        co_return CheckResVersionNone();
    }

    // "1.2,1005": the newest program and the newest content.
    const std::string text(engine::Trim(fetched.text));
    const auto fields = engine::Split(std::string_view(text), ',');
    const auto newest = ReadVersion(fields[0]), installed = ReadVersion(GetAppVersion());
    const auto content = fields.size() > 1 ? engine::TryParse<int32_t>(fields[1]) : std::nullopt;
    if (!newest || !installed || !content) {
        const char* problem = fields.size() < 2   ? "LoadResNewVersion Error By Length "
                              : fields[1].empty() ? "LoadResNewVersion Error By Empty "
                              : !content          ? "LoadResNewVersion: no number: "
                                                  : "app 版本格式错误---";
        log::Error("{0}{1} ({2})", problem, text, GetAppVersion());
        co_return CheckResVersionFail();
    }

    // Each number counts by itself: 1.5 is newer than 2.0, too.
    if (newest->major > installed->major || newest->minor > installed->minor) {
        log::Info("发现大版本：{0}", fields[0]);
        const std::string apkUrlAddress = UncachedAddress(ApkUrlFile);
        log::DebugWarning("apkUpdateUrl  " + apkUrlAddress);
        get = FetchText(apkUrlAddress, fetched);
        co_await get;
        if (!fetched.error.empty()) {
            log::Error("获取apk大版本更新地址文件失败---------" + apkUrlAddress + " " + fetched.error);
            co_return CheckResVersionFail();
        }
        m_eventVersion->info = engine::Trim(fetched.text);
        co_return TriggerVersionProgressEvent(EVersionState::ApkUpdate);
    }

    m_urlResVersion = *content;
    if (_resVersionLimit > 0) {
        m_urlResVersion = std::min(_resVersionLimit, m_urlResVersion);
        log::DebugWarning("ftp资源版本：{0} 资源版本锁定：{1}", *content, _resVersionLimit);
        log::DebugWarning("资源版本修正：{0}", m_urlResVersion);
    } else {
        log::DebugWarning("无资源版本锁定");
    }
    m_urlResVersion = std::max(m_urlResVersion, MinResVersion);
    const bool isNewest = GetLocalResVersion() >= m_urlResVersion;
    log::DebugWarning("apk{0} 最新资源版本是: {1}", GetAppVersion(), m_urlResVersion);
    log::DebugWarning(isNewest ? "apk{0} 已是最新资源版本: {1}" : "apk{0} 旧资源版本: {1}", GetAppVersion(),
                      GetLocalResVersion());
    if (isNewest) co_return CheckResVersionNone();

    bool found = false;
    const std::string path = engine::Format("{0}{1}/", ReplaceEscapeCharacter(ResVersionFilePath), m_urlResVersion);
    engine::Task load = LoadResDownInfoFile(CurrentBundleVersion::ResUpdateCdnUrl() + path, found);
    co_await load;
    if (!found) {
        load = LoadResDownInfoFile(CurrentBundleVersion::ResUpdateHostUrl() + path, found);
        co_await load;
    }
    if (!found) co_return CheckResVersionFail();
    StartTask(DownloadResNewVersionPackage());
}

engine::Task CVersionManager::LoadResDownInfoFile(std::string folder, bool& found) {
    std::string address = engine::Format("{0}ResVersion{1}.xml", folder, m_urlResVersion);
    log::Info("下载文件： " + address);
    WebText fetched;
    engine::Task get = FetchText(address, fetched);
    co_await get;
    if (!fetched.error.empty()) co_return log::Error("下载文件 失败--- " + address + " " + fetched.error);
    const std::string name = ChooseDownInfo(ParseXml(fetched.text, address), GetLocalResVersion(), address);
    if (name.empty()) co_return;

    address = folder + name;
    log::Info("下载文件： " + address);
    get = FetchText(address, fetched);
    co_await get;
    if (!fetched.error.empty()) co_return log::Error("下载文件 失败--- " + address + " " + fetched.error);
    const engine::XmlElement mode = ParseXml(fetched.text, address).Child("mode");
    m_strResPackageURL = mode.Text("packet");
    m_resPackageMd5 = mode.Text("packetmd5");
    m_resPackageSize = mode.Number("packetsize", int64_t{0});
    // Takes only a file name from the server, without any folder.
    m_strResPackageName = mode.Text("packetname");
    m_strResPackageName.erase(0, m_strResPackageName.find_last_of("/\\") + 1);
    found = !m_strResPackageURL.empty() && !m_strResPackageName.empty();
    if (!found) log::Error(address + " names no package");
}

void CVersionManager::CheckResVersionNone() {
    TriggerVersionProgressEvent(EVersionState::ResUpdateSuccess);
    InitSubPackageVersion();
    StartTask(DownloadSubPackagesCfg());
}

void CVersionManager::CheckResVersionFail(JobOutcome outcome, EVersionState state) {
    OfferRetry(&CVersionManager::LoadResVersionFile, state, outcome);
}

engine::Task CVersionManager::DownloadResNewVersionPackage() {
    const StepGuard guard(*this, &CVersionManager::LoadResVersionFile);
    const std::string folder = Util::DataPath() + STR_UPDATE_DIR;
    const TransferLimits limits{.listedBytes = m_resPackageSize};
    engine::Ptr<BackgroundJob> download;
    for (int32_t attempt = 0; attempt < 2 && (!download || !download->Error().empty()); ++attempt) {
        log::DebugWarning("FPointDown url:" + m_strResPackageURL);
        download = BackgroundJob::Start(
            [=, name = m_strResPackageName, address = m_strResPackageURL](BackgroundJob::JobContext& context) {
                engine::files::DeleteFolder(folder);
                engine::files::CreateFolder(folder);
                try {
                    DownloadFile(address, engine::files::SafeJoin(folder, name), context, limits);
                } catch (const std::exception&) {
                    engine::files::DeleteFolder(folder);  // an incomplete file would keep a full device full
                    throw;
                }
            });
        engine::Task wait = AwaitJobWithProgress(download, m_strResPackageURL, EVersionState::ResUpdating);
        co_await wait;
        if (!download->Error().empty()) log::Error(m_strResPackageURL + ": " + download->Error());
    }
    if (!download->Error().empty()) co_return CheckResVersionFail(download->GetOutcome());
    TriggerVersionProgressEvent(EVersionState::ResUpdateSuccess);
    StartTask(OnUnCompressResPackage());
}

engine::Task CVersionManager::OnUnCompressResPackage() {
    const StepGuard guard(*this, &CVersionManager::LoadResVersionFile);
    const std::string dataFolder = Util::DataPath(), folder = dataFolder + STR_UPDATE_DIR;
    Downloads& downloads = Downloads::Instance();
    const std::string packagedRecord = downloads.FormatContentRecord(CurrentBundleVersion::ResVersion());
    log::Info("call os uncompress---");
    auto unpack = BackgroundJob::Start(
        [=, name = m_strResPackageName, md5 = m_resPackageMd5,
         version = downloads.FormatContentRecord(m_urlResVersion)](BackgroundJob::JobContext& context) {
            const TemporaryPath fetched{folder};
            const std::string unpacked = folder + "/unpacked", readyFolder = dataFolder + ReadyFolder;
            UnpackPackage(folder + '/' + name, md5, unpacked, context.stop);
            engine::files::WriteAtomically(unpacked + '/' + Downloads::ContentRecord, version);
            engine::files::DeleteFolder(readyFolder);
            engine::files::Rename(unpacked, readyFolder);
            InstallReadyContent(dataFolder, packagedRecord);
        });
    co_await unpack;
    downloads.ReloadOnNextUse();
    m_localResVersion = 0;
    if (!unpack->Error().empty()) {
        log::Error("OnUnCompressPackage :" + unpack->Error());
        co_return CheckResVersionFail(unpack->GetOutcome(), EVersionState::ResExtractFail);
    }
    log::DebugWarning("资源解压成功");
    TriggerVersionProgressEvent(EVersionState::ResExtractSuccess);
    InitSubPackageVersion();
    StartTask(DownloadSubPackagesCfg());
}

}  // namespace QEND
