// The third stage: rows of dots become the printer's commands.
#pragma once

#include "rxapi11/printer/byte_sink.h"
#include "rxapi11/printer/kvx/definition.h"
#include "rxapi11/printer/kvx/output.h"

// In rendered pixels, from the paper's top left corner.
struct kvx_area {
    int x = 0, y = 0, width = 0, height = 0;
};

class kvx_code_stage {
public:
    kvx_code_stage(kvx_output& output, const kvx_mode& mode);

    void start_page(const kvx_area& area, int paper_height, uint8_t medium_code);
    void write_ink(size_t ink, kvx_bytes dots);
    void next_row() { rows_passed++; }
    void feed();
    void end_job();

private:
    void send();

    kvx_output& output;
    const kvx_mode mode;
    bool packs_by_three;
    int rows_passed = 0; // since the last that had dots
    byte_sink waiting;
    std::vector<uint8_t> by_three, compressed;
};

// Dots of five levels, two in a byte, become three in a byte.
void kvx_pack_by_three(kvx_bytes dots, std::vector<uint8_t>& packed);
void kvx_pack_bits(kvx_bytes bytes, std::vector<uint8_t>& packed);
