// The rankings as the server tells them. Plain values: a scene owns its record, and its views read it while
// they are built. What a reply lacks is 0 or empty; a reader that is given nothing leaves its record alone.
//
// `viewerMeshId` is the home of the player who looks: it and its members are marked as his own.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

// A player, with his best battle.
struct RankingPersonalData {
    struct Companion {
        std::string name, meshName;
    };

    bool parse(JSON::Value json, std::uint64_t viewerMeshId);
    bool isMulti() const { return !companions.empty(); }

    int rank = 0;
    std::string code, name;
    std::uint64_t meshId = 0;  // of his home
    std::string meshName, meshDefaultName;
    bool isOwnMesh = false;
    int score = 0, contributionPoint = 0;
    int medalImageNumber = 0;  // 0 is no medal
    int contributionLevel = 0;

    std::uint64_t questId = 0;
    int questKind = 0;
    std::array<std::uint64_t, 4> challengeCardIds{};
    std::vector<Companion> companions;

    // No ranking brings it: it is asked for when his details are opened.
    bool isCommentLoaded = false;
    std::string comment;
};

// A home mesh, which players call a guild.
struct RankingMeshData {
    bool parse(JSON::Value json, std::uint64_t viewerMeshId);

    int rank = 0;
    std::uint64_t meshId = 0;
    std::string name, defaultName;
    bool isOwnMesh = false;
    int contributionPoint = 0;  // with those carried over
    int carryOverPoint = 0;
};

// ---- The two rankings of any mesh

struct RankingIntermeshListData {
    bool parseMyData(JSON::Value user);
    bool parseRank(JSON::Value array, std::uint64_t viewerMeshId);

    int myMeshRank = 0, myMeshContributionPoint = 0;
    std::vector<RankingMeshData> meshes;
};

struct RankingPersonalListData {
    bool parseMyScore(JSON::Value user);
    // False also for an empty array, which empties the list.
    bool parseRank(JSON::Value array, std::uint64_t viewerMeshId);
    // A further page, in its own order. Gives the number of its members.
    std::size_t parseAddRank(JSON::Value array, std::uint64_t viewerMeshId);

    RankingPersonalData myScore;  // only rank, score and points
    std::vector<RankingPersonalData> ranks;
};

struct RankingCurrentMeshData {
    bool parseAllInfo(const std::string& text, std::uint64_t viewerMeshId);
    std::size_t parseAddRank(const std::string& text, std::uint64_t viewerMeshId);

    std::string defaultName;
    RankingMeshData holder;
    std::int64_t resetTime = 0, nowTime = 0;  // seconds since the epoch
    RankingIntermeshListData intermesh;
    RankingPersonalListData personal;
    bool isIntermeshFirst = false;  // the scene's choice
};

// ---- The player's home

struct RankingMyMeshListData {
    // False also for an empty array, which empties the list.
    bool parseRanker(JSON::Value array);
    bool parseMyScore(JSON::Value user);
    bool parseTime(JSON::Value mesh);

    std::vector<RankingPersonalData> rankers;
    int myRank = 0, myScore = 0;
    int myMedalImageNumber = 0, myContributionLevel = 0;
    std::int64_t resetTime = 0, nowTime = 0;  // seconds since the epoch
};

struct RankingMyMeshData {
    bool parse(const std::string& text);

    std::string name, defaultName;
    std::uint64_t meshCode = 0;
    std::string namingRightsHolder;
    int namingRightsScore = 0;
    std::vector<std::string> conqueredNames;
    RankingMyMeshListData members;
    std::vector<std::uint64_t> roundMeshIds;  // row by row from the north, each from the east; 0 is the sea
};
