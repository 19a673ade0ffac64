// A button that opens a list of texts to choose one from.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Label.h"

namespace engine {

class PopupList : public Component {
public:
    std::vector<std::string> Items;

    const std::string& Value() const { return m_value; }
    // Runs the change action when the value changes, unless an action of some popup list is running already.
    void SetValue(std::string_view value);
    void SetChange(std::function<void(const std::string& value)> action) { m_change = std::move(action); }

    void Open();
    void Close();
    bool IsOpen() const { return static_cast<bool>(m_list); }

    Ref<Label> Shown;                                   // shows the value; the one on its object or below it unless set
    std::string Family = "UISingle", BackgroundSprite;  // behind the open list
    Color BackgroundColor, ItemColor{0, 0, 0, 1};
    float FontSize = 24;
    float ItemHeight = 40;

    static void Describe(Fields& fields);
    void OnStart() override { Show(); }
    void OnDisable() override { Close(); }
    void OnClick() override;

private:
    void Show();
    Object AddCover();  // a touch beside the list closes it
    void AddRows(Vector2 size);

    std::string m_value;
    std::function<void(const std::string&)> m_change;
    Object m_list;
};

}  // namespace engine
