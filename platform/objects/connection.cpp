#include "platform/objects/connection.h"

#include <climits>
#include <utility>

#include "platform/objects/class_table.h"
#include "platform/objects/threads.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

// The lines that this process opened, by the socket at their other end.
struct OpenLines {
    std::mutex mutex;
    std::map<std::string, std::weak_ptr<Connection>> lines;
};
OpenLines& Lines() {
    static OpenLines& lines = *new OpenLines;
    return lines;
}

// Answers a request when it has been served, or when its thread has ended before that.
class Responder {
public:
    explicit Responder(std::function<void(const ObjectCall&)> reply) : reply_(std::move(reply)) {}
    ~Responder() {
        if (reply_)
            reply_({.status = RPC_E_DISCONNECTED});
    }
    Responder(const Responder&) = delete;
    Responder& operator=(const Responder&) = delete;

    void Answer(const ObjectCall& call) { std::exchange(reply_, nullptr)(call); }

private:
    std::function<void(const ObjectCall&)> reply_;
};

} // namespace

std::shared_ptr<Connection> Connection::To(const std::string& socket_path) {
    OpenLines& open = Lines();
    const std::lock_guard lock(open.mutex);
    std::weak_ptr<Connection>& line = open.lines[socket_path];
    if (auto connection = line.lock()) {
        const std::lock_guard state(connection->mutex_);
        if (!connection->broken_)
            return connection;
    }
    const int socket = ConnectSocket(socket_path);
    if (socket < 0) {
        open.lines.erase(socket_path);
        return nullptr;
    }
    const auto connection = std::make_shared<Connection>(socket);
    line = connection;
    connection->Start();
    return connection;
}

void Connection::Accept(int socket) {
    std::make_shared<Connection>(socket)->Start();
}

void Connection::Start() {
    Send(EncodeMessage({.kind = WireMessage::hello, .count = wire_version}));
    Watch(shared_from_this());
}

// ---- Asking

void Connection::CreateObject(const Guid& class_id, ObjectCall& call) {
    WireMessage request = {.kind = WireMessage::create, .guid = class_id};
    Ask(request, call);
}

void Connection::CallObject(uint64_t object, ObjectCall& call) {
    for (const Value& value : call.arguments) {
        if (std::holds_alternative<Address>(value)) {
            call.status = DISP_E_TYPEMISMATCH;
            call.error = "A place in memory means nothing to another program.";
            return;
        }
    }
    WireMessage request = {.kind = WireMessage::call,
                           .object = object,
                           .guid = call.interface,
                           .number = call.number,
                           .member = call.kind,
                           .values = Export(call.arguments)};
    Ask(request, call);
}

void Connection::Ask(WireMessage& request, ObjectCall& call) {
    MakeThreadCallable();
    const auto waiting = std::make_shared<Waiting>();
    waiting->thread = std::this_thread::get_id();
    {
        const std::lock_guard lock(mutex_);
        if (broken_) {
            call.status = RPC_E_DISCONNECTED;
            call.error = StatusText(call.status);
            return;
        }
        request.request = ++last_number_;
        waiting_[request.request] = waiting;
    }
    const std::string bytes = EncodeMessage(request);
    if (bytes.empty()) {
        const std::lock_guard lock(mutex_);
        waiting_.erase(request.request);
        call.status = E_INVALIDARG;
        call.error = "The arguments are too long.";
        return;
    }
    Send(bytes); // If the line is broken, its end answers the call.
    if (!AwaitAnswer(*waiting)) {
        call.status = RPC_E_TIMEOUT;
        call.error = StatusText(call.status);
        return;
    }
    call.status = waiting->answer.status;
    call.error = std::move(waiting->answer.error);
    call.answers = std::move(waiting->answer.answers);
}

// A peer that sends anything at all is alive, and one that waits for a call of its own to be served
// is not to blame: both start the time anew. The request stays known when the time runs out, so
// that a late answer is taken and dropped.
bool Connection::AwaitAnswer(const Waiting& waiting) {
    using Clock = std::chrono::steady_clock;
    ThreadQueue& queue = ThreadQueue::Current();
    uint64_t heard = messages_heard_;
    Clock::time_point end = Clock::now() + CallTimeLimit::current();
    for (;;) {
        const uint64_t seen = queue.Arrivals();
        queue.AnswerSent();
        WhileWaiting::HandleMessages();
        if (waiting.done)
            return true;
        if (const uint64_t now = messages_heard_; std::exchange(heard, now) != now)
            end = Clock::now() + CallTimeLimit::current();
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        if (left <= 0)
            return false;
        queue.WaitForArrival(seen, static_cast<int>(std::min<int64_t>(left, INT_MAX)));
    }
}

