// The recorded way of a clip: the places through which it moves the body's root. The records come with the model, one
// for each clip.
#pragma once

#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "engine/object/Component.h"

namespace QEND {

struct OneCurveData : engine::Record {
    static void Describe(engine::Type<OneCurveData>& type);

    std::string propertyName;  // "m_LocalPosition.x" and so on
    engine::Ptr<engine::Curve> curve;
};

struct CurveData : engine::Record {
    static void Describe(engine::Type<CurveData>& type);

    std::string strAnimationName;  // the clip
    std::vector<engine::Ptr<OneCurveData>> curve;
    int32_t keyIndex = 0;  // up to this key the way keeps its length, whatever the destination
};

class AnimationCurveData : public engine::Component {
public:
    static void Describe(engine::Type<AnimationCurveData>& type);

    std::vector<engine::Ptr<CurveData>> m_listCurveData;

    // Returns the record of a clip; null if it has none.
    engine::Ptr<CurveData> GetCurveData(const std::string& strAnimationName) const;
    // Adds the record of a clip, unless there is one already.
    void AddCurveData(const engine::Ptr<CurveData>& data);
    void Clear() { m_listCurveData.clear(); }
};

}  // namespace QEND
