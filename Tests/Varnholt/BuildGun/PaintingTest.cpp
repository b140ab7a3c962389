#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "BuildingPlayers.h"
#include "Components/StaticMeshComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Framework/QPGameState.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "UObject/Property.h"
#include "Vehicles/QPVehicle.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann looks at a floor and a smelter. She has the price of a brick floor and of a pattern. */
	class Painting : public FBuildingPlayersTest
	{
	protected:
		Painting()
		{
			const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
			Spawn(TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"),
				TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"),
				FTransform(FRotator(0, 90, 0), place + FVector(1000, 0, 0)));
			Smelter = Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"),
				TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"),
				FTransform(place + FVector(0, 900, 0)));
			GetPockets(TEXT("Ann"))->Empty();
			GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(BrickPrice, Stone));
			GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(StripesPrice, Plate));
		}
		AQPBuildable* Spawn(const TCHAR* type, const TCHAR* recipe, const FTransform& place)
		{
			AQPBuildable* const building =
				Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadClass<AQPBuildable>(nullptr, type), place);
			building->SetBuiltWithRecipe(LoadClass<UQPRecipe>(nullptr, recipe));
			building->FinishSpawning(place);
			return building;
		}
		/** Paints what Ann looks at with the customization of a recipe. */
		void Paint(const TCHAR* folder, const TCHAR* recipe)
		{
			GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(folder, recipe), true);
			Bench.Step(30);
			Tap(Ann, EKeys::LeftMouseButton);
			Bench.Step(30);
		}
		int32 CountFloors(UWorld* machine, const TCHAR* type) const
		{
			int32 count = 0;
			for (const FRuntimeBuildableInstanceData& record :
				AQPLightweightBuildableSubsystem::Get(machine)->GetRecords(LoadClass<AQPBuildable>(nullptr, type)))
			{
				count += record.IsValid();
			}
			return count;
		}
		/** Returns the actor that shows the chosen material on Ann's computer, or null. */
		const AActor* FindPreview() const
		{
			for (const AActor* const actor : TActorRange<AActor>(Ann))
			{
				if (actor->GetOwner() == GetBody(Ann)->GetBuildGun() && actor->FindComponentByClass<UStaticMeshComponent>())
				{
					return actor;
				}
			}
			return nullptr;
		}
		int32 Count(TSubclassOf<UQPItemDescriptor> item) const { return GetPockets(TEXT("Ann"))->GetNumItems(item); }
		static int32 GetPrice(const TCHAR* paint) { return UQPRecipe::GetIngredients(LoadSample<UQPRecipe>(paint))[0].Amount; }

		const TSubclassOf<UQPItemDescriptor> Stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
		const TSubclassOf<UQPItemDescriptor> Plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		/** Price of bricks, in stones */
		const int32 BrickPrice = GetPrice(TEXT("Building/Recipe_Paint_Brick"));
		/** Price of stripes, in plates */
		const int32 StripesPrice = GetPrice(TEXT("Recipes/Recipe_Paint_Stripes"));
		FNetMachine& Ann = Join(TEXT("Ann"));
		AQPBuildable* Smelter = nullptr;
	};
}

