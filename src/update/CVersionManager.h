// Which version this is, against the versions that the back end tells.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class CVersionManager : public engine::Record {
public:
    static CVersionManager& Instance() { return engine::Shared<CVersionManager>(); }

    // Before a store has let it out, the game asks before it moves the player to another place.
    bool IsReview() const { return m_isReview; }
    void SetReview(bool isReview) { m_isReview = isReview; }

private:
    bool m_isReview = false;
};

}  // namespace QEND
