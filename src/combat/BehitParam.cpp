#include "combat/BehitParam.h"

#include "actor/ActorObj.h"

namespace QEND {

void BehitParam::Describe(engine::Type<BehitParam>& type) {
    type.Constructor<>()
        .State("hp", &BehitParam::hp)
        .State("displayType", &BehitParam::displayType)
        .State("damgageInfo", &BehitParam::damgageInfo)
        .Method("clean", &BehitParam::clean);
}

void BehitParam::clean() {
    if (damgageInfo) damgageInfo->clean();
    damgageInfo = nullptr;
}

}  // namespace QEND
