#include "Simulation/RigidBody.h"

#include "PhysicsEngine/CollisionGeometry.h"
#include "SceneBody.h"
#include "Simulation/BodySimulation.h"

void FRigidBody::UpdateMass()
{
	FTransform frame = Simulation.GetBody(Bodies[0]).Transform;
	frame.SetScale3D(FVector::OneVector);
	FBox bounds;
	for (const int32 index : Bodies)
	{
		const FSceneBody& body = Simulation.GetBody(index);
		FTransform local(frame.InverseTransformRotation(body.Transform.GetRotation()),
			frame.InverseTransformPosition(body.Transform.GetLocation()), body.Transform.GetScale3D());
		bounds += body.Geometry->GetBounds(local);
	}
	const FVector size = FVector::Max(bounds.GetSize(), FVector(1));
	const double mass = Instance.bOverrideMass ? double(Instance.MassInKgOverride) : EstimateMass(size);
	InverseMass = 1 / FMath::Max(mass, 0.001);
	const FVector squared = size * size;
	InverseInertia = FVector(12 * InverseMass) / FVector(squared.Y + squared.Z, squared.Z + squared.X, squared.X + squared.Y);
	SmallestExtent = size.GetMin() / 2;
	SetRotation(frame.GetRotation());
	Center = frame.TransformPosition(bounds.GetCenter() + Instance.COMNudge);
}

void FRigidBody::SetRotation(const FQuat& rotation)
{
	Rotation = rotation;
	Axes[0] = rotation.GetAxisX();
	Axes[1] = rotation.GetAxisY();
	Axes[2] = rotation.GetAxisZ();
}

double FRigidBody::EstimateMass(const FVector& size)
{
	// Density of water, in kg per cubic cm.
	constexpr double Density = 0.001;
	return size.X * size.Y * size.Z * Density;
}

double FRigidBody::GetEase(const FVector& place, const FVector& direction) const
{
	const FVector lever = (place - Center) ^ direction;
	return InverseMass + (ResistTurn(lever) | lever);
}

void FRigidBody::Sleep(TArrayView<const FVector> places)
{
	if (IsAwake())
	{
		Simulation.Sleep(*this, places);
	}
}

void FRigidBody::Wake()
{
	Simulation.Wake(*this);
}

FVector FRigidBody::ResistTurn(const FVector& torque) const
{
	return Axes[0] * ((Axes[0] | torque) * InverseInertia.X) + Axes[1] * ((Axes[1] | torque) * InverseInertia.Y) +
		   Axes[2] * ((Axes[2] | torque) * InverseInertia.Z);
}

void FRigidBody::ApplyImpulse(const FVector& impulse, const FVector& place)
{
	Instance.LinearVelocity += impulse * InverseMass;
	Instance.AngularVelocity += ResistTurn((place - Center) ^ impulse);
	Wake();
}

void FRigidBody::AddForce(const FVector& force, const FVector& place)
{
	Force += force;
	Torque += (place - Center) ^ force;
	Wake();
}