TEST_F(Painting, MaterialsAndPatternsArePaidAndRefunded)
{
	const TCHAR* const concrete = TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C");
	const TCHAR* const brick = TEXT("/Game/Building/Build_BrickFloor.Build_BrickFloor_C");
	AQPBlueprintProxy* const blueprint = Bench.Server->SpawnActor<AQPBlueprintProxy>();
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Bench.Server);
	records->GetRuntimeDataForBuildableClassAndIndex(LoadClass<AQPBuildable>(nullptr, concrete), 0)->BlueprintProxy = blueprint;
	GetBody(Ann)->HotKeyDismantle();
	const FVector floor = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 0);
	LookAt(Ann, floor + FVector(0, 0, 50));
	Bench.Step(30);
	GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(StripesPrice, Plate));
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Red"));
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Stripes"));
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Building/Recipe_Paint_Brick")), true);
	Bench.Step(30);
	ASSERT_TRUE(FindPreview());
	EXPECT_EQ(FindPreview()->GetActorLocation(), floor);
	EXPECT_NEAR(FindPreview()->GetActorRotation().Yaw, 90, 0.1);
	GetBody(Ann)->GetBuildGun()->GotoMenuState();
	EXPECT_FALSE(FindPreview()) << "while Ann chooses another paint";
	Paint(TEXT("Building"), TEXT("Recipe_Paint_Brick"));
	for (UWorld* const machine : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return CountFloors(machine, brick) == 1 && CountFloors(machine, concrete) == 0; }));
		const FRuntimeBuildableInstanceData& record =
			AQPLightweightBuildableSubsystem::Get(machine)->GetRecords(LoadClass<AQPBuildable>(nullptr, brick))[0];
		EXPECT_TRUE(record.CustomizationData.PatternDesc) << "it keeps its pattern";
		EXPECT_NE(record.CustomizationData.SwatchDesc, LoadSample(TEXT("Building/Swatch_Red"))) << "bricks have their own color";
		EXPECT_NEAR(record.Transform.Rotator().Yaw, 90, 0.1);
	}
	EXPECT_EQ(records->GetRecords(LoadClass<AQPBuildable>(nullptr, brick))[0].BlueprintProxy, blueprint);
	EXPECT_EQ(Count(Stone), 0);
	Bench.Step(100);
	Paint(TEXT("Building"), TEXT("Recipe_Paint_Concrete"));
	EXPECT_TRUE(Bench.StepUntil([&] { return CountFloors(Ann, concrete) == 1 && CountFloors(Ann, brick) == 0; }));
	EXPECT_EQ(Count(Stone), BrickPrice);

	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	EXPECT_FALSE(FindPreview());
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Stripes"));
	EXPECT_TRUE(Smelter->GetCustomizationData_Native().PatternDesc);
	EXPECT_EQ(Count(Plate), 0);
	// The wheel turns the pattern in the preview. After a whole turn it looks like the current one.
	const TArray<float>& shown =
		Bench.FindCopy(Ann, Smelter)->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	const TArray<float> present = shown;
	for (int32 notch = 1; notch <= 4; ++notch)
	{
		Ann.GetScreen().Tap(EKeys::MouseScrollUp);
		Bench.Step(4);
		EXPECT_EQ(shown == present, notch == 4) << notch;
	}
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_NoPattern"));
	EXPECT_FALSE(Smelter->GetCustomizationData_Native().PatternDesc);
	EXPECT_EQ(Count(Plate), StripesPrice);
	// Ann's items disappear while she aims.
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Stripes")), true);
	Bench.Step(30);
	GetPockets(TEXT("Ann"))->Empty();
	Tap(Ann, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_FALSE(Smelter->GetCustomizationData_Native().PatternDesc);
	GetBody(Ann)->GetBuildGun()->GotoPaintState(
		LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_WinterSkin")), true);
	Bench.Step(30);
	ASSERT_TRUE(FindPreview());
	const auto getMaterial = [](const AActor* actor)
	{ return actor->FindComponentByClass<UStaticMeshComponent>()->GetMaterial(0); };
	EXPECT_NE(getMaterial(FindPreview()), getMaterial(Bench.FindCopy(Ann, Smelter)));
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_WinterSkin"));
	EXPECT_TRUE(Smelter->GetCustomizationData_Native().SkinDesc);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_StandardSkin"));
	EXPECT_FALSE(Smelter->GetCustomizationData_Native().SkinDesc);
}

TEST_F(Painting, IsPaidFromPocketsOrSharedStorage)
{
	UQPInventoryComponent* const pockets = GetPockets(TEXT("Ann"));
	AQPCentralStorageSubsystem* const shared = AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld());
	ASSERT_TRUE(shared->UploadItemFromInventoryToCentralStorage(pockets, pockets->FindFirstIndexWithItemType(Plate), Plate));
	pockets->AddStack(FInventoryStack(StripesPrice, Plate));
	FindOnServer(TEXT("Ann"))->SetTakeFromInventoryBeforeCentralStorage(true);
	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	for (const int32 left : {StripesPrice, 0})
	{
		Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Stripes"));
		EXPECT_TRUE(Smelter->GetCustomizationData_Native().PatternDesc);
		EXPECT_EQ(Count(Plate), 0);
		EXPECT_EQ(shared->GetNumItemsFromCentralStorage(Plate), left);
		Paint(TEXT("Recipes"), TEXT("Recipe_Paint_NoPattern"));
		pockets->Empty();
	}

	ASSERT_TRUE(Bench.StepUntil([this] { return GetBody(Ann)->GetInventory()->GetNumItems(Plate) == 0; }));
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Stripes")), true);
	ExpectOnScreen(Bench, Ann, TEXT("You do not have enough materials"));

	// With this setting, Ann pays from the shared storage before she pays from her inventory.
	FindOnServer(TEXT("Ann"))->SetTakeFromInventoryBeforeCentralStorage(false);
	pockets->AddStack(FInventoryStack(2 * StripesPrice, Plate));
	ASSERT_TRUE(shared->UploadItemFromInventoryToCentralStorage(pockets, pockets->FindFirstIndexWithItemType(Plate), Plate));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(StripesPrice, Plate));
	const int32 stored = shared->GetNumItemsFromCentralStorage(Plate);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Stripes"));
	EXPECT_EQ(Count(Plate), StripesPrice);
	EXPECT_EQ(shared->GetNumItemsFromCentralStorage(Plate), stored - StripesPrice);
	// One part of the price is in the storage, and the other in Ann's inventory.
	pockets->AddStack(FInventoryStack(2, Stone));
	ASSERT_TRUE(shared->UploadItemFromInventoryToCentralStorage(pockets, pockets->FindFirstIndexWithItemType(Stone), Stone));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(BrickPrice - shared->GetNumItemsFromCentralStorage(Stone), Stone));
	LookAt(Ann, GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 50));
	Bench.Step(30);
	Paint(TEXT("Building"), TEXT("Recipe_Paint_Brick"));
	EXPECT_EQ(CountFloors(Bench.Server, TEXT("/Game/Building/Build_BrickFloor.Build_BrickFloor_C")), 1);
	EXPECT_EQ(Count(Stone) + shared->GetNumItemsFromCentralStorage(Stone), 0);
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);

	// A player who builds without costs gets nothing back either.
	FindOnServer(TEXT("Ann"))->SetNoBuildCost(true);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_NoPattern"));
	EXPECT_FALSE(Smelter->GetCustomizationData_Native().PatternDesc);
	EXPECT_EQ(Count(Plate), 0);
}

