#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPNetConstructionFunctionLibrary.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "ContentBench.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Materials/MaterialInterface.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCrate.h"

#include <gtest/gtest.h>

namespace
{
	TSubclassOf<UQPItemDescriptor> FindItem(const TCHAR* name)
	{
		return LoadSample<UQPItemDescriptor>(TEXT("Items"), name);
	}

	/** A container on the server of the sample game, and two players who see it. */
	class Building : public testing::Test
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		Building()
		{
			const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer"));
			const FTransform place(FVector(500, 0, 0));
			AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(Bench.Server);
			Type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
			Container = CastChecked<AQPBuildableStorage>(buildings->BeginSpawnBuildable(Type, place));
			Container->SetBuiltWithRecipe(recipe);
			Container->FinishSpawning(place);
		}

		bool IsKnownToAll(bool expected) const
		{
			for (const FNetMachine* const machine : {&Bench.Server, &Ann, &Ben})
			{
				TArray<AQPBuildable*> found;
				AQPBuildableSubsystem::Get(*machine)->GetTypedBuildable(Type, found);
				if (found.IsEmpty() == expected)
				{
					return false;
				}
			}
			return true;
		}

		static int32 Count(const TArray<FInventoryStack>& stacks, const TCHAR* item)
		{
			int32 sum = 0;
			for (const FInventoryStack& stack : stacks)
			{
				sum += stack.Item.GetItemClass() == FindItem(item) ? stack.NumItems : 0;
			}
			return sum;
		}

		AQPCharacterPlayer* WaitForBody(const FNetMachine& machine)
		{
			const APlayerController* const player = Bench.GetConnection(machine)->PlayerController;
			Bench.StepUntil([player] { return player->GetPawn() != nullptr; });
			return CastChecked<AQPCharacterPlayer>(player->GetPawn());
		}

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
		const FNetMachine& Ann = Bench.AddClient();
		const FNetMachine& Ben = Bench.AddClient();
		AQPBuildableStorage* Container;
		TSubclassOf<AQPBuildable> Type;
	};
}

TEST_F(Building, IsReplicatedWithItsColors)
{
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnownToAll(true); }));
	const TArray<float>& paintOfNew = Bench.FindCopy(Ann, Container)->GetCustomizationData_Native().Data;
	EXPECT_GT(paintOfNew[0], paintOfNew[2]) << "a new building is orange";
	EXPECT_EQ(Bench.FindCopy(Ann, Container)->GetBuiltWithRecipe(), Container->GetBuiltWithRecipe());

	// The players change the color in this slot.
	Bench.Server->GetGameState<AQPGameState>()->Server_SetBuildingColorDataForSlot(0, {FLinearColor::Green, FLinearColor::Black});
	const auto isGreen = [&](AQPBuildable* building) { return building->GetCustomizationData_Native().Data[1] == 1; };
	EXPECT_TRUE(Bench.StepUntil([&]
		{ return isGreen(Container) && isGreen(Bench.FindCopy(Ann, Container)) && isGreen(Bench.FindCopy(Ben, Container)); }));

	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Own"));
	paint.OverrideColorData = {FLinearColor::Red, FLinearColor::Blue};
	Container->SetCustomizationData_Native(paint, false);
	const auto isPainted = [&](const FNetMachine& machine)
	{
		const TArray<float>& data = Bench.FindCopy(machine, Container)->GetCustomizationData_Native().Data;
		return data.Num() > 5 && data[0] == 1 && data[2] == 0 && data[5] == 1;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return isPainted(Ann) && isPainted(Ben); }));
}

TEST_F(Building, TracksThePlayersWhoUseIt)
{
	AQPCharacterPlayer* const ann = WaitForBody(Ann);
	AQPCharacterPlayer* const ben = WaitForBody(Ben);
	FUseState state;
	state.SetUseState(UQPUseState_FullInventory::StaticClass());
	EXPECT_TRUE(IQPUseableInterface::Execute_IsUseable(Container));
	IQPUseableInterface::Execute_UpdateUseState(Container, ann, FVector::ZeroVector, nullptr, state);
	EXPECT_TRUE(UQPUseState::CanUseInState(state.State)) << "whatever she looked at before";
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnownToAll(true) && Bench.FindCopy(Ann, ann); }));
	EXPECT_EQ(IQPUseableInterface::Execute_GetLookAtDecription(Bench.FindCopy(Ann, Container), Bench.FindCopy(Ann, ann), state)
				  .ToString(),
		TEXT("Press E to use Small Container"));

	for (AQPCharacterPlayer* const player : {ann, ann, ben})
	{
		IQPUseableInterface::Execute_RegisterInteractingPlayer(Container, player);
	}
	using Players = TArray<TObjectPtr<AQPCharacterPlayer>>;
	EXPECT_EQ(Container->GetInteractingPlayers(), Players({ann, ben}));
	EXPECT_EQ(Container->NetDormancy, DORM_Awake);
	ben->Destroy();
	IQPUseableInterface::Execute_UnregisterInteractingPlayer(Container, ann);
	IQPUseableInterface::Execute_RegisterInteractingPlayer(Container, ann);
	EXPECT_EQ(Container->GetInteractingPlayers(), Players({ann})) << "he left without closing it";
}

