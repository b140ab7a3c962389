#include "Character/QPCharacterPlayer.h"
#include "ContentBench.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureController.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/PlayerController.h"
#include "NetBench.h"
#include "PlayersGame.h"
#include "Progression/QPStatisticsSubsystem.h"

#include <gtest/gtest.h>

TEST(Perception, PlayersKnowWhichCreaturesChaseThem)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Beast.json"),
		R"({ "Beast": { "parent": "QPCreature", "components": { "CharacterMesh0": { "SkeletalMesh": "Mesh_PlayerBody" } } } })");
	FNetBench bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FNetMachine& ann = bench.AddClient();
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(bench.GetConnection(ann)->PlayerController->GetPawn());
	const auto addBeast = [&](double x)
	{
		AQPCreature* const beast = bench.Server->SpawnActor<AQPCreature>(
			LoadClass<AQPCreature>(nullptr, TEXT("/Test/Beast.Beast_C")), FVector(x, 0, 100), FRotator::ZeroRotator);
		AQPCreatureController* const controller = bench.Server->SpawnActor<AQPCreatureController>();
		controller->Possess(beast);
		controller->SetAggro(body, 5);
		controller->SetAggro(body, 7);
		return controller;
	};
	AQPCreatureController* const first = addBeast(500);
	AQPCreatureController* const second = addBeast(-500);
	const auto hears = [&](int32 count, int32 attackers)
	{
		return bench.StepUntil(
			[&]
			{
				const AQPCharacterPlayer* const own = bench.FindCopy(ann, body);
				return own && own->GetActorPerceptionInfoArray().Num() == count && own->GetIncomingAttackers() == attackers;
			});
	};

	EXPECT_TRUE(hears(2, 0));
	EXPECT_EQ(bench.FindCopy(ann, body)->GetActorPerceptionInfoArray()[0].AggroLevel, 7);
	first->SetCreatureState(ECreatureState::CS_Fight);
	EXPECT_TRUE(hears(2, 1));
	first->GetControlledCreature()->GetHealthComponent()->Kill();
	EXPECT_TRUE(hears(1, 0));
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(bench.Server.GetWorld());
	EXPECT_EQ(statistics->Stat_GetNumCreatureKilled(second->GetControlledCreature()->GetClass()), 1);
	second->SetAggro(body, 0);
	EXPECT_TRUE(hears(0, 0));
}
