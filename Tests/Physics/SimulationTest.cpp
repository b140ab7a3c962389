#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Core/TestHooks.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"
#include "LandscapeHeightfieldCollisionComponent.h"
#include "Misc/App.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "PhysicsEngine/PhysScene.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct FSimulation : testing::Test
	{
		FTestWorld World;

		template <typename T>
		T* Spawn(
			const FVector& location, const FRotator& rotation = FRotator::ZeroRotator, TFunctionRef<void(T&)> setUp = [](T&) {})
		{
			AActor* const actor = World.Spawn<AActor>();
			T* const component = NewObject<T>(actor);
			component->SetCollisionProfileName(TEXT("BlockAllDynamic"));
			component->SetWorldLocationAndRotation(location, rotation);
			setUp(*component);
			actor->SetRootComponent(component);
			component->RegisterComponent();
			return component;
		}
		UBoxComponent* SpawnBox(const FVector& location, const FVector& extent, const FRotator& rotation = FRotator::ZeroRotator)
		{
			return Spawn<UBoxComponent>(location, rotation, [&](UBoxComponent& box) { box.InitBoxExtent(extent); });
		}
		void SpawnFloor() { SpawnBox(FVector(0, 0, -50), FVector(5000, 5000, 50)); }
		/** Spawns hills 1 m high and 4 m apart, around height 0. */
		void SpawnHills()
		{
			constexpr int32 Size = 41;
			TArray<float> heights;
			for (int32 i = 0; i < Size * Size; ++i)
			{
				heights.Add(float(50 * FMath::Sin(i % Size * 1.5) * FMath::Cos(i / Size * 1.5)));
			}
			Spawn<ULandscapeHeightfieldCollisionComponent>(FVector(-2000, -2000, 0), FRotator::ZeroRotator,
				[&](ULandscapeHeightfieldCollisionComponent& ground)
				{
					ground.SetHeights(Size, heights);
					ground.SetWorldScale3D(FVector(100, 100, 1));
				});
		}
		static UBodySetup* MakeSetup(UObject* outer, int32 shape)
		{
			UBodySetup* const setup = NewObject<UBodySetup>(outer);
			if (shape == 0)
			{
				FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
				box.X = 80;
				box.Y = 60;
				box.Z = 40;
			}
			else if (shape == 1)
			{
				setup->AggGeom.SphereElems.AddDefaulted_GetRef().Radius = 30;
			}
			else if (shape == 2)
			{
				FKSphylElem& capsule = setup->AggGeom.SphylElems.AddDefaulted_GetRef();
				capsule.Radius = 20;
				capsule.Length = 60;
			}
			else
			{
				setup->AggGeom.ConvexElems.AddDefaulted_GetRef().VertexData = {
					{-40, -30, -20}, {40, -30, -20}, {-40, 30, -20}, {40, 30, -20}, {40, -30, 30}, {40, 30, 30}};
			}
			return setup;
		}
		UStaticMeshComponent* SpawnMesh(int32 shape, const FVector& location, const FRotator& rotation)
		{
			UStaticMesh* const mesh = NewObject<UStaticMesh>();
			mesh->SetBodySetup(MakeSetup(mesh, shape));
			return Spawn<UStaticMeshComponent>(
				location, rotation, [&](UStaticMeshComponent& component) { component.SetStaticMesh(mesh); });
		}
		/** Returns true if another body reaches deeper into the box than `depth`. */
		bool ReachesInto(UBoxComponent* box, float depth)
		{
			return World->OverlapBlockingTestByChannel(box->GetComponentLocation(), box->GetComponentQuat(), ECC_WorldDynamic,
				FCollisionShape::MakeBox(box->GetScaledBoxExtent() - FVector(depth)),
				FCollisionQueryParams(NAME_None, false, box->GetOwner()));
		}
		static bool IsAsleep(UPrimitiveComponent* component)
		{
			FRigidBodyState state;
			return component->GetRigidBodyState(state) && (state.Flags & FRigidBodyState::Sleeping) != 0;
		}
	};
}

