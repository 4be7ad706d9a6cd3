// Looking something up by a field, a key or a test.
#include "engine/base/Find.h"

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

namespace engine {
namespace {

struct Item {
    int id;
    std::string name;
};

TEST(Find, ReturnsElementOrNull) {
    std::vector<Item> items{{1, "apple"}, {2, "herb"}, {2, "stone"}};
    // Two items have the id 2 and the first is returned. The pointer leads into the vector, so the
    // new name is stored there.
    Find(items, 2, &Item::id)->name = "root";
    EXPECT_EQ(items[1].name, "root");
    EXPECT_EQ(Find(items, 3, &Item::id), nullptr);
    EXPECT_EQ(FindIf(items, [](const Item& item) { return item.name > "s"; }), &items[2]);
    EXPECT_TRUE(Contains(items, "stone", &Item::name));
    EXPECT_FALSE(Contains(items, "herb", &Item::name));
}

TEST(Find, SkipsNullPointers) {
    // The herb has the id 0 on purpose: a null entry must be passed over, not taken for an item
    // with the id 0.
    Item apple{1, "apple"}, herb{0, "herb"};
    const std::vector<Item*> items{nullptr, &apple, &herb};
    EXPECT_EQ(Find(items, 0, &Item::id), &herb);
    EXPECT_EQ(Find(items, 7, &Item::id), nullptr);
}

TEST(Find, ReturnsMapValuesByKey) {
    std::map<int, Item> items{{5, {1, "apple"}}};
    EXPECT_EQ(Find(items, 5)->name, "apple");
    EXPECT_EQ(Find(items, 1), nullptr);
    const std::map<int, int> counts{{5, 3}};
    // Lookup returns a value where Find returns a pointer. For a missing key it gives the
    // fallback, or a zero value if none is named.
    EXPECT_EQ(Lookup(counts, 5), 3);
    EXPECT_EQ(Lookup(counts, 1), 0);
    EXPECT_EQ(Lookup(counts, 1, -1), -1);
}

}  // namespace
}  // namespace engine
