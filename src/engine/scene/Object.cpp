/*
 * Carries out what a handle is asked on the scene's nodes. A handle pairs a node's address with
 * the id the node had when the handle was made, and counts as existing while the two ids agree.
 * ToNode checks this and throws otherwise. Changes of the tree go on to SceneTree, while place,
 * name and layer are written into the node directly, and the setters of the place then call
 * TouchWorld. World values come from the node's World(), taken apart by the helpers at the top.
 */
#include "engine/scene/Object.h"

#include "engine/scene/DrawOrder.h"
#include "engine/scene/SceneTree.h"

namespace engine {

namespace {

// Angles whose turn has these axes; lengths and mirrored axes don't matter.
Vector3 AnglesOf(const Transform3& transform) {
    Vector3 x = transform.x, y = transform.y, z = transform.z;
    // A flat transform may lack a z axis, and the other two give one at right angles to both. A
    // missing x or y ends in no turn at all.
    if (z == Vector3{}) z = Cross(x, y);
    if (x.Length() == 0 || y.Length() == 0 || z.Length() == 0) return {};
    // Flipping x makes mirrored axes a plain turn. ScaleOf puts the same mirroring into the sign
    // of x, so the two answers belong together.
    if (Dot(x, Cross(y, z)) < 0) x = -x;
    x = x / x.Length();
    y = y / y.Length();
    z = z / z.Length();
    const float tilt = std::asin(std::clamp(-z.y, -1.0f, 1.0f));
    // Within about 0.8 degrees of straight up or down, the other two angles turn about nearly the
    // same line. The whole turn is then read from x as the second angle, and the third is 0.
    if (std::abs(z.y) > 0.9999f) return {ToDegrees(tilt), ToDegrees(std::atan2(-x.z, x.x)), 0};
    return {ToDegrees(tilt), ToDegrees(std::atan2(z.x, z.z)), ToDegrees(std::atan2(x.y, y.y))};
}

// The mirroring shows in x, whichever axis had it: a scale of (1, -1, 1) comes back as (-1, 1, 1),
// and AnglesOf adds the half turn that makes up for it.
Vector3 ScaleOf(const Transform3& transform) {
    const float mirrored = Dot(transform.x, Cross(transform.y, transform.z)) < 0 ? -1.0f : 1.0f;
    return {transform.x.Length() * mirrored, transform.y.Length(), transform.z.Length()};
}

Node* FollowPath(Node* node, std::string_view path) {
    while (true) {
        const size_t slash = path.find('/');
        // Without a slash, substr takes the rest of the path. There is no way back: if the child
        // found for "A" has no "B", then "A/B" gives null even when a sibling of the same name has
        // one.
        const int index = node->FindChild(path.substr(0, slash));
        if (index < 0) return nullptr;
        node = node->children[index];
        if (slash == std::string_view::npos) return node;
        path.remove_prefix(slash + 1);
    }
}

// Tries the whole path from this node before going down, so a direct match wins over a deeper one.
// After that, a deep match under the first child comes before a shallow one under the second.
Node* FindBelow(Node* node, std::string_view path) {
    if (Node* found = FollowPath(node, path)) return found;
    for (Node* child : node->children)
        if (!child->children.empty())
            if (Node* found = FindBelow(child, path)) return found;
    return nullptr;
}

}  // namespace

Object::Object(Node* node) : m_node(node), m_id(node == nullptr ? 0 : node->id) {}

Object Object::Create(std::string_view name, Object parent) {
    SceneTree& tree = SceneTree::Get();
    Node* parentNode = parent ? &parent.ToNode() : nullptr;
    Node* node = tree.Create(name);
    tree.Attach(*node, parentNode);
    return Object(node);
}

// Reads the node even after its object is gone, so the node's memory must outlive the handles on
// it, and its id must change when the object ends. The test for 0 keeps a handle made from a node
// without an id from matching itself.
Object::operator bool() const {
    return m_node != nullptr && m_node->id == m_id && m_id != 0;
}

bool Object::operator==(const Object& other) const {
    return *this ? m_id == other.m_id : !other;
}

Node& Object::ToNode() const {
    if (!*this) throw Error(m_node == nullptr ? "no object" : "the object has been destroyed");
    return *m_node;
}

int Object::Id() const {
    return ToNode().id;
}
const std::string& Object::Name() const {
    return ToNode().name;
}
void Object::SetName(std::string_view name) const {
    ToNode().name = name;
}
bool Object::IsActive() const {
    return ToNode().active;
}
bool Object::IsActiveInHierarchy() const {
    return ToNode().activeInHierarchy;
}
void Object::SetActive(bool active) const {
    SceneTree::Get().SetActive(ToNode(), active);
}

Object Object::Parent() const {
    return Object(ToNode().parent);
}

void Object::SetParent(Object parent, bool keepWorld) const {
    Node& node = ToNode();
    Node* parentNode = parent ? &parent.ToNode() : nullptr;
    if (parentNode == node.parent) return;
    if (parent && parent.IsBelow(*this)) throw Error("an object can't become a child of its own subtree: " + node.name);
    if (keepWorld) {
        // Must be worked out before Attach, while World() still goes by the old parent. An object
        // at (10, 0, 0) in the world gets the local position (6, 0, 0) under an unturned, unscaled
        // parent at (4, 0, 0). Angles and scale can't hold a skew, so that part is lost.
        const Transform3 local = parentNode == nullptr ? node.World() : parentNode->World().Inverse() * node.World();
        node.position = local.origin;
        node.angles = AnglesOf(local);
        node.scale = ScaleOf(local);
    }
    SceneTree::Get().Attach(node, parentNode);
}

int Object::ChildCount() const {
    return static_cast<int>(ToNode().children.size());
}

Object Object::Child(int index) const {
    const Node& node = ToNode();
    if (index < 0 || index >= static_cast<int>(node.children.size()))
        throw Error(node.name + " has no child number " + std::to_string(index));
    return Object(node.children[index]);
}

int Object::SiblingIndex() const {
    return ToNode().index;
}
void Object::SetSiblingIndex(int index) const {
    SceneTree::Get().Reorder(ToNode(), index);
}

bool Object::IsBelow(Object ancestor) const {
    const Node* wanted = ancestor ? &ancestor.ToNode() : nullptr;
    for (const Node* node = &ToNode(); node != nullptr; node = node->parent)
        if (node == wanted) return true;
    return false;
}

Object Object::Child(std::string_view path) const {
    return Object(FollowPath(&ToNode(), path));
}
Object Object::Find(std::string_view path) const {
    return Object(FindBelow(&ToNode(), path));
}

void* Object::FirstComponent(Cast cast, bool below) const {
    const auto search = [&](auto& self, const Node& node) -> void* {
        for (const ComponentPtr& component : node.components)
            if (void* found = cast(component.get())) return found;
        if (below)
            for (const Node* child : node.children)
                if (void* found = self(self, *child)) return found;
        return nullptr;
    };
    return search(search, ToNode());
}

// Walks the nodes' own lists, so `take` must not add or remove components or children on the way.
void Object::EachComponent(Cast cast, void (*take)(void*, void*), void* context) const {
    const auto walk = [&](auto& self, const Node& node) -> void {
        for (const ComponentPtr& component : node.components)
            if (void* found = cast(component.get())) take(found, context);
        for (const Node* child : node.children) self(self, *child);
    };
    walk(walk, ToNode());
}

Component* Object::AddComponent(const ComponentType& type) const {
    return SceneTree::Get().Add(ToNode(), type);
}

std::vector<Ref<Component>> Object::Components() const {
    std::vector<Ref<Component>> found;
    for (const ComponentPtr& component : ToNode().components) found.emplace_back(component.get());
    return found;
}

// The handle takes the id before Attach, so a copy that dies on being attached comes back as a
// handle equal to none.
Object Object::Clone(Object parent) const {
    Node* parentNode = parent ? &parent.ToNode() : nullptr;
    SceneTree& tree = SceneTree::Get();
    Node* copy = tree.Clone(ToNode());
    const Object object(copy);  // waking it may destroy it
    tree.Attach(*copy, parentNode);
    return object;
}

Object Object::CloneInPlace() const {
    return Clone(Parent());
}

void Object::Destroy() const {
    if (*this) SceneTree::Get().DestroyLater(*this);
}
void Object::DestroyNow() const {
    if (*this) SceneTree::Get().Destroy(*m_node);
}
// The mark goes on the root, so calling this on a descendant marks the tree it stands in.
void Object::KeepAcrossScenes() const {
    ToNode().Root().kept = true;
}

Vector3 Object::LocalPosition() const {
    return ToNode().position;
}

void Object::SetLocalPosition(const Vector3& position) const {
    Node& node = ToNode();
    if (node.position == position) return;
    node.position = position;
    node.TouchWorld();
}

void Object::SetLocalX(float x) const {
    SetLocalPosition({x, ToNode().position.y, ToNode().position.z});
}
void Object::SetLocalY(float y) const {
    SetLocalPosition({ToNode().position.x, y, ToNode().position.z});
}
void Object::SetLocalZ(float z) const {
    SetLocalPosition({ToNode().position.x, ToNode().position.y, z});
}

Vector3 Object::LocalAngles() const {
    return ToNode().angles;
}

void Object::SetLocalAngles(const Vector3& degrees) const {
    Node& node = ToNode();
    if (node.angles == degrees) return;
    node.angles = degrees;
    node.TouchWorld();
}

void Object::SetLocalAngleX(float degrees) const {
    SetLocalAngles({degrees, ToNode().angles.y, ToNode().angles.z});
}
void Object::SetLocalAngleY(float degrees) const {
    SetLocalAngles({ToNode().angles.x, degrees, ToNode().angles.z});
}
void Object::SetLocalAngleZ(float degrees) const {
    SetLocalAngles({ToNode().angles.x, ToNode().angles.y, degrees});
}

Vector3 Object::LocalScale() const {
    return ToNode().scale;
}

void Object::SetLocalScale(const Vector3& scale) const {
    Node& node = ToNode();
    if (node.scale == scale) return;
    node.scale = scale;
    node.TouchWorld();
}

void Object::SetLocalScaleX(float x) const {
    SetLocalScale({x, ToNode().scale.y, ToNode().scale.z});
}
void Object::SetLocalScaleY(float y) const {
    SetLocalScale({ToNode().scale.x, y, ToNode().scale.z});
}
void Object::SetLocalScaleZ(float z) const {
    SetLocalScale({ToNode().scale.x, ToNode().scale.y, z});
}

Vector3 Object::Position() const {
    return ToNode().World().origin;
}

// Brings the point into the parent's space: under an unturned parent at (4, 0, 0) with scale 2,
// the world's (10, 0, 0) becomes (3, 0, 0).
void Object::SetPosition(const Vector3& position) const {
    Node* parent = ToNode().parent;
    SetLocalPosition(parent == nullptr ? position : parent->World().Inverse().Apply(position));
}

// Rebuilt from the axes, so the numbers may differ from those once set: a tilt of 120 degrees
// comes back as 60 with half turns about the other two axes.
Vector3 Object::Angles() const {
    return AnglesOf(ToNode().World());
}

Vector3 Object::Scale() const {
    return ScaleOf(ToNode().World());
}
const Transform3& Object::ToWorld() const {
    return ToNode().World();
}
Vector3 Object::ToLocal(const Vector3& world) const {
    return ToNode().World().Inverse().Apply(world);
}

Layer Object::GetLayer() const {
    return ToNode().FinalLayer();
}

void Object::SetLayer(Layer layer) const {
    ToNode().layer = layer;
    DrawOrder::Get().Changed();
}

float Object::FinalAlpha() const {
    return ToNode().Alpha();
}

}  // namespace engine
