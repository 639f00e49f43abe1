// The line between this process and another one, with the references that each side holds to
// objects of the other.
//
// Every reference that is sent counts once. The receiver gives all of them back when it drops its
// stand-in; when the line breaks, all count as given back. While a call waits for its answer, its
// thread serves the calls that come in, so two processes can call each other at the same time.
#pragma once

#include <atomic>
#include <map>
#include <thread>

#include "platform/objects/channel.h"
#include "platform/objects/wire.h"

namespace platform {

class RemoteObject;

class Connection final : public Channel, public std::enable_shared_from_this<Connection> {
public:
    // The line to the process that listens at a socket; null when nobody does.
    static std::shared_ptr<Connection> To(const std::string& socket_path);
    // Takes over a socket that somebody connected to this process.
    static void Accept(int socket);

    using Channel::Channel;

    // Both wait for the answer.
    void CreateObject(const Guid& class_id, ObjectCall& call);
    void CallObject(uint64_t object, ObjectCall& call);
    void Release(uint64_t object, uint32_t count);

private:
    friend class RemoteObject;

    // An object of this process that the other one knows.
    struct Exported {
        std::shared_ptr<ApplicationLock> lock; // Goes after the object.
        ObjectRef object;
        std::thread::id thread;
        uint32_t count = 0;
    };
    struct Waiting {
        std::thread::id thread;
        std::atomic<bool> done = false;
        ObjectCall answer;
    };

    void Start();
    void Ask(WireMessage& request, ObjectCall& call);
    bool AwaitAnswer(const Waiting& waiting);
    void Reply(uint64_t request, const ObjectCall& call);

    bool Received(std::string_view bytes) override;
    void Ended() override;
    bool ServeCreate(const WireMessage& message);
    bool ServeCall(WireMessage& message);
    bool TakeReply(WireMessage& message);
    bool TakeRelease(const WireMessage& message);
    void ServeOn(std::thread::id thread, uint64_t request, std::function<void(ObjectCall&)> serve,
                 std::shared_ptr<ObjectCall> call);

    std::vector<WireValue> Export(const std::vector<Value>& values);
    WireReference Export(const ObjectRef& object);
    // False when a value refers to something that was never given out.
    bool Import(std::vector<WireValue>& from, std::vector<Value>& to);
    bool Import(const WireReference& reference, ObjectRef& object);
    static void Drop(Exported exported);

    bool greeted_ = false; // Only the watching thread's.
    std::atomic<uint64_t> messages_heard_ = 0;

    std::mutex mutex_;
    bool broken_ = false;
    uint64_t last_number_ = 0; // Of requests and exported objects.
    std::map<uint64_t, std::shared_ptr<Waiting>> waiting_;
    std::map<uint64_t, Exported> exported_;
    std::map<const Object*, uint64_t> numbers_; // Of the exported objects.
    std::map<uint64_t, std::weak_ptr<RemoteObject>> imported_;
};

// Stands in for an object of another process.
class RemoteObject final : public Object {
public:
    RemoteObject(std::shared_ptr<Connection> connection, uint64_t number,
                 std::vector<Guid> interfaces)
        : connection_(std::move(connection)), number_(number), interfaces_(std::move(interfaces)) {}
    ~RemoteObject() override;

    void Invoke(ObjectCall& call) override { connection_->CallObject(number_, call); }
    std::vector<Guid> Interfaces() const override { return interfaces_; }

private:
    friend class Connection;

    const std::shared_ptr<Connection> connection_;
    const uint64_t number_;
    const std::vector<Guid> interfaces_;
    std::atomic<uint32_t> count_ = 1; // References received.
};

} // namespace platform