TEST_F(Building, SkinsAndPatternsAreReplicated)
{
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnownToAll(true); }));
	const auto getLook = [&](const FNetMachine& machine)
	{
		constexpr int32 pattern = 8;
		const AActor* const copy = Bench.FindCopy(machine, Container);
		const UStaticMeshComponent* const mesh = copy ? copy->FindComponentByClass<UStaticMeshComponent>() : nullptr;
		return mesh ? FString::Printf(
						  TEXT("%s %.1f"), *mesh->GetMaterial(0)->GetName(), mesh->GetCustomPrimitiveData().Data[pattern])
					: FString();
	};
	const auto wear = [&](const TCHAR* skin, const TCHAR* pattern)
	{
		const auto find = [](const TCHAR* name) { return LoadSample<UQPFactoryCustomizationDescriptor>(TEXT("Building"), name); };
		FFactoryCustomizationData look;
		look.SkinDesc = find(skin);
		look.PatternDesc = find(pattern);
		look.PatternRotation = 5;
		Container->SetCustomizationData_Native(look, false);
	};
	EXPECT_EQ(getLook(Ann), TEXT("Mat_Container 0.0"));
	wear(TEXT("Skin_Winter"), TEXT("Pattern_Stripes"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getLook(Ann) == TEXT("Mat_Container_Snow 3.5"); }));
	const FNetMachine& late = Bench.AddClient();
	EXPECT_TRUE(Bench.StepUntil([&] { return getLook(late) == TEXT("Mat_Container_Snow 3.5"); }));

	wear(TEXT("Skin_Standard"), TEXT("Pattern_None"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getLook(Ann) == TEXT("Mat_Container 0.0"); })) << getLook(Ann);
}

TEST_F(Building, RefundsItsCostAndContents)
{
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnownToAll(true); }));
	Container->GetStorageInventory()->AddStack(FInventoryStack(7, FindItem(TEXT("Desc_IronPlate"))));

	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(Container, refund, false);
	EXPECT_EQ(Count(refund, TEXT("Desc_IronPlate")), 17);
	EXPECT_EQ(Count(refund, TEXT("Desc_IronScrew")), 5);
	refund.Empty();
	IQPDismantleInterface::Execute_GetDismantleRefund(Container, refund, true);
	EXPECT_EQ(Count(refund, TEXT("Desc_IronPlate")), 7);
	EXPECT_EQ(Count(refund, TEXT("Desc_IronScrew")), 0);

	IQPDismantleInterface::Execute_Dismantle(Container);
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(Container));
	refund.Empty();
	IQPDismantleInterface::Execute_GetDismantleRefund(Container, refund, true);
	EXPECT_TRUE(refund.IsEmpty());
	const AQPBuildable* const copy = Bench.FindCopy(Ann, Container);
	EXPECT_TRUE(Bench.StepUntil([copy] { return copy->GetIsDismantled(); }));
	EXPECT_FALSE(copy->GetActorEnableCollision()) << "nobody waits until its effect has ended";
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnownToAll(false); }));
}

TEST_F(Building, RefundsNoFluidsAndDisconnectsItsPipes)
{
	const auto build = [this]
	{
		return Bench.Server->SpawnActor<AQPBuildableManufacturer>(
			LoadSample<AQPBuildableManufacturer>(TEXT("Machines/Build_MixingPlant")));
	};
	AQPBuildableManufacturer* const plant = build();
	plant->GetOutputInventory()->AddStackToIndex(0, FInventoryStack(1000, FindItem(TEXT("Desc_Water"))));
	plant->GetOutputInventory()->AddStackToIndex(1, FInventoryStack(3, FindItem(TEXT("Desc_IronPlate"))));
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(plant, refund, false);
	EXPECT_EQ(Count(refund, TEXT("Desc_IronPlate")), 3);
	EXPECT_EQ(refund.Num(), 1);

	TArray<UQPPipeConnectionComponent*> own, others;
	plant->GetComponents(own);
	build()->GetComponents(others);
	ASSERT_EQ(own.Num(), 2);
	const int32 input = own[0]->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER ? 0 : 1;
	own[input]->SetConnection(others[1 - input]);
	ASSERT_TRUE(others[1 - input]->IsConnected());
	IQPDismantleInterface::Execute_Dismantle(plant);
	EXPECT_FALSE(others[1 - input]->IsConnected());
}

