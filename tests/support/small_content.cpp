#include "support/small_content.h"

#include "framework/core/archive/whole_container.h"
#include "server/frame/files.h"
#include "server/frame/json.h"

namespace fs = std::filesystem;
using server::Json;

namespace {

constexpr int kSkill = 10110001, kItemCard = 9;

std::string card(int element) {
    return Json{{"id", element},
                {"number", element},
                {"image_number", element},
                {"name", "Unit"},
                {"rarity", 3},
                {"element", element},
                {"weapon", 1},
                {"size", 22},
                {"growth_kind", 3},
                {"max_level", 10},
                {"level_category", 100},
                {"luck_capacity", 99},
                {"initial_hit_point", 100},
                {"max_hit_point", 1000},
                {"initial_attack", 10},
                {"max_attack", 100},
                {"initial_reach", 100},
                {"max_reach", 190},
                {"active_skill_slot_count", 2},
                {"support_skill_id", 20000001},
                {"disposal_base_price", 100}}
        .dump();
}

Json starters(int leader) {
    Json cards = Json().add({{"card_id", leader}, {"skill_ids", Json().add(kSkill)}});
    for (const int id : {leader % 3 + 1, (leader + 1) % 3 + 1, leader, kItemCard})
        cards.add({{"card_id", id}});
    return {{"leader_element", leader}, {"tutorial_skill_id", kSkill}, {"cards", cards}};
}

// Returns a JSON list of the entries for the numbers 1 to `last`.
std::string listOf(int last, Json (*entry)(int)) {
    Json list;
    for (int number = 1; number <= last; ++number) list.add(entry(number));
    return list.dump();
}

}  // namespace

void writeContainer(const fs::path& file, const std::map<std::string, std::string>& members,
                    const std::string& resourceKey) {
    fs::create_directories(file.parent_path());
    server::replaceFile(file, tamselBase::Data::packContainer(members, resourceKey));
}

void writeSmallContent(const fs::path& folder, const std::string& resourceKey) {
    const auto single = [&](const std::string& type, const std::string& title, const std::string& text) {
        writeContainer(folder / "downloads" / type / (title + ".nty"), {{title, text}}, resourceKey);
    };
    writeContainer(folder / "downloads/master_card_data/cards.nty",
                   {{"card_1.json", card(1)}, {"card_2.json", card(2)}, {"card_3.json", card(3)}},
                   resourceKey);
    single(
        "master_item_card", "card_9.json",
        R"({"id": 9, "name": "Dumpling", "rarity": 1, "max_level": 1, "increase_exp": 500, "disposal_price": 50})");
    single("master_card_level", "levels.json", listOf(10, [](int level) {
               return Json{{"level_category", 100}, {"max_exp", 100 * level}};
           }));
    single("master_user_level", "ranks.json", listOf(5, [](int rank) {
               return Json{{"max_exp", 100 * rank}, {"max_stamina", 19 + rank}, {"max_fellow", 19 + rank}};
           }));
    single("skill_data", "skill_data_10110001.json",
           R"([{"level": 1, "max_level": 5, "name": "Slash", "type": 1, "rarity": 2}])");

    const fs::path tables = folder / "server_data";
    fs::create_directories(tables);
    server::replaceFile(tables / "starters.json", listOf(3, starters));
    server::replaceFile(tables / "inspirations.json",
                        R"([{"skill_id": 10110001, "weapon": 1, "element": 1}])");
    server::replaceFile(tables / "population.json", listOf(5, [](int rank) {
                            return Json{{"nickname", "Made-up " + std::to_string(rank)},
                                        {"comment", "Hello"},
                                        {"country", "th"},
                                        {"rank", rank}};
                        }));
    server::replaceFile(tables / "notices.json", R"([{"published_at": 1000,
        "title": "Welcome", "text": "Have fun."}])");
    server::replaceFile(tables / "goods.json", listOf(2, [](int id) {
                            return Json{{"id", id},          {"product_id", "pack_" + std::to_string(id)},
                                        {"title", "Points"}, {"name", "A Pack"},
                                        {"kpoint", 10 * id}, {"price", 35.0 * id}};
                        }));
    for (const char* const empty : {"first_gifts.json", "mission_goals.json", "gacha.json", "vip.json"})
        server::replaceFile(tables / empty, "[]");
    server::replaceFile(tables / "pages.json", "{}");
    server::replaceFile(tables / "thai.json", R"({"Welcome": "ยินดีต้อนรับ"})");
}
