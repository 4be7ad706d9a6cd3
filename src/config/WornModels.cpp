/*
 * Picks one model id by going through the worn things in a fixed order and reading the first that
 * counts from the tables. Clothes and weapons start with the fashion and end with the job's
 * starting equipment. Many columns carry a job number at the end of their names, which is why most
 * functions need the job. Nothing is kept between calls.
 */
#include "config/WornModels.h"

#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "core/Log.h"

namespace QEND {
namespace {

// Returns the column for a job: "vmesh3" for job 3.
int32_t JobColumn(const ConfigRow& row, std::string column, int32_t job) {
    return Column<int32_t>(row, column + std::to_string(job));
}

// Returns the equipment of a new character; 0, with a line in the log, when the job's row has none.
int32_t StartingEquip(int32_t job, const char* column, std::string_view problem) {
    int32_t equip = Column<int32_t>(ConfigManager::Instance().Actor().GetPlayerInfoConfig(job), column);
    if (equip == 0) log::Error(problem);
    return equip;
}

// The number of stars is itself the id of the row, so callers pass equipStarMin unchanged.
const ConfigRow& StarRow(int32_t id) { return RawLuaConfig::Instance().GetRowData("t_equipstarup", id); }

int32_t LogMissing(const char* problem, int32_t id) {
    log::Error(problem, id);
    return 0;
}

}  // namespace

int32_t WornModels::GetClothesModelID(int32_t fashion, int32_t equip, int32_t job, int32_t equipStarMin) {
    const BagItemConfig& items = ConfigManager::Instance().BagItem();
    if (fashion != 0) return items.GetFashionModelID(fashion, job, equipStarMin);
    if (equip == 0) equip = StartingEquip(job, "dress", "角色职业默认衣服配置错误，衣服编号为0");
    if (equip == 0) return 0;
    const ConfigRow& clothes = items.GetEquipConfig(equip);
    if (!clothes) return LogMissing("没有找到编号为{0}的衣服", equip);
    // The row is checked before the stars, so an unknown clothes id gives 0 even where a shining
    // model exists.
    int32_t shining = GetEquipStarModelID(job, equipStarMin);
    return shining != 0 ? shining : JobColumn(clothes, "vmesh", job);
}

int32_t WornModels::GetWingModelID(int32_t fashion, int32_t equip, int32_t job) {
    const BagItemConfig& items = ConfigManager::Instance().BagItem();
    return fashion != 0 ? items.GetFashionModelID(fashion, job, 0) : items.GetWingModelID(equip);
}

int32_t WornModels::GetZhanNuModelID(int32_t lev, int32_t prof) {
    const CommonConfig& tables = ConfigManager::Instance().Common();
    // `lev` is tried as an id of the first table; only without such a row does it select one of
    // the second.
    if (const ConfigRow& companion = tables.GetZhanNuConfig(lev)) return companion->Get<int32_t>("model");
    // Just two columns are used: prof 2 reads "vmesh2", any other, such as 3, reads "vmesh1".
    return JobColumn(tables.GetZhanNuShiZhuangConfig(lev), "vmesh", prof == 2 ? 2 : 1);
}

int32_t WornModels::GetWeaponModelID(int32_t fashion, int32_t honourWeapon, int32_t magicweapon, int32_t equip,
                                     int32_t job) {
    const BagItemConfig& items = ConfigManager::Instance().BagItem();
    if (fashion != 0) return items.GetFashionModelID(fashion, job, 0);
    if (honourWeapon > 0) return honourWeapon;
    if (magicweapon != 0) {
        // The row's id includes the job: magicweapon 5 and job 3 give 5 + 300 = 305.
        int32_t weaponId = engine::ToInt(magicweapon + job * 100.0);
        int32_t model = Column<int32_t>(items.GetShenBingConfig(weaponId), "model");
        if (model > 0) return model;
        // No return here: without a model the search goes on with the ordinary weapon.
        log::Info("模型配置表有误,找不到神兵模型id {0}", weaponId);
    }
    if (equip == 0) equip = StartingEquip(job, "arm", "角色职业默认武器配置错误，武器编号为0");
    if (equip == 0) return 0;
    const ConfigRow& weapon = items.GetItemConfig(equip);
    if (!weapon) return LogMissing("没有找到编号为{0}的武器", equip);
    // A job outside 1 to 4 gets no model, and no column is looked up for it.
    return job >= 1 && job <= 4 ? JobColumn(weapon, "vmesh", job) : 0;
}

int32_t WornModels::GetEquipStarModelID(int32_t job, int32_t equipStarMin) {
    return JobColumn(StarRow(equipStarMin), "model", job);
}

int32_t WornModels::GetFashionStar(int32_t equipStarMin) {
    return Column<int32_t>(StarRow(equipStarMin), "fashions_effectlv");
}

}  // namespace QEND
