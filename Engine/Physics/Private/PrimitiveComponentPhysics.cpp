#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "PhysicsEngine/PhysScene.h"
#include "Simulation/RigidBody.h"

// Simulated bodies. Velocities and settings are stored in the component's body instance, even while the component is not simulated. Forces
// and impulses have an effect only on simulated bodies.

void UPrimitiveComponent::SetSimulatePhysics(bool simulate)
{
	BodyInstance.bSimulatePhysics = simulate;
	UpdateSimulation();
}

bool UPrimitiveComponent::IsSimulatingPhysics(FName) const
{
	return BodyInstance.Rigid != nullptr;
}

void UPrimitiveComponent::UpdateSimulation()
{
	if (!BodyInstance.bSimulatePhysics && !IsSimulatingPhysics())
	{
		return;
	}
	TArray<int32> bodies;
	GetBodies(bodies);
	const bool shouldSimulate = BodyInstance.bSimulatePhysics && !bodies.IsEmpty() && BodyInstance.IsPhysicsEnabled();
	if (shouldSimulate == IsSimulatingPhysics())
	{
		return;
	}
	FPhysScene& scene = *GetWorld()->GetPhysicsScene();
	if (!shouldSimulate)
	{
		scene.StopSimulating(BodyInstance);
		return;
	}
	scene.StartSimulating(BodyInstance, bodies);
	DetachFromComponent(FDetachmentTransformRules::KeepWorldTransform);
}

void UPrimitiveComponent::GetBodies(TArray<int32>& outBodies) const
{
	if (BodyInstance.IsValidBodyInstance())
	{
		outBodies.Add(BodyInstance.Body);
	}
}

FTransform UPrimitiveComponent::GetTransformFromBodies() const
{
	return GetWorld()->GetPhysicsScene()->GetBodyTransform(BodyInstance.Body);
}

void UPrimitiveComponent::MoveBodies()
{
	if (BodyInstance.IsValidBodyInstance())
	{
		GetWorld()->GetPhysicsScene()->MoveBody(BodyInstance.Body, GetComponentTransform());
		if (BodyInstance.Rigid)
		{
			BodyInstance.Rigid->UpdateMass();
			BodyInstance.Rigid->Wake();
		}
	}
}

void UPrimitiveComponent::MoveSingleBody(FBodyInstance&, const FTransform& transform)
{
	SetWorldLocationAndRotation(transform.GetLocation(), transform.GetRotation(), false, nullptr, ETeleportType::TeleportPhysics);
}

void UPrimitiveComponent::FollowBodies()
{
	if (HasValidPhysicsState())
	{
		const FTransform transform = GetTransformFromBodies();
		SetWorldPlace(transform.GetLocation(), transform.GetRotation(), ETeleportType::TeleportPhysics,
			EUpdateTransformFlags::SkipPhysicsUpdate);
		UpdateOverlaps();
	}
}

FVector UPrimitiveComponent::GetComponentVelocity() const
{
	return IsSimulatingPhysics() ? BodyInstance.LinearVelocity : Super::GetComponentVelocity();
}

void UPrimitiveComponent::SetPhysicsLinearVelocity(FVector velocity, bool addToCurrent, FName bone)
{
	if (GetBodyInstance(bone) && !velocity.ContainsNaN())
	{
		BodyInstance.LinearVelocity = addToCurrent ? BodyInstance.LinearVelocity + velocity : velocity;
		WakeRigidBody();
	}
}

void UPrimitiveComponent::SetAllPhysicsLinearVelocity(FVector velocity, bool addToCurrent)
{
	SetPhysicsLinearVelocity(velocity, addToCurrent);
}

FVector UPrimitiveComponent::GetPhysicsLinearVelocity(FName bone) const
{
	return GetBodyInstance(bone) ? BodyInstance.LinearVelocity : FVector::ZeroVector;
}

void UPrimitiveComponent::SetPhysicsAngularVelocityInRadians(FVector velocity, bool addToCurrent, FName bone)
{
	if (GetBodyInstance(bone) && !velocity.ContainsNaN())
	{
		BodyInstance.AngularVelocity = addToCurrent ? BodyInstance.AngularVelocity + velocity : velocity;
		WakeRigidBody();
	}
}

void UPrimitiveComponent::SetPhysicsAngularVelocityInDegrees(FVector velocity, bool addToCurrent, FName bone)
{
	SetPhysicsAngularVelocityInRadians(velocity * FMath::DegreesToRadians(1.), addToCurrent, bone);
}

FVector UPrimitiveComponent::GetPhysicsAngularVelocityInRadians(FName bone) const
{
	return GetBodyInstance(bone) ? BodyInstance.AngularVelocity : FVector::ZeroVector;
}

FVector UPrimitiveComponent::GetPhysicsAngularVelocityInDegrees(FName bone) const
{
	return GetPhysicsAngularVelocityInRadians(bone) * FMath::RadiansToDegrees(1.);
}

