#include "motion/CurveData.h"

#include <algorithm>

namespace QEND {

void OneCurveData::Describe(engine::Type<OneCurveData>& type) {
    type.Constructor<>().Field("propertyName", &OneCurveData::propertyName).Field("curve", &OneCurveData::curve);
}

void CurveData::Describe(engine::Type<CurveData>& type) {
    type.Constructor<>()
        .Field("strAnimationName", &CurveData::strAnimationName)
        .Field("curve", &CurveData::curve)
        .Field("keyIndex", &CurveData::keyIndex);
}

void AnimationCurveData::Describe(engine::Type<AnimationCurveData>& type) {
    type.Base<engine::Component>()
        .Field("m_listCurveData", &AnimationCurveData::m_listCurveData)
        .Method("GetCurveData", &AnimationCurveData::GetCurveData)
        .Method("AddCurveData", &AnimationCurveData::AddCurveData)
        .Method("Clear", &AnimationCurveData::Clear);
}

engine::Ptr<CurveData> AnimationCurveData::GetCurveData(const std::string& strAnimationName) const {
    auto found = std::find_if(m_listCurveData.begin(), m_listCurveData.end(),
                              [&](const auto& data) { return data && data->strAnimationName == strAnimationName; });
    return found == m_listCurveData.end() ? nullptr : *found;
}

void AnimationCurveData::AddCurveData(const engine::Ptr<CurveData>& data) {
    if (data && !GetCurveData(data->strAnimationName)) m_listCurveData.push_back(data);
}

}  // namespace QEND
