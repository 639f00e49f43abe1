#include "albumist/export/single_exporter.h"

#include "albumist/export/qualities.h"
#include "albumist/export/texts.h"
#include "albumist/language/export.h"

bool EW_SingleExporter::Start() {
    return EW_Exporter::Start() && NextStep();
}

bool EW_SingleExporter::NextStep() {
    const int page = submitted() + 1;
    if (page > page_count_)
        return false;
    SubmitPage(page, GetResolution(), GetPageFile(page));
    return true;
}

double EW_SingleExporter::GetResolution() const {
    return EW_qualities[level_].page_scale;
}

void EW_SingleExporter::OnRenderProgress(int percent, int done) {
    const int overall = (done * 100 + percent) / page_count_;
    client_.OnStatus(overall, EW_Text(IDS_EXPORT_PAGE_STATUS, done + 1).c_str());
}

void EW_SingleExporter::OnRenderDone() {
    result_path_ = GetResultPath();
    Finish(MakeWebPages());
}
