#include "fx/EfxLightningChain.h"

#include "actor/ActorObj.h"
#include "combat/LightningChainCell.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/render/LineRenderer.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

constexpr double between = 0.3, shows = 0.75;  // seconds
const std::string leapEffect = "Effect/scence/fx_shandian";

}  // namespace

void EfxLightningChain::LinePlayData::Describe(engine::Type<LinePlayData>& type) {
    type.Constructor<>()
        .State("frist", &LinePlayData::frist)
        .State("last", &LinePlayData::last)
        .State("line", &LinePlayData::line)
        .State("startTime", &LinePlayData::startTime)
        .State("endTime", &LinePlayData::endTime);
}

void EfxLightningChain::Describe(engine::Type<EfxLightningChain>& type) {
    type.Base<engine::Component>()
        .State("lightningCell", &EfxLightningChain::lightningCell)
        .State("listPlay", &EfxLightningChain::listPlay)
        .Method("Init", &EfxLightningChain::Init)
        .Method("ClearAll", &EfxLightningChain::ClearAll)
        .Method("DetachObject", &EfxLightningChain::DetachObject);
}

void EfxLightningChain::Init(LightningChainCell* cell, const Objects& list) {
    ClearAll();
    lightningCell = cell;
    double start = engine::Runtime::Current().Time().time;
    for (size_t i = 1; i < list.size(); ++i, start += between) {
        engine::SceneObject* line = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(leapEffect);
        if (line) line->SetActive(false);
        listPlay.push_back({list[i - 1], list[i], line, start, start + shows});
    }
}

void EfxLightningChain::ClearAll() {
    for (const auto& leap : listPlay) CoreEntry::gGameObjPoolMgr()->Destroy(leap.line);
    listPlay.clear();
}

void EfxLightningChain::OnLateFrame() {
    double now = engine::Runtime::Current().Time().time;
    // A strike may end the chain.
    for (size_t i = 0; i < listPlay.size(); ++i) {
        LinePlayData& leap = listPlay[i];
        if (!leap.line || now <= leap.startTime) continue;
        if (now >= leap.endTime) {
            leap.line->SetActive(false);
            continue;
        }
        Draw(leap);
        if (!leap.line->ActiveSelf()) Strike(leap);
    }
}

void EfxLightningChain::Strike(LinePlayData& leap) {
    leap.line->SetActive(true);
    if (lightningCell && leap.last)
        engine::Guard("lightning", [&] { lightningCell->CalculateDamage(leap.last.Get()); });
}

void EfxLightningChain::Draw(const LinePlayData& leap) {
    auto chest = [](const engine::Ref<engine::SceneObject>& body) -> const engine::Transform* {
        auto* actor = body ? body->GetComponent<ActorObj>() : nullptr;
        return !actor ? nullptr : actor->ChestSocket ? actor->ChestSocket.Get() : &actor->GetTransform();
    };
    const engine::Transform *from = chest(leap.frist), *to = chest(leap.last);
    if (!from || !to) return;
    engine::Transform& line = leap.line->GetTransform();
    line.SetParent(&GetTransform());
    line.SetPosition(from->Position());
    line.SetRotation({});
    if (auto* renderer = leap.line->GetComponent<engine::LineRenderer>())
        renderer->points = {{}, to->Position() - from->Position()};
}

}  // namespace QEND
