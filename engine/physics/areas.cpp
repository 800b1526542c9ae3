#include "engine/physics/areas.h"

#include <box2d/box2d.h>

#include <deque>
#include <unordered_map>

#include "engine/async/service.h"

template struct engine::Registered<engine::Collider>;
template struct engine::Registered<engine::Area>;

namespace engine {

class AreaWorld : public Owner, b2ContactListener {
public:
    AreaWorld() {
        world_.SetContactListener(this);
        Frames().On(Stage::FixedStep).Add(*this, [this] { Step(); });
    }

    void Add(Collider& collider) {
        b2BodyDef body;
        // Only pairs with a moving body are looked at: so areas do not meet areas.
        body.type = dynamic_cast<Area*>(&collider) ? b2_staticBody : b2_dynamicBody;
        body.allowSleep = false;
        body.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
        collider.body_ = world_.CreateBody(&body);
        colliders_.push_back(&collider);
        collider.place_ = mat4(0);
        ++step_;
        Place(collider);
    }

    void Remove(Collider& collider) {
        std::erase(colliders_, &collider);
        if (colliders_.empty()) places_.clear();
        world_.DestroyBody(std::exchange(collider.body_, nullptr));  // ends its contacts
        Tell();
    }

private:
    struct Contact {
        Ref<Area> area;
        Ref<Collider> collider;
        bool operator==(const Contact&) const = default;
    };

    void Step() {
        ++step_;
        for (Collider* collider : colliders_) Place(*collider);
        world_.Step(float(FrameLoop::fixedStep), 0, 0);
        for (auto& contact : contacts_) news_.push_back({contact, true});
        Tell();
    }

    // Handlers may switch colliders off, which makes more news.
    void Tell() {
        if (std::exchange(telling_, true)) return;
        while (!news_.empty()) {
            auto [contact, inside] = news_.front();
            news_.pop_front();
            if (!contact.area || !contact.collider) continue;
            if (!inside)
                contact.area->Left.Raise(*contact.collider);
            else if (std::ranges::find(contacts_, contact) != contacts_.end())
                contact.area->Inside.Raise(*contact.collider);
        }
        telling_ = false;
    }

    static std::array<float, 7> Sizes(const Collider& c) {
        return {c.radius, c.size.x, c.size.y, c.edgeStart.x, c.edgeStart.y, c.edgeEnd.x, c.edgeEnd.y};
    }

    // Colliders share most of the nodes above them, so each of those is placed once in a step.
    const mat4& PlaceOf(const Node& node) {
        KnownPlace& known = places_[&node];
        if (known.step != step_) {
            known.place = node.Parent() ? PlaceOf(*node.Parent()) * node.ToParent() : node.ToParent();
            known.step = step_;
        }
        return known.place;
    }

    void Place(Collider& collider) {
        const mat4 place = PlaceOf(collider.GetNode());
        const auto sizes = Sizes(collider);
        if (place == collider.place_ && collider.form == collider.placedForm_ && sizes == collider.placedSizes_) return;
        collider.place_ = place;
        collider.placedForm_ = collider.form;
        collider.placedSizes_ = sizes;

        const vec2 right(place[0]), up(place[1]);
        const vec2 scale(glm::length(right), glm::length(up));
        b2Body& body = *collider.body_;
        if (b2Fixture* old = body.GetFixtureList(); !old || old->GetType() != TypeOf(collider.form)) {
            if (old) body.DestroyFixture(old);
            b2CircleShape circle;
            b2PolygonShape box;
            box.SetAsBox(1, 1);
            b2EdgeShape edge;
            edge.SetTwoSided({0, 0}, {1, 0});
            b2FixtureDef fixture;
            fixture.isSensor = true;
            fixture.shape = collider.form == Collider::Form::Circle ? static_cast<b2Shape*>(&circle)
                            : collider.form == Collider::Form::Box  ? static_cast<b2Shape*>(&box)
                                                                    : &edge;
            body.CreateFixture(&fixture);
        }
        b2Shape* shape = body.GetFixtureList()->GetShape();
        auto point = [&](vec2 p) { return b2Vec2(p.x * scale.x, p.y * scale.y); };
        constexpr float least = 1e-3f;  // Box2D knows no empty boxes
        if (collider.form == Collider::Form::Circle)
            shape->m_radius = collider.radius * std::max(scale.x, scale.y);
        else if (collider.form == Collider::Form::Box)
            static_cast<b2PolygonShape*>(shape)->SetAsBox(std::max(collider.size.x * scale.x / 2, least),
                                                          std::max(collider.size.y * scale.y / 2, least));
        else
            static_cast<b2EdgeShape*>(shape)->SetTwoSided(point(collider.edgeStart), point(collider.edgeEnd));
        body.SetTransform({place[3].x, place[3].y}, std::atan2(right.y, right.x));
    }
    static b2Shape::Type TypeOf(Collider::Form form) {
        return form == Collider::Form::Circle ? b2Shape::e_circle
               : form == Collider::Form::Box  ? b2Shape::e_polygon
                                              : b2Shape::e_edge;
    }

    static Contact ContactOf(b2Contact& contact) {
        auto collider = [](b2Fixture* fixture) {
            return reinterpret_cast<Collider*>(fixture->GetBody()->GetUserData().pointer);
        };
        Collider *a = collider(contact.GetFixtureA()), *b = collider(contact.GetFixtureB());
        if (auto* area = dynamic_cast<Area*>(a)) return {area, b};
        return {dynamic_cast<Area*>(b), a};
    }
    // Called while Box2D must not be changed, so the news are told later.
    void BeginContact(b2Contact* contact) override {
        if (Contact c = ContactOf(*contact); c.area) contacts_.push_back(c);
    }
    void EndContact(b2Contact* contact) override {
        Contact c = ContactOf(*contact);
        if (!c.area) return;
        std::erase(contacts_, c);
        news_.push_back({c, false});
    }

    struct KnownPlace {
        uint64_t step = 0;
        mat4 place{1};
    };
    std::unordered_map<const Node*, KnownPlace> places_;  // in the world
    uint64_t step_ = 0;

    b2World world_{{0, 0}};
    std::vector<Collider*> colliders_;
    std::vector<Contact> contacts_;
    std::deque<std::pair<Contact, bool>> news_;  // true: inside
    bool telling_ = false;
};

void Collider::Fields(FieldList& f) {
    FIELDS(f, form, radius, size, edgeStart, edgeEnd);
}
void Collider::OnEnable() {
    Service<AreaWorld>().Add(*this);
}
void Collider::OnDisable() {
    Service<AreaWorld>().Remove(*this);
}

}  // namespace engine
