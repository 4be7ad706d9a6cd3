/*
 * Registers the hit record for scripts and lets it release its damage details.
 */
#include "combat/BehitParam.h"

#include "actor/ActorObj.h"

namespace QEND {

void BehitParam::Describe(engine::Type<BehitParam>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&BehitParam::hp, &BehitParam::displayType, &BehitParam::damgageInfo>()
        .Methods<&BehitParam::clean>();
}

// Leaves hp and displayType as they are; a second call changes nothing.
void BehitParam::clean() {
    if (damgageInfo) damgageInfo->clean();
    damgageInfo = nullptr;
}

}  // namespace QEND
