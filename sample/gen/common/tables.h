#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

// A line of a table. To ask for a column that it lacks, or for a number where there is text, throws and names
// the line.
class Row {
public:
    // Cells are noted under the trace, if there is one, when they are read.
    Row(std::string where, const std::map<std::string, std::string>& cellsByColumn, std::string trace = "");

    bool has(const std::string& column) const;  // with something in it
    const std::string& operator[](const std::string& column) const;
    f64 number(const std::string& column) const;
    int integer(const std::string& column) const { return int(number(column)); }
    std::vector<std::string> words(const std::string& column) const;  // separated by blanks
    std::vector<f64> numbers(const std::string& column) const;        // at least one
    [[noreturn]] void fail(const std::string& fault) const;

    const std::string& untraced(const std::string& column) const;  // for the trace itself

private:
    struct Cell {
        std::string text;
        mutable std::atomic<bool> isTraced = false;
    };
    const Cell* find(const std::string& column) const;

    std::string where;  // "tables/world.txt:12"
    std::string trace;
    std::shared_ptr<const std::map<std::string, Cell>> cells;  // shared by all copies
};

using Table = std::vector<Row>;

using Tables = std::map<std::string, Table>;

// The tables of a file by their names: "[drivers]", then the columns' names, then the rows, all with "|"
// between the cells. Empty lines and those that begin with "#" don't count.
Tables readTables(const std::string& path);
Tables parseTables(const std::string& path, const std::string& text);
std::string outlineOf(const Tables& tables);  // names and numbers of rows
Tables readTablesIfThere(const std::string& path);

const Table& tableOf(const Tables& tables, const std::string& name);  // empty when there is none

}  // namespace corvanta::samplegen
