// A question over the page: grows from the middle, takes all touches and the back key, and closes with an
// answer.
#pragma once

#include <string>

#include "engine/scene/layer.h"
#include "play/stage/style.h"

namespace stage {

class Dialog : public engine::ColorLayer {
public:
    enum Answer { No = 0, Yes = 1 };
    // The sender of the answer is the dialog.
    using Answered = engine::Callback<void(Dialog* dialog)>;

    // Opens over the running scene. The back key answers No. With an empty `no` there is one button.
    static Dialog* open(const std::string& title, const std::string& question, const std::string& yes,
                        const std::string& no, Answered answered);
    // Whether one is open or closing.
    static bool isOpen();

    Answer getAnswer() const { return answer_; }

    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void keyBackClicked() override { close(No); }
    void enter() override;
    void exit() override;

private:
    bool build(const std::string& title, const std::string& question, const std::string& yes,
               const std::string& no);
    void pressYes(engine::Object*) { close(Yes); }
    void pressNo(engine::Object*) { close(No); }
    void close(Answer answer);
    void finish();

    engine::Layer* window_ = nullptr;
    engine::Menu* menu_ = nullptr;
    Answered answered_;
    Answer answer_ = No;
    bool closing_ = false;
};

}  // namespace stage
