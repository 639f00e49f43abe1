// The Transform effect scales, shears and turns the outline about its centroid, and then moves it.
#pragma once

#include "albumist/LustraEffects/Lfx/module.h"

struct LFX_Element;

struct LFX_TransformSettings {
    double tx = 0; // Both in percent of the outline's height.
    double ty = 0;
    double sx = 1;
    double sy = 1;
    double rot = 0; // Degrees, with the clock.
    double shx = 0; // Degrees.
    double shy = 0;

    void SetTx(double value, bool notify) { LFX_Change(tx, value, notify); }
    void SetTy(double value, bool notify) { LFX_Change(ty, value, notify); }
    void SetSx(double value, bool notify) { LFX_Change(sx, value, notify); }
    void SetSy(double value, bool notify) { LFX_Change(sy, value, notify); }
    void SetRot(double value, bool notify) { LFX_Change(rot, value, notify); }
    void SetShx(double value, bool notify) { LFX_Change(shx, value, notify); }
    void SetShy(double value, bool notify) { LFX_Change(shy, value, notify); }
    LFX_Element Element();
};

class LFX_TransformParams : public LFX_CopyableParams<LFX_TransformParams> {
public:
    bool Read(LFX_XmlReader& reader, std::string_view folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;

    LFX_TransformSettings settings;
};
