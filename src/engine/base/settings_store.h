// A persistent key-value store for the player's settings. Changes stay in memory until `flush` writes them to
// the file. `flush` does nothing if there are no changes.
#pragma once

#include <map>
#include <string>

namespace engine {

class SettingsStore {
public:
    static SettingsStore& shared();

    // Discards the current settings and loads those in the file, if it exists. From then on, `flush` writes
    // to this file. Before the first `open`, settings are kept in memory only.
    void open(const std::string& path);

    bool getBool(const std::string& key, bool fallback = false) const;
    int getInteger(const std::string& key, int fallback = 0) const;
    float getFloat(const std::string& key, float fallback = 0) const;
    std::string getString(const std::string& key, const std::string& fallback = "") const;
    void setBool(const std::string& key, bool value);
    void setInteger(const std::string& key, int value);
    void setFloat(const std::string& key, float value);
    void setString(const std::string& key, const std::string& value);
    // Returns false and keeps the changes in memory if the file can't be written.
    bool flush();

private:
    std::string path_;
    std::map<std::string, std::string> values_;
    bool changed_ = false;
};

}  // namespace engine
