#pragma once

namespace corvanta {

// Debug text and shared drawing states. It prints nothing yet.
class DebugPrinter {};

}  // namespace corvanta
