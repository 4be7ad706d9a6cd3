// Lightning that leaps from one body to the next. Each leap shows for a moment, and tells the skill's cell to strike
// when it comes into view.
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

    // Leaps from the first body of the list to the last. Each one that is reached goes to the method `CalculateDamage`
    // of `cell`; without a cell nobody is hurt.
    void Init(engine::Component* cell, const Objects& list);
    // This cell serves another cast by now: what still leaps hurts nobody.
    void Forget(const engine::Component* cell);
    void ClearAll();
    void DetachObject() { ClearAll(); }
    // The pool has it back, whoever gave it.
    void OnReturned() { ClearAll(); }

    void OnLateFrame() override;

private:
    void Strike(const LinePlayData& leap);
    void Draw(const LinePlayData& leap);

    engine::Ref<engine::Component> lightningCell;
    std::vector<LinePlayData> listPlay;
};

}  // namespace QEND
