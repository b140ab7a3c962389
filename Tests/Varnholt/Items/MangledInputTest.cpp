#include "Items/QPInventoryTypes.h"
#include "Items/QPResourceDescriptor.h"
#include "ItemsGame.h"
#include "Mangle.h"
#include "SaveArchives.h"

#include <gtest/gtest.h>

// Every reader of outside data in this area, each with a valid sample. See Mangle.h.

TEST(MangledInput, ItemsWithinItems)
{
	// An item whose state holds another item with a state, as a box would have it.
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
