/*
 * Plays a chain of lightning leaps on a timetable. Init turns a list of bodies into leaps with
 * pooled line objects, and OnLateFrame draws those whose time has come, placing each between the
 * chests of its two bodies. The first drawing of a leap also calls the damage method of the cell.
 * ClearAll gives the lines back.
 */
#include "fx/EfxLightningChain.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/IsInWorld.h"
#include "engine/object/Runtime.h"
#include "engine/render/LineRenderer.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

// The duration is longer than the interval, so leaps overlap: those of a chain begun at 10 s last
// from 10 to 10.75, from 10.3 to 11.05, and so on.
constexpr double leapInterval = 0.3, leapDuration = 0.75;  // seconds
const std::string leapEffect = "Effect/scence/fx_shandian";

const engine::Transform* FindChestSocket(const engine::Ref<engine::SceneObject>& body) {
    auto* actor = IsActiveInWorld(body) ? body->GetComponent<ActorObj>() : nullptr;
    if (!actor) return nullptr;
    // Bodies without a chest socket are hit at their own transform.
    return actor->ChestSocket ? actor->ChestSocket.Get() : &actor->GetTransform();
}

}  // namespace

void EfxLightningChain::LinePlayData::Describe(engine::Type<LinePlayData>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&LinePlayData::frist, &LinePlayData::last, &LinePlayData::line, &LinePlayData::startTime,
                          &LinePlayData::endTime>();
}

void EfxLightningChain::Describe(engine::Type<EfxLightningChain>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&EfxLightningChain::lightningCell, &EfxLightningChain::listPlay>()
        .Methods<&EfxLightningChain::Init, &EfxLightningChain::ClearAll, &EfxLightningChain::DetachObject,
                 &EfxLightningChain::OnReturned>();
}

void EfxLightningChain::Init(engine::Component* cell, const Objects& list) {
    ClearAll();
    lightningCell = cell;
    double start = GameTime();
    // Three bodies make two leaps; an empty list or a single body makes none.
    for (size_t i = 1; i < list.size(); ++i, start += leapInterval) {
        engine::SceneObject* line = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(leapEffect);
        if (line) line->SetActive(false);
        listPlay.push_back({list[i - 1], list[i], line, start, start + leapDuration});
    }
}

void EfxLightningChain::StopDamageFrom(const engine::Component* damageCell) {
    // The lines go on being drawn. A chain that has another cell by now keeps it.
    if (lightningCell == damageCell) lightningCell = nullptr;
}

void EfxLightningChain::ClearAll() {
    for (const auto& leap : listPlay) CoreEntry::gGameObjPoolMgr()->Destroy(leap.line);
    listPlay.clear();
}

void EfxLightningChain::OnLateFrame() {
    double now = GameTime();
    // Goes by index: a strike may end the chain.
    for (size_t i = 0; i < listPlay.size(); ++i) {
        // A copy, because CalculateDamage may lead to ClearAll, which would destroy the element
        // during its use.
        const LinePlayData leap = listPlay[i];
        if (!leap.line || now <= leap.startTime) continue;
        if (now >= leap.endTime) {
            leap.line->SetActive(false);
            continue;
        }
        Draw(leap);
        // The line's active state also records that the leap has struck, so damage is dealt once.
        // Drawing comes first, so that the line is in place when it appears.
        if (!leap.line->ActiveSelf()) ShowLeapAndDealDamage(leap);
    }
}

void EfxLightningChain::ShowLeapAndDealDamage(const LinePlayData& leap) {
    leap.line->SetActive(true);
    const engine::Member* damageMethod = lightningCell ? lightningCell->GetType().Find("CalculateDamage") : nullptr;
    // The lightning still shows if the body is gone or no cell is left; only the damage is left
    // out.
    if (!damageMethod || !IsActiveInWorld(leap.last)) return;
    engine::RunAndLogFailure("lightning", [&] {
        engine::Value target = engine::ToValue(leap.last);
        engine::TypeInfo::Call(*damageMethod, static_cast<engine::Object*>(lightningCell.Get()), {&target, 1});
    });
}

void EfxLightningChain::Draw(const LinePlayData& leap) {
    auto* renderer = leap.line->GetComponent<engine::LineRenderer>();
    const engine::Transform *from = FindChestSocket(leap.frist), *to = FindChestSocket(leap.last);
    if (!from || !to) {
        // Only the points go. The object stays active, since hiding it would make the leap strike
        // again.
        if (renderer) renderer->points.clear();
        return;
    }
    engine::Transform& line = leap.line->GetTransform();
    line.SetParent(&GetTransform());
    line.SetPosition(from->Position());
    // The points are offsets from the first chest, so the line must not turn with its parent.
    line.SetRotation({});
    if (renderer) renderer->points = {{}, to->Position() - from->Position()};
}

}  // namespace QEND
