// Fetches small files of the bundles' servers and of the package into memory. Making a task starts it; its callback is
// called once, on the main thread. A fetch that makes no progress fails.
//
//     engine::New<TextDownLoadTask>(address, finish, progress);
#pragma once

#include <string>
#include <vector>

#include "engine/task/Task.h"
#include "engine/type/Callback.h"
#include "engine/type/Type.h"

namespace Bundle {

// After a failure `bytes` or `text` is empty.
using DownLoadBytesFileCallBack = engine::Callback<void(bool success, const std::vector<uint8_t>& bytes)>;
using DownLoadTxtFileCallBack = engine::Callback<void(bool success, const std::string& text)>;
// Called once a frame, with 0 to 1.
using DownLoadBundleFileProgressCallBack = engine::Callback<void(float progress)>;

class DownLoadTask : public engine::Record {
public:
    static void Describe(engine::Type<DownLoadTask>& type);
    explicit DownLoadTask(std::string url);

    // Returns whether the progress has stood still for longer than mDownLoadTimeOut.
    virtual bool IsTimeout(float curProgress);

    std::string mUrl;
    float mDownLoadTimeOut = 30;  // seconds
    float mLastProgress = 0;
    float mLastTime;
};

class BundleDownLoadTask : public DownLoadTask {
public:
    static void Describe(engine::Type<BundleDownLoadTask>& type);
    // On an iPhone a file of the device is read at once, within the call.
    BundleDownLoadTask(const std::string& url, DownLoadBytesFileCallBack finishCallBack,
                       DownLoadBundleFileProgressCallBack progress);
    bool IsIOSCopyFile(const std::string& url) const;

private:
    void ReadFile(const DownLoadBytesFileCallBack& finish) const;
};

// Fetches a text, by an address that no cache on the way can answer.
class TextDownLoadTask : public DownLoadTask {
public:
    static void Describe(engine::Type<TextDownLoadTask>& type);
    TextDownLoadTask(const std::string& url, DownLoadTxtFileCallBack callBack,
                     DownLoadBundleFileProgressCallBack progressCallBack);
};

// Fetches a file, also one of the package.
class WWWDownloadTask : public engine::Record {
public:
    static void Describe(engine::Type<WWWDownloadTask>& type);
    WWWDownloadTask(const std::string& url, DownLoadBytesFileCallBack callback);
};

}  // namespace Bundle
