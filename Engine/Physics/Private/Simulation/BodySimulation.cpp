#include "Simulation/BodySimulation.h"

#include "Collision/BodyTree.h"
#include "Collision/Ground.h"
#include "CollisionQueryParams.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/HitResult.h"
#include "GameFramework/Actor.h"
#include "HAL/PlatformTime.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"
#include "SceneBody.h"
#include "Simulation/Contacts.h"

// Each step applies gravity and forces, then impulses that push touching bodies apart. Then it moves the bodies. The impulses depend on
// each other, so they are computed in several iterations, starting with those of the previous step.

namespace
{
	/** Maximum duration of a step, in seconds. Slightly above 1/60, so that a frame of 1/60 s always takes one step. */
	constexpr double LongestStep = 1 / 59.5;
	/** Maximum number of steps in a frame. In frames above half a second, the simulation is slower than real time. */
	constexpr int32 MaxSteps = 30;
	constexpr int32 Rounds = 10;
	/** Maximum distance at which bodies count as touching, in cm. */
	constexpr double Margin = 2;
	/** Deceleration of rolling bodies, in cm per second squared. */
	constexpr double RollingResistance = 100;

	constexpr double RestingSpeed = 4;
	constexpr double RestingSpin = 0.1;
	constexpr float TimeToSleep = 0.5f;

	const FCollisionResponseContainer Nothing(ECR_Ignore);

	/** Returns true if the two bodies block each other. */
	bool DoCollide(const FBodyInstance& first, const FBodyInstance& second)
	{
		return second.IsPhysicsEnabled() && first.GetResponseToChannel(second.GetObjectType()) == ECR_Block &&
			   second.GetResponseToChannel(first.GetObjectType()) == ECR_Block;
	}
}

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
	rigid->Index = All.Add(rigid);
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
		Wake(*rigid);
		Awake[rigid->AwakeIndex] = nullptr;
		All.RemoveAtSwap(rigid->Index);
		if (All.IsValidIndex(rigid->Index))
		{
			All[rigid->Index]->Index = rigid->Index;
		}
		instance.Rigid = nullptr;
		delete rigid;
	}
}

void FBodySimulation::Wake(FRigidBody& rigid)
{
	rigid.RestingTime = 0.f;
	if (!rigid.IsAwake())
	{
		rigid.AwakeIndex = Awake.Add(&rigid);
		rigid.Push = FVector::ZeroVector;
		rigid.FirstContact = 0;
		rigid.ContactCount = 0;
		for (const int32 support : rigid.Supports)
		{
			if (TArray<FRigidBody*>* const sleepers = Sleepers.Find(support))
			{
				sleepers->Remove(&rigid);
			}
		}
		rigid.Supports.Reset();
	}
}

void FBodySimulation::WakeBodiesOn(int32 body)
{
	TArray<FRigidBody*> sleepers;
	Sleepers.RemoveAndCopyValue(body, sleepers);
	for (FRigidBody* const rigid : sleepers)
	{
		Wake(*rigid);
	}
}

void FBodySimulation::Sleep(FRigidBody& rigid, TArrayView<const FVector> places)
{
	for (const FContactConstraint& contact : Constraints)
	{
		if (contact.First == &rigid)
		{
			AddSupport(rigid, contact.SecondBody);
		}
		else if (contact.Second == &rigid)
		{
			AddSupport(rigid, contact.FirstBody);
		}
	}
	for (const FVector& place : places)
	{
		Scene.Tree->ForEachIn(FBox(place, place).ExpandBy(Margin), false,
			[&](int32 body)
			{
				const FBodyInstance& other = *GetBody(body).Instance;
				if (other.GetOwnerActor() != rigid.Instance.GetOwnerActor() &&
					DoCollide(*GetBody(rigid.Bodies[0]).Instance, other))
				{
					AddSupport(rigid, body);
				}
				return true;
			});
	}
	Rest(rigid);
}

void FBodySimulation::Rest(FRigidBody& rigid)
{
	rigid.Instance.LinearVelocity = FVector::ZeroVector;
	rigid.Instance.AngularVelocity = FVector::ZeroVector;
	// Otherwise, the forces of all frames in which the body is put to sleep again would act at once when it moves.
	rigid.Force = FVector::ZeroVector;
	rigid.Torque = FVector::ZeroVector;
	Awake[rigid.AwakeIndex] = nullptr;
	rigid.AwakeIndex = INDEX_NONE;
}

