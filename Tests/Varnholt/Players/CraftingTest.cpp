#include "ContentBench.h"
#include "GameFramework/WorldSettings.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "ScreenKeys.h"

namespace
{
	/** Ann stands at a crafting bench, and its window is open. */
	class Crafting : public FJoinedPlayersTest
	{
	protected:
		Crafting() : FJoinedPlayersTest(TEXT("Camp")), Ann(Join(TEXT("Ann"))) {}

		void SetUp() override
		{
			Building = Bench.Server->SpawnActor<AActor>(
				LoadSample<AActor>(TEXT("Machines/Build_CraftingBench")), FVector(-4000, -6000, 0), FRotator::ZeroRotator);
			UQPWorkBench* const onServer = Building->FindComponentByClass<UQPWorkBench>();
			Pockets = FindBodyOnServer(Bench, Ann)->GetInventory();
			Pockets->Empty();
			Pockets->AddStack(FInventoryStack(300, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"))));
			ASSERT_NO_FATAL_FAILURE(OpenThing(Bench, Ann, Building));
			WorkBench = Bench.FindCopy(Ann, onServer);
			WorkBench->SetRecipe(Recipe);
		}
		int32 CountPlates() const { return Pockets->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))); }

		const TSubclassOf<UQPRecipe> Recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate"));
		FNetMachine& Ann;
		/** On the server. */
		AActor* Building = nullptr;
		/** Ann's copy. */
		UQPWorkBench* WorkBench = nullptr;
		/** On the server. */
		UQPInventoryComponent* Pockets = nullptr;
	};
}

TEST_F(Crafting, LosesNothingDuringAConnectionLoss)
{
	constexpr float LongestSilence = 55.f;
	const UWidget* const button = FindOnScreen(*GetBaseUI(Ann), TEXT("Craft"));
	ASSERT_TRUE(button) << ReadScreen(Ann);
	Ann.GetScreen().PointAt(button->GetCachedWidget());
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	for (const auto& [speed, frame] : {std::pair(1.f, 0.15f), {4.f, 0.5f}, {0.5f, 0.5f}})
	{
		Bench.Server->GetWorldSettings()->SetTimeDilation(speed);
		Bench.HoldCalls(Ann, TEXT("Server_PayCraft"));
		Bench.Step(Second / 2);
		const int32 before = CountPlates();
		Bench.Step(FMath::RoundToInt(LongestSilence / frame), frame);
		EXPECT_EQ(CountPlates(), before);
		Bench.ReleaseCalls(Ann);
		Bench.Step(Second / 2);
		EXPECT_NEAR(CountPlates() - before, LongestSilence * speed / WorkBench->GetCurrentDuration(), 2.f) << speed;
	}
}

TEST_F(Crafting, IsNoFasterForManipulatedClients)
{
	for (int32 frame = 0; frame < 10 * Second; ++frame)
	{
		USampleRequests::Get(GetBody(Ann))->Server_PayCraft(WorkBench, Recipe);
		Bench.Step();
	}
	const float seconds = FindBodyOnServer(Bench, Ann)->GetQPPlayerController()->GetGameTimeSinceCreation();
	EXPECT_GT(CountPlates(), 1);
	EXPECT_LE(CountPlates(), seconds / WorkBench->GetCurrentDuration() + 2);
}

TEST_F(Crafting, IsFasterWithTurboProduction)
{
	const TGuardValue<bool> turbo(GCheatTurboProductionMode, true);
	Ann.Do([&] { WorkBench->Produce(WorkBench->GetCurrentDuration() / 5); });
	Bench.Step(Second / 2);
	EXPECT_GT(CountPlates(), 0);
}

TEST_F(Crafting, OffersRecipesThatNameTheWorkbenchComponent)
{
	const FContentFolder folder(TEXT("/Recipes/"));
	folder.Write(TEXT("Recipes.json"), R"({
		"Recipe_Toy": {
			"parent": "/Game/Recipes/Recipe_PressPlate",
			"mProducedIn": ["WorkBench_Hands"], "mDisplayNameOverride": true, "mDisplayName": "Toy"
		}
	})");
	AQPRecipeManager::Get(Bench.Server.GetWorld())
		->AddAvailableRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Recipes/Recipe_Toy.Recipe_Toy_C")));
	ExpectOnScreen(Bench, Ann, TEXT("Toy"));
	ChooseOnScreen(Bench, Ann, TEXT("Choose"), TEXT("Toy"));
	Ann.Do([&] { WorkBench->Produce(WorkBench->GetCurrentDuration()); });
	EXPECT_TRUE(Bench.StepUntil([&] { return CountPlates() == 1; }));
}

TEST_F(Crafting, OnlyOnePlayerCanUseABenchAtATime)
{
	const auto isOpen = [](const FNetMachine& player) { return FindOnScreen(*GetBaseUI(player), TEXT("Craft")) != nullptr; };
	FNetMachine& ben = Join(TEXT("Ben"));
	Ann.GetScreen().Tap(EKeys::Escape);
	ASSERT_NO_FATAL_FAILURE(LookAtThing(Bench, ben, Building));
	ASSERT_NO_FATAL_FAILURE(LookAtThing(Bench, Ann, Building));
	Ann.GetScreen().Tap(EKeys::E);
	ben.GetScreen().Tap(EKeys::E);
	Bench.Step();
	EXPECT_TRUE(isOpen(Ann) && isOpen(ben)) << "the server has not answered yet";
	EXPECT_TRUE(Bench.StepUntil([&] { return !isOpen(Ann) || !isOpen(ben); }, 2));
	const FNetMachine& first = isOpen(Ann) ? Ann : ben;
	const FNetMachine& second = isOpen(Ann) ? ben : Ann;
	ExpectOnScreen(Bench, second, TEXT("works at the Crafting Bench"));
	first.GetScreen().Tap(EKeys::Escape);
	ExpectOnScreen(Bench, second, TEXT("to use Crafting Bench"));
	second.GetScreen().Tap(EKeys::E);
	ExpectOnScreen(Bench, second, TEXT("[Choose Round"));
}
