#include "physics/loose_body.h"

#include "core/data_registry.h"
#include "physics/physics_world.h"

namespace corvanta {

LooseBody::LooseBody(StringRef name, f32 pieceMass, ContactKind contactKind)
    : RigidBody(name), kind(contactKind), world(g_physicsWorld), pieceKey(name.hash()) {
    mass = pieceMass;
    DataRegistry::Publish(pieceKey, &piece, sizeof piece);
    if (world)
        world->looseBodies.push_back(this);
}

LooseBody::~LooseBody() {
    DataRegistry::Withdraw(pieceKey);
    if (world)
        std::erase(world->looseBodies, this);
}

void LooseBody::SubStep(f32) {}

}  // namespace corvanta
