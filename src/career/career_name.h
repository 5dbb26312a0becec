#pragma once

#include "core/text/text_field.h"

namespace corvanta {

using CareerName = TextField<32>;

}  // namespace corvanta
