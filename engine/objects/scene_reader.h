// Reads the text of one designer file into nodes, components and data assets.
#pragma once
#include "engine/objects/library.h"
#include "engine/objects/reader.h"

namespace engine {

class SceneReader final : public Reader {
public:
    SceneReader(Library& library, std::filesystem::path file) : library_(library), file_(std::move(file)) {}

    void ReadScene(Node& top, const Value& text);
    std::unique_ptr<Object> ReadAsset(const Value& text);

    // Reads into a living copy of the file's tree what differs between two texts, except for what the overrides (other
    // texts that changed this copy) mention. False when something was added or removed, which only new copies show.
    // Says nothing about problems: reading the template told them already.
    bool ReadChanges(Node& top, const Value& before, const Value& after, const std::vector<const Value*>& overrides);

    void Report(int line, const std::string& message) override;
    void ReportUnknown(const Value& member, std::string_view className, const std::string& hint) override;
    void ReadObject(void* to, const Kind&, const Value&) override;

private:
    struct Part {  // an object whose fields are read once all nodes are there
        Object* object;
        const Value* text;
        Node* node;
    };

    void Build(Node&, const Value& text);
    void CopyTemplate(Node&, const Value& use);
    void BuildComponent(Node&, const Value& text, size_t number);
    void ReadNodeField(Node&, const Value&);
    void Fill(const Part&);
    void BindByName(const Part&);
    bool ReadNodeChanges(Node&, const Value& before, const Value& after, const std::vector<const Value*>& overrides);
    bool ReadComponentChanges(Component&, const Value* before, const Value& after,
                              const std::vector<const Value*>& overrides);

    void ReadOwned(void* to, const Kind&, const Value&);
    void ReadAssetName(void* to, const Kind&, const Value&);
    void ReadReference(void* to, const Kind&, const Value&);
    const Class* FindClass(const Value& named);

    enum class IfMissing { Report, Accept };
    Node* FindNode(const std::string& path, int line, IfMissing);
    void ReportMissingNode(const std::string& path, int line);
    void CollectNodes(Node&);
    bool Matches(const Node&, std::string_view path) const;
    bool IsInsideTemplate(const Node&) const;
    std::string PathOf(const Node&) const;

    Library& library_;
    std::filesystem::path file_;
    std::vector<Part> parts_;
    Node* top_ = nullptr;  // none for a data asset
    std::vector<Node*> nodes_;
    Node* near_ = nullptr;  // the node whose component is being read
    bool quiet_ = false;
};

// Sets a reference to the object itself or, when it is a node, to the component of the wanted type on it.
bool SetTarget(void* to, const Kind&, Object* target, const std::shared_ptr<const void>& owner);

// In the text of a node "Text { ... }" is a component, "node title { ... }" a child, and the rest are its fields.
bool NamesComponent(const Value&);
bool NamesChild(const Value&);
// The second "node row" of a text is the second child called so; likewise for components.
size_t NumberOf(const Value& entry, const Value& inText);
Node* FindChild(const Node&, const Value& entry, size_t number);
Component* FindComponent(const Node&, const Class*, size_t number);

}  // namespace engine
