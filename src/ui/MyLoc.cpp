#include "ui/MyLoc.h"

#include <stdexcept>

namespace QEND {

void MyLoc::Describe(engine::Type<MyLoc>& type) { type.Static("Get", &MyLoc::Get).Defaults(0); }

std::string MyLoc::Get(const std::string& key, int32_t) {
    if (key.empty()) throw std::invalid_argument("MyLoc.Get key.length is 0");
    return key;
}

}  // namespace QEND
