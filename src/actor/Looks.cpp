/*
 * Maps a kind of change in a player's look to the attribute that holds it and to a function that
 * applies it to the actor. FindLookPart picks a row of one constant table, and its caller works
 * with the row's member pointer and function. The functions get the whole BaseAttr and not the
 * single changed value, because a weapon or a wing depends on several attributes at once. So a new
 * value has to be in BaseAttr before the function runs.
 */
#include "actor/Looks.h"

#include "actor/ActorHealth.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "config/WornModels.h"
#include "core/CoreEntry.h"
#include "engine/base/Find.h"

namespace QEND {
namespace {

// Only an OtherPlayer gets his body refreshed here; for another kind of actor the cast gives null
// and nothing happens.
void ShowClothes(ActorObj& actor, const BaseAttr&) {
    if (auto* player = dynamic_cast<OtherPlayer*>(&actor)) CoreEntry::gSceneLoader()->RefreshBodyAsync(*player);
}
void ShowWing(ActorObj& actor, const BaseAttr& looks) {
    // Any FashionState but 0 takes the fashion out of the choice: with FashionState 1 and
    // FashionWing 7, 0 is passed on, and Wing and the profession are left to decide.
    const int32_t fashion = looks.FashionState != 0 ? 0 : looks.FashionWing;
    const int32_t wing = WornModels::GetWingModelID(fashion, looks.Wing, looks.Prof());
    // Several rows of the table lead here, so a wing that is already the wanted one is not asked
    // for again.
    if (wing != actor.Outfit().Wing.wantedID) actor.Outfit().ChangeWing(wing);
}
void ShowZhanNu(ActorObj& actor, const BaseAttr& looks) {
    const int32_t zhanNu = WornModels::GetZhanNuModelID(looks.ZhanNuLevel, 0);
    if (zhanNu != actor.Outfit().Crossbow.wantedID) actor.Outfit().ChangeCrossbow(zhanNu);
}
void ShowWeapon(ActorObj& actor, const BaseAttr& looks) {
    if (looks.Prof() == 0) return;  // the main player, before he is told who he is
    const int32_t fashion = looks.FashionState != 0 ? 0 : looks.FashionWeapon;
    // Four attributes compete for the one weapon, so a change of any of them resolves the model
    // anew from all four.
    actor.Outfit().ChangeWeapon(
        WornModels::GetWeaponModelID(fashion, looks.HonourWeapon, looks.ShenBing, looks.Weapon, looks.Prof()));
}
void ShowTitle(ActorObj& actor, const BaseAttr& looks) { actor.ChangeHeroTitle(looks.HeroTitle); }

constexpr LookPart looks[] = {
    {MODEL_CHANGE_DRESS, &BaseAttr::Dress, ShowClothes},
    {MODEL_CHANGE_FASHION_DRESS, &BaseAttr::FashionDress, ShowClothes},
    {MODEL_CHANGE_EQUIPSTAR, &BaseAttr::EquipStarMin, ShowClothes},
    {MODEL_CHANGE_WEAPON, &BaseAttr::Weapon, ShowWeapon},
    {MODEL_CHANGE_FASHION_WEAPON, &BaseAttr::FashionWeapon, ShowWeapon},
    {MODEL_CHANGE_SHENBING, &BaseAttr::ShenBing, ShowWeapon},
    {MODEL_CHANGE_HONOURSUIT_WEAPON, &BaseAttr::HonourWeapon, ShowWeapon},
    {MODEL_CHANGE_WING, &BaseAttr::Wing, ShowWing},
    {MODEL_CHANGE_FASHION_WING, &BaseAttr::FashionWing, ShowWing},
    {MODEL_CHANGE_FASHION, &BaseAttr::FashionState,
     [](ActorObj& actor, const BaseAttr& looks) {
         // FashionState counts for wing, weapon and clothes alike, so all three are shown again.
         // The clothes have to stay last: after them `actor` may no longer be the one in the
         // world.
         ShowWing(actor, looks);
         ShowWeapon(actor, looks);
         ShowClothes(actor, looks);  // which may put another one in his place at once
     }},
    {MODEL_CHANGE_ZHANNU, &BaseAttr::ZhanNuLevel, ShowZhanNu},
    {MODEL_CHANGE_RIDE, &BaseAttr::Ride,
     [](ActorObj& actor, const BaseAttr& looks) { actor.Outfit().Ride(looks.Ride); }},
    {MODEL_CHANGE_MAGICKEY, &BaseAttr::MagicKey,
     [](ActorObj& actor, const BaseAttr& looks) { actor.Outfit().ChangeMagicKey(looks.MagicKey); }},
    {MODEL_CHANGE_MAGICKEY_STAR, &BaseAttr::MagicKeyStar,
     [](ActorObj& actor, const BaseAttr& looks) { actor.Outfit().ChangeStars(looks.MagicKeyStar); }},
    {MODEL_CHANGE_ZHENFA, &BaseAttr::ZhenFa,
     [](ActorObj& actor, const BaseAttr& looks) { actor.Outfit().ChangeDisc(looks.ZhenFa); }},
    {MODEL_CHANGE_EQUIP_TITLE, &BaseAttr::HeroTitle, ShowTitle},
    {MODEL_CHANGE_UNEQUIP_TITLE, &BaseAttr::HeroTitle, ShowTitle},
    {MODEL_CHANGE_GUANZHI, &BaseAttr::Lord,
     [](ActorObj& actor, const BaseAttr&) {
         if (actor.Health) actor.Health->OnCreateHPBar();
     }},
    {MODEL_CHANGE_PK_STATUS, &BaseAttr::PKStatus,
     [](ActorObj& actor, const BaseAttr&) {
         if (actor.Health) actor.Health->OnPKModeStatus();
     }},
    {MODEL_CHANGE_FACTION, &BaseAttr::Faction,
     [](ActorObj& actor, const BaseAttr& looks) {
         actor.Faction = looks.Faction;
         actor.ChangeFaction(looks.Faction);
     }},
};

}  // namespace

// The result points into the constant table, so it stays valid and nobody has to free it.
const LookPart* FindLookPart(int32_t modelChange) { return engine::Find(looks, modelChange, &LookPart::type); }

}  // namespace QEND
