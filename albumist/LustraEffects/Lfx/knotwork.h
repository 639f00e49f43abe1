// The Knotwork effect. Its layers are read and generated like all others, and draw nothing.
#pragma once

#include "albumist/LustraEffects/Lfx/module.h"

class LFX_KnotworkParams : public LFX_CopyableParams<LFX_KnotworkParams> {
public:
    bool Read(LFX_XmlReader& reader, std::string_view folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;
    void SetValue(size_t index, double value, bool notify) {
        LFX_Change(values.at(index), value, notify);
    }
    void SetFlag(bool value, bool notify) { LFX_Change(flag, value, notify); }

    // For whoever edits the effect: neither its file nor its generator knows them.
    std::array<double, 4> values = {50, 50, 50, 50};
    bool flag = true;
};
