// Measures how the duration of a request depends on the number of CIM instances. The benchmarked provider publishes a
// shelf with boxes. One half of the instances are boxes, and the other half are the associations between the shelf and
// each box. The reported "time per instance" should not increase with the number of instances.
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

    void manageDynamic(Pass&) override { _isPresent = !_isPresent; }
    bool visible() const override { return _isPresent; }

private:
    void addProperties(CmpiInstance& instance) const override
    {
        addSameValue(instance, {"Name", "Caption", "ElementName", "Description"}, "A box");
        addAllStatusProperties(instance, {operationalStatus::ok, "The box is whole"});
    }

    bool _isPresent = true;
};

using BoxOnShelf = AssociationOf<"CIM_Container", Role<"GroupComponent", Shelf>, Role<"PartComponent", Box>>;

int instanceCount = 0;

// Publishes the shelf and the boxes. Each call of updateElements() removes all boxes, or adds them again if the
// previous call has removed them.
class BoxProvider final : public Provider {
public:
    explicit BoxProvider(Logger const& logger) : Provider(logger) {}

private:
    bool _cmpiManagedInstanceFactory() override
    {
        auto& shelf = publish<Shelf>();
        for (int number = 1; number <= instanceCount / 2; ++number)
            publish<BoxOnShelf>(shelf, publish<Box>(number));
        return true;
    }
    uint32_t _backgroundWorker(Pass& pass) override
    {
        updateElements(pass);
        return 0;
    }
};

struct CountingResult final : CmpiInstanceResult {
    void deliver(CmpiInstance const&) override { ++count; }
    int64_t count = 0;
};

Publisher makePublisher()
{
    static Logger const logger;
    return {logger, rootNameSpace};
}

// Measures how long a request takes. The request goes to a new provider with state.range(0) instances.
template <class Request>
void measureRequest(benchmark::State& state, Request const& request)
{
    cimom::ObjectManager manager("");
    cimom::Broker const broker(manager);
    ZMVUtil::setBroker(CmpiBroker(&broker)); // for the objects that the benchmarks create themselves
    cimom::Context const context;
    Logger logger("benchmark");
    instanceCount = static_cast<int>(state.range(0));
    LoggedProvider provider(CmpiBroker(&broker), logger,
                            [](auto const& providerLogger) { return std::make_unique<BoxProvider>(providerLogger); });

    CountingResult result;
    for (auto _ : state)
        request(provider, CmpiContext(&context), result);
    state.counters["delivered"] = static_cast<double>(result.count) / static_cast<double>(state.iterations());
    state.counters["time per instance"] =
        benchmark::Counter(static_cast<double>(instanceCount),
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void measureGetInstance(benchmark::State& state)
{
    measureRequest(state, [](auto& provider, auto const& context, auto& result) {
        provider.getInstance(context, Box(makePublisher(), instanceCount / 2).getPath(), nullptr, result);
    });
}

void measureEnumerateInstances(benchmark::State& state)
{
    measureRequest(state, [](auto& provider, auto const& context, auto& result) {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "CIM_LogicalDevice");
        provider.enumInstances(context, path, nullptr, result);
    });
}

void measureBoxesOfShelf(benchmark::State& state)
{
    measureRequest(state, [](auto& provider, auto const& context, auto& result) {
        provider.associators(context, Shelf(makePublisher()).getPath(), {}, {}, {}, {}, nullptr, result);
    });
}

void measureShelfOfBox(benchmark::State& state)
{
    measureRequest(state, [](auto& provider, auto const& context, auto& result) {
        provider.associators(context, Box(makePublisher(), 1).getPath(), {}, {}, {}, {}, nullptr, result);
    });
}

struct IgnoringResult final : CmpiMethodResult {
#define IGNORE(Type)                                                                                                   \
    void deliver(Type) override {}                                                                                     \
    void deliver(CmpiName const&, Type) override {}
    CMPICPP_FOR_EACH_METHOD_VALUE(IGNORE)
#undef IGNORE
};

void measurePass(benchmark::State& state)
{
    measureRequest(state, [](auto& provider, auto const& context, auto&) {
        IgnoringResult ignored;
        provider.invokeMethod(context, Shelf(makePublisher()).getPath(), performWork, makeCmpiArgs(ZMVUtil::broker()),
                              ignored);
    });
}

// A pass runs on a thread of its own, whose CPU time isn't measured.
BENCHMARK(measurePass)->RangeMultiplier(10)->Range(100, 10'000)->UseRealTime();
BENCHMARK(measureGetInstance)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(measureEnumerateInstances)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(measureBoxesOfShelf)->RangeMultiplier(10)->Range(100, 10'000);
BENCHMARK(measureShelfOfBox)->RangeMultiplier(10)->Range(100, 10'000);

} // namespace

BENCHMARK_MAIN();
