// A panel with tabs along its top edge. It can be dragged by them and folded: by a quick click on the open
// tab, or when the mouse is used elsewhere.
#pragma once

#include "backend/ui/KelvoUITab.h"
#include "backend/ui/Widget.h"
#include "backend/ui/WidgetStyle.h"

class KelvoUIBox final : public Widget {
public:
    static const Class& classTable();
    void init(double x, double y, int width, int height, const List<std::string>& tabs = nullptr);

    static inline const std::string CLICK_EVENT = "uibox_click", MINIMIZE_EVENT = "uibox_minimize",
                                    DRAG_EVENT = "uibox_drag", DROP_EVENT = "uibox_drop";
    bool broadcastBoxEvents = true;

    List<Ref<KelvoUITab>> tabs;
    void addTab(const std::optional<std::string>& name);
    // The first of that name, or null.
    Ref<KelvoUITab> getTab(const std::optional<std::string>& name) const;

    // The open tab; null, -1 and null when there is none.
    const Ref<KelvoUITab>& selectedTab() const { return selectedTab_; }
    Ref<KelvoUITab> set_selectedTab(const Ref<KelvoUITab>& tab);
    int selectedIndex() const;
    int set_selectedIndex(int index);
    std::optional<std::string> selectedName() const;
    // A name that no tab has changes nothing and gives null; a blank one closes the open tab.
    std::optional<std::string> set_selectedName(const std::optional<std::string>& name);

    Ref<FlxSprite> bg;
    int tabHeight = 20;
    void resize(int width, int height);
    void updateTabs();
    WidgetStyle selectedStyle = widgetStyle(0xFFFFFFFF, 0xFF000000, 1),
                hoverStyle = widgetStyle(0xFFFFFFFF, 0xFF000000, 0.6),
                unselectedStyle = widgetStyle(0xFF000000, 0xFFFFFFFF, 0.6);

    bool canMove = true;
    bool canMinimize() const { return canMinimize_; }
    bool set_canMinimize(bool can);
    // Folded, it shows the tabs and a strip below them, and no tab is open.
    bool isMinimized() const { return isMinimized_; }
    bool set_isMinimized(bool isMinimized);
    bool minimizeOnFocusLost = false;
    // Looks for the pointer in the next frame, whether it has moved or not.
    bool forceCheckNext = true;

    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawParts() override;

private:
    void tell(const std::string& event) { report(event, broadcastBoxEvents, Function<void()>()); }
    void drag();
    void drop();
    // Whether a click has folded or unfolded the box.
    bool checkTabs();

    Ref<KelvoUITab> selectedTab_, hoveredTab_, lastTab_;
    bool canMinimize_ = true, isMinimized_ = false;
    int originalHeight_ = 0;
    double lastClick_ = 0;                    // seconds since a tab was pressed
    bool isHeld_ = false, isDragged_ = false; // by a tab
    double gripX_ = 0, gripY_ = 0;            // from the pointer to the box's corner
};
