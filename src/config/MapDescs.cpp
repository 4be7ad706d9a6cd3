/*
 * Lists the fields of each map record, with the rule and the attribute for those that come from a
 * row. Where the attribute is spelled differently from the field, a further argument names it, as
 * "resid" for resID. GameDBMgr reads entities and monsters with ReadRecord and fills some other
 * fields itself.
 */
#include "config/MapDescs.h"

namespace QEND {

using enum AttributeRule;

DataFields<SceneEntityConfig> SceneEntityConfig::Fields() {
    using T = SceneEntityConfig;
    // The array is static and so outlives the call. `neighbours` has no rule, because
    // GetEnityConfigInfo fills it from the attribute "pointRalations", for way points only.
    static constexpr std::array fields{
        Field<&T::configID>("configID", Required, "id"),
        Field<&T::modelID>("modelID", Required, "modelId"),
        Field<&T::waveSeq>("waveSeq", Required, "wave_index"),
        Field<&T::position>("position", Required, "x"),
        Field<&T::index>("index", Required),
        Field<&T::neighbours>("neighbours"),
    };
    return fields;
}

DataFields<SceneEntitySet> SceneEntitySet::Fields() {
    using T = SceneEntitySet;
    // Neither field comes from an attribute: the type follows from the group's name, and the list
    // from its rows.
    static constexpr std::array fields{
        Field<&T::type>("type"),
        Field<&T::entityList>("entityList"),
    };
    return fields;
}

DataFields<SpawnMonster> SpawnMonster::Fields() {
    using T = SpawnMonster;
    // mapID isn't required, since GetSpawnMonsterInfo sets it from the id of the file.
    static constexpr std::array fields{
        Field<&T::mapID>("mapID"),
        Field<&T::resID>("resID", Required, "resid"),
        Field<&T::pos>("pos", Required, "x"),
        Field<&T::angle>("angle", Required, "angleX"),
        Field<&T::waveSequence>("waveSequence", Required, "waveseq"),
        Field<&T::bIsPatrol>("bIsPatrol"),
        Field<&T::patrolPathList>("patrolPathList"),
        Field<&T::strAssertPath>("strAssertPath"),
        Field<&T::enable>("enable", TrueElseFalse),
        Field<&T::strEnterAction>("strEnterAction"),
    };
    return fields;
}

DataFields<SpawnPlayer> SpawnPlayer::Fields() {
    using T = SpawnPlayer;
    static constexpr std::array fields{
        Field<&T::pos>("pos", Required, "x"),
        Field<&T::angle>("angle", Required, "angleX"),
    };
    return fields;
}

DataFields<OneZoneData> OneZoneData::Fields() {
    using T = OneZoneData;
    // No field is required here, as zones are put in by scripts and not read from rows.
    static constexpr std::array fields{
        Field<&T::zoneID>("zoneID"),
        Field<&T::doorID>("doorID"),
        Field<&T::startPos>("startPos"),
        Field<&T::endPos>("endPos"),
    };
    return fields;
}

DataFields<MapZoneDesc> MapZoneDesc::Fields() {
    using T = MapZoneDesc;
    static constexpr std::array fields{
        Field<&T::mapID>("mapID"),
        Field<&T::zoneList>("zoneList"),
    };
    return fields;
}

}  // namespace QEND
