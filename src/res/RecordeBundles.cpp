/*
 * Collects the paths of bundles as they are opened, drops repeats and lets a background thread
 * append the new ones to a log file. Until Begin has read the setting, Recorde only remembers
 * paths; Begin then replays them and starts the thread. Recorde fills the shared list and set
 * under _lockObj, and Recorde2Text empties the list under the same lock.
 */
#include "res/RecordeBundles.h"

#include "config/ClientSetting.h"
#include "core/AppConst.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "engine/time/DateTime.h"

namespace QEND {

void RecordeBundles::Describe(engine::Type<RecordeBundles>& type) {
    type.StaticProperties<&RecordeBundles::Instance>().Methods<&RecordeBundles::Recorde>();
}

RecordeBundles& RecordeBundles::Instance() { return engine::Shared<RecordeBundles>(); }

void RecordeBundles::Begin() {
    if (_recordeBundle) return;
    _recordeBundle = ClientSetting::Instance().GetBoolValue("RecordeBundle");
    // Taken out before the check, so that the remembered paths are freed even when recording is
    // off.
    auto early = std::exchange(_early, {});
    if (!*_recordeBundle) return;
    engine::DateTime now = engine::DateTime::LocalNow();
    std::string folder = Util::DataPath() + "FirstResTool/Config";
    // On 7 March at 09:05 the name is "0307_0905_log.log". Runs in the same minute share it, hence
    // the deletion below.
    _recordFile = engine::Format("{0}/{1:D2}{2:D2}_{3:D2}{4:D2}_log.log", folder, now.Month(), now.Day(), now.Hour(),
                                 now.Minute());
    try {
        engine::files::CreateFolder(folder);
        engine::files::Delete(_recordFile);
    } catch (const engine::FileError& failure) {
        _recordeBundle = false;
        log::Error(std::string("the use of bundles is not recorded: ") + failure.what());
        return;
    }
    // The update window opens its bundle by itself.
    Recorde("UI_Bundles/ui/prefabs/versionupdate" + std::string(AppConst::ExtName));
    for (const std::string& path : early) Recorde(path);
    _thread.Start([this](std::stop_token stop) { Recorde2Text(stop); });
}

void RecordeBundles::Recorde(const std::string& path) {
    // Tests whether the setting is known, not whether it is on.
    if (!_recordeBundle) return _early.push_back(path);
    if (!*_recordeBundle) return;
    // Without the folder, a bundle counts as the same file in both places.
    std::string file = engine::ReplaceAll(engine::ReplaceAll(path, Util::DataPath(), ""), Util::AppContentPath(), "");
    log::Info("RecordeBundle:" + file);
    std::scoped_lock lock(_lockObj);
    if (_bundles.insert(file).second) _subBundles.push_back(std::move(file));
}

void RecordeBundles::Recorde2Text(std::stop_token stop) {
    std::unique_lock lock(_lockObj);
    // The condition is always false, so the wait ends only after a second or on a stop request,
    // and frees the lock meanwhile. After a stop request one more pass writes what is left.
    for (bool last = false; !last; _wake.wait_for(lock, stop, std::chrono::seconds(1), [] { return false; })) {
        last = stop.stop_requested();
        auto elapsed = std::chrono::steady_clock::now() - startTime;
        // Counts from 1: after 125 seconds this gives 2 + 1 = 3.
        auto minute = std::chrono::duration_cast<std::chrono::minutes>(elapsed).count() + 1;
        std::string lines;
        for (const std::string& file : std::exchange(_subBundles, {}))
            lines += engine::Format("{0}minute:{1}\n", minute, file);
        if (!lines.empty()) engine::files::Append(_recordFile, lines);
    }
}

}  // namespace QEND
