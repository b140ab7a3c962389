#include "ObjectTypes.h"
#include "Rooted.h"
#include "SaveArchives.h"
#include "StoredTypes.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

namespace
{
	void ExpectSaved(const UStored* read, const UStored* written)
	{
		EXPECT_TRUE(read->bOn);
		EXPECT_FALSE(read->bOff);
		EXPECT_EQ(read->Large, written->Large);
		EXPECT_EQ(read->Fraction, 0.1);
		EXPECT_EQ(read->Kind, EStoredKind::Pipe);
		EXPECT_TRUE(read->Words.EqualTo(written->Words));
		EXPECT_TRUE(read->Place.Equals(written->Place));
		EXPECT_TRUE(read->Bounds.IsValid && read->Bounds.Max == FVector(1));
		EXPECT_EQ(read->Slots[0], 4);
		EXPECT_EQ(read->Slots[2], 6);
		ASSERT_EQ(read->Items.Num(), 2);
		EXPECT_EQ(read->Items[1].Label, TEXT("plates"));
		EXPECT_EQ(read->Items[1].Amounts.FindRef(TEXT("Copper")), 7);
		EXPECT_EQ(read->Owner, written->Owner);
		EXPECT_EQ(read->Type, written->Type);
		EXPECT_EQ(read->ByObject.FindRef(written->Owner), 1);
		EXPECT_EQ(read->ByObject.FindRef(nullptr), 2);
		EXPECT_EQ(read->Cells.FindRef(FIntVector(1, 2, 3)), TEXT("cell"));
		EXPECT_TRUE(read->Points.Contains(FVector(0, 1, 0)));
		EXPECT_EQ(read->Soft.ToString(), TEXT("/Game/Nowhere.Nothing"));
		EXPECT_EQ(read->Weak.Get(), written->Owner);
		EXPECT_EQ(read->Passing, 0) << "transient";
	}

}

TEST(PropertySerialization, RestoresSavedProperties)
{
	UTestPart* const friendly = NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"));
	UStored* const written = UStored::MakeFull(friendly);

	UStored* const saved = NewObject<UStored>();
	const TArray<uint8> data = SaveObject(written);
	FSaveReader reader(data);
	saved->Serialize(reader);
	EXPECT_FALSE(reader.IsError());
	EXPECT_TRUE(reader.AtEnd());
	ExpectSaved(saved, written);
	EXPECT_EQ(saved->Fluid.Content, 12.5f);
	EXPECT_EQ(saved->Plain, 0) << "not marked as saved";
	EXPECT_EQ(saved->Items[1].Unsaved, 0);

	// These archives copy all members, including those that are not saved. Only the fluid writes nothing to them.
	TArray<uint8> bytes;
	FObjectWriter(written, bytes);
	UStored* const copied = NewObject<UStored>();
	FObjectReader(copied, bytes);
	ExpectSaved(copied, written);
	EXPECT_EQ(copied->Fluid.Content, 0);
	EXPECT_EQ(copied->Plain, 8);
	EXPECT_EQ(copied->Items[1].Unsaved, 9);
}

TEST(PropertySerialization, SurvivesAddedRemovedAndChangedProperties)
{
	UTestPart* const friendly = NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"));
	UStoredLater* const later = NewObject<UStoredLater>();
	const TArray<uint8> data = SaveObject(UStored::MakeFull(friendly));
	FSaveReader reader(data);
	later->Serialize(reader);
	EXPECT_FALSE(reader.IsError());
	EXPECT_TRUE(reader.AtEnd());
	EXPECT_EQ(later->Fresh, TEXT("kept"));
	EXPECT_EQ(later->Owner.Path.ToString(), friendly->GetPathName()) << "converted";
	EXPECT_EQ(later->Large, 2.5f) << "another type";
	EXPECT_EQ(later->Slots[0], 4);
	EXPECT_TRUE(later->Items.IsEmpty());
	EXPECT_EQ(later->Fraction, 0.1) << "what follows is found again";
}

TEST(PropertySerialization, ArraysOfStructsSurviveChangesOfTheStruct)
{
	class FEarlierWriter : public FSaveWriter
	{
	public:
		using FSaveWriter::FSaveWriter;
		using FSaveWriter::operator<<;
		FArchive& operator<<(FName& value) override
		{
			FString text = value.ToString().Replace(TEXT("Earlier"), TEXT(""));
			return *this << text;
		}
	};
	UEarlierStoredStacks* const earlier = NewObject<UEarlierStoredStacks>();
	UTestPart* const friendly = NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"));
	for (int32 index = 0; index < 100; ++index)
	{
		FEarlierStoredStack& stack = earlier->Stacks.AddDefaulted_GetRef();
		stack.Owner = index % 2 ? friendly : nullptr;
		stack.Gone.SetNum(index % 3);
		stack.Amount = index;
		stack.Gauge.Level = 1000 + index;
		stack.Sizes[1] = uint8(index);
		stack.Item.Label = FString::FromInt(index);
		stack.Item.Amounts.Add(TEXT("Iron"), index);
	}
	earlier->Blanks.SetNum(1000);
	earlier->Last = 77;
	TArray<uint8> data;
	FEarlierWriter writer(data);
	earlier->Serialize(writer);

	UStoredStacks* const later = NewObject<UStoredStacks>();
	FSaveReader reader(data);
	later->Serialize(reader);
	EXPECT_FALSE(reader.IsError());
	EXPECT_TRUE(reader.AtEnd());
	ASSERT_EQ(later->Stacks.Num(), 100);
	for (int32 index = 0; index < 100; ++index)
	{
		const FStoredStack& stack = later->Stacks[index];
		EXPECT_EQ(stack.Owner.Path.ToString(), index % 2 ? friendly->GetPathName() : FString()) << "converted";
		EXPECT_EQ(stack.Amount, 2.5f) << "another type";
		EXPECT_EQ(stack.Fresh, TEXT("kept"));
		EXPECT_EQ(stack.Gauge.Level, 1000 + index);
		EXPECT_EQ(stack.Sizes[1], index);
		EXPECT_EQ(stack.Item.Label, FString::FromInt(index));
		EXPECT_EQ(stack.Item.Amounts.FindRef(TEXT("Iron")), index);
	}
	EXPECT_EQ(later->Blanks.Num(), 1000);
	EXPECT_EQ(later->Last, 77);
}

TEST(PropertySerialization, DeletedObjectsAreLoadedAsNull)
{
	const TRooted<UStored> written;
	written->Owner = NewObject<UTestPart>();
	TArray<uint8> bytes;
	FObjectWriter(written, bytes);
	written->Owner->MarkAsGarbage();
	CollectGarbage();
	UStored* const read = NewObject<UStored>();
	FObjectReader(read, bytes);
	EXPECT_EQ(read->Owner, nullptr);
}
