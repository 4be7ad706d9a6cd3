// Describes a map's monsters, as a tool that places monsters saves them. Scripts and MonsterItem read these records.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

enum class MonsterType : int32_t {
    none = 0,
    monster = 1,
    npc = 2,
    collection = 3,
    portal = 4,
    specail = 5,
    birth = 6,
    area = 7,
    point = 8
};
void Describe(engine::Type<MonsterType>& type);

struct MonsterExcelData : engine::Record {
    static void Describe(engine::Type<MonsterExcelData>& type);
    MonsterExcelData(int32_t id, int32_t editorType, std::string name, int32_t type, int32_t modelId, std::string path)
        : id(id),
          name(std::move(name)),
          type(type),
          editorType(editorType),
          modelPath(std::move(path)),
          modelId(modelId) {}
    MonsterExcelData(std::string name, int32_t type) : name(std::move(name)), type(type) {}

    int32_t id = 0;
    std::string name;
    int32_t type = 0;
    int32_t editorType = 0;
    std::string modelPath;
    int32_t modelId = 0;

    // Returns the type's name in the player's language; empty for a type without one.
    static std::string GetMonterTypeStrName(MonsterType tt);
};

struct MonsterInfo : engine::Record {
    static void Describe(engine::Type<MonsterInfo>& type);
    explicit MonsterInfo(int32_t id = 0, std::string name = {}, int32_t modelId = 0)
        : id(id), modelId(modelId), name(std::move(name)) {}

    int32_t mapId = 0, id = 0, modelId = 0, editorType = 0;
    MonsterType enumType = MonsterType::none;
    std::string name;
    int32_t count = 0, wave_index = 0, index = 0;
    std::vector<int32_t> pointRalations;
    int32_t pointLastAddIndex = 0, pointLastRemoveIndex = 0;
    engine::Vec3 ve3;  // the place
    float eulerAnglesY = 0;
    float r = 0;  // the radius of the area
    int32_t interval_time = 0, refresh_index = 0;
    bool bShowArea = false;
    engine::Ref<engine::SceneObject> itemObj;
};

class MonsterLoad : public engine::Component {
public:
    static void Describe(engine::Type<MonsterLoad>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
