// The updater's way to newer content: which version there is, where its package lies, and its way onto this device.
#include "update/CVersionManager.h"
#include "config/ClientSetting.h"
#include "core/Util.h"
#include "engine/io/Files.h"
#include "engine/network/HttpFetch.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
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
        Util::LogError(address + ": " + failure.what());
        return {};
    }
}

// The file with the way from one version to the next: the entry for it, else the one for all others.
std::string ChooseDownInfo(const engine::XmlElement& list, int32_t version) {
    std::string chosen;
    for (const engine::XmlElement& entry : list.Child("AppName").Children()) {
        std::string id = entry.Text("id"), file = entry.Text("downinfo");
        if (id == std::to_string(version) && !file.empty()) return file;
        if (id == std::to_string(CVersionManager::MinResVersion)) chosen = file;
    }
    return chosen;
}

}  // namespace

engine::Task CVersionManager::LoadBackStageFile() {
    const std::string address = FreshAddress(BackstagePath);
    auto fetch = engine::HttpFetch::Start(address);
    co_await fetch;
    if (fetch->Error().empty())
        ClientSetting::Instance().ReloadClientBackstage(fetch->Text());
    else
        Util::LogError("GetTextFromBackstagePath 文件失败---------" + address + " " + fetch->Error());
    StartTask(RequestBackParam());
}

engine::Task CVersionManager::LoadResVersionFile() {
    const std::string address = FreshAddress(STR_RES_MAX_RESVERSION_FILE);
    auto fetch = engine::HttpFetch::Start(address);
    co_await fetch;
    if (!fetch->Error().empty()) {
        Util::LogError("获取apk版本对应远程资源版本文件失败---------" + address + " " + fetch->Error());
        co_return CheckResVersionNone();
    }

    // "1.2,1005": the newest program and the newest content.
    const std::string text(engine::Trim(fetch->Text()));
    const auto fields = engine::Split(std::string_view(text), ',');
    const auto newest = ReadVersion(fields[0]), own = ReadVersion(GetAppVersion());
    const auto content = fields.size() > 1 ? engine::TryParse<int32_t>(fields[1]) : std::nullopt;
    if (!newest || !own || !content) {
        Util::LogError(engine::Format("LoadResNewVersion: \"{0}\" against version {1}", text, GetAppVersion()));
        co_return CheckResVersionFail();
    }

    // The numbers count one by one: 1.5 is newer than 2.0, too.
    if (newest->major > own->major || newest->minor > own->minor) {
        Util::Log(engine::Format("发现大版本：{0}", fields[0]));
        const std::string place = FreshAddress(ApkUrlFile);
        fetch = engine::HttpFetch::Start(place);
        co_await fetch;
        if (!fetch->Error().empty()) {
            Util::LogError("获取apk大版本更新地址文件失败---------" + place + " " + fetch->Error());
            co_return CheckResVersionFail();
        }
        m_eventVersion->info = engine::Trim(fetch->Text());
        co_return TriggerVersionProgressEvent(EVersionState::ApkUpdate);
    }

    m_urlResVersion = _resVersionLimit > 0 ? std::min(_resVersionLimit, *content) : *content;
    m_urlResVersion = std::max(m_urlResVersion, MinResVersion);
    Util::LogWarning(engine::Format("apk{0} 资源版本: {1}, 最新资源版本是: {2}", GetAppVersion(), m_localResVersion,
                                    m_urlResVersion));
    if (m_localResVersion >= m_urlResVersion) co_return CheckResVersionNone();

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
    auto fetch = engine::HttpFetch::Start(address);
    co_await fetch;
    if (!fetch->Error().empty()) co_return Util::LogError("下载文件 失败--- " + address + " " + fetch->Error());
    const std::string name = ChooseDownInfo(ParseXml(fetch->Text(), address), m_localResVersion);
    if (name.empty())
        co_return Util::LogError(engine::Format("{0} 未找到 downinfo.xml 配置信息 {1}", address, m_localResVersion));

    address = folder + name;
    fetch = engine::HttpFetch::Start(address);
    co_await fetch;
    if (!fetch->Error().empty()) co_return Util::LogError("下载文件 失败--- " + address + " " + fetch->Error());
    const engine::XmlElement mode = ParseXml(fetch->Text(), address).Child("mode");
    m_strResPackageURL = mode.Text("packet");
    m_resPackageMd5 = mode.Text("packetmd5");
    // The name is the server's, the folder ours.
    m_strResPackageName = mode.Text("packetname");
    m_strResPackageName.erase(0, m_strResPackageName.find_last_of("/\\") + 1);
    found = !m_strResPackageURL.empty() && !m_strResPackageName.empty();
    if (!found) Util::LogError(address + " names no package");
}

