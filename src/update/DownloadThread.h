// For scripts: fetches one gzip archive in the background, continues an earlier attempt that was interrupted, and
// unpacks the archive beside it.
#pragma once

#include <string>

#include "engine/type/Type.h"
#include "update/BackgroundJob.h"

namespace QEND {

class DownloadThread : public engine::Record {
public:
    static void Describe(engine::Type<DownloadThread>& type);
    // `savePath` is the path of the archive; without its last three characters (".gz") it is the path of the unpacked
    // file.
    DownloadThread(const std::string& url, const std::string& savePath, const std::string& md5) {
        init(url, savePath, md5);
    }

    void init(const std::string& url, const std::string& savePath, const std::string& md5);
    // Starts a download. One that this object is running is stopped first.
    void ThreadDownload(const std::string& url, const std::string& saveFile);
    // Raises GE_ThreadDownload_Complete with the address.
    void OnComplete();

private:
    std::string tUrl, tSavePath, curZipMd5;
    engine::Ptr<BackgroundJob> m_thread;
};

}  // namespace QEND
