// What was made once is kept under a digest of all that went into it. All checkouts and build folders of a
// user share the one folder, and may use it at the same time. Any thread.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace pack {

class Digest {
public:
    Digest();
    Digest& add(std::string_view piece);
    // 32 hexadecimal digits.
    std::string finish();

private:
    std::shared_ptr<evp_md_ctx_st> state_;
};

// How an asset's bytes come about, and the digest of all that they depend on.
struct Recipe {
    std::string key;
    std::function<std::string()> make;
    bool isWorthCaching = true;

    static Recipe of(std::string bytes);
};

class Cache {
public:
    // $PACK_CACHE, or a folder in the user's cache.
    static Cache forCurrentUser();
    explicit Cache(std::filesystem::path folder) : folder_(std::move(folder)) {}

    std::string bytesOf(const Recipe& recipe) const;
    // Forgets what nobody has asked for in a month.
    void removeUnused() const;

private:
    std::filesystem::path folder_;
};

}  // namespace pack
