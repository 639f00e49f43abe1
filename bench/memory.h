// What a process holds in memory.
#pragma once

#include <fstream>
#include <string>
#include <unistd.h>

inline double ResidentMegabytes(pid_t process = getpid()) {
    double pages = 0, resident = 0;
    std::ifstream("/proc/" + std::to_string(process) + "/statm") >> pages >> resident;
    return resident * getpagesize() / 1e6;
}
