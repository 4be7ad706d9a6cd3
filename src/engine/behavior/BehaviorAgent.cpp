/*
 * Lets a component own one behaviour tree, reads it against the component's described methods and
 * steps it by the runtime's clock.
 */
#include "engine/behavior/BehaviorAgent.h"

#include "engine/object/Runtime.h"

namespace engine {

void BehaviorAgent::Describe(Type<BehaviorAgent>& type) { type.Base<Component>().Methods<&BehaviorAgent::Init>(); }

bool BehaviorAgent::LoadTree(std::string_view text) {
    // Goes first, so that a failed reading leaves no old tree behind.
    tree_ = nullptr;
    RunAndLogFailure("reading a behaviour tree", [&] { tree_ = std::make_unique<BehaviorTree>(text, GetType()); });
    return tree_ != nullptr;
}

BehaviorStatus BehaviorAgent::Step() {
    return tree_ ? tree_->Step(*this, Runtime::Current().Time().time) : BehaviorStatus::Invalid;
}

}  // namespace engine
