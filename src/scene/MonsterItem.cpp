/*
 * Shows one MonsterInfo record in the scene. RefreshData stores the record through SetV, places
 * and turns the object, and then shows a numbered marker for a point or a model for other types.
 * EnemyLoad and SetEnemyPos work as a pair: the first brings the number of copies to the record's
 * count, the second spreads them around its place. Both do nothing until a record is set.
 */
#include "scene/MonsterItem.h"

#include <algorithm>
#include <cmath>

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/math/Number.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

void MonsterItem::Describe(engine::Type<MonsterItem>& type) {
    using Self = MonsterItem;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::back, &Self::info>()
        .Fields<&Self::area, &Self::parentTranObj, &Self::pointObj, &Self::pointText, &Self::pointDraw>()
        .ScriptOnlyFields<&Self::obj, &Self::childModels>()
        .Fields<&Self::modelPrefab>()
        .ScriptOnlyFields<&Self::allPos>()
        .Methods<&Self::RefreshData, &Self::SetV, &Self::CreatModel, &Self::ChangeModelShow, &Self::DrawRalationLine,
                 &Self::EnemyLoad, &Self::SetEnemyPos>();
}

void MonsterItem::SetV(const engine::Ptr<MonsterInfo>& record) {
    info = record;
    // The record and this object now refer to each other. The record must not be null, as it is
    // used here unchecked.
    obj = info->itemObj = &Owner();
    if (!area) return;
    // The scale is twice r: r = 3 gives 6 by 6, flat in height.
    area->GetTransform().SetLocalScale({2 * info->r, 0, 2 * info->r});
    area->SetActive(info->bShowArea);
}

void MonsterItem::RefreshData(const engine::Ptr<MonsterInfo>& record, const engine::Callback<void()>&) {
    SetV(record);
    GetTransform().SetPosition(info->ve3);
    GetTransform().SetAngles({0, info->eulerAnglesY, 0});
    if (info->enumType != MonsterType::point) return CreatModel();
    if (pointObj) pointObj->SetActive(true);
    if (pointText) pointText->SetText(std::to_string(info->index));
}

void MonsterItem::CreatModel() {
    if (!modelPrefab || !info) return;
    auto& runtime = engine::Runtime::Current();
    // The loop waits for the child count to fall, so each old model has to be destroyed at once; a
    // delayed removal would keep it running forever.
    engine::Transform& holder = modelPrefab->GetTransform();
    while (holder.ChildCount() > 0) runtime.DestroyNow(&holder.Child(0)->Owner());
    // In the development tool the path stays empty for types other than birth, and the holder is
    // left without a model.
    std::string path;
    if (info->enumType == MonsterType::birth)
        path = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen";
    else if (engine::Shared<engine::Device>().platform != engine::Platform::DevelopmentTool)
        path = Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(info->modelId), "skl");
    const auto model = path.empty() ? nullptr : CoreEntry::gResLoader()->Load(path);
    if (!model || !model->Root()) return;
    engine::Transform& shown = runtime.Copy(model->Root(), &holder)->GetTransform();
    shown.SetLocalPosition({});
    shown.SetLocalRotation({});
}

void MonsterItem::EnemyLoad() {
    if (!modelPrefab || !info) return;
    auto& runtime = engine::Runtime::Current();
    const auto copyCount = static_cast<size_t>(std::max(0, info->count));
    // Surplus copies are switched off and leave the list, so a higher count later makes new ones.
    for (; childModels.size() > copyCount; childModels.pop_back()) {
        if (childModels.back()) childModels.back()->SetActive(false);
    }
    for (int32_t name = 0; childModels.size() < copyCount; ++name) {
        engine::SceneObject* copy =
            runtime.Copy(&*modelPrefab, parentTranObj ? &parentTranObj->GetTransform() : nullptr);
        copy->GetTransform().SetPosition({});
        copy->SetName(std::to_string(name));
        childModels.push_back(copy);
    }
}

void MonsterItem::SetEnemyPos() {
    if (!info) return;
    auto& random = engine::Random::OfThread();
    const auto randomCoordinate = [&](float middle) {
        // For a middle of 10.4 and r = 2, the limits are 8 and 12. If both round to the same
        // number, as with r = 0, that number is the result.
        const auto from = engine::ToInt(std::nearbyint(middle - info->r)),
                   to = engine::ToInt(std::nearbyint(middle + info->r));
        return static_cast<float>(from < to ? random.Range(from, to) : from);
    };
    // A small area may have fewer whole-numbered places than there are copies, so the search for
    // distinct ones needs a limit. Places found in earlier calls are kept, and copies left without
    // one are not moved.
    constexpr int32_t maxTries = 100;
    for (int32_t i = 0; i < maxTries && allPos.size() < childModels.size(); ++i) {
        const engine::Vec3 place{randomCoordinate(info->ve3.x), info->ve3.y, randomCoordinate(info->ve3.z)};
        if (!engine::Contains(allPos, place)) allPos.push_back(place);
    }
    for (size_t i = 0; i < std::min(allPos.size(), childModels.size()); ++i) {
        if (childModels[i]) childModels[i]->GetTransform().SetPosition(allPos[i]);
    }
}

}  // namespace QEND
