// The game's animation player: it can start late and remove itself, and it carries out the commands that
// animators write into frames ("se,name[,volume]", "jingle,name[,volume]", "jump,frame", "text_start",
// "text_end").
#pragma once

#include <string>
#include <vector>

#include "framework/media/spritestudio/player.h"

class ZQSSPlayer : public SSPlayer {
public:
    static ZQSSPlayer* create();
    // Shows frame 0 and waits for `play`. `loops` 0 is without end. Null when there is no such animation.
    static ZQSSPlayer* create(const std::string& file, const char* imagePath, int loops);
    static ZQSSPlayer* create(const std::string& file, const Replacements& replacements,
                              const char* imagePath, int loops);
    bool init() override;

    // Hidden and held for that time, then as visible and as fast as it is now. 0 does nothing; a negative
    // time ends the wait and leaves it hidden.
    void setDelayPlay(float seconds);
    void setPlayEndRemoveSelf() { setPlayEndCallback(this, &ZQSSPlayer::removeSelf); }
    // The node that "text_start" shows and "text_end" removes; it becomes the user data.
    void setCaption(engine::Node* caption);

    // Seconds of one pass at the present speed.
    float getTotalTime() const;
    // Whether loops are left to play.
    bool isRun() const { return getLoop() == 0 || getLoopCount() < getLoop(); }

    void update(float seconds) override;

private:
    void removeSelf(SSPlayer*) { removeFromParent(); }

    float startDelay_ = 0, savedStep_ = 0;
    bool savedVisible_ = false;
    engine::Ref<engine::Node> caption_;
};

// Every ZQSSPlayer has the shared one. Who has commands of his own derives from it and is added beside it.
class ZQSSPlayerDelegate : public SSPlayerDelegate {
public:
    static ZQSSPlayerDelegate* sGetInstance();
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;

    // Appends the pieces between the delimiters, empty ones too: always at least one.
    static void parseUserData(const std::string& text, const std::string& delimiter,
                              std::vector<std::string>* out);
    // The fields of a frame's text, the command first; one empty field when it has no text.
    static std::vector<std::string> fieldsOf(SSUserDataEventArgs* args);
};

// A scratch list of image names, to be changed before images are loaded by them.
class SSimageListTemp {
public:
    // The names end with a null.
    static void copyList(const char* const* names);
    static void setNameIndex(int index, const std::string& name);
    // All names that begin with the prefix become this one.
    static void setReplacName(const std::string& prefix, const std::string& name);
    static void release();

    static int getListNum();
    // Null outside the list.
    static const char* getNameIndex(int index);
    // Ends with a null; stands until the list changes.
    static const char** getImageList();
};
