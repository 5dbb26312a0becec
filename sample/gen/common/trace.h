#pragma once

#include <filesystem>
#include <string>
#include <vector>

// What a step of the disc's build has read and made. The build runs a step when one of its files changed; the
// step looks closer, and is done at once if nothing changed that it has read: of a table that is a cell.
namespace corvanta::samplegen {

// Paths count from the folder in which the step runs, so that a copied project looks at its own files.
std::string tracedPath(const std::filesystem::path& path);

void traceFile(const std::filesystem::path& path, const std::string& bytes);
void traceFolder(const std::filesystem::path& path, const std::vector<std::string>& names);
void traceTables(const std::string& path, const std::string& outline);
void traceCell(const std::string& place,
               const std::string& text);  // "path, table, row, column" with tabs between
void traceMade(const std::filesystem::path& path);

// The mark of a step is the list of all this, behind their hashes.
bool isUpToDate(const std::filesystem::path& mark);
void writeMark(const std::filesystem::path& mark);

}  // namespace corvanta::samplegen
