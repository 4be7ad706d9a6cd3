// Lists the modules that ask for it, in the order of their registration.
#pragma once

#include <vector>

#include "core/IModule.h"

namespace QEND {

class IModuleServer : public engine::Record {
public:
    static void Describe(engine::Type<IModuleServer>& type);

    void RegisterClassFactory(IModule& module);
    void InitializeAllModules();

    std::vector<engine::Ref<IModule>> mLogicModules;
};

}  // namespace QEND
