// Tests of the library ZMVPackageTools, which checks the signature of an update package and unpacks it.
#include "shell.h"
#include "signature.h"
#include "unpack.h"

#include <Machine.h>

#include <archive.h>
#include <archive_entry.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sys/stat.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::Pair;

namespace fs = std::filesystem;

namespace {

// A file, folder or symbolic link in an archive.
struct Member {
    char const* name;
    char const* content; // the content of a file, or the target of a symbolic link
    mode_t type = AE_IFREG;
};

enum class Compression { none, gzip };

std::string makeArchive(std::vector<Member> const& members, Compression compression = Compression::gzip)
{
    // libarchive writes into this buffer and can't enlarge it, so the whole archive must fit into
    // 100,000 bytes. The variable length receives the number of bytes that were used.
    std::string bytes(100'000, '\0');
    size_t length = 0;
    auto* const archive = archive_write_new();
    archive_write_set_format_gnutar(archive);
    if (compression == Compression::gzip)
        archive_write_add_filter_gzip(archive);
    archive_write_open_memory(archive, bytes.data(), bytes.size(), &length);
    for (auto const& [name, content, type] : members) {
        auto* const entry = archive_entry_new();
        archive_entry_set_pathname(entry, name);
        archive_entry_set_filetype(entry, type);
        // The mode holds the type and the permissions together, so the type must be repeated here
        // or it would be overwritten.
        archive_entry_set_mode(entry, type | 0644);
        // The target of a link belongs to the header, so a link gets no size and, below, no data.
        // A folder has an empty content and therefore the size 0.
        if (type == AE_IFLNK)
            archive_entry_set_symlink(entry, content);
        else
            archive_entry_set_size(entry, static_cast<la_int64_t>(strlen(content)));
        EXPECT_EQ(archive_write_header(archive, entry), ARCHIVE_OK) << archive_error_string(archive);
        archive_write_data(archive, content, type == AE_IFLNK ? 0 : strlen(content));
        archive_entry_free(entry);
    }
    // This also closes the archive, which writes the final blocks and the end of the gzip stream
    // and brings length up to date. Using length before this call would cut off the end.
    archive_write_free(archive);
    return bytes.substr(0, length);
}

class PackageTest : public testing::Test {
protected:
    PackageTest() : folder(machine::Machine::current().getRootFolder() / "var/unpacked") {}

    // Creates a temporary file with this content. The file is closed at the end of the test, or by the next call.
    std::FILE* makeTemporaryFile(std::string const& bytes)
    {
        file.reset(std::tmpfile());
        fwrite(bytes.data(), 1, bytes.size(), file.get());
        return file.get();
    }
    bool unpackIntoEmptyFolder(std::string const& package)
    {
        // This removes the folder itself and not only its content, so unpackPackage gets the path
        // of a folder that doesn't exist. No file that an earlier package left in it can then
        // satisfy a check.
        fs::remove_all(folder);
        return ZMV::unpackPackage(Logger(), makeTemporaryFile(package), folder);
    }
    // Returns the path and the content of each unpacked file. The paths are relative to the folder into which the
    // package was unpacked. The result also includes files that were wrongly unpacked next to this folder.
    std::map<std::string, std::string> readUnpackedFiles() const
    {
        std::map<std::string, std::string> files;
        // The walk starts one level above the folder, so a file that escaped by one level gets a
        // key such as "../up". The iterator doesn't follow symbolic links to folders. The map
        // sorts by path, so the expected pairs must be in this order, too.
        for (auto const& entry : fs::recursive_directory_iterator(folder.parent_path()))
            if (!entry.is_directory()) {
                std::ifstream content(entry.path());
                files[entry.path().lexically_relative(folder)] = {std::istreambuf_iterator<char>(content), {}};
            }
        return files;
    }

    fs::path const folder;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file = {nullptr, std::fclose};
};

} // namespace

TEST_F(PackageTest, UnpacksFilesOnlyIntoGivenFolder)
{
    std::string const longName(120, 'n');
    EXPECT_TRUE(unpackIntoEmptyFolder(makeArchive({{"./", "", AE_IFDIR},
                                                   {"flash.so", "plug-in"},
                                                   {"folder", "", AE_IFDIR},
                                                   {"lib/deep/x.so", "library"},
                                                   {"empty", ""},
                                                   {"/etc/x", "absolute"},
                                                   {"back\\slash", "separated"},
                                                   {"../up", "escaped"},
                                                   {"lib/../../up", "escaped"},
                                                   {"..\\up", "escaped"},
                                                   {"out", "/tmp", AE_IFLNK},
                                                   {"out/x", "through a link"},
                                                   {longName.c_str(), "long"},
                                                   {"a..b", "first"},
                                                   {"a..b", "last"}})));
    // The three ways up lead to no file, although unpacking as a whole succeeds. An absolute path
    // loses its leading slash, and a backslash separates folders. The pair "out/x" is only found
    // if the link "out" wasn't created, since otherwise the file would land in /tmp. Dots inside a
    // name, as in "a..b", are no way up, and the later of two files with this name remains.
    EXPECT_THAT(readUnpackedFiles(),
                ElementsAre(Pair("a..b", "last"), Pair("back/slash", "separated"), Pair("empty", ""),
                            Pair("etc/x", "absolute"), Pair("flash.so", "plug-in"), Pair("lib/deep/x.so", "library"),
                            Pair(longName, "long"), Pair("out/x", "through a link")));
    EXPECT_TRUE(fs::is_directory(folder / "folder"));
    // The archive says 0644, so these permissions come from the unpacking and not from the
    // package.
    EXPECT_EQ(fs::status(folder / "flash.so").permissions(), fs::perms(0770));
}

TEST_F(PackageTest, RejectsDamagedPackages)
{
    std::vector<Member> const members = {{"flash.so", "plug-in"}};
    auto const validPackage = makeArchive(members);
    auto const tar = makeArchive(members, Compression::none);
    auto const compress = [](std::string const& bytes) {
        auto const path = machine::Machine::current().getRootFolder() / "tar";
        std::ofstream(path) << bytes;
        return runShell("gzip -c '" + path.string() + "'").first;
    };
    auto packageWithWrongChecksum = validPackage;
    // A gzip stream ends with four bytes of checksum and four bytes of length. The sixth byte from
    // the end is thus in the checksum, and the data itself stays intact.
    packageWithWrongChecksum[packageWithWrongChecksum.size() - 6] ^= 1;
    // The two scripts put the limit for what may precede the archive between 16,000 and 16,384
    // bytes. In the shortened archives, 1024 bytes are a header of 512 bytes and one data block,
    // without the closing blocks, and 515 bytes are the header and three of the seven bytes of
    // "plug-in". Removing nine bytes from the package cuts off the gzip trailer of eight bytes and
    // one byte before it. In the last row, "x" is already a file when it is needed as a folder.
    struct {
        char const* description;
        std::string package;
        bool isValid;
    } const cases[] = {
        {"a valid package", validPackage, true},
        {"a script before the archive", std::string(16'000, '#') + validPackage, true},
        {"a script that is too long", std::string(16'384, '#') + validPackage, false},
        {"other data after the archive", validPackage + "more", true},
        {"an empty archive", makeArchive({}), true},
        {"an archive without compression", tar, false},
        {"an empty file", "", false},
        {"an empty file that is compressed", compress(""), false},
        {"compressed data that is no archive", compress(std::string(2000, 'x')), false},
        {"compressed data without its end", validPackage.substr(0, validPackage.size() - 9), false},
        {"a wrong checksum", packageWithWrongChecksum, false},
        {"an archive without its end", compress(tar.substr(0, 1024)), false},
        {"a member without its end", compress(tar.substr(0, 515)), false},
        {"a file with the same path as a folder", makeArchive({{"x", ""}, {"x/y", ""}}), false},
    };
    for (auto const& [description, package, isValid] : cases)
        EXPECT_EQ(unpackIntoEmptyFolder(package), isValid) << description;
}

TEST_F(PackageTest, AcceptsOnlySignaturesOfTrustedKeys)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can own the keys";
    auto const root = machine::Machine::current().getRootFolder().string();
    auto const keys = root + "/etc/cim/InstallerKeys.pem";
    // The braces make a failed cd skip all commands, and otherwise the result is that of the last
    // command. The commands must not end with a semicolon, because one is appended.
    auto const runCommands = [&](std::string const& commands) {
        EXPECT_EQ(runShell("cd '" + root + "/tmp' && { " + commands + "; } 2>&1").second, 0) << commands;
    };
    // Create four keys, and sign the file "p" with each of them. Only the keys "first" and "second" are of the
    // supported type. The file of trusted keys contains all keys, and also a damaged copy of the second key. The
    // signature "sha512" is made with the first key, but with an unsupported hash function.
    runCommands(
        "printf package >p; for key in first second; do openssl genpkey -algorithm EC -pkeyopt "
        "ec_paramgen_curve:P-256 -out $key.key; done; openssl genpkey -algorithm EC -pkeyopt ec_paramgen_curve:P-384 "
        "-out curve.key; openssl genpkey -algorithm RSA -out rsa.key; for key in first second curve rsa; do openssl "
        "pkey -in $key.key -pubout -out $key.pem; openssl dgst -sha256 -sign $key.key -out $key.sig p; done; "
        "openssl dgst -sha512 -sign first.key -out sha512.sig p; (cat first.pem; echo other text; sed 's/^M/%/' "
        "second.pem; cat rsa.pem curve.pem second.pem) >'" +
        keys + "'; chmod 644 '" + keys + "'");
    // A signature file that doesn't exist gives an empty signature, which the call with "none"
    // uses.
    auto const isSigned = [&](std::string const& content, std::string const& signature) {
        std::ifstream stream(root + "/tmp/" + signature + ".sig");
        return ZMV::hasValidSignature(Logger(), makeTemporaryFile(content),
                                      {std::istreambuf_iterator<char>(stream), {}});
    };
    EXPECT_TRUE(isSigned("package", "first"));
    EXPECT_TRUE(isSigned("package", "second")) << "the keys after a damaged key must be read, too";
    EXPECT_FALSE(isSigned("Package", "first"));
    // The keys "curve" and "rsa" are in the file of trusted keys and their signatures match the
    // content, so only the type of the key can be the reason for the refusal.
    EXPECT_FALSE(isSigned("package", "curve"));
    EXPECT_FALSE(isSigned("package", "rsa"));
    EXPECT_FALSE(isSigned("package", "sha512"));
    EXPECT_FALSE(isSigned("package", "none"));
    runCommands("chmod 664 '" + keys + "'");
    EXPECT_FALSE(isSigned("package", "first")) << "keys that other users can change must not be trusted";
    runCommands("rm '" + keys + "'");
    EXPECT_FALSE(isSigned("package", "first"));
}
