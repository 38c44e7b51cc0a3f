// What requests cost on collections of growing size. A shelf holds boxes; half of the members are boxes, half of them
// associations. The time for each member must not grow with their number.
#include "Association.h"
#include "ObjectManager.h"
#include "Plugin.h"
#include "Provider.h"
#include "broker.h"

#include <benchmark/benchmark.h>

using namespace CmpiCpp;
using namespace ZMV;

namespace {

class Shelf final : public PhysicalElement {
public:
    explicit Shelf(Publisher const& publisher) : PhysicalElement(publisher, "CIM_Rack", "1") {}

private:
    void addProperties(CmpiInstance&) const override {}
};

class Box final : public DeviceElement {
public:
    Box(Publisher const& publisher, int number)
        : DeviceElement(publisher, "CIM_LogicalDevice", "VRT:Box:" + std::to_string(number))
    {
    }

    void manageDynamic(Pass&) override { _isThere = !_isThere; }
    bool visible() const override { return _isThere; }

private:
    void addProperties(CmpiInstance& instance) const override
    {
        addSameValue(instance, {"Name", "Caption", "ElementName", "Description"}, "A box");
        addAllStatusProperties(instance, {operationalStatus::ok, "The box is whole"});
    }

    bool _isThere = true;
};

using BoxOnShelf = AssociationOf<"CIM_Container", Role<"GroupComponent", Shelf>, Role<"PartComponent", Box>>;

int members = 0;

// With each pass all boxes go or come.
class Depot final : public Provider {
public:
    Depot(CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}

private:
    bool _cmpiManagedInstanceFactory() override
    {
        auto& shelf = publish<Shelf>();
        for (int number = 1; number <= members / 2; ++number)
            publish<BoxOnShelf>(shelf, publish<Box>(number));
        return true;
    }
    uint32_t _backgroundWorker(Pass& pass) override
    {
        updateElements(pass);
        return 0;
    }
};

struct Counter final : CmpiInstanceResult {
    void deliver(CmpiInstance const&) override { ++count; }
    int64_t count = 0;
};

Publisher publisher()
{
    static Logger const logger;
    return {logger, rootNameSpace};
}

// Runs a request against a depot of state.range(0) members.
template <class Request>
void measure(benchmark::State& state, Request const& request)
{
    cimom::ObjectManager manager("");
    CMPIBroker const broker = cimom::makeBroker(manager);
    cimom::Context const context;
    Logger logger("benchmark");
    members = static_cast<int>(state.range(0));
    LoggedProvider provider(CmpiBroker(&broker), logger, [](auto const& own, auto const& ownLogger) {
        return std::make_unique<Depot>(own, ownLogger);
    });

    Counter result;
    for (auto _ : state)
        request(provider, CmpiContext(&context), result);
    state.counters["delivered"] = static_cast<double>(result.count) / static_cast<double>(state.iterations());
    state.counters["a member"] = benchmark::Counter(
        static_cast<double>(members), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void get(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto& result) {
        provider.getInstance(context, Box(publisher(), members / 2).getPath(), nullptr, result);
    });
}

void enumerate(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto& result) {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "CIM_LogicalDevice");
        provider.enumInstances(context, path, nullptr, result);
    });
}

void associatorsOfShelf(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto& result) {
        provider.associators(context, Shelf(publisher()).getPath(), {}, {}, {}, {}, nullptr, result);
    });
}

void associatorsOfBox(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto& result) {
        provider.associators(context, Box(publisher(), 1).getPath(), {}, {}, {}, {}, nullptr, result);
    });
}

struct NoValues final : CmpiMethodResult {
#define IGNORE(Type)                                                                                                   \
    void deliver(Type) override {}                                                                                     \
    void deliver(CmpiName const&, Type) override {}
    CMPICPP_FOR_EACH_METHOD_VALUE(IGNORE)
#undef IGNORE
};

void pass(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto&) {
        NoValues values;
        provider.invokeMethod(context, Shelf(publisher()).getPath(), performWork, makeCmpiArgs(ZMVUtil::broker()),
                              values);
    });
}

BENCHMARK(pass)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(get)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(enumerate)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(associatorsOfShelf)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(associatorsOfBox)->RangeMultiplier(10)->Range(100, 10'000);

} // namespace

BENCHMARK_MAIN();
