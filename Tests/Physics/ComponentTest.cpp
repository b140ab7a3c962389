#include "CollisionListener.h"
#include "Components/BoxComponent.h"
#include "Components/BrushComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "GameFramework/ProjectileMovementComponent.h"
#include "Math/RandomStream.h"
#include "PhysicsEngine/BodySetup.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct FCollisionComponents : testing::Test
	{
		FTestWorld World;

		/** Spawns an actor that has only a shape. */
		template <typename T = UBoxComponent>
		T* Spawn(const TCHAR* name, const FVector& location, const TCHAR* profile, const FVector& extent = FVector(50))
		{
			FActorSpawnParameters parameters;
			parameters.Name = name;
			AActor* const actor = World.Spawn<AActor>(location, parameters);
			T* const shape = NewObject<T>(actor, TEXT("Shape"));
			if constexpr (std::is_same_v<T, UBoxComponent>)
			{
				shape->InitBoxExtent(extent);
			}
			shape->SetCollisionProfileName(profile);
			shape->SetWorldLocation(location);
			actor->SetRootComponent(shape);
			shape->RegisterComponent();
			return shape;
		}
		FHitResult TraceDown(double x, ECollisionChannel channel = ECC_Visibility) const
		{
			FHitResult hit;
			World->LineTraceSingleByChannel(hit, FVector(x, 0, 1000), FVector(x, 0, -1000), channel);
			return hit;
		}
		UCollisionListener* Listen(UPrimitiveComponent* component) const
		{
			UCollisionListener* const listener = NewObject<UCollisionListener>();
			listener->ListenTo(component);
			return listener;
		}
	};

}

TEST_F(FCollisionComponents, QueriesSeeComponentChangesImmediately)
{
	UBoxComponent* const box = Spawn(TEXT("Box"), FVector(0, 0, 0), TEXT("BlockAllDynamic"));
	UBoxComponent* const child = NewObject<UBoxComponent>(box->GetOwner());
	child->SetupAttachment(box);
	child->SetCollisionProfileName(TEXT("BlockAllDynamic"));
	child->SetRelativeLocation(FVector(500, 0, 0));
	child->RegisterComponent();

	EXPECT_EQ(TraceDown(0).GetActor(), box->GetOwner());
	EXPECT_EQ(TraceDown(500).GetComponent(), child);
	box->GetOwner()->SetActorLocation(FVector(100, 0, 0));
	EXPECT_EQ(TraceDown(600).GetComponent(), child);
	EXPECT_FALSE(TraceDown(0).bBlockingHit);
	box->SetBoxExtent(FVector(150));
	EXPECT_EQ(TraceDown(0).GetComponent(), box);
	EXPECT_FLOAT_EQ(TraceDown(0).Location.Z, 150);
	box->SetWorldScale3D(FVector(1, 1, 2));
	EXPECT_FLOAT_EQ(TraceDown(0).Location.Z, 300);

	box->SetCollisionResponseToChannel(ECC_Visibility, ECR_Ignore);
	EXPECT_FALSE(TraceDown(0).bBlockingHit);
	EXPECT_TRUE(TraceDown(0, ECC_Camera).bBlockingHit);
	box->GetOwner()->SetActorEnableCollision(false);
	EXPECT_FALSE(TraceDown(0, ECC_Camera).bBlockingHit);
	EXPECT_EQ(box->GetCollisionEnabled(), ECollisionEnabled::NoCollision);
	box->GetOwner()->SetActorEnableCollision(true);
	EXPECT_EQ(box->GetCollisionEnabled(), ECollisionEnabled::QueryAndPhysics);
	EXPECT_TRUE(TraceDown(0, ECC_Camera).bBlockingHit);
	box->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	EXPECT_FALSE(TraceDown(0, ECC_Camera).bBlockingHit);
	EXPECT_FALSE(box->IsPhysicsStateCreated());
	box->SetCollisionEnabled(ECollisionEnabled::QueryOnly);
	const FHitResult last = TraceDown(0, ECC_Camera);
	box->GetOwner()->Destroy();
	EXPECT_FALSE(TraceDown(0, ECC_Camera).bBlockingHit);
	EXPECT_FALSE(TraceDown(600).bBlockingHit);
	EXPECT_EQ(last.GetActor(), nullptr);
}

