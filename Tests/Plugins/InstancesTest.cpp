#include "Async/ParallelFor.h"
#include "CollisionQueryParams.h"
#include "Components/BoxComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/StaticMesh.h"
#include "GameFramework/Pawn.h"
#include "Math/RandomStream.h"
#include "NeighbourListener.h"
#include "PhysicsEngine/BodySetup.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"
#include "Rooted.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct FInstancesTest : testing::Test
	{
		FTestWorld World;
		UStaticMesh* Wall = MakeCube();

		static UStaticMesh* MakeCube()
		{
			UStaticMesh* const mesh = NewObject<UStaticMesh>();
			UBodySetup* const setup = NewObject<UBodySetup>(mesh);
			FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
			box.X = box.Y = box.Z = 100;
			mesh->SetBodySetup(setup);
			return mesh;
		}

		FInstanceHandle* Add(AActor* owner, const FVector& location, const FInstanceData& data)
		{
			FInstanceHandle* handle = nullptr;
			AProxmeshManager::SetInstanceFromDataStatic(owner, FTransform(location), data, handle, false);
			return handle;
		}
		FInstanceHandle* Add(AActor* owner, const FVector& location)
		{
			FInstanceData data;
			data.Mesh = Wall;
			return Add(owner, location, data);
		}
		/** Returns the owner of the instance at this place, found with a trace from above. */
		AActor* FindOwner(const FVector& location) const
		{
			FHitResult hit;
			FInstanceHandle handle;
			const AProxmeshManager* const manager = AProxmeshManager::GetInstanceManager(World);
			World->LineTraceSingleByChannel(hit, location + FVector(0, 0, 500), location - FVector(0, 0, 500), ECC_Visibility);
			return manager && hit.GetActor() == manager && manager->ResolveHit(hit, handle) ? handle.GetOwner() : nullptr;
		}
	};
}

TEST_F(FInstancesTest, HitsIdentifyTheOwnerAfterRandomChanges)
{
	EXPECT_EQ(AProxmeshManager::GetInstanceManager(World), nullptr) << "made by the first instance";
	EXPECT_EQ(AProxmeshManager::GetInstanceManager(nullptr), nullptr);

	struct FPlaced
	{
		FVector Location;
		AActor* Owner;
		FInstanceHandle* Handle;
		float Mark;
	};
	FRandomStream random(3);
	TArray<FPlaced> standing;
	TArray<FPlaced> gone;
	for (int32 step = 0; step < 600; ++step)
	{
		if (standing.IsEmpty() || random.RandRange(0, 2) > 0)
		{
			FPlaced placed{FVector(step % 40 * 300, step / 40 * 300, 0), World.Spawn<AActor>()};
			placed.Handle = Add(placed.Owner, placed.Location);
			placed.Mark = float(step);
			AProxmeshManager::SetCustomPrimitiveDataOnHandle(placed.Handle, {placed.Mark, 1.f}, true);
			standing.Add(placed);
		}
		else
		{
			const int32 index = random.RandHelper(standing.Num());
			TArray<FInstanceHandle*> handles = {standing[index].Handle};
			AProxmeshManager::RemoveInstances(World, handles, true);
			EXPECT_EQ(handles.Num(), 1) << "the caller still compares them with what it knows";
			gone.Add(standing[index]);
			standing.RemoveAtSwap(index);
		}
	}

	const AProxmeshManager& manager = *AProxmeshManager::GetInstanceManager(World);
	EXPECT_EQ(manager.GetNumInstances(), standing.Num());
	for (const FPlaced& placed : standing)
	{
		ASSERT_EQ(FindOwner(placed.Location), placed.Owner);
		EXPECT_EQ(placed.Handle->GetCustomData()[0], placed.Mark) << "the data move with the instance";
	}
	for (const FPlaced& placed : gone)
	{
		ASSERT_EQ(FindOwner(placed.Location), nullptr);
		const FInstanceHandle copy = *placed.Handle;
		EXPECT_TRUE(copy == *placed.Handle && !copy.IsLive() && !copy.GetComponent());
		EXPECT_FALSE(copy == *standing[0].Handle);
		placed.Handle->HideInstance(true);
		placed.Handle->SetOwner(placed.Owner);
		placed.Handle->SetScale(FVector(2));
		AProxmeshManager::SetCustomPrimitiveDataOnHandle(placed.Handle, {1.f}, true);
	}
	TArray<FInstanceHandle*> twice = {gone[0].Handle, nullptr};
	AProxmeshManager::RemoveInstances(World, twice, true);
	EXPECT_EQ(manager.GetNumInstances(), standing.Num());

	// Worker threads look up the owners while the game thread waits.
	TArray<int32> wrong;
	wrong.SetNumZeroed(standing.Num());
	ParallelFor(
		standing.Num(), [&](int32 index) { wrong[index] = FindOwner(standing[index].Location) != standing[index].Owner; });
	EXPECT_FALSE(wrong.Contains(1));
}

