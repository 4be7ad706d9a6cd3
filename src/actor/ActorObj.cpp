#include "actor/ActorObj.h"

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "motion/ActorStates.h"
#include "motion/IMoveAgent.h"

namespace QEND {
namespace {

template <class T>
IActorState* StateOf(engine::SceneObject& body) {
    return body.GetOrAddComponent<T>();
}

// Which component is which state.
constexpr struct {
    ACTOR_STATE id;
    IActorState* (*of)(engine::SceneObject& body);
} states[] = {
    {AS_STAND, StateOf<StandState>},
    {AS_RUN, StateOf<RunState>},
    {AS_STORY_STAND, StateOf<StoryStandState>},
    {AS_STORY_PLAY_ANIM, StateOf<StoryPlayAnimState>},
    {AS_STORY_PLAY_ANIM_LOOP, StateOf<StoryPlayAnimLoopState>},
};

}  // namespace

void ActorObj::Describe(engine::Type<ActorObj>& type) {
    type.Base<Entity>()
        .State("mBaseAttr", &ActorObj::mBaseAttr)
        .State("CanBeControlledByInput", &ActorObj::canBeControlledByInput)
        .State("CanBeControlledByInputFromNormalAttack", &ActorObj::CanBeControlledByInputFromNormalAttack)
        .Method("IsMainPlayer", &ActorObj::IsMainPlayer)
        .Property("curActorState", &ActorObj::curActorState)
        .Method("GetActorState", &ActorObj::GetActorState)
        .Method<ActorObj, bool, const StateParameter&>("RequestChangeState", &ActorObj::RequestChangeState)
        .Method<ActorObj, void, ACTOR_STATE>("RequestChangeState", &ActorObj::RequestChangeState)
        .Method("ChangeState", &ActorObj::ChangeState)
        .Method("MoveToPos", &ActorObj::MoveToPos)
        .Method("MoveToDir", &ActorObj::MoveToDir)
        .Method("StopMove", &ActorObj::StopMove)
        .Method("FaceTo", &ActorObj::FaceTo)
        .Method("CanArrived", &ActorObj::CanArrived)
        .Method("GetRestPathPos", &ActorObj::GetRestPathPos)
        .Method("GetSpeed", &ActorObj::GetSpeed)
        .Property("AutoPathFind", &ActorObj::AutoPathFind, &ActorObj::SetAutoPathFind)
        .Method("PlayAction", &ActorObj::PlayAction)
        .Method("IsPlayingAction", &ActorObj::IsPlayingAction);
}

void ActorObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    if (const ConfigRow& model = ConfigManager::Instance().Common().GetModelConfig(resID)) {
        enterAction = model->Get<std::string>("san_born");
        mActorType = static_cast<ActorType>(model->Get<int32_t>("type"));
        float size = model->Get<float>("size") / 10000;
        GetTransform().SetLocalScale({size, size, size});
    }
    // Its shadow is as wide as it is now.
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    if (!mBaseAttr) mBaseAttr = engine::New<BaseAttr>();
    canBeControlledByInput = CanBeControlledByInputFromNormalAttack = true;
    m_AnimationMgr.Init(Owner());
    m_IActorState = nullptr;
    ChangeState(AS_STAND);
}

void ActorObj::OnFrame() {
    if (m_IActorState) m_IActorState->FrameUpdate();
}

// --- States

ACTOR_STATE ActorObj::curActorState() const { return m_IActorState ? m_IActorState->m_state : AS_NONE; }

IActorState* ActorObj::GetActorState(ACTOR_STATE state) const {
    for (const auto& row : states) {
        if (row.id == state) return row.of(Owner());
    }
    return nullptr;
}

bool ActorObj::RequestChangeState(const StateParameter& param) {
    engine::Ref<IActorState> next = GetActorState(param.state);
    if (!next) return false;
    if (m_IActorState) {
        if (!m_IActorState->CanChangeState(param)) return false;
        m_IActorState->OnExit(param);
    }
    next->m_state = param.state;
    next->m_actor = this;
    next->CurParam = param;
    m_IActorState = next;
    next->OnEnter();
    return true;
}

void ActorObj::RequestChangeState(ACTOR_STATE stateID) {
    if (stateID != curActorState()) ChangeState(stateID);
}

// --- Moves

bool ActorObj::MoveToPos(const engine::Vec3& pos, bool bChangeState) {
    if (curActorState() == AS_DEATH || !m_move) return false;
    if (!bChangeState) return m_move->MovePosition(pos), true;
    if (!ChangeState(AS_RUN) && !m_IActorState->CanMove()) return false;
    bool moves = m_move->MovePosition(pos);
    StandUnlessMoving();
    return moves;
}

void ActorObj::MoveToDir(const engine::Vec3& dir) {
    if (curActorState() == AS_DEATH || !canBeControlledByInput || !CanBeControlledByInputFromNormalAttack || !m_move)
        return;
    if (!ChangeState(AS_RUN) && !m_IActorState->CanMove()) return;
    m_move->MoveDirection(dir);
    StandUnlessMoving();
}

void ActorObj::StandUnlessMoving() {
    if (m_move->Status() == MoveStatus::Stopped && curActorState() == AS_RUN) ChangeState(AS_STAND);
}

void ActorObj::StopMove(bool) {
    if (curActorState() != AS_DEATH && m_move && m_move->Status() != MoveStatus::Stopped) m_move->Stop();
}

void ActorObj::FaceTo(const engine::Vec3& facePos) {
    if (curActorState() == AS_DEATH) return;
    engine::Vec3 way = facePos - GetPosition();
    way.y = 0;
    if (way != engine::Vec3()) GetTransform().SetForwardAxis(way);
}

bool ActorObj::CanArrived(const engine::Vec3& pos) const { return m_move && m_move->IsCanArrived(pos); }

std::vector<engine::Vec3> ActorObj::GetRestPathPos() const {
    return m_move ? m_move->GetRestPath() : std::vector<engine::Vec3>();
}

void ActorObj::SetAutoPathFind(bool value) {
    m_AutoPathFind = value;
    if (IsMainPlayer()) CoreEntry::gEventMgr()->TriggerEvent(GE_AUTO_PATH_FIND_STATE);
}

// --- Clips

void ActorObj::PlayAction(const std::string& strAction, bool isCrossFade) {
    bool idles = m_AnimationMgr.GetCurPlayAction() == "idle" && IsPlayingAction("idle");
    if (!idles || strAction != "stand") m_AnimationMgr.PlayAction(strAction, isCrossFade);
}

std::string ActorObj::ModelClip(const char* column, const char* otherwise) const {
    auto clip = Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(resid), column);
    return clip.empty() ? otherwise : clip;
}

}  // namespace QEND
