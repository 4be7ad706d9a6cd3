// Translates the text on its object each time that it appears. If `key` is empty, the text itself is the key.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace QEND {

class uUILocalize : public engine::Component {
public:
    static void Describe(engine::Type<uUILocalize>& type);

    std::string key;

    void SetValue(const std::string& value);
    void OnLocalize();

    void OnFirstFrame() override;
    void OnEnabled() override;

private:
    bool mStarted = false;
};

}  // namespace QEND
