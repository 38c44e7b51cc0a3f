/*
 * Wraps a provider so that its requests are logged and its queries can't block the caller without
 * limit. Most methods log their arguments, put a counting wrapper around the caller's result,
 * forward the request to ProviderLayer and log the end; if the forwarded call throws, the closing
 * message is missing. runQuery() moves the work to a thread and keeps the futures of overdue
 * queries in _slowQueries, which cleanup() empties before the provider itself is cleaned up. end()
 * comes last, because its thread deletes this object.
 */
#include "LoggedProvider.h"

#include "LoggedResults.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "hostTime.h"

#include <cstdlib>
#include <cstring>
#include <string_view>

#include <unistd.h>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// This value isn't used directly: host::getHardwareTimeLimit() turns it into the time that
// runQuery() waits.
constexpr std::chrono::seconds maxQueryDuration(15);

// Finds the word anywhere in the name and ignores case, so "Password" and "newPassWord2" both
// match. strcasestr() is a GNU extension.
bool isPasswordName(std::string const& argumentName)
{
    return strcasestr(argumentName.c_str(), "password") != nullptr;
}

// Sets the broker of the current thread as long as this object exists. Afterwards, restores the previous broker. This
// is necessary because a request can call another provider, and some object managers do so on the same thread.
class BrokerScope {
public:
    // The initializer saves the current broker before the body replaces it. Scopes can therefore
    // be nested: each one restores what it found.
    explicit BrokerScope(CmpiBroker const& broker) : _previous(ZMVUtil::broker()) { ZMVUtil::setBroker(broker); }
    // A copy would restore the previous broker a second time, possibly in the middle of a later
    // scope.
    BrokerScope(BrokerScope const&) = delete;
    BrokerScope& operator=(BrokerScope const&) = delete;
    ~BrokerScope() { ZMVUtil::setBroker(_previous); }

private:
    CmpiBroker const _previous;
};

// Is called at the end of the process with the future of a thread. If the thread is still running, ends the process
// without destroying static objects, because the thread may use them.
void exitWithoutCleanupIfRunning(int exitStatus, void* thread)
{
    // Takes over the future that end() has allocated. If the thread has ended, the future is
    // deleted on return. _exit() doesn't run this destructor, which matters because the destructor
    // could wait for the thread.
    std::unique_ptr<std::future<void>> const future(static_cast<std::future<void>*>(thread));
    // Waiting for zero seconds only polls the state. _exit() keeps the exit status of the process
    // but skips the remaining exit handlers as well as the static destructors.
    if (future->wait_for(std::chrono::seconds(0)) == std::future_status::timeout)
        _exit(exitStatus);
}

} // namespace

// The broker is set while the factory runs, so code that it calls on this thread can use
// ZMVUtil::broker(). A CmpiStatus is logged and passed on; other exceptions pass without a
// message. In both cases the object doesn't come into being, so its destructor logs nothing.
LoggedProvider::LoggedProvider(CmpiBroker const& broker, Logger const& logger, ProviderFactory const& factory)
    : _broker(broker), _logger(logger)
{
    BrokerScope const scope(_broker);
    _logger.info("provider cxtor()");
    try {
        _innerProvider = factory(logger);
    } catch (CmpiStatus const& status) {
        _logger.error("provider cxtor exception: %s", status.str().c_str());
        throw;
    }
    _logger.info("returned from provider cxtor()");
}

LoggedProvider::~LoggedProvider()
{
    _logger.info("provider dxtor()");
    // Without this explicit reset, the inner provider would be destroyed only after the body, thus
    // after the second message, and the log couldn't show whether its destructor had returned.
    _innerProvider.reset();
    _logger.info("returned from provider dxtor()");
}

