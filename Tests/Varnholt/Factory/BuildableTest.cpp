#include "Items/QPBuildableStorage.h"
#include "Items/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "TestBuildings.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// One building in a world without players.

ATestDispenser::ATestDispenser()
{
	Output = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Output0"));
	Output->SetupAttachment(RootComponent);
	Output->mDirection = EFactoryConnectionDirection::FCD_OUTPUT;
	Output->SetForwardPeekAndGrabToBuildable(true);
}

bool ATestDispenser::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
	float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	if (connection != Output || Items.IsEmpty())
	{
		return false;
	}
	out_item = Items.Pop();
	return true;
}

bool ATestDispenser::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	if (connection == Output && !Items.IsEmpty())
	{
		out_items.Add(Items.Last());
	}
	return !out_items.IsEmpty();
}

TEST(Buildable, MayGiveItemsThatLieInNoInventory)
{
	FTestWorld world;
	const TSubclassOf<UQPItemDescriptor> plate =
		LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Game/Items/Desc_IronPlate.Desc_IronPlate_C"));
	ATestDispenser* const dispenser = world.Spawn<ATestDispenser>();
	dispenser->Items.Init(FInventoryItem(plate), 3);
	AQPBuildableStorage* const store = world->SpawnActor<AQPBuildableStorage>(
		LoadClass<AQPBuildableStorage>(nullptr, TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C")),
		FVector::ZeroVector, FRotator::ZeroRotator);
	store->ForEachComponent<UQPFactoryConnectionComponent>(false,
		[dispenser](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_INPUT)
			{
				connection->SetConnection(dispenser->Output);
			}
		});
	for (int32 step = 0; step < 5; ++step)
	{
		store->Factory_Tick(0.1f);
		EXPECT_EQ(dispenser->Items.Num() + store->GetStorageInventory()->GetNumItems(plate), 3);
	}
	EXPECT_TRUE(dispenser->Items.IsEmpty());
}

TEST(Buildable, WantsItsConnectionsNamedByWhatTheyDo)
{
	using enum EFactoryConnectionDirection;
	const struct
	{
		const TCHAR* Name;
		EFactoryConnectionDirection Direction;
		bool IsValid;
	} cases[] = {
		{TEXT("ConveyorOutput1"), FCD_OUTPUT, true},
		{TEXT("output12"), FCD_OUTPUT, true},
		{TEXT("SnapOnly0"), FCD_SNAP_ONLY, true},
		{TEXT("Output"), FCD_OUTPUT, false},
		{TEXT("Input1"), FCD_OUTPUT, false},
		{TEXT("OutputA"), FCD_OUTPUT, false},
		{TEXT("PipeOutput1"), FCD_OUTPUT, false},
	};
	FTestWorld world;
	for (const auto& test : cases)
	{
		AQPBuildable* const building = world.Spawn<AQPBuildable>();
		NewObject<UQPFactoryConnectionComponent>(building, test.Name)->mDirection = test.Direction;
		FString mistake;
		EXPECT_EQ(building->VerifyDefaults(mistake), test.IsValid) << FString(test.Name) << mistake;
	}
}
