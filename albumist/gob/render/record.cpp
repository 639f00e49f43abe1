#include "albumist/gob/render/record.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double same_rotation = 0.0001;
constexpr double same_area = 0.001;
constexpr double same_place = 0.01; // Of a pixel.

// Ratios are the pixels that a proxy has over those that are wanted. A picture that is large enough
// beats one that is not, and the nearer one wins among equals.
class BestFit {
public:
    void Consider(GOD_Proxy* candidate, double ratio) {
        if (ratio_ < 1 ? ratio > ratio_ : ratio >= 1 && ratio < ratio_) {
            proxy = candidate;
            ratio_ = ratio;
        }
    }

    RC_Ptr<GOD_Proxy> proxy;

private:
    double ratio_ = 0;
};

struct ProxyChoice {
    BestFit best;
    BestFit best_picture;
    BestFit exact;
};

ProxyChoice ChooseProxies(const std::vector<GOD_Proxy*>& proxies, const UT_Rect& rect, int width,
                          int height, double rotation) {
    ProxyChoice choice;
    const double wanted = static_cast<double>(width) * height;
    for (GOD_Proxy* proxy : proxies) {
        if (!(std::fabs(proxy->rotation() - rotation) < same_rotation))
            continue;
        const double ratio = static_cast<double>(proxy->width()) * proxy->height() / wanted;
        choice.best.Consider(proxy, ratio);
        if (proxy->HasPicture())
            choice.best_picture.Consider(proxy, ratio);
        if (proxy->IsExact(rect, width, height, rotation))
            choice.exact.Consider(proxy, ratio);
    }
    return choice;
}

} // namespace

// A photo that was moved by a part of a pixel would else be shown beside its place until the album
// is opened again.
bool GOD_Proxy::IsExact(const UT_Rect& rect, int width, int height, double rotation) const {
    const double ratio =
        static_cast<double>(width_) * height_ / (static_cast<double>(width) * height);
    return std::fabs(rotation_ - rotation) < same_rotation && std::fabs(ratio - 1) < same_area &&
           std::fabs(rect_.xmin - rect.xmin) * width < same_place * rect.Width() &&
           std::fabs(rect_.ymax - rect.ymax) * height < same_place * rect.Height();
}

RC_Ptr<GOD_Proxy> GOD_Gob::GetProxy(GOD_ProxyCallback callback, void* user, const UT_Rect& rect,
                                    int width, int height, double rotation, bool offer_interim,
                                    int priority) {
    const ProxyChoice choice = ChooseProxies(proxies_, rect, width, height, rotation);
    RC_Ptr<GOD_Proxy> exact = choice.exact.proxy;
    if (!exact)
        exact = RC_Make<GOD_Proxy>(*this, rect, width, height, rotation);
    if (exact->HasPicture()) {
        DetachNode(user);
        return exact;
    }
    const RC_Ptr<GOD_Proxy> interim =
        offer_interim && !choice.best_picture.proxy ? choice.best.proxy : nullptr;
    // A node that only moves asks for the same again and again. Its render goes on meanwhile.
    for (const RC_Ptr<GOD_Proxy>& proxy : HoldProxies())
        if (proxy != exact && proxy != interim)
            proxy->RemoveClient(user);
    if (interim)
        interim->AddClient(callback, user, priority);
    exact->AddClient(callback, user, priority);
    return choice.best_picture.proxy;
}

void GOD_Gob::DetachNode(void* user) {
    for (const RC_Ptr<GOD_Proxy>& proxy : HoldProxies())
        proxy->RemoveClient(user);
}

void GOD_Gob::InsertProxyData(GOD_Proxy& proxy, VWDX_Pixels pixels) {
    if (proxy.HasPicture())
        return;
    const RC_Ptr<GOD_Proxy> held = &proxy;
    const bool is_first = std::ranges::none_of(proxies_, &GOD_Proxy::HasPicture);
    proxy.SetPixels(std::move(pixels));
    proxy.NotifyClients();
    if (is_first)
        for (const RC_Ptr<GOD_Proxy>& other : HoldProxies())
            other->OfferPicture(proxy);
}

std::vector<RC_Ptr<GOD_Proxy>> GOD_Gob::HoldProxies() const {
    return {proxies_.begin(), proxies_.end()};
}
