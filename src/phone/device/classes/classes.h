// The application's Java part: every class that native code looks up, one source for each small group. All
// methods run on the thread that calls them, the GL thread except for handlerPost.
#pragma once

#include <string>

#include "phone/assets/asset_manager.h"

namespace phone::device {

class Phone;

// The path of one of the library's classes.
inline std::string class_path(const std::string& name) {
    return "jp/co/kolvan/tamsel/lib/" + name;
}

void define_classes(Phone& phone, assets::Storage storage);
// A new activity object; all of them are the same activity.
java::Ref activity(java::Machine& machine);

void define_activity(Phone& phone, assets::Storage storage);
void define_handler(Phone& phone);
void define_helper(Phone& phone);
void define_platform_facts(Phone& phone);
void define_small_services(Phone& phone);
void define_notifications(Phone& phone);
void define_web_views(Phone& phone);
void define_movie_player(Phone& phone);
void define_location(Phone& phone);
void define_game_service(Phone& phone);
void define_twitter(Phone& phone);
void define_payment(Phone& phone);

}  // namespace phone::device
