#include "server/frame/page.h"

namespace server {

namespace {

std::string escaped(std::string_view text) {
    std::string html;
    for (const char character : text) {
        if (character == '<')
            html += "&lt;";
        else if (character == '>')
            html += "&gt;";
        else if (character == '&')
            html += "&amp;";
        else if (character == '"')
            html += "&quot;";
        else
            html += character;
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
