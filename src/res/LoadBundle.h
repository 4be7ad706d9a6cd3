// For scripts that try bundles.
#pragma once

#include <string>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

class LoadBundle : public engine::Component {
public:
    static void Describe(engine::Type<LoadBundle>& type);

    // To be started on this component. Files are copied into the game's own folders only.
    engine::Task CopyFile(std::string res, std::string target, engine::Callback<void()> callBack);
    // Logs the server's list of bundles.
    engine::Task download();
    // Logs how many assets the bundle "test" among the downloaded ones has.
    engine::Task Load();

    void OnCreated() override;
};
