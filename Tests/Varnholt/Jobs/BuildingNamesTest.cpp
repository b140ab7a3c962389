// The names by which players call things

#include "Buildables/QPBuildable.h"
#include "NamedThings.h"
#include "Recipes/QPRecipe.h"
#include "TypingPlayers.h"

namespace
{
	class BuildingNames : public FTypingPlayersTest
	{
	protected:
		/** Returns where the player finds a thing. Empty if there is none with this name. */
		TOptional<FVector> Find(const FNetMachine& player, const TCHAR* name) const
		{
			FNamedThings::FThing thing;
			return FNamedThings(*GetController(player)).Find(name, thing) ? thing.Actor->GetActorLocation()
																		  : TOptional<FVector>();
		}
	};
}

TEST_F(BuildingNames, StayTheSameForAllPlayers)
{
	AActor* const first = Build("Machines/Build_SmallContainer", {10, 0});
	TMap<const TCHAR*, FVector> containers = {
		{TEXT("Small Container 2"), Build("Machines/Build_SmallContainer", {20, 0})->GetActorLocation()},
		{TEXT("Small Container 3"), Build("Machines/Build_SmallContainer", {5, 0})->GetActorLocation()}};
	const FNetMachine* ben = nullptr;
	const auto expectNames = [&](const char* moment)
	{
		SCOPED_TRACE(moment);
		Bench.Settle();
		for (const FNetMachine* const player : {static_cast<const FNetMachine*>(&Ann), ben})
		{
			for (const auto& [name, container] : player ? containers : TMap<const TCHAR*, FVector>())
			{
				const TOptional<FVector> found = Find(*player, name);
				EXPECT_TRUE(found && found->Equals(container, 1)) << FString(name);
			}
			EXPECT_FALSE(player && Find(*player, TEXT("Small Container 1")));
		}
	};
	first->Destroy();
	expectNames("after one was dismantled");
	Play({{"WalkTo Small Container 1", "Nothing with this name was found. The nearest one is Small Container 3"}});
	containers.Add(TEXT("Small Container 4"), Build("Machines/Build_SmallContainer", {10, 0})->GetActorLocation());
	ben = &Join(TEXT("Ben"));
	expectNames("after Ben has joined");
	SaveAndLoad();
	expectNames("after loading");
}

/** Floors have no actors. */
TEST_F(BuildingNames, NumberFloorsToo)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	for (const double distance : {800., 3000.})
	{
		const FTransform place(feet + FVector(distance, 0, 0));
		AQPBuildable* const floor =
			Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")), place);
		// Without a recipe, the floor would keep its actor.
		floor->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
		floor->FinishSpawning(place);
	}
	const FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Settle();
	for (const FNetMachine* const player : {static_cast<const FNetMachine*>(&Ann), &ben})
	{
		const FNamedThings things(*GetController(*player));
		FNamedThings::FThing first, second;
		ASSERT_TRUE(things.Find(TEXT("Floor 1"), first) && things.Find(TEXT("Floor 2"), second)) << things.TellOfNear();
		EXPECT_NEAR(second.Place.X - first.Place.X, 2200, 1);
		EXPECT_TRUE(things.TellOfNear().Contains(TEXT("Floor 2 ("))) << things.TellOfNear();
	}
}

TEST_F(BuildingNames, SayWhichFloorsAreAboveAndBelowThePlayer)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	// Ann stands on the first floor. The last one covers the third one.
	for (const FVector& place : {FVector(0, 0, -40), FVector(0, 0, 360), FVector(2000, 0, 0), FVector(2000, 0, 100)})
	{
		Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")), feet + place);
	}
	// This floor keeps its actor, as in a drafting room.
	Build("Building/Build_HallFloor", {30, 0});
	Bench.Settle();
	const FString list = FNamedThings(*GetController(Ann)).TellOfNear();
	for (const TCHAR* const text : {TEXT("Floor 1 (you stand on it)"), TEXT("Floor 2 (4 m above)"),
			 TEXT("Floor 3 (20 m ahead) and also 5"), TEXT("Floor 4 (on top of Floor 3, 20 m ahead)")})
	{
		EXPECT_TRUE(list.Contains(text)) << list;
	}
}

/** Previews also say "left" and "right" as the player sees the machine. */
TEST_F(BuildingNames, TellInletsApartAsEachPlayerSeesThem)
{
	const AActor* const press = Build("Machines/Build_TwoBeltPress", {12, 0});
	Play({{"N Slow Belt"}, {"LookAt Right Inlet of Two-Belt Press 1"}, {"Click", "starts at the right inlet of Two-Belt Press 1"},
		{"Q"}, {"N Slow Belt"}, {"WalkTo left inlet of two-belt press"},
		{"Click", "starts at the left inlet of Two-Belt Press 1"}});
	const FNetMachine& ben = Join(TEXT("Ben"));
	const auto findRightInlet = [&](const FVector& place)
	{
		FindBodyOnServer(Bench, ben)->TeleportTo(press->GetActorLocation() + place, FRotator::ZeroRotator);
		Bench.Settle();
		FVector end = FVector::ZeroVector;
		EXPECT_TRUE(FNamedThings(*GetController(ben)).FindEnd(TEXT("RIGHT INLET OF Two-Belt Press 1"), nullptr, end));
		return end.Y - press->GetActorLocation().Y;
	};
	EXPECT_NEAR(findRightInlet(FVector(-1000, 0, 100)), 100, 1) << "in front of the press";
	EXPECT_NEAR(findRightInlet(FVector(1000, 0, 100)), -100, 1) << "behind it";
}
