// The battle's drops in rows of five, units before treasures. They open page by page, and each full page
// slides away for the next. The rows hang below the layer's position.
#pragma once

#include <vector>

#include "battle/results/drop_chain.h"

namespace BattleResultParts {

class UserResulstDropLayer : public engine::Layer, public DropChain {
public:
    using Icons = std::vector<DropIcon*>;

    static UserResulstDropLayer* create(const Icons& units, const Icons& treasures);
    UserResulstDropLayer() : DropChain(static_cast<engine::Node&>(*this)) {}

    void appearUnitCurrentLayer();
    // From then until the last icon of the last page has opened.
    bool isOpening() const { return mIsOpening; }
    void appearEnd() override;
    // Shows the page's icons at once, up to the first new unit, which opens as usual.
    void fourceAllAppear();

private:
    struct Page {
        engine::Node* node;  // a child
        Icons icons{};
        int rows = 0;
        float bottom = 0;  // where its last row stands
    };

    void addPage();
    void addRows(const Icons& icons);
    void addDivider();
    void slideInDropUnits();

    std::vector<Page> mPages;
    std::size_t mCurrentPage = 0;
    bool mIsOpening = false;
};

}  // namespace BattleResultParts
