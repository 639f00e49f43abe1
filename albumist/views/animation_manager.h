// Lets new pages and photos fade in, and those that have moved glide to their places.
//
// The views of the main window share one manager. After an update they tell it what came, stayed
// and went; it remembers where everything was. Its thread steps the animations and draws the
// window, also while the program's thread is busy, and sleeps while nothing moves.
//
// The thread changes items only through SetDragTransform, SetOpacity and SetHandlesEnabled.
// Everybody else holds an ANIM_Lock to touch an item or the manager.
#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "albumist/toolkit/scene/control.h"
#include "albumist/views/animation.h"
#include "albumist/views/page.h"

class ANIM_Manager {
public:
    static std::shared_ptr<ANIM_Manager> Shared(); // It lives while a view holds it.
    ANIM_Manager();
    ~ANIM_Manager();

    // The top of the scene that the thread draws. Null completes all animations and forgets all
    // places.
    void SetRoot(const VWDX_Node* root);

    // What is out of sight is only noted.
    void AddPage(AV_Page& page, bool in_view);
    void PageMoved(AV_Page& page, bool in_view);
    void AddItem(AV_SelectableItem& item, bool in_view, bool at_once);
    void ItemMoved(AV_SelectableItem& item, bool in_view);
    void ForgetItem(AV_SelectableItem& item);

    // How a person left it: its next glide starts there. The second takes the matrix as the album
    // does, for an item that was dropped onto a page.
    void RecordTransform(const AV_SelectableItem& item, const UT_Matrix& matrix);
    void RecordDropTransform(const AV_SelectableItem& item, const UT_Matrix& matrix,
                             const AV_Page& page);

    bool IsAnimating(const AV_SelectableItem& item) const;
    bool IsAnythingRunning() const;                     // Then the thread draws the next frame.
    void StartWhenReady(const AV_SelectableItem& item); // It has its picture now.
    void StopAnimation(AV_SelectableItem& item);        // It jumps to its end.
    void StepAll();                                     // To where the clock says.

private:
    friend class ANIM_Lock;

    struct ANIM_ItemSelectable {
        AV_SelectableItem* item;
        ANIM_ItemBase motion;
        std::optional<uint64_t> start_time; // None while it waits for its picture.
        bool at_once = false;               // It is over as soon as it starts.

        bool StartIfWaiting(); // False when it runs already.
    };
    struct ANIM_TItemPos {
        RC_Ptr<AV_Page> page;
        UT_Matrix unit_square;
    };
    struct ANIM_PagePos {
        platform::Point corner; // In the scene, so that scrolling moves no page.
        double scale = 0;
    };
    using Clock = std::chrono::steady_clock;
    template <class Value>
    using ByItem = std::unordered_map<const AV_SelectableItem*, Value>;
    using Animations = ByItem<ANIM_ItemSelectable>;

    void Appear(AV_SelectableItem& item, const ANIM_ItemBase& motion, bool at_once = false);
    void GlideFrom(AV_SelectableItem& item, const ANIM_Place& from, const UT_Matrix& shown_with);
    std::optional<UT_Matrix> TakeRecordedTransform(const AV_SelectableItem& item);
    void Complete(Animations::iterator animation);
    bool AskForFrame(); // False while there is nothing to draw.
    void Run();
    Clock::duration PauseAfter(Clock::duration drawing) const;

    std::recursive_mutex mutex_;
    std::condition_variable_any wake_;
    bool stopping_ = false;
    bool frame_due_ = false;
    Clock::time_point last_locked_; // By the program's thread.
    VWDX_Node root_;
    Animations animations_;
    ByItem<ANIM_TItemPos> item_places_;
    ByItem<ANIM_PagePos> page_places_;
    ByItem<UT_Matrix> recorded_transforms_;
    std::thread thread_;
};

// Keeps the animation thread out of a view's scene, and draws all changes in one frame at its end.
// An exception that passes completes the animations, so that nothing stays half way or invisible.
class ANIM_Lock {
public:
    explicit ANIM_Lock(const AB_AlbumView& view);
    ~ANIM_Lock() noexcept(false);
    // For what may come a thousand times: the thread draws all that has changed in its next frame.
    void DrawSoon();

private:
    const AB_AlbumView& view_;
    ANIM_Manager& manager_;
    const std::lock_guard<std::recursive_mutex> held_;
    VQK_RedrawLock redraw_; // It ends first: the frame is drawn before the thread goes on.
    const int exceptions_ = std::uncaught_exceptions();
};
