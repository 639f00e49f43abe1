#include <algorithm>

#include "albumist/gob/render/manager.h"
#include "albumist/gob/render/record.h"
#include "albumist/gob/render/requests.h"
#include "platform/classes/exception.h"

GOD_Proxy::GOD_Proxy(GOD_Gob& gob, const UT_Rect& rect, int width, int height, double rotation)
    : gob_(&gob), rect_(rect), width_(width), height_(height), rotation_(rotation) {
    gob.proxies_.push_back(this);
}

GOD_Proxy::~GOD_Proxy() {
    gob_->RemoveProxy(*this);
}

GOD_Proxy::GOD_ProxyClient* GOD_Proxy::FindClient(void* user) {
    const auto found = std::ranges::find(clients_, user, &GOD_ProxyClient::user);
    return found == clients_.end() ? nullptr : &*found;
}

void GOD_Proxy::AddClient(GOD_ProxyCallback callback, void* user, int priority) {
    if (GOD_Manager* manager = GOD_Manager::Current(); manager && clients_.empty())
        manager->worker().Post(gob_->MakeRenderRequest(*this, priority));
    if (GOD_ProxyClient* client = FindClient(user))
        client->callback = callback;
    else
        clients_.push_back({callback, user, this});
}

void GOD_Proxy::RemoveClient(void* user) {
    const RC_Ptr<GOD_Proxy> held = this;
    std::erase_if(clients_, [&](const GOD_ProxyClient& client) { return client.user == user; });
    GOD_Manager* manager = GOD_Manager::Current();
    if (!clients_.empty() || !manager)
        return;
    while (manager->worker().CancelAbout(this)) {
    }
}

void GOD_Proxy::ClearClients() {
    const RC_Ptr<GOD_Proxy> held = this;
    clients_.clear();
}

void GOD_Proxy::NotifyClients() {
    const RC_Ptr<GOD_Proxy> held = this;
    try {
        // A callback may ask for another picture or destroy nodes, so its entry is gone by then.
        while (!clients_.empty()) {
            const GOD_ProxyClient client = clients_.front();
            clients_.erase(clients_.begin());
            client.callback(client.user, held);
        }
    } catch (const platform::CException&) {
        ClearClients();
    }
}

void GOD_Proxy::OfferPicture(GOD_Proxy& other) {
    try {
        for (const GOD_ProxyClient& client : std::vector(clients_))
            if (FindClient(client.user))
                client.callback(client.user, &other);
    } catch (const platform::CException&) {
        // Those that missed the offer still get their own picture.
    }
}

void GOD_Proxy::ReportError(const std::string& text) {
    const RC_Ptr<GOD_Proxy> held = this;
    // First, so that a node which asks again while the error is shown gets a new render.
    ClearClients();
    gob_->ReportError(text);
}
