/*
 * Puts warning marks on the ground, each a clone of a template that carries this component. Create
 * makes and places the clone; the rectangle and sector variants then scale it and set the shape of
 * the Decal found below it. The setters reach that Decal through getDecal and do nothing if there
 * is none.
 */
#include "combat/WarningDecel.h"

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Vec3;

void WarningDecel::Describe(engine::Type<WarningDecel>& type) {
    using Self = WarningDecel;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::decalPerfab>()
        .Statics<&Self::Create, &Self::CreateRectangleDecal, &Self::CreateSectorDecal, &Self::CreateUnderPlayer>()
        .Methods<&Self::Init, &Self::SetPositionOnGround, &Self::getDecal, &Self::SetDecalType, &Self::SetAngle,
                 &Self::ShowDecal, &Self::HideDecal, &Self::Destory>();
}

WarningDecel* WarningDecel::Create(const std::string& templatePath, const Vec3& worldPosition) {
    engine::SceneObject* object = CoreEntry::gResLoader()->ClonePre(templatePath);
    if (!object) {
        log::Error("[WarningDecal Create Failed]");
        return nullptr;
    }
    auto* warning = object->AddComponent<WarningDecel>();
    // Must come before the setters: until Init has stored the clone in decalPerfab, getDecal finds
    // nothing.
    warning->Init(worldPosition, object);
    return warning;
}

WarningDecel* WarningDecel::CreateRectangleDecal(const std::string& templatePath, const Vec3& worldPosition,
                                                 float width, float length) {
    WarningDecel* warning = Create(templatePath, worldPosition);
    if (!warning) return nullptr;
    // Width runs along the mark's x axis and length along z; the small y keeps it flat.
    warning->GetTransform().SetLocalScale({width, 0.01f, length});
    warning->SetDecalType(CST_SQUARE);
    return warning;
}

WarningDecel* WarningDecel::CreateSectorDecal(const std::string& templatePath, const Vec3& worldPosition,
                                              float diameter, float angle) {
    log::DebugWarning("WarningDecel" + templatePath);
    WarningDecel* warning = Create(templatePath, worldPosition);
    if (!warning) return nullptr;
    warning->GetTransform().SetLocalScale({diameter, 0.01f, diameter});
    // The angle goes first because SetAngle only stores it, while SetDecalType ends with
    // UpdateSelf.
    warning->SetAngle(angle);
    warning->SetDecalType(CST_SECTOR);
    return warning;
}

void WarningDecel::CreateUnderPlayer() {
    engine::SceneObject* player = engine::Runtime::Current().FindWithTag("player");
    if (!player) return log::Warning("nat find player");
    CreateRectangleDecal("Effect/skill/remain/yujingtiehua01", player->GetTransform().Position(), 5, 5);
}

void WarningDecel::Init(const Vec3& worldPosition, engine::SceneObject* decal) {
    SetPositionOnGround(worldPosition);
    decalPerfab = decal;
}

void WarningDecel::SetPositionOnGround(const Vec3& worldPosition) {
    // The ray goes straight down, so the position should lie above the surface that is meant. If
    // nothing is hit, the mark stays at the given height.
    auto hit = engine::Shared<engine::Physics>().Cast({worldPosition, {0, -1, 0}});
    GetTransform().SetPosition(hit ? hit->point : worldPosition);
}

Decal* WarningDecel::getDecal() const { return decalPerfab ? decalPerfab->FindBelow<Decal>(true) : nullptr; }

void WarningDecel::SetDecalType(CLIPSHAPE_TYPE type) {
    Decal* decal = getDecal();
    if (!decal) return;
    decal->shapeType = type;
    decal->UpdateSelf();
}

void WarningDecel::SetAngle(float angle) {
    if (Decal* decal = getDecal()) decal->sectorShapeAngle = angle;
}

// The mark can't be shown again afterwards, as its object is destroyed; pointers to it must be
// dropped.
void WarningDecel::HideDecal() {
    Owner().SetActive(false);
    Destory();
}

// Destroys the whole clone, not just this component.
void WarningDecel::Destory() { engine::Runtime::Current().Destroy(&Owner()); }

}  // namespace QEND
