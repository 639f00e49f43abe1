// The Image effect stretches one picture over the square that holds the outline.
#pragma once

#include "albumist/LustraEffects/Lfx/module.h"

struct LFX_Element;

// They are kept in the file, and nothing is drawn with them.
struct LFX_ImageMargins {
    double top = 0;
    double left = 0;
    double bottom = 0;
    double right = 0;

    bool operator==(const LFX_ImageMargins&) const = default;
    LFX_Element Element();
};

class LFX_ImageParams : public LFX_CopyableParams<LFX_ImageParams> {
public:
    static constexpr std::string_view no_picture = "None loaded";

    bool Read(LFX_XmlReader& reader, std::string_view picture_folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;
    void SetPath(const std::string& value, bool notify) { LFX_Change(path, value, notify); }
    void SetMargins(const LFX_ImageMargins& value, bool notify) {
        LFX_Change(margins, value, notify);
    }

    std::string path{no_picture};
    std::string folder; // Where the picture is looked for when the path names no file.
    LFX_ImageMargins margins;
};
