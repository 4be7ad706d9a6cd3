// The looks and sounds of a cast: the caster's movement with its effects, warnings on the ground, and the reach of a
// skill before it is cast.
#include "combat/SkillBase.h"
#include "actor/ActorCasts.h"
#include "actor/PetObj.h"
#include "combat/SkillEfx.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "engine/tween/Tweens.h"
#include "fx/AudioMgr.h"
#include "fx/EfxAttachActionPool.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

using engine::Vec3;

// --- The caster's movement

void SkillBase::PlayAction() {
    // The clip is started whoever casts, and the check after it holds back only the sounds and
    // effects. Without a row in the action table nothing of the cast is seen or heard, and the
    // failure is logged.
    ConfigRow action = SkillMgr::GetSkillActon(m_skillID);
    if (!action) return log::Error("skill_action is null...m_skillID = " + std::to_string(m_skillID));
    m_playParam.action = action->Get<std::string>("animation");
    m_playParam.actionEfx = action->Get<std::string>("skilleffect");
    if (!m_playParam.action.empty()) {
        m_actor->PlayAction(m_playParam.action, false);
        m_actor->SetActionTime(m_playParam.action, m_startPlayTimeSet);
        m_actor->SetSkillActionSpeed(m_playParam.action, m_speed, m_skillDesc);
    }
    if (!ShouldPlaySoundsAndEffects()) return;
    // GenerateAudio writes its result into m_playParam. A sound is played only if the call
    // succeeds and the result isn't empty; the voice below follows the same rule.
    if (AudioCore::GenerateAudio(Column<int32_t>(m_skillDesc, "sound_id"), m_playParam.sound) &&
        !m_playParam.sound.empty())
        m_actor->PlaySound(m_playParam.sound);
    if (AudioCore::GenerateAudio(Column<int32_t>(m_skillDesc, "talk_sound_id"), m_playParam.voice) &&
        !m_playParam.voice.empty())
        m_actor->PlaySound2(m_playParam.voice);
    if (m_playParam.actionEfx.empty()) return;
    // The place is fixed here, before the delay. With a delay of 0.5 seconds, an effect that isn't
    // bound still appears where the target stood when the clip began, even if he has walked on.
    // Without a target it is the place where the caster stood.
    ActorObj* target = action->Get<int32_t>("skillEfxPos") == 1 ? GetSelTarget() : nullptr;
    m_efxPosition = target ? target->GetPosition() : m_actor->GetPosition();
    float delay = action->Get<float>("skillEfxDelay");
    if (m_actor->mActorType == AT_BOSS) delay += m_actor->NoramalAttackEffectDelayTime;
    if (delay > 0.0001f)
        Schedule<&SkillBase::PlayActionEfx>(delay);
    else
        PlayActionEfx();
}

// Returns whether the cast has sounds and effects. Other players and their pets only move.
bool SkillBase::ShouldPlaySoundsAndEffects() const {
    // A pet is judged by its master: the main player's pet has sounds and effects, while a pet
    // without a master, or with another one, only moves.
    const auto* pet = dynamic_cast<PetObj*>(m_actor.Get());
    if (pet) return pet->m_MasterActor && pet->m_MasterActor->IsMainPlayer();
    return m_actor->mActorType != AT_REMOTE_PLAYER;
}

// Returns 0 for a skill without a clip. PlayActionEfx uses the length when the table gives the
// effect none of its own.
float SkillBase::ClipLength() const {
    return m_playParam.action.empty() ? 0 : m_actor->GetActionLength(m_playParam.action);
}

