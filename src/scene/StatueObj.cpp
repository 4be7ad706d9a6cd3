#include "scene/StatueObj.h"

#include "actor/ActorHealth.h"
#include "actor/ActorOutfit.h"
#include "config/ConfigManager.h"
#include "config/StatueConfig.h"
#include "config/WornModels.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/object/Runtime.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "res/ResourceLoader.h"

namespace QEND {

void StatueObj::Describe(engine::Type<StatueObj>& type) {
    type.Base<ActorObj>()
        .ScriptOnlyFields<&StatueObj::type, &StatueObj::obj>()
        .Methods<&StatueObj::SetData, &StatueObj::SetAttrData, &StatueObj::ChangeStatueShow>();
}

void StatueObj::SetData(engine::SceneObject* go, const engine::Ptr<MsgData_sSceneStatueData>& data) {
    if (!go || !data) return log::Error("雕像未创建");
    obj = go->GetComponent<StatueObj>();
    if (!obj) return log::Error("雕像未绑定StatueObj");
    StatueObj& statue = *obj;
    type = statue.type = data->Type;
    statue.Init(data->ModelID, data->ModelID, data->RoleId, {}, false);
    SetAttrData(*data);
    statue.mBaseAttr->SetMaxHP(1);
    statue.mBaseAttr->Lord = 0;
    statue.mBaseAttr->SetProf(data->Prof);
    statue.Health->OnCreateHPBar();
    statue.ChangeStatueShow(*data);
    statue.SetStatueObjLayer();
}

void StatueObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    ActorObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    const ConfigRow& row = ConfigManager::Instance().StatueConfig().GetStatueConfig(type);
    if (!row) return;
    auto scale = row->Get<float>("scale");
    GetTransform().SetLocalScale({scale, scale, scale});
}

void StatueObj::RecycleObj() {
    // The body may be used again, and not for a statue.
    engine::Runtime::Current().DestroyNow(GetComponent<RankingStatue>());
    ActorObj::RecycleObj();
}

void StatueObj::SetAttrData(const MsgData_sSceneStatueData& data) {
    if (!obj || !obj->mBaseAttr) return;
    BaseAttr& attr = *obj->mBaseAttr;
    attr.Name = data.Name;
    attr.GuildName = data.GuildName;
    attr.SetVIPLevel(data.Vip);
    attr.HeroTitle = data.TitleId;
}

void StatueObj::ChangeStatueShow(const MsgData_sSceneStatueData& data) {
    Outfit().ChangeWing(WornModels::GetWingModelID(data.FashionWing, data.Wing, data.Prof));
    Outfit().ChangeCrossbow(WornModels::GetZhanNuModelID(data.ZhanNuLevel, 0));
    Outfit().ChangeWeapon(
        WornModels::GetWeaponModelID(data.FashionWeapon, data.HonourWeapon, data.ShenBin, data.Weapon, data.Prof));
}

// --- The ranking

void RankingStatue::Describe(engine::Type<RankingStatue>& type) {
    type.Base<engine::Component>()
        .Fields<&RankingStatue::Ranking>()
        .ScriptOnlyFields<&RankingStatue::mainTexList>()
        .Fields<&RankingStatue::MatrialPath, &RankingStatue::m_playerNameObj>()
        .Methods<&RankingStatue::Init, &RankingStatue::ShowLable, &RankingStatue::DelayStopAnim>();
}

void RankingStatue::Init(int32_t ranking, const std::string&) {
    Ranking = ranking;
    MatrialPath.assign(3, "AutoMaterial/player_zc");
}

void RankingStatue::OnFirstFrame() {
    auto parts = Owner().FindAllBelow<engine::SkinnedMeshRenderer>();
    for (auto* part : parts) {
        for (const auto& material : part->SharedMaterials()) {
            if (auto texture = material ? material->GetTexture("_MainTex") : nullptr) mainTexList.push_back(texture);
        }
    }
    if (MatrialPath.empty()) return;
    const bool ranked = Ranking >= 0 && static_cast<size_t>(Ranking) < MatrialPath.size();
    auto stone = CoreEntry::gResLoader()->LoadMaterial(MatrialPath[ranked ? static_cast<size_t>(Ranking) : 0]);
    if (!stone) return;
    for (auto* part : parts) {
        auto materials = part->SharedMaterials();
        for (auto& material : materials) {
            auto texture = material ? material->GetTexture("_MainTex") : nullptr;
            material = stone->Copy();
            if (texture) material->SetTexture("_MainTex", texture);
        }
        part->SetSharedMaterials(materials);
    }
}

void RankingStatue::OnEnabled() {
    CancelScheduled<&RankingStatue::DelayStopAnim>();
    Schedule<&RankingStatue::DelayStopAnim>(0.2);
}

void RankingStatue::DelayStopAnim() {
    auto* clips = GetComponent<engine::ClipPlayer>();
    if (!clips) return;
    clips->StopAll();
    clips->SetEnabled(false);  // a statue must not breathe
}

void RankingStatue::OnDestroyed() {
    if (auto* clips = GetComponent<engine::ClipPlayer>()) clips->SetEnabled(true);
    engine::Runtime::Current().Destroy(m_playerNameObj);
}

}  // namespace QEND
