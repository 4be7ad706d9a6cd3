// The base of everything that is loaded from content files: textures, sounds, clips, materials, fonts, templates, text.
// All who use an asset share one record. An asset that was released with its bundle reads as none wherever somebody
// still refers to it.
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

    // The name of the file without its extension, unless the content has another name in it.
    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // Returns an asset inside this one, such as a sprite of an atlas; none if there is no such part. Content files
    // refer to it as "file:part".
    virtual Ptr<Asset> FindPart(std::string_view name) const {
        (void)name;
        return nullptr;
    }

    // Returns how many bytes the content takes in memory.
    virtual size_t ContentSize() const { return 0; }

    // Frees the content now, even if somebody still refers to the asset.
    virtual void Release() { MarkReleased(); }

private:
    friend class Assets;

    // The entry of this asset in the list of all assets of the process.
    struct Registration {
        explicit Registration(Asset& asset);
        Registration(const Registration&) = delete;
        ~Registration();
        const Runtime* game;  // the game that made the asset; null if a worker thread read it
        size_t index;
    };

    std::string name_;
    Registration registration_{*this};
};

}  // namespace engine
