#include "online/server/server_program.h"

int main(int argc, char** argv) { return corvanta::runServer({argv + 1, argv + argc}); }
