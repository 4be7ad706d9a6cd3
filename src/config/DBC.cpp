/*
 * Loads tab-separated text into rows and converts their fields for scripts. The path runs from the
 * registered read handler through DBC::Load, LoadFromText and LoadFromStream to CreateIndex, which
 * makes rows findable by key. Rows point back to their table, because only the table knows the
 * column names; Clear cuts that link before the table drops them. DBCUtil sits on top and replaces
 * missing or unusable fields with defaults.
 */
#include "config/DBC.h"

#include <algorithm>
#include <limits>
#include <sstream>

#include "core/CheckedGamePath.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

// Held as one shared object, so a single handler serves all tables, and registering another
// replaces it.
struct Reader {
    FileReaderProxy::delegateReadFile read;
};

// Lines end at a carriage return, a line feed or both.
bool ReadLine(std::istream& from, std::string& line) {
    line.clear();
    int next = from.get();
    // Only an end before the first character means that no line is left. A last line without a
    // line end is still returned, and a line end at the very end of the text adds no empty line.
    if (next == std::istream::traits_type::eof()) return false;
    for (; next != std::istream::traits_type::eof() && next != '\n' && next != '\r'; next = from.get())
        line += static_cast<char>(next);
    // Takes the pair as one line end; otherwise the line feed would be read as an additional empty
    // line.
    if (next == '\r' && from.peek() == '\n') from.get();
    return true;
}

std::vector<std::string> Fields(const std::string& line) {
    auto parts = engine::Split(line, '\t');
    // Copies the fields into strings of their own, since LoadFromStream reuses `line` for the next
    // line.
    return {parts.begin(), parts.end()};
}

}  // namespace

// --- Files

void FileReaderProxy::Describe(engine::Type<FileReaderProxy>& type) {
    type.Statics<&FileReaderProxy::RegisterReadFileHandler, &FileReaderProxy::ReadFileAsArray,
                 &FileReaderProxy::ReadFileAsMemoryStream>()
        .Static(
            "Exists", +[](GameFile path) { return Exists(path); });
}

void FileReaderProxy::RegisterReadFileHandler(delegateReadFile handler) {
    engine::Shared<Reader>().read = std::move(handler);
}

FileReaderProxy::Bytes FileReaderProxy::ReadFileAsArray(const std::string& filePath) {
    const delegateReadFile& read = engine::Shared<Reader>().read;
    // A missing handler and a handler that throws look the same to the caller: nothing is
    // returned, and only the log tells them apart.
    if (!read) {
        log::Info("ReadFileByEngine handler have not register: {0}", filePath);
        return {};
    }
    try {
        return read(filePath);
    } catch (const std::exception& failure) {
        log::Info("Excepton{0}", failure.what());
        log::Info("{0}", engine::log::CallStack());
        return {};
    }
}

std::optional<std::string> FileReaderProxy::ReadFileAsMemoryStream(const std::string& filePath) {
    // Tests whether there is a result, not whether it has bytes, so an empty file gives an empty
    // text. Both ends are passed, so zero bytes inside the file don't cut the text short.
    if (Bytes bytes = ReadFileAsArray(filePath)) return std::string(bytes->begin(), bytes->end());
    log::Info("Err ReadFileAsMemoryStream failed:{0}\n", filePath);
    return {};
}

bool FileReaderProxy::Exists(const std::string& filePath) { return engine::files::IsFile(filePath); }

// --- A row

void DBC_Row::Describe(engine::Type<DBC_Row>& type) {
    type.ScriptOnlyFields<&DBC_Row::Data, &DBC_Row::RowIndex>()
        .Properties<&DBC_Row::HasFields>()
        .Methods<&DBC_Row::SelectFieldByIndex, &DBC_Row::SelectFieldByName, &DBC_Row::SelectFieldsByPrefix,
                 &DBC_Row::SelectAllFields>();
}

// A row can have more fields than the header has names: with 3 names and 5 fields this gives 3. It
// gives 0 once the row has lost its table, which also protects the callers' loops from using the
// null pointer.
size_t DBC_Row::CountNamedFields() const { return m_DBC ? std::min(Data.size(), m_DBC->Header().size()) : 0; }

std::optional<std::string> DBC_Row::SelectFieldByIndex(int32_t index) const {
    if (Data.empty()) return {};
    // For the fields "7" and "sword", index 1 gives "sword", while 2 and -1 both give an empty
    // text. The header isn't needed, so this still works after the table is gone.
    return index >= 0 && static_cast<size_t>(index) < Data.size() ? Data[static_cast<size_t>(index)] : "";
}

