// What a view has of a graphic object: its record, and the record's pictures, called proxies.
//
// A record holds the page script of an object as it was once, and never changes. A display node
// asks it for a picture of a size and an angle, and gets the best one there is at once. If that is
// not the exact one, the exact one is rendered in the background and the node is called back. All
// nodes that want the same pixels share one proxy, which lives as long as somebody holds it; a
// render that nobody waits for any more is stopped.
//
// Everything here belongs to the program's thread.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/god_tag.h"
#include "albumist/screen/bridge/pixels.h"

class AS_Message;
class BGD_ReplyOrder;
class GOD_Gob;
class GOD_Proxy;
struct BGD_Outcome;

// Which of the waiting pictures are rendered first.
constexpr int GOD_first_pictures = 2;
constexpr int GOD_later_pictures = 1;

// `user` names the display node; the proxy has a picture.
using GOD_ProxyCallback = void (*)(void* user, const RC_Ptr<GOD_Proxy>& proxy);

class GOD_Proxy : public RC_ThreadObject {
public:
    GOD_Proxy(GOD_Gob& gob, const UT_Rect& rect, int width, int height, double rotation);
    ~GOD_Proxy() override;

    GOD_Gob& gob() const { return *gob_; }
    // The object is turned anticlockwise about the middle of the rectangle, and the picture shows
    // what then lies in the rectangle.
    const UT_Rect& rect() const { return rect_; }
    double rotation() const { return rotation_; }
    int width() const { return width_; }
    int height() const { return height_; }
    // No other one would be rendered: it has that size and angle, and its pixels lie like those.
    bool IsExact(const UT_Rect& rect, int width, int height, double rotation) const;

    // Null until they have come, and while they are hidden.
    const VWDX_Pixels* GetPixels() const { return hidden_ || !HasPicture() ? nullptr : &pixels_; }
    void SetPixels(VWDX_Pixels pixels) { pixels_ = std::move(pixels); }
    bool HasPicture() const { return !pixels_.empty(); }
    void HidePixels() { hidden_ = true; }
    void RestorePixels() { hidden_ = false; }

    // The display nodes that show it.
    void AddUser() { users_++; }
    void RemoveUser() { users_--; }
    int users() const { return users_; }

    // Those that wait for its picture, each of them once. The first has it rendered; when the last
    // one leaves the render is cancelled.
    void AddClient(GOD_ProxyCallback callback, void* user, int priority);
    void RemoveClient(void* user);
    void ClearClients();
    void NotifyClients();                // Hands them the picture; then they wait no longer.
    void OfferPicture(GOD_Proxy& other); // Hands them another one to show meanwhile.
    void ReportError(const std::string& text);

private:
    struct GOD_ProxyClient {
        GOD_ProxyCallback callback;
        void* user;
        RC_Ptr<GOD_Proxy> proxy; // A proxy lives while somebody waits for it.
    };
    GOD_ProxyClient* FindClient(void* user);

    const RC_Ptr<GOD_Gob> gob_;
    const UT_Rect rect_;
    const int width_;
    const int height_;
    const double rotation_;
    VWDX_Pixels pixels_;
    bool hidden_ = false;
    int users_ = 0;
    std::vector<GOD_ProxyClient> clients_;
};

// Its clients hear why a picture cannot be made. A cancelled render is no such reason.
class GOD_Gob : public O_RenderRecord {
public:
    const UT_Rect& bounds() const { return bounds_; } // In the object's own units.
    const std::vector<GOD_Proxy*>& proxies() const { return proxies_; }

    // Answers the picture of that rotation whose number of pixels fits best, or null. Unless that
    // is the exact one, the callback gets the exact one later, and until then the first picture
    // that the record has at all. With `offer_interim` it also gets the nearest size that is under
    // way, when there is nothing to show. What the user waited for before is forgotten.
    //
    // Sizes are real pixels: on a dense screen, density times the size that is shown.
    RC_Ptr<GOD_Proxy> GetProxy(GOD_ProxyCallback callback, void* user, const UT_Rect& rect,
                               int width, int height, double rotation, bool offer_interim,
                               int priority = GOD_first_pictures);
    // The user waits for nothing any more. A display node calls this before it dies.
    void DetachNode(void* user);

    // For the renderer and the proxies.
    virtual std::unique_ptr<AS_Message> MakeRenderRequest(GOD_Proxy& proxy, int priority) = 0;
    void InsertProxyData(GOD_Proxy& proxy, VWDX_Pixels pixels);
    bool RemoveProxy(GOD_Proxy& proxy) { return std::erase(proxies_, &proxy) != 0; }

protected:
    explicit GOD_Gob(const UT_Rect& bounds) : bounds_(bounds) {}

private:
    friend class GOD_Proxy;
    // For walks during which proxies may come and go.
    std::vector<RC_Ptr<GOD_Proxy>> HoldProxies() const;

    const UT_Rect bounds_;
    std::vector<GOD_Proxy*> proxies_; // They hold the record, and leave the list when they die.
};

// The outcome (screen_render.h) is done with a picture, failed with a text, or cancelled.
using GOD_SectionCallback = void (*)(void* data, BGD_Outcome section);
// Names one request for a section, and never another one. No request has the number 0.
using GOD_SectionId = uint64_t;

// The record of a page script.
class GOD_RendrixGob : public GOD_Gob {
public:
    GOD_RendrixGob(RC_Ptr<UT_StringBuffer> script, const UT_Rect& bounds);

    std::string script() const { return script_->GetText(); }
    size_t MemorySize() const override { return sizeof(*this) + script_->size(); }
    std::unique_ptr<AS_Message> MakeRenderRequest(GOD_Proxy& proxy, int priority) override;

    // Renders a rectangle of the script for the photo editor, before any proxy and without making
    // one. Sections come one after the other.
    GOD_SectionId RequestSection(GOD_SectionCallback callback, void* data, const UT_Rect& rect,
                                 int width, int height);
    // A section that has not begun gets no answer; one that has begun still calls back.
    void CancelSection(GOD_SectionId request);

private:
    const RC_Ptr<UT_StringBuffer> script_;
    // One for each priority: what is rendered first does not wait for the others.
    const std::shared_ptr<BGD_ReplyOrder> reply_order_, later_reply_order_;
};
