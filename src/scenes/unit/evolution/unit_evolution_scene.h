// Evolution: the table of all units, the panel of the one that is tapped, and the effect once the server has
// evolved it. Units that never evolve are gray; those that cannot yet are faint.
#pragma once

#include "app/guide/first_visit_advice.h"
#include "app/requests/http_jsonloader_delegate.h"
#include "scenes/unit/evolution/unit_evolution_result.h"
#include "scenes/unit/table/unit_table_layer.h"

class BottomNavibarLayer;
class UnitEvolutionDetail;

class UnitEvolutionScene : public ZQBaseScene<UnitEvolutionScene>,
                           public HttpJsonloaderDelegate<UnitEvolutionScene>,
                           public FirstVisitAdvice<UnitEvolutionScene>,
                           public UnitEvolutionResult::Handler {
public:
    UnitEvolutionScene() : FirstVisitAdvice(ZQAdvicePopupLayer::kEvolution, &Advice::evol) {}

    // ---- What the panel asks for
    // False from the moment in which it begins to leave.
    bool showsEvolutionDetail() const { return viewMode == kDetail; }
    void execEvolution(std::uint64_t userCardId);
    // One step back, from wherever the scene stands.
    void toUnitMenuScene(engine::Object*);

private:
    using Item = UnitTableLayer::Item;
    enum ViewMode { kList, kDetail, kResult };

    void initScene() override;
    void createList();
    void grayOutUnits(UnitTableLayer* table);
    bool isSelectable(const Item* item) const;

    void showEvolutionDetail(Item* item);
    void changeToEvolutionDetailDone();
    void slideToList();
    void changeToEvolutionListDone();

    void showUnitDetail(Item* item);
    void openUnitDetail(std::uint64_t userCardId, int zOrder);
    void closeUnitDetail();

    void callAPIProcess() override;
    void httpSuccessCallback(HttpConnector* reply) override;
    void showResult(JSON::Value units);
    void evolutionCloseCallback() override;
    bool httpErrorCallback(HttpConnector* reply) override;

    std::uint64_t evolvingUserCardId = 0;
    ViewMode viewMode = kList;
    float scrollPosition_ = 0;  // where the table stood: who looks at many units goes on there
    // Children; table and panel are both there only while they slide.
    BottomNavibarLayer* bar_ = nullptr;
    UnitTableLayer* table_ = nullptr;
    UnitEvolutionDetail* panel_ = nullptr;
};
