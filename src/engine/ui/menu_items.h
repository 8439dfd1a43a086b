// What can be pressed in a menu: a picture, a label, a toggle between several. `activate` from code runs the
// handler like a press, also for hidden items and outside any menu; a disabled item does nothing.
#pragma once

#include "engine/nodes/sprite.h"

namespace engine {

class MenuItem : public Node {
public:
    using Handler = Callback<void(Object* sender)>;

    MenuItem();
    static MenuItem* create(Handler handler = {});
    bool initWithHandler(Handler handler);
    Handler getHandler() const { return handler_; }
    void setHandler(Handler handler) { handler_ = handler; }
    template <class Target, class Owner>
    void setTarget(Target* target, void (Owner::*function)(Object*)) {
        handler_ = Handler(target, function);
    }

    virtual bool isEnabled() const { return enabled_; }
    virtual void setEnabled(bool enabled) { enabled_ = enabled; }
    bool isSelected() const { return selected_; }
    virtual void activate();
    virtual void selected() { selected_ = true; }
    virtual void unselected() { selected_ = false; }

private:
    Handler handler_;
    bool enabled_ = true, selected_ = false;
};

// Up to three pictures; the same one may serve for all. They are children with the tags 1 (normal) and 2
// (selected); one that serves for several keeps the first of its tags.
class MenuItemSprite : public MenuItem, public Tinted {
public:
    static constexpr int kTagNormal = 1, kTagSelected = 2, kTagDisabled = 3;
    static MenuItemSprite* create(Node* normal, Node* selected, Node* disabled = nullptr,
                                  Handler handler = {});
    static MenuItemSprite* create();  // pictures set later
    virtual bool initWithSprites(Node* normal, Node* selected, Node* disabled, Handler handler);

    Node* getNormalImage() const { return normal_.get(); }
    // The item's size follows the normal picture.
    virtual void setNormalImage(Node* image);
    Node* getSelectedImage() const { return selectedImage_.get(); }
    virtual void setSelectedImage(Node* image);
    Node* getDisabledImage() const { return disabled_.get(); }
    virtual void setDisabledImage(Node* image);
    void setEnabled(bool enabled) override;
    void selected() override;
    void unselected() override;
    // Reach the pictures.
    unsigned char getOpacity() override;
    void setOpacity(unsigned char opacity) override;
    Color getColor() override;
    void setColor(const Color& color) override;

protected:
    // Of the three pictures only the one for the present state is visible; without one the normal picture is.
    virtual void showImages();

private:
    void replaceImage(Ref<Node>& slot, Node* image, int tag);
    Ref<Node> normal_, selectedImage_, disabled_;
};

// Pictures by name.
class MenuItemImage : public MenuItemSprite {
public:
    static MenuItemImage* create(const std::string& normal, const std::string& selected,
                                 const std::string& disabled = "", Handler handler = {});
    static MenuItemImage* create();
    bool init() override;
};

// Grows a little while it is pressed; grey while it is disabled.
class MenuItemLabel : public MenuItem, public Tinted {
public:
    static constexpr float kPressedScale = 1.2f;
    static constexpr Color kDisabledColor{126, 126, 126};
    static MenuItemLabel* create(Node* label, Handler handler = {});
    Node* getLabel() const { return label_.get(); }
    // The item's size follows the label and its text.
    void setLabel(Node* label);
    void setString(const char* text);
    void setEnabled(bool enabled) override;
    void selected() override;
    void unselected() override;
    unsigned char getOpacity() override;
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return normalColor_; }
    void setColor(const Color& color) override;

private:
    void applyColor();
    Ref<Node> label_;
    Color normalColor_;
    float originalScale_ = 1;
};

// A tap moves the index on before the handler runs; setting the index calls nothing.
class MenuItemToggle : public MenuItem, public Tinted {
public:
    static MenuItemToggle* create(const std::vector<MenuItem*>& items, Handler handler = {});
    bool initWithItems(const std::vector<MenuItem*>& items, Handler handler);
    void addSubItem(MenuItem* item);
    unsigned getSelectedIndex() const { return index_; }
    // An index without an item changes nothing.
    void setSelectedIndex(unsigned index);
    MenuItem* selectedItem() const;
    void activate() override;
    void selected() override;
    void unselected() override;
    void setEnabled(bool enabled) override;
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;

private:
    std::vector<Ref<MenuItem>> items_;
    unsigned index_ = 0;
    Node* shown_ = nullptr;  // the child that stands for the index
    unsigned char opacity_ = 255;
    Color color_;
};

}  // namespace engine
