#include "Environment/Foliage/QPFoliageStateRepProxy.h"
#include "Inventory/QPInventoryTypes.h"
#include "ItemsGame.h"
#include "Mangle.h"
#include "Resources/QPResourceDescriptor.h"
#include "SaveArchives.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in the item code. See Mangle.h.

TEST(MangledInput, ItemsWithinItems)
{
	// An item whose state contains another item with a state, like a box with contents.
	const FTestItemState state{7, TEXT("full")};
	FInventoryStack inner(3, UQPResourceDescriptor::StaticClass());
	inner.Item.SetItemState(FQPDynamicStruct(FTestItemState::StaticStruct(), &state));
	FInventoryItem item(UQPItemDescriptor::StaticClass());
	item.SetItemState(FQPDynamicStruct(FInventoryStack::StaticStruct(), &inner));

	TArray<uint8> sample;
	FSaveWriter writer(sample);
	item.Serialize(writer);
	ReadMangled(sample,
		[](const TArray<uint8>& bytes)
		{
			FSaveReader reader(bytes);
			FInventoryItem read;
			read.Serialize(reader);
			EXPECT_FALSE(reader.IsError() && read.IsValid());
		});
}

TEST(MangledInput, InventoryFromTheServer)
{
	FTestWorld world({.GameMode = AItemsGameMode::StaticClass()});
	UPathPackageMap* const map = NewObject<UPathPackageMap>();
	UQPInventoryComponent* const source = world.Spawn<ATestCrate>()->Inventory;
	const FTestItemState state{7, TEXT("full")};
	source->Resize(4);
	source->AddArbitrarySlotSize(2, 70);
	source->SetAllowedItemOnIndex(1, UQPItemDescriptor::StaticClass());
	source->AddStack(FInventoryStack(50, UQPResourceDescriptor::StaticClass()));
	source->AddStack(FInventoryStack(3, UQPItemDescriptor::StaticClass()));
	source->SetStateOnIndex(1, FQPDynamicStruct(FTestItemState::StaticStruct(), &state));

	FNetBitWriter writer(map);
	TSharedPtr<INetDeltaBaseState> sent;
	FNetDeltaSerializeInfo info;
	info.Writer = &writer;
	info.Map = map;
	info.Object = source;
	info.NewState = &sent;
	ASSERT_TRUE(source->GetConditionalPropertyReplicator().NetDeltaSerialize(info));

	UQPInventoryComponent* const copy = world.Spawn<ATestCrate>()->Inventory;
	ReadMangled(*writer.GetBuffer(),
		[&](const TArray<uint8>& bytes)
		{
			FNetBitReader reader(map, bytes.GetData(), bytes.Num() * 8);
			info.Writer = nullptr;
			info.Reader = &reader;
			info.Object = copy;
			copy->GetConditionalPropertyReplicator().NetDeltaSerialize(info);
			// Whatever was read, the inventory has to be valid.
			TArray<FInventoryStack> stacks;
			copy->GetInventoryStacks(stacks, true);
			for (const FInventoryStack& stack : stacks)
			{
				EXPECT_GE(stack.NumItems, 0);
			}
		});
}

TEST(MangledInput, RemovedFoliageFromTheServer)
{
	FFoliageRemovalHashArray sent;
	for (uint32 hash = 1; hash < 20; ++hash)
	{
		sent.Items.AddDefaulted_GetRef().Hash = hash * 123456789;
	}
	FNetBitWriter writer;
	TSharedPtr<INetDeltaBaseState> state;
	FNetDeltaSerializeInfo info;
	info.Writer = &writer;
	info.NewState = &state;
	ASSERT_TRUE(sent.NetDeltaSerialize(info));
	info.OldState = state.Get();
	EXPECT_FALSE(sent.NetDeltaSerialize(info)) << "once is enough";
	ReadMangled(*writer.GetBuffer(),
		[](const TArray<uint8>& bytes)
		{
			FNetBitReader reader(nullptr, bytes.GetData(), bytes.Num() * 8);
			FNetDeltaSerializeInfo info;
			info.Reader = &reader;
			FFoliageRemovalHashArray received;
			int32 numTold = 0;
			received.OnHashesAdded.BindLambda([&](const TArrayView<int32>& added, int32) { numTold += added.Num(); });
			received.NetDeltaSerialize(info);
			EXPECT_LE(numTold, bytes.Num() / 4);
		});
}
