// What the toolkit needs of the program around it. The shell fills this in at the start; a test
// overrides what it is about. Without either, every picture fails and nothing else happens.
#pragma once

#include <array>
#include <functional>
#include <string>

#include "albumist/foundation/geometry.h"
#include "albumist/screen/bridge/pixels.h"

class APP_Prefs;

// A picture for the image worker to make: of a file or, without a path, of a page description.
struct VQK_PictureOrder {
    std::string path = {};
    std::string script = {};
    UT_Rect script_area = {};
    platform::Size box = {}; // What it is fitted into, in real pixels.
};

// No pixels, or an error text, mean that it failed.
using VQK_PictureReply = std::function<void(VWDX_Pixels pixels, const std::string& error)>;

class VQK_Services {
public:
    virtual ~VQK_Services() = default;

    // The caller numbers its requests, and no number comes twice. The reply comes on the thread of
    // the windows, once at most; it may still come after a cancellation.
    virtual void RequestPicture(uint64_t number, const VQK_PictureOrder& order,
                                VQK_PictureReply reply);
    virtual void CancelPicture(uint64_t /*number*/) {}

    virtual APP_Prefs* GetPreferences() { return nullptr; }
    virtual void ShowHelp(uint32_t /*topic*/, uint32_t /*command*/) {} // A platform::HelpCommand.
    virtual std::array<int, 4> GetProgramVersion() { return {}; }
};

VQK_Services& VQK_GetServices();
void VQK_SetServices(VQK_Services* services); // They stay the caller's; null takes them away.
