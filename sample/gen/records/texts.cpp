#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/made_files.h"
#include "ui/fe_localised.h"

namespace corvanta::samplegen {

// Each language of the folder text/, as it is written and compiled.
bool texts(char** arguments) {
    const std::string folder = std::string(arguments[0]) + "/Frontend/Text/";
    const MadeFiles sources("text");
    for (const std::string& name : listFolder("text")) {
        writeFile(folder + name, readFile("text/" + name));
        writeFile(std::filesystem::path(folder + name).replace_extension("hxt"),
                  FELanguageTable(name.c_str()).compiled());
    }
    return true;
}

}  // namespace corvanta::samplegen
