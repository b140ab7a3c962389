#include "Buildables/QPBuildable.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Decor/QPBuildableLightSource.h"
#include "Engine/StaticMesh.h"
#include "Items/QPPoleDescriptor.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Items/QPVehicleDescriptor.h"
#include "Machines/QPBuildableManufacturerVariablePower.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceSettings.h"

#include <gtest/gtest.h>

namespace
{
	/** Declares items, and restores the resource settings at the end. */
	class ItemKinds : public testing::Test
	{
	protected:
		~ItemKinds() override
		{
			for (const FString& name : Declared)
			{
				UnloadContent(*name);
			}
			Settings.mStackSizes = StackSizes;
			Settings.mResourceDepositTable = Deposits;
		}

		UClass* Declare(const TCHAR* name, const UClass* parent, std::initializer_list<TPair<const TCHAR*, const TCHAR*>> values)
		{
			const FString& package = Declared.Add_GetRef(FString(TEXT("/Game/Test/")) + name);
			FContentClassBuilder builder(*package, parent);
			for (const auto& [member, text] : values)
			{
				builder.Value(member, text);
			}
			return builder.Load();
		}

		UQPResourceSettings& Settings = *GetMutableDefault<UQPResourceSettings>();

	private:
		TArray<FString> Declared;
		const TMap<int32, EStackSize> StackSizes = Settings.mStackSizes;
		const TArray<FResourceDepositPackage> Deposits = Settings.mResourceDepositTable;
	};
}

TEST_F(ItemKinds, TakeTheirStackSizeFromTheSettingsOnce)
{
	Settings.mStackSizes.Empty();
	const TSubclassOf<UQPItemDescriptor> plate =
		Declare(TEXT("Desc_Plate"), UQPItemDescriptor::StaticClass(), {{TEXT("mStackSize"), TEXT("SS_BIG")}});
	EXPECT_EQ(UQPItemDescriptor::GetStackSize(plate), -1);

	// The settings now have two amounts for SS_BIG. The first one counts, and is cached.
	Settings.mStackSizes.Add(50, EStackSize::SS_SMALL);
	Settings.mStackSizes.Add(200, EStackSize::SS_BIG);
	Settings.mStackSizes.Add(100, EStackSize::SS_BIG);
	EXPECT_EQ(UQPItemDescriptor::GetStackSize(plate), 200);
	Settings.mStackSizes.Empty();
	EXPECT_EQ(UQPItemDescriptor::GetStackSize(plate), 200);
	EXPECT_EQ(UQPItemDescriptor::GetStackSize(AQPBuildable::StaticClass()), -1);
}

TEST_F(ItemKinds, BuildingItemsHaveTheNameOfTheirBuilding)
{
	UClass* const press = Declare(TEXT("Build_Press"), AQPBuildableManufacturerVariablePower::StaticClass(),
		{{TEXT("mDisplayName"), TEXT("Press")}, {TEXT("mDescription"), TEXT("Presses.")}, {TEXT("mPowerConsumption"), TEXT("4")},
			{TEXT("mEstimatedMaximumPowerConsumption"), TEXT("9")}});
	UClass* const lamp =
		Declare(TEXT("Build_Lamp"), AQPBuildableLightSource::StaticClass(), {{TEXT("mPowerConsumption"), TEXT("3")}});
	const auto declareDescriptor = [&](const TCHAR* name, const UClass* buildable)
	{
		return TSubclassOf<UQPBuildingDescriptor>(Declare(name, UQPBuildingDescriptor::StaticClass(),
			{{TEXT("mBuildableClass"), buildable ? *buildable->GetPathName() : TEXT("None")}}));
	};
	struct FCase
	{
		TSubclassOf<UQPBuildingDescriptor> Descriptor;
		const TCHAR* Name;
		const TCHAR* Description;
		float Power, Most;
	};
	for (const FCase& test : {
			 FCase{declareDescriptor(TEXT("Desc_Press"), press), TEXT("Press"), TEXT("Presses."), 4, 9},
			 FCase{declareDescriptor(TEXT("Desc_Light"), lamp), TEXT(""), TEXT(""), 3, 3},
			 FCase{declareDescriptor(TEXT("Desc_Ruin"), nullptr), TEXT("nullpeter"), TEXT("nullpeter"), 0, 0},
		 })
	{
		EXPECT_EQ(UQPItemDescriptor::GetItemName(test.Descriptor).ToString(), test.Name);
		EXPECT_EQ(UQPItemDescriptor::GetItemDescription(test.Descriptor).ToString(), test.Description);
		EXPECT_EQ(UQPBuildingDescriptor::GetPowerConsumption(test.Descriptor), test.Power);
		EXPECT_EQ(UQPBuildingDescriptor::GetMaximumPowerConsumption(test.Descriptor), test.Most);
		EXPECT_FALSE(UQPItemDescriptor::CanItemBePickedup(test.Descriptor));
	}
	EXPECT_EQ(UQPItemDescriptor::GetItemName(UQPVehicleDescriptor::StaticClass()).ToString(), TEXT("N/A"));
}

