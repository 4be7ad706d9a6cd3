// Reads comma-separated text row by row. Cells in quotes may hold separators, line breaks and doubled quotes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class CsvReader {
public:
    // The text must outlive the reader.
    explicit CsvReader(std::string_view text, char separator = ',');

    // Reads the next row that is not blank. Returns false at the end. Throws ParseError for quotes that never close.
    bool Next(std::vector<std::string>& cells);
    // Returns the line in which the row begins that was read last, counted from 1.
    size_t Line() const { return rowLine_; }
    // Returns the line in which this row opens quotes that were probably never closed, or 0. The sign is a quoted cell
    // of several lines with more text behind its closing quotes: those were meant to open another cell, and the lines
    // between are rows that this cell has swallowed.
    size_t UnclosedQuotesLine() const { return unclosedQuotesLine_; }

private:
    std::string ReadCell();

    std::string_view text_;
    char separator_;
    size_t at_ = 0;
    size_t line_ = 1, rowLine_ = 0, unclosedQuotesLine_ = 0;
};

}  // namespace engine
