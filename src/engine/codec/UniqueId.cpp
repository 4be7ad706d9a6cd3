#include "engine/codec/UniqueId.h"

#include <random>

namespace engine {

UniqueId UniqueId::New() {
    std::random_device device;
    UniqueId id;
    for (uint32_t& word : id.words_) word = device();
    return id;
}

int32_t UniqueId::Hash() const { return static_cast<int32_t>(words_[0] ^ words_[1] ^ words_[2] ^ words_[3]); }

}  // namespace engine
