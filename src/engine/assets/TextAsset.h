// A file whose content is given out as it is: scripts, tables, settings and other data.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/assets/AssetReader.h"

namespace engine {

class TextAsset : public Asset {
public:
    static void Describe(Type<TextAsset>& type);
    static void AddReaders(AssetReaders& readers);
    explicit TextAsset(std::string bytes) : bytes_(std::move(bytes)) {}

    std::string_view Bytes() const { return bytes_; }
    // The content as UTF-8, without a byte-order mark; bad bytes become U+FFFD.
    std::string Text() const;
    size_t ContentSize() const override { return bytes_.size(); }
    void Release() override;

private:
    std::string bytes_;
};

}  // namespace engine
