/*
 * Keeps one shared flag for low quality and passes each change on to the effects, the materials
 * and the listeners of the event.
 */
#include "fx/GameGraphicSetting.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "fx/EffectSetting.h"
#include "fx/MaterialSetting.h"

namespace QEND {
namespace {

struct Quality {
    bool isLow = false;
};

}  // namespace

void GameGraphicSetting::Describe(engine::Type<GameGraphicSetting>& type) {
    type.StaticProperty<&GameGraphicSetting::IsLowQuality, &GameGraphicSetting::SetIsLowQuality>();
}

bool GameGraphicSetting::IsLowQuality() { return engine::Shared<Quality>().isLow; }

void GameGraphicSetting::SetIsLowQuality(bool low) {
    // The flag has to change first: MaterialSetting::OnChange makes each component read it again
    // through IsLowQuality.
    engine::Shared<Quality>().isLow = low;
    EffectSetting::OnChange();
    MaterialSetting::OnChange();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_GameGraphicSetting);
}

}  // namespace QEND
