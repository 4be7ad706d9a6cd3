// Lists the bundle files in the order in which a run first needs them, with the minute of the run, for diagnosis. Needs
// the client setting "RecordeBundle"; the lists are in "FirstResTool/Config" of the data folder.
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

    // Starts the list. Call it once the client settings are known: they are in a bundle, too, so files that were needed
    // before are remembered.
    void Begin();
    // Adds a file to the list, if it is new.
    void Recorde(const std::string& path);

private:
    // Runs in the writing thread: writes the new files once a second.
    void Recorde2Text(std::stop_token stop);

    std::optional<bool> _recordeBundle;
    std::vector<std::string> _early;
    std::string _recordFile;
    std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
    std::mutex _lockObj;
    std::condition_variable_any _wake;
    std::vector<std::string> _subBundles;  // files that aren't written yet
    std::set<std::string> _bundles;
    engine::Thread _thread{"bundle log"};
};

}  // namespace QEND
