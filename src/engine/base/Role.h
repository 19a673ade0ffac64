// A question to a higher room. The lowest room that asks declares the role, with quiet answers for the time when nobody
// has taken it; a higher room fills it:
//
//     class MapFeatures : public engine::Role<MapFeatures> {   // in map
//     public:
//         virtual bool HasTutorial() const { return false; }
//     };
//     if (MapFeatures::Current().HasTutorial()) …
//
//     class Tutorials : public MapFeatures {                   // in tutorial
//     public:
//         Tutorials() { Take(); }
//         bool HasTutorial() const override { … }
//     };
//
// The role falls back to its quiet answers when the one who has taken it is destroyed.
#pragma once

namespace engine {

template <typename Duties>
class Role {
public:
    Role() = default;
    Role(const Role&) = delete;
    Role& operator=(const Role&) = delete;
    virtual ~Role() {
        if (s_holder == this) s_holder = nullptr;
    }

    // Whoever answers now.
    static Duties& Current() {
        static Duties quiet;
        return s_holder != nullptr ? static_cast<Duties&>(*s_holder) : quiet;
    }

    // From now on this one answers.
    void Take() { s_holder = this; }
    bool IsCurrent() const { return s_holder == this; }

private:
    static inline Role* s_holder = nullptr;
};

}  // namespace engine
