/*
 * Puts copies of templates below the owner and gives them its layer. ObjectInstance makes its
 * single copy on initialisation, which Instance() forces if need be. RandBGImpl makes its
 * backgrounds on creation and on each enabling turns one on and the others off. Both keep their
 * copies in stored fields and make no new ones if these are filled.
 */
#include "ui/ObjectInstance.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/ui/RectTransform.h"
#include "res/ResourceLoader.h"
#include "ui/UiUtil.h"

namespace QEND {

void ObjectInstance::Describe(engine::Type<ObjectInstance>& type) {
    type.Base<engine::Component>()
        .Fields<&ObjectInstance::m_Path, &ObjectInstance::m_Object, &ObjectInstance::m_Position,
                &ObjectInstance::m_Scale, &ObjectInstance::m_ClearChild,
                &ObjectInstance::m_Instance>()  // stored, since a copy of this object has its instance already
        .Properties<&ObjectInstance::Instance>();
}

void ObjectInstance::OnInitialized() {
    // Has to come before the copy is attached, as that would be a child to clear as well.
    if (m_ClearChild) UiUtil::ClearAllChildImmediate(GetTransform());
    auto source = m_Path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(m_Path);
    if (!source) source = m_Object;
    if (!source || m_Instance) return;
    m_Instance = engine::Runtime::Current().Copy(source->Root());
    engine::Transform& transform = m_Instance->GetTransform();
    transform.SetParent(&GetTransform(), false);
    // Placed after it has its parent, because the position is relative to it. UI objects are
    // placed by their anchors, others by local position.
    if (auto rect = dynamic_cast<engine::RectTransform*>(&transform))
        rect->SetAnchoredPosition3D(m_Position);
    else
        transform.SetLocalPosition(m_Position);
    transform.SetLocalScale(m_Scale);
    transform.SetRotation({});
    CommonTools::SetLayer(m_Instance.Get(), Owner().Layer());
    m_Instance->SetActive(true);
}

void RandBGImpl::Describe(engine::Type<RandBGImpl>& type) {
    type.Base<engine::Component>()
        .Fields<&RandBGImpl::strRandBgResources, &RandBGImpl::m_bgs>();  // stored: copies have backgrounds already
}

void RandBGImpl::OnCreated() {
    if (!m_bgs.empty()) return;
    for (const std::string& path : strRandBgResources) {
        auto background = path.empty() ? nullptr : CoreEntry::gResLoader()->ClonePre(path, &GetTransform(), true);
        CommonTools::SetLayer(background, Owner().Layer());
        // An empty path adds a null entry, so the list keeps one entry for each path. If that
        // entry is drawn, no background shows.
        m_bgs.push_back(background);
    }
}

void RandBGImpl::OnEnabled() {
    struct Last {
        int32_t index = 0;
    };
    int32_t& lastIndex = engine::Shared<Last>().index;  // shared by all panels
    auto count = static_cast<int32_t>(m_bgs.size());
    if (count == 0) return;
    int32_t next = engine::Random::OfThread().Range(0, count);
    // Steps on to the next one so that the same index isn't shown twice in a row: of 3 with 2
    // shown last, a drawn 2 becomes 0. A single background gives 0 again and stays.
    if (next == lastIndex) next = (next + 1) % count;
    lastIndex = next;
    for (int32_t i = 0; i < count; ++i) {
        if (m_bgs[i]) m_bgs[i]->SetActive(i == next);
    }
}

}  // namespace QEND
