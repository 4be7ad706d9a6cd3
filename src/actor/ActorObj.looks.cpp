// The looks of a character: materials, layers, and what is hidden. Also the parts of its body by name.
#include "actor/ActorObj.h"
#include "actor/ActorBuffs.h"
#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/text/Text.h"
#include "fx/BlobShadow.h"
#include "fx/MaterialSetting.h"
#include "motion/ActorState.h"
#include "motion/BaseTool.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::SkinnedMeshRenderer;
using engine::Transform;

// The particles that glow on certain models. `model` is a part of the model's name; the particles are below the spine,
// numbered from 1.
constexpr struct {
    // Both texts are only pieces of names. `model` may sit anywhere in the object's name, and a
    // running number is joined straight to `particles`, so "E_Shoulder_" with a count of 2 means
    // E_Shoulder_1 and E_Shoulder_2.
    const char *model, *particles;
    int32_t particleCount;
    float shadow = 0;                // another size, if not 0
    const char* moreParticles = "";  // one more particle system, anywhere in the model
} modelParticles[] = {
    {"bianshen_huoyan_1_pre", "Particle System", 6, 9},
    {"zhanshi_M_8_pre", "Particle System", 6},
    {"_R_1_pre", "E_Shoulder_", 2, 0, "Particle System (1)"},
    {"cike_W_8_pre", "Particle System", 2},
};

bool Contains(const std::string& text, const char* part) { return text.find(part) != text.npos; }

// Finds `from` itself or a child by its name. Passes over branches that are switched off.
Transform* FindActive(Transform& from, const std::string& name) {
    // The start is compared before any check of its own switch, so a start that is switched off
    // can still be the answer. Below it the search goes depth first, and the first match in the
    // order of the children wins, even if another one lies nearer to the start.
    if (from.Owner().Name() == name) return &from;
    for (Transform* child : from.Children()) {
        if (!child->Owner().ActiveSelf()) continue;
        if (Transform* found = FindActive(*child, name)) return found;
    }
    return nullptr;
}

// A shader that cannot be found is logged here and comes back as null, so callers need no message
// of their own.
engine::Ptr<engine::Shader> FindShader(const std::string& path) {
    auto shader = CoreEntry::gResLoader()->LoadShader(path);
    if (!shader) log::Info("can't find shader: " + path);
    return shader;
}

// Scripts may leave gaps among the parts.
template <class F>
void ForEach(const std::vector<engine::Ref<SkinnedMeshRenderer>>& parts, F&& call) {
    for (const auto& part : parts) {
        if (part) call(*part);
    }
}

// The material that all characters share who are being hit.
struct SharedHitMaterial {
    engine::Ptr<engine::Material> material;
};

}  // namespace

// RemoveShader has two overloads, so each is registered with its signature spelled out; a bare
// member pointer to it would be ambiguous.
void ActorObj::DescribeLooks(engine::Type<ActorObj>& type) {
    type.StaticProperties<&ActorObj::BehitBrightenMaterial>()
        .Methods<&ActorObj::SetBrightenShader, &ActorObj::CancelBrightenShader, &ActorObj::SetBrightenColor,
                 &ActorObj::CancleBrightenColor, &ActorObj::ChangeShader, &ActorObj::AddShader>()
        .Method<ActorObj, bool, const std::string&>("RemoveShader", &ActorObj::RemoveShader)
        .Method<ActorObj, void>("RemoveShader", &ActorObj::RemoveShader)
        .Methods<&ActorObj::HideEffect, &ActorObj::ShowEffect, &ActorObj::HideBody, &ActorObj::ShowBody,
                 &ActorObj::DisableAttachingEffect, &ActorObj::EnableAttachingEffect, &ActorObj::SetShadow,
                 &ActorObj::SetOtherPlayerLayer, &ActorObj::SetStatueObjLayer, &ActorObj::GetChildTransform,
                 &ActorObj::GetAttachAnimHangPoint, &ActorObj::OnAttachAnimation>()
        .Statics<&ActorObj::RecursiveFindChild, &ActorObj::GetSkinnedMeshRenderer, &ActorObj::GetMateialSetting,
                 &ActorObj::SetBones, &ActorObj::MeterialSet>()
        .Methods<&ActorObj::OnStealthState, &ActorObj::IsInStealthState, &ActorObj::ChangeHeroTitle,
                 &ActorObj::ChangeFaction, &ActorObj::ChangePKStatus, &ActorObj::SetFlyText>();
}

