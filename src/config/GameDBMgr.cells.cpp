// The cells of a skill's display row.
#include "config/GameDBMgr.h"

#include "core/Log.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

using engine::XmlElement;

constexpr const char* circleWarning = "Effect/skill/remain/fx_yujing_yuan";
constexpr const char* fanWarning = "Effect/skill/remain/fx_yujing_shanxing";
constexpr const char* rectangleWarning = "Effect/skill/remain/fx_yujing_changfang";

const char* WarningOfFan(const DamageNodeUnion& area) {
    // Only exactly 360 counts as a full circle; 359 still gets the fan. The area's funDamage has
    // to be filled before this call.
    return area.funDamage.angle == 360 ? circleWarning : fanWarning;
}

// These functions read what a cell's list of fields can't describe. They are called after those fields have been read.

void ReadRemainingFields(ISkillCellData&, const XmlElement&, SkillClassDisplayDesc&) {}

// The damage's type is already known here and decides which shape counts: a <rect> inside a cell
// of type DTID_FUN is passed over. The children are handled in the order of the file, so each step
// sees only what stands above it.
void ReadRemainingFields(OneDamageInfo& damage, const XmlElement& element, SkillClassDisplayDesc&) {
    for (const auto& child : element.Children()) {
        std::string name = child.Name();
        if (name == "fun" && damage.type == DTID_FUN) {
            // The assignment resets funDamage and hands the same member on to be filled.
            // Attributes missing from the child therefore get initial values, not leftovers.
            ReadRecord(damage.damageNode.funDamage = {}, child);
        } else if (name == "rect" && damage.type == DTID_RECT) {
            ReadRecord(damage.damageNode.rectDamage = {}, child);
        } else if (name == "warning" && child.Text("value") == "true") {
            // <fun> has to stand above <warning> in the file: otherwise a full circle gets the warning of a fan.
            if (damage.type == DTID_FUN) damage.efxWarning = WarningOfFan(damage.damageNode);
            if (damage.type == DTID_RECT) damage.efxWarning = rectangleWarning;
        } else if (name == "cameraShake") {
            // cameraShakeDesc is dereferenced at once, so it has to be set before this function
            // runs.
            CameraShakeCellDesc& shake = *damage.cameraShakeDesc;
            // Zero first, so that a missing blurtime means no blur. With blurtime="0.3" bBlur
            // becomes true.
            shake.fBlurTime = 0;
            ReadField(shake.fBlurTime, child, "blurtime", AttributeRule::Optional);
            shake.bBlur = shake.fBlurTime > 0;
        }
    }
}

// Here the child decides the type, unlike in a damage cell, where the type decides which child is
// read. The warning needs no <warning> element. If both shapes are present, the later one sets
// type and warning.
void ReadRemainingFields(ActionCellDesc& action, const XmlElement& element, SkillClassDisplayDesc&) {
    for (const auto& child : element.Children()) {
        if (child.Name() == "fun") {
            ReadRecord(action.damageNode.funDamage = {}, child);
            action.type = DTID_FUN;
            action.efxWarning = WarningOfFan(action.damageNode);
        } else if (child.Name() == "rect") {
            ReadRecord(action.damageNode.rectDamage = {}, child);
            action.type = DTID_RECT;
            action.efxWarning = rectangleWarning;
        }
    }
}

void ReadRemainingFields(MovePosAttackDesc& dash, const XmlElement& element, SkillClassDisplayDesc& desc) {
    // The row gets a second, shorter description beside the cell itself, with only the path, the
    // distance and the reset mark. moveDistance can be copied because the cell's listed fields
    // have been read. With several such elements in a row, the last one's description stays.
    auto brief = engine::New<MovePosAttackDesc>();
    brief->prefabPath = element.Text("prefabPath");
    brief->moveDistance = dash.moveDistance;
    // The list is created but left empty: that it exists at all is what records <resetDistance>.
    if (element.Child("resetDistance")) brief->resetAimActorTypeList.emplace();
    desc.movePosAttackDesc = std::move(brief);
}

void ReadRemainingFields(FireFlyAttackDesc& shot, const XmlElement& element, SkillClassDisplayDesc& desc) {
    desc.neerDistance = shot.neerDistance;
    // The distance above is handed to the row in any case, but the two flags are read only when
    // there is a <bullet>. They are attributes of the cell's element, not of the bullet.
    if (!element.Child("bullet")) return;
    GameDBMgr::ParseBoolFromInt(element, "bAttachToSkill", shot.bAttachToSkill);
    GameDBMgr::ParseBoolFromInt(element, "bAttackMoreThanOnce", shot.bAttackMoreThanOnce);
}

template <class T>
void ReadCell(const XmlElement& element, SkillClassDisplayDesc& desc) {
    // The listed fields come first, since the second step builds on them. Overload resolution
    // picks that step by T, and a cell type without a function of its own falls back to the empty
    // one for ISkillCellData. The cell joins a stage list last, so a ParseError in the first two
    // steps leaves the lists as they were.
    auto cell = engine::New<T>();
    ReadRecord(*cell, element);
    ReadRemainingFields(*cell, element, desc);
    GameDBMgr::DoSkillCellData(cell, element, desc);
}

