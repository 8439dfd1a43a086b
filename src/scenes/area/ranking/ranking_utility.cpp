#include "scenes/area/ranking/ranking_utility.h"

#include "client/base/language_manager.h"

namespace {

enum Text { kConqueror = 756, kBeforeRank = 757, kAfterRank = 758 };

std::string meshPrizeName(int rank) {
    if (rank < 1) return "-";
    if (rank == 1) return LanguageManager::getStr(kConqueror);
    return LanguageManager::getStr(kBeforeRank) + std::to_string(rank) + LanguageManager::getStr(kAfterRank);
}

}  // namespace

ZQLabelTTF* RankingUtility::createMeshPrizeName(int rank, float fontSize) {
    return ZQLabelTTF::create(meshPrizeName(rank), kGameFont, fontSize);
}