TEST_F(FSimulation, WhateverIsDroppedComesToRest)
{
	SpawnHills();
	TArray<UStaticMeshComponent*> dropped;
	for (int32 shape = 0; shape < 4; ++shape)
	{
		for (int32 i = 0; i < 5; ++i)
		{
			dropped.Add(SpawnMesh(shape, FVector(shape * 300 - 500, i * 250 - 500, 200), FRotator(i * 37, i * 71, i * 13)));
			dropped.Last()->SetSimulatePhysics(true);
		}
	}
	World.Step(1.f / 60, 8 * 60);
	for (UStaticMeshComponent* const body : dropped)
	{
		SCOPED_TRACE(testing::Message() << "body " << dropped.Find(body));
		EXPECT_TRUE(IsAsleep(body)) << body->GetComponentVelocity().Size() << " "
									<< body->GetPhysicsAngularVelocityInRadians().Size();
		EXPECT_GT(body->GetComponentLocation().Z, -50);
		EXPECT_LT(body->GetComponentLocation().Z, 100);
	}
}

TEST_F(FSimulation, ACrateLiesFlatUntilItsSupportGoes)
{
	SpawnFloor();
	UBoxComponent* const table = SpawnBox(FVector(0, 0, 50), FVector(100, 100, 50));
	UBoxComponent* const crate = SpawnBox(FVector(40, 0, 200), FVector(50), FRotator(10, 20, 5));
	crate->SetSimulatePhysics(true);
	EXPECT_TRUE(crate->IsSimulatingPhysics());
	EXPECT_TRUE(World.StepUntil([&] { return IsAsleep(crate); }));
	EXPECT_NEAR(crate->GetComponentLocation().Z, 150, 0.3);
	EXPECT_NEAR(crate->GetUpVector().Z, 1, 1e-4);
	const FVector place = crate->GetComponentLocation();
	World.Step(1.f / 60, 60);
	EXPECT_EQ(crate->GetComponentLocation(), place);

	table->GetOwner()->Destroy();
	World.Step();
	EXPECT_FALSE(IsAsleep(crate));
	EXPECT_TRUE(World.StepUntil([&] { return IsAsleep(crate); }));
	EXPECT_NEAR(crate->GetComponentLocation().Z, 50, 0.3);
}

