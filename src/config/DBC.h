// For scripts: tables of tab-separated columns. The first line names the columns, the first field of each further line
// is its key. Before the first table, register a function that reads files:
//
//     FileReaderProxy::RegisterReadFileHandler(read);
//     DBC items;
//     if (items.Load("items.txt")) items.GetField("7", "name");
#pragma once

#include <istream>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Converter.h"
#include "core/HomePath.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/type/Callback.h"

namespace QEND {

class DBC;

class FileReaderProxy {
public:
    using Bytes = std::optional<std::vector<uint8_t>>;  // nothing when the file can't be read
    using delegateReadFile = engine::Callback<Bytes(const std::string& path)>;

    static void Describe(engine::Type<FileReaderProxy>& type);
    static void RegisterReadFileHandler(delegateReadFile handler);
    static Bytes ReadFileAsArray(const std::string& filePath);
    // Returns the bytes as a text; nothing when the file can't be read.
    static std::optional<std::string> ReadFileAsMemoryStream(const std::string& filePath);
    static bool Exists(const std::string& filePath);
};

class DBC_Row : public engine::Record {
public:
    explicit DBC_Row(const DBC* table = nullptr, std::vector<std::string> fields = {})
        : Data(std::move(fields)), m_DBC(table) {}

    static void Describe(engine::Type<DBC_Row>& type);

    std::vector<std::string> Data;
    int32_t RowIndex = -1;

    bool HasFields() const { return !Data.empty(); }
    // Returns nothing for a row without fields, and an empty text beyond the last field.
    std::optional<std::string> SelectFieldByIndex(int32_t index) const;
    // Returns nothing when there is no such column, or when the row ends before it.
    std::optional<std::string> SelectFieldByName(const std::string& name) const;
    // Returns the fields of the columns whose names begin with this prefix; nothing without a header.
    std::optional<std::vector<std::string>> SelectFieldsByPrefix(const std::string& namePrefix) const;
    // Returns all fields by the names of their columns.
    std::map<std::string, std::string> SelectAllFields() const;

private:
    friend class DBC;
    // Returns how many fields have a column in the header.
    size_t CountNamedFields() const;

    const DBC* m_DBC;  // the table of this row; null once that is gone
};

class DBC : public engine::Record {
public:
    static void Describe(engine::Type<DBC>& type);

    DBC() = default;
    DBC(const DBC&) = delete;
    ~DBC();

    // Reads a file, in place of what was loaded before. Returns false when it can't be read or is empty.
    bool Load(const std::string& str);
    // Reads a table. Returns false when there isn't even a header.
    bool LoadFromStream(std::istream& sr);

    int32_t RowNum() const { return m_RowNum; }
    int32_t ColumnNum() const { return m_ColumNum; }
    const std::vector<std::string>& Header() const { return m_Header; }
    const std::string& FileName() const { return m_FileName; }

    // Returns an empty text when there is no such column.
    std::string GetHeaderNameByIndex(int32_t index) const;
    // Returns -1 when there is no such column.
    int32_t GetHeaderIndexByName(const std::string& name) const;
    // Returns null when there is no such row.
    engine::Ptr<DBC_Row> GetRowByIndex(int32_t index) const;
    // Returns an empty text when there is no such field.
    std::string GetField(int32_t rowIndex, int32_t colIndex) const;
    // Returns the field in the row with this key; an empty text without the row, nothing without the column.
    std::optional<std::string> GetField(const std::string& id, const std::string& headerName) const;

private:
    bool LoadFromText(const std::string& text);
    void Clear();
    void CreateIndex();

    std::vector<std::string> m_Header;
    std::vector<engine::Ptr<DBC_Row>> m_DataBuf;
    std::unordered_map<std::string, engine::Ptr<DBC_Row>> m_HashData;  // by their first fields
    int32_t m_RowNum = 0;
    int32_t m_ColumNum = 0;
    std::string m_FileName;
    int64_t m_FileSize = 0;
};

// Converts fields of a row. A missing field, or one of another kind, gives the default; in the functions for lists, a
// missing field gives an empty list. The last argument is ignored.
class DBCUtil {
public:
    using Row = engine::Ptr<DBC_Row>;

