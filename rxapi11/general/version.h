// What the library calls itself and its surroundings, for clients, scripts and file headers.
#pragma once

struct LibraryVersion {
    const char* platform_name;
    double platform_number;
    const char* software_name;
    double software_number;
};

inline constexpr LibraryVersion library_version = {"Win32 API DLL", 75.0, "Rendrix", 1.3};