TEST_F(FSimulation, ForcesImpulsesAndVelocitiesMoveBodies)
{
	SpawnFloor();
	UBoxComponent* const wall = SpawnBox(FVector(1000, 0, 200), FVector(5, 1000, 200));
	UBoxComponent* const wagon = SpawnBox(FVector(0, 0, 150), FVector(50));
	UBoxComponent* const cargo = NewObject<UBoxComponent>(wagon->GetOwner());
	cargo->InitBoxExtent(FVector(20));
	cargo->SetCollisionProfileName(TEXT("BlockAllDynamic"));
	cargo->SetupAttachment(wagon);
	cargo->SetRelativeLocation(FVector(0, 0, 200));
	cargo->RegisterComponent();

	// A velocity that was set earlier takes effect when the simulation starts. Starting it also detaches the component.
	cargo->SetMassOverrideInKg(NAME_None, 10);
	cargo->SetPhysicsLinearVelocity(FVector(0, 100, 0));
	World.Step();
	EXPECT_EQ(cargo->GetComponentLocation(), FVector(0, 0, 350));
	cargo->SetSimulatePhysics(true);
	EXPECT_EQ(cargo->GetAttachParent(), nullptr);
	EXPECT_EQ(cargo->GetComponentLocation(), FVector(0, 0, 350));
	cargo->SetLinearDamping(0);

	// With a force equal to its weight, the body moves evenly. Without it, the body falls.
	for (int32 frame = 0; frame < 30; ++frame)
	{
		cargo->AddForce(FVector(0, 0, 9800));
		World.Step(1.f / 60);
	}
	EXPECT_TRUE(cargo->GetComponentLocation().Equals(FVector(0, 50, 350), 0.01));
	World.Step(1.f / 60);
	EXPECT_NEAR(cargo->GetComponentVelocity().Z, -980. / 60, 1e-3);
	cargo->AddImpulse(FVector(0, -1000, 0));
	EXPECT_NEAR(cargo->GetComponentVelocity().Y, 0, 1e-3);
	cargo->AddImpulse(FVector(0, 0, 980. / 60), NAME_None, true);
	EXPECT_NEAR(cargo->GetComponentVelocity().Z, 0, 1e-3);

	// However fast the body is, it does not pass through a thin wall.
	cargo->SetAllPhysicsLinearVelocity(FVector(20000, 0, 0));
	World.Step(1.f / 60, 120);
	EXPECT_LT(cargo->GetComponentLocation().X, wall->GetComponentLocation().X);

	// A teleport keeps the velocity.
	cargo->SetPhysicsLinearVelocity(FVector(0, 0, 500));
	cargo->SetWorldLocation(FVector(0, 0, 1000), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_EQ(cargo->GetComponentVelocity(), FVector(0, 0, 500));
	World.Step(1.f / 60);
	EXPECT_GT(cargo->GetComponentLocation().Z, 1000);
}

TEST_F(FSimulation, RagdollsFallAsOneRigidBody)
{
	SpawnFloor();
	USkeletalMesh* const mesh = NewObject<USkeletalMesh>();
	mesh->GetRefSkeleton().Add(TEXT("Pelvis"), INDEX_NONE, FTransform(FVector(0, 0, 100)));
	mesh->GetRefSkeleton().Add(TEXT("Head"), 0, FTransform(FVector(0, 0, 60)));
	const auto spawn = [&](const FVector& location)
	{
		return Spawn<USkeletalMeshComponent>(
			location, FRotator::ZeroRotator, [&](USkeletalMeshComponent& component) { component.SetSkeletalMesh(mesh); });
	};
	EXPECT_TRUE(spawn(FVector::ZeroVector)->Bodies.IsEmpty());

	UPhysicsAsset* const asset = NewObject<UPhysicsAsset>(mesh);
	for (const TCHAR* const bone : {TEXT("Pelvis"), TEXT("Head")})
	{
		asset->SkeletalBodySetups.Add(MakeSetup(asset, 1));
		asset->SkeletalBodySetups.Last()->BoneName = bone;
	}
	mesh->SetPhysicsAsset(asset);
	USkeletalMeshComponent* const body = spawn(FVector(0, 0, 200));
	ASSERT_EQ(body->Bodies.Num(), 2);
	EXPECT_EQ(body->GetSocketLocation(TEXT("Head")), FVector(0, 0, 360));

	body->SetSimulatePhysics(true);
	body->SetPhysicsBlendWeight(1);
	body->SetPhysicsLinearVelocity(FVector(300, 0, 0), false, TEXT("Pelvis"));
	body->SetPhysicsLinearVelocity(FVector(999, 0, 0), false, TEXT("Tail"));
	EXPECT_EQ(body->GetPhysicsLinearVelocity(TEXT("Head")), FVector(300, 0, 0));
	EXPECT_TRUE(World.StepUntil([&] { return IsAsleep(body); }));
	const FVector pelvis = body->GetSocketLocation(TEXT("Pelvis"));
	const FVector head = body->GetSocketLocation(TEXT("Head"));
	EXPECT_NEAR(FVector::Dist(pelvis, head), 60, 1e-3);
	EXPECT_NEAR(pelvis.Z, 30, 0.5);
	EXPECT_NEAR(head.Z, 30, 0.5);
	EXPECT_TRUE(body->GetBodyInstance(TEXT("Head"))->GetBodyTransform().GetLocation().Equals(head));

	// A saved state is restored in a later step. Invalid states are ignored.
	FRigidBodyState state;
	ASSERT_TRUE(body->GetRigidBodyState(state, TEXT("Pelvis")));
	EXPECT_FALSE(body->GetRigidBodyState(state, TEXT("Tail")));
	body->SetWorldLocation(FVector(0, 0, 3000));
	body->SetRigidBodyReplicatedTarget(state, TEXT("Pelvis"));
	FRigidBodyState broken = state;
	broken.Position.X = std::numeric_limits<double>::quiet_NaN();
	body->SetRigidBodyReplicatedTarget(broken, TEXT("Head"));
	World.Step(1.f / 60);
	EXPECT_TRUE(body->GetSocketLocation(TEXT("Pelvis")).Equals(pelvis, 1));
}

TEST_F(FSimulation, PilesSleepUntilTheirSupportIsRemoved)
{
	SpawnFloor();
	const auto fall = [this](TArray<FVector>& outPlaces)
	{
		UBoxComponent* const table = SpawnBox(FVector(0, 0, 150), FVector(150, 150, 20));
		TArray<UBoxComponent*> heap;
		for (int32 i = 0; i < 45; ++i)
		{
			const FVector place(i % 3 * 90 - 90, i / 3 % 3 * 90 - 90, 220 + i / 9 * 80);
			heap.Add(SpawnBox(place, FVector(40, 30, 25), FRotator(i * 31, i * 77, i * 17)));
			heap.Last()->SetSimulatePhysics(true);
		}
		const auto isAsleep = [&] { return !heap.ContainsByPredicate([](UBoxComponent* box) { return !IsAsleep(box); }); };
		EXPECT_TRUE(World.StepUntil(isAsleep));
		int32 fallen = 0;
		for (UBoxComponent* const box : heap)
		{
			outPlaces.Add(box->GetComponentLocation());
			EXPECT_FALSE(ReachesInto(box, 1));
			fallen += box->GetComponentLocation().Z < 170 ? 1 : 0;
		}
		EXPECT_LT(fallen, heap.Num() - 9);

		table->GetOwner()->Destroy();
		EXPECT_TRUE(World.StepUntil(isAsleep));
		for (UBoxComponent* const box : heap)
		{
			EXPECT_LT(box->GetComponentLocation().Z, 170);
			outPlaces.Add(box->GetComponentLocation());
			box->GetOwner()->Destroy();
		}
	};
	TArray<FVector> places;
	fall(places);
	// Adds and removes other bodies meanwhile. They must not change the result.
	for (int32 i = 0; i < 200; ++i)
	{
		UBoxComponent* const other = SpawnBox(FVector(i * 37 % 4000, i * 91 % 4000, 3000), FVector(30));
		if (i % 3 != 0)
		{
			other->GetOwner()->Destroy();
		}
	}
	TArray<FVector> again;
	fall(again);
	EXPECT_TRUE(places == again) << "the same heap fell in another way";
}

TEST_F(FSimulation, AHeavyWagonCrushesNoCrate)
{
	SpawnFloor();
	// The train derails where some crates lie, and falls onto others.
	for (const double height : {150, 500})
	{
		TArray<UBoxComponent*> crates;
		for (int32 i = 0; i < 18; ++i)
		{
			crates.Add(SpawnBox(FVector(i % 6 * 230 - 575, i / 6 * 130 - 130, 40), FVector(40), FRotator(0, i * 77, 0)));
			crates.Last()->SetMassOverrideInKg(NAME_None, 50);
			crates.Last()->SetSimulatePhysics(true);
		}
		UBoxComponent* const wagon = SpawnBox(FVector(0, 0, height), FVector(700, 150, 150));
		wagon->SetMassOverrideInKg(NAME_None, 100000);
		wagon->SetSimulatePhysics(true);
		EXPECT_TRUE(World.StepUntil([&] { return IsAsleep(wagon); }));
		for (UBoxComponent* const crate : crates)
		{
			EXPECT_FALSE(ReachesInto(crate, 2)) << crate->GetComponentLocation().ToString();
			crate->GetOwner()->Destroy();
		}
		wagon->GetOwner()->Destroy();
	}
}

TEST_F(FSimulation, StepsThatAreTooSlowDoNotMakeFramesLonger)
{
	int32 numSteps = 0;
	TestHooks::StopClocks(0);
	World->GetPhysicsScene()->OnPhysSceneStep.AddLambda(
		[&](FPhysScene*, float)
		{
			// Slower than the time that a step simulates.
			TestHooks::AdvanceClocks(0.02);
			++numSteps;
		});
	World.Step(0.5f);
	EXPECT_EQ(numSteps, 30) << "with frames of a fixed length, the speed of the computer does not matter";

	FProcessFacts::Get().RunsInRealTime = true;
	float frame = 0.5f;
	for (int32 index = 0; index < 5; ++index)
	{
		numSteps = 0;
		World.Step(frame);
		frame = float(numSteps) * 0.02f;
		EXPECT_GE(numSteps, 1);
	}
	EXPECT_LT(frame, 0.05f);
	TestHooks::ResetAll();
}