// Adds a camera zoom, which always belongs to the cast, whatever stage it names.
void ReadZoom(const XmlElement& element, SkillClassDisplayDesc& desc) {
    auto zoom = engine::New<CameraZoomCellDesc>();
    ReadRecord(*zoom, element);
    // Bypasses DoSkillCellData, which would choose the list by the stage.
    desc.castStageDataList.push_back(std::move(zoom));
}

void ReadPrepareStage(const XmlElement& element, SkillClassDisplayDesc& desc) {
    // Makes no cell: the element is read straight into the row's description, and the stage lists
    // stay untouched.
    ReadField(desc.prepareStage, element, {}, AttributeRule::Required);
}

// Ties the name of a child element to the function that reads it. A new kind of cell needs an
// entry in one of the tables below; IsPartOfSkillRow and ReadSkillDisplay both go by them.
struct CellReader {
    std::string_view element;
    void (*read)(const XmlElement& element, SkillClassDisplayDesc& desc);
};

// Skill objects create their cells in this order: damages, then zooms, then the others in the order of the file.
constexpr CellReader damages[] = {{"damage", &ReadCell<OneDamageInfo>}};
constexpr CellReader zooms[] = {{"cameraZoom", &ReadZoom}};
constexpr CellReader others[] = {
    {"moveAttack", &ReadCell<MovePosAttackDesc>},
    {"fireFlyAttack", &ReadCell<FireFlyAttackDesc>},
    {"colliderDamage", &ReadCell<CollideDamageDesc>},
    {"curveDamage", &ReadCell<CurveDamageCellDesc>},
    {"immune", &ReadCell<ImmuneCellDesc>},
    {"attackBreak", &ReadCell<BreakPrepareDesc>},
    {"prepareStage", &ReadPrepareStage},
    {"bossDeathFromSky", &ReadCell<BossDeathFromSkyDesc>},
    {"actionCell", &ReadCell<ActionCellDesc>},
    {"summonCell", &ReadCell<SummonCellDesc>},
    {"positionCell", &ReadCell<PositionCellDesc>},
    {"buffFactoryCell", &ReadCell<BuffFactoryCellDesc>},
    {"forceFactoryCell", &ReadCell<ForceFactoryCellDesc>},
    {"compositedSkillCell", &ReadCell<CompositedSkillCellDesc>},
    {"stealthCell", &ReadCell<StealthCellDesc>},
};

}  // namespace

bool GameDBMgr::IsPartOfSkillRow(std::string_view element) {
    auto contains = [&](std::span<const CellReader> cells) {
        return engine::Contains(cells, element, &CellReader::element);
    };
    return contains(damages) || contains(zooms) || contains(others);
}

engine::Ptr<SkillClassDisplayDesc> GameDBMgr::ReadSkillDisplay(const XmlElement& row) {
    auto desc = engine::New<SkillClassDisplayDesc>();
    ReadRecord(*desc, row);
    auto elements = row.Children();
    // One pass over all children for each table gives the order of creation. A row with
    // cameraZoom, immune, damage yields damage, cameraZoom, immune; within one table the order of
    // the file holds.
    for (std::span<const CellReader> readers :
         {std::span<const CellReader>(damages), std::span<const CellReader>(zooms),
          std::span<const CellReader>(others)}) {
        for (const auto& element : elements) {
            auto cell = std::ranges::find(readers, element.Name(), &CellReader::element);
            // Elements that are not in the current table are skipped without a message, as they
            // may belong to another pass or to the row's own fields.
            if (cell != readers.end()) cell->read(element, *desc);
        }
    }
    return desc;
}

void GameDBMgr::AddSkillDisplay(const XmlElement& row) {
    auto desc = ReadSkillDisplay(row);
    // Copied out before desc is moved into the map, because the message below still needs it. When
    // the ID is taken, the earlier row stays.
    int32_t skillID = desc->skillID;
    if (!m_SkillClassDisplayDescMap.try_emplace(skillID, std::move(desc)).second)
        log::Error("SkillClassDisplayDescMap ID 重复 skillID:" + std::to_string(skillID));
}

void GameDBMgr::DoSkillCellData(const engine::Ptr<ISkillCellData>& cell, const XmlElement& element,
                                SkillClassDisplayDesc& desc) {
    // Scripts reach this function as well, so both may be empty; ReadCell always brings a new
    // cell.
    if (!cell || !element) return;
    ReadField(cell->stage, element, "stage", AttributeRule::Optional);
    // Stage 0 goes to the prepare list and 1 to the cast list. A cell with any other stage is put
    // in neither. Without the attribute, the stage the cell already has decides.
    if (cell->stage == 0) desc.prepareStageDataList.push_back(cell);
    if (cell->stage == 1) desc.castStageDataList.push_back(cell);
    cell->prefabPath = element.Text("prefabPath");
}

void GameDBMgr::ParseBoolFromInt(const XmlElement& element, std::string_view attribute, bool& flag) {
    // The Optional rule reads a truth value as a whole number: 0 is false, any other number true,
    // and a missing attribute leaves the flag alone.
    ReadField(flag, element, attribute, AttributeRule::Optional);
}

}  // namespace QEND
