// Marks components that do something once, when they are made, as scripts do in "Awake". A pool hands their object out
// only once, since the changes that they have made then can't be made anew.
#pragma once

namespace engine {

class NotReusable {
protected:
    NotReusable() = default;
    ~NotReusable() = default;
};

}  // namespace engine
