#include "ContentBench.h"
#include "Engine/DamageEvents.h"
#include "Engine/Level.h"
#include "Environment/QPGasPillar.h"
#include "Environment/QPGasPillarCloud.h"
#include "Environment/QPSporeFlower.h"
#include "SampleContent.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

TEST(SavedGas, DestroyedRocksAndFlowersStayDestroyed)
{
	const FContentFolder content(TEXT("/Gas/"));
	content.Write(TEXT("Gas.json"), R"({ "Gorge": { "type": "Map", "actors": {
		"Rock": { "class": "Gas_Rock", "location": [0, 0, 0], "mNearbyGasCloud": "Gas" },
		"Whole": { "class": "Gas_Rock", "location": [5000, 0, 0], "mNearbyGasCloud": "Gas" },
		"Gas": { "class": "Gas_Cloud", "mProximityPillarWorldLocations": [[0, 0, 300], [5000, 0, 300]] },
		"Dead": { "class": "Flower_Spores", "location": [0, 500, 0] },
		"Dying": { "class": "Flower_Spores", "location": [0, 900, 0] },
		"Alive": { "class": "Flower_Spores", "location": [0, 1300, 0] }
	} } })");
	const auto find = [](UWorld* world, const TCHAR* name) { return FindObject<AActor>(world->PersistentLevel, name); };
	const auto hit = [&](UWorld* world, const TCHAR* name) {
		find(world, name)->TakeDamage(100, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Blast"))), nullptr, nullptr);
	};
	const auto isBroken = [&](UWorld* world, const TCHAR* name)
	{ return Cast<AQPGasPillar>(find(world, name))->GetDestructibleActorState() != EDestructibleActorState::DSS_Intact; };
	{
		FSavedWorld world(TEXT("/Gas/Gorge"));
		world.Step(0.5f, 2);
		hit(world, TEXT("Rock"));
		hit(world, TEXT("Dead"));
		world.Step(0.5f, 22);
		hit(world, TEXT("Dying"));
		world.Step();
		EXPECT_TRUE(isBroken(world, TEXT("Rock")));
		world.Save(TEXT("Gorge"));
	}
	FSavedWorld world(TEXT("/Gas/Gorge"), TEXT("?loadgame=Gorge"));
	world.Step(0.5f, 4);
	EXPECT_TRUE(isBroken(world, TEXT("Rock")));
	EXPECT_FALSE(isBroken(world, TEXT("Whole")));
	EXPECT_FALSE(IsValid(find(world, TEXT("Dead"))));
	EXPECT_TRUE(IsValid(find(world, TEXT("Alive"))));
	world.Step(0.5f, 22);
	EXPECT_FALSE(IsValid(find(world, TEXT("Dying"))));
	EXPECT_TRUE(Cast<AQPGasPillarCloud>(find(world, TEXT("Gas")))->GetNiagaraComponent());
	hit(world, TEXT("Whole"));
	world.Step(0.5f, 12);
	EXPECT_FALSE(Cast<AQPGasPillarCloud>(find(world, TEXT("Gas")))->GetNiagaraComponent());
}
