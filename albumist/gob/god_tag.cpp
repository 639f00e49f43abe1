#include "albumist/gob/god_tag.h"

#include <algorithm>

#include "albumist/gob/gob.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/gob/services.h"

void O_RenderRecord::ReportError(std::string_view text) {
    const RC_Ptr<O_RenderRecord> kept = this;
    for (GOD_GobClient* client : std::vector(clients_))
        if (std::ranges::find(clients_, client) != clients_.end())
            client->OnRenderError(*this, text);
}

RC_Ptr<O_GodTag> O_GodTag::Create(O_Gob& gob) {
    O_RecordMaker* renderer = O_GetServices().renderer;
    if (!renderer)
        return RC_Make<O_GodTag>(gob, RC_Make<O_RenderRecord>(), UT_Matrix());
    const platform::ScopedValue hurry = O_LustraEffect::InAHurry();
    RC_Ptr<UT_StringBuffer> text = gob.GenerateScript();
    return RC_Make<O_GodTag>(gob, renderer->MakeRecord(std::move(text), gob.GetDrawnBounds()),
                             UT_Matrix());
}

O_GodTag::O_GodTag(O_Gob& gob, RC_Ptr<O_RenderRecord> record, const UT_Matrix& display_matrix)
    : gob_(&gob), record_(std::move(record)), display_matrix_(display_matrix) {
    record_->AddClient(*this);
}

O_GodTag::~O_GodTag() {
    record_->RemoveClient(*this);
}

void O_GodTag::Transform(const UT_Matrix& matrix) {
    display_matrix_ *= matrix;
    transform_count_++;
}

void O_GodTag::OnRenderError(O_RenderRecord&, std::string_view text) {
    if (gob_)
        gob_->ReportRenderError(text);
}
