// The parameters of the Particle effect: how circles are packed into the outline, how they shrink
// and are stacked, and the pictures that are drawn on them. Angles are degrees. `low` and `high`
// are the range in which a dialog moves a value; the engine only keeps them.
#pragma once

#include <optional>
#include <vector>

#include "albumist/LustraEffects/Lfx/module.h"
#include "albumist/LustraEffects/Lfx/picture.h"

struct LFX_Element;

// A value in percent.
struct LFX_Ranged {
    double value = 0;
    double low = 0;
    double high = 100;
};

struct LFX_Packing {
    // At 100 a particle is a quarter as wide as a square outline.
    double min_size = 10;
    double max_size = 25;
    double size_low = 5;
    double size_high = 95;
    LFX_Ranged spacing = {50, 10, 90};      // At 50 particles touch; below they overlap.
    LFX_Ranged eccentricity = {50, 10, 90}; // Spreads them sideways below 50 and upwards above.
    uint32_t randomiser = 50;

    double GetMinSize() const { return min_size; }
    double GetMaxSize() const { return max_size; }
    std::vector<LFX_Element> Children();
};

// Where particles keep their size; elsewhere they shrink, the more the stronger it is.
struct LFX_Placement {
    enum Bias { direction, face, to_edge, from_edge, bias_count };
    int bias = direction;
    double strength = 0;
    double low = 0;
    double high = 100;
    double direction_angle = 0; // 0 is up, 90 right.
    bool trim = false; // Drops those that shrink below `trim_size` percent of the smallest.
    double trim_size = 50;
    bool separate_by_size = false; // The first graphic for the smallest, the last for the largest.

    double GetDirectionAngle() const { return direction_angle; }
    void SetBias(int value, bool notify) { LFX_Store(bias, value, notify); }
    void SetStrength(double value, bool notify) { LFX_Change(strength, value, notify); }
    void SetDirectionAngle(double value, bool notify) {
        LFX_Change(direction_angle, value, notify);
    }
    void SetTrim(bool value, bool notify) { LFX_Store(trim, value, notify); }
    void SetTrimSize(double value, bool notify) { LFX_Store(trim_size, value, notify); }
    void SetSeparateBySize(bool value, bool notify) { LFX_Store(separate_by_size, value, notify); }
    LFX_Element Element();
};

struct LFX_RenderOrder {
    enum Order {
        random,
        direction,
        smallest_first,
        largest_first,
        to_edge,
        from_edge,
        to_centre,
        from_centre,
        order_count
    };
    int order = random;
    double direction_angle = 0;
    bool in_turn = false; // Only kept.

    LFX_Element Element();
};

// One of the things that turn a graphic, by its share of all their strengths.
struct LFX_Influence {
    double strength = 0;
    double low = 0;
    double high = 100;
    double angle = 0;

    double GetAngle() const { return angle; }
    void SetStrength(double value, bool notify) { LFX_Change(strength, value, notify); }
    void SetLow(double value, bool notify) { LFX_Change(low, value, notify); }
    void SetHigh(double value, bool notify) { LFX_Change(high, value, notify); }
    void SetAngle(double value, bool notify) { LFX_Change(angle, value, notify); }
};

struct LFX_ParticleGraphic {
    std::string name;
    LFX_Graphic image;
    bool limited = false; // To `max` particles. The file calls this "unlimited".
    int max = 1;

    LFX_Influence towards; // Its top points in the direction of the angle,
    LFX_Influence to_edge; // at the nearest edge,
    LFX_Influence centre;  // away from the centre,
    LFX_Influence swirl;   // or round it.
    LFX_Influence tilt;    // Then it is turned with the clock by the angle,
    LFX_Influence random;  // and by up to the angle either way.

    LFX_Vector anchor; // What lies on the particle's centre, in half heights from the middle.
    double scale = 1;  // The particle's diameter, in heights of the picture.

    double GetScale() const { return scale; }
    LFX_Graphic* GetImageHolder() { return &image; }
    // Reads the "graphic" element that the reader has just started.
    bool Read(LFX_XmlReader& reader, std::string_view folder);
    void Write(LFX_XmlWriter& writer, int index) const;
    std::vector<LFX_Element> Children();
};

using LFX_GraphicCollection = std::vector<LFX_ParticleGraphic>;

struct LFX_ParticleValues {
    LFX_Packing packing;
    LFX_Placement placement;
    LFX_RenderOrder render_order;
    LFX_GraphicCollection graphics;
};

class LFX_ParticleParams : public LFX_CopyableParams<LFX_ParticleParams>,
                           public LFX_ParticleValues {
public:
    LFX_GraphicCollection& GetGraphics() { return graphics; }

    bool Read(LFX_XmlReader& reader, std::string_view folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;
    void Save() override { saved_ = *this; }
    void Restore() override;

private:
    std::optional<LFX_ParticleValues> saved_;
};
