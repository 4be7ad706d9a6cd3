/*
 * Keeps a group of skill buttons in step with the player: which of two sets is on the screen,
 * which skills the buttons hold and which of them are locked. Enabling places the sets at once and
 * schedules delayInit, which empties the special buttons before BindSkills hands out the skills
 * and ReBindLock sets the level limits. Later events repeat the part of this path that they
 * affect. A new level goes another way: a message is shown first, and the buttons open after a
 * delay.
 */
#include "hud/SkillUIParentImpl.h"

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

constexpr const char* unlockedSkillPanel = "UISkillOpenTips";
constexpr GameEvent panelEvents[] = {GE_SC_CHANGE_BEGIN, GE_SC_CHANGE_END, GE_SKILL_UPGRADE, GE_PLAYER_LV,
                                     GE_PLAYER_VIP,      GE_SKILL_ADD,     GE_SKILL_REMOVE,  GE_SKILL_LIST,
                                     GE_MEINFO,          GE_PLAYER_INFO};

// Returns the "type" of the player's map; none if no table has the map.
std::optional<int32_t> MapType() {
    // The empty result lets callers tell an unknown map from a type: delayInit then leaves its
    // button alone, while OnEvent assumes a default.
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(MainRole::Instance().m_mapid);
    return map ? std::optional(map->Get<int32_t>("type")) : std::nullopt;
}

int32_t PlayerLevel() { return PlayerData::Instance().BaseAttr->Level(); }

}  // namespace

void SkillUIParentImpl::Describe(engine::Type<SkillUIParentImpl>& type) {
    using Self = SkillUIParentImpl;
    type.Base<engine::Component>()
        .Fields<&Self::SillUIHiti, &Self::SillUI, &Self::SkillButton, &Self::SkillHetiButton, &Self::SkillCell_Morph,
                &Self::SkillCell_Moshen, &Self::SkillCell_WangzheVip, &Self::offsetX, &Self::antiTime,
                &Self::delayTime>()
        .Methods<&Self::delayInit, &Self::ReBindLock, &Self::DelayReBindLock, &Self::GetSkillLockLevel>();
}

void SkillUIParentImpl::OnEnabled() {
    Schedule<&SkillUIParentImpl::delayInit>(0.001);
    ShowCurrentButtonSet();
    SetListening(true);
}

void SkillUIParentImpl::SetListening(bool listens) {
    auto events = CoreEntry::gEventMgr();
    // The event manager may be missing, in which case there is nothing to add to or remove from.
    if (!events) return;
    for (GameEvent event : panelEvents) {
        if (listens)
            events->AddListener(event, {this, &SkillUIParentImpl::OnEvent});
        else
            events->RemoveListener(event, {this, &SkillUIParentImpl::OnEvent});
    }
}

void SkillUIParentImpl::OnEvent(GameEvent ge, EventParameter* parameter) {
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    switch (ge) {
        case GE_SC_CHANGE_BEGIN:
        case GE_SC_CHANGE_END:
            // Other players transform too; only a change of the own player may swap the sets.
            if (player && parameter && parameter->longParameter == player->ServerID) ShowCurrentButtonSet();
            return;
        case GE_SKILL_UPGRADE:
            return BindSkills();
        case GE_PLAYER_LV:
            // The event carries the level before the rise. Without a parameter the current level
            // stands in for it, so no limit lies between the two and nothing is announced.
            return AnnounceThenUnlockButtons(parameter ? parameter->intParameter : PlayerLevel());
        case GE_PLAYER_INFO:
            // The buttons open at once when his level becomes known. At a new level, the player first reads the message
            // about it.
            if (m_level == 0) ReBindLock();
            return;
        case GE_PLAYER_VIP:
            return UpdateVipButton();
        case GE_SKILL_ADD:
        case GE_SKILL_LIST:  // which may come when the buttons are there already, and so may his profession
        case GE_MEINFO:
            return delayInit();
        case GE_SKILL_REMOVE:
            // An unknown map is treated like one of this type, so the buttons are bound again
            // there too.
            if (MapType().value_or(SCENE_TYPE_MOSHEN) == SCENE_TYPE_MOSHEN) delayInit();
            return;
        default:
            return;
    }
}

void SkillUIParentImpl::ShowCurrentButtonSet() {
    // A transformed player sees SillUIHiti, and SillUI is moved away; otherwise it is the other
    // way round. Buttons ask for this member through IsInOffscreenSet to end their presses.
    m_offscreenSet = CoreEntry::gMorphMgr()->IsMorphing() ? SillUI : SillUIHiti;
    for (const auto& set : {SillUIHiti, SillUI}) {
        // The set is moved, not deactivated, so its buttons go on following their cooldowns. An
        // offsetX of 1000 puts it at 1000 and the other set at 0.
        if (set) set->SetAnchoredPosition({set == m_offscreenSet ? static_cast<float>(offsetX) : 0, 0});
    }
}

