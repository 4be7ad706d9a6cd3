// Checks whether players can use a screen, whatever its shape: everything that can be touched is within reach and not
// covered, and all texts can be read.
#pragma once

#include <algorithm>
#include <array>
#include <set>
#include <string>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"
#include "ui/CircleDrag.h"
#include "ui/CircleList.h"
#include "ui/OnEnableTween.h"

namespace QEND {

class Reach {
public:
    // `cutout` is the depth of the phone's cutout in pixels. It is on the left, or on the right of a phone that is
    // turned round.
    explicit Reach(float cutout) : cutout_(cutout) {}

    // Checks everything that is shown now. `screen` is the name for its faults.
    void Look(const std::string& screen) {
        screen_ = screen;
        const auto& device = engine::Shared<engine::Device>();
        width_ = static_cast<float>(device.screenWidth);
        const bool left = device.ScreenOrientation() == engine::Orientation::LandscapeLeft;
        free_ = {left ? cutout_ : 0, 0, left ? width_ : width_ - cutout_, static_cast<float>(device.screenHeight)};
        for (engine::SceneObject* object : engine::Runtime::Current().Objects()) {
            const auto* raycaster = object->ActiveInHierarchy() ? object->FindAbove<engine::Raycaster>() : nullptr;
            if (!raycaster || !raycaster->Running()) continue;  // a closed panel
            // these wait beside the screen
            if (PathOf(*object).find("/Skills/Transformed/") != std::string::npos) continue;
            if (auto* text = object->GetComponent<engine::Text>(); text && text->Running()) Read(*text);
            if (std::ranges::any_of(object->Components(), [](engine::Component* component) {
                    return component->Enabled() && dynamic_cast<engine::ClickHandler*>(component);
                }))
                Touch(*object);
        }
    }
    // Returns a line for each fault.
    const std::string& Faults() const { return faults_; }

private:
    struct Area {
        float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;

        Area And(const Area& other) const {
            return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                    std::min(top, other.top)};
        }
        float Width() const { return std::max(right - left, 0.0f); }
        float Pixels() const { return Width() * std::max(top - bottom, 0.0f); }
        // Returns whether nearly all of this area (97 %) lies in the other one.
        bool IsIn(const Area& other) const { return And(other).Pixels() >= Pixels() * 0.97f; }
    };

    static Area Seen(const engine::SceneObject& object, const std::array<engine::Vec3, 4>& corners) {
        const auto* canvas = object.FindAbove<engine::Canvas>();
        const engine::Camera* camera = canvas ? canvas->GetCamera() : nullptr;
        Area area;
        for (const engine::Vec3& corner : corners) {
            const engine::Vec3 point = camera ? camera->WorldToScreen(corner) : corner;
            area = {std::min(area.left, point.x), std::min(area.bottom, point.y), std::max(area.right, point.x),
                    std::max(area.top, point.y)};
        }
        return area;
    }
    static Area Seen(engine::SceneObject& object) {
        return Seen(object, engine::RectTransform::GetOrConvert(object).Corners());
    }
    // Returns the part of an area that is inside the windows of its lists.
    static Area Clipped(const engine::SceneObject& object, Area area) {
        for (auto* parent = object.Parent(); parent; parent = parent->Parent()) {
            if (parent->GetComponent<engine::ClipArea>()) area = area.And(Seen(*parent));
        }
        return area;
    }
    static std::string PathOf(const engine::SceneObject& object) {
        const engine::SceneObject* parent = object.Parent();
        return (parent ? PathOf(*parent) + "/" : "") + object.Name();
    }
    static bool IsWithin(const engine::SceneObject* object, const engine::SceneObject* outer) {
        while (object && object != outer) object = object->Parent();
        return object != nullptr;
    }

    void Read(engine::Text& text) {
        const bool isSlidingIn = text.Owner().FindAbove<OnEnableTweenPositionLeft>();
        if (text.GetOrBuildMesh().empty() || text.Alpha() < 0.1f || isSlidingIn) return;
        const Area textArea = Seen(text.Owner(), text.Rectangle().ToWorldCorners(text.MeshBounds()));
        if (!Clipped(text.Owner(), textArea).IsIn(free_)) Note(text.Owner(), "cannot be read: " + text.GetText());
        // A text without enough room is cut off, or runs into its neighbour.
        const engine::Vec2 size = text.Rectangle().Size();
        const bool fits =
            text.Wraps() ? text.PreferredHeight() <= size.y + text.FontSize() / 3 : text.PreferredWidth() <= size.x + 1;
        if (!fits) Note(text.Owner(), "has no room for: " + text.GetText());
    }

    void Touch(engine::SceneObject& object) {
        const Area fullArea = Seen(object), area = Clipped(object, fullArea);
        if (area.Pixels() <= fullArea.Pixels() / 2) return;  // the player can scroll to it
        if (area.Width() >= width_ / 2) return;              // a surface to drag on, or one that closes a window
        std::set<std::string> covers;
        size_t covered = 0;
        for (float x : {0.15f, 0.5f, 0.85f}) {
            for (float y : {0.15f, 0.5f, 0.85f}) {
                const engine::Vec2 point{std::lerp(area.left, area.right, x), std::lerp(area.bottom, area.top, y)};
                std::string coveringPath;
                bool isHit = false;
                for (const auto& hit : engine::Shared<engine::Ui>().HitTest(point)) {
                    isHit = IsWithin(hit.object.Get(), &object);
                    if (isHit) break;
                    if (Seen(*hit.object).Width() >= width_ * 0.95f) return;  // a window lies before its panel
                    if (!IsWithin(&object, hit.object.Get())) coveringPath = PathOf(*hit.object);
                }
                if (!isHit || coveringPath.empty()) continue;
                ++covered;
                covers.insert(coveringPath);
            }
        }
        if (!area.IsIn(free_)) Note(object, "is out of reach");
        // The corners of round buttons overlap, and the entries of some lists lie on a pile.
        if (covered < 2 || object.FindAbove<CircleList>() || object.FindAbove<CircleDrag>()) return;
        for (const std::string& coveringPath : covers) Note(object, "lies below " + coveringPath);
    }

    void Note(const engine::SceneObject& object, const std::string& what) {
        const std::string fault = PathOf(object) + ' ' + what;
        if (known_.insert(fault).second) faults_ += screen_ + ": " + fault + '\n';
    }

    float cutout_, width_ = 0;
    Area free_;  // of the screen, beside the cutout
    std::string screen_, faults_;
    std::set<std::string> known_;
};

}  // namespace QEND
