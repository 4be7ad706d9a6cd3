/*
 * Plays one drop from its fall to its rest and turns it to the main camera each frame. Switching
 * the object on starts the cycle anew: two timers lead from falling to lying and open the drop for
 * picking up, and switching it off cancels them. Init has to supply name, count and quality before
 * the fall ends, since the label is written from them then. A second, small component destroys its
 * object when the main player touches it.
 */
#include "scene/DropItem.h"

#include "actor/ActorObj.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/EventToUI.h"
#include "engine/audio/AudioSource.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/text/Format.h"
#include "fx/CameraMgr.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

void DropItem::Describe(engine::Type<DropItem>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&DropItem::CanPick>()
        .Methods<&DropItem::Init, &DropItem::PlayStayEfxObj, &DropItem::SetCanPick>();
}

// Both children are found by the names that DropMgr::CreateDropPool gives them. A missing one
// stays null and is skipped later.
void DropItem::OnCreated() {
    mFallTran = GetTransform().FindChild("fallObj");
    mStayTran = GetTransform().FindChild("dropItem");
    auto image = mStayTran ? mStayTran->FindChild("Image") : nullptr;
    if (image) mItemImage = image->GetComponent<engine::Image>();
    m_AudioSource = Owner().GetOrAddComponent<engine::AudioSource>();
}

void DropItem::ShowFallingOrLying(bool isFalling) {
    if (mFallTran) mFallTran->Owner().SetActive(isFalling);
    if (mStayTran) mStayTran->Owner().SetActive(!isFalling);
}

void DropItem::OnEnabled() {
    constexpr int32_t pickDelayRow = 427;
    CanPick = false;
    ShowFallingOrLying(true);
    // The fall is shown for one second. The time until picking up comes from the configuration and
    // runs independently of it.
    Schedule<&DropItem::PlayStayEfxObj>(1);
    Schedule<&DropItem::SetCanPick>(ConfigManager::Instance().Consts().GetValue<float>(pickDelayRow, "fval"));
}

void DropItem::OnDisabled() {
    quality = -1;
    CancelAllScheduled();
}

void DropItem::Init(DROP_TYPE type, const std::string& name, int32_t number, const std::string& icon,
                    int32_t itemQuality) {
    itemType = type;
    itemName = name;
    count = number;
    quality = itemQuality;
    // Only items get a sprite by name; gold keeps what its prefab shows.
    if (type != DROP_TYPE::DROPTYPE_COMMON || !mItemImage) return;
    mItemImage->SetSprite(AtlasSpriteManager::Instance().GetSprite(icon));
    mItemImage->SetNativeSize();
}

void DropItem::PlayStayEfxObj() {
    // A direct call ahead of the timer cancels the timer, so the label isn't sent twice.
    CancelScheduled<&DropItem::PlayStayEfxObj>();
    ShowFallingOrLying(false);
    EventToUI::SetArg(Arg1, &Owner());
    EventToUI::SetArg(Arg2, engine::Format("{0}x{1}", itemName, count));
    EventToUI::SetArg(Arg3, quality);
    EventToUI::SendEvent("EU_ADD_DROPITEMTEXT");
}

void DropItem::OnLateFrame() {
    if (auto camera = CoreEntry::gCameraMgr()->MainCamera())
        GetTransform().SetRotation(camera->GetTransform().Rotation());
}

void DropBuffItem::Describe(engine::Type<DropBuffItem>& type) {
    type.Base<engine::Component>().Fields<&DropBuffItem::BuffID>().Methods<&DropBuffItem::AutoEnd>();
}

void DropBuffItem::OnTriggerEnter(engine::Collider& other) {
    const ActorObj* actor = ActorObj::FindByBodyPart(other);
    if (actor && actor->IsMainPlayer()) AutoEnd();
}

void DropBuffItem::AutoEnd() {
    CancelScheduled<&DropBuffItem::AutoEnd>();
    engine::Runtime::Current().Destroy(&Owner());
}

}  // namespace QEND