TEST_F(FInstancesTest, CollideOnlyIfTheirOwnerHasCollision)
{
	AActor* const building = World.Spawn<AActor>();
	AActor* const helper = World.Spawn<AActor>();
	const FVector place(1000, 0, 0);
	FInstanceHandle* const handle = Add(building, place);
	const FInstanceHandle copy = *handle;
	AProxmeshManager::SetCustomPrimitiveDataOnHandle(handle, {7.f}, true);

	handle->HideInstance(true);
	EXPECT_TRUE(handle->IsHidden());
	EXPECT_EQ(FindOwner(place), building) << "a preview covers it, and must go on hitting it";

	building->SetActorEnableCollision(false);
	EXPECT_EQ(FindOwner(place), nullptr);
	handle->SetOwner(helper);
	EXPECT_EQ(FindOwner(place), helper) << "whoever owns it now decides";
	building->SetActorEnableCollision(true);
	helper->SetActorEnableCollision(false);
	EXPECT_EQ(FindOwner(place), nullptr);
	handle->SetOwner(nullptr);
	EXPECT_EQ(handle->GetComponent()->GetCollisionProfileName(), TEXT("BlockAll")) << "nobody's are met by everybody";
	handle->SetOwner(building);
	EXPECT_EQ(FindOwner(place), building);
	EXPECT_TRUE(copy == *handle && copy.IsLive() && copy.IsHidden());
	EXPECT_EQ(handle->GetCustomData()[0], 7.f);

	building->SetActorEnableCollision(false);
	EXPECT_EQ(FindOwner(place + FVector(200, 0, 0)), nullptr);
	Add(building, place + FVector(200, 0, 0));
	EXPECT_EQ(FindOwner(place + FVector(200, 0, 0)), nullptr) << "made while the owner cannot be met";
	building->SetActorEnableCollision(true);
	EXPECT_EQ(FindOwner(place + FVector(200, 0, 0)), building);

	building->Destroy();
	EXPECT_EQ(handle->GetOwner(), nullptr);
	EXPECT_TRUE(handle->IsLive());

	// Code that ends after the actors of the world may still remove its instances.
	World.End(EEndPlayReason::Quit);
	TArray<FInstanceHandle*> handles = {handle};
	handle->SetScale(FVector(2));
	AProxmeshManager::RemoveInstances(nullptr, handles, true);
	EXPECT_FALSE(handle->IsLive());
}

