// The player's settings: key -> value, each read with a default of the caller's. Values live in memory until
// `flush`, which is cheap when nothing changed and whole when it returns: the program may end in the same
// frame.
#pragma once

#include <map>
#include <string>

namespace engine {

class SettingsStore {
public:
    static SettingsStore& shared();

    // Reads what an earlier run stored there, if anything. Until a path is set everything stays in memory.
    void open(const std::string& path);

    bool getBool(const std::string& key, bool fallback = false) const;
    int getInteger(const std::string& key, int fallback = 0) const;
    float getFloat(const std::string& key, float fallback = 0) const;
    std::string getString(const std::string& key, const std::string& fallback = "") const;
    void setBool(const std::string& key, bool value);
    void setInteger(const std::string& key, int value);
    void setFloat(const std::string& key, float value);
    void setString(const std::string& key, const std::string& value);
    // False when the file can't be written; the values stay in memory.
    bool flush();

private:
    std::string path_;
    std::map<std::string, std::string> values_;
    bool changed_ = false;
};

}  // namespace engine