void UPrimitiveComponent::AddImpulse(FVector impulse, FName bone, bool velocityChange)
{
	if (FRigidBody* const rigid = GetBodyInstance(bone) ? BodyInstance.Rigid : nullptr; rigid && !impulse.ContainsNaN())
	{
		rigid->ApplyImpulse(velocityChange ? impulse * rigid->GetMass() : impulse, rigid->GetCenter());
	}
}

void UPrimitiveComponent::AddImpulseAtLocation(FVector impulse, FVector location, FName bone)
{
	if (FRigidBody* const rigid = GetBodyInstance(bone) ? BodyInstance.Rigid : nullptr;
		rigid && !impulse.ContainsNaN() && !location.ContainsNaN())
	{
		rigid->ApplyImpulse(impulse, location);
	}
}

void UPrimitiveComponent::AddRadialImpulse(
	FVector origin, float radius, float strength, ERadialImpulseFalloff falloff, bool velocityChange)
{
	if (!BodyInstance.Rigid)
	{
		return;
	}
	const FVector away = BodyInstance.Rigid->GetCenter() - origin;
	const double distance = away.Size();
	if (distance <= radius)
	{
		const double share = falloff == RIF_Linear && radius > 0 ? 1 - distance / radius : 1;
		AddImpulse(away.GetSafeNormal() * (strength * share), NAME_None, velocityChange);
	}
}

void UPrimitiveComponent::AddForce(FVector force, FName bone, bool accelerationChange)
{
	if (FRigidBody* const rigid = GetBodyInstance(bone) ? BodyInstance.Rigid : nullptr; rigid && !force.ContainsNaN())
	{
		rigid->AddForce(accelerationChange ? force * rigid->GetMass() : force, rigid->GetCenter());
	}
}

void UPrimitiveComponent::SetMassOverrideInKg(FName, float kilograms, bool overrideMass)
{
	BodyInstance.MassInKgOverride = kilograms;
	BodyInstance.bOverrideMass = overrideMass;
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->UpdateMass();
	}
}

float UPrimitiveComponent::GetMass() const
{
	return BodyInstance.bOverrideMass ? BodyInstance.MassInKgOverride : float(FRigidBody::EstimateMass(Bounds.BoxExtent * 2));
}

FVector UPrimitiveComponent::GetCenterOfMass(FName) const
{
	return BodyInstance.Rigid ? BodyInstance.Rigid->GetCenter()
							  : Bounds.Origin + GetComponentQuat().RotateVector(BodyInstance.COMNudge);
}

void UPrimitiveComponent::SetCenterOfMass(FVector offset, FName)
{
	BodyInstance.COMNudge = offset;
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->UpdateMass();
	}
}

void UPrimitiveComponent::SetLinearDamping(float damping)
{
	BodyInstance.LinearDamping = damping;
}

void UPrimitiveComponent::SetAngularDamping(float damping)
{
	BodyInstance.AngularDamping = damping;
}

void UPrimitiveComponent::WakeRigidBody(FName)
{
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->Wake();
	}
}

void UPrimitiveComponent::PutRigidBodyToSleep(FName)
{
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->Sleep();
	}
}

bool UPrimitiveComponent::GetRigidBodyState(FRigidBodyState& outState, FName bone)
{
	const FBodyInstance* const body = GetBodyInstance(bone);
	if (!body || !body->IsValidBodyInstance())
	{
		return false;
	}
	const FTransform transform = body->GetBodyTransform();
	outState.Position = transform.GetLocation();
	outState.Quaternion = transform.GetRotation();
	outState.LinVel = BodyInstance.LinearVelocity;
	outState.AngVel = GetPhysicsAngularVelocityInDegrees();
	outState.Flags = BodyInstance.Rigid && BodyInstance.Rigid->IsAwake() ? 0 : FRigidBodyState::Sleeping;
	return true;
}

void UPrimitiveComponent::SetRigidBodyReplicatedTarget(FRigidBodyState& state, FName bone)
{
	const bool isSane = !state.Position.ContainsNaN() && !state.LinVel.ContainsNaN() && !state.AngVel.ContainsNaN() &&
						state.Quaternion.IsNormalized();
	if (isSane && GetBodyInstance(bone) && GetWorld())
	{
		GetWorld()->GetPhysicsScene()->SetTarget(this, bone, state);
	}
}

void UPrimitiveComponent::ApplyRigidBodyState(const FRigidBodyState& state, FName bone)
{
	if (FBodyInstance* const body = GetBodyInstance(bone); body && body->IsValidBodyInstance())
	{
		const FVector scale = body->GetBodyTransform().GetScale3D();
		body->SetBodyTransform(FTransform(state.Quaternion, state.Position, scale), ETeleportType::TeleportPhysics);
		SetPhysicsLinearVelocity(state.LinVel);
		SetPhysicsAngularVelocityInDegrees(state.AngVel);
		if ((state.Flags & FRigidBodyState::Sleeping) != 0)
		{
			PutRigidBodyToSleep();
		}
	}
}
