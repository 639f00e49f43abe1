// The shape that an effect decorates. An outline keeps one source of each of four kinds, of which
// one is current, and beside each source a prepared copy that has the kind's aspect ratio.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"
#include "albumist/LustraEffects/Lfx/picture.h"
#include "platform/draw/font.h"
#include "platform/fonts/font.h"

class LFX_OutlineView : public LFX_PreviewHolder {
public:
    LFX_OutlineView(LFX_EdgeShape shape, std::string name, int size);
    const LFX_EdgeShape& shape() const { return shape_; }
    const std::string& name() const { return GetPicture()->file_name(); }

private:
    LFX_EdgeShape shape_;
};

class LFX_Outline : public RC_Base {
public:
    enum Kind { postscript, text, stock, kit, kind_count };

    RC_Ptr<LFX_Outline> Clone() const { return RC_Make<LFX_Outline>(*this); }

    int kind() const { return kind_; }
    void SetKind(int kind);
    bool SetSource(int kind, LFX_EdgeShape shape, std::string name);
    bool SetKindAspect(int kind, double aspect); // False when nothing changes.

    // Null for a kind without a source.
    const LFX_EdgeShape* GetSource(int kind) const;
    const LFX_EdgeShape* GetCurrentSource() const { return GetSource(kind_); }
    const LFX_OutlineView* GetView(int kind) const;
    const LFX_EdgeShape* GetShape(int kind) const; // The prepared one.
    const LFX_EdgeShape* GetCurrentShape() const { return GetShape(kind_); }
    double GetAspect(int kind) const; // -1 for a kind that there is not.

    // The text is 100 points long or high, in millimetres.
    bool SetText(std::string words);
    bool SetFont(const platform::LogFont& font);
    // These two show with the next text.
    void SetBold(bool bold);
    void SetItalic(bool italic);
    void SetAlignment(LFX_Alignment alignment) { alignment_ = alignment; }

    // See stock_shapes.h. False for the value that holds already.
    bool SetStockType(int type);
    bool SetHollow(bool hollow);
    bool SetInnerSize(double percent);

    // These two read no file: a circle and a star stand in. False for the path that is loaded.
    bool LoadPostScriptOutline(const std::string& path);
    bool LoadKitOutline(const std::string& path);
    bool ReadShapeText(const std::string& path);
    void LoadDefaults(); // Fills every kind.

private:
    struct Source {
        LFX_EdgeShape shape;
        LFX_OutlineView view;
        double aspect;
    };

    const Source* FindSource(int kind) const;
    bool IsLoaded(Kind kind, const std::string& path) const;
    void Install(int kind, LFX_EdgeShape shape, double aspect, std::string name);
    void MakeFont();
    bool BuildText(double aspect);
    bool BuildStock(double aspect);

    int kind_ = text;
    std::array<std::optional<Source>, kind_count> sources_;

    std::string text_ = "A";
    std::optional<platform::LogFont> font_description_;
    std::shared_ptr<const platform::Font> font_;
    bool bold_ = false;
    bool italic_ = false;
    LFX_Alignment alignment_ = LFX_Alignment::left;

    int stock_type_ = 0;
    bool hollow_ = false;
    double inner_size_ = 50;
};

// The letters of a text in the font's units, oriented, with their line and glyph keys. Lines follow
// each other on one baseline until they are aligned. Nothing when a glyph is damaged.
std::optional<LFX_EdgeShape> LFX_TextShape(const platform::Font& font, std::string_view text);
