#include "sample/gen/commands.h"
#include "sample/gen/menu/menu_pictures.h"
#include "sample/gen/menu/screen_files.h"

namespace corvanta::samplegen {

bool menu(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    if (set == "screens") {
        writeScreenFiles(made);
    } else {
        drawMenuPictures(made);
        drawKeySheets(made);
    }
    return true;
}

}  // namespace corvanta::samplegen