TEST_F(Painting, AppliesOwnColorsAndFinishes)
{
	FFactoryCustomizationColorSlot own;
	own.PrimaryColor = FLinearColor(0, 0.5f, 1);
	GetState(Ann)->SetPlayerCustomizationSlotData(own);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetCustomColorData() == own; }));
	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	const auto getShown = [&](int32 value) { return Bench.FindCopy(Ann, Smelter)->GetCustomizationData_Native().Data[value]; };
	const TArray<float>& shown =
		Bench.FindCopy(Ann, Smelter)->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	const TArray<float> before = shown;
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red")), true);
	Bench.Step(30);
	EXPECT_NE(shown, before) << "a preview";
	EXPECT_TRUE(IsOutlined(Ann, Smelter));
	LookAt(Ann, GetBody(Ann)->GetActorLocation() + FVector(1000, 0, 1000));
	Bench.Step(30);
	EXPECT_EQ(shown, before) << "as long as she looks at it";
	EXPECT_FALSE(IsOutlined(Ann, Smelter));
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	EXPECT_NE(shown, before);
	GetBody(Ann)->GetBuildGun()->GotoDismantleState();
	Bench.Step(30);
	EXPECT_EQ(shown, before);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_MattFinish"));
	EXPECT_EQ(getShown(CustomizationValue::PrimaryColor + 2), own.PrimaryColor.B);
	EXPECT_EQ(getShown(CustomizationValue::Roughness), 0.9f);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_CopperFinish"));
	EXPECT_EQ(getShown(CustomizationValue::Metallic), 1);

	// Ann does not like her own color, and mixes another one.
	for (const float blue : {1.f, 0.25f})
	{
		own.PrimaryColor.B = blue;
		GetState(Ann)->SetPlayerCustomizationSlotData(own);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetCustomColorData() == own; }));
		Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Own"));
		EXPECT_EQ(getShown(CustomizationValue::PrimaryColor + 2), blue);
	}
}