void SkillBase::PlayActionEfx() {
    // Clears a call that is still scheduled, which would show the effect a second time.
    CancelScheduled<&SkillBase::PlayActionEfx>();
    ConfigRow action = SkillMgr::GetSkillActon(m_skillID);
    // During the delay the caster may have left the world, or his body may have passed to another
    // character. Caster() notices both, while m_actor alone would not.
    if (!action || !Caster()) return;
    efxObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(m_playParam.actionEfx);
    if (!efxObj)
        return log::Error("找不到attackEfxPrefab：" + m_playParam.actionEfx + " " +
                          Column<std::string>(m_skillDesc, "name"));
    float life = action->Get<float>("skillEfxLength");
    // With a skillEfxLength of 0 and a clip of 1.2 seconds, the effect lives 1.2 seconds. If there
    // is no clip either, this is only logged, and the effect goes on with a life of about 0.
    if (life <= 0.001f) life = ClipLength();
    if (life <= 0.001f) log::Error("技能 动作时间 没有配置 skillID:" + std::to_string(m_skillID));

    engine::Transform& caster = m_actor->GetTransform();
    m_actionEfx = efxObj->GetOrAddComponent<EfxAttachActionPool>();
    // Gives the effect its lifetime. A bound effect is initialised once more below, when the part
    // that it follows is known.
    m_actionEfx->Init(&caster, life, false);
    engine::Transform& transform = efxObj->GetTransform();
    bool atTarget = action->Get<int32_t>("skillEfxPos") != 0;
    if (action->Get<bool>("isBind")) {
        ActorObj* holder = atTarget ? GetSelTarget() : m_actor.Get();
        std::string hangPoint = action->Get<std::string>("hangPoint");
        // The search falls back step by step: the named part of the holder's body, then his body
        // as a whole, and the caster if there is no holder.
        engine::Transform* attachPoint = holder && !hangPoint.empty() ? holder->GetChildTransform(hangPoint) : nullptr;
        if (!attachPoint) attachPoint = holder ? &holder->GetTransform() : &caster;
        // Example for the turn kept below: if the part is turned by 90 degrees about the vertical
        // and the caster by 30, the turn is -60, and 90 - 60 gives the caster's 30 again.
        m_actionEfx->Init(attachPoint, life, true);
        // The effect is turned like the caster at first, and then turns with the part of the body on which it hangs.
        m_actionEfx->m_turn = engine::Inverse(attachPoint->Rotation()) * caster.Rotation();
    } else {
        transform.SetPosition(action->Get<int32_t>("skillEfxPos") == 1 ? m_efxPosition : caster.Position());
    }
    transform.SetRotation(caster.Rotation());
    // The object comes from a pool and may still have the scale of an earlier use.
    transform.SetLocalScale({1, 1, 1});
    SkillEfx::AttachPartsToBody(*efxObj, *m_actor);
    // After this time its pool may give the effect to another cast.
    Schedule<&SkillBase::ForgetActionEfx>(life);
}

void SkillBase::ForgetActionEfx() {
    // DestroyEfx calls this before the time is up. A timer left running would then drop the
    // references to the effect of the next cast.
    CancelScheduled<&SkillBase::ForgetActionEfx>();
    m_actionEfx = nullptr;
    efxObj = nullptr;
}

void SkillBase::DestroyEfx() {
    CancelScheduled<&SkillBase::HideSelf>();
    // An effect that is still waiting for its delay must not appear after the cast has ended.
    CancelScheduled<&SkillBase::PlayActionEfx>();
    // The effect plays to its end at the place where it is now.
    if (m_actionEfx) m_actionEfx->DetachObject();
    // Has to follow the detaching, which needs the reference that is dropped here.
    ForgetActionEfx();
    // The list is emptied before the cells are destroyed, so that code run by their destruction
    // can change it without disturbing this loop. The old storage is given back below only if no
    // cell has been added meanwhile.
    auto cells = std::exchange(m_skillCellObjectlist, {});
    for (const auto& cell : cells) CoreEntry::gGameObjPoolMgr()->Destroy(cell);
    cells.clear();
    if (m_skillCellObjectlist.empty()) m_skillCellObjectlist.swap(cells);  // the next cast has room at once
}

// --- The warning of a boss

