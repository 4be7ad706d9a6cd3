// The waves of monsters. The monsters come from the server; the client only counts the waves, and knows what brings the
// next one.
#include "scene/GameLogicMgr.h"
#include "actor/ActorMgr.h"
#include "config/GameDBMgr.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "scene/SceneMgr.h"

namespace QEND {

void WaveTriggerDesc::Describe(engine::Type<WaveTriggerDesc>& type) {
    using Self = WaveTriggerDesc;
    type.Constructor<>()
        .Fields<&Self::mapID, &Self::zoneID, &Self::waveSeq, &Self::turbulenceTime, &Self::trigType, &Self::loopType,
                &Self::loopMonsterID, &Self::loopMonsterIntervalTime, &Self::loopTimeRange, &Self::arg1, &Self::arg2,
                &Self::arg3, &Self::arg4, &Self::arg5, &Self::arg6>();
}

void GameLogicMgr::DescribeWaves(engine::Type<GameLogicMgr>& type) {
    type.ScriptOnlyFields<&GameLogicMgr::m_TurbulenceSpawnMonsters, &GameLogicMgr::m_isLoadZone,
                          &GameLogicMgr::m_CheckZoneObj>()
        .Methods<&GameLogicMgr::TurbulenceSpawnMonster, &GameLogicMgr::GetWaveSpawnMonsters>()
        .Statics<&GameLogicMgr::GetRandomSpawnMonster>()
        .Methods<&GameLogicMgr::GetNeedSupplyMonsters, &GameLogicMgr::IsLoopMonsterAllDeath,
                 &GameLogicMgr::IsOpenZoneFinalWaveMonster, &GameLogicMgr::SpawnActor,
                 &GameLogicMgr::OnAfterLoadScene>();
    // Old scripts call these functions. The server does their work.
    for (const char* name : {"LoadLoopMonster", "TriggerLoopWave", "UpdateWaveTriggerInfo", "StartDelayLoadMonster",
                             "StartLoadMonster", "KillAllMonster", "SetGuidSkill", "OnRequestNanManAward"})
        type.Method(name, &GameLogicMgr::DoNothing);
}

// Works on a local list of the group's monsters and drops those that are disabled, belong to
// another wave or stand outside the zone. Only x and z count, and both borders belong to the zone:
// with startPos.x 10 and endPos.x 20, a monster at x = 20 stays and one at 20.5 goes. startPos
// must hold the smaller coordinates, or nothing matches.
GameLogicMgr::SpawnMonsters GameLogicMgr::GetWaveSpawnMonsters(int32_t zoneID, int32_t waveSeq) const {
    auto database = CoreEntry::gGameDBMgr();
    const auto zone = database->GetAimPosZoneData(m_curMonsterGroupId, zoneID);
    const auto isBetween = [](float min, float value, float max) { return min <= value && value <= max; };
    SpawnMonsters monsters = database->GetSpawnMonsterInfo(m_curMonsterGroupId);
    std::erase_if(monsters, [&](const auto& monster) {
        return !monster->enable || monster->waveSequence != waveSeq ||
               (zone && !(isBetween(zone->startPos.x, monster->pos.x, zone->endPos.x) &&
                          isBetween(zone->startPos.z, monster->pos.z, zone->endPos.z)));
    });
    return monsters;
}

engine::Ptr<QEND::SpawnMonster> GameLogicMgr::GetRandomSpawnMonster(const SpawnMonsters& monsters) {
    // An empty wave has no valid index to draw.
    if (monsters.empty()) return nullptr;
    return monsters[static_cast<size_t>(engine::Random::OfThread().Range(0, static_cast<int32_t>(monsters.size())))];
}

void GameLogicMgr::TurbulenceSpawnMonster() {
    // The schedule ends one call after the last monster has left the list: with three monsters,
    // the fourth call cancels it.
    if (m_TurbulenceSpawnMonsters.empty()) return CancelScheduled<&GameLogicMgr::TurbulenceSpawnMonster>();
    m_TurbulenceSpawnMonsters.erase(m_TurbulenceSpawnMonsters.begin());
}

void GameLogicMgr::SetCurMonsterWaveSeq(int32_t wave) {
    // The new number is stored before the event goes out, so handlers that read
    // CurMonsterWaveSeq() already get it.
    if (wave == std::exchange(m_curMonsterWaveSeq, wave)) return;
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_WaveChange, EventParameter::Get(wave));
}

void GameLogicMgr::SetMonsterTips(bool shown) {
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_MONSTER_TIPS, EventParameter::Get(shown ? 1 : 0));
}