TEST_F(FCollisionComponents, SweptMovesStopAtObstaclesWithoutGap)
{
	Spawn(TEXT("Floor"), FVector(0, 0, -50), TEXT("BlockAll"), FVector(1000, 1000, 50));
	UBoxComponent* const wall = Spawn(TEXT("Wall"), FVector(500, 0, 100), TEXT("BlockAll"), FVector(10, 1000, 100));
	AActor* const mover = Spawn(TEXT("Mover"), FVector(0, 0, 300), TEXT("BlockAllDynamic"))->GetOwner();

	// A sweep far below the floor stops on it, and repeating the sweep changes nothing.
	FHitResult hit;
	for (int32 i = 0; i < 3; ++i)
	{
		mover->SetActorLocation(mover->GetActorLocation() - FVector(0, 0, 980), true, &hit);
		EXPECT_TRUE(hit.IsValidBlockingHit());
		EXPECT_TRUE(mover->GetActorLocation().Equals(FVector(0, 0, 50), 1e-9));
	}
	EXPECT_TRUE(hit.ImpactNormal.Equals(FVector::UpVector));

	mover->SetActorLocation(FVector(900, 0, 50), true, &hit);
	EXPECT_EQ(hit.GetComponent(), wall);
	EXPECT_TRUE(mover->GetActorLocation().Equals(FVector(440, 0, 50), 1e-9));
	mover->SetActorLocation(FVector(440, 300, 50), true, &hit);
	EXPECT_EQ(hit.Time, 1.f);
	EXPECT_EQ(mover->GetActorLocation(), FVector(440, 300, 50));

	// An actor that stands inside a wall may move out of it, but not further in.
	mover->SetActorLocation(FVector(460, 0, 50));
	mover->SetActorLocation(FVector(480, 0, 50), true, &hit);
	EXPECT_TRUE(hit.bStartPenetrating);
	EXPECT_EQ(mover->GetActorLocation(), FVector(460, 0, 50));
	mover->SetActorLocation(FVector(300, 0, 50), true, &hit);
	EXPECT_EQ(mover->GetActorLocation(), FVector(300, 0, 50));

	CastChecked<UPrimitiveComponent>(mover->GetRootComponent())->IgnoreActorWhenMoving(wall->GetOwner(), true);
	mover->SetActorLocation(FVector(900, 0, 50), true, &hit);
	EXPECT_EQ(mover->GetActorLocation(), FVector(900, 0, 50));
}

