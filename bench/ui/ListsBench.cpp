// A list is as quick with 100,000 rows as with 100, and scrolls without asking for memory.
#include "Compare.h"
#include "engine/object/Runtime.h"
#include "ui/LTableView.h"

namespace Lui {
namespace {

// A view 300 wide and 600 high over rows of 40, so that 600 / 40 = 15 rows fill it, however many
// there are.
class List {
public:
    explicit List(int32_t rows) {
        Make("cell_tpl", &Make("container", &view_), {10, 10});
        table_ = view_.AddComponent<LTableView>();
        table_->direction = ScrollDirection::VERTICAL;
        table_->cellsSize = {300, 40};
        table_->cellsCount = rows;
        // Leaves the cells as they are, so that the table's own work is measured and not the
        // filling of rows.
        table_->SetCellHandle([](int32_t, engine::SceneObject*) {});
    }
    void Open() { table_->reloadData(); }
    bool Shows(int32_t row) const { return table_->cellAtIndex(row) != nullptr; }
    // Moves by 7 with each call: 7, 14 and so on up to 903, then back to 0, a cycle of 130 calls.
    void Scroll() {
        scrollOffset_ = scrollOffset_ > 900 ? 0 : scrollOffset_ + 7;
        table_->setContentOffset(
            {0, engine::RectTransform::GetOrConvert(view_).Size().y - 40 * table_->cellsCount + scrollOffset_});
    }

private:
    engine::SceneObject& Make(const char* name, engine::SceneObject* parent, engine::Vec2 size = {300, 600}) {
        engine::SceneObject& made = *engine::Runtime::Current().Create(name);
        auto& rect = engine::RectTransform::GetOrConvert(made);
        if (parent) rect.SetParent(&parent->GetTransform(), false);
        rect.SetSize(size);
        return made;
    }

    // Made before the constructor's body runs. `Make` uses no other member, but needs a current
    // runtime.
    engine::SceneObject& view_ = Make("view", nullptr);
    LTableView* table_;
    float scrollOffset_ = 0;
};

TEST(Lists, CostOnlyVisibleRows) {
    // Comes before the lists, which create their objects in it.
    engine::Runtime runtime;
    List small(100), large(100000);
    EXPECT_LE(MeasureRatio(
                  "a list of 100,000 rows opens", [&] { small.Open(); }, [&] { large.Open(); }),
              2);
    // Rows 0 to 14 fill the view, and row 15 begins right at its edge and still has a cell.
    EXPECT_TRUE(large.Shows(0) && large.Shows(15) && !large.Shows(99));
    // More than two whole cycles, so the counted step comes after each position has been visited.
    for (int i = 0; i < 300; ++i) large.Scroll();
    EXPECT_EQ(CountAllocations([&] { large.Scroll(); }), 0);
}

}  // namespace
}  // namespace Lui
