// A resource name taken apart: "NTY://VOLUME/member" names a member of one volume, any other text is a
// plain member name that is looked for in every volume. Used by the archive pool and by named storage.
#pragma once

#include <string>

namespace tamselBase::util::GNP {

class NtyAPU {
public:
    static constexpr const char* PREFIX = "NTY://";
    // Longer names are cut.
    static constexpr std::size_t longestName = 1021;

    NtyAPU() = default;
    explicit NtyAPU(const char* name) { set(name); }

    void set(const char* name);

    // The name as given.
    const std::string& name() const { return m_name; }
    bool hasVolume() const { return m_hasVolume; }
    const std::string& volume() const { return m_volume; }
    // The path inside the volume; the whole name when there is no volume. May be empty.
    const std::string& member() const { return m_member; }
    // "NTY://" + volume + "/" + member; empty for a plain name.
    const std::string& fullName() const { return m_fullName; }

private:
    std::string m_name;
    std::string m_volume;
    std::string m_member;
    std::string m_fullName;
    bool m_hasVolume = false;
};

}  // namespace tamselBase::util::GNP
