#include "actor/MonsterLoad.h"

#include "ui/MyLoc.h"

namespace QEND {

void Describe(engine::Type<MonsterType>& type) { type.AllNames().AnyNumber(); }

void MonsterExcelData::Describe(engine::Type<MonsterExcelData>& type) {
    type.Constructor<int32_t, int32_t, std::string, int32_t, int32_t, std::string>()
        .Constructor<std::string, int32_t>()
        .State("id", &MonsterExcelData::id)
        .State("name", &MonsterExcelData::name)
        .State("type", &MonsterExcelData::type)
        .State("editorType", &MonsterExcelData::editorType)
        .State("modelPath", &MonsterExcelData::modelPath)
        .State("modelId", &MonsterExcelData::modelId)
        .Static("GetMonterTypeStrName", &MonsterExcelData::GetMonterTypeStrName);
}

void MonsterInfo::Describe(engine::Type<MonsterInfo>& type) {
    type.Constructor<>()
        .Constructor<int32_t, std::string>()
        .Constructor<int32_t, std::string, int32_t>()
        .State("mapId", &MonsterInfo::mapId)
        .State("id", &MonsterInfo::id)
        .State("modelId", &MonsterInfo::modelId)
        .State("editorType", &MonsterInfo::editorType)
        .State("enumType", &MonsterInfo::enumType)
        .State("name", &MonsterInfo::name)
        .State("count", &MonsterInfo::count)
        .State("wave_index", &MonsterInfo::wave_index)
        .State("index", &MonsterInfo::index)
        .State("pointRalations", &MonsterInfo::pointRalations)
        .State("pointLastAddIndex", &MonsterInfo::pointLastAddIndex)
        .State("pointLastRemoveIndex", &MonsterInfo::pointLastRemoveIndex)
        .State("ve3", &MonsterInfo::ve3)
        .State("eulerAnglesY", &MonsterInfo::eulerAnglesY)
        .State("r", &MonsterInfo::r)
        .State("interval_time", &MonsterInfo::interval_time)
        .State("refresh_index", &MonsterInfo::refresh_index)
        .State("bShowArea", &MonsterInfo::bShowArea)
        .State("itemObj", &MonsterInfo::itemObj);
}

std::string MonsterExcelData::GetMonterTypeStrName(MonsterType tt) {
    switch (tt) {
        case MonsterType::monster:
            return MyLoc::Get("CS.MonsterLoad.421.0");
        case MonsterType::npc:
            return "NPC";
        case MonsterType::collection:
            return MyLoc::Get("CS.MonsterLoad.427.0");
        case MonsterType::portal:
            return MyLoc::Get("CS.MonsterLoad.430.0");
        case MonsterType::specail:
            return MyLoc::Get("CS.MonsterLoad.433.0");
        case MonsterType::birth:
            return MyLoc::Get("CS.MonsterLoad.436.0");
        case MonsterType::area:
            return MyLoc::Get("CS.MonsterLoad.439.0");
        case MonsterType::point:
            return MyLoc::Get("CS.MonsterLoad.442.0");
        default:
            return {};
    }
}

}  // namespace QEND
