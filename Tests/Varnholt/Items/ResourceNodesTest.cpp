#include "Async/ParallelFor.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "ItemsGame.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPResourceNodeRepresentation.h"
#include "NetBench.h"
#include "Resources/QPResourceNode.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class ResourceNodes : public testing::Test
	{
	protected:
		AQPResourceNode* Spawn(const TCHAR* name) const { return Spawn(*static_cast<UWorld*>(World), name); }
		static AQPResourceNode* Spawn(UWorld& world, const TCHAR* name)
		{
			const FString path = FString::Printf(TEXT("/Game/World/%s.%s_C"), name, name);
			return world.SpawnActor<AQPResourceNode>(LoadClass<AQPResourceNode>(nullptr, *path));
		}

		FTestWorld World{{.GameMode = AItemsGameMode::StaticClass()}};
	};
}

TEST_F(ResourceNodes, GiveResourcesUntilTheyAreEmpty)
{
	AQPResourceNode* const iron = Spawn(TEXT("Node_Iron"));
	EXPECT_EQ(iron->ExtractResource(1000), 1000);
	EXPECT_TRUE(iron->HasAnyResources());

	AQPResourceNode* const stone = Spawn(TEXT("Node_Stone"));
	EXPECT_EQ(stone->ExtractResource(497), 497);
	EXPECT_EQ(stone->ExtractResource(5), 3);
	EXPECT_FALSE(stone->HasAnyResources());
	EXPECT_EQ(stone->ExtractResource(5), 0);

	stone->InitResource(stone->GetResourceClass(), EResourceAmount::RA_Rich, EResourcePurity::RP_Pure);
	const FInt32Interval rich = AQPResourceNode::GetResourceAmount(EResourceAmount::RA_Rich);
	for (AQPResourceNode* const node : {stone, Spawn(TEXT("Node_StoneRich"))})
	{
		const int32 left = node->ExtractResource(rich.Max + 1);
		EXPECT_TRUE(left >= rich.Min && left <= rich.Max) << left;
	}
}

TEST_F(ResourceNodes, AreMinedByHand)
{
	FTestPlayer player(World);
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	ann->GetInventory()->SetDefaultSize(1);
	// Purer nodes give more at a time: trunc(1 / speed + 1).
	struct FCase
	{
		const TCHAR* Node;
		float Speed;
		int32 Step;
	};
	const FCase cases[] = {{TEXT("Node_IronImpure"), 2.f, 1}, {TEXT("Node_Iron"), 1.f, 2}, {TEXT("Node_IronPure"), 0.5f, 3}};
	for (const FCase& item : cases)
	{
		AQPResourceNode* const node = Spawn(item.Node);
		EXPECT_EQ(node->GetExtractionSpeedMultiplier(), item.Speed);
		EXPECT_EQ(node->GetNumResourcesPerExtract(), item.Step);
		ann->GetInventory()->Empty();
		FUseState state;
		IQPUseableInterface::Execute_UpdateUseState(node, ann, FVector::ZeroVector, nullptr, state);
		EXPECT_EQ(state.State, UQPUseState_Valid::StaticClass());
		node->ExtractResourceAndGiveToPlayer(ann, item.Step);
		EXPECT_EQ(ann->GetInventory()->GetNumItems(node->GetResourceClass()), item.Step);
		ann->GetInventory()->AddStack(FInventoryStack(10000, node->GetResourceClass()), true);
		IQPUseableInterface::Execute_UpdateUseState(node, ann, FVector::ZeroVector, nullptr, state);
		EXPECT_EQ(state.State, UQPUseState_NodeFullInventory::StaticClass());
	}

	AQPResourceNode* const finite = Spawn(TEXT("Node_Stone"));
	finite->ExtractResourceAndGiveToPlayer(ann, 100);
	EXPECT_EQ(finite->ExtractResource(1000), 500) << "what did not fit into the bag was lost";

	for (AQPResourceNode* const node : {finite, Spawn(TEXT("Node_RawOil"))})
	{
		FUseState state;
		IQPUseableInterface::Execute_UpdateUseState(node, ann, FVector::ZeroVector, nullptr, state);
		EXPECT_EQ(state.State, UQPUseState_NonConveyorResource::StaticClass()) << node->GetName();
	}
}

TEST_F(ResourceNodes, RadiateUntilTheyAreEmpty)
{
	const AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(static_cast<UWorld*>(World));
	AQPResourceNode* const node = Spawn(TEXT("Node_GlowOre"));
	ASSERT_TRUE(radioactivity->FindSource(node));
	EXPECT_EQ(radioactivity->FindSource(node)->Emitters[0].Amount, 100);
	EXPECT_FALSE(radioactivity->FindSource(Spawn(TEXT("Node_Iron"))));

	node->InitResource(node->GetResourceClass(), EResourceAmount::RA_Poor, EResourcePurity::RP_Normal);
	ParallelFor(TEXT("Extract"), 1, 1, [node](int32) { node->ExtractResource(1000000); });
	World.Step();
	EXPECT_FALSE(radioactivity->FindSource(node));
}

TEST_F(ResourceNodes, AreReplicatedToClients)
{
	FNetBench bench({.GameMode = AItemsGameMode::StaticClass()});
	FNetMachine& ann = bench.AddClient();
	AQPResourceNode* const node = Spawn(*bench.Server.GetWorld(), TEXT("Node_Stone"));
	EXPECT_TRUE(node->FindComponentByClass<UBoxComponent>());
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, node) != nullptr; }));
	const AQPResourceNode* const copy = bench.FindCopy(ann, node);
	const auto countMarks = [&]
	{
		TArray<UQPActorRepresentation*> marks;
		AQPActorRepresentationManager::Get(ann.GetWorld())->GetAllActorRepresentations(marks);
		marks.RemoveAll(
			[](const UQPActorRepresentation* mark) { return mark->GetRepresentationType() == ERepresentationType::RT_Player; });
		return marks.Num();
	};

	node->SetIsOccupied(true);
	node->ExtractResource(100);
	EXPECT_TRUE(bench.StepUntil([&] { return copy->IsOccupied() && copy->GetResoucesLeftText().ToString() == TEXT("400"); }));
	node->ScanResourceNodeScan_Server();
	node->ScanResourceNodeScan_Server();
	EXPECT_TRUE(bench.StepUntil([&] { return countMarks() == 1; }));
	node->RemoveResourceNodeScan_Server();
	bench.Settle(10);
	EXPECT_EQ(countMarks(), 1);
	node->RemoveResourceNodeScan_Server();
	EXPECT_TRUE(bench.StepUntil([&] { return countMarks() == 0; }));
}
