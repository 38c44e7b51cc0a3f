// Two providers for the tests of the framework. The provider "Books" publishes three books on a shelf of a library. The
// first book is lent to a person, the "reader". The provider "Desk" supports only instances, but no methods.
//
// A test can set these fields of the simulated server to true:
// - "readerIsComputerSystem": The reader is a ZMV_ComputerSystem, which the provider "Desk" publishes. By default, the
//   reader is a CIM_Location, which the test adds to the field "cim" of the server.
// - "deskCannotBeCreated": The constructor of the provider "Desk" throws an exception.
// - "booksCannotBeRead": The provider "Books" publishes nothing, as if its hardware could not be read.
#include <Association.h>
#include <CmpiMBService.h>
#include <Machine.h>
#include <Plugin.h>
#include <Provider.h>

#include <stdexcept>

using namespace CmpiCpp;
using namespace ZMV;

namespace {

class Shelf final : public Element {
public:
    explicit Shelf(Publisher const& publisher) : Element(publisher, "TEST_Shelf") {}

private:
    void addKeys(CmpiObjectPath& path) const override { path.addKey("Name", "A"); }
    void addProperties(CmpiInstance&) const override {}
};

class Book final : public Element {
public:
    Book(Publisher const& publisher, std::string const& title) : Element(publisher, "TEST_Book"), _title(title) {}

    bool visible() const override { return !_hidden; }
    void hide() { _hidden = true; }

private:
    void addKeys(CmpiObjectPath& path) const override { path.addKey("Title", _title); }
    void addProperties(CmpiInstance& instance) const override { instance.addProperty("Pages", uint16_t{100}); }

    std::string const _title;
    bool _hidden = false;
};

// The person to whom the first book is lent. The provider "Books" doesn't publish an instance for this person, but
// refers to an instance that doesn't belong to this provider.
struct Reader {
    CmpiObjectPath path() const
    {
        if (machine::Machine::current().getField("/readerIsComputerSystem", false))
            return ZMVUtil::getComputerSystemPath();
        auto path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "CIM_Location");
        path.addKey("Name", "room");
        return path;
    }
};

using BookOnShelf = AssociationOf<"TEST_BookOnShelf", Role<"Shelf", Shelf>, Role<"Book", Book>>;
using Loan = AssociationOf<"TEST_Loan", Role<"Reader", Reader>, Role<"Book", Book>>;

class Series final : public Association {
public:
    Series(Publisher const& publisher, Book const& first, Book const& second, Book const& third)
        : Association(publisher, "TEST_Series", {{"First", first}, {"Second", second}, {"Third", third}})
    {
    }
};

// Each pass of this provider raises two alerts. The SNMP trap of the second alert has more variables than
// AlertClass::trapSize specifies.
class Books final : public AlertingProvider {
public:
    explicit Books(Logger const& logger) : AlertingProvider(logger) { _logger.info("the library opens"); }

    int unloadOK(CmpiContext const&) override { return 0; }

private:
    bool _cmpiManagedInstanceFactory() override
    {
        if (machine::Machine::current().getField("/booksCannotBeRead", false))
            return false;
        auto& shelf = publish<Shelf>();
        auto& one = publish<Book>("one");
        auto& two = publish<Book>("two");
        auto& three = publish<Book>("three");
        for (auto const* book : {&one, &two, &three})
            publish<BookOnShelf>(*book, shelf);
        publish<Loan>(one, Reader());
        publish<Series>(one, two, three);
        return true;
    }

    uint32_t _backgroundWorker(Pass& pass) override
    {
        pass.raise(makeHeartbeatAlert({"ZMV_PowerSupplyIndication", 0}));
        pass.raise({.alertClass = {"ZMV_PowerSupplyIndication", 3},
                    .event = 100,
                    .trap = makeTrap(7, 0, {{"book", 1, ".1"}})});
        if (machine::Machine::current().getField("/collectionLacksStatus", false))
            pass.collection = _instances.getManagedInstance(0)->getInstance();
        return 0;
    }

    // Supports the methods "Hide", "Delete" and "CountInstances" of a book. All other methods throw an exception.
    void invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                              CmpiArgs const&, CmpiMethodResult& result) override
    {
        auto const lock = lockForRequest(context);
        auto const book = ZMVUtil::replaceHostName(path);
        if (method == "Hide")
            dynamic_cast<Book&>(*_instances.getManagedInstance(book)).hide();
        else if (method == "Delete")
            _instances.deleteInstance(book);
        else if (method == "CountInstances")
            return result.deliver(uint32_t{_instances.size()});
        else
            throw std::runtime_error("the page is torn");
        result.deliver(true);
    }
};

class Desk final : public CmpiInstanceProvider {
public:
    explicit Desk(Logger const&)
    {
        if (machine::Machine::current().getField("/deskCannotBeCreated", false))
            throw std::runtime_error("no room");
    }
    void enumInstanceNames(CmpiContext const&, CmpiObjectPath const&, CmpiObjectPathResult&) override {}
    void getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const**,
                     CmpiInstanceResult& result) override
    {
        // Send a request to the provider "Books". A test checks that "Books" handles this request even while it is
        // waiting for this call of getInstance.
        auto shelf = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "TEST_Shelf");
        shelf.addKey("Name", "A");
        CmpiMBService(ZMVUtil::broker(), Logger("Desk")).getInstance(context, shelf, nullptr);
        result.deliver(makeCmpiInstance(ZMVUtil::broker(), path));
    }
};

} // namespace

LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    auto* const provider = makePlugin<Books>(broker, name, {"Books", "TEST_AutoStartBooks", 30, 7});
    return provider ? provider : makePlugin<Desk>(broker, name, {"Desk", "TEST_AutoStartDesk", 30, 8});
}