TEST_F(FCollisionComponents, OverlapsBeginAndEndOnceForEachPair)
{
	UBoxComponent* const trigger = Spawn(TEXT("Trigger"), FVector::ZeroVector, TEXT("OverlapAllDynamic"), FVector(100));
	UCollisionListener* const events = Listen(trigger);
	UBoxComponent* const box = Spawn(TEXT("Box"), FVector(500, 0, 0), TEXT("BlockAllDynamic"));
	UCollisionListener* const boxEvents = Listen(box);
	AActor* const actor = box->GetOwner();
	EXPECT_EQ(events->Take(), TEXT(""));

	actor->SetActorLocation(FVector(100, 0, 0));
	EXPECT_EQ(events->Take(), TEXT("begin Box -1"));
	EXPECT_EQ(boxEvents->Take(), TEXT("begin Trigger -1"));
	actor->SetActorLocation(FVector(80, 0, 0));
	EXPECT_EQ(events->Take(), TEXT(""));
	EXPECT_EQ(trigger->GetOverlapInfos().Num(), 1);
	TArray<AActor*> actors;
	trigger->GetOverlappingActors(actors);
	EXPECT_EQ(actors, TArray<AActor*>{actor});

	const auto expect = [&](const TCHAR* what)
	{
		EXPECT_EQ(events->Take(), what);
		EXPECT_FALSE(boxEvents->Take().IsEmpty()) << "beside " << FString(what);
	};
	trigger->SetBoxExtent(FVector(1));
	expect(TEXT("end Box -1"));
	trigger->SetBoxExtent(FVector(100));
	expect(TEXT("begin Box -1"));
	actor->SetActorEnableCollision(false);
	expect(TEXT("end Box -1"));
	actor->SetActorEnableCollision(true);
	expect(TEXT("begin Box -1"));
	box->SetGenerateOverlapEvents(false);
	expect(TEXT("end Box -1"));
	box->SetGenerateOverlapEvents(true);
	expect(TEXT("begin Box -1"));
	box->SetCollisionResponseToChannel(ECC_WorldDynamic, ECR_Ignore);
	expect(TEXT("end Box -1"));
	box->SetCollisionResponseToChannel(ECC_WorldDynamic, ECR_Block);
	expect(TEXT("begin Box -1"));
	box->RecreatePhysicsState();
	EXPECT_EQ(events->Take(), TEXT(""));
	box->UnregisterComponent();
	expect(TEXT("end Box -1"));
	box->RegisterComponent();
	expect(TEXT("begin Box -1"));

	// A sweep reports the point of impact. Bodies that it passes completely get a begin and an end event.
	actor->SetActorLocation(FVector(500, 0, 0));
	expect(TEXT("end Box -1"));
	actor->SetActorLocation(FVector(0, 0, 0), true);
	expect(TEXT("begin Box -1 swept"));
	EXPECT_NEAR(events->LastImpact.X, 100, 1e-6);
	actor->SetActorLocation(FVector(500, 0, 0));
	events->Take();
	actor->SetActorLocation(FVector(-500, 0, 0), true);
	EXPECT_EQ(events->Take(), TEXT("begin Box -1 swept, end Box -1"));

	actor->SetActorLocation(FVector(0, 0, 0));
	events->Take();
	actor->Destroy();
	EXPECT_EQ(events->Take(), TEXT("end Box -1"));
	EXPECT_TRUE(trigger->GetOverlapInfos().IsEmpty());
}

TEST_F(FCollisionComponents, OverlapEventsStayInOrderWhenHandlersMoveActors)
{
	UBoxComponent* const trigger = Spawn(TEXT("Trigger"), FVector::ZeroVector, TEXT("OverlapAllDynamic"), FVector(100));
	UCollisionListener* const events = Listen(trigger);
	const FVector away(500, 0, 0);
	const struct
	{
		TFunction<void(AActor*)> InEvent;
		const TCHAR* Told;
		const TCHAR* ToldWhenGone;
	} cases[] = {
		{[](AActor* mover) { mover->Destroy(); }, TEXT(""), TEXT("")},
		{[&](AActor* mover) { mover->SetActorLocation(away); }, TEXT(""), TEXT("")},
		{[&](AActor* mover) { mover->SetActorLocation(away), mover->SetActorLocation(FVector::ZeroVector); },
			TEXT("begin Box -1"), TEXT("end Box -1")},
	};
	for (const auto& testCase : cases)
	{
		UBoxComponent* const box = Spawn(TEXT("Box"), away, TEXT("OverlapAllDynamic"));
		AActor* const mover = box->GetOwner();
		UCollisionListener* const boxEvents = Listen(box);
		bool isFirst = true;
		boxEvents->OnBegin = [&]
		{
			if (Exchange(isFirst, false))
			{
				testCase.InEvent(mover);
			}
		};
		mover->SetActorLocation(FVector::ZeroVector);
		EXPECT_EQ(events->Take(), testCase.Told);
		mover->Destroy();
		EXPECT_EQ(events->Take(), testCase.ToldWhenGone);
	}
}

TEST_F(FCollisionComponents, ProjectilesCanBeStoppedWhilePushedOutOfAWall)
{
	Spawn(TEXT("Wall"), FVector::ZeroVector, TEXT("BlockAll"), FVector(10, 500, 500));
	UBoxComponent* const ball = Spawn(TEXT("Ball"), FVector(15, 0, 0), TEXT("BlockAllDynamic"), FVector(10));
	// The ball gets here when it is pushed out of the wall.
	Spawn(TEXT("Trigger"), FVector(37, 0, 0), TEXT("OverlapAllDynamic"), FVector(10));
	UProjectileMovementComponent* const flight = NewObject<UProjectileMovementComponent>(ball->GetOwner());
	flight->Velocity = FVector(-1000, 0, 0);
	flight->RegisterComponent();
	UCollisionListener* const events = Listen(ball);
	events->OnBegin = [flight] { flight->SetUpdatedComponent(nullptr); };
	World.Step();
	EXPECT_TRUE(flight->HasStoppedSimulation());
	EXPECT_NEAR(ball->GetComponentLocation().X, 20, 0.2);
}