// Runs the query on its own thread and waits for a limited time. There are two outcomes: the query
// ends in time and its result or exception is passed on, or the caller gets CMPI_RC_ERR_FAILED
// while the thread goes on and its future is kept.
void LoggedProvider::runQuery(CmpiContext const& context, Query const& query)
{
    BrokerScope const scope(_broker);
    auto thread = startAttachedThread(context, query);
    if (thread.wait_for(host::getHardwareTimeLimit(maxQueryDuration)) != std::future_status::timeout)
        return thread.get(); // throws the exception of the query, if there was one
    _logger.error("a query has taken too long, because the hardware doesn't respond");
    // Several requests may run into the time limit at once, so the list is changed only under the
    // lock here.
    std::lock_guard const lock(_mutex);
    // Drops the queries that have ended in the meantime, so that the list doesn't grow with each
    // timeout. For example, if two are stored and one has ended, one remains, and the new one
    // makes it two again. Exceptions of the dropped queries are lost, because nobody waits for
    // them.
    std::erase_if(_slowQueries,
                  [](auto const& slow) { return slow.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    // The future must be moved out of this function. If it were destroyed here, its destructor
    // would wait for the thread and the time limit would have no effect.
    _slowQueries.push_back(std::move(thread));
    throw CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
}

// Sets the broker for the duration of the request and logs a CmpiStatus before passing it on, so
// the caller still receives the original status. Other exceptions pass through without a message.
// The operation is the bare method name, to which the message adds the parentheses.
void LoggedProvider::runRequest(char const* operation, std::function<void()> const& request)
{
    BrokerScope const scope(_broker);
    try {
        request();
    } catch (CmpiStatus const& status) {
        // Don't correct this message: it has always contained "enumInstance", while all other messages about the same
        // operation contain "enumInstances".
        bool const isEnumInstances = std::string_view(operation) == "enumInstances";
        _logger.error("%s() exception: %s", isEnumInstances ? "enumInstance" : operation, status.str().c_str());
        throw;
    }
}

// Uses the singular only for 1: "returned 1 object from getInstance()", but "returned 0 objects
// from enumInstances()".
void LoggedProvider::logResultCount(int count, char const* operation) const
{
    _logger.info("returned %d object%s from %s()", count, count == 1 ? "" : "s", operation);
}

void LoggedProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                       CmpiObjectPathResult& result)
{
    _logger.info("enumInstanceNames(%s)", path.str().c_str());
    // The wrapper takes the place of the caller's result, so that the number of objects is known
    // when the request has ended.
    LoggedObjectPathResult logged(_logger, result);
    ProviderLayer::enumInstanceNames(context, path, logged);
    logResultCount(logged.size(), "enumInstanceNames");
}

// The list of requested properties is forwarded but not logged.
void LoggedProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                   CmpiInstanceResult& result)
{
    _logger.info("enumInstances(%s)", path.str().c_str());
    LoggedInstanceResult logged(_logger, result);
    ProviderLayer::enumInstances(context, path, properties, logged);
    logResultCount(logged.size(), "enumInstances");
}

void LoggedProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                 CmpiInstanceResult& result)
{
    _logger.info("getInstance(%s)", path.str().c_str());
    LoggedInstanceResult logged(_logger, result);
    ProviderLayer::getInstance(context, path, properties, logged);
    logResultCount(logged.size(), "getInstance");
}

// Logs only the path, not the property values of the new instance. The result is a path too, hence
// the wrapper for object paths.
void LoggedProvider::createInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                    CmpiInstance const& instance, CmpiObjectPathResult& result)
{
    _logger.info("createInstance(%s)", path.str().c_str());
    LoggedObjectPathResult logged(_logger, result);
    ProviderLayer::createInstance(context, path, instance, logged);
    logResultCount(logged.size(), "createInstance");
}

// There is no result object to count, so the end is logged with a plain message. The new property
// values don't appear in these messages.
void LoggedProvider::modifyInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                    CmpiInstance const& instance, char const** properties)
{
    _logger.info("modifyInstance(%s)", path.str().c_str());
    ProviderLayer::modifyInstance(context, path, instance, properties);
    _logger.info("returned from modifyInstance()");
}

void LoggedProvider::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path)
{
    _logger.info("deleteInstance(%s)", path.str().c_str());
    ProviderLayer::deleteInstance(context, path);
    _logger.info("returned from deleteInstance()");
}