    static void Describe(engine::Type<DBCUtil>& type);

    static std::string ExtractString(const Row& node, const std::string& nodeName, const std::string& defualtVal,
                                     bool isMust = false);
    static std::vector<std::string> ExtractStringList(const Row& node, const std::string& nodeName,
                                                      const std::string& defualtVal = "", bool isMust = false);
    static bool ExtractBool(const Row& node, const std::string& nodeName, bool defualtVal, bool isMust = false);
    template <class T>
    static T ExtractNumeric(const Row& node, const std::string& nodeName, T defualtVal, bool = false) {
        auto field = FindField(node, nodeName);
        if (!field || field->empty()) return defualtVal;
        if (auto number = engine::TryParse<T>(*field)) return *number;
        LogBadNumber(*node, nodeName, *field);
        return defualtVal;
    }
    template <class T>
    static std::vector<T> ExtractNumericList(const Row& node, const std::string& nodeName, T = {}, bool = false) {
        auto field = FindField(node, nodeName);
        return field ? Converter::ConvertNumericList<T>(*field) : std::vector<T>();
    }
    static std::optional<std::vector<std::string>> ExtractNodeByPrefix(const Row& node, const std::string& prefix);

private:
    static std::optional<std::string> FindField(const Row& row, const std::string& fieldName);
    static void LogBadNumber(const DBC_Row& row, const std::string& fieldName, const std::string& text);
};

// The base of records that are filled from rows.
class IData : public engine::Record {
public:
    virtual bool CollectDataFromDBC(const engine::Ptr<DBC_Row>& node) = 0;  // returns false when the row can't be used
    virtual int32_t GetId() const = 0;
};

namespace detail {

// Calls `useRecord` with the record of each row. Returns false when there is no table, or when a row couldn't be used.
template <class T, class UseRecord>
bool ReadAllRecords(const std::string& file, const char* badRowFormat, UseRecord&& useRecord) {
    DBC table;
    bool allUsed = table.Load(HomePath::GetAbsolutePath(file));
    for (int32_t i = 0; i < table.RowNum(); ++i) {
        auto data = engine::New<T>();
        if (data->CollectDataFromDBC(table.GetRowByIndex(i))) {
            useRecord(data);
        } else {
            log::Info(badRowFormat, i);
            allUsed = false;
        }
    }
    return allUsed;
}

}  // namespace detail

// The records of a table by their ids. If two rows have the same id, the later one is kept.
template <std::derived_from<IData> T>
class DataDictionaryMgr {
public:
    bool CollectDataFromDBC(const std::string& file, const std::string& rootLabel = "") {
        (void)rootLabel;
        return detail::ReadAllRecords<T>(file, "DataTempalteMgr.CollectDataFromDBC collectData Row:{0} failed!",
                                         [this](const engine::Ptr<T>& data) { m_DataContainer[data->GetId()] = data; });
    }
    engine::Ptr<T> GetDataById(int32_t id) const { return engine::Find(m_DataContainer, id); }
    int32_t GetDataCount() const { return static_cast<int32_t>(m_DataContainer.size()); }
    const std::map<int32_t, engine::Ptr<T>>& GetData() const { return m_DataContainer; }
    void Clear() { m_DataContainer.clear(); }

private:
    std::map<int32_t, engine::Ptr<T>> m_DataContainer;
};

// The records of a table in the order of the file.
template <std::derived_from<IData> T>
class DataListMgr {
public:
    bool CollectDataFromDBC(const std::string& file, const std::string& rootLabel = "") {
        (void)rootLabel;
        return detail::ReadAllRecords<T>(file, "DataTableMgr.CollectDataFromDBC collectData Row:{0} failed!",
                                         [this](const engine::Ptr<T>& data) { m_DataContainer.push_back(data); });
    }
    int32_t GetDataCount() const { return static_cast<int32_t>(m_DataContainer.size()); }
    const std::vector<engine::Ptr<T>>& GetData() const { return m_DataContainer; }
    void Clear() { m_DataContainer.clear(); }

private:
    std::vector<engine::Ptr<T>> m_DataContainer;
};

}  // namespace QEND
