#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

// The stored form of samples from -1 to 1, filled up to a whole block with silence. The parts follow one
// another, and each can be decoded without those before it. A sample that repeats does so as a whole.
std::string encodeSample(std::span<const std::vector<f32>> parts, bool repeats);

std::string waveBankBytes(std::span<const std::string> samples);  // the file; equal samples are in it once

// A sound table with its wave bank. Sounds and samples are numbered as they are added.
class BankWriter {
public:
    int addSample(std::string encoded);
    void addSound(int sample, f64 baseRate);                                     // samples a second
    void addGroup(const std::vector<std::vector<int>>& variants, f64 baseRate);  // the samples of each

    std::string waveBank() const { return waveBankBytes(samples); }
    std::string table() const;

private:
    void addRecord(i32 kind, i32 parameter, f64 baseRate);

    std::vector<std::string> samples;
    std::string entries, counts, groupSizes, records;  // the table's sections
};

}  // namespace corvanta::samplegen
