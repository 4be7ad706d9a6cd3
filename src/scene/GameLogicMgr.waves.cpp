// The waves of monsters. They come from the server; here is counted which of them it is, and where the next one waits.
#include "scene/GameLogicMgr.h"
#include "actor/ActorMgr.h"
#include "config/GameDBMgr.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "scene/SceneMgr.h"

namespace QEND {

void WaveTriggerDesc::Describe(engine::Type<WaveTriggerDesc>& type) {
    using Self = WaveTriggerDesc;
    type.Constructor<>()
        .Field("mapID", &Self::mapID)
        .Field("zoneID", &Self::zoneID)
        .Field("waveSeq", &Self::waveSeq)
        .Field("trigType", &Self::trigType)
        .Field("arg1", &Self::arg1)
        .Field("arg2", &Self::arg2)
        .Field("arg3", &Self::arg3)
        .Field("arg4", &Self::arg4)
        .Field("arg5", &Self::arg5)
        .Field("arg6", &Self::arg6);
}

void GameLogicMgr::SetCurMonsterWaveSeq(int32_t wave) {
    if (wave == std::exchange(m_curMonsterWaveSeq, wave)) return;
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_WaveChange, EventParameter::Get(wave));
}

void GameLogicMgr::SetMonsterTips(bool bA) {
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_MONSTER_TIPS, EventParameter::Get(bA ? 1 : 0));
}

WTC_TYPE GameLogicMgr::GetNextWaveTrigType() const {
    const WTC_TYPE type = m_curWaveTriggerInfo->trigType;
    return type == WTC_TYPE::DEFAULT ? WTC_TYPE::LASTWAVEOVER : type;
}

void GameLogicMgr::LoadMonster() {
    const int32_t zone = CoreEntry::gSceneMgr()->curOpenZoneID();
    if (!CoreEntry::gGameDBMgr()->GetAimPosZoneData(m_curMonsterGroupId, zone))
        return log::Error("Load zoneData error. mapid:{0} zoneid:{1}", m_curMonsterGroupId, zone);
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_AFTER_MONSTER_LOADED);
    if (GetNextWaveTrigType() == WTC_TYPE::LASTWAVEOVER) return;
    // Who hears of the new wave may say what brings the one after it.
    SetCurMonsterWaveSeq(m_curMonsterWaveSeq + 1);
    if (GetNextWaveTrigType() == WTC_TYPE::LASTWAVEBEGAN)
        Schedule("DelaySpawnMonster", static_cast<double>(std::max(m_curWaveTriggerInfo->arg1, 0.0f)));
    m_bNeedCheckZone = GetNextWaveTrigType() == WTC_TYPE::ZONE;
    if (m_bNeedCheckZone) SetMonsterTips(true);
}

void GameLogicMgr::DelaySpawnMonster() {
    CancelScheduled("DelaySpawnMonster");
    LoadMonster();
}

void GameLogicMgr::TriggerNextWave() {
    m_bNeedCheckZone = false;
    SetMonsterTips(false);
    LoadMonster();
}

void GameLogicMgr::CheckZone() {
    auto player = m_bNeedCheckZone ? CoreEntry::gActorMgr()->MainPlayer : nullptr;
    if (!player) return;
    const engine::Vec3 place = player->GetPosition();
    const WaveTriggerDesc& zone = *m_curWaveTriggerInfo;
    if (zone.arg1 <= place.x && place.x <= zone.arg4 && zone.arg3 <= place.z && place.z <= zone.arg6) TriggerNextWave();
}

}  // namespace QEND
