// A slider of the tools moves, and the photo follows.
#include "albumist/document/album_doc.h"
#include "albumist/photoedit/adjustments.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/photoedit/photo_view.h"

double AB_PhotoView::GetAdjustment(const PV_Adjustment& adjustment) const {
    return &adjustment == adjusting_ ? wanted_value_
                                     : (document().photos().*adjustment.get)(photo_);
}

// Back where it was, the slider means the value that the photo had, which may lie between two of
// its positions or beyond them.
void AB_PhotoView::Adjust(const PV_Adjustment& adjustment, int position) {
    if (!CanDo(adjustment.slider))
        return;
    if (&adjustment != adjusting_) {
        FinishAdjusting();
        Tell({});
        value_before_ = GetAdjustment(adjustment);
        adjusting_ = &adjustment;
    }
    wanted_value_ = position == PV_PositionOf(adjustment, value_before_)
                        ? value_before_
                        : position * adjustment.most / PV_slider_end;
    ShowAdjustment();
}

// Each new value withdraws the picture that is being made. So the next one waits for that, or none
// would be seen before the slider rests.
void AB_PhotoView::ShowAdjustment() {
    if (!adjusting_ || image_.pending() ||
        (document().photos().*adjusting_->get)(photo_) == wanted_value_)
        return;
    (document().photos().*adjusting_->set)(photo_, wanted_value_, false);
    OnUpdate(nullptr, 0, nullptr); // The album's pages follow when it is done.
}

void AB_PhotoView::FinishAdjusting() {
    const PV_Adjustment* const adjusted = std::exchange(adjusting_, nullptr);
    if (!adjusted)
        return;
    const bool is_changed = wanted_value_ != value_before_;
    (document().photos().*adjusted->set)(photo_, wanted_value_, false);
    if (is_changed)
        document().Checkpoint();
    else
        OnUpdate(nullptr, 0, nullptr);
}
