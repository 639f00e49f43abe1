// What graphic objects need of the rooms that are built on them. The program fills it in at its
// start and empties it before the services end. Gobs work without any of them: tags then have no
// pictures, errors are told to nobody, and a decorative effect shows the plain shape.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/edge.h"
#include "albumist/gob/god_tag.h"

// The background renderer.
class O_RecordMaker {
public:
    virtual ~O_RecordMaker() = default;
    virtual RC_Ptr<O_RenderRecord> MakeRecord(RC_Ptr<UT_StringBuffer> page_text,
                                              const UT_Rect& bounds) = 0;
};

// The open albums.
class O_RenderErrorListener {
public:
    virtual ~O_RenderErrorListener() = default;
    // Scripts find the tree that failed with og_IsGobPtrEqual(gob, root).
    virtual void RenderError(int32_t root, std::string_view text) = 0;
};

// A person's changes to the layers of a decorative effect. Gobs only hand them on; the artwork
// tools derive the list that they can read. Once made it does not change, so copies share it.
class O_EffectLayers : public RC_Base {};

struct O_EffectRequest {
    const std::string& file;
    std::span<const O_Edge> edges;
    int line_count;               // Of a text; 0 for a shape.
    const O_EffectLayers* layers; // May be none.
    UT_Rect bounds;
    bool in_a_hurry = false;  // Pictures that are still being made may be left out.
    double baseline_span = 0; // Of a text: from its first line to its last.
};

struct O_GeneratedEffect {
    std::string text;        // Page text
    std::string result_name; // and the expression that names its drawing.
    UT_Rect rect;            // Round all that it draws.
    double scale = 1;
    std::vector<std::string> lacking_files = {}; // Of what was left out in a hurry.
};

// The artwork tools, with the effects engine behind them.
class O_EffectGenerator {
public:
    virtual ~O_EffectGenerator() = default;
    virtual RC_Ptr<const O_EffectLayers> ReadLayers(const ici::Value& array) = 0;
    virtual O_GeneratedEffect GenerateEffect(const O_EffectRequest& request) = 0;
};

struct O_Services {
    O_RecordMaker* renderer = nullptr;
    O_RenderErrorListener* albums = nullptr;
    O_EffectGenerator* effects = nullptr;
    std::string language_key; // Picks a kit's group name: "german" and so on; empty for English.
};

O_Services& O_GetServices();
