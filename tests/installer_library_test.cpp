// The installer's support library.
#include "Paths.h"
#include "checks.h"
#include "compression.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <random>

using namespace Common;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace fs = std::filesystem;

namespace {

std::vector<std::string> textsOf(List<String> const& list)
{
    std::vector<std::string> texts;
    for (auto const& text : list)
        texts.emplace_back(text.c_str(), text.length());
    return texts;
}

class InstallerFiles : public testing::Test {
protected:
    InstallerFiles()
    {
        std::string name = testing::TempDir() + "files-XXXXXX";
        folder = mkdtemp(name.data());
    }
    ~InstallerFiles() override { fs::remove_all(folder); }

    String at(std::string const& name) const { return (folder / name).c_str(); }

    fs::path folder;
};

} // namespace

TEST(InstallerString, KeepsWhatItsCopiesChange)
{
    String const getPath("/tmp/x/name");
    auto copy = path;
    copy.append(copy);
    EXPECT_TRUE(copy.equals("/tmp/x/name/tmp/x/name"));
    copy.assign(copy.at(11), 4);
    EXPECT_TRUE(copy.equals("/tmp"));
    EXPECT_TRUE(path.equals("/tmp/x/name"));
    EXPECT_EQ(String("a\0b", 3).length(), 3);
    EXPECT_EQ(String('\0').length(), 1);
    EXPECT_TRUE(String("a\0b", 3).substr(0).equals("a"));
    EXPECT_TRUE("a" + String("b") + 'c' == "abc");
    EXPECT_TRUE(String("a") < "b" && String("a") != "b");
}

TEST(InstallerString, Searches)
{
    struct {
        char const* text;
        char const* pattern;
        int start;
        int first;
        int last;
    } const cases[] = {
        {"/tmp/x/name", "/", 0, 0, 0},
        {"/tmp/x/name", "/", 1, 4, 0},
        {"/tmp/x/name", "/", 7, -1, 6},
        {"/tmp/x/name", "name", 9, -1, 7},
        {"a", "abc", 0, -1, -1},
        {"", "a", 0, -1, -1},
        {"abc", "", 2, 2, 2},
        {"abc", "", 9, -1, 2},
        {"aaa", "aa", 0, 0, 0},
        {"/tmp/x/name", "/", -1, -1, 6},
        {"/tmp/x/name", "e", -1, -1, 10},
    };
    for (auto const& [text, pattern, start, first, last] : cases) {
        EXPECT_EQ(String(text).find(pattern, start), first) << text << " " << pattern << " " << start;
        EXPECT_EQ(String(text).rfind(pattern, start), last) << text << " " << pattern << " " << start;
    }
}

