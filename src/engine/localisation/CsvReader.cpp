#include "engine/localisation/CsvReader.h"

#include "engine/text/Encoding.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"

namespace engine {

CsvReader::CsvReader(std::string_view text, char separator)
    : text_(WithoutByteOrderMark(text)), separator_(separator) {}

bool CsvReader::Next(std::vector<std::string>& cells) {
    while (at_ < text_.size()) {
        rowLine_ = line_;
        unclosedQuotesLine_ = 0;
        cells.clear();
        bool hasMoreCells = true;
        while (hasMoreCells) {
            cells.push_back(ReadCell());
            hasMoreCells = at_ < text_.size() && text_[at_] == separator_;
            if (hasMoreCells) ++at_;
        }
        // The end of the row: CR, LF or both.
        if (at_ < text_.size() && text_[at_] == '\r') ++at_;
        if (at_ < text_.size() && text_[at_] == '\n') ++at_;
        ++line_;
        if (cells.size() > 1 || !cells.front().empty()) return true;
    }
    return false;
}

std::string CsvReader::ReadCell() {
    std::string cell;
    const size_t line = line_;
    if (at_ < text_.size() && text_[at_] == '"') {
        size_t openingQuote = at_++;
        while (true) {
            if (at_ == text_.size())
                throw ParseError("the quote that opens here is never closed; add a \" at the end of the text", text_,
                                 openingQuote);
            char letter = text_[at_++];
            if (letter == '\n') ++line_;
            if (letter == '"') {
                if (at_ == text_.size() || text_[at_] != '"') break;
                ++at_;
            }
            cell += letter;
        }
    }
    // Text behind closing quotes belongs to the cell, too.
    const size_t quotedLength = cell.size();
    while (at_ < text_.size() && text_[at_] != separator_ && text_[at_] != '\n' && text_[at_] != '\r')
        cell += text_[at_++];
    if (line_ > line && !unclosedQuotesLine_ && !Trim(std::string_view(cell).substr(quotedLength)).empty())
        unclosedQuotesLine_ = line;
    return cell;
}

}  // namespace engine
