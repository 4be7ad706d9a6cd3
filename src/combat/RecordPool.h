// A pool of records for hits. The character who was hit holds the last one for a while; a record that nobody else holds
// is used again.
#pragma once

#include <vector>

#include "engine/base/Record.h"

namespace QEND {

template <class T>
class RecordPool {
public:
    // Returns a record with all fields at their defaults: a new one, or one that nobody holds any more.
    engine::Ptr<T> GetUnusedOrAdd() {
        for (size_t i = 0; i < records_.size(); ++i) {
            next_ = (next_ + 1) % records_.size();
            if (records_[next_]->OwnerCount() > 1) continue;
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
