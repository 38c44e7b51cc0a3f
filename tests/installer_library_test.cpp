// Tests of the library with strings, streams and file functions that the installer uses.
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

// Copies each element with its explicit length, so that zero bytes inside a String survive. The
// result has a standard type, which the matchers of gmock can compare element by element.
std::vector<std::string> toStandardStrings(List<String> const& list)
{
    std::vector<std::string> texts;
    for (auto const& text : list)
        texts.emplace_back(text.c_str(), text.length());
    return texts;
}

class InstallerFileTest : public testing::Test {
protected:
    // mkdtemp() replaces the six X in place and returns a pointer into this same buffer. Therefore
    // the name must be a modifiable string, and the member must copy the path before the
    // constructor ends.
    InstallerFileTest()
    {
        std::string name = testing::TempDir() + "files-XXXXXX";
        folder = mkdtemp(name.data());
    }
    ~InstallerFileTest() override { fs::remove_all(folder); }

    // An empty name gives the path of the test folder itself, with a slash at the end. The stream
    // test uses this to open a folder as if it were a file.
    String getPath(std::string const& name) const { return (folder / name).c_str(); }

    fs::path folder;
};

} // namespace

TEST(InstallerStringTest, StaysTheSameWhenItsCopiesChange)
{
    String const original("/tmp/x/name");
    auto copy = original;
    // The string is its own source here and in the call of assign() below, so both must cope with
    // input from the text they are changing. The original has 11 characters, so index 11 is the
    // start of the second half, and 4 characters from there are "/tmp".
    copy.append(copy);
    EXPECT_TRUE(copy.equals("/tmp/x/name/tmp/x/name"));
    copy.assign(copy.at(11), 4);
    EXPECT_TRUE(copy.equals("/tmp"));
    EXPECT_TRUE(original.equals("/tmp/x/name"));
    // A String can contain zero bytes, and length() counts them. In contrast, the result of
    // substr(0) must equal "a", without the part from the zero byte on.
    EXPECT_EQ(String("a\0b", 3).length(), 3);
    EXPECT_EQ(String('\0').length(), 1);
    EXPECT_TRUE(String("a\0b", 3).substr(0).equals("a"));
    EXPECT_TRUE("a" + String("b") + 'c' == "abc");
    EXPECT_TRUE(String("a") < "b" && String("a") != "b");
}