void SkillBase::ShowBossWarningOnGround() {
    constexpr int32_t maxSubtype = 7;
    // Only hostile skills of a boss that have an area row are announced.
    if (m_actor->mActorType != AT_BOSS || !m_skilleffect ||
        Column<int32_t>(m_skillDesc, "faction_limit") == FriendlySkill)
        return;
    int32_t subtype = m_skillDesc->Get<int32_t>("subtype");
    if (subtype < 1 || subtype > maxSubtype)
        return log::Error("skill:{0} has an invalid skill subtype:{1}", m_skillID, subtype);
    if (subtype == UnannouncedSkill) return;

    // Each is 1 in size: a circle across, a fan deep, a rectangle wide and long.
    struct Shape {
        int32_t range;
        const char* effect;
        // atTarget puts the mark under the selected target instead of the boss; turned gives it
        // the boss's rotation, which a circle doesn't need.
        bool atTarget, turned;
    };
    static constexpr Shape shapes[] = {{SingleTarget, "Effect/skill/remain/fx_yujing_yuan", true, false},
                                       {AroundTarget, "Effect/skill/remain/fx_yujing_yuan", true, false},
                                       {Fan, "Effect/skill/remain/fx_yujing_shanxing", false, true},
                                       {RectangleArea, "Effect/skill/remain/fx_yujing_changfang", false, true},
                                       {AroundCaster, "Effect/skill/remain/fx_yujing_yuan", false, false}};
    // A range that isn't in the list gets no warning, and this isn't logged.
    const auto* shape = std::ranges::find(shapes, m_skilleffect->Get<int32_t>("range"), &Shape::range);
    if (shape == std::end(shapes)) return;
    ActorObj* markedActor = shape->atTarget ? GetSelTarget() : m_actor.Get();
    if (!markedActor) return;
    engine::SceneObject* warning = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(shape->effect);
    if (!warning) return;

    // The table holds milliseconds: a delay of 1500 gives 1.5 seconds. The mark lives half a
    // second longer, here 2 seconds, and m_warningEndTime notes the same moment for EndWarning.
    float seconds = m_skilleffect->Get<float>("delay") * 0.001f;
    float distance = m_skilleffect->Get<float>("distance"), angle = m_skilleffect->Get<float>("angle");
    auto* follower = warning->GetOrAddComponent<EfxAttachActionPool>();
    follower->Init(nullptr, seconds + 0.5f, true);
    m_warning = follower;
    m_warningEndTime = GameTime() + seconds + 0.5;
    engine::Transform& transform = warning->GetTransform();
    transform.SetPosition(markedActor->GetPosition());
    transform.SetRotation(shape->turned ? m_actor->GetTransform().Rotation() : engine::Quat());
    const bool rectangle = shape->range == RectangleArea;
    // For circles the distance is a radius, so 4 gives a circle 8 across, while a fan of 4 is 4
    // deep. A rectangle takes its length from the angle column: distance 3 and angle 10 make it 3
    // wide and 10 long.
    const float width = rectangle || shape->range == Fan ? distance : distance * 2;
    transform.SetLocalScale({width, 1, rectangle ? angle : width});

    engine::Transform* countdown = transform.FindChild("liquan");
    if (!countdown) return;
    // The countdown is complete when the delay is over: in a rectangle it slides from the near end
    // to the far one, in the other shapes it grows from nothing to full size. It moves in the
    // scaled space of its parent, so 1 is the full length at any size. The start is set each time
    // because a pooled effect may have kept the end of its last run.
    if (rectangle) {
        countdown->SetLocalPosition({});
        engine::Tweens::LocalPosition(countdown->Owner(), {0, 0, 1}, seconds);
    } else {
        countdown->SetLocalScale({});
        engine::Tweens::Scale(countdown->Owner(), {1, 1, 1}, seconds);
    }
}

// Removes the warning on the ground, because the skill was broken off.
void SkillBase::EndWarning() {
    // After the end time the object may already serve another cast, so only the reference is
    // dropped.
    if (m_warning && GameTime() < m_warningEndTime) m_warning->DestoryObject();
    m_warning = nullptr;
}

// --- Where a skill would work

