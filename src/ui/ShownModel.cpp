/*
 * Builds, dresses, animates and removes the models that panels preview. Static helpers turn an id
 * or a template path into an object and set up the rig with its camera; a ShownModel then holds
 * one body and the weapons and wings attached to named points of it. ReplaceModel() therefore
 * comes before ReplaceWeapon() and ReplaceWings(), which need a body and destroy what they can't
 * attach. SkillSequence works on top of this and chooses the clip to play at each call.
 */
#include "ui/ShownModel.h"

#include <algorithm>
#include <cmath>

#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/device/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/RawImage.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

engine::Transform* FindAttachPoint(const engine::SceneObject& body, const char* name) {
    return CommonTools::DeepFindChild(body.GetTransform(), name);
}

// Finds positions for rigs that are made without one. The position of a rig that was destroyed is free again.
struct RigPositions {
    static constexpr float distance = 200;
    std::vector<ShownModel::Object> rigs;

    // The first rig gets x = 200, the second 400. Once the first is destroyed, its reference is
    // empty and the next rig gets 200 again. The column is computed before push_back(), which can
    // invalidate freeSlot.
    engine::Vec3 AssignPosition(engine::SceneObject* rig) {
        auto freeSlot = std::ranges::find_if(rigs, [](const auto& other) { return !other; });
        const auto column = static_cast<float>(freeSlot - rigs.begin() + 1);
        freeSlot == rigs.end() ? rigs.push_back(rig) : void(*freeSlot = rig);
        return {column * distance, 0, 0};
    }
};

}  // namespace

void LatestTemplateLoad::Start(engine::Component& owner, const std::string& path, LoadedFunction onLoaded) {
    const uint32_t number = ++m_number;
    auto loaded = [this, number, owner = engine::Ref(&owner),
                   onLoaded = std::move(onLoaded)](const engine::Value& data) {
        // The owner is tested first because this object is its member: without the owner, m_number
        // must not be read. Start() and Cancel() both raise m_number, so a load with number 1 is
        // dropped once the member is 2.
        if (!owner || number != m_number) return;
        onLoaded(engine::FromValue<engine::Ptr<engine::Template>>(data));
    };
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, loaded);
}

ConfigRow ShownModel::FindModelRowOrLog(int32_t modelId) {
    ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(modelId);
    if (!row) log::Info("CreatureDisplayId : {0}", modelId);
    return row;
}

engine::SceneObject* ShownModel::MakeModel(int32_t modelId) {
    const engine::Value object = modelId > 0 ? SceneLoader::LoadModelObject(modelId, false) : engine::Value();
    return object.IsNone() ? nullptr : engine::FromValue<engine::SceneObject*>(object);
}

// An id of 0 or below counts as "no model" and gives null without a warning.
engine::SceneObject* ShownModel::MakeModelOrWarn(int32_t modelId, const char* warningFormat) {
    engine::SceneObject* object = MakeModel(modelId);
    if (!object && modelId > 0) log::Warning(warningFormat, modelId);
    return object;
}

engine::SceneObject* ShownModel::MakeFromTemplate(const std::string& path) {
    return path.empty() ? nullptr : CoreEntry::gResLoader()->ClonePre(path);
}

engine::SceneObject* ShownModel::MakeFromTemplate(const engine::Ptr<engine::Template>& source) {
    return source ? engine::Runtime::Current().Copy(source->Root()) : nullptr;
}

engine::SceneObject* ShownModel::MakeFromTemplateOrLog(const std::string& path) {
    engine::SceneObject* model = MakeFromTemplate(path);
    if (!model) log::Info("模型路径错误: {0}", path);
    return model;
}

void ShownModel::DestroyAndClear(Object& object) {
    engine::Runtime::Current().DestroyNow(object);
    object = nullptr;
}

engine::SceneObject* ShownModel::MakePreviewRig(const std::string& templatePath, const engine::Vec3* position) {
    Object rig = MakeFromTemplate(templatePath);
    if (!rig) {
        log::Error("查找资源失败 {0}", templatePath);
        return nullptr;
    }
    auto panels = MainPanelMgr::Instance();
    engine::Transform& transform = rig->GetTransform();
    if (auto root = panels ? panels->UIRoot3d() : nullptr) transform.SetParent(&root->GetTransform(), false);
    // Set after SetParent(), so that the position counts from the 3D root. Only a rig without a
    // given position takes a slot in RigPositions.
    transform.SetLocalPosition(position ? *position : engine::Shared<RigPositions>().AssignPosition(rig.Get()));
    transform.SetLocalRotation({});
    transform.SetLocalScale({1, 1, 1});
    rig->SetActive(true);
    return rig.Get();
}