TEST(InstallerStringTest, FindsFirstAndLastMatch)
{
    // Both searches get the same start. For find() it is the lowest index where a match may begin,
    // for rfind() the highest: with start 7, the slashes at 0, 4 and 6 give -1 and 6. A start of
    // -1 finds nothing forwards, but searches the whole text backwards. An empty pattern matches
    // at the last character at most, so rfind() returns 2 for "abc", not 3.
    struct {
        char const* text;
        char const* pattern;
        int start;
        int firstMatch;
        int lastMatch;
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
    for (auto const& [text, pattern, start, firstMatch, lastMatch] : cases) {
        EXPECT_EQ(String(text).find(pattern, start), firstMatch) << text << " " << pattern << " " << start;
        EXPECT_EQ(String(text).rfind(pattern, start), lastMatch) << text << " " << pattern << " " << start;
    }
}

TEST(InstallerStringTest, ReplacesTrimsAndSplitsText)
{
    // Replaced text isn't searched again: the first two of the three slashes become one, and the
    // third stays. The next case would never end otherwise, because its replacement contains the
    // pattern. An empty pattern changes nothing.
    EXPECT_TRUE(String("a///b").replacedAll("//", "/") == "a//b");
    EXPECT_TRUE(String("a/b").replacedAll("/", "//") == "a//b");
    EXPECT_TRUE(String("a/b").replacedAll("", "x") == "a/b");
    EXPECT_TRUE(String("   ").trim() == "");
    EXPECT_TRUE(String(" \ta b\r\n").trim() == "a b");
    EXPECT_TRUE(String(" a ").trimLeft() == "a " && String(" a ").trimRight() == " a");
    // Separators at the start, at the end and next to each other produce empty parts, so three
    // slashes and two letters give five parts. An empty separator doesn't split at all.
    EXPECT_THAT(toStandardStrings(String("/a//b/").split("/")), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(toStandardStrings(String("ab").split("/")), ElementsAre("ab"));
    EXPECT_THAT(toStandardStrings(String("ab").split("")), ElementsAre("ab"));
}

TEST_F(InstallerFileTest, CreatesListsAndRemovesFilesAndFolders)
{
    // Backslashes, doubled slashes and a slash at the end are accepted. Folders that exist
    // already, including the root, count as success.
    EXPECT_TRUE(makeDirectories(getPath("a\\b//c")));
    EXPECT_TRUE(makeDirectories(getPath("a/b/c/")));
    EXPECT_TRUE(makeDirectories("/"));
    std::ofstream(folder / "a/file") << "12345";
    // A regular file makes the call fail both as a parent and as the last part of the path.
    EXPECT_FALSE(makeDirectories(getPath("a/file/below")));
    EXPECT_FALSE(makeDirectories(getPath("a/file")));
    fs::create_symlink(folder / "a/file", folder / "a/link");
    // This folder is outside the tree that is removed later, and is reachable from it only through
    // a link. This shows whether the removal follows links.
    fs::create_directory(folder / "kept");
    fs::create_symlink(folder / "kept", folder / "a/linked");
    std::ofstream(folder / "kept/file") << "";

    // Links are listed according to their targets: "link" is among the files, and "linked" among
    // the folders. A folder that doesn't exist gives an empty list, just as a missing file has the
    // size 0, so neither result tells a caller that something is missing.
    EXPECT_THAT(toStandardStrings(listFiles(getPath("a"))), UnorderedElementsAre("file", "link"));
    EXPECT_THAT(toStandardStrings(listDirectories(getPath("a"))), UnorderedElementsAre("b", "linked"));
    EXPECT_THAT(toStandardStrings(listFiles(getPath("none"))), ElementsAre());
    EXPECT_EQ(fileSize(getPath("a/file")), 5);
    EXPECT_EQ(fileSize(getPath("none")), 0);
    EXPECT_TRUE(isSymbolicLink(getPath("a/link")) && !isSymbolicLink(getPath("a/file")));
    EXPECT_TRUE(fileExists(getPath("a/link")) && !fileExists(getPath("none")));
    EXPECT_TRUE(directoryExists("") && directoryExists(getPath("a")) && !directoryExists(getPath("a/file")));
    EXPECT_TRUE(withTrailingSlash("") == "/" && withTrailingSlash("/x/") == "/x/");

    // This fails because the folder still has content. Removing "file" then leaves "link" without
    // a target, and removeTree() must delete such a link, too. Its second call fails because
    // nothing is left.
    EXPECT_FALSE(removeDirectory(getPath("a")));
    EXPECT_TRUE(removeFile(getPath("a/file")));
    EXPECT_TRUE(removeTree(getPath("a")));
    EXPECT_FALSE(removeTree(getPath("a")));
    EXPECT_TRUE(fileExists(getPath("kept/file"))) << "the target of a removed link must be kept";
}

TEST_F(InstallerFileTest, WritesAndReadsFilesAsStreams)
{
    CountedPtr<OutputStream> out(new OutputStreamToFile(getPath("file"), false));
    *out << "one\r\ntwo";
    // The explicit length is needed because the data begins with a zero byte. The next stream
    // appends, so the file has 8 + 7 + 5 = 20 bytes in the end.
    out->write("\0!\nlast", 7);
    out.reset(new OutputStreamToFile(getPath("file"), true));
    *out << " line";

    CountedPtr<InputStream> const in(new InputStreamFromFile(getPath("file")));
    String character, first, second, last, untouched("untouched");
    in->setReader(readerChar) >> character;
    // Continues after the "o" that was read as a single character. Reading lines drops the "\r"
    // before the line break and the zero byte before "!". At the end of the input, the fourth
    // string keeps its old value.
    in->setReader(readerLine) >> first >> second >> last >> untouched;
    EXPECT_TRUE(character == "o" && first == "ne" && second == "two!" && last == "last line");
    EXPECT_TRUE(in->atEnd() && untouched == "untouched");

    String content;
    // Unlike reading by lines, this keeps every byte. If the file can't be opened, the previous 20
    // bytes stay in the string.
    EXPECT_TRUE(readFile(getPath("file"), content));
    EXPECT_TRUE(content == String("one\r\ntwo\0!\nlast line", 20));
    EXPECT_FALSE(readFile(getPath("none"), content));
    EXPECT_EQ(content.length(), 20);

    // A folder can be opened like a file, but can't be read.
    InputStreamFromFile unreadable(getPath(""));
    unreadable.setReader(readerLine) >> content;
    EXPECT_TRUE(unreadable.atEnd());
    // Success with empty content is also the result for a folder, so callers can't distinguish it
    // from an empty file.
    EXPECT_TRUE(readFile(getPath(""), content) && content.isEmpty());
}

TEST(InstallerStreamTest, WritesAndReadsMemory)
{
    // With the "x", the sizes 8191 and 8192 give 8192 and 8193 bytes, which is just at and just
    // above 8 KiB. Reading the buffer in between must not prevent further writing.
    for (int const size : {0, 1, 8191, 8192, 20000}) {
        OutputStreamToBuffer out;
        out << "x";
        EXPECT_TRUE(out.getBuffer() == "x");
        out.write(std::string(size, 'y').data(), size);
        EXPECT_EQ(out.getBuffer().length(), size + 1);
    }
    InputStreamFromBuffer in("one\n\rtwo\r\nthree");
    String first, second, third;
    // Here the "\r" after a line break is skipped, but the one before a line break is kept, hence
    // "two\r". The file stream above drops the latter.
    in.setReader(readerLine) >> first >> second;
    in.setReader(readerAll) >> third >> first;
    EXPECT_TRUE(first == "one" && second == "two\r" && third == "three" && in.atEnd());
}

TEST(InstallerStreamTest, CompressesAndDecompressesData)
{
    // Returns whether the input could be decompressed, and the length of the decompressed data.
    auto const decompress = [](String const& input) {
        auto const out = std::make_shared<OutputStreamToBuffer>();
        // The length is returned even after a failure, because the cases below require that a
        // failed call leaves no partial output.
        bool const isComplete = inflateStream(std::make_shared<InputStreamFromBuffer>(input), out);
        return std::pair(isComplete, out->getBuffer().length());
    };
    auto const compress = [](String const& input) {
        auto const out = std::make_shared<OutputStreamToBuffer>();
        EXPECT_TRUE(deflateStream(std::make_shared<InputStreamFromBuffer>(input), out));
        return out->getBuffer();
    };
    std::string noise(200'000, '\0');
    std::generate(noise.begin(), noise.end(), std::minstd_rand());
    // Decompression accepts exactly 32 MiB of output and fails at one more byte. Compression has
    // to succeed for both sizes.
    constexpr int maxSize = 32 * 1024 * 1024;
    std::string const large(maxSize + 1, 'x');
    auto const compressedNoise = compress({noise.data(), 200'000});

    EXPECT_EQ(decompress(compressedNoise), std::pair(true, 200'000));
    // Without its last byte, the input is incomplete, although nearly all data could be decoded.
    EXPECT_EQ(decompress({compressedNoise.c_str(), compressedNoise.length() - 1}), std::pair(false, 0));
    EXPECT_EQ(decompress(""), std::pair(false, 0));
    EXPECT_EQ(decompress(compress({large.data(), maxSize})), std::pair(true, maxSize));
    EXPECT_EQ(decompress(compress({large.data(), maxSize + 1})), std::pair(false, 0));
}

TEST(InstallerCheckTest, AbortsProcessWithReport)
{
    auto const report = std::make_shared<OutputStreamToBuffer>();
    addCheckOutput(report);
    // While reports are suppressed, a failed check must neither write anything nor end the
    // process. Otherwise the test would stop at the next line.
    suppressCheckReports();
    checkFailed("a == b", "sizes", "x.cpp", 7);
    EXPECT_TRUE(report->getBuffer().isEmpty());
    allowCheckReports();
    addCheckOutput(CountedPtr<OutputStream>(new OutputStreamToConsole));
    // The statement runs in a child process, and only its standard error output is compared with
    // the pattern. Therefore dup2() redirects the standard output there, which doesn't affect the
    // test itself.
    EXPECT_DEATH(
        {
            dup2(2, 1);
            checkFailed("a == b", "sizes", "x.cpp", 7);
        },
        "CHECKX: Expression a == b, sizes failed in file x.cpp line number 7\nx.cpp:7: Assertion");
    // The outputs are shared by the whole process. Clearing them must release the references to
    // them, so that only the local pointer remains.
    clearCheckOutputs();
    EXPECT_EQ(report.use_count(), 1);
}

TEST(GlobalStaticAllocatorTest, MergesReleasedBlocks)
{
    using Pools = GlobalStaticAllocator;
    constexpr size_t maxSize = 65'533; // the size of a block that fills a complete pool
    auto const allocate = [](size_t size) {
        return std::string_view(static_cast<char*>(Pools::operator new(size)), size);
    };
    auto const release = [](std::string_view block) { Pools::operator delete(const_cast<char*>(block.data())); };
    std::minstd_rand random;
    std::vector<std::string_view> blocks;
    for (int i = 0; i < 20'000; ++i) {
        // Keeps between 100 and 500 blocks after the initial phase: below 100 it always allocates,
        // at 500 it always releases, and in between chance decides. The generator has a fixed
        // seed, so each run has the same sequence.
        if (blocks.size() < 100 || (blocks.size() < 500 && random() % 2)) {
            blocks.push_back(allocate(random() % 2000));
            EXPECT_EQ(blocks.back().find_first_not_of('\0'), std::string_view::npos)
                << "a new block must contain only zeros";
            // The marks serve two checks. A later block that reuses this memory must have been
            // cleared, and a new block that overlapped with this one would have erased some of
            // them.
            std::fill_n(const_cast<char*>(blocks.back().data()), blocks.back().size(), 'x');
        } else {
            // Moves a random block to the end, where it can be removed cheaply. Releasing in
            // random order leaves gaps between used blocks, which must be merged.
            std::swap(blocks[random() % blocks.size()], blocks.back());
            EXPECT_EQ(blocks.back().find_first_not_of('x'), std::string_view::npos)
                << "no other block may overlap with this block";
            release(blocks.back());
            blocks.pop_back();
        }
    }
    std::ranges::for_each(blocks, release);

    // This would leave 65'533 - 65'530 = 3 bytes.
    EXPECT_THROW(allocate(65'530), std::bad_alloc) << "the rest of the pool would be too small for another free block";
    EXPECT_THROW(allocate(maxSize + 1), std::bad_alloc);
    // Ten blocks of the maximum size fit only if all earlier blocks have been merged back into
    // complete pools. They leave no space at all, so even a block of size 0 can't be allocated.
    blocks.assign(10, {});
    std::ranges::generate(blocks, [&] { return allocate(maxSize); });
    EXPECT_THROW(allocate(0), std::bad_alloc);
    std::ranges::for_each(blocks, release);
}

TEST(GlobalStaticAllocatorTest, FollowsOverflowPolicyIfArrayIsFull)
{
    using Pools = GlobalStaticAllocator;
    int array[2];
    char used[2] = {};
    auto const allocateSlot = [&](int overflowPolicy) {
        return Pools::allocateSlot(sizeof(int), 2, array, used, overflowPolicy);
    };
    EXPECT_EQ(allocateSlot(Pools::fail), &array[0]);
    EXPECT_EQ(allocateSlot(Pools::fail), &array[1]);
    EXPECT_EQ(allocateSlot(Pools::fail), nullptr);
    // Returns the first element although it is still in use, so two callers then share it.
    EXPECT_EQ(allocateSlot(Pools::reuseFirst), &array[0]);
    auto* const pooled = allocateSlot(Pools::takeFromPool);
    EXPECT_TRUE(pooled && pooled != &array[0]);
    // This pointer isn't in the array, so the block must go back to the pool. Releasing the second
    // element then makes exactly this one available again, while the first stays in use.
    Pools::releaseSlot(pooled, sizeof(int), array, used, Pools::takeFromPool);
    Pools::releaseSlot(&array[1], sizeof(int), array, used, Pools::fail);
    EXPECT_EQ(allocateSlot(Pools::fail), &array[1]);
}
