// A bundle that is being opened in the background, from a file, a packaged address or the web.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/assets/Bundle.h"
#include "engine/network/HttpFetch.h"

namespace engine {

class BundleRequest : public Request {
public:
    static void Describe(Type<BundleRequest>& type);

    // The opened bundle. None until the request is done, and after a failure.
    const Ptr<Bundle>& Result() const { return result_; }
    float Progress() const override;

protected:
    bool Poll() override;

private:
    friend class Bundle;
    struct Job;
    void Open(std::function<std::shared_ptr<const BundleFile>()> openFile);

    Ptr<HttpFetch> fetch_;  // the download from a web address; null for files
    std::string name_;
    std::shared_ptr<Job> job_;
    Ptr<Bundle> result_;
};

}  // namespace engine
