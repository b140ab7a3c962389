#include "Simulation/BodySimulation.h"

#include "Collision/BodyTree.h"
#include "Collision/Ground.h"
#include "CollisionQueryParams.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/HitResult.h"
#include "GameFramework/Actor.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"
#include "SceneBody.h"
#include "Simulation/Contacts.h"

// Each step: gravity and forces change the speeds; wherever bodies touch, or would within the step, impulses keep them apart; then
// they move. The impulses hang on each other, so they are worked out a few times in turn.

namespace
{
	constexpr float LongestStep = 1.f / 60;
	constexpr int32 MaxSteps = 6;
	constexpr int32 Iterations = 10;
	/** Bodies so near to each other count as touching. */
	constexpr double Margin = 2;
	/** So deep they may reach into each other, so that they go on touching. */
	constexpr double AllowedDepth = 0.1;
	constexpr double Friction = 0.7;
	/** What rolls slows down by so much, in radians a second for each second. */
	constexpr double RollingResistance = 4;

	constexpr double RestingSpeed = 4;
	constexpr double RestingSpin = 0.1;
	constexpr float TimeToSleep = 0.5f;
	/** Whatever is struck faster than this wakes. */
	constexpr double WakingSpeed = 10;

	/** Whether two solid things stop each other. */
	bool DoCollide(const FBodyInstance& first, const FBodyInstance& second)
	{
		return second.IsPhysicsEnabled() && first.GetResponseToChannel(second.GetObjectType()) == ECR_Block &&
			   second.GetResponseToChannel(first.GetObjectType()) == ECR_Block;
	}
}

// Contacts

double FContactConstraint::GetSpeed(const FVector& direction) const
{
	FVector velocity = First->GetVelocityAt(FirstArm);
	if (Second)
	{
		velocity -= Second->GetVelocityAt(SecondArm);
	}
	return velocity | direction;
}

void FContactConstraint::Apply(const FVector& impulse) const
{
	First->Instance.LinearVelocity += impulse * First->InverseMass;
	First->Instance.AngularVelocity += First->ResistTurn(FirstArm ^ impulse);
	if (Second)
	{
		Second->Instance.LinearVelocity -= impulse * Second->InverseMass;
		Second->Instance.AngularVelocity -= Second->ResistTurn(SecondArm ^ impulse);
	}
}

void FContactConstraint::Prepare()
{
	const FVector& normal = Directions[0];
	Directions[1] = (normal ^ (FMath::Abs(normal.Z) < 0.9 ? FVector::UpVector : FVector::ForwardVector)).GetSafeNormal();
	Directions[2] = normal ^ Directions[1];
	for (int32 i = 0; i < 3; ++i)
	{
		const auto getEase = [&](const FRigidBody& rigid, const FVector& arm)
		{ return rigid.InverseMass + ((rigid.ResistTurn(arm ^ Directions[i]) ^ arm) | Directions[i]); };
		Masses[i] = 1 / (getEase(*First, FirstArm) + (Second ? getEase(*Second, SecondArm) : 0));
	}
}

void FContactConstraint::Solve(double deltaSeconds)
{
	const double hold = Friction * Impulses[0];
	for (int32 i = 1; i < 3; ++i)
	{
		const double wanted = FMath::Clamp(Impulses[i] - GetSpeed(Directions[i]) * Masses[i], -hold, hold);
		Apply(Directions[i] * (wanted - Impulses[i]));
		Impulses[i] = wanted;
	}
	const double allowed = FMath::Max(Gap, 0.) / deltaSeconds;
	const double wanted = FMath::Max(Impulses[0] - (GetSpeed(Directions[0]) + allowed) * Masses[0], 0.);
	Apply(Directions[0] * (wanted - Impulses[0]));
	Impulses[0] = wanted;
}

void FContactConstraint::PushApart() const
{
	constexpr double Share = 0.3;
	constexpr double Farthest = 10;
	const double between = (First->Push - (Second ? Second->Push : FVector::ZeroVector)) | Directions[0];
	const double missing = FMath::Min((-Gap - AllowedDepth) * Share, Farthest) - between;
	if (missing > 0)
	{
		const double firstShare = Second ? First->InverseMass / (First->InverseMass + Second->InverseMass) : 1;
		First->Push += Directions[0] * (missing * firstShare);
		if (Second)
		{
			Second->Push -= Directions[0] * (missing * (1 - firstShare));
		}
	}
}

// Who takes part

FBodySimulation::~FBodySimulation()
{
	for (FRigidBody* const rigid : All)
	{
		rigid->Instance.Rigid = nullptr;
		delete rigid;
	}
}

const FSceneBody& FBodySimulation::GetBody(int32 index) const
{
	return Scene.Bodies[index];
}

void FBodySimulation::Add(FBodyInstance& instance, TArrayView<const int32> bodies)
{
	check(!instance.Rigid);
	FRigidBody* const rigid = new FRigidBody(*this, instance, bodies);
	instance.Rigid = rigid;
	All.Add(rigid);
	rigid->UpdateMass();
	if (instance.bStartAwake)
	{
		Wake(*rigid);
	}
}

