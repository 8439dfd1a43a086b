// The room invitation from the link that opened the app. It stays pending until the quest screens clear it.
// GL thread only.
#pragma once

#include <string>
#include <string_view>

class ZQSchemeManager {
public:
    static constexpr std::string_view kScheme = "vireririzovova://";  // at the start of all links to the game
    enum SCHEME_TYPE { kRoomInvitation = 0 };

    static ZQSchemeManager* getInstance();

    // Reads the link that opened the app. Returns false if there is none. The room ID changes only if the
    // link is an invitation.
    bool updateReceivedScheme();
    // Returns an empty string if there is no invitation. The ID contains only letters, digits, "-" and "_",
    // so it is safe in a URL path.
    const std::string& getRoomId() const { return roomId_; }

    // Clears the invitation, and also the link that the phone has stored.
    void clearScheme(SCHEME_TYPE type);
    void clearAllScheme() { clearScheme(kRoomInvitation); }

private:
    void parseScheme(std::string_view link);

    std::string roomId_;
};