TEST_F(FCollisionComponents, RestingStaticsDoNotOverlap)
{
	UBoxComponent* const trigger = Spawn(TEXT("Trigger"), FVector(5000, 0, 0), TEXT("OverlapAllDynamic"));
	UCollisionListener* const events = Listen(trigger);
	trigger->UnregisterComponent();
	trigger->SetMobility(EComponentMobility::Static);
	trigger->SetWorldLocation(FVector::ZeroVector);
	AActor* const building = World.Spawn<AActor>();
	UBoxComponent* const wall = NewObject<UBoxComponent>(building);
	wall->SetMobility(EComponentMobility::Static);
	wall->SetCollisionProfileName(TEXT("BlockAll"));
	wall->RegisterComponent();
	trigger->RegisterComponent();
	EXPECT_EQ(events->Take(), TEXT(""));

	// A query with the component's shape finds them, but not the component itself.
	TArray<FOverlapResult> overlaps;
	FComponentQueryParams params;
	params.MobilityType = EQueryMobilityType::Static;
	EXPECT_TRUE(World->ComponentOverlapMulti(overlaps, trigger, trigger->GetComponentLocation(), trigger->GetComponentQuat(),
		params, FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects)));
	ASSERT_EQ(overlaps.Num(), 1);
	EXPECT_EQ(overlaps[0].GetActor(), building);
}

TEST_F(FCollisionComponents, HitsAndOverlapsNameTheMeshInstance)
{
	UStaticMesh* const mesh = NewObject<UStaticMesh>();
	UBodySetup* const setup = NewObject<UBodySetup>(mesh);
	FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
	box.X = box.Y = box.Z = 100;
	mesh->SetBodySetup(setup);
	FActorSpawnParameters parameters;
	parameters.Name = TEXT("Manager");
	AActor* const manager = World.Spawn<AActor>(FVector::ZeroVector, parameters);
	UInstancedStaticMeshComponent* const walls = NewObject<UInstancedStaticMeshComponent>(manager);
	walls->SetStaticMesh(mesh);
	walls->SetCollisionResponseToChannel(ECC_WorldDynamic, ECR_Overlap);
	walls->AddInstance(FTransform(FVector(0, 0, 0)));
	walls->RegisterComponent();
	walls->AddInstance(FTransform(FVector(200, 0, 0)));
	walls->AddInstance(FTransform(FVector(400, 0, 0)), true);

	const FHitResult hit = TraceDown(400);
	EXPECT_EQ(hit.GetActor(), manager);
	EXPECT_EQ(hit.GetComponent(), walls);
	EXPECT_EQ(hit.Item, 2);

	UBoxComponent* const detector = Spawn(TEXT("Detector"), FVector(300, 0, 0), TEXT("OverlapAllDynamic"), FVector(60));
	EXPECT_EQ(detector->GetOverlapInfos().Num(), 2);
	UCollisionListener* const events = Listen(detector);
	UCollisionListener* const wallEvents = Listen(walls);
	walls->UpdateInstanceTransform(0, FTransform(FVector(300, 0, 0)));
	EXPECT_EQ(events->Take(), TEXT("begin Manager 0"));
	// The last instance moves to the free index 0. It still overlaps, now under its new index.
	EXPECT_TRUE(walls->RemoveInstance(0));
	EXPECT_EQ(events->Take(), TEXT("end Manager 0"));
	EXPECT_EQ(TraceDown(400).Item, 0);
	EXPECT_EQ(wallEvents->Take(), TEXT(""));
	walls->UpdateInstanceTransform(0, FTransform(FVector(900, 0, 0)));
	EXPECT_EQ(events->Take(), TEXT("end Manager 0"));
	detector->GetOwner()->SetActorLocation(FVector(5000, 0, 0));
	EXPECT_EQ(events->Take(), TEXT("end Manager 1"));
	EXPECT_EQ(wallEvents->Take(), TEXT("end Detector -1"));
	walls->ClearInstances();
	EXPECT_FALSE(TraceDown(200).bBlockingHit);
	EXPECT_FALSE(walls->RemoveInstance(0));
}

