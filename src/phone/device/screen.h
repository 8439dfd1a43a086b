// What the phone itself shows over the game, as plain data: a window draws it, tests read it. GL thread.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace phone::device {

struct Rectangle {  // pixels of the surface, origin top left
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
};

struct WebPanel {
    enum class Load { waiting, loading, shown, refused, failed };

    int id = 0;
    std::uint64_t serial = 0;  // tells views apart that had the same id
    int loads = 0;             // so far: the page of an earlier one comes too late
    Rectangle rectangle;
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers;
    std::optional<std::string> body;  // posted to the address
    Load load = Load::waiting;
    std::string text;          // of the page, or why it failed
    int order = 0, extra = 0;  // as the game gave them, without a known meaning
    bool enabled = true;
    bool bounces = false;
};

struct MoviePanel {
    std::string file;
    Rectangle rectangle;
    bool playing = false;  // shown only then
    bool paused = false;
    int plays = 0;  // so far
};

// Another app that the game opened over itself: browser, store, mail, game service. Stays until the player
// goes back.
struct AppPanel {
    std::string name;
    std::string text;       // its address, or what it shows
    std::string page = {};  // the text of the page at that address, once the browser has it
};

// The store asks whether to pay. Stays until the player answers.
struct PaymentPanel {
    std::string title, description, price;
};

struct Screen {
    std::string toast;               // empty = none
    std::vector<WebPanel> webViews;  // the last lies on top
    std::optional<MoviePanel> movie;
    std::optional<PaymentPanel> payment;
    std::optional<AppPanel> app;  // over all the others
    bool sleepAllowed = true;
    int vibrations = 0;  // so far

    std::uint64_t changes = 0;  // grows with each change above
};

}  // namespace phone::device
