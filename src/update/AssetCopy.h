// For scripts: copies a file of the package to where it can be changed.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace QEND {

class AssetCopy : public engine::Component {
public:
    static void Describe(engine::Type<AssetCopy>& type);

    // Copies a file into the folder "AssetsBundle" of the persistent data. To be started on a component.
    engine::Task LoadFrompersister(std::string fileName);
};

}  // namespace QEND
