#include "CollisionQueryParams.h"
#include "Components/BoxComponent.h"
#include "Engine/HitResult.h"
#include "EngineUtils.h"
#include "GameFramework/PhysicsVolume.h"
#include "GameFramework/PlayerStart.h"
#include "LandscapeProxy.h"
#include "Resources/QPResourceNode.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SampleMaps, NodesAndPlayerStartsOfHillsAreOnTheGround)
{
	FTestWorld world({.Map = TEXT("Hills")});
	const auto findGround = [&](const FVector& from, const FVector& to, const AActor* standing, FHitResult& hit)
	{
		world->LineTraceSingleByObjectType(
			hit, from, to, FCollisionObjectQueryParams(ECC_WorldStatic), FCollisionQueryParams(NAME_None, false, standing));
		return Cast<ALandscapeProxy>(hit.GetActor()) != nullptr;
	};
	double highest = 0;
	int32 count = 0;
	for (const AActor* const actor : TActorRange<AActor>(world))
	{
		if (actor->IsA<AQPResourceNode>() || actor->IsA<APlayerStart>())
		{
			FHitResult hit;
			const FVector place = actor->GetActorLocation();
			EXPECT_TRUE(findGround(place + FVector(0, 0, 100), place - FVector(0, 0, 200), actor, hit)) << actor->GetName();
			highest = FMath::Max(highest, hit.Location.Z);
			++count;
		}
	}
	EXPECT_GE(count, 4);
	EXPECT_GT(highest, 6000);
	FHitResult hit;
	EXPECT_TRUE(findGround(FVector(0, 0, -5000), FVector(0, 0, 5000), nullptr, hit))
		<< "what fell through is looked for from below";

	UBoxComponent* const swimmer = NewObject<UBoxComponent>(world.Spawn<AActor>());
	swimmer->SetShouldUpdatePhysicsVolume(true);
	swimmer->SetWorldLocation(FVector(20000, 10000, -600));
	swimmer->RegisterComponent();
	swimmer->UpdateOverlaps();
	EXPECT_TRUE(swimmer->GetPhysicsVolume()->bWaterVolume);
}

TEST(SampleMaps, WallsKeepPlayersFromFallingOffTheEdge)
{
	for (const TCHAR* const map : {TEXT("Camp"), TEXT("FlatGround"), TEXT("Hills"), TEXT("Landing")})
	{
		FTestWorld world({.Map = map});
		for (const double yaw : {0., 90., 180., 270.})
		{
			const FVector out = FRotator(0, yaw, 0).Vector();
			const FVector height(0, 0, 1000);
			FHitResult hit;
			EXPECT_TRUE(world->LineTraceSingleByChannel(hit, out * 48000 + height, out * 52000 + height, ECC_Pawn))
				<< FString(map) << " " << yaw;
		}
	}
}

TEST(SampleMaps, PlayerStartsAreCloseTogether)
{
	for (const TCHAR* const map : {TEXT("Camp"), TEXT("FlatGround"), TEXT("Hills"), TEXT("Landing")})
	{
		FTestWorld world({.Map = map});
		FBox starts(ForceInit);
		for (TActorIterator<APlayerStart> it(world); it; ++it)
		{
			starts += it->GetActorLocation();
		}
		EXPECT_LT(starts.GetSize().Size(), 2000) << FString(map);
	}
}