bool SkillUIParentImpl::IsInOffscreenSet(const SkillButtonImpl& button) const {
    return m_offscreenSet && button.GetTransform().IsBelow(*m_offscreenSet);
}

void SkillUIParentImpl::UpdateVipButton() {
    if (SkillCell_WangzheVip)
        CommonTools::SetRenderActive(SkillCell_WangzheVip->GetTransform(),
                                     PlayerData::Instance().BaseAttr->VIPLevel() > 0);
}

void SkillUIParentImpl::delayInit() {
    // Needs only the map, so it is done even if there is no player yet.
    if (auto type = MapType(); type && SkillCell_Moshen)
        SkillCell_Moshen->Owner().SetActive(*type == SCENE_TYPE_MOSHEN);
    if (!CoreEntry::gActorMgr()->MainPlayer) return;
    for (const auto& button : {SkillCell_Morph, SkillCell_Moshen, SkillCell_WangzheVip}) {
        // Has to come before BindSkills: ResetInfo takes the skill away and locks the button, and
        // would undo a fresh binding.
        if (button) button->ResetInfo();
    }
    UpdateVipButton();
    for (const auto& button : SkillHetiButton) {
        if (button) button->ResetInfo();
    }
    BindSkills();
}

void SkillUIParentImpl::BindSkills() {
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return;
    player->ReBindSkill();
    for (const auto& button : SkillButton) {
        // Read after ReBindSkill, so that the bindings are the current ones. A button that has
        // lost its binding would otherwise keep its old skill.
        if (button && !player->SkillBindsDict().contains(button->buttonindex)) button->RemoveSkill();
    }
    player->RebindSkillButton();
    if (auto casts = ModuleServer::MS().GSkillCastMgr) casts->UpdateSkillCD();
    // Comes last, because a button that gets a skill applies the limit it kept from before, which
    // may be out of date.
    ReBindLock();
}

// --- Locked and open buttons

std::vector<int32_t> SkillUIParentImpl::GetSkillLockLevel() const {
    const int32_t job = PlayerData::Instance().BaseAttr->Prof();
    const ConfigRow& limits = ConfigManager::Instance().Skill().GetSkillLimitConfig(job);
    // Without a row for the profession, each of the four buttons opens at level 1.
    if (!limits) return {1, 1, 1, 1};
    // The levels of the buttons stand behind four others.
    const auto parts = engine::Split(limits->Get<std::string>("limit_levels"), '#');
    std::vector<int32_t> levels;
    // From "1#1#1#1#10#20#30#40" this takes 10, 20, 30 and 40. A text with fewer than eight parts
    // gives no levels, and ReBindLock then opens all buttons.
    for (size_t i = 4; i < 8 && parts.size() >= 8; ++i) {
        if (auto level = engine::TryParse<int32_t>(parts[i])) levels.push_back(*level);
    }
    return levels;
}

// Opens or locks each button by the player's level. A button without a level is open.
void SkillUIParentImpl::ReBindLock() {
    // Once this is above 0, GE_PLAYER_INFO no longer opens buttons, which leaves a new level to
    // the message and its delay.
    m_level = PlayerLevel();
    const std::vector<int32_t> levels = GetSkillLockLevel();
    for (size_t i = 0; i < SkillButton.size(); ++i) {
        // Limits and buttons are matched by their place in the two lists, not by buttonindex.
        if (SkillButton[i]) SkillButton[i]->SetUnlockLevel(i < levels.size() ? levels[i] : 0);
    }
}

void SkillUIParentImpl::DelayReBindLock() {
    MainPanelMgr::Instance()->HideDialog(unlockedSkillPanel, true);
    ReBindLock();
}

void SkillUIParentImpl::AnnounceThenUnlockButtons(int32_t previousLevel) {
    const std::vector<int32_t> levels = GetSkillLockLevel();
    const int32_t currentLevel = PlayerLevel();
    // From level 9 to 20 with limits 10, 20, 30 and 40, both 10 and 20 are reached. The message
    // names only the first, but ReBindLock later opens both buttons.
    const auto openedLevel =
        std::ranges::find_if(levels, [&](int32_t level) { return previousLevel < level && level <= currentLevel; });
    if (openedLevel == levels.end()) return;
    CancelScheduled<&SkillUIParentImpl::DelayReBindLock>();  // the new message replaces the last one
    // Scheduled before the panel is opened, so the buttons open even if the panel or its script is
    // missing.
    Schedule<&SkillUIParentImpl::DelayReBindLock>(delayTime);
    RaiseEvent(GE_SHOW_BATTER);
    PanelBase* panel = MainPanelMgr::Instance()->ShowDialog(unlockedSkillPanel, true, 0);
    auto script = panel ? panel->GetEnvTable() : nullptr;
    auto show = script ? script->Get<engine::Callback<void(int32_t)>>("ShowInfo") : nullptr;
    // Passes the place of the level in the list, counted from 0: 0 for the limit 10 in a list that
    // begins with 10.
    if (show) show(static_cast<int32_t>(openedLevel - levels.begin()));
}

}  // namespace QEND
