// Fights for the main player while he lets it.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class AutoAIMgr : public engine::Component {
public:
    static void Describe(engine::Type<AutoAIMgr>& type);

    static constexpr bool AutoStrikeBack = true;        // it begins when somebody hurts the idle player
    static constexpr double StrikeBackGapWithIdle = 5;  // seconds
    double LastOPTime = 0;  // when he last touched the screen, in real seconds since the start

    bool AutoFight() const { return m_autoFight; }
    // Tells the game only when it changes.
    void SetAutoFight(bool fight);
    bool Relive = false;  // it also revives him

    // Holds the fight while the player steers himself. It starts afresh afterwards.
    bool IsSuspend() const { return m_IsSuspend; }
    void SetIsSuspend(bool suspend);

private:
    bool m_autoFight = false;
    bool m_IsSuspend = false;
};

}  // namespace QEND
