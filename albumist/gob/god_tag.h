// The link between a gob and its pictures on the screen.
//
// The background renderer keeps a record for each page text that it may be asked to render. A gob
// gets one when a view first wants to show it, through a tag. Records never change: a gob that
// changes drops its tag, and a gob that only moves notes the move in it, so that the pictures there
// are can be shown in the new place.
#pragma once

#include <string_view>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"

class O_Gob;
class O_RenderRecord;

// Whoever wants to hear that a record cannot be rendered.
class GOD_GobClient {
public:
    virtual ~GOD_GobClient() = default;
    virtual void OnRenderError(O_RenderRecord& record, std::string_view text) = 0;
};

// What gobs know of a record. The background renderer's GOD_Gob adds the pictures.
class O_RenderRecord : public RC_ThreadObject {
public:
    void AddClient(GOD_GobClient& client) { clients_.push_back(&client); }
    void RemoveClient(GOD_GobClient& client) { std::erase(clients_, &client); }
    // Tells the clients in the order in which they came. They may leave meanwhile.
    void ReportError(std::string_view text);
    // About how many bytes it keeps alive. Its pictures are kept by those who show them.
    virtual size_t MemorySize() const { return sizeof(*this); }

private:
    std::vector<GOD_GobClient*> clients_;
};

class O_GodTag : public RC_ThreadObject, private GOD_GobClient {
public:
    static RC_Ptr<O_GodTag> Create(O_Gob& gob); // With a new record of the gob as it is now.
    O_GodTag(O_Gob& gob, RC_Ptr<O_RenderRecord> record, const UT_Matrix& display_matrix);
    O_GodTag(const O_GodTag&) = delete;
    ~O_GodTag() override;

    O_Gob* gob() const { return gob_; } // None once the gob has dropped the tag.
    O_RenderRecord& record() const { return *record_; }
    // All moves since the record was made, and how many this tag has seen.
    const UT_Matrix& display_matrix() const { return display_matrix_; }
    int transform_count() const { return transform_count_; }

    void Transform(const UT_Matrix& matrix);
    void ForgetGob() { gob_ = nullptr; }

private:
    void OnRenderError(O_RenderRecord& record, std::string_view text) override;

    O_Gob* gob_;
    RC_Ptr<O_RenderRecord> record_;
    UT_Matrix display_matrix_;
    int transform_count_ = 0;
};
