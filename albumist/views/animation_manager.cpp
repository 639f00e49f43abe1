#include "albumist/views/animation_manager.h"

#include "albumist/views/album_view.h"
#include "albumist/views/nodes.h"
#include "platform/windows/host.h"

namespace {

constexpr std::chrono::microseconds frame_time{16'667};
constexpr std::chrono::milliseconds shortest_pause{2};
constexpr std::chrono::milliseconds at_work_for{100}; // The program's thread, after an ANIM_Lock.

uint64_t AnimationClock() {
    return platform::GetHost().Now();
}

void TakePose(AV_SelectableItem& item, const ANIM_Pose& pose) {
    if (pose.drag_transform)
        item.SetDragTransform(*pose.drag_transform);
    if (pose.opacity)
        item.SetOpacity(*pose.opacity);
}

} // namespace

ANIM_Lock::ANIM_Lock(const AB_AlbumView& view)
    : view_(view), manager_(view.animations()), held_(manager_.mutex_), redraw_(view) {
    manager_.last_locked_ = ANIM_Manager::Clock::now();
}

ANIM_Lock::~ANIM_Lock() noexcept(false) {
    if (std::uncaught_exceptions() == exceptions_)
        return;
    try {
        manager_.SetRoot(nullptr);
    } catch (const std::exception&) {
        // The exception that is on its way tells what went wrong.
    }
}

void ANIM_Lock::DrawSoon() {
    if (manager_.AskForFrame())
        redraw_.LeaveDrawing();
    else
        view_.Redraw();
}

std::shared_ptr<ANIM_Manager> ANIM_Manager::Shared() {
    static std::weak_ptr<ANIM_Manager> shared;
    std::shared_ptr<ANIM_Manager> manager = shared.lock();
    if (!manager)
        shared = manager = std::make_shared<ANIM_Manager>();
    return manager;
}

ANIM_Manager::ANIM_Manager() : thread_([this] { Run(); }) {}

ANIM_Manager::~ANIM_Manager() {
    {
        const std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    wake_.notify_one();
    thread_.join();
}

void ANIM_Manager::SetRoot(const VWDX_Node* root) {
    if (root && !root_) {
        vwd_add_node_ref(root->display(), *root);
        root_ = VWDX_Node(root->display(), *root);
        wake_.notify_one();
    } else if (!root) {
        root_ = {};
        item_places_.clear();
        page_places_.clear();
        recorded_transforms_.clear();
        while (!animations_.empty())
            Complete(animations_.begin());
    }
}

// ---- What the views report

void ANIM_Manager::AddPage(AV_Page& page, bool in_view) {
    page_places_[&page] = {page.cell_rect().corner(), page.GetViewScale()};
    if (in_view)
        Appear(page, ANIM_ItemBase::AppearPage());
}

void ANIM_Manager::PageMoved(AV_Page& page, bool in_view) {
    const ANIM_PagePos now = {page.cell_rect().corner(), page.GetViewScale()};
    const ANIM_PagePos before = std::exchange(page_places_[&page], now);
    const std::optional<UT_Matrix> dropped_with = TakeRecordedTransform(page);
    if (before.corner == now.corner && !dropped_with)
        return;
    // At another size it has no old place to come from.
    if (!in_view || before.scale != now.scale)
        return StopAnimation(page);
    for (const RC_Ptr<AV_Photo>& photo : page.photos())
        StopAnimation(*photo);
    GlideFrom(page, {page.own_unit_square(), before.corner},
              dropped_with.value_or(page.drag_transform()));
}

void ANIM_Manager::AddItem(AV_SelectableItem& item, bool in_view, bool at_once) {
    item_places_[&item] = {item.GetPage(), item.own_unit_square()};
    if (in_view)
        Appear(item, ANIM_ItemBase::Appear(item.GetViewScale()), at_once);
}

void ANIM_Manager::ItemMoved(AV_SelectableItem& item, bool in_view) {
    const ANIM_TItemPos now = {item.GetPage(), item.own_unit_square()};
    const ANIM_TItemPos before = std::exchange(item_places_[&item], now);
    const std::optional<UT_Matrix> dropped_with = TakeRecordedTransform(item);
    const bool stayed =
        before.page == now.page && AV_SameMatrix(before.unit_square, now.unit_square);
    if (!before.page || (stayed && !dropped_with))
        return;
    // A page that moves itself takes its items along.
    if (!in_view || IsAnimating(*now.page))
        return StopAnimation(item);
    // The page that it left may itself be on its way.
    const UT_Matrix seen_with = item.drag_transform().Multiply(before.page->drag_transform());
    GlideFrom(item, {before.unit_square, before.page->cell_rect().corner()},
              dropped_with.value_or(seen_with));
}

// It stays where it stands, since photos that were on a page glide from there.
void ANIM_Manager::ForgetItem(AV_SelectableItem& item) {
    animations_.erase(&item);
    item_places_.erase(&item);
    page_places_.erase(&item);
    recorded_transforms_.erase(&item);
}

void ANIM_Manager::RecordTransform(const AV_SelectableItem& item, const UT_Matrix& matrix) {
    recorded_transforms_[&item] = matrix;
}

void ANIM_Manager::RecordDropTransform(const AV_SelectableItem& item, const UT_Matrix& matrix,
                                       const AV_Page& page) {
    const auto place = item_places_.find(&item);
    if (place == item_places_.end())
        return;
    const AV_Page& old_page = *place->second.page;
    const platform::Point between = page.cell_rect().corner() - old_page.cell_rect().corner();
    RecordTransform(item, AV_MoveMatrix(between, old_page.GetViewScale()).Multiply(matrix));
}

std::optional<UT_Matrix> ANIM_Manager::TakeRecordedTransform(const AV_SelectableItem& item) {
    const auto recorded = recorded_transforms_.extract(&item);
    return recorded ? std::optional(recorded.mapped()) : std::nullopt;
}

// ---- Animations

bool ANIM_Manager::IsAnimating(const AV_SelectableItem& item) const {
    return animations_.contains(&item);
}

void ANIM_Manager::Appear(AV_SelectableItem& item, const ANIM_ItemBase& motion, bool at_once) {
    animations_.insert_or_assign(&item, ANIM_ItemSelectable{&item, motion, {}, at_once});
    item.SetHandlesEnabled(false);
    item.SetOpacity(0);
    if (!item.IsPictureAwaited())
        StartWhenReady(item);
}

void ANIM_Manager::StartWhenReady(const AV_SelectableItem& item) {
    const auto animation = animations_.find(&item);
    if (animation != animations_.end() && animation->second.StartIfWaiting())
        wake_.notify_one();
}

bool ANIM_Manager::ANIM_ItemSelectable::StartIfWaiting() {
    if (start_time)
        return false;
    start_time = AnimationClock() - (at_once ? ANIM_duration : 0);
    if (!at_once)
        TakePose(*item, motion.Step(0));
    return true;
}

// One that interrupts another starts where that has come to, and goes on with its fade.
void ANIM_Manager::GlideFrom(AV_SelectableItem& item, const ANIM_Place& from,
                             const UT_Matrix& shown_with) {
    const ANIM_Place to = {item.own_unit_square(), item.GetPage()->cell_rect().corner()};
    const UT_Matrix start = ANIM_GlideStart(from, shown_with, to, item.GetViewScale());
    if (!IsAnimating(item) && AV_SameMatrix(start, {}))
        return;
    ANIM_ItemSelectable& animation =
        animations_.try_emplace(&item, ANIM_ItemSelectable{&item, {}, {}}).first->second;
    const bool waits = !animation.start_time && item.opacity() == 0;
    if (waits)
        return; // Nobody has seen it yet: it appears in its new place.
    animation.motion = {item.GetViewScale(), start, item.opacity()};
    animation.start_time = AnimationClock();
    item.SetHandlesEnabled(false);
    item.SetDragTransform(start);
    wake_.notify_one();
}

void ANIM_Manager::StopAnimation(AV_SelectableItem& item) {
    if (const auto animation = animations_.find(&item); animation != animations_.end())
        Complete(animation);
}

void ANIM_Manager::Complete(Animations::iterator animation) {
    AV_SelectableItem& item = *animation->second.item;
    const ANIM_Pose end = animation->second.motion.Step(ANIM_duration);
    animations_.erase(animation);
    TakePose(item, end);
    item.SetHandlesEnabled(true);
}

void ANIM_Manager::StepAll() {
    const uint64_t now = AnimationClock();
    for (auto next = animations_.begin(); next != animations_.end();) {
        const auto current = next++;
        const ANIM_ItemSelectable& animation = current->second;
        if (!animation.start_time)
            continue;
        const uint64_t elapsed = now - *animation.start_time;
        if (elapsed >= ANIM_duration)
            Complete(current);
        else
            TakePose(*animation.item, animation.motion.Step(elapsed));
    }
}

// ---- The thread

bool ANIM_Manager::AskForFrame() {
    if (!root_)
        return false;
    if (!std::exchange(frame_due_, true))
        wake_.notify_one();
    return true;
}

bool ANIM_Manager::IsAnythingRunning() const {
    return root_ && std::ranges::any_of(animations_, [](const auto& animation) {
               return animation.second.start_time.has_value();
           });
}

void ANIM_Manager::Run() {
    std::unique_lock lock(mutex_);
    while (true) {
        wake_.wait(lock,
                   [this] { return stopping_ || (root_ && frame_due_) || IsAnythingRunning(); });
        if (stopping_)
            return;
        const Clock::time_point start = Clock::now();
        frame_due_ = false;
        try {
            StepAll();
            int refused = 0;
            VWDX_Check(root_.display(), vwd_render(root_.display(), root_, true, &refused));
        } catch (const std::exception&) {
            // The next frame may do better, and every animation comes to its end.
        }
        wake_.wait_for(lock, PauseAfter(Clock::now() - start), [this] { return stopping_; });
    }
}

// The program's thread can do little while a frame is drawn. When it has work, it gets the larger
// share of the time: a window that answers matters more than a smooth glide.
ANIM_Manager::Clock::duration ANIM_Manager::PauseAfter(Clock::duration drawing) const {
    const bool has_work = Clock::now() - last_locked_ < at_work_for;
    return std::max<Clock::duration>(frame_time - drawing, has_work ? 2 * drawing : shortest_pause);
}
