/*
 * Turns the text of a behaviour tree into a flat array of nodes, in the order of the lines, and
 * steps through it. The children of a node start right behind it and end at its endIndex, so
 * running skips a whole subtree by jumping to that index. The constructor reads each line with
 * ReadNode and then checks the shape of the tree, on which RunNode and RunChildren rely without
 * checks of their own. Progress and kept results live in the tree itself, so two agents can't
 * share one without mixing them up.
 */
#include "engine/behavior/BehaviorTree.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"

namespace engine {

using Status = BehaviorStatus;

// --- Reading

BehaviorTree::BehaviorTree(std::string_view text, const TypeInfo& agent) {
    std::vector<uint32_t> parents;  // by depth: the node that was read last there
    std::vector<int> lineNumbers;   // by node
    int lineNumber = 0;
    for (std::string_view line : Split(text, '\n')) {
        ++lineNumber;
        line = line.substr(0, line.find('#'));
        const size_t blanks = line.find_first_not_of(' ');
        if (blanks == line.npos) continue;
        try {
            const size_t depth = blanks / 2;
            // A line may be at most one level deeper than the line before: below a first line
            // without blanks, two blanks are depth 1 and fine, four are depth 2 and refused. A
            // second line at depth 0 is refused because Step starts at node 0 and would never
            // reach it.
            if (blanks % 2 != 0 || depth > parents.size() || (depth == 0 && !nodes_.empty()))
                throw ParseError("wrong indentation; write two blanks more than in the line that it belongs to");
            parents.resize(depth);
            // Relies on the order of Kind: everything from Wait on is a leaf.
            if (depth > 0 && nodes_[parents.back()].kind >= Kind::Wait)
                throw ParseError("only sequence, selector, until and always can have lines below them");
            // ReadNode appends the node, so the present size is the index that it will get.
            parents.push_back(static_cast<uint32_t>(nodes_.size()));
            lineNumbers.push_back(lineNumber);
            ReadNode(Trim(line), agent);
            // Moves the end of the new node and of all nodes above it. With A, then B and C both
            // below A, A ends at 3, B stays at 2 and C ends at 3.
            for (uint32_t node : parents) nodes_[node].endIndex = static_cast<uint32_t>(nodes_.size());
        } catch (const ParseError& wrong) {
            throw ParseError("line " + std::to_string(lineNumber) + ": " + wrong.what());
        }
    }
    for (uint32_t i = 0; i < nodes_.size(); ++i) {
        const Node& node = nodes_[i];
        const bool takesOneChild = node.kind >= Kind::UntilFailure && node.kind <= Kind::Always;
        const std::string line = "line " + std::to_string(lineNumbers[i]) + ": ";
        if (node.kind < Kind::Wait && node.endIndex == i + 1)
            throw ParseError(line + "this needs lines below it, indented by two blanks");
        // The only child has to end where its parent ends; otherwise a sibling follows it. Node i
        // + 1 exists, since the check before has refused nodes without children.
        if (takesOneChild && nodes_[i + 1].endIndex != node.endIndex)
            throw ParseError(line + "this can have one node below it; put a sequence or selector between them");
    }
    if (nodes_.empty()) throw ParseError("the tree is empty");
    // Sized once here, so that steps need no memory. A variable whose assignment was skipped at
    // run time reads as 0.
    variables_.resize(names_.size());
}

void BehaviorTree::ReadNode(std::string_view line, const TypeInfo& agent) {
    static constexpr std::pair<std::string_view, Kind> words[] = {{"sequence", Kind::Sequence},
                                                                  {"selector", Kind::Selector},
                                                                  {"until failure", Kind::UntilFailure},
                                                                  {"until success", Kind::UntilSuccess},
                                                                  {"always", Kind::Always}};
    // The reference stays valid because nothing else is appended to nodes_ in this method.
    Node& node = nodes_.emplace_back();
    if (auto word = std::ranges::find(words, line, &std::pair<std::string_view, Kind>::first);
        word != std::end(words)) {
        node.kind = word->second;
        return;
    }
    std::vector<std::string_view> parts = Split(line, ' ');
    // Several blanks between two words count as one.
    std::erase(parts, "");
    auto next = parts.begin();
    auto skipWord = [&](std::string_view word) { return next != parts.end() && *next == word && (++next, true); };
    if (skipWord("wait")) {
        if (parts.size() != 2) throw ParseError("wait needs a time in milliseconds, such as wait 500");
        node.kind = Kind::Wait;
        // Step gets its time in seconds, so wait 500 is kept as 0.5.
        node.wait = Parse<double>(*next) * 0.001;
        return;
    }
    if (skipWord("if")) {
        node.kind = Kind::Condition;
        node.expected = !skipWord("not");
    } else if (parts.size() > 2 && parts[1] == "=") {
        node.kind = Kind::Assign;
        // The name is known before the arguments are read, so a line can use its own last result,
        // as in n = Next n, where n is 0 at first.
        node.variable = RequireVariable(parts[0], true);
        next += 2;
    } else {
        node.kind = Kind::Action;
    }
    if (next == parts.end()) throw ParseError("a method is missing");
    node.method = agent.Find(*next);
    if (!node.method || node.method->kind != Member::Kind::Method)
        throw ParseError("there is no method " + std::string(*next));
    // Also moves `next` from the method's name to the first argument.
    const auto count = static_cast<size_t>(parts.end() - ++next);
    // Keeps the loop below, and the array in Call, within maxArguments.
    if (count != node.method->argumentCount || count > maxArguments)
        throw ParseError("wrong number of arguments; " + std::string(node.method->name) + " takes " +
                         std::to_string(node.method->argumentCount));
    for (Argument* argument = node.arguments.data(); next != parts.end(); ++next, ++argument) {
        // Numbers come first, so a kept result with a name such as 5 can't be used as an argument.
        if (auto number = TryParse<int64_t>(*next))
            argument->number = *number;
        else
            argument->variable = RequireVariable(*next, false);
    }
}

int16_t BehaviorTree::RequireVariable(std::string_view name, bool mayAdd) {
    auto found = std::ranges::find(names_, name);
    if (found == names_.end()) {
        if (!mayAdd)
            throw ParseError(std::string(name) + " has no value; give it one in a line above, with " +
                             std::string(name) + " = ...");
        // Adding may move the names, so the iterator is taken anew. Names are only appended, so
        // indices handed out before stay right.
        found = names_.emplace(found, name);
    }
    return static_cast<int16_t>(found - names_.begin());
}

// --- Running

Value BehaviorTree::Call(const Node& node, Object& agent) const {
    Value arguments[maxArguments];
    for (size_t i = 0; i < node.method->argumentCount; ++i) {
        const Argument& argument = node.arguments[i];
        // Variables are read at the time of the call, so the method gets the latest result.
        arguments[i] = ToValue(argument.variable == noVariable ? argument.number : variables_[argument.variable]);
    }
    return node.method->Call(&agent, arguments);
}

BehaviorStatus BehaviorTree::RunChildren(uint32_t nodeIndex, Status continueStatus, Object& agent, double now) {
    Node& node = nodes_[nodeIndex];
    // Goes on with the child that was running, without repeating the ones before it. 0 can stand
    // for none because node 0 is the root and nobody's child.
    uint32_t child = node.runningChild != 0 ? node.runningChild : nodeIndex + 1;
    // Cleared before the children run, so that after any end other than Running the next step
    // begins with the first child.
    node.runningChild = 0;
    while (child < node.endIndex) {
        const Status status = RunNode(child, agent, now);
        if (status == Status::Running) node.runningChild = child;
        if (status != continueStatus) return status;
        child = nodes_[child].endIndex;
    }
    // All children ended this way: a sequence has succeeded, a selector has failed.
    return continueStatus;
}

BehaviorStatus BehaviorTree::RunNode(uint32_t nodeIndex, Object& agent, double now) {
    Node& node = nodes_[nodeIndex];
    switch (node.kind) {
        case Kind::Sequence:
            return RunChildren(nodeIndex, Status::Success, agent, now);
        case Kind::Selector:
            return RunChildren(nodeIndex, Status::Failure, agent, now);
        case Kind::UntilFailure:
            // Any other end of the child becomes Running, so the child starts again in the next
            // step and never twice in one step.
            return RunNode(nodeIndex + 1, agent, now) == Status::Failure ? Status::Failure : Status::Running;
        case Kind::UntilSuccess:
            return RunNode(nodeIndex + 1, agent, now) == Status::Success ? Status::Success : Status::Running;
        case Kind::Always:
            return RunNode(nodeIndex + 1, agent, now) == Status::Running ? Status::Running : Status::Success;
        case Kind::Wait:
            // The time counts from the step that first gets here: wait 500 reached at 10.0 runs
            // until a step at 10.5 or later. Resetting the start to -1 lets the node wait again
            // when it is next reached.
            if (node.waitStart < 0) node.waitStart = now;
            if (now - node.waitStart < node.wait) return Status::Running;
            node.waitStart = -1;
            return Status::Success;
        default:
            break;
    }
    // A node fails if the agent's method throws.
    Status status = Status::Failure;
    RunAndLogFailure("behaviour tree", [&] {
        const Value answer = Call(node, agent);
        if (node.kind == Kind::Condition) {
            status = FromValue<bool>(answer) == node.expected ? Status::Success : Status::Failure;
        } else if (node.kind == Kind::Assign) {
            // Whatever the value is, even 0, the node succeeds; only an exception makes it fail.
            variables_[node.variable] = answer.ToInt();
            status = Status::Success;
        } else {
            status = static_cast<Status>(answer.ToInt());
        }
    });
    return status;
}

}  // namespace engine
