#pragma once

#include "cmpi.h"

#include <atomic>
#include <memory>

namespace ZMV::CmpiCpp {

// A reference to the object manager. Each provider has one of its own, and the threads of the provider use copies of
// it.
//
// The object manager deletes its part of the connection when it ends the provider. Threads that wait for hardware can't
// be ended, so they may continue after that. An object of the class End keeps them from using the connection.
class CmpiBroker {
    struct Connection;

public:
    CmpiBroker() = default;
    explicit CmpiBroker(CMPIBroker const* broker);

    CMPIBroker const* toCMPI() const; // throws CmpiStatus after the provider has ended
    bool isEnding() const;            // whether the object manager is ending the provider, or has ended it

    // Represents a request to the object manager that waits for a response. The constructor throws CmpiStatus if the
    // provider is being ended.
    class Request {
    public:
        explicit Request(CmpiBroker const& itsBroker);
        ~Request();
        Request(Request const&) = delete;
        Request& operator=(Request const&) = delete;

        CMPIBroker const* const broker;

    private:
        Connection& _connection;
    };

    // Represents work that must not be interrupted, such as a firmware update. The object manager can't end the
    // provider while the work is running. If isAllowed() returns false, the provider is already being ended, and the
    // work must not begin.
    class Work {
    public:
        explicit Work(CmpiBroker const& broker);
        ~Work();
        Work(Work const&) = delete;
        Work& operator=(Work const&) = delete;

        bool isAllowed() const { return _isAllowed; }

    private:
        Connection& _connection;
        bool const _isAllowed;
    };

    // Exists while the object manager ends the provider. The constructor waits until all requests and all work of this
    // provider have ended, and prevents new ones. It waits at most 20 seconds for requests.
    //
    // This is necessary because OpenPegasus responds to no provider while it ends one, and hangs if it deletes a
    // provider that still waits for a response. Requests from other providers are delayed until shortly after this
    // provider has ended. If the object manager is shutting down, it ends those providers next.
    //
    // Requests from providers that are created after this end aren't delayed, because an object manager that creates
    // providers is usually not shutting down. But if a request arrives late, OpenPegasus creates a provider even during
    // the shutdown. If this provider sends a request itself, it may get no response, and the shutdown can hang.
    class End {
    public:
        explicit End(CmpiBroker const& broker);
        ~End();
        End(End const&) = delete;
        End& operator=(End const&) = delete;

    private:
        std::shared_ptr<Connection> _connection;
    };

private:
    std::shared_ptr<Connection> _connection;
};

} // namespace ZMV::CmpiCpp