// --- Materials

engine::Ptr<engine::Material> ActorObj::BehitBrightenMaterial() {
    // Made at the first request and kept for the whole runtime. Whatever is set on it shows on
    // each renderer that wears it at that moment.
    auto& shared = engine::Shared<SharedHitMaterial>().material;
    if (!shared) {
        shared = engine::New<engine::Material>(FindShader("RapnoMobile/Character"));
        shared->SetColor("fRimLightRampColor", {1, 0.847f, 0, 1});
        shared->SetFloat("fRimLightScale", 20);
    }
    return shared;
}

void ActorObj::SetBrightenShader() {
    // Works only for a body with exactly one living renderer, because a single mDefaultMaterial is
    // all that is kept for the way back. While the flag is set, further hits change nothing.
    if (m_skinnedMeshRenderer.size() != 1 || !m_skinnedMeshRenderer.front() || mIsBehitBrighten) return;
    SkinnedMeshRenderer& body = *m_skinnedMeshRenderer.front();
    mIsBehitBrighten = true;
    // Has to be read before the bright material is put on, or the bright one would be remembered
    // as the default. Once remembered it is kept for later hits.
    if (!mDefaultMaterial) mDefaultMaterial = body.SharedMaterial();
    auto bright = BehitBrightenMaterial();
    if (mDefaultMaterial) bright->SetTexture("_MainTex", mDefaultMaterial->GetTexture("_MainTex"));
    body.SetSharedMaterial(bright);
}

void ActorObj::CancelBrightenShader() {
    // The exchange clears the flag and tells in the same step whether it was set, so a cancel
    // without a SetBrightenShader before it leaves the renderer alone.
    if (m_skinnedMeshRenderer.size() != 1 || !std::exchange(mIsBehitBrighten, false)) return;
    if (m_skinnedMeshRenderer.front()) m_skinnedMeshRenderer.front()->SetSharedMaterial(mDefaultMaterial);
}

void ActorObj::SetBrightenColor() {
    ForEach(m_skinnedMeshRenderer, [](SkinnedMeshRenderer& part) {
        for (const auto& material : part.OwnMaterials())
            material->SetColor("_fBrightenColor", {0.7f, 0.7f, 0.7f, 0.5f});
    });
}

void ActorObj::CancleBrightenColor() {
    ForEach(m_skinnedMeshRenderer, [](SkinnedMeshRenderer& part) {
        for (const auto& material : part.OwnMaterials()) material->SetColor("fRimLightRampColor", {0, 0, 0, 0.5f});
    });
    auto& shared = engine::Shared<SharedHitMaterial>().material;
    if (shared && !m_skinnedMeshRenderer.empty()) shared->SetFloat("fRimLightScale", 1);
}

// The shader is looked up before any part is touched, so a wrong path returns false and leaves the
// looks as they were. True means that the shader was found, not that there was a part to wear it.
bool ActorObj::ChangeShader(const std::string& shaderPath) {
    auto shader = FindShader(shaderPath);
    if (!shader) return false;
    ForEach(m_skinnedMeshRenderer, [&](SkinnedMeshRenderer& part) {
        for (const auto& material : part.OwnMaterials()) {
            material->SetShader(shader);
            // Takes away a tint left from before, such as the red that AddShader gives.
            material->SetMainColor({1, 1, 1, 1});
        }
    });
    return true;
}

