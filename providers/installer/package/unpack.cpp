#include "unpack.h"

#include "File.h"
#include "Paths.h"

#include <archive.h>
#include <archive_entry.h>
#include <zlib.h>

#include <array>
#include <limits>

namespace ZMV {

namespace {

using Block = std::array<unsigned char, 16 * 1024>;

// Decompresses the first gzip stream in a file.
class GzipStream {
public:
    explicit GzipStream(std::FILE* file) : _file(file)
    {
        constexpr int gzipOnly = MAX_WBITS + 16;
        if (seekToGzipHeader() && inflateInit2(&_stream, gzipOnly) == Z_OK)
            _result = Z_OK;
    }
    ~GzipStream() { inflateEnd(&_stream); }
    GzipStream(GzipStream const&) = delete;
    GzipStream& operator=(GzipStream const&) = delete;

    // Decompresses the next part of the stream and stores a pointer to the data in "bytes". The data is valid until the
    // next call. Returns the length of the data, 0 at the end of the stream, or -1 if the stream is damaged or
    // incomplete.
    la_ssize_t read(void const** bytes)
    {
        _stream.next_out = _output.data();
        _stream.avail_out = _output.size();
        while (_result == Z_OK && _stream.avail_out == _output.size()) {
            if (_stream.avail_in == 0) {
                _stream.next_in = _input.data();
                _stream.avail_in = std::fread(_input.data(), 1, _input.size(), _file);
            }
            _result = inflate(&_stream, Z_NO_FLUSH);
        }
        *bytes = _output.data();
        auto const length = static_cast<la_ssize_t>(_output.size() - _stream.avail_out);
        return _result == Z_OK || _result == Z_STREAM_END ? length : -1;
    }

private:
    // Moves to the first gzip header in the file. Returns false if the first 16 KB contain none.
    bool seekToGzipHeader()
    {
        std::rewind(_file);
        Common::String firstBlock(reinterpret_cast<char*>(_input.data()),
                                  static_cast<int>(std::fread(_input.data(), 1, _input.size(), _file)));
        int const start = firstBlock.find("\x1F\x8B");
        return start != -1 && std::fseek(_file, start, SEEK_SET) == 0;
    }

    std::FILE* const _file;
    z_stream _stream = {};
    int _result = Z_DATA_ERROR;
    Block _input;
    Block _output;
};

class Unpacker {
public:
    Unpacker(Logger const& logger, std::FILE* package, std::string const& folder)
        : _logger(logger), _stream(package), _folder(folder.c_str()), _archive(archive_read_new(), archive_read_free)
    {
    }

    // Returns false if the archive is damaged or incomplete, or if unpackOrSkipMember() fails.
    bool unpackAll()
    {
        auto* const archive = _archive.get();
        archive_read_support_format_tar(archive);
        auto const read = [](struct archive*, void* stream, void const** bytes) {
            return static_cast<GzipStream*>(stream)->read(bytes);
        };
        int result = archive_read_open(archive, &_stream, nullptr, read, nullptr);
        while (result >= ARCHIVE_WARN && result != ARCHIVE_EOF) {
            archive_entry* member = nullptr;
            result = archive_read_next_header(archive, &member);
            if (result >= ARCHIVE_WARN && result != ARCHIVE_EOF && !unpackOrSkipMember(member))
                return false;
        }
        return result == ARCHIVE_EOF && hasEndOfArchiveBlock() && verifyChecksum();
    }

private:
    // Unpacks a directory or a regular file. Returns false if it can't be written or if the file is larger than 2 GB.
    // Members of other types, and members with a folder ".." in their path, are skipped. This is not an error.
    bool unpackOrSkipMember(archive_entry* member)
    {
        auto const* const name = archive_entry_pathname(member);
        auto const path = ("/" + Common::String(name ? name : "")).replacedAll("\\", "/").replacedAll("//", "/");
        if ((path + "/").find("/../") != -1)
            return true;
        auto const target = _folder + path;
        switch (archive_entry_filetype(member)) {
        case AE_IFDIR: return Common::makeDirectories(target);
        case AE_IFREG:
            return Common::makeDirectories(target.substr(0, target.rfind("/"))) &&
                   archive_entry_size(member) <= std::numeric_limits<int32_t>::max() && writeMemberData(target.c_str());
        default: _logger.info("%s is not a normal file, go to next", target.c_str()); return true;
        }
    }

    // Writes the data of the current member to a new file.
    bool writeMemberData(std::string const& path)
    {
        auto file = createFile(path, 0770);
        if (!file)
            return false;
        Block block;
        la_ssize_t length = 0;
        while ((length = archive_read_data(_archive.get(), block.data(), block.size())) > 0)
            std::fwrite(block.data(), 1, length, file.get());
        return close(std::move(file)) && length == 0;
    }

    // Returns true if the archive ends with an end-of-archive block. Without this block, members may be missing.
    bool hasEndOfArchiveBlock() const
    {
        // After the last member has been read, archive_read_header_position() returns the position at which this member
        // ends. If libarchive has read data after this position, this data is an end-of-archive block.
        return archive_filter_bytes(_archive.get(), 0) > archive_read_header_position(_archive.get());
    }

    // Decompresses the rest of the gzip stream, because zlib verifies the checksum at the end of the stream. Returns
    // false if the stream is damaged or incomplete.
    bool verifyChecksum()
    {
        void const* ignored = nullptr;
        la_ssize_t length = 0;
        while ((length = _stream.read(&ignored)) > 0) {
        }
        return length == 0;
    }

    Logger const& _logger;
    GzipStream _stream;
    Common::String const _folder;
    std::unique_ptr<archive, int (*)(archive*)> const _archive;
};

} // namespace

bool unpackPackage(Logger const& logger, std::FILE* package, std::string const& folder)
{
    return Unpacker(logger, package, folder).unpackAll();
}

} // namespace ZMV
