// The server's TLS identity, signed by an authority that is made on this machine. The authority's key is used
// once and never written down, so trusting it means trusting this server and nothing else.
#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace server {

struct Certificates {
    explicit Certificates(const std::filesystem::path& folder)
        : authority(folder / "authority.pem"), identity(folder / "identity.pem") {}

    // Makes both files anew unless they fit together and are good for these hosts and for some time to come.
    void ensureValidFor(const std::set<std::string>& hosts) const;
    // Puts the authority where the game looks for it.
    void publishAuthority(const std::filesystem::path& file) const;

    const std::filesystem::path authority;
    const std::filesystem::path identity;  // certificate and private key
};

}  // namespace server