void FBodySimulation::AddSupport(FRigidBody& rigid, int32 body)
{
	if (!rigid.Supports.Contains(body))
	{
		rigid.Supports.Add(body);
		Sleepers.FindOrAdd(body).Add(&rigid);
		Scene.Bodies[body].IsSupport = true;
	}
}

void FBodySimulation::Step(float deltaSeconds, double gravityZ, double longestRealTime)
{
	if (deltaSeconds <= 0)
	{
		return;
	}
	const int32 steps = FMath::CeilToInt(deltaSeconds / LongestStep);
	StepSeconds = steps > MaxSteps ? LongestStep : double(deltaSeconds) / steps;
	GravityZ = gravityZ;
	const double end = FPlatformTime::Seconds() + longestRealTime;
	int32 madeSteps = 0;
	do
	{
		CompactAwake();
		MakeStep();
		++madeSteps;
	} while (madeSteps < FMath::Min(steps, MaxSteps) && FPlatformTime::Seconds() < end);

	Moved.Reset();
	for (FRigidBody* const rigid : Awake)
	{
		rigid->Force = FVector::ZeroVector;
		rigid->Torque = FVector::ZeroVector;
		Moved.Add(rigid->Instance.GetWeakOwnerComponent());
	}
	PutToSleep(madeSteps * StepSeconds);
	// The components are updated only after the simulation, because this raises overlap events, whose listeners may run any code.
	for (const TWeakObjectPtr<UPrimitiveComponent>& component : Moved)
	{
		if (component.IsValid())
		{
			component->FollowBodies();
			if (AActor* const owner = component.IsValid() ? component->GetOwner() : nullptr)
			{
				owner->CheckStillInWorld();
			}
		}
	}
}

void FBodySimulation::CompactAwake()
{
	Awake.RemoveAll([](const FRigidBody* rigid) { return !rigid; });
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		Awake[i]->AwakeIndex = i;
	}
}

void FBodySimulation::MakeStep()
{
	for (FRigidBody* const rigid : Awake)
	{
		Accelerate(*rigid);
	}
	Scene.OnPhysSceneStep.Broadcast(&Scene, float(StepSeconds));
	CompactAwake();
	Swap(Before, Constraints);
	Constraints.Reset();
	// Iterates by index, because the loop can wake sleeping bodies, which are then added to the list.
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		FindContacts(*Awake[i]);
	}
	for (const FContactConstraint& contact : Constraints)
	{
		for (const FContactConstraint::FRow& row : contact.Rows)
		{
			contact.Apply(row, row.Impulse);
		}
	}
	for (int32 round = 0; round < Rounds; ++round)
	{
		for (FContactConstraint& contact : Constraints)
		{
			contact.Solve(StepSeconds);
		}
	}
	for (int32 round = 0; round < Rounds; ++round)
	{
		for (const FContactConstraint& contact : Constraints)
		{
			contact.PushApart();
		}
	}
	// Iterates by index. When a body moves, bodies that sleep on it wake up and are added to the list.
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		Move(*Awake[i]);
	}
}

void FBodySimulation::Accelerate(FRigidBody& rigid) const
{
	FBodyInstance& body = rigid.Instance;
	const FVector gravity(0, 0, body.bEnableGravity ? GravityZ : 0);
	body.LinearVelocity += (gravity + rigid.Force * rigid.InverseMass) * StepSeconds;
	body.AngularVelocity += rigid.ResistTurn(rigid.Torque) * StepSeconds;
	body.LinearVelocity *= FMath::Exp(-FMath::Max(double(body.LinearDamping), 0.) * StepSeconds);
	body.AngularVelocity *= FMath::Exp(-FMath::Max(double(body.AngularDamping), 0.) * StepSeconds);
	if (rigid.IsTouching)
	{
		const double spin = body.AngularVelocity.Size();
		const double slower = RollingResistance / rigid.SmallestExtent * StepSeconds;
		body.AngularVelocity = body.AngularVelocity.GetSafeNormal() * FMath::Max(spin - slower, 0.);
	}
	rigid.IsTouching = false;
	rigid.Push = FVector::ZeroVector;
}