void FBodySimulation::Remove(FBodyInstance& instance)
{
	if (FRigidBody* const rigid = instance.Rigid)
	{
		if (rigid->IsAwake())
		{
			Awake[rigid->AwakeIndex] = nullptr;
		}
		Constraints.RemoveAll(
			[rigid](const FContactConstraint& contact) { return contact.First == rigid || contact.Second == rigid; });
		All.Remove(rigid);
		instance.Rigid = nullptr;
		delete rigid;
	}
}

void FBodySimulation::Wake(FRigidBody& rigid)
{
	rigid.RestingTime = 0.f;
	if (!rigid.IsAwake())
	{
		rigid.Push = FVector::ZeroVector;
		rigid.AwakeIndex = Awake.Add(&rigid);
		rigid.Supports.Reset();
	}
}

void FBodySimulation::WakeWhatRestsOn(int32 body)
{
	for (FRigidBody* const rigid : All)
	{
		if (rigid->Supports.Contains(body))
		{
			Wake(*rigid);
		}
	}
}

void FBodySimulation::Sleep(FRigidBody& rigid)
{
	rigid.Instance.LinearVelocity = FVector::ZeroVector;
	rigid.Instance.AngularVelocity = FVector::ZeroVector;
	Awake[rigid.AwakeIndex] = nullptr;
	rigid.AwakeIndex = INDEX_NONE;
	for (const FContactConstraint& contact : Constraints)
	{
		if (contact.First == &rigid || contact.Second == &rigid)
		{
			// The pair is told from one side, but both lie on each other
			const int32 support = contact.First == &rigid ? contact.Other : contact.First->Bodies[0];
			rigid.Supports.AddUnique(support);
			Scene.Bodies[support].IsSupport = true;
		}
	}
}

// The step

void FBodySimulation::Step(float deltaSeconds, double gravityZ)
{
	Awake.RemoveAll([](const FRigidBody* rigid) { return !rigid; });
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		Awake[i]->AwakeIndex = i;
	}
	if (Awake.IsEmpty() || deltaSeconds <= 0)
	{
		return;
	}
	const int32 steps = FMath::Clamp(FMath::CeilToInt(deltaSeconds / LongestStep - 0.01f), 1, MaxSteps);
	const double time = double(deltaSeconds) / steps;
	for (int32 step = 0; step < steps; ++step)
	{
		for (FRigidBody* const rigid : Awake)
		{
			FBodyInstance& body = rigid->Instance;
			const FVector gravity(0, 0, body.bEnableGravity ? gravityZ : 0);
			body.LinearVelocity += (gravity + rigid->Force * rigid->InverseMass) * time;
			body.AngularVelocity += rigid->ResistTurn(rigid->Torque) * time;
			body.LinearVelocity *= FMath::Exp(-FMath::Max(double(body.LinearDamping), 0.) * time);
			body.AngularVelocity *= FMath::Exp(-FMath::Max(double(body.AngularDamping), 0.) * time);
			if (rigid->IsTouching)
			{
				const double spin = body.AngularVelocity.Size();
				body.AngularVelocity = body.AngularVelocity.GetSafeNormal() * FMath::Max(spin - RollingResistance * time, 0.);
			}
		}
		Constraints.Reset();
		// Whoever is struck wakes on the way, and takes part
		for (int32 i = 0; i < Awake.Num(); ++i)
		{
			FindContacts(*Awake[i], time);
		}
		for (int32 iteration = 0; iteration < Iterations; ++iteration)
		{
			for (FContactConstraint& contact : Constraints)
			{
				contact.Solve(time);
			}
		}
		for (const FContactConstraint& contact : Constraints)
		{
			contact.PushApart();
		}
		// What moves may wake what lies on it
		for (int32 i = 0; i < Awake.Num(); ++i)
		{
			Move(*Awake[i], time);
		}
	}

	TArray<TWeakObjectPtr<UPrimitiveComponent>> moved;
	for (FRigidBody* const rigid : Awake)
	{
		rigid->Force = FVector::ZeroVector;
		rigid->Torque = FVector::ZeroVector;
		moved.Add(rigid->Instance.GetWeakOwnerComponent());
	}
	PutToSleep(deltaSeconds);
	// Last, since listeners to overlaps may do anything
	for (const TWeakObjectPtr<UPrimitiveComponent>& component : moved)
	{
		if (component.IsValid())
		{
			component->FollowBodies();
		}
	}
}

void FBodySimulation::PutToSleep(float deltaSeconds)
{
	for (FRigidBody* const rigid : Awake)
	{
		const FBodyInstance& body = rigid->Instance;
		const bool isStill = rigid->IsTouching && body.LinearVelocity.SizeSquared() < RestingSpeed * RestingSpeed &&
							 body.AngularVelocity.SizeSquared() < RestingSpin * RestingSpin;
		rigid->RestingTime = isStill ? rigid->RestingTime + deltaSeconds : 0.f;
		rigid->MaySleep = rigid->RestingTime > TimeToSleep;
	}
	// What leans on each other falls asleep together
	for (bool hasChanged = true; hasChanged;)
	{
		hasChanged = false;
		for (const FContactConstraint& contact : Constraints)
		{
			if (contact.Second && contact.First->MaySleep != contact.Second->MaySleep)
			{
				contact.First->MaySleep = contact.Second->MaySleep = false;
				hasChanged = true;
			}
		}
	}
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		if (Awake[i]->MaySleep)
		{
			Sleep(*Awake[i]);
		}
	}
}

