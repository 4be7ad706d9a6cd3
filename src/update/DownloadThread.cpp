/*
 * Downloads a gzip archive on a background job, unpacks it and announces the result. init stores
 * the expected digest and calls ThreadDownload, which copies it into the job; a direct call of
 * ThreadDownload therefore checks against the digest that init stored last. The job runs
 * FetchArchive and leaves the digest of the unpacked file in a string shared with the WhenDone
 * handler. That handler gives the digest to ConfigMgr before it raises the event, so listeners
 * find the entry in place.
 */
#include "update/DownloadThread.h"

#include <stdexcept>
#include <thread>

#include "core/CheckedGamePath.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/codec/Compression.h"
#include "engine/codec/Md5.h"
#include "engine/io/Files.h"
#include "engine/network/HttpError.h"
#include "update/ConfigBase.h"
#include "update/Transfer.h"

namespace QEND {
namespace {

namespace files = engine::files;

// Damaged archives and broken transfers are fetched again so many times, unless the device is full.
constexpr int maxDamaged = 3, maxBroken = 10;

void FetchArchive(const std::string& url, const std::string& archive, const std::string& md5, const std::string& target,
                  BackgroundJob::JobContext& context) {
    for (int damagedCount = 0, brokenCount = 0;;) {
        try {
            // A whole archive with the right digest skips the download. Otherwise its length is
            // where the transfer goes on: 4096 bytes on disk resume at 4096, no file starts at 0.
            bool isStarted = files::IsFile(archive);
            if (!isStarted || !IsSameDigest(engine::Md5::OfFile(archive), md5))
                DownloadFile(url, archive, context, {.resumeOffset = isStarted ? files::Length(archive) : 0});
            CheckDigest(archive, md5);
            engine::DecompressFile(engine::CompressionFormat::GZip, archive, target);
            return files::Delete(archive);
        } catch (const engine::HttpError& failure) {
            log::Info(" 下载进程出错 :" + url + "   \n" + failure.what());
            // the server refused: what is here may be longer than the whole file, so the next attempt starts anew
            if (failure.FailureStatus() != 0) files::Delete(archive);
            // Ten failures are each followed by another attempt, the eleventh is thrown. The
            // pauses grow from 100 to 1000 milliseconds, 5.5 seconds in sum.
            if (context.stop.stop_requested() || ++brokenCount > maxBroken) throw;
            std::this_thread::sleep_for(std::chrono::milliseconds(100) * brokenCount);
        } catch (const std::runtime_error& failure) {
            // Without the archive, the next attempt begins at offset 0 instead of continuing
            // damaged data. The fourth failure of this kind is thrown.
            files::Delete(archive);
            if (context.stop.stop_requested() || OutcomeOfFailure(failure, true) == JobOutcome::DeviceFull ||
                ++damagedCount > maxDamaged)
                throw;
            log::Info("****** 重下:" + archive);
        }
    }
}

void RaiseCompleteEvent(const std::string& url) {
    auto parameter = EventParameter::Get();
    parameter->objParameter = url;
    CoreEntry::gEventMgr()->TriggerEventThread(GE_ThreadDownload_Complete, parameter);
}

}  // namespace

void DownloadThread::Describe(engine::Type<DownloadThread>& type) {
    type.Constructor<const std::string&, const std::string&, const std::string&>()
        .Methods<&DownloadThread::init, &DownloadThread::ThreadDownload, &DownloadThread::OnComplete>();
}

void DownloadThread::init(const std::string& url, const std::string& savePath, const std::string& md5) {
    curZipMd5 = md5;
    ThreadDownload(url, savePath);
}

void DownloadThread::ThreadDownload(const std::string& url, const std::string& saveFile) {
    // Something must remain when three characters are cut off: "a.gz" gives "a", but ".gz" would
    // give nothing.
    if (saveFile.size() <= 3) throw std::invalid_argument("no archive's name: " + saveFile);
    if (m_thread) m_thread->Stop();
    tUrl = url;
    tSavePath = CheckedGamePath(saveFile);
    const std::string target = tSavePath.substr(0, tSavePath.size() - 3);
    auto digest = std::make_shared<std::string>();
    // The new job keeps the old one and waits for its end, since both may write the same archive.
    auto previousJob = m_thread;
    m_thread = BackgroundJob::Start([=, archive = tSavePath, md5 = curZipMd5](BackgroundJob::JobContext& context) {
        // The job before may still hold the file.
        while (previousJob && !previousJob->IsThreadDone()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        FetchArchive(url, archive, md5, target, context);
        *digest = engine::Md5::OfFile(target).LowerHex();
    });
    m_thread->WhenDone([=, job = m_thread.Get()] {
        if (job->IsStopRequested()) return;
        if (!job->Error().empty()) return log::Error(url + ": " + job->Error());
        // The key is the file name without its folders. If there is no slash, npos + 1 is 0 and
        // the whole text is the key.
        ConfigMgr::Instance().setData(target.substr(target.rfind('/') + 1), *digest);
        RaiseCompleteEvent(url);
    });
}

void DownloadThread::OnComplete() { RaiseCompleteEvent(tUrl); }

}  // namespace QEND