/** Puts resting bodies to sleep. Bodies that touch each other fall asleep together. */
void FBodySimulation::PutToSleep(double simulatedSeconds)
{
	GroupParents.SetNum(Awake.Num());
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		FRigidBody& rigid = *Awake[i];
		const FBodyInstance& body = rigid.Instance;
		const bool isStill = rigid.IsTouching && body.LinearVelocity.SizeSquared() < RestingSpeed * RestingSpeed &&
							 body.AngularVelocity.SizeSquared() < RestingSpin * RestingSpin;
		rigid.RestingTime = isStill ? rigid.RestingTime + float(simulatedSeconds) : 0.f;
		GroupParents[i] = i;
	}
	// Follows GroupParents to the last body, which represents all bodies that touch each other.
	const auto findLast = [this](int32 i)
	{
		while (GroupParents[i] != i)
		{
			i = GroupParents[i] = GroupParents[GroupParents[i]];
		}
		return i;
	};
	for (const FContactConstraint& contact : Constraints)
	{
		if (contact.Second)
		{
			GroupParents[findLast(contact.First->AwakeIndex)] = findLast(contact.Second->AwakeIndex);
		}
	}
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		float& restingTime = Awake[findLast(i)]->RestingTime;
		restingTime = FMath::Min(restingTime, Awake[i]->RestingTime);
	}
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		Awake[i]->MaySleep = Awake[findLast(i)]->RestingTime > TimeToSleep;
	}
	for (const FContactConstraint& contact : Constraints)
	{
		// Each contact is stored once, but either body can support the other. So it is used in both directions.
		if (contact.First->MaySleep)
		{
			AddSupport(*contact.First, contact.SecondBody);
			if (contact.Second)
			{
				AddSupport(*contact.Second, contact.FirstBody);
			}
		}
	}
	for (int32 i = 0; i < Awake.Num(); ++i)
	{
		if (Awake[i]->MaySleep)
		{
			Rest(*Awake[i]);
		}
	}
}

void FBodySimulation::FindContacts(FRigidBody& rigid)
{
	BeforeOfBody = TArrayView<FContactConstraint>(Before.GetData() + rigid.FirstContact, rigid.ContactCount);
	NextBefore = 0;
	rigid.FirstContact = Constraints.Num();
	for (const int32 index : rigid.Bodies)
	{
		const FSceneBody& body = GetBody(index);
		if (!body.Instance->IsPhysicsEnabled() || body.Instance->GetResponseToChannels() == Nothing)
		{
			continue;
		}
		const double margin = Margin + rigid.Instance.LinearVelocity.Size() * StepSeconds;
		FindNear(rigid, body, margin);
		for (const int32 otherIndex : Near)
		{
			FindContactsBetween(rigid, index, otherIndex, margin);
		}
	}
	rigid.ContactCount = Constraints.Num() - rigid.FirstContact;
}

void FBodySimulation::FindNear(const FRigidBody& rigid, const FSceneBody& body, double margin)
{
	Near.Reset();
	Scene.Tree->ForEachIn(body.Geometry->GetBounds(body.Transform).ExpandBy(margin), false,
		[&](int32 otherIndex)
		{
			const FBodyInstance& other = *GetBody(otherIndex).Instance;
			const FRigidBody* const second = other.GetWhole().Rigid;
			const bool hasToldAlready = second && second->IsAwake() && second->AwakeIndex < rigid.AwakeIndex;
			if (!hasToldAlready && other.GetOwnerActor() != body.Instance->GetOwnerActor() && DoCollide(*body.Instance, other))
			{
				Near.Add(otherIndex);
			}
			return true;
		});
	// Sorts the bodies, because Scene.Tree finds them in an arbitrary order, and the simulation has to be deterministic.
	Near.Sort([this](int32 a, int32 b) { return GetBody(a).Number < GetBody(b).Number; });
}

