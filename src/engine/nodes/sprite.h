// A picture, or part of one. Also an invisible container (opacity 0 or no texture) with visible children.
#pragma once

#include "engine/draw/renderer.h"
#include "engine/scene/blended.h"
#include "engine/scene/node.h"

namespace engine {

class SpriteBatch;
class SpriteFrame;

class Sprite : public Node, public Tinted, public Blended {
public:
    // Null when there is no such picture.
    static Sprite* create(const std::string& picture);
    static Sprite* create(const std::string& picture, const Rect& rect);
    static Sprite* create(Texture* texture);
    static Sprite* create(Texture* texture, const Rect& rect);
    static Sprite* create(SpriteFrame* frame);
    // Draws nothing; its size is set by hand.
    static Sprite* create();
    Sprite();
    ~Sprite() override;
    bool init() override;
    virtual bool initWithFile(const std::string& picture);
    virtual bool initWithTexture(Texture* texture, const Rect& rect);
    bool initWithTexture(Texture* texture);
    bool initWithSpriteFrame(SpriteFrame* frame);

    // Rectangle and other settings stay when the texture is replaced.
    Texture* getTexture() const { return texture_.get(); }
    virtual void setTexture(Texture* texture);
    // Points, from the picture's top left. The content size follows; empty rectangles draw nothing.
    const Rect& getTextureRect() const { return rect_; }
    virtual void setTextureRect(const Rect& rect);
    void setSpriteFrame(SpriteFrame* frame);
    bool isFlipX() const { return flipX_; }
    bool isFlipY() const { return flipY_; }
    virtual void setFlipX(bool flip);
    virtual void setFlipY(bool flip);

    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;
    bool isOpacityModifyRGB() override { return opacityModifiesColor_; }
    void setOpacityModifyRGB(bool modify) override;
    BlendFunction getBlendFunction() override { return blend_; }
    void setBlendFunction(BlendFunction blend) override { blend_ = blend; }
    // The standard one unless another is set; null puts it back.
    Program* getShaderProgram() const { return program_.get(); }
    void setShaderProgram(Program* program);

    // Corners in the sprite's own space. Setters rebuild them at once; what is written here afterwards holds
    // until the next setter.
    Quad& getQuad() { return quad_; }

    void draw() override;

protected:
    void rebuildQuad();
    void recolorQuad();

private:
    Ref<Texture> texture_;
    Ref<Program> program_;
    Rect rect_;
    Quad quad_;
    BlendFunction blend_;
    Color color_;
    unsigned char opacity_ = 255;
    bool opacityModifiesColor_ = false, flipX_ = false, flipY_ = false;
};

}  // namespace engine
