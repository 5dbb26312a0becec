#include "database/options_output.h"

namespace corvanta {
namespace {

constinit OptionsOutput nowhere;
constinit OptionsOutput* currentOutput = &nowhere;

}  // namespace

OptionsOutput& OptionsOutput::current() { return *currentOutput; }
void OptionsOutput::setCurrent(OptionsOutput& output) { currentOutput = &output; }

}  // namespace corvanta