void FBodySimulation::FindContactsBetween(FRigidBody& rigid, int32 bodyIndex, int32 otherIndex, double margin)
{
	const FSceneBody& body = GetBody(bodyIndex);
	const FSceneBody& other = GetBody(otherIndex);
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
						AddContacts(rigid, nullptr, bodyIndex, otherIndex, contacts);
					}
				});
		}
		for (const FCollisionPart& otherPart : other.Geometry->GetParts())
		{
			FPosedHull otherHull;
			if (::FindContacts(solid, FConvex(otherPart, other.Transform, otherHull), margin, contacts))
			{
				AddContacts(rigid, other.Instance->GetWhole().Rigid, bodyIndex, otherIndex, contacts);
			}
		}
	}
}

void FBodySimulation::AddContacts(FRigidBody& rigid, FRigidBody* second, int32 body, int32 otherBody, const FContacts& contacts)
{
	for (const FContacts::FPoint& point : contacts.Points)
	{
		FContactConstraint& contact = Constraints.AddDefaulted_GetRef();
		contact.First = &rigid;
		contact.FirstBody = body;
		contact.SecondBody = otherBody;
		contact.FirstArm = point.Place - rigid.Center;
		contact.Gap = point.Gap;
		contact.Rows[0].Direction = contacts.Normal;
		FContactConstraint* const before = FindBefore(contact);
		if (second)
		{
			if (!second->IsAwake() && DoesWake(*second, contact, before))
			{
				Wake(*second);
			}
			if (second->IsAwake())
			{
				contact.Second = second;
				contact.SecondArm = point.Place - second->Center;
			}
		}
		contact.Prepare();
		if (before)
		{
			contact.StartWith(*before);
			// Marks the old contact as used, so that no other new contact takes over its impulses.
			before->SecondBody = INDEX_NONE;
		}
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

/** Finds the last step's contact between the same bodies near the same location. Null if there was none. */
FContactConstraint* FBodySimulation::FindBefore(const FContactConstraint& contact)
{
	constexpr double SamePlace = 5;
	// Starts after the contact that was found last, because the contacts usually have the same order as in the last step.
	const int32 count = BeforeOfBody.Num();
	for (int32 i = 0; i < count; ++i)
	{
		const int32 index = (NextBefore + i) % count;
		FContactConstraint& before = BeforeOfBody[index];
		if (before.SecondBody == contact.SecondBody && before.FirstBody == contact.FirstBody &&
			FVector::DistSquared(before.FirstArm, contact.FirstArm) < SamePlace * SamePlace)
		{
			NextBefore = index + 1;
			return &before;
		}
	}
	return nullptr;
}

/** Returns true if the contact wakes the sleeping body, because the other body hits it fast or pushes it sideways. */
bool FBodySimulation::DoesWake(
	const FRigidBody& sleeper, const FContactConstraint& contact, const FContactConstraint* before) const
{
	constexpr double WakingSpeed = 10;
	constexpr double WakingShare = 0.3;
	const double speed = contact.First->GetVelocityAt(contact.FirstArm) | contact.Rows[0].Direction;
	if (contact.Gap < Margin && speed < -WakingSpeed)
	{
		return true;
	}
	const double pushAside = before ? before->Rows[0].Impulse * before->Rows[0].Direction.Size2D() : 0;
	return pushAside > WakingShare * sleeper.GetMass() * FMath::Abs(GravityZ) * StepSeconds;
}

void FBodySimulation::Move(FRigidBody& rigid)
{
	const FVector velocity = rigid.Instance.LinearVelocity;
	const FVector spin = rigid.Instance.AngularVelocity;
	FVector way = velocity * StepSeconds;
	if (way.SizeSquared() > FMath::Square(rigid.SmallestExtent))
	{
		// The body could pass through a wall between two steps. So its path is tested with a sweep.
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

	const double angle = spin.Size() * StepSeconds;
	const FQuat turn = angle > 1e-9 ? FQuat(spin.GetSafeNormal(), angle) : FQuat::Identity;
	for (const int32 index : rigid.Bodies)
	{
		FTransform transform = GetBody(index).Transform;
		transform.SetLocation(rigid.Center + way + turn.RotateVector(transform.GetLocation() - rigid.Center));
		transform.SetRotation((turn * transform.GetRotation()).GetNormalized());
		Scene.MoveBody(index, transform);
	}
	rigid.Center += way;
	rigid.SetRotation((turn * rigid.Rotation).GetNormalized());
}
