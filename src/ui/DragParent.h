// A list for data of any kind on the content of a scroll view: children in fixed slots, made for what is in reach and
// used again for what comes into it. A panel's script brings the template of a child, with a component that draws an
// entry.
#pragma once

#include <string>
#include <vector>

#include "engine/object/MadeWhenTold.h"
#include "engine/ui/ScrollView.h"
#include "ui/TempListItemPool.h"

namespace QEND {

class BaseDragChild : public engine::Component {
public:
    static void Describe(engine::Type<BaseDragChild>& type);

    int32_t mIndex = 0;      // the slot
    int32_t mDataIndex = 0;  // the entry

    virtual void Init(const engine::Value& data) = 0;
    // The entry has changed.
    virtual void UpdateData(const engine::Value& data) { (void)data; }
};

// Leaves the drawing to the script on its object: the functions "Init" and "UpdateData" get the entry.
class LuaDragChild : public BaseDragChild {
public:
    static void Describe(engine::Type<LuaDragChild>& type);
    void Init(const engine::Value& data) override { Call("Init", data); }
    void UpdateData(const engine::Value& data) override { Call("UpdateData", data); }

private:
    void Call(const char* function, const engine::Value& data) const;
};

class DragParent : public engine::MadeWhenTold<engine::Component> {
public:
    using Data = std::vector<engine::Value>;
    // Where a list gets further children.
    enum class GetItemType : int32_t { Up = 0, Down = 1, Left = 2, Right = 3 };
    static void Describe(engine::Type<DragParent>& type);

    engine::Ref<engine::SceneObject> mGrid;  // holds the children; it lies on the view's content
    engine::Ref<engine::ScrollView> mUIScrollView;
    bool IsHorizontal = false;
    bool IsDisableHide = false;  // idle children are switched off, not only out of sight

    // New content, from its start. The first `defaultNum` entries get their children now, or with `isSync` one in each
    // frame.
    void Init(engine::SceneObject* childPrefab, int32_t defaultNum, const Data& dataGroup, int32_t posWidth,
              int32_t posHeight, int32_t widthNum, bool isSync, bool horizontal, bool isDisableHide);
    // As many entries as before.
    void UpdateShowData(const Data& dataGroup);
    void DragCallBack() { CheckMoveItem(); }
    void CheckMoveItem();

    // The steps of it, for scripts that move a list in their own way. The child in the middle of the view:
    BaseDragChild* getCenterPosChild() const;
    // Too far from the middle one to be kept; gives how far, too.
    bool IsDisable(const BaseDragChild& child, const BaseDragChild& center, float& distance) const;
    // So close to it that the list gets further children at this end.
    bool IsActiveNew(const BaseDragChild* child, const BaseDragChild* center, GetItemType type) const;
    float TargetActiveItemDis(GetItemType type) const;
    float ActiveItemDis() const;
    float DisableItemDis() const { return ActiveItemDis() + Slot(); }
    // Shows the next entries at this end, if there are idle children.
    void OnMoveItem(GetItemType type);
    std::vector<int32_t> GetNextShowItemIndex(GetItemType type) const;
    // An idle child, or a new one; still hidden.
    BaseDragChild* GetBaseDragChildByDisableGroup();
    void SetItemPos(BaseDragChild& child, int32_t itemDataIndex);
    void SetItemShowEnable(engine::Transform& child, bool isShow);

    void OnMade() override;
    void OnEnabled() override;

private:
    void OnMove(engine::Vec2) { DragCallBack(); }
    const engine::RectTransform& View() const;
    float Slot() const { return static_cast<float>(IsHorizontal ? mPosWidth : mPosHeight); }
    // How far into the list it lies.
    float Along(const engine::Vec3& place) const { return IsHorizontal ? place.x : -place.y; }
    float Middle() const;
    float Distance(const BaseDragChild& child, const BaseDragChild& other) const;
    bool Shows(int32_t index) const;
    void Show(int32_t index);
    engine::Task ShowFirst();

    Data mDataDic;
    engine::Ref<engine::SceneObject> mChildPrefab;
    int32_t mWidthNum = 1, mPosWidth = 0, mPosHeight = 0;
    TempListItemPool<BaseDragChild> m_children;
    engine::Task m_first;
    int32_t m_firstCount = 0;  // of the children that still come one by one
};

}  // namespace QEND
