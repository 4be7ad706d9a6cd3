// Behaviour trees run step by step, and a wrong one says where it is wrong.
#include "engine/behavior/BehaviorAgent.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "LogLines.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

// An agent that notes its calls, and returns the results that the test has set.
class Worker : public BehaviorAgent {
public:
    // Trees call methods by the names registered here, so a method that is not listed cannot be
    // used in a tree.
    static void Describe(Type<Worker>& type) {
        type.Base<BehaviorAgent>().Methods<&Worker::Do, &Worker::Choose, &Worker::Is, &Worker::Fail>();
    }

    BehaviorStatus Do(int32_t what) {
        done += std::to_string(what) + " ";
        // An action without a set answer succeeds, so tests set only the answers that matter.
        return answers.contains(what) ? answers[what] : BehaviorStatus::Success;
    }
    int32_t Choose() { return choice; }
    bool Is() const { return fact; }
    BehaviorStatus Fail() { throw std::runtime_error("no"); }

    std::string done;
    std::map<int32_t, BehaviorStatus> answers;
    int32_t choice = 7;
    bool fact = true;
};

class BehaviorTrees : public testing::Test {
protected:
    // Clears the notes, so each check sees just the calls since the one before.
    std::string Done() { return std::exchange(worker->done, ""); }

    Runtime runtime;
    Worker* worker = runtime.Create()->AddComponent<Worker>();
};

using enum BehaviorStatus;

TEST_F(BehaviorTrees, ContinueAtRunningAction) {
    // One round of the outer loop ends a step at the latest, so Step returns Running as long as
    // the loop goes on.
    ASSERT_TRUE(worker->LoadTree(R"(
until failure        # as long as it is
  sequence
    if Is
    always
      selector
        sequence
          skill = Choose
          Do 1
          Do skill
          wait 100
          Do 2
        Do 3
)"));
    worker->answers[7] = Running;
    EXPECT_EQ(worker->Step(), Running);
    EXPECT_EQ(worker->Step(), Running);
    // The second step goes straight back to the running action: neither Choose nor Do 1 is called
    // again.
    EXPECT_EQ(Done(), "1 7 7 ");
    worker->answers[7] = Success;
    EXPECT_EQ(worker->Step(), Running);
    // Twice 0.06 seconds is needed to pass the 100 milliseconds; after the first the tree still
    // waits.
    runtime.Step(0.06);
    EXPECT_EQ(worker->Step(), Running);
    EXPECT_EQ(Done(), "7 ") << "it waits";
    runtime.Step(0.06);
    EXPECT_EQ(worker->Step(), Running);
    EXPECT_EQ(Done(), "2 ");

    // Do 7 fails, so the selector tries Do 3, which fails as well. The node always hides that
    // failure from the loop, which therefore goes on.
    worker->answers[7] = Failure;
    worker->answers[3] = Failure;
    EXPECT_EQ(worker->Step(), Running);
    EXPECT_EQ(Done(), "1 7 3 ") << "the next choice";
    // The condition stands outside always, so its failure reaches the loop and ends it.
    worker->fact = false;
    EXPECT_EQ(worker->Step(), Failure);
    worker->UnloadTree();
    EXPECT_EQ(worker->Step(), Invalid);
}

TEST_F(BehaviorTrees, ThrowingMethodCountsAsFailure) {
    LogLines log;
    // Fail throws, which logs one line and lets the selector move on to its next child. That one
    // repeats until Is returns false.
    ASSERT_TRUE(worker->LoadTree("selector\n  Fail\n  until success\n    if not Is"));
    EXPECT_EQ(worker->Step(), Running);
    EXPECT_EQ(log.Take().size(), 1u);
    worker->fact = false;
    EXPECT_EQ(worker->Step(), Success);
}

TEST_F(BehaviorTrees, InvalidTreesAreRejectedWithReason) {
    LogLines log;
    const struct {
        const char *tree, *problem;
    } cases[] = {{"", "the tree is empty"},
                 {"sequence", "line 1: this needs lines below it"},
                 {"sequence\n   Do 1", "line 2: wrong indentation"},
                 {"Do 1\nDo 2", "line 2: wrong indentation"},
                 {"Do 1\n  Do 2", "line 2: only sequence, selector, until and always can"},
                 {"always\n  Do 1\n  Do 2", "line 1: this can have one node below it"},
                 {"sequence\n  Do\n", "line 2: wrong number of arguments; Do takes 1"},
                 {"Do 1 2", "wrong number of arguments"},
                 {"Do skill", "skill has no value"},
                 {"Dance", "there is no method Dance"},
                 {"wait", "milliseconds"},
                 {"if not", "a method is missing"}};
    // Each wrong tree must log exactly one line with its reason, and leave the agent without a
    // tree to step.
    for (const auto& each : cases) {
        EXPECT_FALSE(worker->LoadTree(each.tree)) << each.tree;
        EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr(each.problem))) << each.tree;
        EXPECT_EQ(worker->Step(), Invalid);
    }
}

}  // namespace
}  // namespace engine
