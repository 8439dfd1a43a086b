// A resource name taken apart: "NTY://VOLUME/member" names a member of one volume, any other text is a
// plain member name that is looked for in every volume. Used by the archive pool and by named storage.
#pragma once

#include <string>

namespace tamselBase::util::GNP {

class NtyAPU {
public:
    static constexpr const char* kPrefix = "NTY://";
    // Longer names are cut.
    static constexpr std::size_t kMaxNameLength = 1021;

    NtyAPU() = default;
    explicit NtyAPU(const char* name) { set(name); }

    void set(const char* name);

    // The name as given.
    const std::string& name() const { return name_; }
    bool hasVolume() const { return hasVolume_; }
    const std::string& volume() const { return volume_; }
    // The path inside the volume; the whole name when there is no volume. May be empty.
    const std::string& member() const { return member_; }
    // "NTY://" + volume + "/" + member; empty for a plain name.
    const std::string& fullName() const { return fullName_; }

private:
    std::string name_;
    std::string volume_;
    std::string member_;
    std::string fullName_;
    bool hasVolume_ = false;
};

}  // namespace tamselBase::util::GNP
