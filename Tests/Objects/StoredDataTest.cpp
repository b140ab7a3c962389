#include "Mangle.h"
#include "ObjectTypes.h"
#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"
#include "StoredTypes.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

bool FStoredSoftly::SerializeFromMismatchedTag(const FPropertyTag& tag, FArchive& archive)
{
	if (tag.Type == FName("ObjectProperty"))
	{
		FString path;
		archive << path;
		Path.SetPath(path);
		return true;
	}
	return false;
}

namespace
{
	/** Lasting data: references as paths, as saved games have them. */
	class FSaveWriter : public FObjectWriter
	{
	public:
		explicit FSaveWriter(TArray<uint8>& bytes) : FObjectWriter(bytes) { ArIsSaveGame = true; }
		using FObjectWriter::operator<<;
		FArchive& operator<<(UObject*& value) override
		{
			FString path = value ? value->GetPathName() : FString();
			return *this << path;
		}
	};

	class FSaveReader : public FObjectReader
	{
	public:
		explicit FSaveReader(const TArray<uint8>& bytes) : FObjectReader(bytes) { ArIsSaveGame = true; }
		using FObjectReader::operator<<;
		FArchive& operator<<(UObject*& value) override
		{
			FString path;
			*this << path;
			value = FindObject<UObject>(nullptr, *path);
			return *this;
		}
	};

	UStored* MakeStored(UObject* friendly)
	{
		UStored* const stored = NewObject<UStored>();
		stored->bOn = true;
		stored->Large = -(int64(1) << 60);
		stored->Fraction = 0.1;
		stored->Kind = EStoredKind::Pipe;
		stored->Words = FText::FromString(TEXT("some words"));
		stored->Place = FTransform(FVector(1, 2, 3));
		stored->Bounds = FBox(FVector(-1), FVector(1));
		stored->Slots[0] = 4;
		stored->Slots[2] = 6;
		stored->Items.SetNum(2);
		stored->Items[1].Label = TEXT("plates");
		stored->Items[1].Amounts = {{TEXT("Iron"), 5}, {TEXT("Copper"), 7}};
		stored->Items[1].Unsaved = 9;
		stored->Fluid.Content = 12.5f;
		stored->Owner = friendly;
		stored->Type = UTestPart::StaticClass();
		stored->ByObject.Add(friendly, 1);
		stored->ByObject.Add(nullptr, 2);
		stored->Cells.Add(FIntVector(1, 2, 3), TEXT("cell"));
		stored->Points = {FVector(1, 0, 0), FVector(0, 1, 0)};
		stored->Soft = FSoftObjectPath(TEXT("/Game/Nowhere.Nothing"));
		stored->Weak = friendly;
		stored->Plain = 8;
		stored->Passing = 8;
		return stored;
	}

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

	TArray<uint8> Save(UObject* object)
	{
		TArray<uint8> bytes;
		FSaveWriter writer(bytes);
		object->Serialize(writer);
		EXPECT_FALSE(writer.IsError());
		return bytes;
	}
}

TEST(StoredData, ComesBackByName)
{
	UTestPart* const friendly = NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"));
	UStored* const written = MakeStored(friendly);

	UStored* const saved = NewObject<UStored>();
	const TArray<uint8> data = Save(written);
	FSaveReader reader(data);
	saved->Serialize(reader);
	EXPECT_FALSE(reader.IsError());
	EXPECT_TRUE(reader.AtEnd());
	ExpectSaved(saved, written);
	EXPECT_EQ(saved->Fluid.Content, 12.5f);
	EXPECT_EQ(saved->Plain, 0) << "not marked as saved";
	EXPECT_EQ(saved->Items[1].Unsaved, 0);

	// Within the process all members count, and a struct may have nothing to say.
	TArray<uint8> bytes;
	FObjectWriter(written, bytes);
	UStored* const copied = NewObject<UStored>();
	FObjectReader(copied, bytes);
	ExpectSaved(copied, written);
	EXPECT_EQ(copied->Fluid.Content, 0);
	EXPECT_EQ(copied->Plain, 8);
	EXPECT_EQ(copied->Items[1].Unsaved, 9);
}

TEST(StoredData, SurvivesChangesOfItsType)
{
	UTestPart* const friendly = NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"));
	UStoredLater* const later = NewObject<UStoredLater>();
	const TArray<uint8> data = Save(MakeStored(friendly));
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

TEST(StoredData, ForgetsReferencesToWhatIsGone)
{
	UStored* const written = NewObject<UStored>();
	written->Owner = NewObject<UTestPart>();
	TArray<uint8> bytes;
	FObjectWriter(written, bytes);
	written->Owner->MarkAsGarbage();
	written->AddToRoot();
	CollectGarbage();
	UStored* const read = NewObject<UStored>();
	FObjectReader(read, bytes);
	EXPECT_EQ(read->Owner, nullptr);
	written->RemoveFromRoot();
}

TEST(MangledInput, TaggedProperties)
{
	const TArray<uint8> sample = Save(MakeStored(NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"))));
	UStored* const read = NewObject<UStored>();
	ReadMangled(sample,
		[read](const TArray<uint8>& bytes)
		{
			FSaveReader reader(bytes);
			read->Serialize(reader);
		});
	TArray<uint8> handles;
	FObjectWriter(read, handles);
	ReadMangled(handles, [read](const TArray<uint8>& bytes) { FObjectReader(read, bytes); });
}
