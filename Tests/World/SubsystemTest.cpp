#include "Engine/GameInstance.h"
#include "LifeActors.h"
#include "LifeSubsystems.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

bool UClockSubsystem::IsWanted;

void UFirstSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	EXPECT_NE(collection.InitializeDependency<USecondSubsystem>(), nullptr);
	GetEvents().Add(TEXT("First starts"));
}

void UFirstSubsystem::Deinitialize()
{
	GetEvents().Add(TEXT("First ends"));
}

void USecondSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	GetEvents().Add(TEXT("Second starts"));
}

void USecondSubsystem::Deinitialize()
{
	GetEvents().Add(TEXT("Second ends"));
}

void UClockSubsystem::OnWorldBeginPlay(UWorld& world)
{
	GetEvents().Add(world.HasBegunPlay() ? TEXT("Clock is late") : TEXT("Clock begins"));
}

void UClockSubsystem::Deinitialize()
{
	EXPECT_EQ(GetWorld()->GetSubsystem<UClockSubsystem>(), nullptr);
	GetEvents().Add(TEXT("Clock ends"));
	Super::Deinitialize();
}

TEST(Subsystems, AreCreatedAndDestroyedWithTheirOwner)
{
	GetEvents().Empty();
	{
		FTestWorld world;
		EXPECT_EQ(world->GetSubsystem<UClockSubsystem>(), nullptr);
		const UGameInstance& game = world.GetGameInstance();
		EXPECT_EQ(game.GetSubsystem<UFirstSubsystem>()->GetGameInstance(), &game);
		EXPECT_EQ(game.GetSubsystemArray<UGameInstanceSubsystem>(),
			(TArray<UGameInstanceSubsystem*>{game.GetSubsystem<USecondSubsystem>(), game.GetSubsystem<UFirstSubsystem>()}));
	}
	EXPECT_EQ(FString::Join(GetEvents(), TEXT(", ")), TEXT("Second starts, First starts, First ends, Second ends"));

	GetEvents().Empty();
	TGuardValue<bool> wanted(UClockSubsystem::IsWanted, true);
	{
		FTestWorld world;
		const UClockSubsystem* const clock = world->GetSubsystem<UClockSubsystem>();
		ASSERT_NE(clock, nullptr);
		world.Step(0.25f, 2);
		EXPECT_EQ(clock->Time, 0.5f);
		FActorSpawnParameters parameters;
		parameters.Name = TEXT("Rock");
		world.Spawn<ALifeActor>(FVector::ZeroVector, parameters)->WhenEnded = [&]
		{ EXPECT_EQ(world->GetSubsystem<UClockSubsystem>(), nullptr); };
	}
	const TArray<FString> events = GetEvents().FilterByPredicate(
		[](const FString& event) { return event.Contains(TEXT("Clock")) || event.Contains(TEXT("EndPlay(")); });
	EXPECT_EQ(FString::Join(events, TEXT(", ")), TEXT("Clock begins, Rock.EndPlay(LevelTransition), Clock ends"));
	GetEvents().Empty();
}
