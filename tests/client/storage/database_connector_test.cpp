#include <gmock/gmock.h>

#include "client/storage/stored_rows.h"

namespace {

using DatabaseConnectorTest = StoredRows;

TEST_F(DatabaseConnectorTest, ARowIsEncipheredBesideTheDigestOfItsText) {
    std::string text = "untouched";
    EXPECT_TRUE(DatabaseConnector().read("notes", 3, text));
    put("notes", 3, "it's 100%s'); DROP TABLE notes; --");
    EXPECT_TRUE(DatabaseConnector().read("notes", 4, text));
    EXPECT_EQ(text, "untouched");
    EXPECT_EQ(row("notes", 3), "it's 100%s'); DROP TABLE notes; --");
    EXPECT_THAT(sql("SELECT content FROM notes"), testing::MatchesRegex("[A-Za-z0-9.,_]+"));

    put("notes", 3, "");
    EXPECT_EQ(sql("SELECT count(*) FROM notes"), "1");
    EXPECT_EQ(sql("SELECT hash FROM notes"), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_TRUE(DatabaseConnector().read("notes", 3, text));
    EXPECT_EQ(text, "");
}

TEST_F(DatabaseConnectorTest, ARowThatWasTamperedWithIsRefused) {
    for (const char* change : {"hash = upper(hash)", "hash = NULL", "content = NULL", "content = '{ } !'",
                               "content = substr(content, 5)", "content = x'00ff'"}) {
        put("notes", 1, "the truth, and nothing but it");
        ASSERT_EQ(sql(std::string("UPDATE notes SET ") + change), "");
        std::string text = "old";
        EXPECT_FALSE(DatabaseConnector().read("notes", 1, text)) << change;
        EXPECT_EQ(text, "") << change;
    }
}

TEST_F(DatabaseConnectorTest, WhatWasBegunIsCommittedTogetherAtTheLatestByTheLastConnector) {
    {
        DatabaseConnector database;
        database.commit();
        database.begin();
        database.write("notes", 1, "one");
        put("notes", 2, "by a connector within");
        database.write("notes", 3, "three");
        EXPECT_TRUE(database.isTransaction());
        EXPECT_EQ(sql("SELECT count(*) FROM notes"), "database is locked");
    }
    EXPECT_EQ(sql("SELECT count(*) FROM notes"), "3");
}

TEST_F(DatabaseConnectorTest, AFileThatIsNoDatabaseStoresAndFindsNothing) {
    std::ofstream(file()) << std::string(5000, 'x');
    put("notes", 1, "lost");
    EXPECT_EQ(row("notes", 1), "");

    std::filesystem::remove(file());
    std::filesystem::create_directory(file());
    put("notes", 1, "lost");
    EXPECT_EQ(row("notes", 1), "");
}

}  // namespace
