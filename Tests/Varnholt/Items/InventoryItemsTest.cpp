#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Inventory/QPInventoryTypes.h"
#include "ItemsGame.h"
#include "NetBench.h"
#include "Resources/QPResourceDescriptor.h"
#include "SaveArchives.h"
#include "Saving/SaveCustomVersion.h"
#include "Saving/VarnholtCustomVersion.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	/** A plain item, and one with a state. */
	class InventoryItems : public testing::Test
	{
	protected:
		InventoryItems()
		{
			const FTestItemState state{7, TEXT("full")};
			Item.SetItemState(FQPDynamicStruct(FTestItemState::StaticStruct(), &state));
		}
		~InventoryItems() override { UnloadContent(TEXT("/Game/Test/Desc_Lamp")); }

		template <typename Value>
		static TArray<uint8> Save(
			Value value, TFunctionRef<void(FArchive&)> prepare = [](FArchive&) {})
		{
			TArray<uint8> bytes;
			FSaveWriter writer(bytes);
			prepare(writer);
			value.Serialize(writer);
			EXPECT_FALSE(writer.IsError());
			return bytes;
		}

		const TSubclassOf<UQPItemDescriptor> Lamp =
			FContentClassBuilder(TEXT("/Game/Test/Desc_Lamp"), UQPItemDescriptor::StaticClass()).Load();
		FInventoryItem Item{Lamp};
	};

	/** Reader that finds no struct types, as after an update that removed them. */
	class FLaterReader : public FSaveReader
	{
	public:
		using FSaveReader::FSaveReader;
		using FSaveReader::operator<<;
		FArchive& operator<<(UObject*& value) override
		{
			FSaveReader::operator<<(value);
			value = Cast<UScriptStruct>(value) ? nullptr : value;
			return *this;
		}
		int64 Tell() override { return bCanSeek ? FSaveReader::Tell() : INDEX_NONE; }

		bool bCanSeek = true;
	};
}

TEST_F(InventoryItems, ReadBackFromEveryVersionOfSaves)
{
	struct FCase
	{
		const TCHAR* Name;
		FGuid Key;
		int32 Version;
		bool HasItem, HasState, HasActor;
	};
	const FTestWorld world;
	ATestItemHolder* const holder = world->SpawnActor<ATestItemHolder>();
	holder->Charge = 3;
	Item.LegacyItemStateActor = holder;

	for (const FCase& test : {
			 FCase{TEXT("newest"), FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, true, true, false},
			 FCase{TEXT("first with states"), FSaveCustomVersion::GUID, 43, true, true, false},
			 FCase{TEXT("states in actors"), FSaveCustomVersion::GUID, 42, true, false, true},
			 FCase{TEXT("items unknown"), FVarnholtCustomVersion::GUID, 1, false, false, false},
		 })
	{
		SCOPED_TRACE(testing::Message() << FString(test.Name));
		const auto prepare = [&](FArchive& archive) { archive.SetCustomVersion(test.Key, test.Version, FName()); };
		const TArray<uint8> bytes = Save(Item, prepare);
		FSaveReader reader(bytes);
		prepare(reader);
		// Values from before must be overwritten completely.
		FInventoryItem read = Item;
		read.CachedStackSize = 50;
		read.Serialize(reader);

		EXPECT_FALSE(reader.IsError());
		EXPECT_EQ(reader.BytesLeft(), 0);
		EXPECT_EQ(read.GetItemClass(), test.HasItem ? Lamp : nullptr);
		EXPECT_EQ(read.GetItemStackSize(), -1);
		EXPECT_TRUE(read.GetItemState().Identical(test.HasState ? &Item.GetItemState() : &FInventoryItem().GetItemState(), 0));
		EXPECT_EQ(read.LegacyItemStateActor, test.HasActor ? holder : nullptr);
		if (test.HasActor)
		{
			read.Internal_ConvertLegacyItemState();
			EXPECT_EQ(read.GetItemState().ToString(), TEXT("(Charge=3,Label=\"Desc_Lamp_C\")"));
			EXPECT_FALSE(IsValid(holder));
		}
	}
}

