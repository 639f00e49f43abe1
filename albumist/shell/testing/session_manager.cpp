#include "albumist/shell/testing/session_manager.h"

#include <X11/ICE/ICElib.h>
#include <X11/SM/SMlib.h>
#include <cstdlib>
#include <cstring>
#include <poll.h>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "platform/testing/private_display.h"

// The libraries work with plain callbacks and one manager a process.
struct SessionManager::Connections {
    SessionManager& manager;
    int listener_count = 0;
    IceListenObj* listeners = nullptr;
    std::vector<IceConn> open = {};
    std::vector<SmsConn> clients = {};

    static Connections& Of(SmPointer data) { return *static_cast<Connections*>(data); }

    static Status Register(SmsConn client, SmPointer data, char* previous_id) {
        char* id = previous_id ? previous_id : SmsGenerateClientID(client);
        SmsRegisterClientReply(client, id);
        std::free(id);
        // The first state of a new client is asked for at once.
        SmsSaveYourself(client, SmSaveLocal, False, SmInteractStyleNone, False);
        Of(data).clients.push_back(client);
        Of(data).manager.clients_++;
        return True;
    }
    static void Interact(SmsConn client, SmPointer, int) { SmsInteract(client); }
    static void EndInteraction(SmsConn client, SmPointer data, Bool cancels) {
        if (cancels) {
            Of(data).manager.answer_ = Answer::refused;
            SmsShutdownCancelled(client);
        }
    }
    static void AskToSave(SmsConn, SmPointer, int, Bool, int, Bool, Bool) {}
    static void SecondPhase(SmsConn client, SmPointer) { SmsSaveYourselfPhase2(client); }
    static void Saved(SmsConn client, SmPointer data, Bool) {
        Answer expected = Answer::none;
        if (Of(data).manager.ends_session_)
            Of(data).manager.answer_.compare_exchange_strong(expected, Answer::agreed);
        else
            SmsSaveComplete(client);
    }
    static void Close(SmsConn client, SmPointer data, int, char**) {
        std::erase(Of(data).clients, client);
        Of(data).manager.clients_--;
        const IceConn connection = SmsGetIceConnection(client);
        SmsCleanUp(client);
        IceSetShutdownNegotiation(connection, False);
        IceCloseConnection(connection);
        std::erase(Of(data).open, connection);
    }
    static void SetProperties(SmsConn, SmPointer, int count, SmProp** properties) {
        for (int i = 0; i < count; i++)
            SmFreeProperty(properties[i]);
        std::free(properties);
    }
    static void DeleteProperties(SmsConn, SmPointer, int, char**) {}
    static void GetProperties(SmsConn client, SmPointer) {
        SmsReturnProperties(client, 0, nullptr);
    }

    static Status Greet(SmsConn, SmPointer data, unsigned long* mask, SmsCallbacks* calls, char**) {
        *mask = ~0ul;
        calls->register_client = {Register, data};
        calls->interact_request = {Interact, data};
        calls->interact_done = {EndInteraction, data};
        calls->save_yourself_request = {AskToSave, data};
        calls->save_yourself_phase2_request = {SecondPhase, data};
        calls->save_yourself_done = {Saved, data};
        calls->close_connection = {Close, data};
        calls->set_properties = {SetProperties, data};
        calls->delete_properties = {DeleteProperties, data};
        calls->get_properties = {GetProperties, data};
        return True;
    }
};

SessionManager::SessionManager() : connections_(std::make_unique<Connections>(Connections{*this})) {
    static const auto everybody = [](char*) -> Bool { return True; };
    char error[256] = "";
    IceSetIOErrorHandler([](IceConn) {}); // A client that was killed.
    if (!SmsInitialize("Test", "1", Connections::Greet, connections_.get(), everybody, sizeof error,
                       error) ||
        !IceListenForConnections(&connections_->listener_count, &connections_->listeners,
                                 sizeof error, error))
        throw std::runtime_error("The session manager did not start: " + std::string(error));
    for (int i = 0; i < connections_->listener_count; i++)
        IceSetHostBasedAuthProc(connections_->listeners[i], everybody);
    char* const address =
        IceComposeNetworkIdList(connections_->listener_count, connections_->listeners);
    setenv("SESSION_MANAGER", address, true);
    std::free(address);
    thread_ = std::thread([this] { Serve(*connections_); });
}

void SessionManager::Serve(Connections& all) {
    bool asked = false;
    while (!stop_) {
        if (ends_session_ && !std::exchange(asked, true))
            for (const SmsConn client : std::vector(all.clients))
                SmsSaveYourself(client, SmSaveBoth, True, SmInteractStyleAny, False);
        asked &= ends_session_;

        std::vector<pollfd> files;
        for (int i = 0; i < all.listener_count; i++)
            files.push_back({IceGetListenConnectionNumber(all.listeners[i]), POLLIN, 0});
        const std::vector<IceConn> open = all.open;
        for (const IceConn connection : open)
            files.push_back({IceConnectionNumber(connection), POLLIN, 0});
        constexpr int pause = 20;
        poll(files.data(), files.size(), pause);

        for (size_t i = 0; i < files.size(); i++) {
            const size_t listeners = static_cast<size_t>(all.listener_count);
            if (!(files[i].revents & (POLLIN | POLLHUP)))
                continue;
            if (i < listeners) {
                IceAcceptStatus status = IceAcceptSuccess;
                if (const IceConn fresh = IceAcceptConnection(all.listeners[i], &status))
                    all.open.push_back(fresh);
            } else if (IceProcessMessages(open[i - listeners], nullptr, nullptr) ==
                       IceProcessMessagesIOError) {
                std::erase(all.open, open[i - listeners]);
            }
        }
    }
    IceFreeListenObjs(all.listener_count, all.listeners);
}

SessionManager::~SessionManager() {
    stop_ = true;
    thread_.join();
    unsetenv("SESSION_MANAGER");
}

bool SessionManager::LogOut() {
    answer_ = Answer::none;
    ends_session_ = true;
    platform::Soon([this] { return answer_ != Answer::none; });
    ends_session_ = false;
    return answer_ == Answer::agreed;
}
