// A layer that collects log lines and can show them as a list on a coloured background.
// Part of the library, but not used by this game.
#pragma once

#include <string>
#include <vector>

#include "framework/media/ui/line_list_views.h"

class BattleLog {
public:
    explicit BattleLog(std::string text = {}) : text_(std::move(text)) {}
    const std::string& getLogString() const { return text_; }
    void setLogString(std::string text) { text_ = std::move(text); }

private:
    std::string text_;
};

using BattleLogList = std::vector<BattleLog>;

class BattleLogLayer : public engine::ColorLayer {
public:
    static BattleLogLayer* create();
    static BattleLogLayer* create(const engine::ColorA& color, float width, float height);

    // Changes to the log become visible at the next call of `show`. `addLog` returns the new number of lines.
    int addLog(const BattleLog& entry);
    int getLogSize() const { return static_cast<int>(log_.size()); }
    void clearLog() { log_.clear(); }

    // Replaces the visible rows. Returns false and changes nothing if the log is empty or the layer has no
    // parent.
    bool show() { return show(log_); }
    bool show(const BattleLogList& log);

private:
    BattleLogList log_;
    tamselApp::ui::QXVerticalListView* list_ = nullptr;  // null until the first call of `show`
};
