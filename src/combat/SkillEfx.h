// What several parts of a skill do with effects and with things that break.
#pragma once

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class EfxAttachActionPool;

struct SkillEfx {
    // Puts the parts of an effect that belong on the caster's body there, and has his likenesses follow him.
    static void PutOnBody(engine::SceneObject& effect, const ActorObj& caster);
    // What the blow leaves behind for a while, as the skill's row has it; none without it.
    static EfxAttachActionPool* Leave(const ConfigRow& action, const ActorObj* caster, engine::Transform& at);
    // Its particles too, which go by a size of their own.
    static void Scale(engine::SceneObject& effect, float scale);
    // A copy of a template that is not out of a pool, turned like the caster; none when it cannot be had.
    static engine::SceneObject* Mark(const std::string& path, const ActorObj& caster, const engine::Vec3& position);
    // A warning on the ground in the colour of what hurts no friend.
    static std::string Friendly(const std::string& warning);
    // Breaks the things that it `meets`, if the caster is the main player.
    static void BreakThings(ActorObj& caster, int32_t weight,
                            const std::function<bool(engine::Transform& thing)>& meets);
};

}  // namespace QEND
