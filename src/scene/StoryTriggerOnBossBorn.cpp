/*
 * Passes the news of a boss on to the triggers, which enter a shared list in OnCreated and leave
 * it in OnDestroyed. One listener, added by CheckRegister, serves them all.
 */
#include "scene/StoryTriggerOnBossBorn.h"

#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/object/Runtime.h"
#include "engine/sequence/Sequencer.h"

namespace QEND {
namespace {

struct BossStories {
    bool isRegister = false;
    std::vector<engine::Ref<StoryTriggerOnBossBorn>> triggerList;
};

BossStories& Stories() { return engine::Shared<BossStories>(); }

}  // namespace

void StoryTriggerOnBossBorn::Describe(engine::Type<StoryTriggerOnBossBorn>& type) {
    type.Base<engine::Component>()
        .Statics<&StoryTriggerOnBossBorn::CheckRegister>()
        .Methods<&StoryTriggerOnBossBorn::OnBoss>();
}

void StoryTriggerOnBossBorn::CheckRegister() {
    // Further calls must not add another listener, or each boss would start every story twice.
    if (std::exchange(Stories().isRegister, true)) return;
    CoreEntry::gEventMgr()->AddListener(GE_FuBen_BossRefresh, EventMgr::EventFunction(&OnBossBornEvent), false);
}

void StoryTriggerOnBossBorn::OnBossBornEvent(GameEvent, EventParameter*) {
    // Goes through a copy, because a story may create or destroy triggers and so change the list
    // during the loop. Those destroyed meanwhile are skipped, and a failure in one doesn't keep
    // the others from playing.
    const auto triggers = Stories().triggerList;
    for (const auto& trigger : triggers) {
        if (trigger) engine::RunAndLogFailure("the story of a boss", [&] { trigger->OnBoss(); });
    }
}

void StoryTriggerOnBossBorn::OnBoss() {
    if (auto* sequence = GetComponent<engine::Sequencer>()) sequence->PlayWithCountLimit();
}

void StoryTriggerOnBossBorn::OnCreated() { Stories().triggerList.emplace_back(this); }
void StoryTriggerOnBossBorn::OnDestroyed() { std::erase(Stories().triggerList, engine::Ref(this)); }

}  // namespace QEND
