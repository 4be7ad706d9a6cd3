/*
 * Enters the types of the UI in the engine's list of types that the caller passes in. Here a type
 * is merely named; what it offers stands with the type itself, as in the static Describe of
 * Widget_Base or uLocalization. All statements write to the same list, and each entry takes one
 * type as a template argument, so a type has to be declared by one of the headers above before it
 * can be entered.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/ButtonParts.h"
#include "ui/ChatInput.h"
#include "ui/CircleDrag.h"
#include "ui/CircleList.h"
#include "ui/CirleTexture.h"
#include "ui/CurveAnimations.h"
#include "ui/DragParent.h"
#include "ui/GuideWidget.h"
#include "ui/ItemCfg.h"
#include "ui/JumpingNumberTextComponent.h"
#include "ui/LTableView.h"
#include "ui/LocalizeText.h"
#include "ui/MagicKeyDrag.h"
#include "ui/MainPanelMgr.h"
#include "ui/MapPath.h"
#include "ui/ModelSlots.h"
#include "ui/MyLoc.h"
#include "ui/NumGetString.h"
#include "ui/NumberScroll.h"
#include "ui/ObjectInstance.h"
#include "ui/OnEnableTween.h"
#include "ui/PersonPreviews.h"
#include "ui/PlayerModelShowInfo.h"
#include "ui/PrefabLoader.h"
#include "ui/PreviewImages.h"
#include "ui/ProfilerGUI.h"
#include "ui/RegisterLocalizeBundlesManager.h"
#include "ui/ReuseTable.h"
#include "ui/RichText.h"
#include "ui/RideModelShow.h"
#include "ui/RoleDrag.h"
#include "ui/SmallControls.h"
#include "ui/SpriteAnimation.h"
#include "ui/TeamModelShow.h"
#include "ui/TipAutoClose.h"
#include "ui/TipCurve.h"
#include "ui/TipLogShow.h"
#include "ui/TipsDialog.h"
#include "ui/TransformAnimation.h"
#include "ui/TreeView.h"
#include "ui/TweenAttr.h"
#include "ui/TweenFloat.h"
#include "ui/TweenPositionY.h"
#include "ui/UIAnimationMgr.h"
#include "ui/UIAnimationPopup.h"
#include "ui/UIEventListener.h"
#include "ui/UIManager.h"
#include "ui/UIModelLoader.h"
#include "ui/UISortingOrder.h"
#include "ui/UITips.h"
#include "ui/UIWrapContentWithoutActive.h"
#include "ui/UiUtil.h"
#include "ui/Widget_Base.h"
#include "ui/uLocalization.h"
#include "ui/uUILocalize.h"

namespace QEND {

// A new type needs an entry here and a header above that declares it. The header need not bear the
// type's name: AtlasHolder comes in through ui/Widget_Base.h, which includes its header. No type
// is entered twice, so look through the later statements too before adding one.
void AddUiTypes(engine::TypeList& types) {
    types.Add<AtlasHolder>()
        .Add<AtlasSpriteManager>()
        .Add<ChatInput>()
        .Add<GuideWidget>()
        .Add<LocalizeText>()
        .Add<MainPanelMgr>()
        .Add<MainPanelUICfg>()
        .Add<MyLoc>()
        .Add<NumGetString>()
        .Add<NumberScroll>()
        .Add<NumberScrollPower>()
        .Add<NumberScroll::ScrollType>()
        .Add<PanelBase>()
        .Add<PrefabLoader>()
        .Add<RegisterLocalizeBundlesManager>()
        .Add<SpriteAnimation>()
        .Add<TipAutoClose>()
        .Add<TipCurve>()
        .Add<TipLogShow>()
        .Add<TipsDialog>()
        .Add<TransformAnimation>()
        .Add<UIAnimationMgr>()
        .Add<UIAnimationPopup>()
        .Add<UIEventListener>()
        .Add<UIManager>()
        .Add<Game::UI::UISortingOrder>()
        .Add<UITips>()
        .Add<UiUtil>()
        .Add<uLocalization>()
        .Add<uUILocalize>();

    // These types lie in the namespace Lui and need its name in front. Lui::ScrollDirection is
    // another type than the ScrollDirection inside ReuseTable, which has its own entry below.
    types.Add<Lui::LScrollView>().Add<Lui::ScrollDirection>().Add<Lui::LTableView>().Add<Lui::LGridView>();
    types.Add<Lui::GridViewPrefabType>().Add<Lui::LTableViewCell>().Add<Lui::LGridViewCell>();
    // A type nested in a class isn't covered by the entry of that class: ReuseTable and
    // ReuseTable::ScrollDirection are entered one by one.
    types.Add<ReuseTable>().Add<ReuseTable::ScrollDirection>().Add<ScrollRectUtil>().Add<TaskCheckScrollBar>();
    types.Add<OnButtonPressed>().Add<GetRewardBtnCommon>().Add<ToggleText>().Add<ObjectInstance>().Add<RandBGImpl>();
    types.Add<RichLable>().Add<RichText>().Add<TextSpacing>().Add<TreeView>().Add<TreeViewItem>().Add<MapPath>();
    types.Add<CircleList>().Add<CircleDrag>().Add<ItemCfg>().Add<ItemParaStruct>().Add<isPhoneXSet>();
    types.Add<CirleTexture>().Add<UIAnchorUpdate>().Add<UIWrapContentWithoutActive>().Add<DragParent>();
    // Nested in DragParent, and entered apart from it for the same reason.
    types.Add<DragParent::GetItemType>();
    types.Add<BaseDragChild>().Add<LuaDragChild>();

    types.Add<TweenAttr>().Add<TweenAttr2>().Add<TweenPositionY>().Add<TweenFloat>();
    types.Add<OnEnableTweenAlpha>().Add<OnEnableTweenPosition>().Add<OnEnableTweenPositionLeft>();
    types.Add<OnEnableTweenScale>().Add<OnEnablePlaySound>().Add<CurveUtil>();
    types.Add<ScaleAni>().Add<GrowAnimation>().Add<JumpMark>().Add<LongLoop>().Add<SpriteSwith>();
    types.Add<JumpingNumberTextComponent>();
    types.Add<ProfilerGUI>().Add<TestProfiler>().Add<FpsCaculate>().Add<SystemChecker>();
    types.Add<ButtonRule>().Add<ChapterMono>().Add<CommonProgress>().Add<CommonProgressSlider>().Add<CommonUIButton>();
    types.Add<AdjustCutout>().Add<AdjustCutoutSide>().Add<Slant>().Add<EventPenetrate>().Add<KeyBoardIOS>();
    types.Add<LevelUpGuildTouch>().Add<UIEventReceiver>().Add<UIStar>().Add<UIEquipStar>();
    types.Add<MagicKeyDrag>().Add<RoleDrag>().Add<RoleSelectDrag>().Add<CrownModelShow>().Add<SecrectTreasure>();
    // Widget_Base hands out GreyAtlas objects from CreateGreyAtlas, so the two go together.
    // GreyAtlas names AtlasHolder as its base, which the first statement enters. BaseSubPanel from
    // the same header is a template, not a type, and so can't be an entry itself.
    types.Add<UIModelLoader>().Add<Widget_Base>().Add<GreyAtlas>();
    types.Add<PlayerModelShowInfo>().Add<OtherPlayerModelShow>().Add<NpcCameraShow>().Add<RideModelShow>();
    types.Add<TeamModelShow>().Add<TeamMemberModelShow>();
    types.Add<PlayerModelDragInfo>().Add<PlayerModelDrag>().Add<RideModelDrag>().Add<TeamModelDrag>();
}

}  // namespace QEND
