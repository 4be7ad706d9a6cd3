// The base of components that behaviour trees steer: the trees call its described methods by name.
#pragma once

#include <memory>
#include <string_view>

#include "engine/behavior/BehaviorTree.h"
#include "engine/object/Component.h"

namespace engine {

class BehaviorAgent : public Component {
public:
    static void Describe(Type<BehaviorAgent>& type);

    virtual void Init() {}

    // What Step runs from now on, from its beginning. One that can't be read is logged, and there is none then.
    bool LoadTree(std::string_view text);
    void UnloadTree() { tree_ = nullptr; }
    // Invalid without a tree.
    BehaviorStatus Step();

private:
    std::unique_ptr<BehaviorTree> tree_;
};

}  // namespace engine