// The log contains the path, but neither the query text nor its language.
void LoggedProvider::execQuery(CmpiContext const& context, CmpiObjectPath const& path, std::string const& query,
                               std::string const& language, CmpiObjectPathResult& result)
{
    _logger.info("execQuery(%s)", path.str().c_str());
    LoggedObjectPathResult logged(_logger, result);
    ProviderLayer::execQuery(context, path, query, language, logged);
    logResultCount(logged.size(), "execQuery");
}

// Returns the broker that this object was created with, not the one that is currently set for the
// thread.
CMPIBroker const* LoggedProvider::getBroker()
{
    return _broker.toCMPI();
}

int LoggedProvider::unloadOK(CmpiContext const& context)
{
    // The result is the index into this array, so the order of the names matters: 1 is logged as
    // "doNotUnloadNow". Results outside 0 to 2 are logged with an empty name, but returned
    // unchanged.
    static constexpr char const* resultNames[] = {"okToUnload", "doNotUnloadNow", "neverUnload"};

    _logger.info("unloadOK()");
    int const result = ProviderLayer::unloadOK(context);
    _logger.info("returned from unloadOK, %s", result >= 0 && result <= 2 ? resultNames[result] : "");
    return result;
}

void LoggedProvider::cleanup(CmpiContext const& context, bool terminating)
{
    _logger.info("cleanup(terminating=%d)", terminating);
    // Destroying the futures waits for their threads. This must come before the cleanup of the
    // inner provider, which these queries may still be using. If a query hangs, this line hangs
    // too.
    _slowQueries.clear();
    ProviderLayer::cleanup(context, terminating);
    _logger.info("returned from cleanup()");
}

// The order matters. The callback and the copy of the broker need members, so they come before the
// thread starts. From then on this object may be gone at any time, so the rest uses only local
// variables.
void LoggedProvider::end(CmpiContext const& context, bool terminating)
{
    _endCallback();
    auto broker = _broker; // The thread deletes this object.
    BrokerScope const scope(broker);
    std::future<void> thread;
    {
        // Must exist before the thread starts. It lasts until the end of the block, thus also
        // during the wait of one second.
        CmpiBroker::End const end(broker);
        // The lambda copies `terminating`, because the thread can outlive this call, and it uses
        // the context that the thread passes in rather than the caller's.
        thread = startAttachedThread(context, [this, terminating](auto const& threadContext) {
            ProviderLayer::end(threadContext, terminating);
        });
        // If the thread ends within the second, nothing needs to be registered for the end of the
        // process.
        if (thread.wait_for(std::chrono::seconds(1)) != std::future_status::timeout)
            return thread.get(); // throws the exception of cleanup(), if there was one
    }
    // A thread of the provider may still be in a short function of the object manager, such as the one that creates an
    // instance. Let it return before the object manager deletes its part of the connection.
    thread.wait_for(std::chrono::milliseconds(100));
    // The future goes to the heap because destroying it here would wait for the thread that may
    // hang. The exit handler owns it from now on. on_exit() is used because, unlike atexit(), it
    // passes an argument and the exit status to the handler.
    on_exit(exitWithoutCleanupIfRunning, new std::future(std::move(thread)));
}

void LoggedProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                                  CmpiArgs const& in, CmpiMethodResult& result)
{
    std::string arguments;
    // Each argument starts with a comma, so the text fits directly behind the method name in the
    // message and is empty if there are no arguments. An argument "AdminPassword" becomes ",
    // AdminPassword=***".
    for (unsigned int i = 0; i < in.getArgCount(); ++i) {
        auto const [name, value] = in.getArgAt(i);
        // The name decides first: a password is replaced as a whole. All other values go through
        // maskCredentials(), since credentials can also be part of a longer text.
        arguments += ", " + name + "=" + (isPasswordName(name) ? "***" : maskCredentials(value.str()));
    }
    _logger.info("invokeMethod(path=%s, methodName=\"%s\"%s)", path.str().c_str(), method.c_str(), arguments.c_str());
    LoggedMethodResult logged(_logger, result);
    ProviderLayer::invokeMethod(context, path, method, in, logged);
    _logger.info("returned from invokeMethod()");
}

