#include "ui/MyLoc.h"

#include <stdexcept>

#include "engine/object/Runtime.h"

namespace QEND {
namespace {

struct Language {
    std::string name = "Chinese";
};

}  // namespace

void MyLoc::Describe(engine::Type<MyLoc>& type) {
    type.Static("Get", &MyLoc::Get)
        .Defaults(0)
        .StaticProperty("CurrentLanguage", &MyLoc::CurrentLanguage, &MyLoc::SetCurrentLanguage);
}

std::string MyLoc::Get(const std::string& key, int32_t) {
    if (key.empty()) throw std::invalid_argument("MyLoc.Get key.length is 0");
    return key;
}

const std::string& MyLoc::CurrentLanguage() { return engine::Shared<Language>().name; }
void MyLoc::SetCurrentLanguage(const std::string& language) { engine::Shared<Language>().name = language; }

}  // namespace QEND
