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

    // Reads a tree, which Step runs from now on, from its beginning. If the text can't be read, that is logged, the
    // agent has no tree, and this returns false.
    bool LoadTree(std::string_view text);
    void UnloadTree() { tree_ = nullptr; }
    // Runs one step of the tree. Returns Invalid without a tree.
    BehaviorStatus Step();

private:
    std::unique_ptr<BehaviorTree> tree_;
};

}  // namespace engine
