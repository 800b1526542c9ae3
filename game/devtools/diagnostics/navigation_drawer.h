// A small menu for developers: a stack of pages, of which the top one is seen. Escape and Backspace lead back.
#pragma once
#include "engine/objects/scene.h"

namespace engine {
class Button;
class Text;
}  // namespace engine
namespace Durazi {
class Face;
}

namespace Lumora::UI {

class NavigationDrawerController;

// A page as such only shows what its template holds.
class Page : public engine::Component {
public:
    std::string name;  // the text of the button that leads to it
    engine::Ref<engine::Text> title;
    engine::Ref<engine::Button> backButton;
    void Fields(engine::FieldList&) override;

    const std::string& GetName() const { return name; }
    virtual void OnRegister(NavigationDrawerController& drawer);
    virtual void OnPresent() { GetNode().SetActive(true); }
    virtual void OnDismiss() { GetNode().SetActive(false); }

protected:
    engine::Ref<NavigationDrawerController> drawer_;
};

// The first page: a button for each of the others.
class MenuPage final : public Page {
public:
    engine::Asset<Durazi::Face> menuButtonTemplate;
    engine::Ref<engine::Node> content;
    void Fields(engine::FieldList&) override;
    void OnRegister(NavigationDrawerController& drawer) override;
};

// While it is open no other page hears keys.
class NavigationDrawerController final : public engine::Component {
public:
    static constexpr int callOrder = -10;  // before a text field ends its editing with the same key

    engine::Asset<Page> mainPageTemplate;
    std::vector<engine::Asset<Page>> subPageTemplates;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override { Show(mainPage_); }
    void OnUpdate() override;
    void OnDisable() override;

    void Show(engine::Ref<Page> page);
    void Pop();  // never the last one
    const std::vector<engine::Ref<Page>>& GetSubPages() const { return subPages_; }

private:
    void Present();
    engine::Ref<Page> mainPage_;
    std::vector<engine::Ref<Page>> subPages_, stack_;
};

}  // namespace Lumora::UI
