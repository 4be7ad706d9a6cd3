/*
 * Puts a name, a title and a health fill over one character and keeps them up to date. `Init`
 * hangs the bar on a node of its owner, sets the health, stores the texts and then picks the
 * name's form by the kind of actor. For another player, a `Relation` is checked against
 * `nameStyles`, and the first match gives the name's colour and the picture of the fill.
 * `SetValue` moves the main fill at once and leaves the trailing one to `UpdateHPShow`, which
 * lowers it frame by frame. `OnCreated` has to run before `Init`, because it finds the transform
 * that gets placed and notes the template's look, which `Init` restores when the bar changes
 * hands.
 */
#include "hud/HPBar.h"

#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/PlayerObj.h"
#include "combat/ArenaMgr.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "core/CallScriptForText.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/GuildData.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "data/TitleMgr.h"
#include "engine/text/Encoding.h"
#include "scene/MapMgr.h"
#include "scene/StatueObj.h"
#include "session/Account.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// Five values count as camps. 13 isn't among them, so such a player is judged by the rows of
// `nameStyles` that don't look at camps.
bool IsCamp(int32_t faction) {
    return faction == 11 || faction == 12 || faction == 14 || faction == 15 || faction == 16;
}

// The relation of another player to the main one. The first of the `nameStyles` below that applies to it decides on the
// colours.
struct Relation {
    // A snapshot: it reads the PK mode, guild, team and map at this moment, so it has to be built
    // again whenever one of them changes.
    explicit Relation(const OtherPlayer& other) {
        const PlayerData& player = PlayerData::Instance();
        const int64_t id = other.ServerID;
        const int32_t ownFaction = player.BaseAttr->Faction, status = other.PKStatus();
        const bool bothCamps = IsCamp(ownFaction) && IsCamp(other.Faction);
        sameCamp = bothCamps && ownFaction == other.Faction;
        // Stays 0 unless both players are in a camp, so a camp's colour can't appear for a main
        // player who has none.
        camp = bothCamps ? other.Faction : 0;
        guild = GuildData::Instance().IsInGuild(id);
        team = TeamData::Instance().IsInTeam(id);
        red = status == PKStatus::PK_STATUS_RED;
        grey = status == PKStatus::PK_STATUS_GRAY;
        attackable = player.IsCanAttack(other);
        huntsEvil = player.CurPKMode == PKMode::PK_MODE_EVIL;
        // Outsiders count as enemies here if two things hold together: the main player has chosen
        // the guild mode, and the map he is on is a guild war.
        enemyGuild =
            player.CurPKMode == PKMode::PK_MODE_GUILD && !guild &&
            ConfigManager::Instance().Map().GetSceneType(MapMgr::Instance().EnterMapId) == SCENE_TYPE_GUILD_WAR;
    }

    int32_t camp = 0;
    bool sameCamp = false, guild = false, team = false, red = false, grey = false;
    bool attackable = false, huntsEvil = false, enemyGuild = false;
};

// The conditions are lambdas without captures, which turn into plain function pointers and so
// allow a `constexpr` table.
struct NameStyle {
    bool (*applies)(const Relation& he);
    const char* name;
    bool hostileBar;
};

// The order carries the meaning. With the main player in camp 11 and the other in 14, `sameCamp`
// is false and `camp` is 14, so the name is blue and the fill hostile, whatever team or guild they
// share. A red player is shown as an enemy even in one's own team, because that row stands before
// the team's. The last row accepts everybody, so the search in `InitPKStatus` can't come back
// empty; keep it last.
constexpr NameStyle nameStyles[] = {
    {[](const Relation& he) { return he.sameCamp; }, HPBar::GreenRgb, false},
    {[](const Relation& he) { return he.camp == 11 || he.camp == 12; }, HPBar::RedRgb, true},
    {[](const Relation& he) { return he.camp == 14; }, HPBar::BlueRgb, true},
    {[](const Relation& he) { return he.camp == 15; }, HPBar::YellowRgb, true},
    {[](const Relation& he) { return he.camp == 16; }, HPBar::OrangeRgb, true},
    {[](const Relation& he) { return he.enemyGuild || he.red; }, HPBar::RedRgb, true},
    {[](const Relation& he) { return !he.attackable && he.grey && (he.team || he.guild); }, HPBar::GreyRgb, false},
    {[](const Relation& he) { return !he.attackable && he.grey; }, HPBar::GreyRgb, true},
    {[](const Relation& he) { return !he.attackable && he.team; }, HPBar::GreenRgb, false},
    {[](const Relation& he) { return !he.attackable; }, HPBar::NormalRgb, false},
    {[](const Relation& he) { return he.huntsEvil && he.grey; }, HPBar::GreyRgb, true},
    {[](const Relation&) { return true; }, HPBar::RedRgb, true},
};

}  // namespace

