#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunState.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann and Bob have joined. Both can build floors, which have no actors, and paint them red. */
	class LightweightFloors : public FJoinedPlayersTest
	{
	protected:
		LightweightFloors()
		{
			Folder.Write(TEXT("Floors.json"), R"({
				"Recipe_Red": { "parent": "QPCustomizationRecipe", "mCustomizationDesc": "/Game/Building/Swatch_Red" }
			})");
			AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(Recipe);
		}

		/** Builds a floor where the player looks. */
		void Build(FNetMachine& player)
		{
			AQPBuildGun* const gun = GetBody(player)->GetBuildGun();
			const auto canBuild = [&]
			{
				const UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(gun->GetCurrentState());
				const AQPHologram* const preview = state ? state->GetHologram() : nullptr;
				return preview && !preview->IsHidden() && preview->CanConstruct();
			};
			ASSERT_TRUE(Bench.StepUntil(canBuild));
			gun->GetCurrentState()->PrimaryFire();
			gun->GetCurrentState()->PrimaryFireRelease();
		}
		void LookAt(FNetMachine& player, const FVector& place)
		{
			GetController(player)->SetControlRotation((place - GetBody(player)->GetPawnViewLocation()).Rotation());
			Bench.Step(30);
		}
		TArrayView<const FRuntimeBuildableInstanceData> GetRecords(UWorld* world) const
		{
			return AQPLightweightBuildableSubsystem::Get(world)->GetRecords(Floor);
		}
		int32 Count(UWorld* world, bool onlySeen = false) const
		{
			int32 count = 0;
			for (const FRuntimeBuildableInstanceData& record : GetRecords(world))
			{
				count += record.IsValid() && !(onlySeen && record.Handles[0]->IsHidden());
			}
			return count;
		}
		int32 CountPlates(const TCHAR* name) const
		{
			return FindOnServer(name)->GetPawn<AQPCharacterPlayer>()->GetInventory()->GetNumItems(Price.ItemClass);
		}

		const FContentFolder Folder{TEXT("/Floors/")};
		const TSubclassOf<AQPBuildable> Floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
		const TSubclassOf<UQPRecipe> Recipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		const FItemAmount Price = UQPRecipe::GetIngredients(Recipe)[0];
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Bob = Join(TEXT("Bob"));
	};
}

