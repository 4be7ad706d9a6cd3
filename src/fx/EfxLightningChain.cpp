#include "fx/EfxLightningChain.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/IsHere.h"
#include "engine/object/Runtime.h"
#include "engine/render/LineRenderer.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

constexpr double between = 0.3, shows = 0.75;  // seconds
const std::string leapEffect = "Effect/scence/fx_shandian";

const engine::Transform* Chest(const engine::Ref<engine::SceneObject>& body) {
    auto* actor = IsHere(body) ? body->GetComponent<ActorObj>() : nullptr;
    if (!actor) return nullptr;
    return actor->ChestSocket ? actor->ChestSocket.Get() : &actor->GetTransform();
}

}  // namespace

void EfxLightningChain::LinePlayData::Describe(engine::Type<LinePlayData>& type) {
    type.Constructor<>()
        .States<&LinePlayData::frist, &LinePlayData::last, &LinePlayData::line, &LinePlayData::startTime,
                &LinePlayData::endTime>();
}

void EfxLightningChain::Describe(engine::Type<EfxLightningChain>& type) {
    type.Base<engine::Component>()
        .States<&EfxLightningChain::lightningCell, &EfxLightningChain::listPlay>()
        .Methods<&EfxLightningChain::Init, &EfxLightningChain::ClearAll, &EfxLightningChain::DetachObject,
                 &EfxLightningChain::OnReturned>();
}

void EfxLightningChain::Init(engine::Component* cell, const Objects& list) {
    ClearAll();
    lightningCell = cell;
    double start = GameTime();
    for (size_t i = 1; i < list.size(); ++i, start += between) {
        engine::SceneObject* line = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(leapEffect);
        if (line) line->SetActive(false);
        listPlay.push_back({list[i - 1], list[i], line, start, start + shows});
    }
}

void EfxLightningChain::Forget(const engine::Component* cell) {
    if (lightningCell == cell) lightningCell = nullptr;
}

void EfxLightningChain::ClearAll() {
    for (const auto& leap : listPlay) CoreEntry::gGameObjPoolMgr()->Destroy(leap.line);
    listPlay.clear();
}

void EfxLightningChain::OnLateFrame() {
    double now = GameTime();
    // Goes by index: a strike may end the chain.
    for (size_t i = 0; i < listPlay.size(); ++i) {
        const LinePlayData leap = listPlay[i];
        if (!leap.line || now <= leap.startTime) continue;
        if (now >= leap.endTime) {
            leap.line->SetActive(false);
            continue;
        }
        Draw(leap);
        if (!leap.line->ActiveSelf()) Strike(leap);
    }
}

void EfxLightningChain::Strike(const LinePlayData& leap) {
    leap.line->SetActive(true);
    const engine::Member* strike = lightningCell ? lightningCell->GetType().Find("CalculateDamage") : nullptr;
    if (!strike || !IsHere(leap.last)) return;
    engine::Guard("lightning", [&] {
        engine::Value target = engine::ToValue(leap.last);
        engine::TypeInfo::Call(*strike, static_cast<engine::Object*>(lightningCell.Get()), {&target, 1});
    });
}

void EfxLightningChain::Draw(const LinePlayData& leap) {
    auto* renderer = leap.line->GetComponent<engine::LineRenderer>();
    const engine::Transform *from = Chest(leap.frist), *to = Chest(leap.last);
    if (!from || !to) {
        if (renderer) renderer->points.clear();
        return;
    }
    engine::Transform& line = leap.line->GetTransform();
    line.SetParent(&GetTransform());
    line.SetPosition(from->Position());
    line.SetRotation({});
    if (renderer) renderer->points = {{}, to->Position() - from->Position()};
}

}  // namespace QEND
