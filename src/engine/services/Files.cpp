/*
 * Stores the game's files through POSIX calls, which give it control of permissions, syncing and
 * error texts. The folder functions build on one profile path, which SetProfile has to set first;
 * LockProfile then keeps a descriptor open for as long as the lock should hold. Reading tells a
 * missing file, an empty result, from a failure, which throws. Writing fills a temporary file that
 * takes the real one's place at the end.
 */
#include "engine/services/Files.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

// Reads errno, so it has to follow the failed call directly.
[[noreturn]] void Fail(const std::string& what, const Files::Path& file) {
    throw Error(what + " " + file.string() + ": " + std::strerror(errno));
}

// Owns one file descriptor; a negative number stands for none. Leaving the scope closes it, by an
// exception too.
class Descriptor {
public:
    explicit Descriptor(int number) : m_number(number) {}
    Descriptor(Descriptor&& other) : m_number(std::exchange(other.m_number, -1)) {}
    // The swap hands the old descriptor to the right side; where that is a temporary, it is closed
    // at the end of the statement.
    Descriptor& operator=(Descriptor&& other) {
        std::swap(m_number, other.m_number);
        return *this;
    }
    ~Descriptor() { Close(); }
    operator int() const { return m_number; }
    // Clears the number before closing, so that the destructor can't close it again. Write checks
    // the result, because a write error may show up only here.
    int Close() { return m_number < 0 ? 0 : close(std::exchange(m_number, -1)); }

private:
    int m_number;
};

Files::Path s_profile;
Descriptor s_profileLock(-1);

// Where it can't be made, only what is written there fails.
Files::Path Subfolder(const char* name) {
    const Files::Path folder = Files::ProfileFolder() / name;
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    return folder;
}

}  // namespace

Files::Path Files::UserFolder(std::string_view program) {
    const char* data = std::getenv("XDG_DATA_HOME");
    // A relative or empty value is passed over in favour of HOME.
    if (data != nullptr && Path(data).is_absolute()) return Path(data) / program;
    const char* home = std::getenv("HOME");
    if (home == nullptr || *home == '\0') throw Error("the user has no home folder");
    return Path(home) / ".local/share" / program;
}

void Files::SetProfile(const Path& folder) {
    // Absolute, so that a later change of the working directory doesn't move the profile.
    s_profile = std::filesystem::absolute(folder);
    std::error_code failure;
    // True only for a folder made just now; one that was there keeps its permissions.
    if (std::filesystem::create_directories(s_profile, failure))
        std::filesystem::permissions(s_profile, std::filesystem::perms::owner_all, failure);
}

bool Files::LockProfile() {
    // The system lets go of it when the program ends, however it ends.
    s_profileLock = Descriptor(open((ProfileFolder() / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    // Only EWOULDBLOCK means that somebody else holds the lock. A failed open, or a file system
    // without locks, counts as free.
    return s_profileLock < 0 || flock(s_profileLock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

const Files::Path& Files::ProfileFolder() {
    if (s_profile.empty()) throw Error("no profile folder is set");
    return s_profile;
}

Files::Path Files::PersistentFolder() {
    return Subfolder("files");
}
Files::Path Files::DataFolder() {
    return Subfolder("data");
}
Files::Path Files::CacheFolder() {
    return Subfolder("cache");
}

std::optional<std::string> Files::Read(const Path& file) {
    Descriptor input(open(file.c_str(), O_RDONLY | O_CLOEXEC));
    if (input < 0) {
        if (errno == ENOENT || errno == ENOTDIR) return std::nullopt;
        Fail("can't open", file);
    }
    struct stat status {};
    if (fstat(input, &status) != 0) Fail("can't read", file);
    if (S_ISDIR(status.st_mode)) return std::nullopt;
    // The size is a first guess, as the file may change meanwhile. With 10 bytes, the first read
    // fills the buffer, which grows to 4106; the next read answers 0, and the text is cut back to
    // 10.
    std::string bytes(static_cast<size_t>(status.st_size), '\0');
    size_t length = 0;
    while (true) {
        if (length == bytes.size()) bytes.resize(length + 4096);
        const ssize_t count = read(input, bytes.data() + length, bytes.size() - length);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("can't read", file);
        if (count == 0) break;
        length += static_cast<size_t>(count);
    }
    bytes.resize(length);
    return bytes;
}

std::string Files::ReadExisting(const Path& file) {
    std::optional<std::string> bytes = Read(file);
    if (!bytes) throw Error("there is no file " + file.string());
    return std::move(*bytes);
}

void Files::Write(const Path& file, std::string_view bytes, Access access) {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    // Beside the target, because a rename can't cross file systems. mkostemp writes the real name
    // into this text.
    std::string temporary = file.string() + ".XXXXXX";
    Descriptor output(mkostemp(temporary.data(), O_CLOEXEC));  // made for the owner only
    if (output < 0) Fail("can't write", file);
    try {
        if (access == Access::Normal && fchmod(output, 0644) != 0) Fail("can't write", file);
        while (!bytes.empty()) {
            const ssize_t count = write(output, bytes.data(), bytes.size());
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) Fail("can't write", file);
            bytes.remove_prefix(static_cast<size_t>(count));
        }
        // The bytes must be on the disk before the rename, or a crash could leave the file's name
        // with incomplete content.
        if (fsync(output) != 0 || output.Close() != 0) Fail("can't write", file);
        if (std::rename(temporary.c_str(), file.c_str()) != 0) Fail("can't write", file);
    } catch (...) {
        unlink(temporary.c_str());
        throw;
    }
}

bool Files::Exists(const Path& file) {
    std::error_code error;
    return std::filesystem::exists(file, error);
}

void Files::Delete(const Path& file) {
    if (unlink(file.c_str()) != 0 && errno != ENOENT && errno != ENOTDIR) Fail("can't delete", file);
}

void Files::SetAside(const Path& file) {
    if (!Exists(file)) return;
    const std::string name = file.string() + ".damaged";
    Path kept = name;
    // With "a.damaged" and "a.damaged2" there, the file becomes "a.damaged3".
    for (int number = 2; Exists(kept); ++number) kept = name + std::to_string(number);
    std::filesystem::rename(file, kept);
}

}  // namespace engine
