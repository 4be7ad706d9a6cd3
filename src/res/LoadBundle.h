// Lets scripts try out bundles.
#pragma once

#include <string>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

class LoadBundle : public engine::Component {
public:
    static void Describe(engine::Type<LoadBundle>& type);

    // Copies a file, into the game's own folders only. Start it as a task of this component.
    engine::Task CopyFile(std::string res, std::string target, engine::Callback<void()> callBack);
    // Downloads the server's list of bundles, and logs it.
    engine::Task download();
    // Logs how many assets the downloaded bundle "test" has.
    engine::Task Load();

    void OnCreated() override;
};
