// What the driver knows of printers: the list "kvxprint.dat", which names a definition file for
// each model, and those files, which hold papers, media and ways to print.
#pragma once

#include "rxapi11/printer/kvx/byte_reader.h"

#include <array>
#include <vector>

struct kvx_listed_printer {
    std::string file;
    std::vector<std::string> models;
};
// Never empty.
std::vector<kvx_listed_printer> kvx_read_printer_list(kvx_bytes file);

struct kvx_paper {
    int width, height; // tenths of a millimetre
    std::string name;
};

struct kvx_mode {
    int halftone_method = 0; // up to 4 by a matrix, from 5 on by error diffusion
    int quality = 2;
    int render_x = 0, render_y = 0, print_x = 0, print_y = 0; // dots an inch
    std::string main_table, other_main_table, ink_table, density_table;
    std::array<std::string, 6> matrices; // one for each ink
    std::array<uint8_t, 3> method_bytes = {};
    std::vector<uint8_t> depth_bytes;
    int bits = 1; // of a dot
    int levels = 2;
    int inks = 4;
    bool two_levels = false; // where the dots are not square
};

struct kvx_mode_list {
    std::vector<kvx_mode> modes;
    size_t usual = 0;
};
using kvx_mode_set = std::array<kvx_mode_list, 2>;

struct kvx_medium {
    uint8_t code; // for the printer
    int id;       // for callers
    kvx_mode_set normal, other;
};

// It has at least one paper, and one medium; each medium has a mode.
struct kvx_definition {
    std::vector<kvx_paper> papers;
    std::vector<kvx_medium> media;
};
kvx_definition kvx_read_definition(kvx_bytes file, std::string_view name);

// What a caller has chosen, as places in the definition's lists; -1 until he does.
struct kvx_selection {
    int8_t medium = -1;
    int8_t paper = -1;
    int8_t quality = -1; // 0 to 4
    int8_t mode_list = -1;
    int8_t mode_set = -1;
};
const kvx_medium& kvx_chosen_medium(const kvx_definition& definition,
                                    const kvx_selection& selection);
const kvx_paper& kvx_chosen_paper(const kvx_definition& definition, const kvx_selection& selection);
const kvx_mode& kvx_chosen_mode(const kvx_definition& definition, const kvx_selection& selection);