std::optional<std::string> DBC_Row::SelectFieldByName(const std::string& name) const {
    // Names are known only to the table, so a row that outlives it finds nothing by name.
    const int32_t column = m_DBC ? m_DBC->GetHeaderIndexByName(name) : -1;
    if (column < 0 || static_cast<size_t>(column) >= Data.size()) return {};
    return Data[static_cast<size_t>(column)];
}

std::optional<std::vector<std::string>> DBC_Row::SelectFieldsByPrefix(const std::string& namePrefix) const {
    std::vector<std::string> fields;
    // Has to be checked first, since every name starts with an empty prefix and all fields would
    // match. The result is an empty list, as it is when no column matches, and not the "nothing"
    // of a missing header.
    if (namePrefix.empty()) return fields;
    if (!m_DBC || m_DBC->Header().empty()) return {};
    for (size_t i = 0; i < CountNamedFields(); ++i) {
        if (m_DBC->Header()[i].starts_with(namePrefix)) fields.push_back(Data[i]);
    }
    return fields;
}

std::map<std::string, std::string> DBC_Row::SelectAllFields() const {
    std::map<std::string, std::string> fields;
    // When two columns share a name, emplace keeps the first, the same one that
    // GetHeaderIndexByName finds.
    for (size_t i = 0; i < CountNamedFields(); ++i) fields.emplace(m_DBC->Header()[i], Data[i]);
    return fields;
}

// --- A table

void DBC::Describe(engine::Type<DBC>& type) {
    using Field = std::string (DBC::*)(int32_t, int32_t) const;
    using KeyedField = std::optional<std::string> (DBC::*)(const std::string&, const std::string&) const;
    // Under the name LoadFromStream scripts pass the whole text of a table, which LoadFromText
    // wraps in a stream.
    type.Constructor<>()
        .Methods<&DBC::Load>()
        .Method("LoadFromStream", &DBC::LoadFromText)
        .Properties<&DBC::RowNum, &DBC::ColumnNum, &DBC::Header, &DBC::FileName>()
        .Methods<&DBC::GetHeaderNameByIndex, &DBC::GetHeaderIndexByName, &DBC::GetRowByIndex>()
        .Method("GetField", static_cast<Field>(&DBC::GetField))
        .Method("GetField", static_cast<KeyedField>(&DBC::GetField));
}

DBC::~DBC() { Clear(); }

void DBC::Clear() {
    // The link is a plain pointer and would dangle otherwise. A row held elsewhere keeps its
    // fields, but not their names. The header and the column count are left alone, because
    // LoadFromStream has just set them when it calls this.
    for (const auto& row : m_DataBuf) row->m_DBC = nullptr;  // somebody may still hold the row
    m_DataBuf.clear();
    m_HashData.clear();
    m_RowNum = 0;
}

bool DBC::Load(const std::string& str) {
    if (str.empty()) return false;
    const auto text = FileReaderProxy::ReadFileAsMemoryStream(str);
    if (!text) {
        log::Info("Excepton DBC, Warning, Load file error or file is empty: {0}", str);
        return false;
    }
    // Set before the rows are read, because CreateIndex names the file when it logs a repeated
    // key.
    m_FileName = str;
    m_FileSize = static_cast<int64_t>(text->size());
    if (text->empty() || m_FileSize >= std::numeric_limits<int32_t>::max()) return false;
    return LoadFromText(*text);
}

bool DBC::LoadFromText(const std::string& text) {
    std::istringstream lines(text);
    return LoadFromStream(lines);
}

bool DBC::LoadFromStream(std::istream& sr) {
    std::string line;
    // Nothing has been changed up to here, so text without a header line leaves the previous rows
    // in place.
    if (!ReadLine(sr, line)) return false;
    // A byte order mark would otherwise become part of the first column's name, and a search for
    // that name would fail.
    m_Header = Fields(std::string(engine::WithoutByteOrderMark(line)));
    m_ColumNum = static_cast<int32_t>(m_Header.size());
    Clear();
    while (ReadLine(sr, line)) {
        // Such lines are comments, so a key can't begin with this sign. The header line is not
        // tested for it.
        if (line.starts_with('#')) continue;
        auto fields = Fields(line);
        // The first field is the key, so a line that starts with a tab is left out.
        if (fields.front().empty()) continue;
        // With four columns, a line holding "7" and "sword" gets two empty fields, so its later
        // columns read as empty and not as missing. Longer lines keep their extra fields, which
        // only SelectFieldByIndex reaches.
        if (fields.size() < m_Header.size()) fields.resize(m_Header.size());
        m_DataBuf.push_back(engine::New<DBC_Row>(this, std::move(fields)));
        ++m_RowNum;
    }
    CreateIndex();
    return true;
}

