#pragma once

#include <map>
#include <string>
#include <vector>

using Files = std::map<std::string, std::string>; // The bytes for each name.

// The order in which the places of a square get their dots, so that the dots keep as far from each
// other as they can at every shade, also where the square repeats.
constexpr int noise_side = 64;
const std::vector<int>& BlueNoise();

void AddScreenSets(Files& files);
void AddPhotoPrinter(Files& files);
