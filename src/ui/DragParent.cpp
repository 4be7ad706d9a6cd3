/*
 * Keeps children only for the entries near the view of a scroll view. Init() stores the entries,
 * sizes the content and makes the first children, at once or through a task that makes one in each
 * frame. From then on each change of the scroll view leads to CheckMoveItem(), which gives
 * children that are far away back to the pool and has AddChildForEntry() place and fill others for
 * the entries that come near. The steps share the pool's active group, the slot sizes and
 * mDataDic, so Init() has to come before them.
 */
#include "ui/DragParent.h"

#include <algorithm>

#include "core/Log.h"
#include "core/LuaBehaviour.h"

namespace QEND {

using engine::Vec2;

void BaseDragChild::Describe(engine::Type<BaseDragChild>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&BaseDragChild::mIndex, &BaseDragChild::mDataIndex>()
        .Methods<&BaseDragChild::Init, &BaseDragChild::UpdateData>();
}

void LuaDragChild::Describe(engine::Type<LuaDragChild>& type) { type.Base<BaseDragChild>(); }

// Does nothing if the script, its table or the function is missing, so a script may leave out
// UpdateData.
void LuaDragChild::CallScript(const char* function, const engine::Value& data) const {
    auto script = GetComponent<LuaBehaviour>();
    auto table = script ? script->InitLua() : nullptr;
    auto call = table ? table->Get<engine::Callback<void(engine::Value)>>(function) : nullptr;
    if (call) call(data);
}

void DragParent::Describe(engine::Type<DragParent>& type) {
    using Self = DragParent;
    type.Base<engine::Component>()
        .Fields<&Self::mGrid, &Self::mUIScrollView>()
        .Methods<&Self::Init, &Self::UpdateShowData, &Self::DragCallBack, &Self::CheckMoveItem,
                 &Self::getCenterPosChild, &Self::IsDisable, &Self::IsActiveNew, &Self::TargetActiveItemDis,
                 &Self::OnMoveItem, &Self::GetNextShowItemIndex, &Self::GetBaseDragChildByDisableGroup,
                 &Self::SetItemPos, &Self::SetItemShowEnable>()
        .Properties<&Self::ActiveItemDis, &Self::DisableItemDis>()
        .ScriptOnlyFields<&Self::IsHorizontal, &Self::IsDisableHide>();
}

void DragParent::OnInitialized() {
    if (!mUIScrollView) mUIScrollView = GetComponent<engine::ScrollView>();
    if (mUIScrollView) mUIScrollView->onChange->Add({this, &DragParent::OnMove});
}

void DragParent::Init(engine::SceneObject* childPrefab, int32_t defaultNum, const Data& dataGroup, int32_t posWidth,
                      int32_t posHeight, int32_t widthNum, bool isSync, bool horizontal, bool isDisableHide) {
    // Looks up the scroll view if none is set, which the check below needs.
    EnsureInitialized();
    bool hasChildTemplate = childPrefab && childPrefab->GetComponent<BaseDragChild>();
    if (!mGrid || !mUIScrollView || !hasChildTemplate || widthNum < 1 || posWidth < 1 || posHeight < 1)
        return log::Error("{0}: a list needs a grid, a scroll view, a template with a BaseDragChild, and sizes above 0",
                          Owner().Name());
    // The task would otherwise go on adding children while the entries are exchanged.
    StopTask(m_firstEntriesTask);
    IsHorizontal = horizontal;
    // Sets the new way of hiding first, so that the old children are already put away by it.
    m_children.CleanUpActiveItem(IsDisableHide = isDisableHide);
    // Children of another template can't show the new entries, so the pool starts empty.
    if (mChildPrefab != childPrefab) m_children.Clear();
    mChildPrefab = childPrefab;
    mDataDic = dataGroup;
    mWidthNum = widthNum;
    mPosWidth = posWidth;
    mPosHeight = posHeight;
    if (auto& content = mUIScrollView->content) {
        auto entries = static_cast<int32_t>(mDataDic.size());
        // Rounds up to whole rows: 10 entries with 3 in a row give (10 + 2) / 3 = 4.
        auto lines = static_cast<float>(horizontal ? entries : (entries + widthNum - 1) / widthNum);
        Vec2 size = content->Size();
        content->SetSize(horizontal ? Vec2{lines * static_cast<float>(posWidth), size.y}
                                    : Vec2{size.x, lines * static_cast<float>(posHeight)});
    }
    mUIScrollView->Stop();
    mUIScrollView->SetPosition({0, 1});
    int32_t first = std::min(defaultNum, static_cast<int32_t>(mDataDic.size()));
    // OnEnabled() starts the task only for a count above 0, so this has to be set before the call.
    m_firstEntryCount = isSync ? first : 0;
    if (isSync) return OnEnabled();
    for (int32_t i = 0; i < first; ++i) AddChildForEntry(i);
}

// With `isSync` the first children are made one in each frame, but only while the list is active. When it is active
// again, the rest follow.
void DragParent::OnEnabled() {
    // Makes sure that no two tasks add children at the same time. The new one starts from entry 0
    // and skips those that have a child.
    StopTask(m_firstEntriesTask);
    if (m_firstEntryCount > 0 && Running()) m_firstEntriesTask = StartTask(AddFirstChildrenOverTime());
}

engine::Task DragParent::AddFirstChildrenOverTime() {
    for (int32_t i = 0; i < m_firstEntryCount; ++i) {
        if (HasChildForEntry(i)) continue;  // the player has scrolled meanwhile
        AddChildForEntry(i);
        co_await engine::NextFrame();
    }
    // Reached only when all are done; a task stopped earlier leaves the count, so that OnEnabled()
    // starts it anew.
    m_firstEntryCount = 0;
}

bool DragParent::HasChildForEntry(int32_t index) const {
    return std::ranges::any_of(m_children.ActiveItemGroup,
                               [&](const auto& child) { return child && child->mIndex == index; });
}

// `index` must be a valid index of mDataDic.
void DragParent::AddChildForEntry(int32_t index) {
    engine::Ref<BaseDragChild> child = m_children.GetActiveItem(*mGrid, *mChildPrefab, IsDisableHide);
    if (!child) return;
    SetItemPos(*child, index);
    child->mDataIndex = index;
    // Runs after the child has its place and indices, so that Init() can use them. A failure is
    // logged for this entry alone.
    engine::RunAndLogFailure(Owner().Name(), [&] { child->Init(mDataDic[index]); });
}

void DragParent::UpdateShowData(const Data& dataGroup) {
    // The children keep their mDataIndex, which fits only entries of the same number. Otherwise
    // the old ones stay.
    if (dataGroup.size() != mDataDic.size()) return log::Error("无法刷新数据，新数据长度不一样");
    mDataDic = dataGroup;
    // Goes through a copy, since UpdateData() may run a script that changes the active group.
    for (const auto& child : std::vector(m_children.ActiveItemGroup)) {
        if (child) engine::RunAndLogFailure(Owner().Name(), [&] { child->UpdateData(mDataDic[child->mDataIndex]); });
    }
}

const engine::RectTransform& DragParent::View() const {
    return mUIScrollView->viewport ? *mUIScrollView->viewport
                                   : engine::RectTransform::GetOrConvert(mUIScrollView->Owner());
}

float DragParent::ViewMiddleInList() const {
    // The middle between two opposite corners is the middle of the view, wherever its pivot lies.
    auto corners = View().Corners();
    return OffsetInList(mGrid->GetTransform().PointToLocal((corners[0] + corners[2]) / 2));
}

void DragParent::CheckMoveItem() {
    // mDataDic gets entries only after Init() has checked the sizes, so with entries SlotLength()
    // isn't 0 below.
    if (!mGrid || !mUIScrollView || mDataDic.empty()) return;
    // Finds the slots in view by the place of the view's middle in the grid.
    int32_t perLine = IsHorizontal ? 1 : mWidthNum;
    // ActiveItemDis() is half the view and one slot, so taking 1 away leaves half the view in
    // lines. For a view 400 high, slots 100 high and the middle at 1050, `line` is 10.5 and
    // `halfViewLines` 2.
    float line = ViewMiddleInList() / SlotLength(), halfViewLines = ActiveItemDis() / SlotLength() - 1;
    auto entryAtLine = [&](float lineNumber) {
        // The upper limit is the number of entries, not the last index, because the ends of the
        // ranges are exclusive.
        return std::clamp(static_cast<int32_t>(lineNumber) * perLine, 0, static_cast<int32_t>(mDataDic.size()));
    };
    // Makes children for one line more than is in view, and keeps those of yet another line.
    int32_t first = entryAtLine(line - halfViewLines - 1), end = entryAtLine(line + halfViewLines + 2);
    // With the numbers above and 2 slots in a row, entries 14 to 27 get children and 12 to 29 keep
    // theirs. The wider range stops a child at the border from being exchanged at each small
    // movement to and fro.
    int32_t keepFirst = entryAtLine(line - halfViewLines - 2), keepEnd = entryAtLine(line + halfViewLines + 3);
    std::vector<bool> hasChild(static_cast<size_t>(std::max(0, end - first)));
    // Goes through a copy, as giving a child back changes the group. This comes before the loop
    // that adds children, so that the freed ones can be used there.
    for (const auto& child : std::vector(m_children.ActiveItemGroup)) {
        if (!child) continue;
        if (child->mIndex < keepFirst || child->mIndex >= keepEnd)
            m_children.RecoverActiveItem(*child, IsDisableHide);
        else if (child->mIndex >= first && child->mIndex < end)
            hasChild[child->mIndex - first] = true;
    }
    for (int32_t index = first; index < end; ++index) {
        if (!hasChild[index - first]) AddChildForEntry(index);
    }
}

// --- Single steps

float DragParent::DistanceAlongList(const BaseDragChild& child, const BaseDragChild& other) const {
    return std::abs(OffsetInList(child.GetTransform().LocalPosition()) -
                    OffsetInList(other.GetTransform().LocalPosition()));
}

BaseDragChild* DragParent::getCenterPosChild() const {
    BaseDragChild* center = nullptr;
    // A child further than 999 from the middle is never chosen, and the result is then null.
    float middle = ViewMiddleInList(), minDistance = 999;
    for (const auto& child : m_children.ActiveItemGroup) {
        float distance =
            child ? std::abs(OffsetInList(child->GetTransform().LocalPosition()) - middle) : minDistance + 1;
        // Of two children at the same distance the later one wins. A missing child was given a
        // larger distance and is skipped here.
        if (distance > minDistance) continue;
        minDistance = distance;
        center = child.Get();
    }
    return center;
}

bool DragParent::IsDisable(const BaseDragChild& child, const BaseDragChild& center, float& distance) const {
    // `distance` is set whatever the result.
    return (distance = DistanceAlongList(child, center)) > DisableItemDis();
}

bool DragParent::IsActiveNew(const BaseDragChild* child, const BaseDragChild* center, GetItemType type) const {
    return child && center && DistanceAlongList(*child, *center) < TargetActiveItemDis(type);
}

float DragParent::ActiveItemDis() const {
    // A view 400 high with slots 100 high gives 200 + 100 = 300, and DisableItemDis() then gives
    // 400.
    return (IsHorizontal ? View().Size().x : View().Size().y) / 2 + SlotLength();
}

float DragParent::TargetActiveItemDis(GetItemType type) const {
    Vec2 speed = mUIScrollView->Speed();
    // In the order of GetItemType: Up, Down, Left, Right.
    const float speedTowards[] = {-speed.y, speed.y, speed.x, -speed.x};
    bool isSideEnd = type >= GetItemType::Left;
    // Looks further ahead than behind, in the direction of the movement.
    return ActiveItemDis() + static_cast<float>((speedTowards[static_cast<size_t>(type) % 4] > 0 ? 3 : -1) *
                                                (isSideEnd ? mPosWidth : mPosHeight));
}

std::vector<int32_t> DragParent::GetNextShowItemIndex(GetItemType type) const {
    auto end = static_cast<int32_t>(mDataDic.size());
    bool isBackwards = type == GetItemType::Up || type == GetItemType::Left;
    // Without children, the search starts just outside the list: backwards it gives the last
    // entries, forwards the first.
    int32_t outermost = isBackwards ? end : -1;
    for (const auto& child : m_children.ActiveItemGroup) {
        if (child) outermost = isBackwards ? std::min(outermost, child->mIndex) : std::max(outermost, child->mIndex);
    }
    std::vector<int32_t> next;
    // Upwards a whole row is added, at the other ends one entry. With 3 in a row and 6 as the
    // first index shown, the result is 5, 4, 3.
    int32_t maxCount = type == GetItemType::Up ? mWidthNum : 1;
    for (int32_t i = 1; i <= maxCount; ++i) {
        int32_t index = outermost + (isBackwards ? -i : i);
        if (index >= 0 && index < end) next.push_back(index);
    }
    return next;
}

void DragParent::OnMoveItem(GetItemType type) {
    if (!m_children.HasIdle()) return;
    for (int32_t index : GetNextShowItemIndex(type)) AddChildForEntry(index);
}

BaseDragChild* DragParent::GetBaseDragChildByDisableGroup() {
    engine::Ref<BaseDragChild> child = m_children.ReuseOrMakeItem(*mGrid, *mChildPrefab);
    // The caller still has to place the child, fill it and show it.
    if (child) SetItemShowEnable(child->GetTransform(), false);
    return child.Get();
}

void DragParent::SetItemPos(BaseDragChild& child, int32_t itemDataIndex) {
    // Leaves mDataIndex alone; a script that shows another entry has to set it too, because
    // UpdateShowData() goes by it.
    child.mIndex = itemDataIndex;
    // Slots fill row by row and wrap after mWidthNum, in horizontal lists too. Index 7 with 3 in a
    // row and slots of 100 by 50 lies at x = 100, y = -100.
    child.GetTransform().SetLocalPosition({static_cast<float>(itemDataIndex % mWidthNum * mPosWidth),
                                           static_cast<float>(-(itemDataIndex / mWidthNum) * mPosHeight), 0});
}

void DragParent::SetItemShowEnable(engine::Transform& child, bool isShow) {
    TempListItemPool<BaseDragChild>::SetShown(child, IsDisableHide, isShow);
}

}  // namespace QEND
