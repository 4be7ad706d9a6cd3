// For diagnosis: lists the bundle files in the order in which a run first needed them, with the minute of the run. Only
// with the client setting "RecordeBundle"; the files lie in "FirstResTool/Config" of the data folder.
#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/thread/Thread.h"
#include "engine/type/Type.h"

namespace QEND {

class RecordeBundles : public engine::Record {
public:
    static void Describe(engine::Type<RecordeBundles>& type);

    static RecordeBundles& Instance();

    // When the client settings are known. They lie in a bundle, too: what was needed before is remembered.
    void Begin();
    // Each file counts once.
    void Recorde(const std::string& path);

private:
    // The body of the writer, which writes what has come in each second.
    void Recorde2Text(std::stop_token stop);

    std::optional<bool> _recordeBundle;
    std::vector<std::string> _early;
    std::string _recordFile;
    std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
    std::mutex _lockObj;
    std::condition_variable_any _wake;
    std::vector<std::string> _subBundles;  // not yet written
    std::set<std::string> _bundles;
    engine::Thread _thread{"bundle log"};
};

}  // namespace QEND
