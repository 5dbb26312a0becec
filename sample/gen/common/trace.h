#pragma once

#include <filesystem>
#include <string>
#include <vector>

// What a step of the disc's build has read and made. The build runs a step when one of its files has changed.
// The step then looks closer, at single cells of tables, and is done at once if nothing that it has read has
// changed.
namespace corvanta::samplegen {

// Paths are relative to the folder in which the step runs, so that a copied project looks at its own files.
std::string tracedPath(const std::filesystem::path& path);

void traceFile(const std::filesystem::path& path, const std::string& bytes);
void traceFolder(const std::filesystem::path& path, const std::vector<std::string>& names);
void traceTables(const std::string& path, const std::string& outline);
// The place is "path, table, row, column", with tabs between them.
void traceCell(const std::string& place, const std::string& text);
void traceMade(const std::filesystem::path& path);

// A step's mark is a file that lists all of this, each entry behind its hash.
bool isUpToDate(const std::filesystem::path& mark);
void writeMark(const std::filesystem::path& mark);

}  // namespace corvanta::samplegen
