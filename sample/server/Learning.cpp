/*
 * Sells skills to roles for gold and works out which skills a role has. A request to learn or to
 * raise first searches the skill table for a row that the role may buy, and then one shared step
 * pays, records the id and adds the gains. Raising adds the better form's id and leaves the old
 * one in the list. What a role has is therefore worked out anew from that list and the table on
 * each question.
 */
#include "server/Learning.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

bool HasLearned(const Role& role, int32_t skill) { return engine::Contains(role.learnedSkills, skill); }

// Returns a matching skill that the role can learn now, or null.
const SkillData* FindLearnableSkill(const World& world, const Role& role, auto&& matches) {
    for (const auto& [id, skill] : world.data.skills) {
        // A price of 0 marks a skill that isn't for sale. Skills for everybody carry a job of
        // their own, so this comparison leaves them out, too.
        if (skill.price > 0 && skill.job == role.job && skill.level <= role.Get(QEND::eaLevel) && matches(skill))
            return &skill;
    }
    return nullptr;
}

LearnResult Learn(const World& world, Role& role, const SkillData* skill) {
    // A search without a match arrives here as null. Both checks stand before the payment, so that
    // nobody pays twice for the same id.
    if (!skill || HasLearned(role, skill->id)) return LEARN_NONE;
    if (!SpendGold(role, skill->price)) return LEARN_TOO_POOR;
    role.learnedSkills.push_back(skill->id);
    AddAttributes(world, role, skill->gains);
    return LEARN_OK;
}

// Sends the skills again after a refusal: a game that asks for what its player has already has missed an answer.
void ResendSkillsIfRefused(const World& world, const Role& role, int32_t result) {
    if (result == LEARN_NONE) SendSkills(world, role);
}

// Follows the chain of better forms from `id`. If 11 raises 10 and 12 raises 11, a role with 10
// and gold for both ends with OldID 10, NewID 12 and LEARN_OK.
void Raise(const World& world, Client& client, int32_t id, bool repeatedly) {
    Role& role = *client.role;
    QEND::MsgData_sSkillLevelUp reply;
    reply.OldID = reply.NewID = id;
    const SkillData* old = engine::Find(world.data.skills, id);
    // A form that is already bettered no longer counts as known, so a chain can only go on from
    // its newest form.
    reply.Result = old && KnowsSkill(world, role, *old) ? LEARN_OK : LEARN_NONE;
    while (reply.Result == LEARN_OK) {
        const SkillData* next =
            FindLearnableSkill(world, role, [&](const SkillData& skill) { return skill.raises == reply.NewID; });
        const LearnResult result = Learn(world, role, next);
        // NewID moves on with each purchase, and the next search starts from it. A refusal is
        // reported only while NewID is still `id`: after one purchase, running out of gold just
        // ends the loop.
        if (result == LEARN_OK)
            reply.NewID = next->id;
        else if (reply.NewID == id)
            reply.Result = result;
        if (result != LEARN_OK || !repeatedly) break;
    }
    client.Send(NetMsgDef::S_SKILL_LEVEL_UP_RESULT, reply);
    ResendSkillsIfRefused(world, role, reply.Result);
}

}  // namespace

bool KnowsSkill(const World& world, const Role& role, const SkillData& skill) {
    if (skill.isMagicKeySkill) return role.look.magicKey != 0;
    constexpr int32_t everybody = -1;
    if (skill.job != role.job && skill.job != everybody) return false;
    if (skill.requiredVipLevel > role.Get(QEND::eaVipLevel) || (skill.map && skill.map != role.place.map)) return false;
    // Looks one step up the chain only. With 10, 11 and 12 all learned, 11 hides 10 and 12 hides
    // 11, which needs the older ids to stay in the list.
    const bool isBettered = std::ranges::any_of(role.learnedSkills, [&](int32_t id) {
        const SkillData* better = engine::Find(world.data.skills, id);  // the tables may lack it today
        return better && better->raises == skill.id;
    });
    // Skills of his own profession are on his buttons before these open, so he has them from the first level on.
    const bool isOpen = skill.job == role.job || skill.level <= role.Get(QEND::eaLevel);
    return isOpen && !isBettered && (skill.price == 0 || HasLearned(role, skill.id));
}

void LearnSkill(World& world, Client& client, const QEND::MsgData_cSkillLearn& request) {
    QEND::MsgData_sSkillLearnResult reply;
    reply.ID = request.ID;
    // Skills that raise another are left out here, as they have to pass the check in Raise that
    // the role has the form below.
    reply.Result = Learn(world, *client.role, FindLearnableSkill(world, *client.role, [&](const SkillData& skill) {
                             return skill.id == request.ID && !skill.raises;
                         }));
    client.Send(NetMsgDef::S_SKILL_LEARN_RESULT, reply);
    ResendSkillsIfRefused(world, *client.role, reply.Result);
}

void RaiseSkill(World& world, Client& client, const QEND::MsgData_cSkillLevelUp& request) {
    Raise(world, client, request.ID, false);
}

void RaiseSkillRepeatedly(World& world, Client& client, const QEND::MsgData_cSkillFastLevelUp& request) {
    Raise(world, client, request.ID, true);
}

}  // namespace sample
