// What stands on a map, by type, and how a part of the map lies in a window. Only programs outside
// the suite use it.
#pragma once

#include <map>
#include <vector>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

// A picture that is smaller than the window is centred; of a larger one the scrolled part shows.
struct MapView {
    MapView(SIZE picture, float scale, SIZE window, POINT scrolled);

    POINT to_map(POINT in_window) const;
    POINT to_window(POINT on_map) const;

    float scale;
    RECT whole;  // of the picture, in the window's coordinates
};

// An item is identified by its type and its index among the items of that type. For one that does
// not exist the answer is 0. Points are pixels of the map's picture.
class MapItems : public Model {
 public:
    static constexpr int32_t kItemRemoved = -97;  // sent before the item is removed

    // Both return the new item's index. InsertItem puts it before the item at `index`, or with -1
    // at the end; it returns -1 when there is no such item.
    int AddItem(uint32_t type, POINT point, int angle, Param data) {
        return InsertItem(type, -1, point, angle, data);
    }
    int InsertItem(uint32_t type, int index, POINT point, int angle, Param data);
    int RemItem(uint32_t type, int index);
    int RemType(uint32_t type);
    void RemAllItem();
    int IsExistType(uint32_t type) const { return items_.contains(type); }  // while it has items
    int GetTypeCount() const { return count_of(items_); }
    int GetItemCount(uint32_t type) const {
        return IsExistType(type) ? count_of(items_.at(type)) : 0;
    }

    int GetItemPoint(uint32_t type, int index, POINT& point) const;
    int SetItemPoint(uint32_t type, int index, POINT point);
    int GetItemAngle(uint32_t type, int index, int& angle) const;
    int SetItemAngle(uint32_t type, int index, int angle);
    Param GetItemData(uint32_t type, int index) const;
    int SetItemData(uint32_t type, int index, Param data);

    // Type 0 and index -1 mean that none is selected. The selection stays with its item when others
    // are added or removed.
    void GetSelItem(uint32_t& type, int& index) const {
        type = selected_.type, index = selected_.index;
    }
    void SetSelItem(uint32_t type, int index) { selected_ = {type, index}, on_change(); }

 protected:
    struct Key {
        uint32_t type = 0;
        int32_t index = -1;
        bool operator==(const Key&) const = default;
    };
    struct Item {
        POINT point;
        int angle;
        Param data;
    };

    virtual void tell(int32_t /*code*/, Key) {}
    const Item* find(Key key) const;
    const std::map<uint32_t, std::vector<Item>>& items() const { return items_; }
    Key selected() const { return selected_; }

 private:
    template <class Value>
    int set(Key key, Value Item::* field, Value value);

    std::map<uint32_t, std::vector<Item>> items_;
    Key selected_;
};

}  // namespace zn
