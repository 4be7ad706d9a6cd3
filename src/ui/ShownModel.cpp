#include "ui/ShownModel.h"

#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/Camera.h"
#include "engine/ui/RawImage.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {
namespace {

void Hang(engine::SceneObject& part, engine::Transform& point, bool keepSize = false) {
    engine::Transform& place = part.GetTransform();
    place.SetParent(&point, keepSize);
    place.SetLocalPosition({});
    place.SetLocalRotation({});
    if (!keepSize) place.SetLocalScale({1, 1, 1});
    part.SetActive(true);
}

engine::Transform* Point(const engine::SceneObject& body, const char* name) {
    return CommonTools::DeepFindChild(body.GetTransform(), name);
}

void Discard(ShownModel::Object& part) {
    engine::Runtime::Current().DestroyNow(part);
    part = nullptr;
}

}  // namespace

ConfigRow ShownModel::RowOf(int32_t model) {
    ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(model);
    if (!row) log::Info("CreatureDisplayId : {0}", model);
    return row;
}

engine::SceneObject* ShownModel::Make(int32_t model) {
    const engine::Value made = model > 0 ? SceneLoader::LoadModelObject(model, false) : engine::Value();
    return made.IsNone() ? nullptr : engine::FromValue<engine::SceneObject*>(made);
}

engine::SceneObject* ShownModel::MakeFrom(const std::string& path) {
    return path.empty() ? nullptr : CoreEntry::gResLoader()->ClonePre(path);
}

void ShownModel::Put(engine::SceneObject* model, engine::Transform& anchor) {
    Clear();
    if (!model) return;
    Hang(*model, anchor);
    body = model;
}

void ShownModel::Clear() {
    Discard(body);
    leftWeapon = rightWeapon = wing = nullptr;
}

bool ShownModel::HangWeapon(engine::SceneObject* weapon, bool paired) {
    Discard(leftWeapon);
    Discard(rightWeapon);
    if (!weapon) return false;
    Object left = weapon;  // over, unless a hand takes it
    auto take = [&](Object& slot, const char* hand, engine::SceneObject* piece) {
        engine::Transform* point = body ? Point(*body, hand) : nullptr;
        if (!point) log::Error("no {0} point!!!", hand);
        if (!point || !piece) return;
        Hang(*piece, *point);
        slot = piece;
    };
    auto piece = [&](const char* name) {
        engine::Transform* found = weapon->GetTransform().FindChild(name);
        return found ? &found->Owner() : nullptr;
    };
    if (paired) {
        take(rightWeapon, "DM_R_Hand", piece("DM_R_wuqi01"));
        take(leftWeapon, "DM_L_Hand", piece("DM_L_wuqi01"));
    } else {
        take(rightWeapon, "DM_R_Hand", weapon);
    }
    if (paired || !rightWeapon) Discard(left);
    return rightWeapon || leftWeapon;
}

void ShownModel::HangWing(engine::SceneObject* wings) {
    Discard(wing);
    Object made = wings;
    engine::Transform* back = body ? Point(*body, "E_back") : nullptr;
    if (!made) return;
    if (!back) return Discard(made);
    Hang(*made, *back, true);
    wing = made;
}

engine::ClipPlayer* ShownModel::Player() const { return body ? body->FindBelow<engine::ClipPlayer>() : nullptr; }

bool ShownModel::Has(const std::string& clip) const {
    const engine::ClipPlayer* player = Player();
    return player && !clip.empty() && player->State(clip);
}

bool ShownModel::Play(const std::string& clip) const { return Has(clip) && Player()->Play(clip); }

void ShownModel::PlayOnce(const std::string& clip, float fade) const {
    if (Has(clip) && Player()->CrossFade(clip, fade) && Has(standAction)) Player()->Queue(standAction, fade);
}

void ShownModel::Turn(engine::Transform& what, const engine::PointerEvent* drag, float degrees,
                      const engine::Vec3& axis) {
    if (!drag || drag->movement.x == 0) return;
    what.SetLocalRotation(what.LocalRotation() * engine::FromEuler(axis * (drag->movement.x > 0 ? -degrees : degrees)));
}

void ShownModel::ShowPicture(engine::SceneObject& object, const engine::Camera* camera) {
    auto* image = object.GetComponent<engine::RawImage>();
    if (!image || !camera || !camera->target) return;
    image->SetTexture(camera->target);
    image->material = engine::Shared<AtlasSpriteManager>().RTMaterial();
}

void ShownModel::Pose(engine::Transform& anchor, const ConfigRow& row) {
    if (!row) return;
    const auto three = [&](const char* x, const char* y, const char* z) {
        return engine::Vec3{row->Get<float>(x), row->Get<float>(y), row->Get<float>(z)};
    };
    anchor.SetLocalPosition(three("posX", "posY", "posZ"));
    anchor.SetLocalAngles(three("rotateX", "rotateY", "rotateZ"));
    anchor.SetLocalScale({1, 1, 1});
}

}  // namespace QEND
