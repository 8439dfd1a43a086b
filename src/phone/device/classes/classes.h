// The application's Java part: every class that native code looks up, one source for each small group. All
// methods run on the thread that calls them, the GL thread except for handlerPost.
#pragma once

#include <string>

#include "phone/assets/asset_manager.h"

namespace phone::device {

class Phone;

// The path of one of the library's classes.
inline std::string classPath(const std::string& name) {
    return "jp/co/kolvan/tamsel/lib/" + name;
}

void defineClasses(Phone& phone, assets::Storage storage);
// A new activity object; all of them are the same activity.
java::Ref activity(java::Machine& machine);

void defineActivity(Phone& phone, assets::Storage storage);
void defineHandler(Phone& phone);
void defineHelper(Phone& phone);
void definePlatformFacts(Phone& phone);
void defineSmallServices(Phone& phone);
void defineNotifications(Phone& phone);
void defineWebViews(Phone& phone);
void defineMoviePlayer(Phone& phone);
void defineLocation(Phone& phone);
void defineGameService(Phone& phone);
void defineTwitter(Phone& phone);
void definePayment(Phone& phone);

}  // namespace phone::device
