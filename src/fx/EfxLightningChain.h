// Lightning that leaps from one body to the next. Each leap is shown for a moment; as soon as it appears, the skill's
// cell hits the body that it reaches.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class EfxLightningChain : public engine::Component {
public:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    // One leap, with the game times of its beginning and end.
    struct LinePlayData {
        static void Describe(engine::Type<LinePlayData>& type);

        engine::Ref<engine::SceneObject> frist, last;
        engine::Ref<engine::SceneObject> line;
        double startTime = 0, endTime = 0;
    };

    static void Describe(engine::Type<EfxLightningChain>& type);

    // Leaps from the first body of the list to the last. For each one that is reached, the method `CalculateDamage` of
    // `cell` is called; without a cell nobody is hurt.
    void Init(engine::Component* cell, const Objects& list);
    // Called when this cell serves another cast: the leaps that are still to come hurt nobody.
    void StopDamageFrom(const engine::Component* damageCell);
    void ClearAll();
    void DetachObject() { ClearAll(); }
    // Called whenever the effect goes back to its pool.
    void OnReturned() { ClearAll(); }

    void OnLateFrame() override;

private:
    void ShowLeapAndDealDamage(const LinePlayData& leap);
    void Draw(const LinePlayData& leap);

    engine::Ref<engine::Component> lightningCell;
    std::vector<LinePlayData> listPlay;
};

}  // namespace QEND
