#include "scene/DungeonMono.h"

#include "combat/AutoAIMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/DungeonMgr.h"
#include "engine/object/Runtime.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

struct CurrentDungeon {
    engine::Ref<DungeonMono> dungeon;
};

}  // namespace

void DungeonMono::Describe(engine::Type<DungeonMono>& type) {
    using Self = DungeonMono;
    type.Base<engine::Component>()
        .StaticField<&Self::instance>("instance")
        .ScriptOnlyFields<&Self::delTime, &Self::bStart, &Self::list>()
        .Methods<&Self::Start, &Self::LoadMonsterLate, &Self::RefreshTimeDataUpdate, &Self::LoadModel>();
}

engine::Ref<DungeonMono>& DungeonMono::instance() { return engine::Shared<CurrentDungeon>().dungeon; }

void DungeonMono::OnFirstFrame() {
    delTime = 3;
    if (std::exchange(DungeonMgr::Instance().bLoadFirstUI, false)) Schedule<&DungeonMono::LoadMonsterLate>(0, 1);
    Schedule<&DungeonMono::RefreshTimeDataUpdate>(0, 1);
}

void DungeonMono::LoadMonsterLate() {
    if (delTime >= 0) {
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_DungeonStartTimeDown, EventParameter::Get(delTime));
        --delTime;
        return;
    }
    CancelScheduled<&DungeonMono::LoadMonsterLate>();
    // The monsters that still wait come now. The scene may have several of these objects: instance() has to know it,
    // too.
    bStart = true;
    if (instance()) instance()->bStart = true;
    for (const Monster& monster : std::exchange(DungeonMgr::Instance().monsterList, {})) LoadModel(monster);
}

void DungeonMono::RefreshTimeDataUpdate() {
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_HunLingXianYuTimeSecondUpdate, EventParameter::Get());
}

void DungeonMono::LoadModel(const Monster& data) {
    if (data) CoreEntry::gSceneObjMgr()->CacheSceneObj(EnEntType_Monster, data->Guid, data);
}

void DungeonMono::OnDisabled() {
    auto autoAI = CoreEntry::gAutoAIMgr();
    if (delTime <= 0 || !autoAI || autoAI->AutoFight()) return;
    autoAI->SetAutoFight(true);
    autoFightStartFrame_ = FrameNumber();
}

// If the player leaves the dungeon, OnDisabled has just switched the automatic fight on: it must not go on in the next
// map.
void DungeonMono::OnDestroyed() {
    auto autoAI = CoreEntry::gAutoAIMgr();
    if (autoAI && autoFightStartFrame_ == FrameNumber()) autoAI->SetAutoFight(false);
}

}  // namespace QEND
