// Providers for the tests of the framework. Three books stand on a shelf, one of them lent to a reader whom the host
// publishes. The desk offers nothing but instances, and none while the fact "closed" is true.
#include <Association.h>
#include <Machine.h>
#include <Plugin.h>
#include <Provider.h>

#include <stdexcept>

using namespace CmpiCpp;
using namespace ZMV;

namespace {

// The single instance which the books are associated with. It has a key and no further properties.
class Shelf final : public Element {
public:
    Shelf(Logger const& logger, std::string const& nameSpace) : Element(logger, nameSpace, "TEST_Shelf") {}

private:
    void addKeys(CmpiObjectPath& path) override { path.addKey("Name", "A"); }
    void addProperties(CmpiInstance&) override {}
};

class Book final : public Element {
public:
    Book(Logger const& logger, std::string const& nameSpace, std::string const& title)
        : Element(logger, nameSpace, "TEST_Book"), _title(title)
    {
    }

private:
    void addKeys(CmpiObjectPath& path) override { path.addKey("Title", _title); }
    void addProperties(CmpiInstance& instance) override { instance.addProperty("Pages", uint16_t{100}); }

    std::string const _title;
};

using BookOnShelf = AssociationOf<"TEST_BookOnShelf", "Shelf", "Book">;
using Loan = AssociationOf<"TEST_Loan", "Reader", "Book">;

// Associates the books with one another instead of linking two fixed ends, so it holds the paths
// of all members and works out the others for each request.
class Series final : public CmpiManagedInstanceMultiAssociation {
public:
    Series(Logger const& logger, std::string const& nameSpace, std::vector<CmpiObjectPath> const& books)
        : _self(logger, nameSpace, "TEST_Series"), _books(books)
    {
    }

    CmpiObjectPath getPath() override { return _self.path(); }
    CmpiInstance getInstance() override { return makeCmpiInstance(ZMVUtil::broker(), getPath()); }
    CmpiName getClassName() override { return _self.className(); }
    std::vector<CmpiObjectPath> getAssociatedPath(CmpiObjectPath const& path) override
    {
        // Removes the given path from a copy of the list. For "two" the paths of "one" and "three"
        // remain. If nothing was removed, the path isn't part of the series and has no associated
        // instances.
        auto others = _books;
        return std::erase(others, path) > 0 ? others : std::vector<CmpiObjectPath>();
    }

private:
    Publication const _self;
    std::vector<CmpiObjectPath> const _books;
};

class Books final : public Provider {
public:
    Books(CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger)
    {
        // The shelf and each book have to be published before their association, which needs both
        // ends. The reference to the shelf is used again in each round of the loop.
        auto& shelf = publish<Shelf>(true);
        std::vector<CmpiObjectPath> books;
        for (auto const* title : {"one", "two", "three"}) {
            books.push_back(publish<Book>(true, title).getPath());
            publish<BookOnShelf>(true, shelf, books.back());
        }
        // Only builds the path of the reader. The instance belongs to the host, so the association
        // points to something this provider doesn't publish.
        auto reader = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "CIM_Location");
        reader.addKey("Name", "room");
        publish<Loan>(true, reader, books.front());
        publish<Series>(true, books);
    }

private:
    uint32_t _backgroundWorker(CmpiContext const&) override { return 0; }

    void invokeOther(CmpiContext const&, CmpiObjectPath const& path, CmpiName const& method, CmpiArgs const&,
                     CmpiMethodResult& result) override
    {
        // Brings the path into the form with the local host, so that it can be found among the
        // published instances.
        auto const book = ZMVUtil::toLocalHost(path);
        // Hide keeps the instance and only makes it invisible, whereas Burn removes it. Any other
        // method ends with an exception, before a result is delivered.
        if (method == "Hide")
            _instances.getManagedInstance(book)->setVisible(false);
        else if (method == "Burn")
            _instances.deleteInstance(book);
        else
            throw std::runtime_error("the page is torn");
        result.deliver(true);
    }
};

class Desk final : public CmpiInstanceProvider {
public:
    Desk(CmpiBroker const&, Logger const&)
    {
        // The fact is read once, on construction. The exception then prevents the provider from
        // being created at all.
        if (machine::Machine::current().get("/closed", false))
            throw DataStoreError{"no room"};
    }
    void enumInstanceNames(CmpiContext const&, CmpiObjectPath const&, CmpiObjectPathResult&) override {}
};

constexpr Worker books = {"Books", "TEST_AutoStartBooks", 30, 7};
constexpr Worker desk = {"Desk", "TEST_AutoStartDesk", 30, 8};

} // namespace

CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    // Tries the name with Books first and with Desk only if that gives no provider. The result is
    // null if neither does.
    auto* const provider = makePlugin<Books, books>(broker, name);
    return provider ? provider : makePlugin<Desk, desk>(broker, name);
}
