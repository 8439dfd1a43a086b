#include "title.h"

#include <algorithm>

#include "engine/ui/edit_box.h"

namespace title {

void fillIn(Player& player, const std::vector<std::string>& texts) {
    std::vector<Sight> fields = player.findAll(ofClass("EditBox"));
    ASSERT_EQ(fields.size(), texts.size());
    std::ranges::sort(fields, std::greater(), [](const Sight& field) { return field.place.y; });
    for (std::size_t i = 0; i < texts.size(); ++i) {
        player.tap(fields[i].place);
        player.inside([] { engine::EditBox::getEditing()->setText(""); });
        if (!texts[i].empty()) player.type(texts[i]);
        player.pressReturn();
    }
}

}  // namespace title
