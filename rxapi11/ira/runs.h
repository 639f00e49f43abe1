// Rows whose bytes are coded as runs.
//
// A control byte c below 128 stands before c + 1 bytes as they are; any other one stands before a
// byte that is to be repeated 257 - c times. A run ends with its row at the latest.
#pragma once

#include <cstdint>
#include <span>

class img_run_reader {
public:
    enum class Result { needs_more, row_complete, too_long };

    // Goes on with a row and takes from the input what it needs; the rest of a run may come with a
    // later piece.
    Result expand(std::span<const uint8_t>& input, std::span<uint8_t> row);

private:
    size_t filled = 0; // bytes of the row
    size_t count = 0;  // bytes that the current run still has to give
    bool repeats = false;
};
