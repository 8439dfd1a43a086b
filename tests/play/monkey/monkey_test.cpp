// Short runs of the monkey. For a hunt, SEED and STEPS choose another and a longer one; a step is about a
// second of the game's time. LOG=1 tells every move.
//
//     SEED=7 STEPS=5000 ./test -R Monkey.*rich
#include "monkey.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>

#include "support/wished.h"

namespace monkey {
namespace {

// Every one that has a door.
std::set<std::string> allScenes() {
    constexpr std::string_view kDoor = "SCENE_DOOR(";
    std::set<std::string> scenes;
    const std::filesystem::path house = std::getenv("HOUSE_SOURCE");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(house / "src")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream source(entry.path());
        for (std::string line; std::getline(source, line);)
            if (line.starts_with(kDoor))
                scenes.insert(line.substr(kDoor.size(), line.find(')') - kDoor.size()));
    }
    return scenes;
}

void tellWhereItWas(const Monkey& monkey) {
    std::cout << monkey.trail().size() << " steps in " << int(monkey.secondsPlayed()) << " s of play\n"
              << monkey.sizes() << "\nReached:";
    for (const auto& [scene, times] : monkey.visits()) std::cout << " " << scene << " " << times;
    std::cout << "\nNot reached:";
    for (const std::string& scene : allScenes())
        if (!monkey.visits().contains(scene)) std::cout << " " << scene;
    std::cout << std::endl;
}

void letLoose(Start start, int usualSteps) {
    Monkey monkey(start, wished("SEED", 1));
    monkey.play(wished("STEPS", usualSteps));
    tellWhereItWas(monkey);
}

TEST(Monkey, AsANewcomer) {
    letLoose(Start::newcomer, 150);
}

TEST(Monkey, AsAPupil) {
    letLoose(Start::pupil, 150);
}

TEST(Monkey, AsARichPlayer) {
    letLoose(Start::rich, 300);
}

TEST(Monkey, RepeatsItselfWithTheSameSeed) {
    const auto trail = [] {
        Monkey monkey(Start::rich, wished("SEED", 2));
        monkey.play(wished("STEPS", 80));
        return monkey.trail();
    };
    const std::vector<std::string> first = trail(), second = trail();
    ASSERT_EQ(first.size(), second.size());
    for (std::size_t step = 0; step < first.size(); ++step) ASSERT_EQ(first[step], second[step]);
}

}  // namespace
}  // namespace monkey
