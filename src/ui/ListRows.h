// The rows of a list, copied from the one that its template has. They are made when they are first needed, two in a
// frame: the first ones are there before a window has opened, and a long list doesn't hold it up.
//
//     m_friends = ListRows::Of(mUIObject.Find("FriendItem"));
//     m_friends->Show(friends.size(), [this, friends](engine::Object row, size_t index) { Fill(row, friends[index]);
//     });
#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Layout.h"
#include "engine/scene/Object.h"

class ListRows : public engine::Component {
public:
    // On the grid that holds the template's row.
    static engine::Ref<ListRows> Of(engine::Object first);

    // Shows so many rows. The action fills each of them, those that are still to be made in a later frame: it keeps
    // what it shows.
    using Fill = std::function<void(engine::Object row, size_t index)>;
    void Show(size_t count, Fill fill);

    void OnUpdate() override;

private:
    std::vector<engine::Object> m_rows;
    size_t m_count = 0;
    Fill m_fill;
};
