// The lines of home's ticker. The loader fills them in, and they last until it asks again. GL thread.
#pragma once

#include <string>
#include <utility>
#include <vector>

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
