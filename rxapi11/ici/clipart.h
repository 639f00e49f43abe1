// Clip-art: a drawing in a file of its own, with arguments that whoever uses it fills in.
//
// The file begins with "#RXC1" and a header of "#" lines, which tell its size, its names in several
// languages, its arguments, and the files it needs. Behind "#end-header" stands a script that
// defines the function "clipart", which draws it.
#pragma once

#include "rxapi11/ici/script.h"
#include "rxapi11/rip/node.h"

#include <functional>
#include <span>

struct rx_clipart_box {
    double min_x = 0, min_y = 0, max_x = 0, max_y = 0;
};

// Texts that begin with the two letters of their language and a blank.
using rx_clipart_names = std::vector<std::string>;

struct rx_clipart_argument {
    int kind = 0; // 1 a gob, 2 a text, 3 a number; 0 while only its name is known
    rx_clipart_names names;
    rx_clipart_box box;
    int horizontal_placement = 0; // centre, left, right; 5 when it does not matter
    int vertical_placement = 0;   // centre, top (3), bottom (4); 5 likewise
};

struct rx_clipart {
    rx_clipart_box box;
    rx_clipart_names names;
    std::vector<std::string> files; // where they are now, the clip-art itself first
    std::vector<rx_clipart_argument> arguments;
    std::vector<uint8_t> icon; // 64 rows of 64 grey values, or none
    ici::Root scope;           // holds "clipart"
};

// Is asked for a file that cannot be found; it may change the path and answers whether to try
// again.
using rx_file_finder = std::function<bool(std::string& path)>;

// Nothing with an error pending.
std::unique_ptr<rx_clipart> clipart_load(Core& core, const std::string& path,
                                         const rx_file_finder& find);
rip_node_ref clipart_draw(Core& core, const rx_clipart& clipart,
                          std::span<const ici::Value> arguments);