void SkillBase::ShowSkillScope() {
    auto display = FindDisplayDescOrLog();
    if (!display || !m_actor) return;
    // Set before the cells are created and asked to show their reach, so that they find the right
    // value.
    if (Column<int32_t>(m_skilleffect, "range") == SingleTarget) m_bIsAoe = false;
    CreateCells(display->prepareStageDataList, false);
    CreateCells(display->castStageDataList, false);
    // Clears the mark of an earlier preview. The loop below takes any mark it finds as the sign
    // that a cell has just made one.
    engine::Runtime::Current().Destroy(m_actor->Casts().Warning);
    m_actor->Casts().Warning = nullptr;
    for (const auto& object : m_skillCellObjectlist) {
        auto* cell = object ? object->GetComponent<ISkillCell>() : nullptr;
        // The first cell that makes a mark ends the search. One that fails is logged, and the next
        // gets its turn.
        if (cell) engine::RunAndLogFailure("the reach of a skill", [&] { cell->ShowSkillScope(); });
        if (m_actor->Casts().Warning) break;
    }
    if (!m_actor->Casts().Warning) return;
    // Where the cell has put it: ahead of the caster, or a little above the ground.
    auto* follower = m_actor->Casts().Warning->GetOrAddComponent<EfxAttachActionPool>();
    Vec3 offset = m_actor->Casts().Warning->GetTransform().Position() - m_actor->GetPosition();
    follower->Init(&m_actor->GetTransform(), EfxAttachActionPool::Forever, true);
    follower->m_offset = {0, offset.y, 0};
}

void SkillBase::OnHideSkillScope(GameEvent, EventParameter* parameter) {
    // The event names a skill and a caster, and both must match: another object may be showing the
    // same skill for somebody else.
    bool isForThisCast =
        parameter && parameter->intParameter == m_skillID && m_actor && parameter->goParameter == &m_actor->Owner();
    if (isForThisCast) HideSkillScope();
}

void SkillBase::HideSkillScope() {
    // Once the end of the skill is scheduled, a cast is running, and it returns the object to the
    // pool by itself.
    if (!IsScheduled<&SkillBase::SkillEnd>()) EndAndReturnToPool();
}

// --- Before the first cast

void SkillBase::Preload(ActorObj* caster, int32_t skillID) {
    m_actor = caster;
    m_skillID = skillID;
    m_castChain.push_back(skillID);
    m_onlyShowSkillScope = true;
    m_skillDesc = SkillRow(skillID);
    // Without a skill row or a display description nothing is created, so there is nothing to give
    // back either.
    auto display = m_skillDesc
                       ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(m_skillDesc->Get<int32_t>("skillDisplayID"))
                       : nullptr;
    if (!display) return;
    PreloadCells(display->prepareStageDataList, display->skillID);
    PreloadCells(display->castStageDataList, display->skillID);
    auto pools = CoreEntry::gGameObjPoolMgr();
    std::string effect = Column<std::string>(SkillMgr::GetSkillActon(skillID), "skilleffect");
    if (!effect.empty()) {
        // The effect is created and returned at once; this is enough to have it loaded before the
        // first cast.
        engine::SceneObject* effectObject = pools->InstantiateEffect(effect);
        if (!effectObject) log::Error("can not find attackEfxPrefab path: " + effect);
        pools->Destroy(effectObject);
    }
    std::string hurt = m_skillDesc->Get<std::string>("pfx_hurt");
    // The column holds several paths separated by semicolons. Empty pieces are skipped, so "a;;b"
    // loads a and b.
    for (const std::string& path : engine::Split(std::string(hurt), ';')) {
        if (!path.empty()) pools->CreateInAdvance(path);
    }
    // Returns the cells that were created only for loading.
    DestroyEfx();
}

void SkillBase::PreloadCells(const std::vector<ISkillCell::Data>& list, int32_t loggedDisplayID) {
    for (const auto& data : list) {
        // Each part is loaded on its own, so one that fails is logged and doesn't keep the others
        // from loading.
        engine::RunAndLogFailure("a part of a skill", [&] {
            if (ISkillCell* cell = CreateAndAddCell(data->prefabPath)) return cell->Preload(data, this);
            log::Error("Can not found prefab: " + data->prefabPath + " ! of skillID " +
                       std::to_string(loggedDisplayID) + " : " + std::string(data->RuntimeType()->ShortName()));
        });
    }
}

}  // namespace QEND