TEST_F(FCollisionComponents, OverlapEventsMatchQueriesAfterRandomChanges)
{
	AActor* const manager = World.Spawn<AActor>();
	TArray<UInstancedStaticMeshComponent*> walls;
	for (int32 index = 0; index < 2; ++index)
	{
		walls.Add(NewObject<UInstancedStaticMeshComponent>(manager));
		walls[index]->SetStaticMesh(MakeTestMesh(FBox(FVector(-50), FVector(50))));
		walls[index]->SetCollisionResponseToChannel(ECC_WorldDynamic, ECR_Overlap);
		walls[index]->RegisterComponent();
	}
	TArray<UBoxComponent*> detectors;
	TArray<UCollisionListener*> listeners;
	for (int32 index = 0; index < 3; ++index)
	{
		detectors.Add(
			Spawn(*FString::Printf(TEXT("Detector%d"), index), FVector::ZeroVector, TEXT("OverlapAllDynamic"), FVector(300)));
		listeners.Add(Listen(detectors[index]));
		listeners[index]->NumOpen = detectors[index]->GetOverlapInfos().Num();
	}

	const FRandomStream random(7);
	const auto place = [&] { return random.RandPointInBox(FBox(FVector(-1000, -1000, 0), FVector(1000, 1000, 0))); };
	for (int32 step = 0; step < 1000; ++step)
	{
		UInstancedStaticMeshComponent& wall = *walls[random.RandHelper(2)];
		UBoxComponent& detector = *detectors[random.RandHelper(3)];
		switch (random.RandHelper(8))
		{
		case 0:
			detector.GetOwner()->SetActorLocation(place(), random.RandHelper(2) == 0);
			break;
		case 1:
			detector.GetOwner()->SetActorEnableCollision(!detector.GetOwner()->GetActorEnableCollision());
			break;
		case 2:
			wall.RemoveInstance(random.RandHelper(wall.GetInstanceCount()));
			break;
		case 3:
			wall.UpdateInstanceTransform(random.RandHelper(wall.GetInstanceCount()), FTransform(place()));
			break;
		case 4:
			step % 10 == 0 ? wall.ClearInstances() : wall.SetGenerateOverlapEvents(!wall.GetGenerateOverlapEvents());
			break;
		default:
			wall.AddInstance(FTransform(place()));
		}

		for (int32 index = 0; index < 3; ++index)
		{
			const auto isListed = [&](const FOverlapResult& found)
			{
				return detectors[index]->GetOverlapInfos().ContainsByPredicate([&](const FOverlapInfo& info)
					{ return info.OverlapInfo.Component == found.Component && info.GetBodyIndex() == found.ItemIndex; });
			};
			TArray<FOverlapResult> found;
			if (detectors[index]->GetOwner()->GetActorEnableCollision())
			{
				World->OverlapMultiByProfile(found, detectors[index]->GetComponentLocation(), FQuat::Identity,
					TEXT("OverlapAllDynamic"), detectors[index]->GetCollisionShape(),
					FCollisionQueryParams(NAME_None, false, detectors[index]->GetOwner()));
				found.RemoveAll(
					[](const FOverlapResult& overlap) { return !overlap.GetComponent()->GetGenerateOverlapEvents(); });
			}
			ASSERT_EQ(detectors[index]->GetOverlapInfos().Num(), found.Num()) << "in step " << step;
			ASSERT_FALSE(found.ContainsByPredicate([&](const FOverlapResult& overlap) { return !isListed(overlap); })) << step;
			ASSERT_EQ(listeners[index]->NumOpen, found.Num()) << "in step " << step;
		}
	}
}