void ShownModel::GiveCameraOwnTexture(const engine::SceneObject& rig) {
    engine::Camera* camera = FindCameraBelow(rig);
    if (camera && camera->target)
        camera->target = engine::New<engine::Screen>(camera->target->Width(), camera->target->Height());
}

// The texture is released while the rig still exists, because it is reached through the rig's
// camera. Afterwards `rig` is null.
void ShownModel::DestroyPreviewRig(Object& rig) {
    const engine::Camera* camera = rig ? FindCameraBelow(*rig) : nullptr;
    if (camera && camera->target) camera->target->Release();
    DestroyAndClear(rig);
}

engine::SceneObject* ShownModel::FindObjectBelow(const engine::SceneObject& rig, const std::string& name) {
    engine::Transform* found = CommonTools::DeepFindChild(rig.GetTransform(), name);
    return found ? &found->Owner() : nullptr;
}

// The parent comes first, since the local values below are relative to it. Without `keepSize` the
// part takes on the scale of the point.
void ShownModel::AttachPart(engine::SceneObject& part, engine::Transform& point, bool keepSize) {
    engine::Transform& partTransform = part.GetTransform();
    partTransform.SetParent(&point, keepSize);
    partTransform.SetLocalPosition({});
    partTransform.SetLocalRotation({});
    if (!keepSize) partTransform.SetLocalScale({1, 1, 1});
    part.SetActive(true);
}

void ShownModel::ReplaceModel(engine::SceneObject* model, engine::Transform& anchor) {
    DestroyModel();
    if (!model) return;
    AttachPart(*model, anchor);
    body = model;
}

// Weapons and wings hang below the body and are destroyed with it, so their references only have
// to be cleared.
void ShownModel::DestroyModel() {
    DestroyAndClear(body);
    leftWeapon = rightWeapon = wing = nullptr;
}

// Takes over `weapon`: whatever isn't attached is destroyed. A pair needs both hands; if one point
// is missing, neither piece is attached.
void ShownModel::ReplaceWeapon(engine::SceneObject* weapon, bool paired) {
    DestroyAndClear(leftWeapon);
    DestroyAndClear(rightWeapon);
    if (!weapon) return;
    const auto findHand = [&](const char* name) {
        engine::Transform* point = body ? FindAttachPoint(*body, name) : nullptr;
        if (!point) log::Error("no {0} point!!!", name);
        return point;
    };
    engine::Transform* right = findHand("DM_R_Hand");
    // The left hand is looked up only for a pair, so a single weapon logs no error about a missing
    // left point.
    engine::Transform* left = right && paired ? findHand("DM_L_Hand") : nullptr;
    const auto attachPiece = [&](Object& slot, engine::Transform* piece, engine::Transform& point) {
        if (!piece) return;
        slot = &piece->Owner();
        AttachPart(*slot, point);
    };
    engine::Transform& weaponTransform = weapon->GetTransform();
    if (right && !paired) attachPiece(rightWeapon, &weaponTransform, *right);
    if (left) {
        attachPiece(rightWeapon, weaponTransform.FindChild("DM_R_wuqi01"), *right);
        attachPiece(leftWeapon, weaponTransform.FindChild("DM_L_wuqi01"), *left);
    }
    // The pieces of a pair have moved to the hands by now, so they outlive the rest of the weapon.
    // A single weapon in the right hand is `rightWeapon` itself and has to stay; if its hand was
    // missing, the slot is empty and the weapon goes.
    if (Object rest = weapon; rest != rightWeapon) DestroyAndClear(rest);
}

// Id 0 empties the hands quietly. Without a body nothing is loaded, and an id other than 0 is
// logged as an error; the hands are emptied in that case too.
void ShownModel::ReplaceWeapon(int32_t modelId, bool paired) {
    engine::SceneObject* weapon = body ? MakeModel(modelId) : nullptr;
    if (!weapon && modelId != 0) log::Error("no weapon:id {0}", modelId);
    ReplaceWeapon(weapon, paired);
}

void ShownModel::ReplaceWings(engine::SceneObject* wings) {
    DestroyAndClear(wing);
    Object newWings = wings;
    engine::Transform* back = body ? FindAttachPoint(*body, "E_back") : nullptr;
    if (!newWings) return;
    // Without a body or its "E_back" point the new wings are destroyed, so that they don't stay in
    // the scene unattached. The old ones are gone already.
    if (!back) return DestroyAndClear(newWings);
    AttachPart(*newWings, *back, true);
    wing = newWings;
}

