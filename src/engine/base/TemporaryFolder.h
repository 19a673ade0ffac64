// A folder of its own for one run or test, gone with it.
#pragma once

#include <filesystem>
#include <string>

#include <stdlib.h>

#include "engine/base/Errors.h"

namespace engine {

class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "game-XXXXXX").string();
        // mkdtemp writes the folder's real name over the X's, so it needs a buffer it may change.
        if (mkdtemp(name.data()) == nullptr) throw Error("no temporary folder");
        m_path = name;
    }
    // Two owners of one path would each delete the folder, the first while the other still uses
    // it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        // With an error code remove_all doesn't throw on a failed removal, which in a destructor
        // would end the program.
        std::error_code error;
        std::filesystem::remove_all(m_path, error);
    }
    const std::filesystem::path& Path() const { return m_path; }
    std::filesystem::path operator/(const std::string& name) const { return m_path / name; }

private:
    std::filesystem::path m_path;
};

}  // namespace engine