// The index is the item's quality, not the number in the path: index 5 holds QualityEffect5, but
// index 6 holds QualityEffect4.
const std::vector<std::string> HPBar::QuaPfxs = {"",
                                                 "",
                                                 "UI/Prefabs/Bag/FirstRes/QualityEffect1",
                                                 "UI/Prefabs/Bag/FirstRes/QualityEffect2",
                                                 "UI/Prefabs/Bag/FirstRes/QualityEffect3",
                                                 "UI/Prefabs/Bag/FirstRes/QualityEffect5",
                                                 "UI/Prefabs/Bag/FirstRes/QualityEffect4",
                                                 "UI/Prefabs/Bag/QualityEffect8",
                                                 "",
                                                 ""};

void HPBar::Describe(engine::Type<HPBar>& type) {
    type.Base<WorldOverlay>()
        .Constant("BIND_NAME", BIND_NAME)
        .Constant("InFly_Name", InFly_Name)
        .Constant("NormalRgb", NormalRgb)
        .Constant("YellowRgb", YellowRgb)
        .Constant("GreenRgb", GreenRgb)
        .Constant("GreyRgb", GreyRgb)
        .Constant("RedRgb", RedRgb)
        .Constant("BlueRgb", BlueRgb)
        .Constant("OrangeRgb", OrangeRgb)
        .Constant("StrawberryRgb", StrawberryRgb)
        .Constant("MonsterColor", MonsterColor)
        .Constant("EliteColor", EliteColor)
        .Constant("QuaPfxs", QuaPfxs)
        .Fields<&HPBar::ValueImage, &HPBar::MoveImage, &HPBar::LordText, &HPBar::NameText, &HPBar::PkLogo,
                &HPBar::ImageHeroTitle, &HPBar::AniTime, &HPBar::AniBaseTime>();
    // `m_Owner` is known to the scripts as "Owner". `InitPKStatus` has two overloads, so both are
    // registered with their argument type written out; the compiler couldn't tell which one is
    // meant otherwise.
    type.ScriptOnlyField("Owner", &HPBar::m_Owner)
        .ScriptOnlyFields<&HPBar::BindNode, &HPBar::BarType, &HPBar::SelfRT, &HPBar::statueObj, &HPBar::m_CurValue,
                          &HPBar::m_MoveValue, &HPBar::m_AniSpeed, &HPBar::lordName, &HPBar::playerName,
                          &HPBar::playerLvl, &HPBar::self>()
        .Methods<&HPBar::Init, &HPBar::SetValue, &HPBar::UpdateHPShow, &HPBar::SetPetLevel, &HPBar::SetBindNode>()
        .Method<HPBar, void, int32_t>("InitPKStatus", &HPBar::InitPKStatus)
        .Method<HPBar, void, OtherPlayer*>("InitPKStatus", &HPBar::InitPKStatus)
        .Methods<&HPBar::ChangeFaction, &HPBar::ChangeHeroTitle, &HPBar::SetNameTextValue, &HPBar::SetHpImageType>();
}

// Notes the template's fill picture and frame before `SetHpImageType` and `SetHealthVisible` can
// change them. Reading them later would take over the look of some earlier owner.
void HPBar::OnCreated() {
    SelfRT = &engine::RectTransform::GetOrConvert(Owner());
    if (!ValueImage) return;
    templateFillSprite = ValueImage->GetSprite();
    const engine::SceneObject* frame = ValueImage->Owner().Parent();
    templateShowsBar = frame && frame->ActiveSelf();
}

// --- Where it hangs

