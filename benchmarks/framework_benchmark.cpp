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

class Shelf final : public Element {
public:
    Shelf(Logger const& logger, std::string const& nameSpace) : Element(logger, nameSpace, "CIM_Rack") {}

private:
    void addKeys(CmpiObjectPath& path) override { path.addKey("Tag", "1"); }
    void addProperties(CmpiInstance&) override {}
};

class Box final : public DeviceElement {
public:
    Box(Logger const& logger, std::string const& nameSpace, int number)
        : DeviceElement(logger, nameSpace, "CIM_LogicalDevice"), _number(number)
    {
    }

private:
    std::string deviceId() override { return "VRT:Box:" + std::to_string(_number); }
    void addProperties(CmpiInstance& instance) override
    {
        addEach(instance, {"Name", "Caption", "ElementName", "Description"}, "A box");
        instance.addProperty("HealthState", uint16_t{5});
        instance.addProperty("OperationalStatus", numberArray({2}));
    }

    int const _number;
};

using BoxOnShelf = AssociationOf<"CIM_Container", "GroupComponent", "PartComponent">;

int members = 0;

class Depot final : public Provider {
public:
    Depot(CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger)
    {
        auto& shelf = publish<Shelf>(true);
        for (int number = 1; number <= members / 2; ++number)
            publish<BoxOnShelf>(true, shelf, publish<Box>(true, number));
    }

private:
    uint32_t _backgroundWorker(CmpiContext const&) override { return 0; }
};

struct Counter final : CmpiInstanceResult {
    void deliver(CmpiInstance const&) override { ++count; }
    int64_t count = 0;
};

CmpiObjectPath pathOf(CmpiManagedInstance&& instance)
{
    return instance.getPath();
}

// Runs a request against a depot of state.range(0) members.
template <class Request>
void measure(benchmark::State& state, Request const& request)
{
    cimom::ObjectManager manager("");
    CMPIBroker const broker = cimom::brokerOf(manager);
    cimom::Context const context;
    Logger logger("benchmark");
    members = static_cast<int>(state.range(0));
    LoggedProvider provider(CmpiBroker(&broker), logger, &makeProvider<Depot>);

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
        provider.getInstance(context, pathOf(Box(Logger(), rootNameSpace, members / 2)), nullptr, result);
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
        provider.associators(context, pathOf(Shelf(Logger(), rootNameSpace)), {}, {}, {}, {}, nullptr, result);
    });
}

void associatorsOfBox(benchmark::State& state)
{
    measure(state, [](auto& provider, auto const& context, auto& result) {
        provider.associators(context, pathOf(Box(Logger(), rootNameSpace, 1)), {}, {}, {}, {}, nullptr, result);
    });
}

BENCHMARK(get)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(enumerate)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(associatorsOfShelf)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(associatorsOfBox)->RangeMultiplier(10)->Range(100, 10'000);

} // namespace

BENCHMARK_MAIN();
