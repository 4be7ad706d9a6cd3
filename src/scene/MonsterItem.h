// Shows in a map that is being edited who will appear at a place: the model, the number and the area. The editing tools
// pass it the record.
#pragma once

#include <vector>

#include "actor/MonsterLoad.h"
#include "engine/type/Callback.h"
#include "engine/ui/Text.h"
#include "scene/MapGuides.h"

namespace QEND {

class MonsterItem : public engine::Component {
public:
    using Object = engine::Ref<engine::SceneObject>;

    static void Describe(engine::Type<MonsterItem>& type);

    engine::Callback<void()> back;  // used by the tools only
    engine::Ptr<MonsterInfo> info;
    Object area;           // the disc that shows the area
    Object parentTranObj;  // the parent of the copies
    Object pointObj;       // shown if the record is only a point
    engine::Ref<engine::Text> pointText;
    engine::Ref<PointMapArea> pointDraw;  // used by the tools only
    Object obj;
    std::vector<Object> childModels;  // one for each monster
    Object modelPrefab;               // holds the model; EnemyLoad copies it
    std::vector<engine::Vec3> allPos;

    void RefreshData(const engine::Ptr<MonsterInfo>& record, const engine::Callback<void()>& done);
    void SetV(const engine::Ptr<MonsterInfo>& record);
    void CreatModel();
    void ChangeModelShow() { CreatModel(); }
    void DrawRalationLine() {}  // the tools may call it
    // Makes as many copies of the model as there are monsters.
    void EnemyLoad();
    // Puts each copy at a random place of its own in the area. Copies for which there is none stay where they are.
    void SetEnemyPos();
};

}  // namespace QEND
