// Someone who plays along with the level, or nobody: then the role's own defaults answer.
#pragma once

template <typename Role>
class Partner {
public:
    Partner() = default;
    Partner(const Partner&) = delete;
    Partner& operator=(const Partner&) = delete;

    void Set(Role* partner) { m_partner = partner != nullptr ? partner : &m_nobody; }
    Role* operator->() const { return m_partner; }
    Role& operator*() const { return *m_partner; }

private:
    Role m_nobody;
    Role* m_partner = &m_nobody;
};