void Connection::Release(uint64_t object, uint32_t count) {
    {
        const std::lock_guard lock(mutex_);
        const auto known = imported_.find(object);
        if (known != imported_.end() && known->second.expired()) // Or there is a new one already.
            imported_.erase(known);
    }
    Send(EncodeMessage({.kind = WireMessage::release, .object = object, .count = count}));
}

RemoteObject::~RemoteObject() {
    connection_->Release(number_, count_);
}

// ---- Serving, on the watching thread: nothing here may wait

bool Connection::Received(std::string_view bytes) {
    messages_heard_++;
    std::optional<WireMessage> message = DecodeMessage(bytes);
    if (!message || greeted_ == (message->kind == WireMessage::hello))
        return false;
    switch (message->kind) {
    case WireMessage::hello:
        greeted_ = message->count == wire_version;
        return greeted_;
    case WireMessage::create:
        return ServeCreate(*message);
    case WireMessage::call:
        return ServeCall(*message);
    case WireMessage::reply:
        return TakeReply(*message);
    default:
        return TakeRelease(*message);
    }
}

void Connection::Reply(uint64_t request, const ObjectCall& call) {
    WireMessage reply = {.kind = WireMessage::reply,
                         .request = request,
                         .number = call.status,
                         .error = call.error,
                         .values = Export(call.answers)};
    std::string bytes = EncodeMessage(reply);
    if (bytes.empty())
        bytes = EncodeMessage({.kind = WireMessage::reply,
                               .request = request,
                               .number = E_OUTOFMEMORY,
                               .error = "The answer is too long."});
    Send(bytes);
}

void Connection::ServeOn(std::thread::id thread, uint64_t request,
                         std::function<void(ObjectCall&)> serve, std::shared_ptr<ObjectCall> call) {
    const auto responder =
        std::make_shared<Responder>([self = shared_from_this(), request](const ObjectCall& done) {
            self->Reply(request, done);
        });
    RunOnThread(thread, [responder, serve = std::move(serve), call = std::move(call)] {
        GuardCall(*call, [&] { serve(*call); });
        responder->Answer(*call);
    });
}

bool Connection::ServeCreate(const WireMessage& message) {
    const auto create = [class_id = message.guid](ObjectCall& call) {
        // Looked for on its own thread, which may just have taken the class back.
        const OfferedClass offered = FindOfferedClass(class_id);
        if (!offered.factory)
            throw ObjectError(CLASS_E_CLASSNOTAVAILABLE);
        const ObjectRef object = offered.factory();
        if (!object)
            throw ObjectError(E_FAIL);
        call.answers = {object};
    };
    if (const OfferedClass offered = FindOfferedClass(message.guid); offered.factory)
        ServeOn(offered.thread, message.request, create, std::make_shared<ObjectCall>());
    else
        Reply(message.request, {.status = CLASS_E_CLASSNOTAVAILABLE});
    return true;
}

bool Connection::ServeCall(WireMessage& message) {
    Exported target;
    {
        const std::lock_guard lock(mutex_);
        const auto found = exported_.find(message.object);
        if (found == exported_.end())
            return false;
        target = found->second;
    }
    const auto call = std::make_shared<ObjectCall>();
    call->interface = message.guid;
    call->number = message.number;
    call->kind = message.member;
    if (!Import(message.values, call->arguments))
        return false;
    ServeOn(
        target.thread, message.request,
        [target](ObjectCall& served) { target.object->Invoke(served); }, call);
    return true;
}

bool Connection::TakeReply(WireMessage& message) {
    std::shared_ptr<Waiting> waiting;
    {
        const std::lock_guard lock(mutex_);
        const auto found = waiting_.find(message.request);
        if (found == waiting_.end())
            return false;
        waiting = found->second;
    }
    ObjectCall& answer = waiting->answer;
    if (!Import(message.values, answer.answers))
        return false; // The end of the line answers this call too.
    answer.status = static_cast<HRESULT>(message.number);
    answer.error = std::move(message.error);
    {
        const std::lock_guard lock(mutex_);
        waiting_.erase(message.request);
    }
    waiting->done = true;
    RunOnThread(waiting->thread, [] {});
    return true;
}