// The shader arrives later, through the callback. Path and character are therefore captured in the
// lambda: the path as a copy, because the caller's string may be gone by then, and the character
// as a reference that can be tested.
void ActorObj::AddShader(const std::string& shaderPath) {
    auto add = [self = InWorldRef(this), shaderPath](const engine::Value& data) {
        auto shader = engine::FromValue<engine::Ptr<engine::Shader>>(data);
        if (!shader) return log::Info("can't find shader: " + shaderPath);
        // The character may have left the world while the shader was loading.
        if (!self) return;
        ForEach(self->m_skinnedMeshRenderer, [&](SkinnedMeshRenderer& part) {
            const auto& materials = part.OwnMaterials();
            if (materials.empty()) return;
            // Only the first material of each part changes, while ChangeShader goes through all of
            // them. The emptiness check above is what makes front() valid.
            materials.front()->SetShader(shader);
            materials.front()->SetMainColor({1, 0.3f, 0.3f, 1});
        });
    };
    CoreEntry::gResLoader()->LoadShaderAsync(shaderPath, add);
}

bool ActorObj::RemoveShader(const std::string& shaderPath) {
    if (!FindShader(shaderPath)) return false;
    ForEach(m_skinnedMeshRenderer, [](SkinnedMeshRenderer& part) {
        if (part.SharedMaterials().size() > 1) part.OwnMaterial()->SetShader(nullptr);
    });
    return true;
}

void ActorObj::RemoveShader() {
    // This overload can also be started by a timer under its name. Cancelling first keeps a
    // waiting call from running again after a direct one.
    CancelScheduled("RemoveShader");
    RemoveShader("Qalmi/VNContour");
}

void ActorObj::RestoreLooks() {
    // Scripts may have changed the list of renderers.
    for (size_t i = 0; i < std::min(m_materials.size(), m_skinnedMeshRenderer.size()); ++i) {
        if (m_skinnedMeshRenderer[i]) m_skinnedMeshRenderer[i]->SetSharedMaterials(m_materials[i]);
    }
    ShowEffect();
    // Asked only if HideBody was called before, because ShowBody switches on each child whatever
    // its state was.
    if (m_bodyHidden) ShowBody();
}

// --- What is seen

void ActorObj::HideEffect() {
    // Switches the socket's whole object and not single effects. SetShadow looks for the spine
    // below the same socket.
    if (CenterSocket) CenterSocket->Owner().SetActive(false);
}
void ActorObj::ShowEffect() {
    if (CenterSocket) CenterSocket->Owner().SetActive(true);
}

void ActorObj::HideBody() {
    // Remembered for RestoreLooks, which uses it to decide whether the body has to be shown again.
    // The character's own object stays active; only its direct children are switched off.
    m_bodyHidden = true;
    for (SceneObject* child : Owner().Children()) child->SetActive(false);
}

void ActorObj::ShowBody() {
    m_bodyHidden = false;
    for (SceneObject* child : Owner().Children()) child->SetActive(true);
    // Has to follow the loop, which has just switched on all children without asking which of them
    // were hidden for reasons of their own. The shadow is set anew after it for the same reason.
    Outfit().RestoreMountAndDiscVisibility();
    if (m_blodShadow) m_blodShadow->ChangeShow(m_shadowType);
}

// --- Layers

