#include "sample/gen/common/tables.h"

#include <sstream>
#include <stdexcept>

#include "sample/gen/common/files.h"
#include "sample/gen/common/trace.h"

namespace corvanta::samplegen {
namespace {

const std::string noColumn = "|";  // in the trace: a text that no cell has

std::string trim(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") + 1 - first);
}

std::vector<std::string> cellsOf(const std::string& line) {
    std::vector<std::string> cells;
    std::istringstream text(line + "|");  // the last cell may be empty
    for (std::string cell; std::getline(text, cell, '|');)
        cells.push_back(trim(cell));
    return cells;
}

f64 toNumber(const std::string& text, const std::string& where) {
    size_t used = 0;
    try {
        const f64 value = std::stod(text, &used);
        if (used == text.size())
            return value;
    } catch (const std::logic_error&) {
    }
    throw std::runtime_error(where + ": '" + text + "' is no number");
}

}  // namespace

Row::Row(std::string place, const std::map<std::string, std::string>& cellsByColumn, std::string ownTrace)
    : where(std::move(place)), trace(std::move(ownTrace)) {
    const auto all = std::make_shared<std::map<std::string, Cell>>();
    for (const auto& [column, text] : cellsByColumn)
        (*all)[column].text = text;
    cells = all;
}

const Row::Cell* Row::find(const std::string& column) const {
    const auto found = cells->find(column);
    if (found == cells->end()) {
        if (!trace.empty())
            traceCell(trace + '\t' + column, noColumn);
        return nullptr;
    }
    if (!trace.empty() && !found->second.isTraced.exchange(true))
        traceCell(trace + '\t' + column, found->second.text);
    return &found->second;
}

bool Row::has(const std::string& column) const {
    const Cell* const cell = find(column);
    return cell && !cell->text.empty();
}

const std::string& Row::operator[](const std::string& column) const {
    if (const Cell* const cell = find(column))
        return cell->text;
    fail("there is no column '" + column + "'");
}

const std::string& Row::untraced(const std::string& column) const {
    const auto found = cells->find(column);
    return found == cells->end() ? noColumn : found->second.text;
}

void Row::fail(const std::string& fault) const { throw std::runtime_error(where + ": " + fault); }

f64 Row::number(const std::string& column) const { return toNumber((*this)[column], where); }

std::vector<std::string> Row::words(const std::string& column) const {
    std::istringstream text((*this)[column]);
    std::vector<std::string> words;
    for (std::string word; text >> word;)
        words.push_back(word);
    return words;
}

std::vector<f64> Row::numbers(const std::string& column) const {
    std::vector<f64> numbers;
    for (const std::string& word : words(column))
        numbers.push_back(toNumber(word, where));
    if (numbers.empty())
        fail("column '" + column + "' holds no number");
    return numbers;
}

Tables readTables(const std::string& path) {
    const std::string text = readOwnFile(path);
    if (text.empty())
        throw std::runtime_error(path + " can't be read");
    Tables tables = parseTables(path, text);
    traceTables(path, outlineOf(tables));
    return tables;
}

Tables parseTables(const std::string& path, const std::string& text) {
    const std::string file = tracedPath(path);
    std::istringstream lines(text);
    Tables tables;
    Table* table = nullptr;
    std::string name;
    std::vector<std::string> columns;
    std::string line;
    for (int number = 1; std::getline(lines, line); number++) {
        line = trim(line);
        const std::string where = path + ":" + std::to_string(number);
        if (line.empty() || line[0] == '#')
            continue;
        if (line[0] == '[' && line.back() == ']') {
            name = line.substr(1, line.size() - 2);
            table = &tables[name];
            columns.clear();
            continue;
        }

        const std::vector<std::string> cells = cellsOf(line);
        if (!table)
            throw std::runtime_error(where + ": a table begins with its name, as in [drivers]");
        if (columns.empty()) {
            columns = cells;
            continue;
        }
        if (cells.size() != columns.size())
            throw std::runtime_error(where + ": " + std::to_string(cells.size()) + " cells in " +
                                     std::to_string(columns.size()) + " columns");
        std::map<std::string, std::string> byColumn;
        for (size_t i = 0; i < cells.size(); i++)
            byColumn[columns[i]] = cells[i];
        const std::string trace = file + '\t' + name + '\t' + std::to_string(table->size());
        table->push_back({where, byColumn, trace});
    }
    return tables;
}

std::string outlineOf(const Tables& tables) {
    std::string outline;
    for (const auto& [name, table] : tables)
        outline += '[' + name + ']' + std::to_string(table.size());
    return outline;
}

Tables readTablesIfThere(const std::string& path) {
    listFolder(std::filesystem::path(path).parent_path());  // so that the build notices when the file appears
    return std::filesystem::exists(path) ? readTables(path) : Tables();
}

const Table& tableOf(const Tables& tables, const std::string& name) {
    static const Table none;
    const auto found = tables.find(name);
    return found == tables.end() ? none : found->second;
}

}  // namespace corvanta::samplegen
