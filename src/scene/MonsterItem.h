// Stands in a map that is being made for those who will appear there: their model, their number and the area they come
// to. The tools hand it the record.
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

    engine::Callback<void()> back;  // the tools' own
    engine::Ptr<MonsterInfo> info;
    Object area;           // a disc
    Object parentTranObj;  // of the copies
    Object pointObj;       // shown for a point
    engine::Ref<engine::Text> pointText;
    engine::Ref<PointMapArea> pointDraw;  // the tools' own
    Object obj;
    std::vector<Object> childModels;  // one for each of them
    Object modelPrefab;               // holds the model, and is what is copied
    std::vector<engine::Vec3> allPos;

    void RefreshData(const engine::Ptr<MonsterInfo>& record, const engine::Callback<void()>& done);
    void SetV(const engine::Ptr<MonsterInfo>& record);
    void CreatModel();
    void ChangeModelShow() { CreatModel(); }
    void DrawRalationLine() {}  // the tools may call it
    // As many copies as there are monsters.
    void EnemyLoad();
    // Each to a place of its own in the area, as far as there are any.
    void SetEnemyPos();
};

}  // namespace QEND
