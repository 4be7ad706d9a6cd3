// Records for hits. Who is hit keeps the last one for a while, and one that nobody else holds any more serves again.
#pragma once

#include <vector>

#include "engine/base/Record.h"

namespace QEND {

template <class T>
class RecordStock {
public:
    // As its class begins.
    engine::Ptr<T> Get() {
        for (size_t i = 0; i < records_.size(); ++i) {
            next_ = (next_ + 1) % records_.size();
            if (records_[next_]->Owners() > 1) continue;
            *records_[next_] = T();
            return records_[next_];
        }
        return records_.emplace_back(engine::New<T>());
    }
    size_t Size() const { return records_.size(); }

private:
    std::vector<engine::Ptr<T>> records_;
    size_t next_ = 0;
};

}  // namespace QEND
