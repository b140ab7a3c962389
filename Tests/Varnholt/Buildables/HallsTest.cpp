#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableDecor.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableFloodlight.h"
#include "Decor/QPBuildableJumppad.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/QPBuildableRoad.h"
#include "Engine/StaticMesh.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "JoinedPlayers.h"
#include "Pipes/QPBuildablePassthroughBase.h"
#include "SampleContent.h"
#include "UObject/Property.h"
#include "UseKey.h"
#include "Vehicles/QPWheeledVehicle.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann walks toward a building in front of her. */
	class Halls : public FJoinedPlayersTest
	{
	protected:
		template <typename T>
		T* Place(const TCHAR* name, double yaw = 0)
		{
			const FTransform place(FRotator(0, yaw, 0), GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(500, 0, 0));
			T* const building = Bench.Server->SpawnActorDeferred<T>(LoadSample<T>(TEXT("Building"), name), place);
			if (AQPBuildableJumppad* const pad = Cast<AQPBuildableJumppad>(building))
			{
				pad->SetLaunchAngle(60);
				*pad->GetClass()->FindPropertyByName(TEXT("mCurrentPowerLevel"))->ContainerPtrToValuePtr<float>(pad) = 30;
			}
			building->FinishSpawning(place);
			Bench.Step(60);
			return building;
		}
		void Walk(int32 frames)
		{
			GetController(Ann)->SetControlRotation(FRotator::ZeroRotator);
			Ann.GetScreen().Press(EKeys::W);
			Bench.Step(frames);
			Ann.GetScreen().Release(EKeys::W);
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(Halls, DoorsOpenForPeopleUntilSomebodyLocksThem)
{
	AQPBuildableDoor* door = nullptr;
	FVector start;
	for (const TCHAR* const name : {TEXT("Build_SlidingDoor"), TEXT("Build_LockedDoor")})
	{
		door = Place<AQPBuildableDoor>(name);
		start = GetBody(Ann)->GetActorLocation();
		Walk(300);
		EXPECT_GT(GetBody(Ann)->GetActorLocation().X, start.X + 1000) << testing::PrintToString(FString(name));
	}
	APawn* const body = FindOnServer(TEXT("Ann"))->GetPawn();
	EXPECT_TRUE(
		Bench.StepUntil([&] { return door->GetDoorState() == EDoorState::DS_Closed && body->GetVelocity().IsNearlyZero(); }));

	body->SetActorLocation(start);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetActorLocation().Equals(start, 100); }));
	Bench.Step(60);

	// The door stays open until the last player has left.
	APawn* people[2];
	for (APawn*& pawn : people)
	{
		pawn = Bench.Server->SpawnActor<APawn>(
			body->GetClass(), door->GetActorLocation() + FVector(-150, &pawn == people ? -60 : 60, 100), FRotator::ZeroRotator);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return door->GetDoorState() == EDoorState::DS_Open; }));
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, door)->GetDoorState() == EDoorState::DS_Open; }));
	people[0]->SetActorLocation(start + FVector(0, 1000, 0));
	Bench.Step(16);
	EXPECT_EQ(door->GetDoorState(), EDoorState::DS_Open);
	people[1]->SetActorLocation(start + FVector(0, 2000, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return door->GetDoorState() == EDoorState::DS_Closed; }));

	UseThing(Bench, Ann, door);
	EXPECT_TRUE(Bench.StepUntil([&] { return door->GetCurrentDoorConfiguration() == EDoorConfiguration::DC_Closed; }));
	body->SetActorLocation(start);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetActorLocation().Equals(start, 100); }));
	Walk(300);
	EXPECT_LT(GetBody(Ann)->GetActorLocation().X, start.X + 500);

	// Each use of the door selects the next configuration.
	for (const EDoorConfiguration next :
		{EDoorConfiguration::DC_Open, EDoorConfiguration::DC_Auto, EDoorConfiguration::DC_Closed})
	{
		UseThing(Bench, Ann, door);
		EXPECT_TRUE(Bench.StepUntil([&] { return door->GetCurrentDoorConfiguration() == next; }));
		Bench.Step(120);
	}
}

TEST_F(Halls, SpringPadsThrowPeopleWhereTheyShow)
{
	// Ann comes from the side, and then from behind.
	for (const double yaw : {0., -90.})
	{
		SCOPED_TRACE(yaw);
		const AQPBuildableJumppad* const pad = Place<AQPBuildableJumppad>(TEXT("Build_SpringPad"), yaw);
		const FVector end = pad->GetTrajectoryData().EndLocation;
		EXPECT_GT(FVector::Dist2D(end, pad->GetActorLocation()), 1000);
		EXPECT_EQ(pad->GetNumAvailableCharges(), 1);
		ASSERT_TRUE(Bench.StepUntil(
			[&]
			{
				Walk(1);
				return GetBody(Ann)->GetActorLocation().Z > 400;
			}));
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->GetCharacterMovement()->IsFalling(); }));
		EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), end), 200);
		EXPECT_EQ(pad->GetNumAvailableCharges(), 0);
	}
}

