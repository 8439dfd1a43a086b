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

void defineActivityClasses(Phone& phone, assets::Storage storage);
void defineHandlerClasses(Phone& phone);
void defineHelperClasses(Phone& phone);
void definePlatformClass(Phone& phone);
void defineSmallServiceClasses(Phone& phone);
void defineNotificationClass(Phone& phone);
void defineWebViewClasses(Phone& phone);
void defineMoviePlayerClasses(Phone& phone);
void defineLocationClass(Phone& phone);
void defineGameServiceClass(Phone& phone);
void defineTwitterClass(Phone& phone);
void definePaymentClass(Phone& phone);

}  // namespace phone::device