TEST_F(InventoryItems, LoadWithoutTheirStateIfItsTypeWasRemoved)
{
	TArray<uint8> bytes = Save(Item);
	bytes.Add(77);

	FLaterReader reader(bytes);
	FInventoryItem read;
	read.Serialize(reader);
	uint8 next = 0;
	reader << next;
	EXPECT_EQ(read.GetItemClass(), Lamp);
	EXPECT_FALSE(read.HasState());
	EXPECT_EQ(next, 77);

	const FLogCapture log;
	FLaterReader forward(bytes);
	forward.bCanSeek = false;
	read.Serialize(forward);
	EXPECT_TRUE(forward.IsError());
	EXPECT_FALSE(read.IsValid());
	EXPECT_TRUE(log.Contains(TEXT("does not support Seeking, so recovery is not possible")));

	// The state ends with its length and its members. A length beyond the end of the data is an error.
	const int32 lengthAt =
		Save(FInventoryItem(Lamp)).Num() + sizeof(int32) + FTestItemState::StaticStruct()->GetPathName().Len() + 1;
	const int32 far = 1 << 30;
	FMemory::Memcpy(bytes.GetData() + lengthAt, &far, sizeof(far));
	FLaterReader damaged(bytes);
	read.Serialize(damaged);
	EXPECT_TRUE(damaged.IsError());
	EXPECT_FALSE(read.IsValid());
}

TEST_F(InventoryItems, AreInvalidWhenTheirDataAreTruncated)
{
	const TArray<uint8> whole = Save(Item);
	for (int32 length = 0; length < whole.Num(); ++length)
	{
		const TArray<uint8> cut(whole.GetData(), length);
		FSaveReader reader(cut);
		FInventoryItem read = Item;
		read.Serialize(reader);
		ASSERT_TRUE(reader.IsError()) << length;
		ASSERT_FALSE(read.IsValid() || read.HasState()) << length;
	}
}

TEST_F(InventoryItems, AreReplicatedWithTheirState)
{
	FNetBench bench;
	FNetMachine& client = bench.AddClient();
	ATestItemHolder* const holder = bench.Server->SpawnActor<ATestItemHolder>();
	const auto expectSame = [&]
	{
		ASSERT_TRUE(bench.StepUntil(
			[&]
			{
				const ATestItemHolder* const copy = bench.FindCopy(client, holder);
				return copy && copy->Stack.NumItems == holder->Stack.NumItems;
			}));
		const FInventoryItem& item = bench.FindCopy(client, holder)->Stack.Item;
		EXPECT_EQ(item.GetItemClass(), holder->Stack.Item.GetItemClass());
		EXPECT_EQ(item.GetItemState().ToString(), holder->Stack.Item.GetItemState().ToString());
	};
	holder->Stack = FInventoryStack(Item);
	expectSame();
	const FTestItemState used{6, TEXT("nearly full")};
	holder->Stack.Item.SetItemState(FQPDynamicStruct(FTestItemState::StaticStruct(), &used));
	holder->Stack.NumItems = 2;
	expectSame();
	holder->Stack = FInventoryStack();
	expectSame();
}

TEST_F(InventoryItems, StacksOfOtherClassesCountAsEmpty)
{
	const TSubclassOf<UQPItemDescriptor> other = AActor::StaticClass();
	EXPECT_TRUE(FInventoryStack(1, Lamp).HasItems());
	EXPECT_FALSE(FInventoryStack(0, Lamp).HasItems());
	EXPECT_FALSE(FInventoryStack(5, other).HasItems());

	const TArray<FItemAmount> amounts = {{Lamp, 2}, {other, 3}, {Lamp, 4}};
	EXPECT_EQ(FItemAmount::GetAmountFromItemAmounts(amounts, Lamp), 2);
	EXPECT_EQ(FItemAmount::GetAmountFromItemAmounts(amounts, nullptr), 3);
	EXPECT_EQ(FItemAmount::GetAmountFromItemAmounts(amounts, UQPResourceDescriptor::StaticClass()), 0);
}

TEST_F(InventoryItems, RadioactiveStacksAreFoundInKeptInventories)
{
	const TSubclassOf<UQPItemDescriptor> glowing =
		FContentClassBuilder(TEXT("/Game/Test/Desc_Glowing"), UQPItemDescriptor::StaticClass())
			.Value(TEXT("mRadioactiveDecay"), TEXT("0.5"))
			.Load();
	FInventoryToRespawnWith kept;
	kept.mInventoryStacks = {FInventoryStack(1, Lamp), FInventoryStack(1, glowing)};
	TArray<int32> found;
	EXPECT_TRUE(kept.IsAnyInventoryStackRadioactive(found));
	kept.mCentralStoragePendingInventoryStacks = {FInventoryStack(3, glowing)};
	kept.IsAnyInventoryStackRadioactive(found);
	EXPECT_EQ(found, TArray<int32>({1, 1, 0}));
	UnloadContent(TEXT("/Game/Test/Desc_Glowing"));
}
