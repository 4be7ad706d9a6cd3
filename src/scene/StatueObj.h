// The statue of a player, with his looks and his name above it; and the component by which scripts turn a body into a
// stone statue of the ranking.
#pragma once

#include "actor/ActorObj.h"
#include "engine/render/Texture.h"
#include "net/msg/Arena.h"

namespace QEND {

class StatueObj : public ActorObj {
public:
    static void Describe(engine::Type<StatueObj>& type);

    int32_t type = 0;  // its row in t_statue
    engine::Ref<StatueObj> obj;

    // Turns `go`, a body with this component, into the statue of a player.
    void SetData(engine::SceneObject* go, const engine::Ptr<MsgData_sSceneStatueData>& data);
    void SetAttrData(const MsgData_sSceneStatueData& data);
    void ChangeStatueShow(const MsgData_sSceneStatueData& data);

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
};

class RankingStatue : public engine::Component {
public:
    static void Describe(engine::Type<RankingStatue>& type);

    int32_t Ranking = 0;
    std::vector<engine::Ptr<engine::Texture>> mainTexList;
    std::vector<std::string> MatrialPath;  // the path of the stone, by rank
    engine::Ref<engine::SceneObject> m_playerNameObj;

    void Init(int32_t ranking, const std::string& name);
    void ShowLable() {}  // for scripts
    void DelayStopAnim();

    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;
};

}  // namespace QEND