TEST_F(FCollisionComponents, PhysicsVolumesMeasureDistanceAndObeyPriority)
{
	const auto makeVolume = [&](const FVector& location, int32 priority)
	{
		FActorSpawnParameters parameters;
		parameters.bDeferConstruction = true;
		APhysicsVolume* const volume = World->SpawnActor<APhysicsVolume>(location, FRotator::ZeroRotator, parameters);
		UBodySetup* const setup = NewObject<UBodySetup>(volume);
		FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = box.Y = box.Z = 400;
		volume->GetBrushComponent()->BrushBodySetup = setup;
		volume->GetBrushComponent()->ReregisterComponent();
		volume->Priority = priority;
		volume->FinishSpawning(FTransform(location));
		return volume;
	};
	APhysicsVolume* const lake = makeVolume(FVector(0, 0, 0), 1);
	APhysicsVolume* const current = makeVolume(FVector(100, 0, 0), 2);
	lake->GetBrushComponent()->SetCollisionEnabled(ECollisionEnabled::NoCollision);

	float distance;
	EXPECT_TRUE(lake->EncompassesPoint(FVector(199, 0, 0), 0, &distance));
	EXPECT_EQ(distance, 0.f);
	EXPECT_FALSE(lake->EncompassesPoint(FVector(-300, 0, 0), 50, &distance));
	EXPECT_EQ(distance, 100.f);
	EXPECT_TRUE(lake->EncompassesPoint(FVector(-300, 0, 0), 100));

	UBoxComponent* const swimmer = Spawn(TEXT("Swimmer"), FVector(-1000, 0, 0), TEXT("BlockAllDynamic"));
	swimmer->SetGenerateOverlapEvents(false);
	swimmer->SetShouldUpdatePhysicsVolume(true);
	UCollisionListener* const events = Listen(swimmer);
	const auto volumesOnTheWay = [&](double x)
	{
		swimmer->GetOwner()->SetActorLocation(FVector(x, 0, 0));
		return events->Take();
	};
	EXPECT_EQ(volumesOnTheWay(-190), TEXT("volume 1"));
	EXPECT_EQ(volumesOnTheWay(0), TEXT("volume 2"));
	EXPECT_EQ(volumesOnTheWay(50), TEXT(""));
	EXPECT_EQ(swimmer->GetPhysicsVolume(), current);
	current->Destroy();
	EXPECT_EQ(volumesOnTheWay(60), TEXT("volume 1"));
	EXPECT_EQ(volumesOnTheWay(1000), TEXT("volume 0"));
	EXPECT_EQ(swimmer->GetPhysicsVolume(), World->GetDefaultPhysicsVolume());
}

TEST_F(FCollisionComponents, WorldFindsTeleportSpotsAndRunsAsyncOverlaps)
{
	Spawn(TEXT("Floor"), FVector(0, 0, -50), TEXT("BlockAll"), FVector(1000, 1000, 50));
	Spawn(TEXT("Wall"), FVector(100, 0, 100), TEXT("BlockAll"), FVector(50, 1000, 100));
	UBoxComponent* const box = Spawn(TEXT("Box"), FVector(0, 0, 5000), TEXT("BlockAllDynamic"));

	EXPECT_FALSE(World->EncroachingBlockingGeometry(box->GetOwner(), FVector(0, 0, 50), FRotator::ZeroRotator));
	EXPECT_TRUE(World->EncroachingBlockingGeometry(box->GetOwner(), FVector(20, 0, 30), FRotator::ZeroRotator));
	FVector spot(20, 0, 30);
	EXPECT_TRUE(World->FindTeleportSpot(box->GetOwner(), spot, FRotator::ZeroRotator));
	EXPECT_TRUE(spot.Equals(FVector(0, 0, 50), 0.5)) << spot.X << " " << spot.Z;

	int32 found = -1;
	FOverlapDelegate delegate =
		FOverlapDelegate::CreateLambda([&](const FTraceHandle&, FOverlapDatum& datum) { found = datum.OutOverlaps.Num(); });
	const FTraceHandle handle =
		World->AsyncOverlapByChannel(FVector::ZeroVector, FQuat::Identity, ECC_WorldStatic, FCollisionShape::MakeSphere(500),
			FCollisionQueryParams::DefaultQueryParam, FCollisionResponseParams::DefaultResponseParam, &delegate);
	EXPECT_TRUE(World->IsTraceHandleValid(handle, true));
	EXPECT_FALSE(World->IsTraceHandleValid(FTraceHandle(), true));
	EXPECT_EQ(found, -1);
	World.Step();
	EXPECT_EQ(found, 2);
	EXPECT_FALSE(World->IsTraceHandleValid(handle, true));
}
