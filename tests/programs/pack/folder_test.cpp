#include "pack/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>

#include "engine/draw/image.h"
#include "pack/animation.h"
#include "phone/audio/decoder.h"
#include "support/temporary_folder.h"

TEST(Folder, MakesAssetsForThePhone) {
    const TemporaryFolder sources, assets;
    sources.write("half.svg",
                  "<svg xmlns='http://www.w3.org/2000/svg' width='3' height='2'>"
                  "<rect width='1.5' height='2' fill='#ff0000' fill-opacity='.5'/></svg>");
    sources.write("beep.notes", "# a comment\n0.5 0.25 440 0.5\n");
    sources.write("a_still.anim", "fps 30\nframes 1\npicture half.png\npart p cell half.png");
    sources.write("plain.txt", "as it is");
    pack::packFolder(sources.path(), assets.path());

    const std::string bytes = assets.read("half.png");
    const auto picture = engine::Image::decode({bytes.begin(), bytes.end()}, "half.png");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 6);
    EXPECT_EQ(picture->height, 4);
    EXPECT_NEAR(picture->pixels[3], 128, 1);
    EXPECT_EQ(picture->pixels[4 * 5 + 3], 0);

    std::string reason;
    const auto sound = phone::audio::openDecoder(phone::audio::FileSource{assets / "beep.ogg"}, reason);
    ASSERT_TRUE(sound) << reason;
    std::vector<std::int16_t> samples(2 * 44100);
    std::size_t frames = 0;
    while (const std::size_t got = sound->read(std::span(samples).subspan(2 * frames))) frames += got;
    EXPECT_EQ(frames, 44100 * 3 / 4);
    EXPECT_NEAR(samples[2 * 10000], 0, 300) << "silent before the note";
    EXPECT_GT(*std::max_element(samples.begin(), samples.end()), 10000);
    EXPECT_EQ(assets.read("a_still.ssba"),
              pack::compileAnimation("fps 30\nframes 1\npicture half.png 6x4\npart p cell half.png", ""));
    EXPECT_EQ(assets.read("plain.txt"), "as it is");
}

TEST(Folder, BrokenSourcesAreNamed) {
    const struct {
        const char *file, *content, *message;
    } cases[] = {
        {"a.svg", "<svg", "a.svg"},
        {"a.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='100%'/>", "width and a height"},
        {"a.notes", "0 1 440 1\n0 -1 440 1\n", "a.notes:2"},
        {"a.notes", "0 1000000 440 1\n", "a.notes:1"},
        {"a.anim", "fps 30\nframes none\n", "a.anim:2"},
    };
    for (const auto& [file, content, message] : cases) {
        const TemporaryFolder sources, assets;
        sources.write(file, content);
        try {
            pack::packFolder(sources.path(), assets.path());
            ADD_FAILURE() << content << " was taken";
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(message));
        }
    }
}

// All assets lie in one folder: the later of two would silently replace the earlier.
TEST(Folder, TwoSourcesOfOneAssetAreRefused) {
    const TemporaryFolder sources, assets;
    std::filesystem::create_directories(sources / "map");
    std::filesystem::create_directories(sources / "home");
    sources.write("map/star.txt", "yellow");
    sources.write("home/star.txt", "blue");
    EXPECT_THROW(pack::packFolder(sources.path(), assets.path()), std::runtime_error);
}