void CVersionManager::CheckResVersionNone() {
    TriggerVersionProgressEvent(EVersionState::ResUpdateSuccess);
    InitSubPackageVersion();
    StartTask(DownloadSubPackagesCfg());
}

void CVersionManager::CheckResVersionFail() {
    StopAt(&CVersionManager::LoadResVersionFile);
    TriggerVersionProgressEvent(EVersionState::ResUpdateFail);
}

std::string CVersionManager::CreateResUpdateDir() const {
    std::string folder = Util::DataPath() + STR_UPDATE_DIR;
    engine::files::CreateFolder(folder);
    return folder;
}

void CVersionManager::RemoveResUpdateDir() const { engine::files::DeleteFolder(Util::DataPath() + STR_UPDATE_DIR); }

engine::Task CVersionManager::Follow(engine::Ptr<BackgroundJob> download, EVersionState state) {
    for (int64_t seen = 0;;) {
        bool done = download->Done();
        if (download->Count() != seen) {
            seen = download->Count();
            TriggerVersionProgressEvent(state, seen, download->Total());
        }
        if (done) co_return;
        co_await engine::EndOfFrame();
    }
}

engine::Task CVersionManager::DownloadResNewVersionPackage() {
    engine::Ptr<BackgroundJob> download;
    for (int32_t attempt = 0; attempt < 2 && (!download || !download->Error().empty()); ++attempt) {
        RemoveResUpdateDir();
        const std::string file = engine::files::SafeJoin(CreateResUpdateDir(), m_strResPackageName);
        Util::LogWarning("FPointDown url:" + m_strResPackageURL);
        download = BackgroundJob::Start([address = m_strResPackageURL, file](BackgroundJob::Worker& worker) {
            DownloadFile(address, file, worker);
        });
        engine::Task follow = Follow(download, EVersionState::ResUpdating);
        co_await follow;
        if (!download->Error().empty()) Util::LogError(m_strResPackageURL + ": " + download->Error());
    }
    if (!download->Error().empty()) co_return CheckResVersionFail();
    TriggerVersionProgressEvent(EVersionState::ResUpdateSuccess);
    StartTask(OnUnCompressResPackage());
}

engine::Task CVersionManager::OnUnCompressResPackage() {
    // A folder with the name "DirReady" is whole, its version's file included. Should the game end while its files are
    // moved on, the next start goes on with it.
    const std::string data = Util::DataPath(), folder = CreateResUpdateDir();
    const std::string file = folder + '/' + m_strResPackageName, unpacked = folder + "/unpacked";
    auto unpack = BackgroundJob::Start(
        [=, md5 = m_resPackageMd5](BackgroundJob::Worker&) { UnpackPackage(file, md5, unpacked); });
    co_await unpack;
    std::string problem = unpack->Error();
    try {
        if (problem.empty()) {
            UpdateLocalResVersionFile(unpacked, m_urlResVersion);
            engine::files::Rename(unpacked, data + "DirReady");
            MoveIn(data + "DirReady", data + STR_VERSION_DIR);
        }
        RemoveResUpdateDir();
    } catch (const engine::FileError& failure) {
        problem = failure.what();
    }
    if (!problem.empty()) {
        Util::LogError("OnUnCompressPackage :" + problem);
        StopAt(&CVersionManager::LoadResVersionFile);
        co_return TriggerVersionProgressEvent(EVersionState::ResExtractFail);
    }
    m_localResVersion = m_urlResVersion;
    Util::LogWarning("资源解压成功");
    TriggerVersionProgressEvent(EVersionState::ResExtractSuccess);
    InitSubPackageVersion();
    StartTask(DownloadSubPackagesCfg());
}

}  // namespace QEND
