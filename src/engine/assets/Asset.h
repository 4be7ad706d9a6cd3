// What comes out of content files: textures, sounds, clips, materials, fonts, templates, text. Assets are shared
// records; one that was released with its bundle reads as none wherever it is still held.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Record.h"
#include "engine/type/Type.h"

namespace engine {

class Runtime;

class Asset : public Record {
public:
    Asset() = default;
    Asset(const Asset& other) : Record(other), name_(other.name_) {}
    Asset& operator=(const Asset& other) {
        name_ = other.name_;
        return *this;
    }

    static void Describe(Type<Asset>& type) { type.Property("name", &Asset::Name); }

    // The last part of the path without its extension.
    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // An asset inside this one, such as a sprite of an atlas; none when there is no such part. Content files write
    // "file:part".
    virtual Ptr<Asset> Part(std::string_view name) const {
        (void)name;
        return nullptr;
    }

    // What the content takes in memory, in bytes.
    virtual size_t ContentSize() const { return 0; }

    // Drops the content now, whoever still holds the asset.
    virtual void Release() { MarkReleased(); }

private:
    friend class Assets;

    // Its place among all assets of the process.
    struct Listed {
        explicit Listed(Asset& asset);
        Listed(const Listed&) = delete;
        ~Listed();
        const Runtime* game;  // that made it; none for those that a worker read
        size_t place;
    };

    std::string name_;
    Listed listed_{*this};
};

}  // namespace engine
