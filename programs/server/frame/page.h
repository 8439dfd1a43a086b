// Web pages. The phone shows them as bare text, so they are a title, headings, paragraphs and links. All
// texts are escaped.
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

    // As a handler gives it.
    operator Json() const { return html_ + "</body></html>\n"; }

private:
    std::string html_;
};

}  // namespace server