void HPBar::SetBindNode(engine::SceneObject* owner, const std::string& nodePath) {
    // Without an owner the bar stays where it hung before.
    if (!owner) return;
    m_Owner = owner;
    BindNode = owner->GetTransform().FindChild(nodePath);
    if (!BindNode) {
        log::Warning("{0} has no child {1}. Use self instead.", owner->Name(), nodePath);
        BindNode = &owner->GetTransform();
    }
    // Placed right away, so that it doesn't stay at the old place until the next update.
    UpdatePosition();
}

// Relies on `SelfRT`, which `OnCreated` sets.
void HPBar::UpdatePosition() {
    if (BindNode) PlaceOnScreen(*SelfRT, BindNode->Position());
}

// --- Who it is

void HPBar::Init(engine::SceneObject* owner, float healthShare, int32_t, bool animated) {
    if (!owner) return;
    auto* player = owner->GetComponent<PlayerObj>();
    const bool hasWings = player && player->Outfit().HasWing();
    // A player with wings has the bar on another node than one without. The choice is made here,
    // at the time of `Init`.
    SetBindNode(owner, hasWings ? InFly_Name : BIND_NAME);
    SetValue(healthShare, animated);
    auto* actor = owner->GetComponent<ActorObj>();
    // An owner without attributes still has its place and its health by now, since neither needs
    // them.
    if (!actor || !actor->mBaseAttr) return;

    const BaseAttr& attr = *actor->mBaseAttr;
    const ActorType kind = actor->mActorType;
    statueObj = owner->GetComponent<StatueObj>();
    // True for the main player, and in an arena for whoever isn't a pet. It hides the health,
    // leaves the level out of the name and makes `ChangeFaction` do nothing.
    self = kind == AT_LOCAL_PLAYER || (kind != AT_PET && ArenaMgr::Instance().IsArena());
    lordName = TitleMgr::Instance().GetCurLordText(attr.Lord, true);
    const bool isPlayersName = self || statueObj || kind == AT_REMOTE_PLAYER;
    // Names of players are cut to fit; those of monsters and the like come whole. `ShortenName`
    // leaves its last trial in `NameText`, which the steps below overwrite.
    playerName = isPlayersName ? ShortenName(attr.Name) : attr.Name;
    playerLvl = attr.Level();
    // Added after the shortening, so what the script returns is neither measured nor cut in the
    // middle.
    if (attr.VIPLevel() > 0) {
        auto color = CallScriptForText("Common.GetVipScColor", attr.VIPLevel(), Account::Instance().ServerId);
        if (color) playerName = *color + " " + playerName;
    }
    // The bar may have been that of somebody else.
    if (playerName.empty()) SetLabelText(NameText, "");
    ChangeHeroTitle("");
    // Has to come before `ShowNameAndTitle`, which may choose a friend's or an enemy's picture for
    // this owner. An animated call keeps the picture that is there.
    if (ValueImage && !animated) ValueImage->SetSprite(templateFillSprite);
    // Other players and mechanics show their health whatever the template says; the remaining
    // kinds follow the template.
    SetHealthVisible(!self && (templateShowsBar || kind == AT_REMOTE_PLAYER || kind == AT_MECHANICS));
    ShowNameAndTitle(*actor);
}

std::string HPBar::ShortenName(const std::string& name) {
    constexpr float maxWidth = 10;  // in font sizes, which is the width of a Chinese letter
    if (!NameText) return name;
    std::string shortName = name;
    NameText->SetText(shortName);
    // Each round cuts one more UTF-16 unit from the full name, not from the last trial, so the
    // dots don't pile up. If twelve letters are each as wide as the font size, the trials have 12,
    // then 11, 10 and 9 letters, the last three with dots; nine letters and dots no wider than one
    // letter fit into 10. At least one unit of the name is left, even if that is still too wide.
    for (size_t length = engine::Utf16Length(name); length > 1; --length) {
        if (NameText->PreferredWidth() <= maxWidth * NameText->FontSize()) break;
        shortName = std::string(engine::Utf16Part(name, 0, length - 1)) + "…";
        NameText->SetText(shortName);
    }
    return shortName;
}