void LoggedProvider::associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                 CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                 char const** properties, CmpiInstanceResult& result)
{
    // An empty filter is logged as nothing behind its equals sign, which keeps the five names in
    // the same places.
    _logger.info("associators(path=%s, assocClass=%s, resultClass=%s, role=%s, resultRole=%s)", path.str().c_str(),
                 assocClass.c_str(), resultClass.c_str(), role.c_str(), resultRole.c_str());
    LoggedInstanceResult logged(_logger, result);
    ProviderLayer::associators(context, path, assocClass, resultClass, role, resultRole, properties, logged);
    logResultCount(logged.size(), "associators");
}

void LoggedProvider::associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                     CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                     CmpiObjectPathResult& result)
{
    _logger.info("associatorNames(path=%s, assocClass=%s, resultClass=%s, role=%s, resultRole=%s)", path.str().c_str(),
                 assocClass.c_str(), resultClass.c_str(), role.c_str(), resultRole.c_str());
    LoggedObjectPathResult logged(_logger, result);
    ProviderLayer::associatorNames(context, path, assocClass, resultClass, role, resultRole, logged);
    logResultCount(logged.size(), "associatorNames");
}

// Returns the association instances themselves, so unlike associators() it has no separate
// association class and no role for the far end.
void LoggedProvider::references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                                CmpiName const& role, char const** properties, CmpiInstanceResult& result)
{
    _logger.info("references(path=%s, resultClass=%s, role=%s)", path.str().c_str(), resultClass.c_str(), role.c_str());
    LoggedInstanceResult logged(_logger, result);
    ProviderLayer::references(context, path, resultClass, role, properties, logged);
    logResultCount(logged.size(), "references");
}

void LoggedProvider::referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                                    CmpiName const& role, CmpiObjectPathResult& result)
{
    _logger.info("referenceNames(path=%s, resultClass=%s, role=%s)", path.str().c_str(), resultClass.c_str(),
                 role.c_str());
    LoggedObjectPathResult logged(_logger, result);
    ProviderLayer::referenceNames(context, path, resultClass, role, logged);
    logResultCount(logged.size(), "referenceNames");
}

// The owner appears as "user" in the message. The filter expression itself isn't logged, here or
// in the other filter methods.
void LoggedProvider::authorizeFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                     std::string const& className, CmpiObjectPath const& path, std::string const& owner)
{
    _logger.info("authorizeFilter(classname=\"%s\", path=%s, user=%s)", className.c_str(), path.str().c_str(),
                 owner.c_str());
    ProviderLayer::authorizeFilter(context, filter, className, path, owner);
    _logger.info("returned from authorizeFilter()");
}

void LoggedProvider::mustPoll(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                              CmpiObjectPath const& path)
{
    _logger.info("mustPoll(classname=\"%s\", path=%s)", className.c_str(), path.str().c_str());
    ProviderLayer::mustPoll(context, filter, className, path);
    _logger.info("returned from mustPoll()");
}

void LoggedProvider::activateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                    std::string const& className, CmpiObjectPath const& path, bool first)
{
    // Don't correct this message: it has always called this value "last", although it is `first`.
    _logger.info("activateFilter(classname=\"%s\", path=%s, last=%d)", className.c_str(), path.str().c_str(), first);
    ProviderLayer::activateFilter(context, filter, className, path, first);
    _logger.info("returned from activateFilter()");
}

void LoggedProvider::deactivateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                      std::string const& className, CmpiObjectPath const& path, bool last)
{
    // Here the label matches the value. "last=1" therefore means the last filter in this message,
    // but the first one in the message of activateFilter().
    _logger.info("deactivateFilter(classname=\"%s\", path=%s, last=%d)", className.c_str(), path.str().c_str(), last);
    ProviderLayer::deactivateFilter(context, filter, className, path, last);
    _logger.info("returned from deactivateFilter()");
}

// If the provider throws, only the first of the two messages appears. The same applies to
// disableIndications().
void LoggedProvider::enableIndications(CmpiContext const& context)
{
    _logger.info("enableIndications()");
    ProviderLayer::enableIndications(context);
    _logger.info("returned from enableIndications()");
}

void LoggedProvider::disableIndications(CmpiContext const& context)
{
    _logger.info("disableIndications()");
    ProviderLayer::disableIndications(context);
    _logger.info("returned from disableIndications()");
}

} // namespace ZMV
