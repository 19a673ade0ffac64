// Fills a grid of a window with a row for each item of a list. The window derives its item, sets up the row in InitUI
// and lets go of it in Dispose.
//
//     class FriendItem : public UIGridItem { void InitUI() override { … Row() … } };
//     UIGridController<FriendItem> friends(window, "Grid", "Row");
//     friends.SetDataSource(items, 0);
#pragma once

#include <algorithm>
#include <any>
#include <memory>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Event.h"
#include "engine/scene/Layout.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindow.h"

template <typename T>
class UIGridController;

class UIGridItem {
public:
    virtual ~UIGridItem() = default;

    int Id = 0;          // of the row; the controller gives it
    std::any UserState;  // for the window

    // The row's object.
    engine::Object Row() const { return m_row; }

    // The controller of the row; null where it is one of other items.
    template <typename T>
    UIGridController<T>* GetController() const {
        UIGridController<T>* const* controller = std::any_cast<UIGridController<T>*>(&m_controller);
        return controller != nullptr ? *controller : nullptr;
    }

    bool operator==(const UIGridItem& other) const { return Id == other.Id; }

    virtual void InitUI() {}
    virtual void Dispose() {}
    virtual void ChangeSprite(const std::string& name) {}

protected:
    static void AddClickEvent(engine::Object object, engine::ClickAction callBack) {
        if (callBack) UIToolkits::AddChildComponentMouseClick(object, std::move(callBack));
    }

private:
    template <typename T>
    friend class UIGridController;
    engine::Object m_row;
    std::any m_controller;
};

template <typename T>
class UIGridController {
public:
    using Item = std::shared_ptr<T>;

    // Throws where the window has no such grid, or the grid no such row, which is the template of all.
    UIGridController(UIWindow& window, const std::string& gridName, const std::string& itemName)
        : m_Grid(window.GetChildComponent<engine::Grid>(gridName)) {
        if (!m_Grid) throw engine::Error("Grid " + gridName + " not found!");
        m_templeteTransform = m_Grid->Owner().Child(itemName);
        if (!m_templeteTransform) throw engine::Error("Grid " + gridName + " has no row " + itemName);
        m_templeteTransform.SetActive(false);
    }

    // Makes a row for each item. The rows beyond the first page are hidden; a page size of 0 shows all. Rows from
    // before stay: call RemoveAll first.
    void SetDataSource(const std::vector<Item>& source, int pageSize) {
        if (source.empty()) return;
        m_GridItems = source;
        PageSize = pageSize;
        for (size_t i = 0; i < source.size(); ++i) MakeRow(*source[i], pageSize < 1 || static_cast<int>(i) < pageSize);
        Reposition();
    }
    void AddItem(const Item& item) {
        MakeRow(*item, true);
        m_GridItems.push_back(item);
        Reposition();
    }

    // Removes the item with its row; a selected one is no longer selected.
    void Remove(const Item& item) {
        if (!item) return;
        const Item removed = item;  // the argument may be the list's own
        if (_tItem && *_tItem == *removed) SetSelectedItem(nullptr);
        if (LastSelectedItem && *LastSelectedItem == *removed) LastSelectedItem = nullptr;
        std::erase_if(m_GridItems, [&](const Item& one) { return *one == *removed; });
        DropRow(*removed);
        Reposition();
    }
    void RemoveAll() {
        for (const Item& item : std::exchange(m_GridItems, {})) DropRow(*item);
        Reposition();
    }

    void Reposition() { m_Grid->Reposition(); }
    void Active(const Item& item, bool enable) { item->Row().SetActive(enable); }

    const std::vector<Item>& Items() const { return m_GridItems; }
    template <typename Condition>
    std::vector<Item> GetItems(Condition&& condition) const {
        std::vector<Item> found;
        std::copy_if(m_GridItems.begin(), m_GridItems.end(), std::back_inserter(found),
                     [&](const Item& item) { return condition(*item); });
        return found;
    }

    const Item& SelectedItem() const { return _tItem; }
    void SetSelectedItem(Item item) {
        _tItem = std::move(item);
        OnSelected(_tItem);
    }
    UIGridController(const UIGridController&) = delete;
    UIGridController& operator=(const UIGridController&) = delete;

    Item LastSelectedItem;
    engine::Event<Item> OnSelected;  // none when the selection was cleared

    int PageSize = 0;
    int TotalPageNum = 0;

private:
    void MakeRow(T& item, bool isShown) {
        item.Id = m_id++;
        item.m_controller = this;
        item.m_row = m_templeteTransform.CloneInPlace();
        item.m_row.SetName(m_templeteTransform.Name() + "_" + std::to_string(item.Id));
        item.m_row.SetActive(isShown);
        item.InitUI();
    }
    // The grid must not count the row any more, though it lives until the frame ends.
    void DropRow(T& item) {
        if (item.m_row) {
            item.m_row.SetActive(false);
            item.m_row.SetParent({});
            item.m_row.Destroy();
        }
        item.Dispose();
    }

    engine::Ref<engine::Grid> m_Grid;
    engine::Object m_templeteTransform;
    std::vector<Item> m_GridItems;
    Item _tItem;
    int m_id = 0;
};
