// Changes of attributes that fly over the screen.
#pragma once

#include "actor/BaseAttr.h"
#include "core/ModuleServer.h"

namespace QEND {

class FlyAttrManager : public IModule {
public:
    // Those that the player sees change, in this order.
    static constexpr BasicAttrEnum ShowAttr[] = {
        BasicAttrEnum::Power,         BasicAttrEnum::Attack, BasicAttrEnum::Defence, BasicAttrEnum::MaxHP,
        BasicAttrEnum::DefenceIgnore, BasicAttrEnum::Hit,    BasicAttrEnum::Dodge,   BasicAttrEnum::Crit,
        BasicAttrEnum::Toughness,     BasicAttrEnum::Speed,  BasicAttrEnum::Impale,  BasicAttrEnum::ParryProb};

    static void Describe(engine::Type<FlyAttrManager>& type) { type.Base<IModule>(); }

    bool LoadSrv(IModuleServer& server) override {
        static_cast<ModuleServer&>(server).GFlyAttrMgr = this;
        return true;
    }

    // The values of `ShowAttr` among all attributes.
    static std::vector<double> GetShowAttr(const BaseAttr::Values& attributes) {
        std::vector<double> shown;
        for (BasicAttrEnum type : ShowAttr) shown.push_back(attributes[static_cast<size_t>(type)]);
        return shown;
    }
    static void CloseAllFlyAttr() {}
};

}  // namespace QEND