/** A truck shows its new skin itself. Other buildings show a copy. */
TEST_F(Painting, ShowsAPreviewUntilTheServerHasPainted)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, -900, 0);
	AQPVehicle* const truck = Bench.Server->SpawnActor<AQPVehicle>(
		LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Truck")), place + FVector(0, 0, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, truck); }));
	Bench.Step(2 * Second); // until the truck stands still
	const auto getSkin = [&]
	{
		const UMaterialInterface* skin = nullptr;
		Bench.FindCopy(Ann, truck)
			->ForEachComponent<UMeshComponent>(false, [&skin](const UMeshComponent* mesh)
				{ skin = mesh->GetName() == TEXT("VehicleMesh") ? mesh->GetMaterial(0) : skin; });
		return skin;
	};
	const UMaterialInterface* const standard = getSkin();
	GetBody(Ann)->HotKeyPaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_WinterSkin")));
	for (const bool isAimedAt : {true, false, true})
	{
		LookAt(Ann, isAimedAt ? truck->GetComponentsBoundingBox().GetCenter() : place + FVector(3000, 0, 0));
		EXPECT_TRUE(Bench.StepUntil([&] { return (getSkin() != standard) == isAimedAt; }, 3)) << isAimedAt;
	}
	Bench.Settle(); // The server paints what Ann aims at when the click arrives.
	Tap(Ann, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return truck->GetCustomizationData_Native().SkinDesc != nullptr; }));

	Bench.Network.SetConditions({.Delay = 0.15f});
	const TArray<float>& shown =
		Bench.FindCopy(Ann, Smelter)->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	const TArray<float> before = shown;
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red")), true);
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	ASSERT_NE(shown, before);
	Ann.GetScreen().Tap(EKeys::LeftMouseButton);
	for (int32 frame = 0; frame < 30; ++frame)
	{
		Bench.Step();
		ASSERT_NE(shown, before) << frame;
	}
	EXPECT_EQ(Smelter->GetCustomizationData_Native().SwatchDesc, LoadSample(TEXT("Building/Swatch_Red")));
}

TEST_F(Painting, CanBeLimitedToOneBuildingType)
{
	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Red"));
	Tap(Ann, EKeys::Y);
	ExpectOnScreen(Bench, Ann, TEXT("on Small Smelter; only those of its kind"));
	LookAt(Ann, GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 50));
	ExpectOnScreen(Bench, Ann, TEXT("Paints Red; look at a building of the kind"));
	const FFactoryCustomizationData& paint = AQPLightweightBuildableSubsystem::Get(Bench.Server)
												 ->GetRecords(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")))[0]
												 .CustomizationData;
	const FFactoryCustomizationData before = paint;
	Tap(Ann, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_TRUE(paint == before);
	Tap(Ann, EKeys::Y);
	ExpectOnScreen(Bench, Ann, TEXT("Paints Red on Floor; only those of its kind"));
	Tap(Ann, EKeys::Y);
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("only those of its kind")); }));
	Tap(Ann, EKeys::X);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsBuildGunEquipped(); })) << "the key that began it ends it, too";

	// The filter ends when the build gun is put away.
	const auto beginToPaint = [this]
	{ GetBody(Ann)->HotKeyPaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red"))); };
	beginToPaint();
	Bench.Step(30);
	Tap(Ann, EKeys::Y);
	ExpectOnScreen(Bench, Ann, TEXT("Paints Red on Floor; only those of its kind"));
	Tap(Ann, EKeys::X);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsBuildGunEquipped(); }));
	beginToPaint();
	const auto paintsAll = [this]
	{
		const FString screen = ReadScreen(Ann);
		return screen.Contains(TEXT("Paints Red on Floor")) && !screen.Contains(TEXT("only those of its kind"));
	};
	EXPECT_TRUE(Bench.StepUntil(paintsAll)) << ReadScreen(Ann);
}

TEST_F(Painting, SaysThatItIsNotUnlocked)
{
	AQPGameState* const state = AQPGameState::Find(Ann.GetWorld());
	*state->GetClass()
		 ->FindPropertyByName(TEXT("mUnlockCustomizerSchematic"))
		 ->ContainerPtrToValuePtr<TSoftClassPtr<UQPSchematic>>(state) = TSoftClassPtr<UQPSchematic>();
	Tap(Ann, EKeys::X);
	ExpectOnScreen(Bench, Ann, TEXT("Painting is not unlocked yet"));
	EXPECT_FALSE(GetBody(Ann)->IsBuildGunEquipped());
}

