#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

namespace corvanta {

// Keeps what is printed while it lives, away from the test's own output. Failures in that time are printed
// with it afterwards.
class Console {
public:
    Console() { ::testing::internal::CaptureStdout(); }
    ~Console() {
        if (isOpen)
            text();
    }
    Console(const Console&) = delete;
    Console& operator=(const Console&) = delete;

    std::string text() {  // once; what follows is no longer kept
        isOpen = false;
        const std::string kept = ::testing::internal::GetCapturedStdout();
        if (::testing::Test::HasFailure())
            std::fputs(kept.c_str(), stdout);
        return kept;
    }

private:
    bool isOpen = true;
};

// What a call prints.
template <class Call>
std::string printed(const Call& call) {
    Console console;
    call();
    return console.text();
}

}  // namespace corvanta
