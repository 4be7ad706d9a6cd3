/*
 * Hands out the bytes of a file, raw or as cleaned text, and registers one reader for all the
 * extensions that are treated so.
 */
#include "engine/assets/TextAsset.h"

#include "engine/text/Encoding.h"

namespace engine {

void TextAsset::Describe(Type<TextAsset>& type) {
    type.Base<Asset>().Property("text", &TextAsset::Text).Property("bytes", &TextAsset::Bytes);
}

void TextAsset::AddReaders(AssetReaders& readers) {
    auto read = [](const AssetSource& source) { return New<TextAsset>(std::string(source.bytes)); };
    for (const char* extension : {".txt", ".lua", ".csv", ".xml", ".json", ".bin", ".bytes"})
        readers.Add(extension, read, AssetReaders::ReaderThread::AnyThread);
}

std::string TextAsset::Text() const { return ToValidUtf8(BytesOf(WithoutByteOrderMark(bytes_))); }

// Afterwards the content is empty, and views that Bytes gave out earlier must not be used.
void TextAsset::Release() {
    MarkReleased();
    bytes_ = {};
}

}  // namespace engine