void FBodySimulation::FindContacts(FRigidBody& rigid, double deltaSeconds)
{
	rigid.IsTouching = false;
	rigid.Push = FVector::ZeroVector;
	for (const int32 index : rigid.Bodies)
	{
		const FSceneBody& body = GetBody(index);
		if (!body.Instance->IsPhysicsEnabled())
		{
			continue;
		}
		const double margin = Margin + rigid.Instance.LinearVelocity.Size() * deltaSeconds;
		Scene.Tree->ForEachIn(body.Geometry->GetBounds(body.Transform).ExpandBy(margin),
			[&](int32 otherIndex)
			{
				const FSceneBody& other = GetBody(otherIndex);
				if (other.Instance->GetOwnerActor() == body.Instance->GetOwnerActor() ||
					!DoCollide(*body.Instance, *other.Instance))
				{
					return true;
				}
				FRigidBody* second = other.Instance->GetWhole().Rigid;
				if (second && second->IsAwake() && second->AwakeIndex < rigid.AwakeIndex)
				{
					// The other has told already
					return true;
				}
				const FHeightField* const ground = other.Geometry->GetHeightField();
				for (const FCollisionPart& part : body.Geometry->GetParts())
				{
					FPosedHull hull;
					const FConvex solid(part, body.Transform, hull);
					FContacts contacts;
					if (ground)
					{
						ForEachTriangleIn(solid.GetBounds().ExpandBy(margin), *ground, other.Transform,
							[&](const FConvex& triangle, const FVector& normal)
							{
								if (FindGroundContacts(solid, triangle, normal, margin, contacts))
								{
									AddContacts(rigid, nullptr, otherIndex, contacts);
								}
							});
					}
					for (const FCollisionPart& otherPart : other.Geometry->GetParts())
					{
						FPosedHull otherHull;
						if (::FindContacts(solid, FConvex(otherPart, other.Transform, otherHull), margin, contacts))
						{
							AddContacts(rigid, second, otherIndex, contacts);
						}
					}
				}
				return true;
			});
	}
}

void FBodySimulation::AddContacts(FRigidBody& rigid, FRigidBody* second, int32 other, const FContacts& contacts)
{
	for (const FContacts::FPoint& point : contacts.Points)
	{
		FContactConstraint contact;
		contact.First = &rigid;
		contact.Second = second;
		contact.Other = other;
		contact.Directions[0] = contacts.Normal;
		contact.FirstArm = point.Place - rigid.Center;
		contact.SecondArm = second ? point.Place - second->Center : FVector::ZeroVector;
		contact.Gap = point.Gap;
		if (second && !second->IsAwake())
		{
			const bool isStruck = (rigid.GetVelocityAt(contact.FirstArm) | contacts.Normal) < -WakingSpeed && point.Gap < Margin;
			if (isStruck)
			{
				Wake(*second);
			}
			else
			{
				contact.Second = nullptr;
			}
		}
		contact.Prepare();
		Constraints.Add(contact);
		if (point.Gap < Margin)
		{
			rigid.IsTouching = true;
			if (second)
			{
				second->IsTouching = true;
			}
		}
	}
}

void FBodySimulation::Move(FRigidBody& rigid, double deltaSeconds)
{
	const FVector velocity = rigid.Instance.LinearVelocity;
	const FVector spin = rigid.Instance.AngularVelocity;
	FVector way = velocity * deltaSeconds;
	if (way.SizeSquared() > FMath::Square(rigid.SmallestExtent))
	{
		// So fast that it could be through a wall before it touches it
		const FBodyInstance& body = *GetBody(rigid.Bodies[0]).Instance;
		FCollisionQueryParams params(NAME_None, false, body.GetOwnerActor());
		params.bFindInitialOverlaps = false;
		FHitResult hit;
		if (Scene.SweepSingle(hit, {FCollisionPart(FCollisionShape::MakeSphere(float(rigid.SmallestExtent / 2)))},
				FTransform(rigid.Center), rigid.Center + way,
				FCollisionFilter(body.GetObjectType(), body.GetResponseToChannels()), params))
		{
			way *= hit.Time;
		}
	}
	way += rigid.Push;

	const double angle = spin.Size() * deltaSeconds;
	const FQuat turn = angle > 1e-9 ? FQuat(spin.GetSafeNormal(), angle) : FQuat::Identity;
	for (const int32 index : rigid.Bodies)
	{
		FTransform transform = GetBody(index).Transform;
		transform.SetLocation(rigid.Center + way + turn.RotateVector(transform.GetLocation() - rigid.Center));
		transform.SetRotation((turn * transform.GetRotation()).GetNormalized());
		Scene.MoveBody(index, transform);
	}
	rigid.Center += way;
	rigid.Rotation = (turn * rigid.Rotation).GetNormalized();
}