void ActorObj::SetShadow(SceneObject* go, int32_t modelID, float cameraSize) {
    const ConfigRow& model = ConfigManager::Instance().Common().GetModelConfig(modelID);
    // Without an object or a row for the model nothing happens at all, not even the change of
    // layer for remote players at the end.
    if (!go || !model) return;
    constexpr int32_t modelWithOwnLayers = 650000001, ownLayer = 23;
    int32_t defaultLayer = engine::LayerNumber("Default");
    // In models with "zn_" in their name, only what hangs directly below a child on layer 23 is
    // moved to the default layer. The child itself keeps its layer, and so does everything in the
    // one model that is excepted by its number.
    if (modelID != modelWithOwnLayers && Contains(go->Name(), "zn_")) {
        for (SceneObject* child : go->Children()) {
            if (child->Layer() != ownLayer) continue;
            for (SceneObject* part : child->Children()) CommonTools::SetLayer(part, defaultLayer);
        }
    }
    // Stays null if there is no socket or the path below it does not exist. The particles are then
    // skipped, but the size of the shadow is still settled.
    Transform* spine = CenterSocket ? CenterSocket->FindChild("Bip001 Pelvis/Bip001 Spine") : nullptr;
    for (const auto& row : modelParticles) {
        if (!Contains(go->Name(), row.model)) continue;
        // Stands before the check of the spine so that the size counts without one, too. A model
        // with "bianshen_huoyan_1_pre" in its name gets 9 even if the caller passes 7.8; rows with
        // 0 leave the caller's size.
        if (row.shadow != 0) cameraSize = row.shadow;
        if (!spine) continue;
        auto add = [&](Transform* from, const std::string& name) {
            // Names that are not found are passed over, so a model may have fewer particles than
            // its row says.
            if (Transform* found = RecursiveFindChild(from, name)) ParticalList.push_back(&found->Owner());
        };
        // Searched from the model's root, while the numbered ones are searched from the spine.
        if (*row.moreParticles) add(&go->GetTransform(), row.moreParticles);
        for (int32_t number = 1; number <= row.particleCount; ++number)
            add(spine, row.particles + std::to_string(number));
    }
    if (m_blodShadow) m_blodShadow->SetShadowProSize(cameraSize);

    // The main player's glowing particles go to the default layer. For all others the model's row
    // names the parts that go to the "player" layer, joined by '#': "a#b" stands for the two parts
    // a and b.
    if (IsMainPlayer()) {
        for (const auto& particles : ParticalList) CommonTools::SetLayer(particles.Get(), defaultLayer);
    } else {
        std::string shadowParts = model->Get<std::string>("castShadow");
        if (!shadowParts.empty())
            CommonTools::SetLayer(go, engine::LayerNumber("player"), engine::Split(std::string(shadowParts), '#'));
    }
    // Comes last, so that for a remote player the default layer is set over what was chosen above.
    SetOtherPlayerLayer(go);
}

void ActorObj::SetOtherPlayerLayer(SceneObject* go) {
    if (mActorType == AT_REMOTE_PLAYER) CommonTools::SetLayer(go, engine::LayerNumber("Default"));
}

void ActorObj::SetStatueObjLayer() { CommonTools::SetLayer(&Owner(), engine::LayerNumber("Default")); }

// --- Parts by name

Transform* ActorObj::GetChildTransform(const std::string& transformName) const {
    // The search begins at the character's own transform, so its own name finds the character
    // itself. A part on a branch that is switched off counts as missing and gives null.
    return FindActive(GetTransform(), transformName);
}

Transform* ActorObj::GetAttachAnimHangPoint(const std::string& strHangPoint) {
    auto found = m_mapAttachHangPoint.find(strHangPoint);
    // The remembered point is tested as well as the entry, because the part it belonged to may
    // have been destroyed since. In that case the search below runs again and overwrites the
    // entry.
    if (found != m_mapAttachHangPoint.end() && found->second) return found->second.Get();
    Transform* point = GetChildTransform(strHangPoint);
    // A miss is not remembered, so a point that arrives later with a new part can still be found.
    if (point) m_mapAttachHangPoint[strHangPoint] = point;
    return point;
}

Transform* ActorObj::RecursiveFindChild(Transform* t, const std::string& name) {
    if (!t) return nullptr;
    return t->Owner().Name() == name ? t : CommonTools::DeepFindChild(*t, name);
}

SkinnedMeshRenderer* ActorObj::GetSkinnedMeshRenderer(Transform* transform) {
    // Looks at the direct children only, neither at the transform itself nor any deeper. Null is
    // treated like a transform without children.
    for (Transform* child : transform ? transform->Children() : std::vector<Transform*>()) {
        if (auto* found = child->GetComponent<SkinnedMeshRenderer>()) return found;
    }
    return nullptr;
}

MaterialSetting* ActorObj::GetMateialSetting(Transform* transform) {
    SkinnedMeshRenderer* body = GetSkinnedMeshRenderer(transform);
    return body ? body->GetComponent<MaterialSetting>() : nullptr;
}

