#include "update/DownLoadTask.h"

#include "core/CheckedGamePath.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "update/Transfer.h"

namespace Bundle {
namespace {

namespace log = QEND::log;
using QEND::BackgroundJob;

using Download = std::vector<uint8_t> (*)(const std::string& address, BackgroundJob::JobContext& context);

std::vector<uint8_t> DownloadText(const std::string& address, BackgroundJob::JobContext& context) {
    QEND::WebText answer;
    QEND::DownloadText(address, answer, context);
    return {answer.text.begin(), answer.text.end()};
}

// `timeoutWatch` measures the time without progress; null: no limit.
engine::Task FetchFile(std::string address, Download download, engine::Ptr<DownLoadTask> timeoutWatch,
                       DownLoadBytesFileCallBack finish, DownLoadBundleFileProgressCallBack progress) {
    log::Info(address + " is being downloaded");
    auto bytes = std::make_shared<std::vector<uint8_t>>();
    auto job = BackgroundJob::Start([=, local = QEND::ToLocalPath(address)](BackgroundJob::JobContext& context) {
        *bytes = local ? engine::files::ReadBytes(*local) : download(address, context);
    });
    while (!job->Done()) {
        if (progress) engine::RunAndLogFailure(address, [&] { progress(job->Progress()); });
        if (timeoutWatch && timeoutWatch->IsTimeout(job->Progress())) {
            log::Error(address + ":download timeout!!!");
            job->Stop();
            timeoutWatch = nullptr;
        }
        co_await engine::NextFrame();
    }
    bool success = job->Error().empty();
    if (!success) {
        log::Error(address + ":download fail!!!");
        log::Error("error info:" + job->Error());
        bytes->clear();
    }
    if (finish) finish(success, *bytes);
}

void StartFetch(const std::string& address, Download download, engine::Ptr<DownLoadTask> timeoutWatch,
                DownLoadBytesFileCallBack finish, DownLoadBundleFileProgressCallBack progress) {
    QEND::MonoInstance::Instance().StartTask(FetchFile(QEND::CheckedAddress(address), download, std::move(timeoutWatch),
                                                       std::move(finish), std::move(progress)));
}

}  // namespace

void DownLoadTask::Describe(engine::Type<DownLoadTask>& type) {
    type.ScriptOnlyFields<&DownLoadTask::mUrl>().Methods<&DownLoadTask::IsTimeout>();
}
void BundleDownLoadTask::Describe(engine::Type<BundleDownLoadTask>& type) {
    type.Base<DownLoadTask>()
        .Constructor<const std::string&, DownLoadBytesFileCallBack, DownLoadBundleFileProgressCallBack>()
        .Methods<&BundleDownLoadTask::IsIOSCopyFile>();
}
void TextDownLoadTask::Describe(engine::Type<TextDownLoadTask>& type) {
    type.Base<DownLoadTask>()
        .Constructor<const std::string&, DownLoadTxtFileCallBack, DownLoadBundleFileProgressCallBack>();
}
void WWWDownloadTask::Describe(engine::Type<WWWDownloadTask>& type) {
    type.Constructor<const std::string&, DownLoadBytesFileCallBack>();
}

DownLoadTask::DownLoadTask(std::string url) : mUrl(std::move(url)), mLastTime(static_cast<float>(QEND::RealTime())) {}

bool DownLoadTask::IsTimeout(float curProgress) {
    auto now = static_cast<float>(QEND::RealTime());
    if (now - mLastTime > mDownLoadTimeOut) return true;
    if (curProgress != mLastProgress) {
        mLastProgress = curProgress;
        mLastTime = now;
    }
    return false;
}

// A second DownLoadTask measures the time: nobody holds the one that is being made.
BundleDownLoadTask::BundleDownLoadTask(const std::string& url, DownLoadBytesFileCallBack finishCallBack,
                                       DownLoadBundleFileProgressCallBack progress)
    : DownLoadTask(QEND::WithForwardSlashes(url)) {
    if (IsIOSCopyFile(mUrl))
        ReadFile(finishCallBack);
    else
        StartFetch(mUrl, &QEND::DownloadBytes, engine::New<DownLoadTask>(mUrl), std::move(finishCallBack),
                   std::move(progress));
}

bool BundleDownLoadTask::IsIOSCopyFile(const std::string& url) const {
    bool web = url.starts_with("http:") || url.starts_with("https:");
    return !web && engine::Shared<engine::Device>().platform == engine::Platform::IPhone;
}

void BundleDownLoadTask::ReadFile(const DownLoadBytesFileCallBack& finish) const {
    std::vector<uint8_t> bytes;
    bool read = false;
    engine::RunAndLogFailure(mUrl, [&] {
        bytes = engine::files::ReadBytes(QEND::CheckedGamePath(QEND::ToLocalPath(mUrl).value_or(mUrl)));
        read = true;
    });
    log::Info("ReadIOSFile:{0},IsSucess:{1}", mUrl, read);
    if (finish) finish(read, bytes);
}

TextDownLoadTask::TextDownLoadTask(const std::string& url, DownLoadTxtFileCallBack callBack,
                                   DownLoadBundleFileProgressCallBack progressCallBack)
    : DownLoadTask(QEND::WithForwardSlashes(url)) {
    auto finish = [callBack](bool success, const std::vector<uint8_t>& bytes) {
        if (callBack) callBack(success, std::string(engine::WithoutByteOrderMark(engine::CharsOf(bytes))));
    };
    const std::string address = mUrl + '?' + std::to_string(engine::Random::OfThread().Range(11, 999999));
    StartFetch(address, &DownloadText, engine::New<DownLoadTask>(mUrl), finish, std::move(progressCallBack));
}

WWWDownloadTask::WWWDownloadTask(const std::string& url, DownLoadBytesFileCallBack callback) {
    StartFetch(url, &QEND::DownloadBytes, nullptr, std::move(callback), nullptr);
}

}  // namespace Bundle
