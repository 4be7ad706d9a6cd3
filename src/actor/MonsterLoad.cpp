/*
 * Makes the records of a map's monsters known to the engine's type system, so that scripts can
 * construct them and reach their fields, and gives a monster type its name for display.
 */
#include "actor/MonsterLoad.h"

#include "ui/MyLoc.h"

namespace QEND {

void Describe(engine::Type<MonsterType>& type) { type.AddNamesOfSmallValues().AllowUnnamedNumbers(); }

void MonsterExcelData::Describe(engine::Type<MonsterExcelData>& type) {
    // The order is id, editorType, name, type, modelId, path, which is not the order of the
    // fields. The two types are both plain numbers, so the compiler won't notice if a caller swaps
    // them.
    type.Constructor<int32_t, int32_t, std::string, int32_t, int32_t, std::string>()
        .Constructor<std::string, int32_t>()
        .ScriptOnlyFields<&MonsterExcelData::id, &MonsterExcelData::name, &MonsterExcelData::type,
                          &MonsterExcelData::editorType, &MonsterExcelData::modelPath, &MonsterExcelData::modelId>()
        .Statics<&MonsterExcelData::GetMonterTypeStrName>();
}

void MonsterInfo::Describe(engine::Type<MonsterInfo>& type) {
    using Self = MonsterInfo;
    // One C++ constructor with default arguments serves all three of these forms; a change to its
    // parameters has to be repeated here.
    type.Constructor<>()
        .Constructor<int32_t, std::string>()
        .Constructor<int32_t, std::string, int32_t>()
        .ScriptOnlyFields<&Self::mapId, &Self::id, &Self::modelId, &Self::editorType, &Self::enumType, &Self::name,
                          &Self::count, &Self::wave_index, &Self::index, &Self::pointRalations,
                          &Self::pointLastAddIndex, &Self::pointLastRemoveIndex, &Self::ve3, &Self::eulerAnglesY,
                          &Self::r, &Self::interval_time, &Self::refresh_index, &Self::bShowArea, &Self::itemObj>();
}

std::string MonsterExcelData::GetMonterTypeStrName(MonsterType tt) {
    // "NPC" is the same in each language, the other names come from MyLoc. The type `none` and
    // numbers outside the enum, which Describe allows, end in the default branch and give an empty
    // text.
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
