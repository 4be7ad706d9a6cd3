#include "engine/behavior/BehaviorAgent.h"

namespace engine {

void BehaviorAgent::Describe(Type<BehaviorAgent>& type) { type.Base<Component>().Method("Init", &BehaviorAgent::Init); }

bool BehaviorAgent::LoadTree(std::string_view) { return false; }
void BehaviorAgent::SetTree(std::string_view) {}
void BehaviorAgent::UnloadTree(std::string_view) {}
BehaviorStatus BehaviorAgent::Step() { return BehaviorStatus::Invalid; }

}  // namespace engine