void DBC::CreateIndex() {
    for (const auto& row : m_DataBuf) {
        // The first row with a key wins. A later one is logged and can't be found by that key, but
        // it still counts in RowNum and is reachable by its index.
        if (row->HasFields() && !m_HashData.emplace(row->Data.front(), row).second)
            log::Info("DBC.CreateIndex FileName:{0} SameKey:{1}", m_FileName, row->Data.front());
    }
}

std::string DBC::GetHeaderNameByIndex(int32_t index) const {
    return index >= 0 && static_cast<size_t>(index) < m_Header.size() ? m_Header[static_cast<size_t>(index)] : "";
}

int32_t DBC::GetHeaderIndexByName(const std::string& name) const {
    auto found = std::ranges::find(m_Header, name);
    // An empty name never matches, even if the header has a column without a name. Among equal
    // names the first column is found.
    return name.empty() || found == m_Header.end() ? -1 : static_cast<int32_t>(found - m_Header.begin());
}

engine::Ptr<DBC_Row> DBC::GetRowByIndex(int32_t index) const {
    // Counts kept rows, not lines of the file: after a header and a comment line, the next line
    // with a key is row 0.
    return index >= 0 && index < m_RowNum ? m_DataBuf[static_cast<size_t>(index)] : nullptr;
}

std::string DBC::GetField(int32_t rowIndex, int32_t colIndex) const {
    // The limit is the header's width, so extra fields of a longer row give an empty text here.
    auto row = colIndex >= 0 && colIndex < m_ColumNum ? GetRowByIndex(rowIndex) : nullptr;
    return row ? row->SelectFieldByIndex(colIndex).value_or("") : "";
}

std::optional<std::string> DBC::GetField(const std::string& id, const std::string& headerName) const {
    auto row = m_HashData.find(id);
    // An empty argument or an unknown key gives an empty text, but an unknown column gives
    // nothing, so callers can tell a misspelt column from a missing row.
    if (id.empty() || headerName.empty() || row == m_HashData.end()) return "";
    return row->second->SelectFieldByName(headerName);
}

// --- Fields as values

void DBCUtil::Describe(engine::Type<DBCUtil>& type) {
    // Default arguments aren't part of a function's type, so they are repeated here for scripts
    // and have to match the header. Scripts get the number functions for double only.
    type.Statics<&DBCUtil::ExtractString>()
        .Defaults(false)
        .Statics<&DBCUtil::ExtractStringList>()
        .Defaults(std::string(), false)
        .Statics<&DBCUtil::ExtractBool>()
        .Defaults(false)
        .Static("ExtractNumeric", &DBCUtil::ExtractNumeric<double>)
        .Defaults(false)
        .Static("ExtractNumericList", &DBCUtil::ExtractNumericList<double>)
        .Defaults(0.0, false)
        .Statics<&DBCUtil::ExtractNodeByPrefix>();
}

std::optional<std::string> DBCUtil::FindField(const Row& row, const std::string& fieldName) {
    // Brings a null row, a row without fields and an unknown column down to the same answer, so
    // the extractors need just one check.
    return row && row->HasFields() ? row->SelectFieldByName(fieldName) : std::nullopt;
}

std::string DBCUtil::ExtractString(const Row& node, const std::string& nodeName, const std::string& defualtVal, bool) {
    auto field = FindField(node, nodeName);
    // An empty field counts as missing, so a table can't use it to override a default that isn't
    // empty.
    return field && !field->empty() ? *field : defualtVal;
}

std::vector<std::string> DBCUtil::ExtractStringList(const Row& node, const std::string& nodeName, const std::string&,
                                                    bool) {
    auto field = FindField(node, nodeName);
    return field && !field->empty() ? Converter::ConvertStringList(*field) : std::vector<std::string>();
}

bool DBCUtil::ExtractBool(const Row& node, const std::string& nodeName, bool defualtVal, bool) {
    // Case and outer spaces don't matter: " TRUE " gives true. A missing field becomes an empty
    // word and, like "yes" or "2", falls through to the default.
    const std::string word = engine::LowerCase(engine::Trim(FindField(node, nodeName).value_or("")));
    if (word == "true" || word == "1") return true;
    if (word == "false" || word == "0") return false;
    return defualtVal;
}

std::optional<std::vector<std::string>> DBCUtil::ExtractNodeByPrefix(const Row& node, const std::string& prefix) {
    return node && node->HasFields() ? node->SelectFieldsByPrefix(prefix) : std::nullopt;
}

void DBCUtil::LogBadNumber(const DBC_Row& row, const std::string& fieldName, const std::string& text) {
    // Reached only when a field has text that can't be parsed; ExtractNumeric returns the default
    // for an empty field before it gets here.
    log::Info("ExtractNumeric Error node:{0} nodeName:{1} ex:{2} stacktrace:{3}", row.RowIndex, fieldName,
              "\"" + text + "\" is not a number of this kind", engine::log::CallStack());
}

}  // namespace QEND
