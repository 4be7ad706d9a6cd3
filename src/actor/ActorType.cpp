/*
 * Registers the actor kinds with the engine's type description, one name for each value listed.
 * The names are plain strings, so renaming an enumerator leaves its registered name as it was.
 */
#include "actor/ActorType.h"

namespace QEND {

void Describe(engine::Type<ActorType>& type) {
    type.Name("AT_NONE", AT_NONE)
        .Name("AT_LOCAL_PLAYER", AT_LOCAL_PLAYER)
        .Name("AT_MONSTER", AT_MONSTER)
        .Name("AT_BOSS", AT_BOSS)
        .Name("AT_NPC", AT_NPC)
        .Name("AT_PVP_PLAYER", AT_PVP_PLAYER)
        .Name("AT_TRAP", AT_TRAP)
        .Name("AT_BROKED", AT_BROKED)
        .Name("AT_NON_ATTACK", AT_NON_ATTACK)
        .Name("AT_AVATAR", AT_AVATAR)
        .Name("AT_REMOTE_PLAYER", AT_REMOTE_PLAYER)
        .Name("AT_SCENE_BUFF", AT_SCENE_BUFF)
        .Name("AT_MECHANICS", AT_MECHANICS)
        .Name("AT_PET", AT_PET);
}

}  // namespace QEND
