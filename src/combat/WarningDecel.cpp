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

WarningDecel* WarningDecel::Create(const std::string& DecelPerferb, const Vec3& wordPositon) {
    engine::SceneObject* object = CoreEntry::gResLoader()->ClonePre(DecelPerferb);
    if (!object) {
        log::Error("[WarningDecal Create Failed]");
        return nullptr;
    }
    auto* warning = object->AddComponent<WarningDecel>();
    warning->Init(wordPositon, object);
    return warning;
}

WarningDecel* WarningDecel::CreateRectangleDecal(const std::string& DecelPerferb, const Vec3& wordPositon, float xscale,
                                                 float zscale) {
    WarningDecel* warning = Create(DecelPerferb, wordPositon);
    if (!warning) return nullptr;
    warning->GetTransform().SetLocalScale({xscale, 0.01f, zscale});
    warning->SetDecalType(CST_SQUARE);
    return warning;
}

WarningDecel* WarningDecel::CreateSectorDecal(const std::string& DecelPerferb, const Vec3& wordPositon, float dscale,
                                              float angle) {
    log::TraceWarning("WarningDecel" + DecelPerferb);
    WarningDecel* warning = Create(DecelPerferb, wordPositon);
    if (!warning) return nullptr;
    warning->GetTransform().SetLocalScale({dscale, 0.01f, dscale});
    warning->SetAngle(angle);
    warning->SetDecalType(CST_SECTOR);
    return warning;
}

void WarningDecel::CreateUnderPlayer() {
    engine::SceneObject* player = engine::Runtime::Current().FindWithTag("player");
    if (!player) return log::Warning("nat find player");
    CreateRectangleDecal("Effect/skill/remain/yujingtiehua01", player->GetTransform().Position(), 5, 5);
}

void WarningDecel::Init(const Vec3& wordPositon, engine::SceneObject* decal) {
    SetPositionOnGround(wordPositon);
    decalPerfab = decal;
}

void WarningDecel::SetPositionOnGround(const Vec3& wordPositon) {
    auto hit = engine::Shared<engine::Physics>().Cast({wordPositon, {0, -1, 0}});
    GetTransform().SetPosition(hit ? hit->point : wordPositon);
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

void WarningDecel::HideDecal() {
    Owner().SetActive(false);
    Destory();
}

void WarningDecel::Destory() { engine::Runtime::Current().Destroy(&Owner()); }

}  // namespace QEND
