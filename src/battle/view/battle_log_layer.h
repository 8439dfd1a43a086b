// Collects lines of text and, when asked, lists them on a coloured ground.
// Offered by the library; this game does not call it.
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

    // These three leave the rows as they are. `addLog` gives the new size.
    int addLog(const BattleLog& entry);
    int getLogSize() const { return static_cast<int>(log_.size()); }
    void clearLog() { log_.clear(); }

    // In the place of the rows so far. False, and nothing changes, without an entry or a parent.
    bool show() { return show(log_); }
    bool show(const BattleLogList& log);

private:
    BattleLogList log_;
    tamselApp::ui::QXVerticalListView* list_ = nullptr;  // its child, from the first `show` on
};
