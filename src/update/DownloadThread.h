// For scripts: fetches one gzip archive in the background, goes on where an earlier attempt broke off, and unpacks it
// beside.
#pragma once

#include <string>

#include "engine/type/Type.h"
#include "update/BackgroundJob.h"

namespace QEND {

class DownloadThread : public engine::Record {
public:
    static void Describe(engine::Type<DownloadThread>& type);
    // `savePath` is the archive's; without its last three characters (".gz") it is the unpacked file's.
    DownloadThread(const std::string& url, const std::string& savePath, const std::string& curZipMd5) {
        init(url, savePath, curZipMd5);
    }

    void init(const std::string& url, const std::string& savePath, const std::string& curZipMd5);
    // Stops what this object is fetching.
    void ThreadDownload(const std::string& url, const std::string& saveFile);
    // Raises GE_ThreadDownload_Complete with the address.
    void OnComplete();

private:
    std::string tUrl, tSavePath, curZipMd5;
    engine::Ptr<BackgroundJob> m_thread;
};

}  // namespace QEND
