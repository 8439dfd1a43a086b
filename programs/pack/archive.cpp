#include "pack/archive.h"

#include <openssl/evp.h>

#include <array>
#include <ctime>
#include <stdexcept>
#include <utility>

#include "framework/core/container/nty_writer.h"
#include "framework/core/data/checksum.h"
#include "framework/core/data/compression_streams.h"
#include "framework/core/data/md159.h"
#include "framework/core/io/memory_stream.h"
#include "framework/core/settings/service_settings.h"
#include "pack/files.h"

namespace fs = std::filesystem;

namespace pack {

using namespace tamselBase;
using Data::QV159::TamselKey;

namespace {

constexpr std::size_t kBlock = 16;  // bytes of the cipher

// Pictures and sounds gain nothing, and plain members can be read from any place on.
constexpr double kWorthCompressing = 0.9;

std::string compress(const std::string& content, const std::string& title) {
    IO::BinaryStream in, out;
    in.write(content.data(), std::uint32_t(content.size()));
    in.seek(0, IO::SEEK_ORIGIN_BEGIN);
    Data::Compression::tagQV_DEFLATE_RESULT result;
    if (Data::Compression::GzStreamDeflater().deflate(&in, &out, &result) < 0)
        throw std::runtime_error(title + ": can't be compressed");
    return {out.bytes().begin(), out.bytes().end()};
}

// Made of the content, so that the game notices an archive that has changed, and only that.
std::string identifierOf(const Members& members) {
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestInit_ex(digest.get(), EVP_sha256(), nullptr);
    const auto add = [&](const std::string& text) {
        const std::uint64_t length = text.size();
        EVP_DigestUpdate(digest.get(), &length, sizeof length);
        EVP_DigestUpdate(digest.get(), text.data(), text.size());
    };
    for (const auto& [title, content] : members) {
        add(title);
        add(content);
    }
    std::array<unsigned char, EVP_MAX_MD_SIZE> bytes{};
    EVP_DigestFinal_ex(digest.get(), bytes.data(), nullptr);
    std::string identifier;
    for (std::size_t i = 0; i < 16; ++i) {
        constexpr const char* kDigits = "0123456789abcdef";
        if (i == 4 || i == 6 || i == 8 || i == 10) identifier += '-';
        identifier += {kDigits[bytes[i] >> 4], kDigits[bytes[i] & 15]};
    }
    return identifier;
}

// The pool also finds a member by a name that only begins with its title. In alphabetic order those that
// begin with a title follow it at once.
void checkTitles(const Members& members) {
    const std::string* before = nullptr;
    for (const auto& [title, content] : members) {
        if (before && title.starts_with(*before))
            throw std::runtime_error(title + ": begins with the name of another member, " + *before +
                                     ", which would be found in its place");
        before = &title;
    }
}

void writeMember(Data::NtyWriter& writer, const std::string& title, const std::string& content,
                 const TamselKey* key) {
    std::string stored = compress(content, title);
    std::uint32_t flags = Data::NTY_FLAG_COMPRESSED;
    if (double(stored.size()) > double(content.size()) * kWorthCompressing) {
        stored = content;
        flags = 0;
    }
    std::uint16_t pads = 0;
    if (key) {
        pads = std::uint16_t((kBlock - stored.size() % kBlock) % kBlock);
        stored.append(pads, '\0');
        QV_MD159_encrypt_ex(key->context, stored.data(), stored.data(), std::uint32_t(stored.size()));
    } else {
        flags |= Data::NTY_FLAG_PLAIN;
    }
    if (!writer.setTitle(title)) throw std::runtime_error(title + ": a member's name has 4 letters or more");
    writer.setFlags(flags, key ? Data::NTY_CIPHER_159 : 0);
    writer.setPadCount(pads);
    writer.setContentChecksum(QV_adler32(0, content.data(), content.size()),
                              flags & Data::NTY_FLAG_COMPRESSED);
    writer.write(stored.data(), std::uint32_t(stored.size()));
}

}  // namespace

Members readMembers(const fs::path& folder) {
    Members members;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const auto [member, isNew] = members.try_emplace(entry.path().filename(), readFile(entry.path()));
        if (!isNew) throw std::runtime_error(entry.path().string() + ": there is another file of this name");
    }
    return members;
}

void writeArchive(const Members& members, const fs::path& archive, const std::string& keyName) {
    if (members.empty()) throw std::runtime_error(archive.string() + ": there is nothing to put into it");
    checkTitles(members);
    std::unique_ptr<TamselKey> key;
    if (keyName != "plain") {
        const std::string& text = settings::serviceSettings().key(keyName);
        key = std::make_unique<TamselKey>(text.data(), std::uint32_t(text.size()));
        if (!key->context) throw std::runtime_error("key." + keyName + " has a length that no cipher takes");
    }
    std::tm anyTime{};
    anyTime.tm_year = 100;
    anyTime.tm_mday = 1;

    IO::BinaryStream bytes;
    Data::NtyWriter writer;
    writer.setIdentifier(identifierOf(members));
    writer.setTime(anyTime);
    IO::Stream* start = &bytes;
    bool sound = true;
    for (const auto& [title, content] : members) {
        sound = sound && writer.open(std::exchange(start, nullptr));
        writeMember(writer, title, content, key.get());
    }
    if (!writer.close() || !sound) throw std::runtime_error(archive.string() + ": can't be put together");
    writeFile(archive, {bytes.bytes().begin(), bytes.bytes().end()});
}

bool isArchiveName(const fs::path& name) {
    return name.extension() == ".nty" || name.extension() == ".DAT";
}

}  // namespace pack