// Searches at each call instead of keeping the player, so the result follows `body` when the model
// is replaced.
engine::ClipPlayer* ShownModel::FindClipPlayer() const {
    return body ? body->FindBelow<engine::ClipPlayer>() : nullptr;
}

bool ShownModel::HasClip(const std::string& clip) const {
    const engine::ClipPlayer* player = FindClipPlayer();
    return player && !clip.empty() && player->State(clip);
}

bool ShownModel::Play(const std::string& clip) const { return HasClip(clip) && FindClipPlayer()->Play(clip); }

// The player itself queues standAction, so this needs no OnFrame(). Nothing is queued if the fade
// doesn't start.
void ShownModel::CrossFadeThenStand(const std::string& clip, float fade) const {
    if (HasClip(clip) && FindClipPlayer()->CrossFade(clip, fade) && HasClip(standAction))
        FindClipPlayer()->Queue(standAction, fade);
}

// The flag is set even if `clip` is missing, so OnFrame() still goes to standAction once the
// player is idle. If `clip` is standAction itself, nothing has to follow.
void ShownModel::PlayThenStand(const std::string& clip) {
    Play(clip);
    bFinishReturn = standAction != clip;
}

void ShownModel::OnFrame() {
    if (!bFinishReturn || !HasClip(standAction) || FindClipPlayer()->IsPlaying()) return;
    // The flag is cleared only when standAction has started; otherwise the next frame tries again.
    bFinishReturn = !Play(standAction);
}

float ShownModel::DragAngle(const engine::PointerEvent* drag, float degreesPerTenPixels) {
    if (!drag || !std::isfinite(drag->movement.x)) return 0;
    // Scaling by the height makes a drag over the same share of the screen turn the model equally
    // far on every display. With 6 degrees, a movement of 20 and a height of 1440: -6 * 20 / 10 *
    // 720 / 1440 = -6 degrees.
    return -degreesPerTenPixels * drag->movement.x / 10 * 720 /
           static_cast<float>(engine::Shared<engine::Device>().screenHeight);
}

void ShownModel::RotateByDrag(engine::Transform& transform, const engine::PointerEvent* drag, float degreesPerTenPixels,
                              const engine::Vec3& axis) {
    if (const float angle = DragAngle(drag, degreesPerTenPixels); angle != 0)
        transform.SetLocalRotation(transform.LocalRotation() * engine::FromEuler(axis * angle));
}

void ShownModel::ShowCameraTexture(engine::SceneObject& object, const engine::Camera* camera) {
    auto* image = object.GetComponent<engine::RawImage>();
    if (!image || !camera || !camera->target) return;
    image->SetTexture(camera->target);
    image->material = engine::Shared<AtlasSpriteManager>().RTMaterial();
}

void ShownModel::ApplyPose(engine::Transform& anchor, const ConfigRow& row) {
    if (!row) return;
    const auto readVector = [&](const char* x, const char* y, const char* z) {
        return engine::Vec3{row->Get<float>(x), row->Get<float>(y), row->Get<float>(z)};
    };
    anchor.SetLocalPosition(readVector("posX", "posY", "posZ"));
    anchor.SetLocalAngles(readVector("rotateX", "rotateY", "rotateZ"));
    anchor.SetLocalScale({1, 1, 1});
}

// --- Skills, one after the other

void SkillSequence::Restart(double earliestTime) {
    actionNameIndex = 0;
    m_lastActionOverTime = earliestTime;
}

void SkillSequence::Restart(std::vector<std::string> clips, double earliestTime) {
    actionNames = std::move(clips);
    Restart(earliestTime);
}

void SkillSequence::PlayNextUnlessPlaying(const ShownModel& model) {
    constexpr float fade = 0.2f;
    const engine::ClipPlayer* player = model.FindClipPlayer();
    const double now = GameTime();
    if (!player || actionNames.empty() || now < m_lastActionOverTime) return;
    log::Info("mAnimator.clip.name:{0}", player->DefaultClip());
    // The index moves on before the clip is checked, so a missing clip is passed over at the next
    // call instead of blocking the sequence.
    const std::string action = actionNames[actionNameIndex++ % actionNames.size()];
    if (!model.HasClip(action)) return log::Error("没有找到 clip : {0}", action);
    // A clip of 2 seconds that starts at 10 blocks calls until 12. A missing clip returns above
    // and blocks nothing.
    m_lastActionOverTime = now + static_cast<double>(player->LengthOf(action));
    model.CrossFadeThenStand(action, fade);
}

}  // namespace QEND
