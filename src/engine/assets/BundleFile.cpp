/*
 * Reads and writes bundle files: a header, a table in JSON, and then the assets' bytes in one
 * block each. Opening reads the header and table alone; `Read` fetches and unpacks a single block
 * when it is asked for. Table and blocks go through the same `Pack` and `Unpack`, which guard them
 * with a checksum. Whatever doesn't fit together ends in an exception, so a constructed object has
 * a complete table.
 */
#include "engine/assets/BundleFile.h"

#include <zlib.h>

#include <cstring>

#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"
#include "engine/io/Files.h"
#include "engine/text/Encoding.h"
#include "engine/text/Json.h"

namespace engine {
namespace {

// The start of the file. All numbers are little-endian, as in memory.
struct Header {
    // The struct is copied to and from the file as it stands, so its layout is the format: 8 bytes
    // and three numbers of 4 make 20, with no gaps.
    char mark[8] = {'b', 'u', 'n', 'd', 'l', 'e', ' ', '1'};
    uint32_t packed = 0, size = 0, checksum = 0;  // of the table
};

uint32_t Checksum(std::span<const uint8_t> bytes) {
    return static_cast<uint32_t>(crc32_z(0, bytes.data(), bytes.size()));
}

std::vector<uint8_t> Pack(std::span<const uint8_t> bytes) {
    std::vector<uint8_t> packed(MaxCompressedLz4Size(bytes.size()));
    packed.resize(bytes.empty() ? 0 : CompressLz4(bytes, packed));
    // Bytes that don't get smaller stay as they are; Unpack recognises them by their size.
    if (packed.size() >= bytes.size()) packed.assign(bytes.begin(), bytes.end());
    return packed;
}

std::string Unpack(std::vector<uint8_t> packed, uint32_t size, uint32_t checksum) {
    // The checksum is that of the packed bytes, so damage is noticed before anything is unpacked.
    if (Checksum(packed) != checksum) throw CodecError("the file is damaged");
    // Equal sizes mean that the bytes were stored as they are. `Pack` keeps this clear: 100 bytes
    // that pack to 100 are stored unpacked, while 99 means compressed.
    if (packed.size() == size) return std::string(CharsOf(packed));
    // The size comes from the file. This limit stops a wrong one from claiming up to 4 GB of
    // memory for a few packed bytes.
    if (size > packed.size() * Lz4MaxUnpackedPerByte) throw CodecError("the file is damaged");
    std::string bytes(size, '\0');
    std::span<uint8_t> target(reinterpret_cast<uint8_t*>(bytes.data()), bytes.size());
    if (DecompressLz4(packed, target) != size) throw CodecError("the file is damaged");
    return bytes;
}

}  // namespace

BundleFile::BundleFile(const std::string& path) : name_(path), file_(std::in_place, path, File::Mode::Read) {
    length_ = static_cast<uint64_t>(file_->Length());
    ReadTable();
}

BundleFile::BundleFile(std::vector<uint8_t> bytes, std::string name)
    : name_(std::move(name)), memory_(std::move(bytes)), length_(memory_.size()) {
    ReadTable();
}

std::vector<uint8_t> BundleFile::ReadBytes(uint64_t offset, size_t length) const {
    // Subtracts instead of adding, as `offset + length` could overflow. With 100 bytes in the
    // file, offset 90 and length 20, 20 is more than the 10 left, and this throws.
    if (offset > length_ || length > length_ - offset) throw CodecError("the file is cut off");
    if (!file_) return {memory_.begin() + offset, memory_.begin() + offset + length};
    std::vector<uint8_t> bytes(length);
    // Seek and read belong together: another thread that seeks in between would make this one read
    // the wrong place. Bundles are read by worker threads too.
    std::lock_guard lock(lock_);
    file_->Seek(static_cast<int64_t>(offset));
    if (file_->Read(bytes) != length) throw CodecError("the file is cut off");
    return bytes;
}

void BundleFile::ReadTable() {
    Header header;
    // Asks for no more than there is, so a file of 10 bytes is reported as no bundle rather than
    // as cut off.
    auto start = ReadBytes(0, std::min<uint64_t>(length_, sizeof header));
    if (start.size() < sizeof header || std::memcmp(start.data(), header.mark, sizeof header.mark) != 0)
        throw CodecError("this is no bundle");
    std::memcpy(&header, start.data(), sizeof header);
    // Offsets in the table count from here: with a packed table of 300 bytes, the first block
    // starts at 320.
    assetsOffset_ = sizeof header + header.packed;
    Json table = Json::Parse(Unpack(ReadBytes(sizeof header, header.packed), header.size, header.checksum));
    auto number = [](const Json& json, const char* name) {
        int64_t value = json.At(name).Int();
        // Checked before the cast, which would otherwise silently cut off the upper bits.
        if (value < 0 || value > std::numeric_limits<uint32_t>::max()) throw CodecError("the file is damaged");
        return static_cast<uint32_t>(value);
    };
    for (const Json& row : table.At("assets").Items()) {
        Entry& entry = entries_.emplace_back();
        entry.path = row.At("path").Text();
        entry.kind = row.At("kind").Text();
        for (const Json& path : row.At("uses").Items()) entry.dependencies.push_back(path.Text());
        // A negative offset becomes a huge number here, which `Read` then refuses.
        entry.offset = static_cast<uint64_t>(row.At("offset").Int());
        entry.packedSize = number(row, "packed");
        entry.size = number(row, "size");
        entry.checksum = number(row, "checksum");
    }
    mainIndex_ = number(table, "main");
    // This also refuses a bundle without any assets, as even index 0 is then too high.
    if (mainIndex_ >= entries_.size()) throw CodecError("the file is damaged");
}

std::string BundleFile::Read(const Entry& entry) const {
    // Tested before the sum below, which could wrap round: an offset of -8 with blocks from 320 on
    // would lead to 312, into the table.
    if (entry.offset > length_) throw CodecError("the file is cut off");
    return Unpack(ReadBytes(assetsOffset_ + entry.offset, entry.packedSize), entry.size, entry.checksum);
}

// Uses just the path, kind and dependencies of each entry; offset, sizes and checksum are worked
// out anew. `main` is a position in `contents`.
void BundleFile::Write(const std::string& path, const std::vector<Content>& contents, size_t main) {
    Json rows = Json::Array();
    std::vector<uint8_t> blocks;
    for (const auto& [entry, bytes] : contents) {
        std::vector<uint8_t> packed = Pack(BytesOf(bytes));
        Json uses = Json::Array();
        for (const std::string& other : entry.dependencies) uses.Add(other);
        rows.Add(Json::Object({{"path", entry.path},
                               {"kind", entry.kind},
                               {"uses", uses},
                               {"offset", blocks.size()},
                               {"packed", packed.size()},
                               {"size", bytes.size()},
                               {"checksum", Checksum(packed)}}));
        // Added after the row was made, so that `blocks.size()` was still the start of this block:
        // after a first one of 300 bytes, the second has offset 300.
        blocks.insert(blocks.end(), packed.begin(), packed.end());
    }
    std::string table = Json::Object({{"main", main}, {"assets", rows}}).Write();
    // The table can be packed last although it comes first in the file, because its offsets don't
    // depend on its own length.
    std::vector<uint8_t> packed = Pack(BytesOf(table));
    Header header;
    header.packed = static_cast<uint32_t>(packed.size());
    header.size = static_cast<uint32_t>(table.size());
    header.checksum = Checksum(packed);

    std::vector<uint8_t> file(sizeof header);
    std::memcpy(file.data(), &header, sizeof header);
    file.insert(file.end(), packed.begin(), packed.end());
    file.insert(file.end(), blocks.begin(), blocks.end());
    files::Delete(path);
    files::Write(path, file);
}

}  // namespace engine
