// Attaches a piece of data of any type to a scene object. For other titles: this one attaches none.
#pragma once

#include <any>
#include <typeinfo>
#include <unordered_map>

#include "engine/base/Errors.h"
#include "engine/scene/Object.h"

class TransformDataManager {
public:
    static TransformDataManager& Instance() {
        static TransformDataManager instance;
        return instance;
    }

    // Takes the place of what was attached before.
    template <typename T>
    void SetTransData(engine::Object object, T data) {
        m_transDataMap[object.Id()] = std::move(data);
    }

    // What is attached, or null. Data of another type throws.
    template <typename T>
    T* GetTransData(engine::Object object) {
        const auto found = m_transDataMap.find(object.Id());
        if (found == m_transDataMap.end()) return nullptr;
        T* data = std::any_cast<T>(&found->second);
        if (data == nullptr) throw engine::Error(std::string("the attached data is no ") + typeid(T).name());
        return data;
    }

    void ClearData(engine::Object object) { m_transDataMap.erase(object.Id()); }

private:
    std::unordered_map<int, std::any> m_transDataMap;
};
