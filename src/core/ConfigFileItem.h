// One file of the configuration package that the back end delivers.
#pragma once

#include <string>

#include "engine/base/DateTime.h"

struct ConfigFileItem {
    int ConfigVersion = 0;
    std::string FileName;  // what the configuration asks for: "Items"
    std::string Content;
    engine::DateTime CreateTime;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("ConfigVersion", ConfigVersion);
        fields("FileName", FileName);
        fields("Content", Content);
        fields("CreateTime", CreateTime);
    }
};
