// Lets the player walk with W, A, S and D, as the main camera sees it. Does nothing on phones.
#pragma once

namespace QEND {

class WalkKeys {
public:
    // Has to be called in each frame.
    void Update();

private:
    bool m_isWalking = false;
};

}  // namespace QEND