bool Connection::TakeRelease(const WireMessage& message) {
    Exported dropped;
    {
        const std::lock_guard lock(mutex_);
        const auto found = exported_.find(message.object);
        if (found == exported_.end() || found->second.count < message.count)
            return false;
        found->second.count -= message.count;
        if (found->second.count > 0)
            return true;
        dropped = std::move(found->second);
        numbers_.erase(dropped.object.get());
        exported_.erase(found);
    }
    Drop(std::move(dropped));
    return true;
}

void Connection::Ended() {
    Channel::Ended();
    std::map<uint64_t, std::shared_ptr<Waiting>> waiting;
    std::map<uint64_t, Exported> exported;
    {
        const std::lock_guard lock(mutex_);
        broken_ = true;
        waiting.swap(waiting_);
        exported.swap(exported_);
        numbers_.clear();
    }
    for (auto& [number, call] : waiting) {
        call->answer = {.status = RPC_E_SERVER_DIED, .error = StatusText(RPC_E_SERVER_DIED)};
        call->done = true;
        RunOnThread(call->thread, [] {});
    }
    for (auto& [number, object] : exported)
        Drop(std::move(object));
}

// An object ends on its own thread.
void Connection::Drop(Exported exported) {
    const std::thread::id thread = exported.thread;
    RunOnThread(thread, [last = std::make_shared<Exported>(std::move(exported))] {});
}

// ---- References

std::vector<WireValue> Connection::Export(const std::vector<Value>& values) {
    std::vector<WireValue> result;
    result.reserve(values.size());
    for (const Value& value : values)
        result.push_back(std::visit(
            [&](const auto& held) -> WireValue {
                using Held = std::decay_t<decltype(held)>;
                if constexpr (std::is_same_v<Held, ObjectRef>)
                    return Export(held);
                else if constexpr (std::is_same_v<Held, Address>)
                    return std::monostate();
                else
                    return held;
            },
            value));
    return result;
}

WireReference Connection::Export(const ObjectRef& reference) {
    if (!reference)
        return {};
    const ObjectRef object = reference->Self();
    const auto* remote = dynamic_cast<const RemoteObject*>(object.get());
    if (remote && remote->connection_.get() == this)
        return {.owner = WireReference::receiver, .object = remote->number_};

    MakeThreadCallable();
    WireReference result = {.owner = WireReference::sender, .interfaces = object->Interfaces()};
    const std::lock_guard lock(mutex_);
    if (broken_)
        return {};
    uint64_t& number = numbers_[object.get()];
    if (number == 0) {
        number = ++last_number_;
        exported_[number] = {std::make_shared<ApplicationLock>(), object,
                             std::this_thread::get_id()};
    }
    exported_[number].count++;
    result.object = number;
    return result;
}

bool Connection::Import(std::vector<WireValue>& from, std::vector<Value>& to) {
    to.reserve(from.size());
    for (WireValue& value : from) {
        if (const auto* reference = std::get_if<WireReference>(&value)) {
            ObjectRef object;
            if (!Import(*reference, object))
                return false;
            to.emplace_back(std::move(object));
            continue;
        }
        std::visit(
            [&](auto& held) {
                if constexpr (!std::is_same_v<std::decay_t<decltype(held)>, WireReference>)
                    to.emplace_back(std::move(held));
            },
            value);
    }
    return true;
}

bool Connection::Import(const WireReference& reference, ObjectRef& object) {
    if (reference.object == 0)
        return true;
    const std::lock_guard lock(mutex_);
    if (reference.owner == WireReference::receiver) {
        const auto found = exported_.find(reference.object);
        if (found != exported_.end())
            object = found->second.object;
        return object != nullptr;
    }
    std::weak_ptr<RemoteObject>& known = imported_[reference.object];
    std::shared_ptr<RemoteObject> remote = known.lock();
    if (remote) {
        remote->count_++;
    } else {
        remote = std::make_shared<RemoteObject>(shared_from_this(), reference.object,
                                                reference.interfaces);
        known = remote;
    }
    object = std::move(remote);
    return true;
}

} // namespace platform
