/*
 * Keeps the points per node as the server last reported them and sums them by branch. A change
 * goes in a circle: a send method makes a request, the handler of the answer asks for the state
 * again, and OnJingJieInfo then replaces mData and raises its event. The send methods leave mData
 * alone, so GetPoint and GetUsedPoint give the old numbers until that state arrives.
 */
#include "data/JingJieData.h"

#include "config/ConfigManager.h"
#include "config/JingJieConfig.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"

namespace QEND {
namespace {

using Points = std::map<int32_t, int32_t>;

// Returns whether a row belongs to the branch. Always false for an unknown branch.
bool IsInBranch(const ConfigRow& row, JingJieType branch) {
    // The row has to be tested first, because the last test reads from it.
    return row && branch < JingJieType::MAX && row->Get<int32_t>("nodeType") == static_cast<int32_t>(branch);
}

}  // namespace

void Describe(engine::Type<JingJieType>& type) { type.AddNamesOfSmallValues().AllowUnnamedNumbers(); }

void JingJieData::Describe(engine::Type<JingJieData>& type) {
    using Data = JingJieData;
    type.StaticProperties<&Data::Instance>()
        .Property("Data", &Data::Get<&Data::mData>)
        .Methods<&Data::GetPoint, &Data::GetUsedPoint, &Data::GetAllPoint>()
        .Method<Data, void, int32_t, int32_t>("SendSavePoint", &Data::SendSavePoint)
        .Method<Data, void, const Points&>("SendSavePoint", &Data::SendSavePoint)
        .Methods<&Data::SendResetPoint, &Data::RegisterNetMsg>();
    DescribeHandlers<&Data::OnJingJieInfo, &Data::OnJingJieSave, &Data::OnJingJieReset>(type);
}

void JingJieData::RegisterNetMsg() {
    RegisterHandler<&JingJieData::OnJingJieInfo>(GE_SC_JINGJIE_INFO);
    RegisterHandler<&JingJieData::OnJingJieSave>(GE_SC_JINGJIE_SAVE);
    RegisterHandler<&JingJieData::OnJingJieReset>(GE_SC_JINGJIE_RESET);
    RegisterHandler<&JingJieData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void JingJieData::OnJingJieInfo(MsgData_sDianfengInfo& msg) {
    // Clearing first makes the message replace the old state: a node that it leaves out loses its
    // entry.
    mData.clear();
    for (const auto& node : WithoutGaps(msg.Data)) mData[node->ID] = node->Num;
    RaiseEvent(GE_JINGJIE_INFO);
}

void JingJieData::OnJingJieSave(MsgData_sDianfengSave& msg) {
    // The request goes out whatever the result says, and the event below is raised before the new
    // state is in mData. Listeners that need the new points wait for GE_JINGJIE_INFO.
    Send<MsgData_cDianfengInfo>();
    RaiseEvent(GE_JINGJIE_SAVE, msg.Result);
}

void JingJieData::OnJingJieReset(MsgData_sDianfengReset& msg) {
    Send<MsgData_cDianfengInfo>();
    RaiseEvent(GE_JINGJIE_RESET, msg.Result);
}

int32_t JingJieData::GetPoint(int32_t node) const { return Lookup(mData, node); }

int32_t JingJieData::GetUsedPoint(JingJieType type) const {
    // The total is a double, so adding many int32_t values can't overflow before the one
    // conversion at the end.
    double sum = 0;
    for (auto [id, points] : mData) {
        if (IsInBranch(ConfigManager::Instance().Jingjie().GetNodeConfig(id), type)) sum += points;
    }
    return engine::ToInt(sum);
}

int32_t JingJieData::GetAllPoint(JingJieType type) const {
    const int32_t reached = PlayerData::Instance().BaseAttr->JingJieLevel();
    double sum = 0;
    for (const auto& [level, row] : ConfigManager::Instance().Jingjie().Levels()) {
        // The reached level itself counts. At level 3, rows of this branch for levels 1 to 4 with
        // 2 points each give 6.
        if (level >= 0 && level <= reached && IsInBranch(row, type)) sum += row->Get<int32_t>("point");
    }
    return engine::ToInt(sum);
}

void JingJieData::SendSavePoint(int32_t node, int32_t points) { SendSavePoint({{node, points}}); }

void JingJieData::SendSavePoint(const Points& points) {
    std::vector<engine::Ptr<DianfengInfo_Attr>> nodes;
    for (auto [id, num] : points) {
        auto& node = nodes.emplace_back(engine::New<DianfengInfo_Attr>());
        node->ID = id;
        node->Num = num;
    }
    Send<MsgData_cDianfengSave>(nodes);
}

void JingJieData::SendResetPoint(JingJieType type) { Send<MsgData_cDianfengReset>(static_cast<int32_t>(type)); }

}  // namespace QEND