TEST_F(FInstancesTest, TransformAndCollisionComeFromTheDataObject)
{
	UProxmeshDataObject* const data = NewObject<UProxmeshDataObject>();
	FInstanceData wall;
	wall.Mesh = Wall;
	wall.RelativeTransform = FTransform(FRotator(0, 30, 0), FVector(100, 0, 0), FVector(1, -1, 1));
	wall.CustomFloats = {1.f, 2.f};
	FInstanceData roof = wall;
	roof.CollisionProfile = TEXT("NoCollision");
	roof.NumCustomFloats = 33;
	data->SetInstanceData({wall, roof, wall});

	AActor* const keeper = World.Spawn<AActor>();
	const FTransform world(FRotator(0, 90, 0), FVector(0, 0, 50), FVector(2));
	TArray<FInstanceHandle*> handles = {nullptr};
	AProxmeshManager::SetInstancedStatic(keeper, world, data, handles, true, APawn::StaticClass());
	ASSERT_EQ(handles.Num(), 4) << "behind what the caller has";
	EXPECT_EQ(handles[1]->GetComponent(), handles[3]->GetComponent());
	EXPECT_NE(handles[1]->GetComponent(), handles[2]->GetComponent()) << "another set-up";
	EXPECT_EQ(handles[1]->GetOwnerClass(), APawn::StaticClass());
	EXPECT_TRUE(handles[1]->IsHidden());

	EXPECT_TRUE(handles[3]->GetTransform().ToMatrixWithScale().Equals(
		wall.RelativeTransform.ToMatrixWithScale() * world.ToMatrixWithScale(), 1e-3))
		<< "mirrored ones stay mirrored";
	handles[3]->SetScale(FVector(3, 1, 1));
	EXPECT_EQ(handles[3]->GetTransform().GetScale3D(), FVector(3, 1, 1)) << "as a beam of another length";
	EXPECT_EQ(handles[2]->GetCustomData().Num(), 33);
	EXPECT_EQ(handles[2]->GetCustomData()[1], 2.f);

	const FTransform places[] = {FTransform(FVector(0, 5000, 0)), FTransform(FVector(0, 9000, 0))};
	AProxmeshManager::SetInstancedStaticInBulk(keeper, places, data, handles, false, APawn::StaticClass());
	ASSERT_EQ(handles.Num(), 10) << "building by building";
	EXPECT_EQ(handles[5]->GetComponent(), handles[2]->GetComponent());
	EXPECT_EQ(handles[6]->GetTransform().GetLocation(), FVector(100, 5000, 0));
	EXPECT_EQ(handles[7]->GetTransform().GetLocation(), FVector(100, 9000, 0));

	// A shorter array sets the remaining values to zero.
	AProxmeshManager::SetCustomPrimitiveDataOnHandles(handles, {5.f}, true);
	EXPECT_EQ(handles[2]->GetCustomData()[0], 5.f);
	EXPECT_EQ(handles[2]->GetCustomData()[1], 0.f);
}

TEST_F(FInstancesTest, OverlapEventsNameTheOwningBuilding)
{
	const TRooted<UNeighbourListener> listener;
	UBoxComponent* const detector = NewObject<UBoxComponent>(World.Spawn<AActor>());
	detector->SetBoxExtent(FVector(1000));
	detector->SetCollisionProfileName(TEXT("ClearanceDetector"));
	detector->RegisterComponent();
	listener->ListenTo(detector);

	TArray<AActor*> buildings;
	TArray<FInstanceHandle*> handles;
	for (int32 index = 0; index < 6; ++index)
	{
		FActorSpawnParameters parameters;
		parameters.Name = FName(*FString::Printf(TEXT("B%d"), index));
		buildings.Add(World.Spawn<AActor>(FVector::ZeroVector, parameters));
		handles.Add(Add(buildings[index], FVector(200 * index, 0, 0)));
	}
	const auto remove = [&](int32 index)
	{
		TArray<FInstanceHandle*> handle = {handles[index]};
		AProxmeshManager::RemoveInstances(World, handle, true);
	};
	EXPECT_EQ(listener->Take(), TEXT("+B0 +B1 +B2 +B3 +B4 +B5"));

	// Each end event names the right owner, although the last instance moves to the index of each removed one.
	remove(0);
	EXPECT_EQ(listener->Take(), TEXT("-B0"));
	remove(5);
	EXPECT_EQ(listener->Take(), TEXT("-B5"));
	buildings[1]->SetActorEnableCollision(false);
	EXPECT_EQ(listener->Take(), TEXT("-B1"));
	buildings[1]->SetActorEnableCollision(true);
	EXPECT_EQ(listener->Take(), TEXT("+B1"));
	handles[1]->SetOwner(buildings[0]);
	EXPECT_EQ(listener->Take(), TEXT("-B1 +B0"));
	handles[1]->SetOwner(buildings[1]);
	listener->Take();

	// A listener may remove other instances, and even the same one.
	listener->OnEvent = [&](bool, const AActor* building)
	{
		if (building == buildings[2])
		{
			remove(2);
			remove(1);
		}
	};
	remove(2);
	listener->OnEvent = nullptr;
	EXPECT_EQ(listener->Take(), TEXT("-B2 -B1"));
	EXPECT_EQ(AProxmeshManager::GetInstanceManager(World)->GetNumInstances(), 2);
	detector->SetWorldLocation(FVector(0, 5000, 0));
	EXPECT_EQ(listener->Take(), TEXT("-B4 -B3"));
	EXPECT_EQ(FindOwner(FVector(600, 0, 0)), buildings[3]);
	EXPECT_EQ(FindOwner(FVector(800, 0, 0)), buildings[4]);
}
