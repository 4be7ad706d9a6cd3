// A list for entries of any kind, on the content of a scroll view. It has objects, its children, only for the entries
// near the view, and uses them again for others while it scrolls. A panel's script gives the template of a child; the
// BaseDragChild on it draws an entry.
#pragma once

#include <string>
#include <vector>

#include "engine/object/LazyComponent.h"
#include "engine/ui/ScrollView.h"
#include "ui/TempListItemPool.h"

namespace QEND {

class BaseDragChild : public engine::Component {
public:
    static void Describe(engine::Type<BaseDragChild>& type);

    int32_t mIndex = 0;      // the slot in which it lies
    int32_t mDataIndex = 0;  // the index of the entry that it shows

    virtual void Init(const engine::Value& data) = 0;
    // Called when the entry has changed.
    virtual void UpdateData(const engine::Value& data) { (void)data; }
};

// Passes its entry on to the functions "Init" and "UpdateData" of the script on the same object.
class LuaDragChild : public BaseDragChild {
public:
    static void Describe(engine::Type<LuaDragChild>& type);
    void Init(const engine::Value& data) override { CallScript("Init", data); }
    void UpdateData(const engine::Value& data) override { CallScript("UpdateData", data); }

private:
    void CallScript(const char* function, const engine::Value& data) const;
};

class DragParent : public engine::LazyComponent<engine::Component> {
public:
    using Data = std::vector<engine::Value>;
    // The end at which a list gets further children.
    enum class GetItemType : int32_t { Up = 0, Down = 1, Left = 2, Right = 3 };
    static void Describe(engine::Type<DragParent>& type);

    engine::Ref<engine::SceneObject> mGrid;  // holds the children; it lies on the view's content
    engine::Ref<engine::ScrollView> mUIScrollView;
    bool IsHorizontal = false;
    bool IsDisableHide = false;  // unused children are disabled, not only made invisible

    // Shows new entries, from the first one. The first `defaultNum` get their children now, or with `isSync` one in
    // each frame. A slot has the size `posWidth` by `posHeight`; `widthNum` is the number of slots in a row.
    void Init(engine::SceneObject* childPrefab, int32_t defaultNum, const Data& dataGroup, int32_t posWidth,
              int32_t posHeight, int32_t widthNum, bool isSync, bool horizontal, bool isDisableHide);
    // Shows changed entries. Their number has to be the same as before.
    void UpdateShowData(const Data& dataGroup);
    void DragCallBack() { CheckMoveItem(); }
    void CheckMoveItem();

    // Returns the child nearest to the middle of the view, or null. This function and the next ones are single steps,
    // for scripts that move a list in their own way.
    BaseDragChild* getCenterPosChild() const;
    // Returns whether `child` is too far from `center`, the middle child, to be kept. `distance` gets how far it is.
    bool IsDisable(const BaseDragChild& child, const BaseDragChild& center, float& distance) const;
    // Returns whether `child` is so close to `center` that the list needs further children at this end.
    bool IsActiveNew(const BaseDragChild* child, const BaseDragChild* center, GetItemType type) const;
    float TargetActiveItemDis(GetItemType type) const;
    float ActiveItemDis() const;
    float DisableItemDis() const { return ActiveItemDis() + SlotLength(); }
    // Shows the next entries at this end, if there are unused children.
    void OnMoveItem(GetItemType type);
    std::vector<int32_t> GetNextShowItemIndex(GetItemType type) const;
    // Returns an unused child or a new one, still hidden.
    BaseDragChild* GetBaseDragChildByDisableGroup();
    void SetItemPos(BaseDragChild& child, int32_t itemDataIndex);
    void SetItemShowEnable(engine::Transform& child, bool isShow);

    void OnInitialized() override;
    void OnEnabled() override;

private:
    void OnMove(engine::Vec2) { DragCallBack(); }
    const engine::RectTransform& View() const;
    float SlotLength() const { return static_cast<float>(IsHorizontal ? mPosWidth : mPosHeight); }
    // Returns how far from the start of the list a position of the grid lies.
    float OffsetInList(const engine::Vec3& positionInGrid) const {
        return IsHorizontal ? positionInGrid.x : -positionInGrid.y;
    }
    float ViewMiddleInList() const;
    float DistanceAlongList(const BaseDragChild& child, const BaseDragChild& other) const;
    bool HasChildForEntry(int32_t index) const;
    void AddChildForEntry(int32_t index);
    engine::Task AddFirstChildrenOverTime();

    Data mDataDic;
    engine::Ref<engine::SceneObject> mChildPrefab;
    int32_t mWidthNum = 1, mPosWidth = 0, mPosHeight = 0;
    TempListItemPool<BaseDragChild> m_children;
    engine::Task m_firstEntriesTask;
    // AddFirstChildrenOverTime() gives so many entries their children; 0 when it is done.
    int32_t m_firstEntryCount = 0;
};

}  // namespace QEND