TEST(InstallerString, ReplacesTrimsAndSplits)
{
    EXPECT_TRUE(String("a///b").replacedAll("//", "/") == "a//b");
    EXPECT_TRUE(String("a/b").replacedAll("/", "//") == "a//b");
    EXPECT_TRUE(String("a/b").replacedAll("", "x") == "a/b");
    EXPECT_TRUE(String("   ").trim() == "");
    EXPECT_TRUE(String(" \ta b\r\n").trim() == "a b");
    EXPECT_TRUE(String(" a ").trimLeft() == "a " && String(" a ").trimRight() == " a");
    EXPECT_THAT(textsOf(String("/a//b/").split("/")), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(textsOf(String("ab").split("/")), ElementsAre("ab"));
    EXPECT_THAT(textsOf(String("ab").split("")), ElementsAre("ab"));
}

TEST_F(InstallerFiles, AreMadeListedAndRemoved)
{
    EXPECT_TRUE(makeDirectories(at("a\\b//c")));
    EXPECT_TRUE(makeDirectories(at("a/b/c/")));
    EXPECT_TRUE(makeDirectories("/"));
    std::ofstream(folder / "a/file") << "12345";
    EXPECT_FALSE(makeDirectories(at("a/file/below")));
    EXPECT_FALSE(makeDirectories(at("a/file")));
    fs::create_symlink(folder / "a/file", folder / "a/link");
    fs::create_directory(folder / "kept");
    fs::create_symlink(folder / "kept", folder / "a/linked");
    std::ofstream(folder / "kept/file") << "";

    EXPECT_THAT(textsOf(listFiles(at("a"))), UnorderedElementsAre("file", "link"));
    EXPECT_THAT(textsOf(listDirectories(at("a"))), UnorderedElementsAre("b", "linked"));
    EXPECT_THAT(textsOf(listFiles(at("none"))), ElementsAre());
    EXPECT_EQ(fileSize(at("a/file")), 5);
    EXPECT_EQ(fileSize(at("none")), 0);
    EXPECT_TRUE(isSymbolicLink(at("a/link")) && !isSymbolicLink(at("a/file")));
    EXPECT_TRUE(fileExists(at("a/link")) && !fileExists(at("none")));
    EXPECT_TRUE(directoryExists("") && directoryExists(at("a")) && !directoryExists(at("a/file")));
    EXPECT_TRUE(withTrailingSlash("") == "/" && withTrailingSlash("/x/") == "/x/");

    EXPECT_FALSE(removeDirectory(at("a")));
    EXPECT_TRUE(removeFile(at("a/file")));
    EXPECT_TRUE(removeTree(at("a")));
    EXPECT_FALSE(removeTree(at("a")));
    EXPECT_TRUE(fileExists(at("kept/file"))) << "what a link led to";
}

TEST_F(InstallerFiles, AreReadAndWrittenAsStreams)
{
    CountedPtr<OutputStream> out(new OutputStreamToFile(at("file"), false));
    *out << "one\r\ntwo";
    out->write("\0!\nlast", 7);
    out.reset(new OutputStreamToFile(at("file"), true));
    *out << " line";

    CountedPtr<InputStream> const in(new InputStreamFromFile(at("file")));
    String character, first, second, last, untouched("untouched");
    in->setReader(readerChar) >> character;
    in->setReader(readerLine) >> first >> second >> last >> untouched;
    EXPECT_TRUE(character == "o" && first == "ne" && second == "two!" && last == "last line");
    EXPECT_TRUE(in->atEnd() && untouched == "untouched");

    String all;
    EXPECT_TRUE(readFile(at("file"), all));
    EXPECT_TRUE(all == String("one\r\ntwo\0!\nlast line", 20));
    EXPECT_FALSE(readFile(at("none"), all));
    EXPECT_EQ(all.length(), 20);

    InputStreamFromFile unreadable(at("")); // a folder can be opened
    unreadable.setReader(readerLine) >> all;
    EXPECT_TRUE(unreadable.atEnd());
    EXPECT_TRUE(readFile(at(""), all) && all.isEmpty());
}

TEST(InstallerStreams, CollectInMemory)
{
    for (int const size : {0, 1, 8191, 8192, 20000}) {
        OutputStreamToBuffer out;
        out << "x";
        EXPECT_TRUE(out.getBuffer() == "x");
        out.write(std::string(size, 'y').data(), size);
        EXPECT_EQ(out.getBuffer().length(), size + 1);
    }
    InputStreamFromBuffer in("one\n\rtwo\r\nthree");
    String first, second, third;
    in.setReader(readerLine) >> first >> second;
    in.setReader(readerAll) >> third >> first;
    EXPECT_TRUE(first == "one" && second == "two\r" && third == "three" && in.atEnd());
}

TEST(InstallerStreams, AreCompressed)
{
    auto const inflated = [](String const& input) {
        auto const out = std::make_shared<OutputStreamToBuffer>();
        bool const done = inflateStream(std::make_shared<InputStreamFromBuffer>(input), out);
        return std::pair(done, out->getBuffer().length());
    };
    auto const deflated = [](String const& input) {
        auto const out = std::make_shared<OutputStreamToBuffer>();
        EXPECT_TRUE(deflateStream(std::make_shared<InputStreamFromBuffer>(input), out));
        return out->getBuffer();
    };
    std::string noise(200'000, '\0');
    std::generate(noise.begin(), noise.end(), std::minstd_rand());
    constexpr int most = 32 * 1024 * 1024;
    std::string const large(most + 1, 'x');
    auto const packed = deflated({noise.data(), 200'000});

    EXPECT_EQ(inflated(packed), std::pair(true, 200'000));
    EXPECT_EQ(inflated({packed.c_str(), packed.length() - 1}), std::pair(false, 0));
    EXPECT_EQ(inflated(""), std::pair(false, 0));
    EXPECT_EQ(inflated(deflated({large.data(), most})), std::pair(true, most));
    EXPECT_EQ(inflated(deflated({large.data(), most + 1})), std::pair(false, 0));
}

TEST(InstallerChecks, EndTheProcessWithAReport)
{
    auto const report = std::make_shared<OutputStreamToBuffer>();
    addCheckOutput(report);
    suppressCheckReports();
    checkFailed("a == b", "sizes", "x.cpp", 7);
    EXPECT_TRUE(report->getBuffer().isEmpty());
    allowCheckReports();
    addCheckOutput(CountedPtr<OutputStream>(new OutputStreamToConsole));
    EXPECT_DEATH(
        {
            dup2(2, 1);
            checkFailed("a == b", "sizes", "x.cpp", 7);
        },
        "CHECKX: Expression a == b, sizes failed in file x.cpp line number 7\nx.cpp:7: Assertion");
    clearCheckOutputs();
    EXPECT_EQ(report.use_count(), 1);
}

TEST(InstallerPools, JoinWhatIsReleased)
{
    using Pools = GlobalStaticAllocator;
    constexpr size_t whole = 65'533;
    auto const take = [](size_t size) { return std::string_view(static_cast<char*>(Pools::operator new(size)), size); };
    auto const give = [](std::string_view block) { Pools::operator delete(const_cast<char*>(block.data())); };
    std::minstd_rand random;
    std::vector<std::string_view> blocks;
    for (int i = 0; i < 20'000; ++i) {
        if (blocks.size() < 100 || (blocks.size() < 500 && random() % 2)) {
            blocks.push_back(take(random() % 2000));
            EXPECT_EQ(blocks.back().find_first_not_of('\0'), std::string_view::npos) << "a new block is empty";
            std::fill_n(const_cast<char*>(blocks.back().data()), blocks.back().size(), 'x');
        } else {
            std::swap(blocks[random() % blocks.size()], blocks.back());
            EXPECT_EQ(blocks.back().find_first_not_of('x'), std::string_view::npos) << "nobody else wrote there";
            give(blocks.back());
            blocks.pop_back();
        }
    }
    std::ranges::for_each(blocks, give);

    EXPECT_THROW(take(65'530), std::bad_alloc) << "neither fits exactly nor leaves room for a free block";
    EXPECT_THROW(take(whole + 1), std::bad_alloc);
    blocks.assign(10, {});
    std::ranges::generate(blocks, [&] { return take(whole); });
    EXPECT_THROW(take(0), std::bad_alloc);
    std::ranges::for_each(blocks, give);
}

TEST(InstallerPools, ServeWhenAnArrayIsFull)
{
    using Pools = GlobalStaticAllocator;
    int array[2];
    char used[2] = {};
    auto const take = [&](int overflow) { return Pools::allocateSlot(sizeof(int), 2, array, used, overflow); };
    EXPECT_EQ(take(Pools::fail), &array[0]);
    EXPECT_EQ(take(Pools::fail), &array[1]);
    EXPECT_EQ(take(Pools::fail), nullptr);
    EXPECT_EQ(take(Pools::reuseFirst), &array[0]);
    auto* const pooled = take(Pools::takeFromPool);
    EXPECT_TRUE(pooled && pooled != &array[0]);
    Pools::releaseSlot(pooled, sizeof(int), array, used, Pools::takeFromPool);
    Pools::releaseSlot(&array[1], sizeof(int), array, used, Pools::fail);
    EXPECT_EQ(take(Pools::fail), &array[1]);
}
