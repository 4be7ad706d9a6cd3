/*
 * Checks a map that iterates in the order of insertion while it still finds entries by key.
 * Overwriting keeps an entry's place, and erasing and inserting again moves it to the end.
 */
#include "engine/text/OrderedMap.h"

#include <gmock/gmock.h>

#include <string>

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::Pair;

using Map = OrderedMap<std::string, int>;

TEST(OrderedMap, KeepsTheOrderOfInsertion) {
    // The second "a" adds no entry and does not move the first.
    Map map = {{"c", 1}, {"a", 2}, {"b", 3}, {"a", 9}};
    map["c"] = 4;
    map.insert_or_assign("a", 5);
    EXPECT_THAT(map, ElementsAre(Pair("c", 4), Pair("a", 5), Pair("b", 3)));

    EXPECT_EQ(map.erase("c"), 1u);
    EXPECT_EQ(map.erase("c"), 0u);
    map["c"] = 6;
    EXPECT_THAT(map, ElementsAre(Pair("a", 5), Pair("b", 3), Pair("c", 6)));
    EXPECT_EQ(map.at("b"), 3);
    EXPECT_EQ(map.find("x"), map.end());
    EXPECT_THROW(map.at("x"), std::out_of_range);
}

TEST(OrderedMap, ErasingDuringIterationIsSafe) {
    OrderedMap<int, int> map;
    // 7 and 100 share no factor, so the keys are 0 to 99, each once, in mixed order.
    for (int i = 0; i < 100; ++i) map[i * 7 % 100] = i;
    // This reference must survive 99 erasures, so entries may not move in memory.
    int& remaining = map[50];
    for (auto entry = map.begin(); entry != map.end();)
        entry = entry->first == 50 ? std::next(entry) : map.erase(entry);
    EXPECT_EQ(map.size(), 1u);
    EXPECT_EQ(&remaining, &map.at(50));
}

TEST(OrderedMap, CopiesAndMovesAreIndependent) {
    Map map = {{"a", 1}, {"b", 2}};
    Map copy = map;
    // The lookup of the copy must lead to its own entries, not to those of the source.
    map.erase("a");
    map["b"] = 7;
    EXPECT_THAT(copy, ElementsAre(Pair("a", 1), Pair("b", 2)));
    EXPECT_EQ(copy.at("b"), 2);

    Map moved = std::move(copy);
    moved["c"] = 3;
    EXPECT_EQ(moved.at("a"), 1);
    moved = map;
    EXPECT_EQ(moved, map);
    EXPECT_FALSE(moved.contains("c"));
}

}  // namespace
}  // namespace engine