// Lets a body part move with the skeleton below `root`. The avatar part supplies the list of
// bones, and each is replaced by the transform of the same name under `root`.
void ActorObj::SetBones(SceneObject* goBodyPart, SceneObject* goAvatarPart, SceneObject* root) {
    auto* body = goBodyPart ? goBodyPart->GetComponent<SkinnedMeshRenderer>() : nullptr;
    auto* avatar = goAvatarPart ? goAvatarPart->GetComponent<SkinnedMeshRenderer>() : nullptr;
    if (!body || !avatar || !root) return;
    std::vector<engine::Ref<Transform>> bones;
    for (const auto& bone : avatar->Bones()) {
        // A missing bone keeps its place as null. The vertices of a skinned mesh refer to bones by
        // index, so leaving one out would shift all that follow.
        bones.push_back(bone ? CoreEntry::gBaseTool()->FindChildTransform(*root, bone->Owner().Name()) : nullptr);
    }
    body->SetBones(std::move(bones));
}

void ActorObj::MeterialSet(Transform* target, Transform* source) {
    Transform* targetBody = target ? target->FindChild("body") : nullptr;
    Transform* sourceBody = source ? source->FindChild("body") : nullptr;
    if (!targetBody || !sourceBody) return;
    auto* setting = targetBody->Owner().GetOrAddComponent<MaterialSetting>();
    setting->OnCreated();  // it wears something new
    auto* sourceSetting = sourceBody->GetComponent<MaterialSetting>();
    // Without a setting on the source the list is emptied, so that the target does not keep
    // materials from before. Set is called only when the source had a setting to copy.
    setting->mats = sourceSetting ? sourceSetting->mats : std::vector<engine::Ptr<engine::Material>>();
    if (sourceSetting) setting->Set();
}

// --- Stealth

void ActorObj::OnStealthState(bool bStealth, bool bAlwayHide) {
    // A sheep cannot enter stealth, but it can leave it, since only the entering call is turned
    // away.
    if (bStealth && curActorState() == AS_SHEEP) return;
    m_bStealthState = bStealth;
    const bool seesHimself = IsMainPlayer() && !bAlwayHide;
    if (seesHimself) StealthSelf(bStealth);
    // On entering, the main player is dealt with by StealthSelf alone: he is not hidden, and
    // neither buffs nor health are told. On leaving he runs through the rest like anybody else.
    // With bAlwayHide he is hidden as others are.
    if (bStealth && seesHimself) return;
    // Dead players lie there and are seen; all other dead stay hidden.
    const bool mayBeSeen = !IsDeath() || ListedAs() == ActorList::Players;
    // Hiding needs no condition, but showing does: a character whose Visiable is false stays
    // hidden when its stealth ends.
    if (bStealth || (mayBeSeen && Visiable)) SetShownWithShadow(!bStealth);
    Buffs().OnStealth(bStealth);
    if (Health) Health->OnStealth(bStealth);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // The main player loses his target only when it goes into stealth; its return does not select
    // it again.
    if (bStealth && player && player->m_SelectTargetObject == this) player->SelectTarget(nullptr);
}

void ActorObj::SetShownWithShadow(bool shown) {
    shown ? ShowSelf() : HideSelf();
    shown ? ShowBlobShadow() : HideBlobShadow();
    if (shown) ShowEffect();  // a skill may have hidden that, too
}

// Towers see through stealth: for a target with m_bIsTower the answer is false even while the flag
// is set. Without a target the flag alone decides.
bool ActorObj::IsInStealthState(const ActorObj* target) const {
    return m_bStealthState && !(target && target->m_bIsTower);
}

// --- Above its head

void ActorObj::ChangeHeroTitle(int32_t id) {
    ConfigRow title = id == 0 ? ConfigRow() : RawLuaConfig::Instance().GetRowData("t_title", id);
    // An id of 0 is passed on with an empty row, which stands for no title. Any other id without a
    // row in the table changes nothing.
    if (Health && (id == 0 || title)) Health->OnHeroTitleChange(Column<std::string>(title, "icon"));
}

void ActorObj::ChangeFaction(int32_t iCamp) {
    if (Health) Health->OnChangeFaction(iCamp);
}

void ActorObj::SetFlyText(const std::string& text, int32_t isGood) {
    auto eventParameter = EventParameter::Get(4);
    eventParameter->intParameter2 = isGood;
    eventParameter->goParameter = &Owner();
    eventParameter->objParameter = engine::ToValue(text);
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLYTEXT, eventParameter);
}

}  // namespace QEND
