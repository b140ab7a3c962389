#include "AkAudioDevice.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunState.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Vehicles/QPVehicle.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann has joined. She holds the build gun and looks at the ground in front of her. */
	class BuildGun : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		BuildGun() : FJoinedPlayersTest(TEXT("FlatGround"), GetParam())
		{
			AQPRecipeManager::Get(Bench.Server.GetWorld())->AddAvailableRecipe(Recipe);
			OnServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
			GetController(Ann)->SetControlRotation(FRotator(-30, 0, 0));
			OnServer->GetInventory()->Empty();
			for (const FItemAmount& cost : UQPRecipe::GetIngredients(Recipe))
			{
				OnServer->GetInventory()->AddStack(FInventoryStack(cost.Amount, cost.ItemClass));
			}
		}

		AQPCharacterPlayer* GetAnn() { return GetBody(Ann); }
		AQPHologram* GetPreview()
		{
			const UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(GetAnn()->GetBuildGun()->GetCurrentState());
			return state ? state->GetHologram() : nullptr;
		}
		bool CanBuild() { return GetPreview() && !GetPreview()->IsHidden() && GetPreview()->CanConstruct(); }
		int32 CountItems() const
		{
			int32 count = 0;
			for (const FItemAmount& cost : UQPRecipe::GetIngredients(Recipe))
			{
				count += OnServer->GetInventory()->GetNumItems(cost.ItemClass);
			}
			return count;
		}
		AQPBuildable* Find(const FNetMachine& machine) const
		{
			for (TActorIterator<AQPBuildable> it(machine.GetWorld(), AQPBuildable::GetBuildableClassFromRecipe(Recipe)); it; ++it)
			{
				return IsValid(*it) && !it->GetIsDismantled() ? *it : nullptr;
			}
			return nullptr;
		}

		const TSubclassOf<UQPRecipe> Recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallSmelter"));
		FNetMachine& Ann = Join(TEXT("Ann"));
		AQPCharacterPlayer* OnServer = nullptr;
	};
}

INSTANTIATE_TEST_SUITE_P(Hosts, BuildGun, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_P(BuildGun, TakesTheCostAndRefundsItAfterDismantling)
{
	const auto isHeard = [this](const TArray<FName>& sounds)
	{
		const auto isOneOfThem = [&sounds](const FAkRecord& record) { return sounds.Contains(record.Name); };
		return Ann.Do([&] { return FAkAudioDevice::Get()->GetRecords().ContainsByPredicate(isOneOfThem); });
	};
	Ann.Do([] { FAkAudioDevice::Get()->ClearRecords(); });
	const int32 price = CountItems();
	ASSERT_GT(price, 0);
	GetAnn()->HotKeyRecipe(Recipe);
	AQPBuildGun* const gun = GetAnn()->GetBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(); }));
	const FVector place = GetPreview()->GetActorLocation();
	EXPECT_TRUE(isHeard({TEXT("Sound_Preview")}));

	gun->GetCurrentState()->PrimaryFire();
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(Ann); }));
	EXPECT_EQ(CountItems(), 0);
	EXPECT_TRUE(isHeard({TEXT("Sound_Assembly"), TEXT("Sound_Construction")}));
	for (const AQPBuildable* const built : {Find(Bench.Server), Find(Ann)})
	{
		EXPECT_TRUE(built->GetActorLocation().Equals(place, 0.1));
	}
	// Ann cannot afford another building.
	Bench.Step(30);
	EXPECT_FALSE(GetPreview()->CanConstruct());

	GetAnn()->HotKeyDismantle();
	ASSERT_TRUE(Bench.StepUntil([&] { return gun->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	Bench.Step(30);
	gun->GetCurrentState()->PrimaryFire();
	ASSERT_TRUE(Bench.StepUntil([&] { return !Find(Ann) && !Find(Bench.Server); }));
	EXPECT_EQ(CountItems(), price);
	EXPECT_TRUE(isHeard({TEXT("Sound_Dismantling")}));
}

TEST_P(BuildGun, BuildsNothingThatIsLockedOrCannotBePaid)
{
	const FContentFolder content(TEXT("/Locked/"));
	content.Write(TEXT("Locked.json"), R"({ "Recipe_Locked": { "parent": "/Game/Recipes/Recipe_BuildSmallSmelter" } })");
	const TSubclassOf<UQPRecipe> locked = LoadClass<UQPRecipe>(nullptr, TEXT("/Locked/Recipe_Locked.Recipe_Locked_C"));
	// The recipe is not unlocked. Only an altered client can select it.
	GetAnn()->HotKeyRecipe(locked);
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(); }));
	GetAnn()->GetBuildGun()->GetCurrentState()->PrimaryFire();
	Bench.Step(60);
	EXPECT_FALSE(Find(Bench.Server));
	int32 numPreviews = 0;
	for (TActorIterator<AQPHologram> it(Ann.GetWorld()); it; ++it)
	{
		++numPreviews;
	}
	EXPECT_EQ(numPreviews, 1) << "none waits for a building that does not come";

	// Ann's items disappear while she presses the button.
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(locked);
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(); }));
	TArray<FInventoryStack> pockets;
	OnServer->GetInventory()->GetInventoryStacks(pockets);
	OnServer->GetInventory()->Empty();
	GetAnn()->GetBuildGun()->GetCurrentState()->PrimaryFire();
	Bench.Step(60);
	EXPECT_FALSE(Find(Bench.Server));
	ExpectOnScreen(Bench, Ann, TEXT("Small Smelter was not built: You do not have enough materials"));

	OnServer->GetInventory()->AddStacks(pockets);
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(); }));
	GetAnn()->GetBuildGun()->GetCurrentState()->PrimaryFire();
	EXPECT_TRUE(Bench.StepUntil([&] { return Find(Ann); }));
}

/** All players number their constructions from one. A preview must not mistake another player's vehicle for its own. */
TEST_P(BuildGun, PendingPreviewIgnoresOtherPlayersVehicles)
{
	constexpr uint16 number = 500;
	const int8 slot = int8(FindOnServer(TEXT("Ann"))->GetSlotNum());
	const TSubclassOf<AQPVehicle> cart = LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Cart"));
	TWeakObjectPtr<AQPHologram> waiting;
	Ann.Do(
		[&]
		{
			waiting = AQPHologram::SpawnHologramFromRecipe(Recipe, GetAnn(), GetAnn()->GetActorLocation(), GetAnn());
			AQPBuildableSubsystem::Get(Ann.GetWorld())->AddPendingConstructionHologram({slot, 0, number}, waiting.Get());
		});
	for (const bool isOwn : {false, true})
	{
		const FTransform place(GetAnn()->GetActorLocation() + FVector(2000, isOwn * 1000, 200));
		AQPVehicle* const vehicle = Bench.Server->SpawnActorDeferred<AQPVehicle>(cart, place);
		vehicle->SetNetConstructionID({int8(slot + !isOwn), 1, number});
		vehicle->FinishSpawning(place);
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, vehicle) != nullptr; }));
		Bench.Step(4);
		EXPECT_EQ(waiting.IsValid(), !isOwn);
	}
}
