// W, A, S and D walk, by the camera's side. Not on phones.
#pragma once

namespace QEND {

class WalkKeys {
public:
    // In each frame.
    void Update();

private:
    bool m_walks = false;
};

}  // namespace QEND
