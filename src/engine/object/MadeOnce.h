// Marks components that do something once, on being made, as scripts do in "Awake": what they have changed then can't
// begin anew, so a pool hands their object out a single time.
#pragma once

namespace engine {

class MadeOnce {
protected:
    MadeOnce() = default;
    ~MadeOnce() = default;
};

}  // namespace engine
