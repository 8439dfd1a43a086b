// What the notices page tells the scene that it has covered.
#pragma once

// Posted once, when the page has been popped.
inline constexpr const char* kInformationClosed = "notification_information_close";
