// The band under the header at home, through which the lines of MypageActivity pass without end: each comes
// in from the right, rests, and leaves to the left.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/scene/node.h"

class ZQLabelTTF;

// Home's loader fills the lines in, and they last until it asks again. GL thread.
class MypageActivity {
public:
    static MypageActivity* getInstance() {
        static MypageActivity activity;
        return &activity;
    }

    void set(std::vector<std::string> lines) { lines_ = std::move(lines); }
    int count() const { return static_cast<int>(lines_.size()); }
    // Empty when there is no such line.
    std::string getActivity(int index) const { return index >= 0 && index < count() ? lines_[index] : ""; }

private:
    std::vector<std::string> lines_;
};

class MypageTicker {
public:
    // Adds the empty band. The scene owns this.
    void addTo(engine::Node* scene);
    // The present line, and after it the others; without any, a text that says so stands still.
    void showActivity();

private:
    void nextActivity();

    ZQLabelTTF* label_ = nullptr;  // the scene's child
    int index_ = 0;
};