TEST_F(LightweightFloors, CanBePaintedAndDismantledByOtherPlayers)
{
	constexpr int32 count = 4;
	UWorld* const machines[] = {Bench.Server, Ann, Bob};
	UQPInventoryComponent* const pockets = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetInventory();
	pockets->Empty();
	pockets->AddStack(FInventoryStack(Price.Amount * count, Price.ItemClass));
	GetBody(Ann)->HotKeyRecipe(Recipe);
	for (int32 index = 0; index < count; ++index)
	{
		GetController(Ann)->SetControlRotation(FRotator(-11, 90 * index, 0));
		Bench.Step(30);
		Build(Ann);
		ASSERT_TRUE(Bench.StepUntil([&] { return Count(Ann) == index + 1 && Count(Bob) == index + 1; }));
	}
	EXPECT_EQ(CountPlates(TEXT("Ann")), 0);
	GetBody(Ann)->UnequipBuildGun();
	for (UWorld* const machine : machines)
	{
		EXPECT_EQ(Count(machine), count);
		EXPECT_LT(Count(machine, true), count) << "the last one takes shape";
	}
	for (UWorld* const machine : machines)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return Count(machine, true) == count; }));
		EXPECT_TRUE(
			Bench.StepUntil([&] { return !TActorIterator<AQPBuildable>(machine) && !TActorIterator<AQPHologram>(machine); }));
	}

	const FVector place = GetRecords(Bob)[1].Transform.GetLocation();
	LookAt(Bob, place);
	Bob.GetScreen().Press(EKeys::G);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Bob)->GetBuildGun()->CompareActiveRecipeTo(Recipe); }))
		<< "one more of them";
	Bob.GetScreen().Release(EKeys::G);
	const TSubclassOf<UQPCustomizationRecipe> red =
		LoadClass<UQPCustomizationRecipe>(nullptr, TEXT("/Floors/Recipe_Red.Recipe_Red_C"));
	AQPBuildGun* const gun = GetBody(Bob)->GetBuildGun();
	GetBody(Bob)->HotKeyDismantle();
	gun->GotoPaintState(red, true);
	LookAt(Bob, place);
	gun->GetCurrentState()->PrimaryFire();
	for (UWorld* const machine : machines)
	{
		EXPECT_TRUE(Bench.StepUntil(
			[&]
			{
				return GetRecords(machine)[1].CustomizationData.SwatchDesc ==
					   UQPCustomizationRecipe::GetCustomizationDescriptor(red).Get();
			}));
	}
	gun->GetCurrentState()->PrimaryFireRelease();

	GetBody(Bob)->HotKeyDismantle();
	LookAt(Bob, place);
	UQPBuildGunStateDismantle* const state = Cast<UQPBuildGunStateDismantle>(gun->GetCurrentState());
	ASSERT_TRUE(state && state->GetSelectedActor());
	ASSERT_EQ(state->GetPeekDismantleRefund().Num(), 1);
	EXPECT_EQ(state->GetPeekDismantleRefund()[0].NumItems, Price.Amount);
	const int32 before = CountPlates(TEXT("Bob"));
	state->PrimaryFire();
	for (UWorld* const machine : machines)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetRecords(machine)[1].IsValid(); }));
		EXPECT_EQ(Count(machine), count - 1);
	}
	EXPECT_EQ(CountPlates(TEXT("Bob")), before + Price.Amount);

	// Removes one more floor. The request names it twice, and contains invalid indices.
	struct
	{
		TArray<AActor*> Actors;
		TArray<FDismantleLightweightBundle> Bundles;
	} request;
	request.Bundles.AddDefaulted_GetRef().BuildableClass = Floor;
	request.Bundles[0].RemovalIndices = {2, 1, 2, -1, 1000};
	state->ProcessEvent(state->FindFunction(TEXT("Server_DismantleActors")), &request);
	EXPECT_TRUE(Bench.StepUntil([&] { return Count(Bob) == 2; }));
	EXPECT_EQ(CountPlates(TEXT("Bob")), before + 2 * Price.Amount);
	EXPECT_EQ(AQPStatisticsSubsystem::Get(Bench.Server.GetWorld())->Stat_GetNumActorsBuilt_Current(Floor.Get()), 2);
	// Buildings that cost nothing give nothing back.
	FindOnServer(TEXT("Bob"))->SetNoBuildCost(true);
	request.Bundles[0].RemovalIndices = {3};
	state->ProcessEvent(state->FindFunction(TEXT("Server_DismantleActors")), &request);
	EXPECT_TRUE(Bench.StepUntil([&] { return Count(Bob) == 1; }));
	EXPECT_EQ(CountPlates(TEXT("Bob")), before + 2 * Price.Amount);

	// Floors that stay can be selected again. The server refuses this request completely, because it names too many.
	LookAt(Bob, GetRecords(Bob)[0].Transform.GetLocation());
	AQPBuildable* const chosen = Cast<AQPBuildable>(state->GetSelectedActor());
	ASSERT_TRUE(chosen);
	chosen->SetIsPendingDismantleRemoval(true);
	request.Bundles[0].RemovalIndices.Init(chosen->GetRuntimeDataIndex(), 5000);
	state->ProcessEvent(state->FindFunction(TEXT("Server_DismantleActors")), &request);
	EXPECT_TRUE(Bench.StepUntil([&] { return !chosen->GetIsPendingDismantleRemoval(); }));
	EXPECT_EQ(Count(Bob), 1);

	// Temporary actors around a player are removed when the connection breaks.
	gun->GotoPaintState(red, true);
	LookAt(Bob, GetRecords(Bob)[0].Transform.GetLocation());
	EXPECT_TRUE(TActorIterator<AQPBuildable>(Bench.Server));
	Bench.RemoveClient(Bob);
	EXPECT_TRUE(Bench.StepUntil([&] { return !TActorIterator<AQPBuildable>(Bench.Server); }, 120.f));
}

TEST_F(LightweightFloors, RefundGoesIntoACrateIfTheInventoryIsFull)
{
	UQPInventoryComponent* const pockets = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetInventory();
	pockets->Empty();
	pockets->AddStack(FInventoryStack(Price.Amount, Price.ItemClass));
	GetBody(Ann)->HotKeyRecipe(Recipe);
	GetController(Ann)->SetControlRotation(FRotator(-11, 0, 0));
	Build(Ann);
	GetBody(Ann)->UnequipBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return Count(Ann, true) == 1 && !TActorIterator<AQPBuildable>(Bench.Server); }));
	pockets->AddStack(FInventoryStack(1000000, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))), true);

	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, GetRecords(Ann)[0].Transform.GetLocation());
	GetBody(Ann)->GetBuildGun()->GetCurrentState()->PrimaryFire();
	ASSERT_TRUE(Bench.StepUntil([&] { return Count(Bench.Server) == 0; }));
	int32 numInCrates = 0;
	for (const AQPCrate* const crate : TActorRange<AQPCrate>(Bench.Server))
	{
		numInCrates += crate->GetInventory()->GetNumItems(Price.ItemClass);
	}
	EXPECT_EQ(numInCrates, Price.Amount);
}
