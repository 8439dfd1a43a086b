// The invitation to a room that the app was opened with. It is pending from the fetch of the link until the
// quest screens clear it. GL thread.
#pragma once

#include <string>
#include <string_view>

class ZQSchemeManager {
public:
    enum SCHEME_TYPE { kRoomInvitation = 0 };

    static ZQSchemeManager* getInstance();

    // False when the phone has no link. Only an invitation changes the room id.
    bool updateReceivedScheme();
    // Empty for none. Has only letters, digits, "-" and "_", so it may stand in the path of a request.
    const std::string& getRoomId() const { return roomId_; }

    // Both make the phone forget its link.
    void clearScheme(SCHEME_TYPE type);
    void clearAllScheme() { clearScheme(kRoomInvitation); }

private:
    void parseScheme(std::string_view link);

    std::string roomId_;
};
