#include "Line.h"
#include "SentTypes.h"

#include <gtest/gtest.h>

TEST(DeltaStructs, RecoverFromPacketLoss)
{
	FLine line;
	USentDeltas* const source = NewObject<USentDeltas>();
	USentDeltas* const copy = line.Open(source);
	source->Count.Value = 3;
	line.Step();
	EXPECT_EQ(copy->Count.Value, 3u);

	// The delta serializer is called in each pass, even if nothing was marked as dirty.
	source->Count.Value = 5;
	const FLine::FMessage lost = line.Write();
	EXPECT_GT(lost.NumBits, 0);
	source->Count.Value = 6;
	const FLine::FMessage next = line.Write();
	ASSERT_TRUE(line.Read(next));
	EXPECT_EQ(copy->Count.Value, 4u);
	copy->Count.Value = 3;
	line.Lost(lost);
	line.Arrived(next);
	line.Step();
	EXPECT_EQ(copy->Count.Value, 6u);
	EXPECT_EQ(line.Write().NumBits, 0);

	// A state that is changed in place cannot be restored, so the message must arrive.
	source->Count.bInPlace = true;
	source->Count.Value = 9;
	const FLine::FMessage message = line.Write();
	EXPECT_TRUE(message.bMustArrive);
	ASSERT_TRUE(line.Read(message));
	EXPECT_EQ(copy->Count.Value, 9u);
}

TEST(FastArrays, SendItemsOneByOne)
{
	FLine line;
	USentDeltas* const source = NewObject<USentDeltas>();
	FSentItems& items = source->Items;
	USentDeltas* const copy = line.Open(source);
	for (int32 value = 0; value < 3000; ++value)
	{
		items.Add(value);
	}
	source->Number = 1;
	source->Numbers = {1};
	line.Step();
	EXPECT_EQ(copy->Items.GetValues(), items.GetValues());
	// First the plain values are set, then the items with their callbacks, and then the notifies run.
	EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("3000 added to 3000, number 1"), TEXT("numbers from 0 to 1"), TEXT("items")}));

	// Without a dirty mark, no change is found. With it, only the changed items are sent.
	items.Items[7].Value = -7;
	EXPECT_EQ(line.Write().NumBits, 0);
	items.MarkItemDirty(items.Items[7]);
	items.Items.RemoveAtSwap(100);
	items.Add(5000);
	copy->Events.Reset();
	const FLine::FMessage message = line.Write();
	EXPECT_LT(message.NumBits, 400);
	ASSERT_TRUE(line.Read(message));
	EXPECT_EQ(copy->Items.GetValues(), items.GetValues());
	EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("1 added to 3000, number 1"), TEXT("1 changed of 3000"), TEXT("items")}));
	line.Arrived(message);

	// The lost message contained a new item, a removal and a change. The next message arrives.
	items.Add(6000);
	items.Items.RemoveAtSwap(0);
	items.Items[8].Value = -8;
	items.MarkItemDirty(items.Items[8]);
	const FLine::FMessage lost = line.Write();
	items.Add(7000);
	const FLine::FMessage next = line.Write();
	ASSERT_TRUE(line.Read(next));
	line.Arrived(next);
	line.Lost(lost);
	line.Step();
	EXPECT_EQ(copy->Items.GetValues(), items.GetValues());

	items.Items.Empty();
	items.MarkArrayDirty();
	line.Step();
	EXPECT_TRUE(copy->Items.Items.IsEmpty());
}
