// Decisions as data. A tree is a text with one node a line, its children indented below it by two more blanks:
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
// `sequence` goes on while its children succeed, `selector` up to the first that does. `until failure` and `until
// success` run their child again, once a step; `always` succeeds with any end of its child. `wait 500` takes half a
// second. `if` and `if not` ask the agent something; a name with a capital letter has it do something and say how that
// goes; `name = ...` keeps the answer. Arguments are whole numbers and kept answers. What stands behind # is a comment.
#pragma once

#include <string_view>
#include <vector>

#include "engine/object/Object.h"
#include "engine/type/Type.h"

namespace engine {

enum class BehaviorStatus : int32_t { Invalid = 0, Success = 1, Failure = 2, Running = 3 };

class BehaviorTree {
public:
    // For agents of the class `agent`, whose described methods it calls. Throws ParseError, with the line.
    BehaviorTree(std::string_view text, const TypeInfo& agent);

    // Goes on from where the last step stopped. `now` is in seconds. Does not allocate.
    BehaviorStatus Step(Object& agent, double now) { return Run(0, agent, now); }

private:
    static constexpr size_t mostArguments = 3;
    static constexpr int16_t none = -1;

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
        int16_t variable = none;
    };
    struct Node {
        Kind kind = Kind::Sequence;
        bool expected = true;            // of a condition
        int16_t variable = none;         // that an answer is kept in
        uint32_t end = 0;                // behind its last descendant
        double wait = 0;                 // seconds
        const Member* method = nullptr;  // of the agent
        std::array<Argument, mostArguments> arguments;
        uint32_t running = 0;  // the child that runs; 0: none
        double since = -1;     // when a wait began; below 0: it has not
    };

    void Read(std::string_view line, const TypeInfo& agent);
    int16_t Variable(std::string_view name, bool isNew);
    BehaviorStatus Run(uint32_t at, Object& agent, double now);
    // Children one after another while they end with `goesOn`.
    BehaviorStatus RunChildren(uint32_t at, BehaviorStatus goesOn, Object& agent, double now);
    Value Call(const Node& node, Object& agent) const;

    std::vector<Node> nodes_;
    std::vector<std::string> names_;
    std::vector<int64_t> variables_;
};

}  // namespace engine