// `mBaseAttr` has to be set; `Init` checks that before the call.
void HPBar::ShowNameAndTitle(ActorObj& actor) {
    const BaseAttr& attr = *actor.mBaseAttr;
    if (self) {
        // In an arena the opponents come here as well, so their names too get the colour of the
        // main player's own PK status.
        InitPKStatus(PlayerData::Instance().CurPKState);
        // The scripts know which title he wears.
        const bool isOwnTitle = actor.mActorType == AT_LOCAL_PLAYER && !statueObj;
        return ChangeTitleIfAny(
            isOwnTitle ? CoreEntry::gLuaMgr()->Globals()->GetPath<int32_t>("ModelManager.HeroTitleModel.IDWear")
                       : attr.HeroTitle);
    }
    switch (actor.mActorType) {
        case AT_REMOTE_PLAYER:
            InitPKStatus(actor.GetComponent<OtherPlayer>());
            return ChangeTitleIfAny(attr.HeroTitle);
        // If the machine has no `OtherPlayer` component, the overload gets null, makes the name
        // white and leaves the fill's picture alone.
        case AT_MECHANICS:
            return InitPKStatus(actor.GetComponent<OtherPlayer>());
        case AT_MONSTER: {
            constexpr int32_t elite = 2;
            const auto& row = ConfigManager::Instance().Actor().GetMonsterConfig(actor.ConfigID);
            const char* color = Column<int32_t>(row, "type") == elite ? EliteColor : MonsterColor;
            return SetLabelText(NameText, MyLoc::Format("CS.HPBar.180.0", playerName, playerLvl, color));
        }
        case AT_NPC:
            return SetLabelText(NameText, playerName);
        case AT_PET:
            return SetPetLevel(&actor);
        default:
            SetLabelText(NameText, MyLoc::Format("CS.HPBar.192.0", playerName, playerLvl));
    }
}

void HPBar::SetPetLevel(ActorObj* actor) {
    // Null and actors that aren't pets are ignored, so callers needn't check the kind first.
    auto* pet = actor && actor->mActorType == AT_PET ? dynamic_cast<PetObj*>(actor) : nullptr;
    if (!pet) return;
    const ConfigRow& row = pet->PetConfig();
    // Measuring the master's name overwrites `NameText`. Both ways out below set that label again.
    const std::string master = ShortenName(pet->OwnName);
    // The script is handed `LordText` itself and can write to it. The fallback therefore clears
    // that label, or a text from an earlier pet might stay.
    if (auto name = CallScriptForText("ModelManager.HeroModel.GetHeroDesc", Column<int32_t>(row, "id"), pet->Starlevel,
                                      master, pet->Qua, LordText))
        return SetLabelText(NameText, *name);
    SetLabelText(LordText, "");
    SetLabelText(NameText, MyLoc::Format("CS.HPBar.477.0", Column<std::string>(row, "name"), master));
}

// Title 0 and a title without a row change nothing. `Init` has removed the former owner's title by
// then, so the picture stays hidden.
void HPBar::ChangeTitleIfAny(int32_t titleId) {
    if (titleId == 0) return;
    const ConfigRow& row = RawLuaConfig::Instance().GetRowData("t_title", titleId);
    if (row) ChangeHeroTitle(row->Get<std::string>("icon"));
}

void HPBar::ChangeHeroTitle(const std::string& strIcon) {
    if (!ImageHeroTitle) return;
    ImageHeroTitle->Owner().SetActive(!strIcon.empty());
    if (!strIcon.empty()) ImageHeroTitle->SetSprite(AtlasSpriteManager::Instance().GetSprite(strIcon));
}

void HPBar::SetNameTextValue(const std::string& rgb) {
    // An empty name leaves the label as it is, which is why `Init` clears the label itself in that
    // case.
    if (playerName.empty()) return;
    std::string name;
    // Others get their level as well, through the localised text. The `self` form has no level,
    // but on a cross-server map it shows the server: on server 12, "Li" becomes "[12]Li".
    if (!self)
        name = MyLoc::Format("CS.HPBar.216.0", rgb, playerName, playerLvl);
    else if (MapMgr::Instance().IsCrossMap())
        name = engine::Format("<color=#{0}>[{1}]{2}</color>", rgb, Account::Instance().ServerId, playerName);
    else
        name = engine::Format("<color=#{0}>{1}</color>", rgb, playerName);
    if (statueObj)
        SetLabelText(NameText, lordName + name + statueObj->mBaseAttr->GuildName);
    else
        SetLabelText(NameText, lordName + " " + name);
}

