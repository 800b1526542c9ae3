// Draws the graphic beside it with a changed copy of its material. All that want the same change of the same material
// share one copy, and so a draw.
#pragma once
#include "engine/ui/graphic.h"

namespace Durazi {

// `Modifications` say what is changed. They can be compared.
template <class Modifications>
class MaterialModifierBase : public engine::Component, public engine::MaterialModifier {
public:
    const engine::Material& ModifyMaterial(const engine::Material& base) override {
        auto modifications = GetModifications();
        auto entry = MaterialCache::FindEntry(base, modifications);
        if (!entry) {
            entry = std::make_shared<typename MaterialCache::Entry>(base, std::move(modifications), base);
            ApplyModifications(entry->modifications, entry->modifiedMat);
            MaterialCache::entries.push_back(entry);
        }
        currEntry_ = std::move(entry);
        return currEntry_->modifiedMat;
    }
    void OnDisable() override { currEntry_.reset(); }

    static size_t CountMaterials() { return size_t(std::ranges::count(MaterialCache::entries, false, &Weak::expired)); }

protected:
    virtual Modifications GetModifications() const = 0;
    virtual void ApplyModifications(const Modifications&, engine::Material& copy) const = 0;

private:
    struct MaterialCache {  // an entry lives as long as somebody holds it
        struct Entry {
            engine::Ref<const engine::Material> baseMat;  // not just its address, which another one may get
            Modifications modifications;
            engine::Material modifiedMat;
        };
        static std::shared_ptr<Entry> FindEntry(const engine::Material& base, const Modifications& modifications) {
            std::erase_if(entries, [](auto& entry) { return entry.expired(); });
            for (auto& known : entries)
                if (auto entry = known.lock(); entry->baseMat.Get() == &base && entry->modifications == modifications)
                    return entry;
            return nullptr;
        }
        static inline std::vector<std::weak_ptr<Entry>> entries;
    };
    using Weak = std::weak_ptr<typename MaterialCache::Entry>;

    std::shared_ptr<typename MaterialCache::Entry> currEntry_;
};

struct RenderQueueSpecification {
    int queueNumber = engine::Material::transparent;
    void Fields(engine::FieldList& f) { FIELDS(f, queueNumber); }
    bool operator==(const RenderQueueSpecification&) const = default;
};
class RenderQueueModifier final : public MaterialModifierBase<RenderQueueSpecification> {
public:
    RenderQueueSpecification spec;
    void Fields(engine::FieldList&) override;

private:
    RenderQueueSpecification GetModifications() const override { return spec; }
    void ApplyModifications(const RenderQueueSpecification&, engine::Material& copy) const override;
};

}  // namespace Durazi