TEST_F(Building, KeepsSkinAndColorsOfTheReplacedBuilding)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Sheds.json"), R"({ "Build_Shed": { "parent": "/Game/Machines/Build_SmallContainer" },
		"Build_Hut": { "parent": "QPBuildable" } })");
	const auto find = [](const TCHAR* name) { return LoadSample<UQPFactoryCustomizationDescriptor>(TEXT("Building"), name); };
	FFactoryCustomizationData look;
	look.SwatchDesc = find(TEXT("Swatch_Red"));
	look.PatternDesc = find(TEXT("Pattern_Stripes"));
	look.SkinDesc = find(TEXT("Skin_Winter"));
	Container->SetCustomizationData_Native(look, false);
	AQPBlueprintProxy* const blueprint = Bench.Server->SpawnActor<AQPBlueprintProxy>();
	Container->SetBlueprintProxy(blueprint);
	const struct
	{
		const TCHAR* Type;
		bool KeepsPattern;
		bool KeepsSkin;
	} cases[] = {{TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C"), true, true},
		{TEXT("/Test/Build_Shed.Build_Shed_C"), false, true}, {TEXT("/Test/Build_Hut.Build_Hut_C"), false, false}};
	for (const auto& test : cases)
	{
		AQPBuildable* const next =
			Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadClass<AQPBuildable>(nullptr, test.Type), FTransform());
		next->TakePlaceOf(*Container, Container->GetBuiltWithRecipe());
		const FFactoryCustomizationData& kept = next->GetCustomizationData_Native();
		EXPECT_EQ(kept.SwatchDesc, look.SwatchDesc) << FString(test.Type);
		EXPECT_EQ(kept.PatternDesc != nullptr, test.KeepsPattern) << FString(test.Type);
		EXPECT_EQ(kept.SkinDesc != nullptr, test.KeepsSkin) << FString(test.Type);
		EXPECT_EQ(next->GetBlueprintProxy(), blueprint);
		next->FinishSpawning(FTransform());
	}
}

TEST_F(Building, RefundsWiresOnlyOnce)
{
	const auto build = [this](const TCHAR* path)
	{
		return Bench.Server->SpawnActor<AQPBuildable>(
			LoadClass<AQPBuildable>(nullptr, path), FVector(0, 900, 0), FRotator::ZeroRotator);
	};
	AQPBuildable* const poles[] = {
		build(TEXT("/Game/Power/Build_LowPole.Build_LowPole_C")), build(TEXT("/Game/Power/Build_LowPole.Build_LowPole_C"))};
	AQPBuildableWire* const wire = CastChecked<AQPBuildableWire>(build(TEXT("/Game/Power/Build_PowerLine.Build_PowerLine_C")));
	wire->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildPowerLine")));
	wire->Connect(poles[0]->FindComponentByClass<UQPCircuitConnectionComponent>(),
		poles[1]->FindComponentByClass<UQPCircuitConnectionComponent>());
	AQPBuildableWire* const second = CastChecked<AQPBuildableWire>(build(TEXT("/Game/Power/Build_PowerLine.Build_PowerLine_C")));
	second->Connect(poles[0]->FindComponentByClass<UQPCircuitConnectionComponent>(),
		build(TEXT("/Game/Power/Build_LowPole.Build_LowPole_C"))->FindComponentByClass<UQPCircuitConnectionComponent>());
	TArray<FInventoryStack> shown;
	FDismantleHelpers::AppendRefunds({poles[0], poles[1]}, false, shown);
	EXPECT_EQ(Count(shown, TEXT("Desc_IronScrew")), 1) << "what players see before they take both down";
	TArray<FInventoryStack> refund;
	for (AQPBuildable* const pole : poles)
	{
		IQPDismantleInterface::Execute_GetDismantleRefund(pole, refund, false);
		IQPDismantleInterface::Execute_Dismantle(pole);
	}
	EXPECT_EQ(Count(refund, TEXT("Desc_IronScrew")), 1);
	EXPECT_TRUE(wire->GetIsDismantled() && second->GetIsDismantled());
}

