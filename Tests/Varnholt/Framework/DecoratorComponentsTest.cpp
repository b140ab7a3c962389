#include "Buildables/QPBuildable.h"
#include "Buildables/QPLadderComponent.h"
#include "Buildables/QPSignificantNetworkRCO.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Decor/QPTriggerBoxTemplate.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerState.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"

#include <gtest/gtest.h>

namespace
{
	const char* const Tower = R"({
		"Deco_Tower": {
			"parent": "QPDecorationTemplate",
			"components": {
				"Sensor": { "class": "QPTriggerBoxTemplate", "RelativeLocation": { "Z": 50 } },
				"Rungs": { "class": "QPLadderComponent", "RelativeLocation": { "X": 70 } }
			}
		},
		"Build_Tower": { "parent": "QPBuildable", "mDecoratorClass": "Deco_Tower" }
	})";

	FString ListParts(const AActor* building)
	{
		FString parts;
		for (const UActorComponent* const component : building->GetComponents())
		{
			const USceneComponent* const part = Cast<USceneComponent>(component);
			if (part && (part->IsA<UQPLadderComponent>() || part->IsA<UQPTriggerBoxTemplate>()))
			{
				parts += part->GetClass()->GetName() + TEXT(" at ") + part->GetComponentLocation().ToString() + TEXT("\n");
			}
		}
		return parts;
	}
}

TEST(DecoratorComponents, ExistOnlyWhilePlayersAreNear)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Tower.json"), Tower);
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	AQPBuildable* const tower = bench.Server->SpawnActor<AQPBuildable>(
		LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Tower.Build_Tower_C")), FVector(1000, 0, 0), FRotator::ZeroRotator);
	struct FNeighbour
	{
		FNetMachine* Machine = nullptr;
		AQPPlayerController* Controller = nullptr;
		UQPSignificantNetworkRCO* Calls = nullptr;
		AQPBuildable* Tower = nullptr;
	};
	const auto join = [&](const TCHAR* name)
	{
		FNetMachine& machine = bench.AddClient(FString(TEXT("?Name=")) + name);
		FNeighbour neighbour{&machine};
		EXPECT_TRUE(bench.StepUntil(
			[&]
			{
				neighbour.Controller = Cast<AQPPlayerController>(machine.GetController());
				neighbour.Calls = neighbour.Controller->GetRemoteCallObjectOfClass<UQPSignificantNetworkRCO>();
				neighbour.Tower = bench.FindCopy(machine, tower);
				return neighbour.Calls && neighbour.Tower;
			}));
		return neighbour;
	};
	const FNeighbour ann = join(TEXT("Ann"));
	const FNeighbour ben = join(TEXT("Ben"));
	EXPECT_EQ(ListParts(tower), TEXT(""));

	const FString parts = TEXT("QPLadderComponent at X=1070.000 Y=0.000 Z=0.000\n"
							   "QPTriggerBoxTemplate at X=1000.000 Y=0.000 Z=50.000\n");
	for (const FNeighbour& player : {ann, ben, ann})
	{
		player.Calls->Server_RequestDecoratorSignificantComponents(player.Tower, player.Controller);
		EXPECT_TRUE(bench.StepUntil([&] { return ListParts(tower) == parts; })) << ListParts(tower);
	}
	ann.Calls->Server_RemoveDecoratorSignificantComponents(ann.Tower, ann.Controller);
	bench.Settle(16);
	EXPECT_EQ(ListParts(tower), parts) << "Ben is still there";

	const auto findOnServer = [&](const TCHAR* name)
	{
		for (FConstPlayerControllerIterator it = bench.Server->GetPlayerControllerIterator(); it; ++it)
		{
			if ((*it)->PlayerState->GetPlayerName() == name)
			{
				return Cast<AQPPlayerController>(it->Get());
			}
		}
		return static_cast<AQPPlayerController*>(nullptr);
	};
	// A player cannot register with a building that is far away.
	AQPBuildable* const farTower =
		bench.Server->SpawnActor<AQPBuildable>(tower->GetClass(), FVector(50000, 0, 0), FRotator::ZeroRotator);
	farTower->bAlwaysRelevant = true;
	AQPBuildable* farCopy = nullptr;
	ASSERT_TRUE(bench.StepUntil([&] { return (farCopy = bench.FindCopy(*ann.Machine, farTower)) != nullptr; }));
	ann.Calls->Server_RequestDecoratorSignificantComponents(farCopy, ann.Controller);
	bench.Settle(16);
	EXPECT_EQ(ListParts(farTower), TEXT(""));

	// A player cannot send calls in the name of another one.
	FLogCapture log;
	UQPSignificantNetworkRCO* const calls = findOnServer(TEXT("Ann"))->GetRemoteCallObjectOfClass<UQPSignificantNetworkRCO>();
	calls->Server_RemoveDecoratorSignificantComponents(tower, findOnServer(TEXT("Ben")));
	ann.Calls->Server_RemoveDecoratorSignificantComponents(nullptr, ann.Controller);
	bench.Settle(16);
	EXPECT_EQ(ListParts(tower), parts);
	EXPECT_TRUE(log.Contains(TEXT("Server_RemoveDecoratorSignificantComponents_Implementation Missing buildable actor ")));

	ben.Calls->Server_RemoveDecoratorSignificantComponents(ben.Tower, ben.Controller);
	EXPECT_TRUE(bench.StepUntil([&] { return ListParts(tower).IsEmpty(); }));
}
