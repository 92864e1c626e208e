// A panel with tabs along its top edge. Dragging a tab moves the box. A quick click on the open tab minimizes
// the box. If `minimizeOnFocusLost` is set, using the mouse elsewhere minimizes it, too.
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
    // The first tab with this name, or null.
    Ref<KelvoUITab> getTab(const std::optional<std::string>& name) const;

    // The open tab, its index and its name. If no tab is open, these are null, -1 and null.
    const Ref<KelvoUITab>& selectedTab() const { return selectedTab_; }
    Ref<KelvoUITab> set_selectedTab(const Ref<KelvoUITab>& tab);
    int selectedIndex() const;
    int set_selectedIndex(int index);
    std::optional<std::string> selectedName() const;
    // A blank name closes the open tab. An unknown name changes nothing and returns null.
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
    // A minimized box shows only its tabs and a strip below them. No tab is open then.
    bool isMinimized() const { return isMinimized_; }
    bool set_isMinimized(bool isMinimized);
    bool minimizeOnFocusLost = false;
    // Set this to check the pointer in the next frame, even if it hasn't moved.
    bool forceCheckNext = true;

    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawParts() override;

private:
    void tell(const std::string& event) { report(event, broadcastBoxEvents, Function<void()>()); }
    void drag();
    void drop();
    // Handles clicks on the tabs. Returns true if a click has minimized or restored the box, or opened
    // another tab.
    bool checkTabs();

    Ref<KelvoUITab> selectedTab_, hoveredTab_, lastTab_;
    bool canMinimize_ = true, isMinimized_ = false;
    int originalHeight_ = 0;
    double lastClick_ = 0;                    // seconds since a tab was pressed
    bool isHeld_ = false, isDragged_ = false; // whether a tab is held, and whether it has moved the box
    double gripX_ = 0, gripY_ = 0;            // the distance from the pointer to the box's corner
};
