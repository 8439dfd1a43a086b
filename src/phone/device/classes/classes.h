// The application's Java classes that native code uses. Each source file defines a small group of them. Call
// all methods on the GL thread, except `handlerPost`, which may be called from any thread.
#pragma once

#include <string>

#include "phone/assets/asset_manager.h"

namespace phone::device {

class Phone;

// Returns the full path of a class in the application's Java package.
inline std::string classPath(const std::string& name) {
    return "jp/co/kolvan/tamsel/lib/" + name;
}

void defineClasses(Phone& phone, assets::Storage storage);
// Creates a Java object that represents the activity. All these objects refer to the same activity.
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
