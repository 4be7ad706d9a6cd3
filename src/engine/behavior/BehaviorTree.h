// The decisions of an agent as data. A tree is a text with one node in each line; the children of a node stand below
// it, indented by two more blanks:
//
//     until failure
//       sequence
//         if not IsDeath
//         always
//           selector
//             sequence
//               skill = ChooseSkill
//               Attack 2 skill
//             Stand
//
// `sequence` runs its children one after another until one fails, `selector` until one succeeds. `until failure` and
// `until success` run their child once in each step, until it ends so. `always` succeeds when its child has ended, in
// whatever way. `wait 500` takes 500 milliseconds. All other lines call a method of the agent. `if` and `if not` take
// its result as true or false; a method alone returns how its work is going, as a BehaviorStatus; `name = ...` keeps
// the result under this name. Arguments are whole numbers and the names of kept results. The rest of a line behind #
// is a comment.
#pragma once

#include <string_view>
#include <vector>

#include "engine/object/Object.h"
#include "engine/type/Type.h"

namespace engine {

// How a step of a behaviour tree has ended, or a method that it calls: `Running` goes on in the next step, `Invalid`
// means that there is no tree.
enum class BehaviorStatus : int32_t { Invalid = 0, Success = 1, Failure = 2, Running = 3 };

class BehaviorTree {
public:
    // Reads a tree for agents of the class `agent`, whose described methods it calls. Throws ParseError, with the line.
    BehaviorTree(std::string_view text, const TypeInfo& agent);

    // Runs one step, which goes on where the last one stopped. `now` is in seconds. Does not allocate.
    BehaviorStatus Step(Object& agent, double now) { return RunNode(0, agent, now); }

private:
    static constexpr size_t maxArguments = 3;
    static constexpr int16_t noVariable = -1;

    enum class Kind : uint8_t {
        Sequence,
        Selector,
        UntilFailure,
        UntilSuccess,
        Always,
        Wait,
        Condition,
        Action,
        Assign
    };
    struct Argument {
        int64_t number = 0;
        int16_t variable = noVariable;
    };
    struct Node {
        Kind kind = Kind::Sequence;
        bool expected = true;            // the result with which a condition succeeds
        int16_t variable = noVariable;   // index of the variable that keeps the result
        uint32_t endIndex = 0;           // index behind its last descendant
        double wait = 0;                 // seconds
        const Member* method = nullptr;  // of the agent; null for nodes that call none
        std::array<Argument, maxArguments> arguments;
        uint32_t runningChild = 0;  // the child that runs; 0: none
        double waitStart = -1;      // when a wait began; below 0: it has not
    };

    void ReadNode(std::string_view line, const TypeInfo& agent);
    int16_t RequireVariable(std::string_view name, bool mayAdd);
    BehaviorStatus RunNode(uint32_t nodeIndex, Object& agent, double now);
    // Runs the children one after another, as long as they end with `continueStatus`.
    BehaviorStatus RunChildren(uint32_t nodeIndex, BehaviorStatus continueStatus, Object& agent, double now);
    Value Call(const Node& node, Object& agent) const;

    std::vector<Node> nodes_;
    std::vector<std::string> names_;
    std::vector<int64_t> variables_;
};

}  // namespace engine