// --- The relation to the player

void HPBar::InitPKStatus(int32_t status) {
    // A status other than red or grey gives yellow. The fill isn't touched, since `Init` hides the
    // health of a `self` bar.
    SetNameTextValue(status == PKStatus::PK_STATUS_RED    ? RedRgb
                     : status == PKStatus::PK_STATUS_GRAY ? GreyRgb
                                                          : YellowRgb);
}

void HPBar::InitPKStatus(OtherPlayer* player) {
    // Without a player to compare there is no relation, so the name turns white and the fill keeps
    // its picture.
    if (!player) return SetNameTextValue(NormalRgb);
    const Relation relation(*player);
    const auto* style = std::find_if(std::begin(nameStyles), std::end(nameStyles),
                                     [&](const NameStyle& candidate) { return candidate.applies(relation); });
    SetNameTextValue(style->name);
    SetHpImageType(style->hostileBar);
}

// Doesn't consult `nameStyles`: the name turns yellow for the main player's camp and red for
// another. With him in 11, a change to 14 gives red, not the table's blue. If he has no camp, each
// camp counts as hostile.
void HPBar::ChangeFaction(int32_t camp) {
    if (self || !IsCamp(camp)) return;
    const bool isFriend = camp == PlayerData::Instance().BaseAttr->Faction;
    SetNameTextValue(isFriend ? YellowRgb : RedRgb);
    SetHpImageType(!isFriend);
}

// The picture stays until the next call or the next `Init` that isn't animated.
void HPBar::SetHpImageType(bool isPk) {
    if (!ValueImage) return;
    ValueImage->SetSprite(
        AtlasSpriteManager::Instance().GetSprite(isPk ? "UIMainFZ:ImgBg_xuetiaohong" : "UIMainFZ:ImgBg_xuetiaolv"));
}

// --- Its health

void HPBar::SetValue(float healthShare, bool animated) {
    // A NaN, such as 0/0 gives, becomes 0 here too, because it fails the comparison in
    // `ClampShare`.
    m_CurValue = ClampShare(healthShare);
    SetFillAmount(ValueImage, m_CurValue);
    // The trailing fill starts from where it is now, so a second hit during the movement just gets
    // a new speed. From 0.8 to 0.3 with the default times, the loss of 0.5 takes 0.5 * 0.2 + 0.3 =
    // 0.4 seconds, which is a speed of 1.25. The lower limit of 0.001 prevents a division by zero
    // if the template sets both times to 0.
    if (animated && m_MoveValue >= m_CurValue) {
        const float lost = m_MoveValue - m_CurValue;
        m_AniSpeed = lost / std::max(0.001f, lost * AniTime + AniBaseTime);
        return;
    }
    // After healing, or without animation, there is no loss to show, so the trailing fill jumps to
    // the same place.
    m_MoveValue = m_CurValue;
    SetFillAmount(MoveImage, m_MoveValue);
}

void HPBar::UpdateHPShow() {
    if (m_CurValue >= m_MoveValue) return;
    // Stopping at `m_CurValue` keeps a long frame from overshooting. Once the two are equal, the
    // check above ends the movement.
    m_MoveValue = std::max(m_MoveValue - m_AniSpeed * FrameTime(), m_CurValue);
    SetFillAmount(MoveImage, m_MoveValue);
}

// Switches the frame around the fill. A fill without a parent is left as it is.
void HPBar::SetHealthVisible(bool shown) {
    if (!ValueImage) return;
    if (engine::SceneObject* frame = ValueImage->Owner().Parent()) frame->SetActive(shown);
}

// --- Small steps

float HPBar::ClampShare(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

// A template may leave out an image; a missing one is skipped.
void HPBar::SetFillAmount(const engine::Ref<engine::Image>& image, float share) {
    if (image) image->SetFillAmount(share);
}

void HPBar::SetLabelText(const engine::Ref<engine::Text>& label, const std::string& text) {
    if (label) label->SetText(text);
}

}  // namespace QEND
