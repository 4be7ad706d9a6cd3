#include "data/JingJieData.h"

#include "config/ConfigManager.h"
#include "config/JingJieConfig.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/Present.h"

namespace QEND {
namespace {

using Points = std::map<int32_t, int32_t>;

void Add(Points& sums, const ConfigRow& row, int32_t points) {
    auto sum = sums.find(Column<int32_t>(row, "nodeType"));
    if (sum != sums.end()) sum->second += points;
}

}  // namespace

void Describe(engine::Type<JingJieType>& type) { type.AllNames().AnyNumber(); }

void JingJieData::Describe(engine::Type<JingJieData>& type) {
    using Data = JingJieData;
    type.StaticProperty("Instance", &Data::Instance)
        .Property("Data", &Data::Get<&Data::mData>)
        .Method("GetPoint", &Data::GetPoint)
        .Method("GetUsedPoint", &Data::GetUsedPoint)
        .Method("GetAllPoint", &Data::GetAllPoint)
        .Method<Data, void, int32_t, int32_t>("SendSavePoint", &Data::SendSavePoint)
        .Method<Data, void, const Points&>("SendSavePoint", &Data::SendSavePoint)
        .Method("SendResetPoint", &Data::SendResetPoint)
        .Method("RegisterNetMsg", &Data::RegisterNetMsg)
        .Method("OnJingJieInfo", Heard<&Data::OnJingJieInfo>)
        .Method("OnJingJieSave", Heard<&Data::OnJingJieSave>)
        .Method("OnJingJieReset", Heard<&Data::OnJingJieReset>);
}

void JingJieData::RegisterNetMsg() {
    Hear<&JingJieData::OnJingJieInfo>(GE_SC_JINGJIE_INFO);
    Hear<&JingJieData::OnJingJieSave>(GE_SC_JINGJIE_SAVE);
    Hear<&JingJieData::OnJingJieReset>(GE_SC_JINGJIE_RESET);
    Hear<&JingJieData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void JingJieData::OnJingJieInfo(MsgData_sDianfengInfo& msg) {
    mData.clear();
    for (const auto& node : msg.Data | Present) mData[node->ID] = node->Num;
    CountPoints();
    Tell(GE_JINGJIE_INFO);
}

// A node of an unknown branch counts nowhere.
void JingJieData::CountPoints() {
    const JingJieConfig& tables = ConfigManager::Instance().Jingjie();
    mUsedPoint = mTotalPoint = {{0, 0}, {1, 0}, {2, 0}, {3, 0}};
    for (auto [id, points] : mData) {
        if (const ConfigRow& node = tables.GetNodeConfig(id)) Add(mUsedPoint, node, points);
    }
    const int32_t reached = PlayerData::Instance().BaseAttr->JingJieLevel();
    for (const auto& [level, row] : tables.Levels()) {
        if (level >= 0 && level <= reached) Add(mTotalPoint, row, row->Get<int32_t>("point"));
    }
}

void JingJieData::OnJingJieSave(MsgData_sDianfengSave& msg) {
    Send<MsgData_cDianfengInfo>();
    Tell(GE_JINGJIE_SAVE, msg.Result);
}

void JingJieData::OnJingJieReset(MsgData_sDianfengReset& msg) {
    Send<MsgData_cDianfengInfo>();
    Tell(GE_JINGJIE_RESET, msg.Result);
}

int32_t JingJieData::GetPoint(int32_t id) const { return Lookup(mData, id); }
int32_t JingJieData::GetUsedPoint(JingJieType type) const { return Lookup(mUsedPoint, static_cast<int32_t>(type)); }
int32_t JingJieData::GetAllPoint(JingJieType type) const { return Lookup(mTotalPoint, static_cast<int32_t>(type)); }

void JingJieData::SendSavePoint(int32_t id, int32_t num) { SendSavePoint({{id, num}}); }

void JingJieData::SendSavePoint(const Points& points) {
    MsgData_cDianfengSave request;
    for (auto [id, num] : points) {
        auto node = engine::New<DianfengInfo_Attr>();
        node->ID = id;
        node->Num = num;
        request.Data.push_back(node);
    }
    request.ListSize = static_cast<uint32_t>(request.Data.size());
    Send(request);
}

void JingJieData::SendResetPoint(JingJieType type) { Send<MsgData_cDianfengReset>(static_cast<int32_t>(type)); }

}  // namespace QEND