TEST_F(Painting, GoesOnWhileTheButtonIsHeld)
{
	constexpr int32 FrameRate = 144;
	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red")), true);
	Bench.Step(30);
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	Bench.Step(3 * FrameRate, 1.f / FrameRate);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("You did too many things at once"))) << ReadScreen(Ann);

	const auto isFloorRed = [this]
	{
		return AQPLightweightBuildableSubsystem::Get(Bench.Server)
				   ->GetRecords(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")))[0]
				   .CustomizationData.SwatchDesc == LoadSample(TEXT("Building/Swatch_Red"));
	};
	LookAt(Ann, GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 50));
	EXPECT_TRUE(Bench.StepUntil(isFloorRed));
	Ann.GetScreen().Release(EKeys::LeftMouseButton);
	GetBody(Ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Green")), true);
	Bench.Settle(30);
	EXPECT_TRUE(isFloorRed()) << "nothing is painted after the button is released";
}

/** Patterns point the same way on all buildings, however these are turned. */
TEST_F(Painting, MouseWheelRotatesPatternsInBothDirections)
{
	const FTransform place(FRotator(0, 90, 0), GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, -900, 0));
	AQPBuildable* const turned = Bench.Server->SpawnActor<AQPBuildable>(Smelter->GetClass(), place);
	GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(9, Plate));
	GetBody(Ann)->HotKeyDismantle();
	LookAt(Ann, Smelter->GetActorLocation() + FVector(0, 0, 100));
	Bench.Step(30);
	Paint(TEXT("Recipes"), TEXT("Recipe_Paint_Stripes"));
	const struct
	{
		AQPBuildable* Thing;
		FKey Wheel;
		int32 Rotation;
	} cases[] = {{Smelter, EKeys::MouseScrollUp, 3}, {turned, EKeys::MouseScrollDown, 1}, {turned, EKeys::MouseScrollDown, 2},
		{Smelter, EKeys::MouseScrollUp, 0}};
	for (const auto& test : cases)
	{
		LookAt(Ann, test.Thing->GetActorLocation() + FVector(0, 0, 100));
		Ann.GetScreen().Tap(test.Wheel);
		Bench.Settle(30);
		Tap(Ann, EKeys::LeftMouseButton);
		EXPECT_TRUE(
			Bench.StepUntil([&] { return test.Thing->GetCustomizationData_Native().PatternRotation == test.Rotation; }, 2))
			<< test.Rotation;
	}
}

TEST_F(Painting, TellsWhenNothingWouldChange)
{
	const FVector place = GetBody(Ann)->GetActorLocation();
	const auto* const sign = CastChecked<AQPBuildablePixelSign>(Spawn(TEXT("/Game/Signs/Build_PixelSign.Build_PixelSign_C"),
		TEXT("/Game/Signs/Recipe_BuildPixelSign.Recipe_BuildPixelSign_C"), FTransform(place + FVector(0, -300, 0))));
	const struct
	{
		const AQPBuildable* Thing;
		const TCHAR* Paint;
	} cases[] = {{Smelter, TEXT("Recipe_Paint_StandardSkin")}, {Smelter, TEXT("Recipe_Paint_NoPattern")},
		{Smelter, TEXT("Recipe_Paint_Red")}, {sign, TEXT("Recipe_Paint_Red")}};
	GetBody(Ann)->HotKeyDismantle();
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Paint)));
		LookAt(Ann, test.Thing->GetActorLocation() + FVector(0, 0, test.Thing == sign ? 5 : 100));
		Bench.Step(30);
		Paint(TEXT("Recipes"), test.Paint);
		ExpectOnScreen(Bench, Ann, TEXT("This already looks the way you chose"));
	}
	FLinearColor pixels(0, 0, 0);
	for (int32 pixel = 0; pixel < sign->GetLinearSize(); ++pixel)
	{
		pixels += sign->GetColorOfPixel(pixel);
	}
	EXPECT_GT(pixels.R, pixels.G + pixels.B) << "the sign has a red pixel";
	LookAt(Ann, place * FVector(1, 1, 0) + FVector(1000, 0, 50));
	Paint(TEXT("Building"), TEXT("Recipe_Paint_Concrete"));
	ExpectOnScreen(Bench, Ann, TEXT("This already looks the way you chose"));
}
