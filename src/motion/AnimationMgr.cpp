#include "motion/AnimationMgr.h"

namespace QEND {

void AnimationMgr::PlayAction(const std::string& strAction, bool isCrossFade) {
    if (!IsHadAction(strAction)) return;
    m_curActionName = strAction;
    m_Animation->CrossFade(strAction, isCrossFade ? 0.1f : 0);
}

}  // namespace QEND
