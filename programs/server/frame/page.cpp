#include "server/frame/page.h"

namespace server {

namespace {

std::string escaped(std::string_view text) {
    std::string html;
    for (const char letter : text) {
        if (letter == '<')
            html += "&lt;";
        else if (letter == '>')
            html += "&gt;";
        else if (letter == '&')
            html += "&amp;";
        else if (letter == '"')
            html += "&quot;";
        else
            html += letter;
    }
    return html;
}

}  // namespace

Page::Page(std::string_view title)
    : html_("<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"></head><body>\n<h1>" + escaped(title) +
            "</h1>\n") {}

Page& Page::heading(std::string_view text) {
    html_ += "<h2>" + escaped(text) + "</h2>\n";
    return *this;
}

Page& Page::paragraph(std::string_view text) {
    html_ += "<p>" + escaped(text) + "</p>\n";
    return *this;
}

Page& Page::link(std::string_view text, std::string_view address) {
    html_ += "<p><a href=\"" + escaped(address) + "\">" + escaped(text) + "</a></p>\n";
    return *this;
}

}  // namespace server