TEST_F(Halls, SpringPadsThrowTrucks)
{
	const AQPBuildableJumppad* const pad = Place<AQPBuildableJumppad>(TEXT("Build_SpringPad"));
	const FVector end = pad->GetTrajectoryData().EndLocation;
	const auto placeTruck = [&]
	{
		return Bench.Server->SpawnActor<AQPWheeledVehicle>(LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")),
			pad->GetActorLocation() + FVector(0, 0, 200), FRotator::ZeroRotator);
	};
	const AQPWheeledVehicle* truck = placeTruck();
	double highest = 0;
	Bench.StepUntil(
		[&]
		{
			highest = FMath::Max(highest, truck->GetActorLocation().Z);
			return highest > 400 && truck->GetActorLocation().Z < end.Z + 200;
		});
	EXPECT_GT(highest, 400);
	EXPECT_LT(FVector::Dist2D(truck->GetActorLocation(), end), 500);
	EXPECT_EQ(pad->GetNumAvailableCharges(), 0);

	// The next truck stays on the pad until the pad is charged again.
	truck = placeTruck();
	const auto isThrown = [&] { return truck->GetActorLocation().Z > 400; };
	EXPECT_FALSE(Bench.StepUntil(isThrown, 2));
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	EXPECT_TRUE(Bench.StepUntil(isThrown, 20));

	// Ann only crosses the pad before it is charged again, and stays on the ground.
	APawn* const body = FindOnServer(TEXT("Ann"))->GetPawn();
	for (const FVector& place : {pad->GetActorLocation() + FVector(0, 0, 150), body->GetActorLocation()})
	{
		body->SetActorLocation(place);
		Bench.Step(16);
	}
	const auto isAnnThrown = [body] { return body->GetActorLocation().Z > 400; };
	EXPECT_TRUE(Bench.StepUntil([&] { return isAnnThrown() || pad->GetNumAvailableCharges() > 1; }, 20));
	EXPECT_FALSE(isAnnThrown());
}

TEST_F(Halls, BuildingsHaveTheSameShapeForLateJoiners)
{
	TArray<AQPBuildable*> buildings;
	const auto place = [&](const TCHAR* name, TFunctionRef<void(AQPBuildable*)> setUp)
	{
		const FTransform at(FVector(0, 3000 + 3000 * buildings.Num(), 0));
		AQPBuildable* const building = Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(name), at);
		setUp(building);
		building->FinishSpawning(at);
		buildings.Add(building);
	};
	place(TEXT("Building/Build_Ladder"),
		[](AQPBuildable* ladder) { CastChecked<AQPBuildableLadder>(ladder)->SetNumSegments(7, true); });
	place(TEXT("Building/Build_Beam"), [](AQPBuildable* beam) { CastChecked<AQPBuildableBeam>(beam)->SetLength(1234); });
	place(TEXT("Building/Build_LiftHole"), [](AQPBuildable* hole)
		{ CastChecked<AQPBuildablePassthroughBase>(hole)->SetSnappedBuildingThickness_BeforeBeginPlay(900); });
	place(TEXT("Building/Build_SpringPad"), [](AQPBuildable* pad) { CastChecked<AQPBuildableJumppad>(pad)->SetLaunchAngle(45); });
	place(TEXT("Building/Build_Road"),
		[](AQPBuildable* road)
		{
			const FVector way(600, 0, 0);
			CastChecked<AQPBuildableRoad>(road)->SetSplineData(
				{{FVector::ZeroVector, way, way}, {FVector(900, 900, 100), way, way}});
		});
	place(TEXT("Building/Build_Decoration"),
		[](AQPBuildable* decoration)
		{
			CastChecked<AQPBuildableDecor>(decoration)
				->SetDecorMesh(LoadObject<UStaticMesh>(nullptr, TEXT("/Game/Building/Mesh_Column.Mesh_Column")));
		});
	place(TEXT("Lights/Build_Floodlight"),
		[](AQPBuildable* light) { CastChecked<AQPBuildableFloodlight>(light)->SetFixtureAngle(60); });
	FNetMachine& bob = Join(TEXT("Bob"));
	for (const AQPBuildable* const building : buildings)
	{
		const FBox shape = building->GetComponentsBoundingBox();
		for (UWorld* const world : {Ann.GetWorld(), bob.GetWorld()})
		{
			const auto looksTheSame = [&]
			{
				for (TActorIterator<AQPBuildable> it(world, building->GetClass()); it; ++it)
				{
					const FBox seen = it->GetComponentsBoundingBox();
					return seen.Min.Equals(shape.Min, 1) && seen.Max.Equals(shape.Max, 1);
				}
				return false;
			};
			EXPECT_TRUE(Bench.StepUntil(looksTheSame)) << testing::PrintToString(building->GetName() + shape.ToString());
		}
	}
	EXPECT_EQ((*TActorIterator<AQPBuildableFloodlight>(bob))->GetFixtureAngle(), 60);
}