TEST_F(Building, ServerFindsItByTheClientsNetGuid)
{
	ASSERT_TRUE(
		Bench.StepUntil([&] { return IsKnownToAll(true) && Ann.GetController()->GetPlayerState<AQPPlayerState>() != nullptr; }));
	using FNames = UQPNetConstructionFunctionLibrary;
	const FNetworkGUID named = FNames::GetNetworkGUID(Ann->GetNetDriver(), Bench.FindCopy(Ann, Container));
	const UNetDriver* const server = Bench.Server->GetNetDriver();
	FNetConstructionID id;
	id.NetPlayerID = int8(Ann.GetController()->GetPlayerState<AQPPlayerState>()->GetSlotNum());
	EXPECT_EQ(FNames::GetObjectFromNetGUID(server, id, named), Container);
	EXPECT_EQ(FNames::GetObjectFromNetGUID(server, id, FNetworkGUID()), nullptr);
	id.NetPlayerID = 100;
	EXPECT_EQ(FNames::GetObjectFromNetGUID(server, id, named), nullptr) << "nobody has that slot";
	EXPECT_FALSE(FNames::GetNetworkGUID(server, Container).IsValid());
}

TEST_F(Building, RefundCanBeDroppedInACrate)
{
	TArray<FInventoryStack> refund;
	for (const TCHAR* const item : {TEXT("Desc_IronPlate"), TEXT("Desc_IronIngot"), TEXT("Desc_IronPlate")})
	{
		Container->GetStorageInventory()->AddStack(FInventoryStack(170, FindItem(item)));
	}
	IQPDismantleInterface::Execute_GetDismantleRefund(Container, refund, false);
	FDismantleHelpers::DropRefundOnGround(Container, FVector(0, 0, 1000), refund);
	IQPDismantleInterface::Execute_Dismantle(Container);

	const TActorIterator<AQPCrate> crate(Bench.Server);
	ASSERT_TRUE(crate);
	EXPECT_EQ(crate->GetCrateType(), EQPCrateType::CT_DismantleCrate);
	EXPECT_EQ(crate->GetActorLocation(), Container->GetActorLocation());
	TArray<FInventoryStack> found;
	crate->GetInventory()->GetInventoryStacks(found);
	EXPECT_EQ(Count(found, TEXT("Desc_IronPlate")), 350);
	EXPECT_EQ(Count(found, TEXT("Desc_IronIngot")), 170);
	EXPECT_EQ(Count(found, TEXT("Desc_IronScrew")), 5);
}

TEST_F(Building, IsDismantledAfterItsParentBuilding)
{
	AActor* const whole = Bench.Server->SpawnActor<AQPBuildable>(Type, FVector(0, 900, 0), FRotator::ZeroRotator);
	Container->SetParentBuildableActor(whole);
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(Container));

	TArray<AActor*> chosen{Container, whole};
	FDismantleHelpers::SortByDependencies(chosen);
	EXPECT_EQ(chosen, TArray<AActor*>({whole, Container}));
	for (AActor* const actor : chosen)
	{
		EXPECT_TRUE(IQPDismantleInterface::Execute_CanDismantle(actor));
		IQPDismantleInterface::Execute_Dismantle(actor);
	}
}

TEST_F(Building, CanBeSampledIfItsRecipeIsUnlocked)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Sheds.json"), R"({ "Build_Shed": { "parent": "QPBuildable" },
		"Desc_Shed": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Shed" },
		"Recipe_Shed": { "parent": "QPRecipe", "mProduct": [{ "ItemClass": "Desc_Shed", "Amount": 1 }],
			"mProducedIn": ["/Game/Machines/Build_CraftingBench"] } })");
	const TSubclassOf<UQPRecipe> recipe = LoadClass<UQPRecipe>(nullptr, TEXT("/Test/Recipe_Shed.Recipe_Shed_C"));
	const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
	AQPBuildable* const shed = Bench.Server->SpawnActor<AQPBuildable>(type, FVector(0, 1800, 0), FRotator::ZeroRotator);
	AQPBuildable* const variant = Bench.Server->SpawnActor<AQPBuildable>(FVector(0, 900, 0), FRotator::ZeroRotator);
	variant->SetBuiltWithRecipe(recipe);
	const auto canBeSampled = [&] { return TArray<bool>({shed->CanBeSampled(), variant->CanBeSampled()}); };
	EXPECT_EQ(canBeSampled(), TArray<bool>({false, false}));
	AQPRecipeManager::Get(Bench.Server.GetWorld())->AddAvailableRecipe(recipe);
	EXPECT_EQ(canBeSampled(), TArray<bool>({true, false}));
	variant->SetOriginalBuildableVariant(type);
	EXPECT_EQ(canBeSampled(), TArray<bool>({true, true}));
}