TEST_F(ItemKinds, PolesUseTheMeshNearestInHeight)
{
	const TSubclassOf<UQPPoleDescriptor> pole = Declare(TEXT("Desc_Pole"), UQPPoleDescriptor::StaticClass(),
		{{TEXT("mHeightMeshes"), TEXT("((Height=100),(Height=200),(Height=300))")}});
	EXPECT_EQ(UQPPoleDescriptor::FindBestHeightMesh(pole, 150).Height, 100);
	EXPECT_EQ(UQPPoleDescriptor::FindBestHeightMesh(pole, 151).Height, 200);
	EXPECT_EQ(UQPPoleDescriptor::FindBestHeightMesh(pole, 1000).Height, 300);
	EXPECT_EQ(UQPPoleDescriptor::FindBestHeightMesh(UQPPoleDescriptor::StaticClass(), 150).Height, 0);
}

TEST_F(ItemKinds, ResourceDepositsAreChosenByTheirProbability)
{
	UClass* const iron = Declare(TEXT("Desc_Iron"), UQPResourceDescriptor::StaticClass(), {});
	UClass* const glowing =
		Declare(TEXT("Desc_Glowing"), UQPResourceDescriptor::StaticClass(), {{TEXT("mRadioactiveDecay"), TEXT("1")}});
	UClass* const stone = Declare(TEXT("Desc_Stone"), UQPResourceDescriptor::StaticClass(), {});
	const auto countDraws = [](bool canBeRadioactive)
	{
		TArray<int32> counts = {0, 0, 0};
		for (int32 draw = 0; draw < 10000; ++draw)
		{
			int32 index = INDEX_NONE;
			const FResourceDepositPackage& row = UQPResourceSettings::GetRandomResourceDepositData(index, canBeRadioactive);
			EXPECT_EQ(&row, &UQPResourceSettings::Get()->mResourceDepositTable[index]);
			++counts[index];
		}
		return counts;
	};

	FMath::RandInit(1);
	Settings.mResourceDepositTable = {{0.5f, iron}, {0.3f, glowing}, {0.2f, stone}};
	const TArray<int32> all = countDraws(true);
	EXPECT_NEAR(all[0], 5000, 200);
	EXPECT_NEAR(all[1], 3000, 200);
	// Without radiation, a radioactive row also hides the rows after it.
	EXPECT_EQ(countDraws(false), TArray<int32>({10000, 0, 0}));
	const FContentFolder folder(TEXT("/ItemsTests/"));
	folder.Write(TEXT("Ore.json"), R"({ "Desc_HotOre": { "parent": "QPResourceDescriptor", "mRadioactiveDecay": 1 } })");
	Settings.mResourceDepositTable[1].ResourceClass = FSoftObjectPath(TEXT("/ItemsTests/Desc_HotOre.Desc_HotOre_C"));
	EXPECT_EQ(countDraws(false), TArray<int32>({10000, 0, 0})) << "the class of the ore was not loaded before";
	// A radioactive first row is skipped instead.
	Settings.mResourceDepositTable = {{0.3f, glowing}, {0.5f, iron}, {0.2f, stone}};
	EXPECT_EQ(countDraws(false)[0], 0);

	int32 index = 0;
	UQPResourceSettings::GetResourceDepositDataFromClass(stone, index, nullptr);
	EXPECT_EQ(index, 2);
	UQPResourceSettings::GetResourceDepositDataFromClass(UQPResourceDescriptor::StaticClass(), index, nullptr);
	EXPECT_EQ(index, -1);
}