// Treats DEFAULT as LASTWAVEOVER, so LoadMonster needs a single test for both.
WTC_TYPE GameLogicMgr::GetNextWaveTrigType() const {
    const WTC_TYPE type = m_curWaveTriggerInfo->trigType;
    return type == WTC_TYPE::DEFAULT ? WTC_TYPE::LASTWAVEOVER : type;
}

void GameLogicMgr::LoadMonster() {
    const int32_t zone = CoreEntry::gSceneMgr()->curOpenZoneID();
    // Without zone data nothing happens: no event is raised and the wave number stays.
    if (!CoreEntry::gGameDBMgr()->GetAimPosZoneData(m_curMonsterGroupId, zone))
        return log::Error("Load zoneData error. mapid:{0} zoneid:{1}", m_curMonsterGroupId, zone);
    const double spreadSeconds = static_cast<double>(m_curWaveTriggerInfo->turbulenceTime);
    if (spreadSeconds > 0) {
        // Appends to the list, so monsters left over from an earlier wave keep their place in
        // front.
        const SpawnMonsters wave = GetWaveSpawnMonsters(m_isLoadZone ? zone : -1, m_curMonsterWaveSeq);
        m_TurbulenceSpawnMonsters.insert(m_TurbulenceSpawnMonsters.end(), wave.begin(), wave.end());
    }
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_AFTER_MONSTER_LOADED);
    if (!m_TurbulenceSpawnMonsters.empty() && spreadSeconds > 0) {
        // Spreads the list evenly over the time: 6 seconds and 4 monsters give a call every 1.5
        // seconds, the first one after a random part of that interval.
        const double intervalSeconds = spreadSeconds / static_cast<double>(m_TurbulenceSpawnMonsters.size());
        Schedule<&GameLogicMgr::TurbulenceSpawnMonster>(intervalSeconds * engine::Random::OfThread().Fraction(),
                                                        intervalSeconds);
    }
    // Here the wave number stays as it is, and no later wave is prepared.
    if (GetNextWaveTrigType() == WTC_TYPE::LASTWAVEOVER) return;
    // Handlers of GE_FuBen_WaveChange may set the condition for the wave after this one.
    SetCurMonsterWaveSeq(m_curMonsterWaveSeq + 1);
    // Reads the type again, since the event above may have changed it. For LASTWAVEBEGAN, arg1 is
    // the delay in seconds, and a negative one counts as 0. The test for an empty wave ends the
    // chain in which LoadMonster and DelaySpawnMonster call each other.
    if (GetNextWaveTrigType() == WTC_TYPE::LASTWAVEBEGAN &&
        !GetWaveSpawnMonsters(m_isLoadZone ? zone : -1, m_curMonsterWaveSeq).empty())
        Schedule<&GameLogicMgr::DelaySpawnMonster>(static_cast<double>(std::max(m_curWaveTriggerInfo->arg1, 0.0f)));
    m_bNeedCheckZone = GetNextWaveTrigType() == WTC_TYPE::ZONE;
    if (m_bNeedCheckZone) SetMonsterTips(true);
}

void GameLogicMgr::DelaySpawnMonster() {
    // Must come before LoadMonster, which may schedule this same method for the wave after;
    // cancelling later would remove that new call.
    CancelScheduled<&GameLogicMgr::DelaySpawnMonster>();
    LoadMonster();
}

void GameLogicMgr::TriggerNextWave() {
    // Flag and arrow are reset first, because LoadMonster sets both again if the following wave
    // waits for an area, too.
    m_bNeedCheckZone = false;
    SetMonsterTips(false);
    LoadMonster();
}

void GameLogicMgr::TriggerNextWaveIfInZone() {
    // The main player has to exist even when m_CheckZoneObj is the object whose place is tested.
    auto player = m_bNeedCheckZone ? CoreEntry::gActorMgr()->MainPlayer : nullptr;
    if (!player) return;
    const engine::Vec3 place = m_CheckZoneObj ? m_CheckZoneObj->GetTransform().Position() : player->GetPosition();
    const WaveTriggerDesc& zone = *m_curWaveTriggerInfo;
    // For a ZONE wave, arg1 and arg3 are the least x and z, arg4 and arg6 the greatest, borders
    // included. Height is ignored.
    if (zone.arg1 <= place.x && place.x <= zone.arg4 && zone.arg3 <= place.z && place.z <= zone.arg6) TriggerNextWave();
}

}  // namespace QEND
