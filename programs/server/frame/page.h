// A builder for web pages. The phone shows pages as plain text, so a page has only a title, headings,
// paragraphs and links. All text is escaped.
#pragma once

#include <string>
#include <string_view>

#include "server/frame/json.h"

namespace server {

class Page {
public:
    explicit Page(std::string_view title);

    Page& heading(std::string_view text);
    Page& paragraph(std::string_view text);
    Page& link(std::string_view text, std::string_view address);

    // Converts the page to the return type of handlers.
    operator Json() const { return html_ + "</body></html>\n"; }

private:
    std::string html_;
};

}  // namespace server
