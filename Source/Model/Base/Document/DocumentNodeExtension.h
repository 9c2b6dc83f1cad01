#pragma once

#include "Model/Base/Document/ChangeFlags.h"

#include <cstdint>

namespace Model::Base {

class DocumentNode;

/// Something that another subsystem hangs on a node, and finds there again by its kind: above all what draws
/// the node. Its creator owns it.
class DocumentNodeExtension {
public:
    enum class Kind : uint32_t {
        MotionFixture = 2,
        ProjectRenderer = 3,
        Body = 4,
        LightSources = 5,
        PlotSymbol = 6,
        Annotation = 7,
        Billboard = 8,
        ReflectionPlane = 9,
        SmokeBox = 10,
        EnvironmentLight = 11,
        PlanPiece = 12,
    };

    explicit DocumentNodeExtension(Kind kind) : kind_(kind) {}

    Kind GetKind() const { return kind_; }

    /// The node is detached or destroyed, and has dropped its extensions: forget it.
    virtual void OnNodeReleased(DocumentNode& node) = 0;
    virtual void OnNodeChanged(DocumentNode& node, uint32_t propertyId, bool byUndo) = 0;
    /// A node anywhere below the extended one has changed.
    virtual void OnChildChanged(DocumentNode& child, uint32_t propertyId, bool byUndo) = 0;
    virtual void OnReferencedNodeChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                         ChangeFlags flags) = 0;

protected:
    ~DocumentNodeExtension() = default;

private:
    const Kind kind_;
};

} // namespace Model::Base
