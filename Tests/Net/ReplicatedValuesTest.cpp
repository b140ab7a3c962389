#include "Async/ParallelFor.h"
#include "Line.h"
#include "Net/Core/PushModel/PushModel.h"
#include "SentTypes.h"

#include <gtest/gtest.h>

TEST(ReplicatedValues, SupportAllPropertyTypes)
{
	FLine line;
	USentValues* const source = NewObject<USentValues>();
	USentObject* const other = NewObject<USentObject>();
	USentValues* const copy = line.Open(source);
	USentObject* const otherCopy = line.Open(other);
	line.Step();
	EXPECT_TRUE(copy->Events.IsEmpty());

	source->bFirst = true;
	source->bSecond = false;
	source->bUnsent = false;
	source->bWhole = true;
	source->Color = ESentColor::Blue;
	source->Condition = COND_SkipOwner;
	source->Number = -(1ll << 40);
	source->Exact = 0.1;
	source->Text = TEXT("Größe");
	source->Name = TEXT("Box_12");
	source->Label = FText::FromString(TEXT("label"));
	source->Place = FTransform(FRotator(0, 90, 0), FVector(0.1, 2, 1e9), FVector(1, 2, 3));
	source->Box = FBox(FVector(-1, -2, -3), FVector(1, 2, 3));
	source->Paint = FColor(1, 2, 3, 4);
	source->Rounded = FVector(-1.4, 2.6, 1e12 + 0.3);
	source->Part.Small = 3;
	source->Part.Large = 0.3;
	source->Part.Local = 1;
	source->Part.Plain = 1;
	source->Part.Targets = {other, nullptr, FSentPart::StaticStruct()};
	source->Objects[1] = other;
	source->Class = USentRules::StaticClass();
	source->Weak = other;
	source->Soft = TSoftObjectPtr<UObject>(FSoftObjectPath(TEXT("/Game/Not/Loaded.Loaded")));
	source->Interface = other;
	source->Numbers = {1, 2, 3};
	source->Texts = {TEXT("a"), TEXT("")};
	source->Parts.SetNum(3);
	source->Parts[2].Target = source;
	line.Step();

	EXPECT_TRUE(copy->bFirst && !copy->bSecond && copy->bUnsent && copy->bWhole);
	EXPECT_EQ(copy->Color, ESentColor::Blue);
	EXPECT_EQ(copy->Condition, COND_SkipOwner);
	EXPECT_EQ(copy->Number, source->Number);
	EXPECT_EQ(copy->Exact, 0.1);
	EXPECT_EQ(copy->Text, source->Text);
	EXPECT_EQ(copy->Name, source->Name);
	EXPECT_EQ(copy->Label.ToString(), TEXT("label"));
	EXPECT_TRUE(copy->Place.Equals(source->Place, 0));
	EXPECT_EQ(copy->Box, source->Box);
	EXPECT_EQ(copy->Paint, source->Paint);
	EXPECT_EQ(copy->Rounded, FVector(-1, 3, 1e12));
	EXPECT_TRUE(copy->Part.Small == 3 && copy->Part.Large == 0.3 && copy->Part.Local == 7 && copy->Part.Plain == 8);
	EXPECT_EQ(copy->Part.Targets, (TArray<TObjectPtr<UObject>>{otherCopy, nullptr, FSentPart::StaticStruct()}));
	EXPECT_TRUE(!copy->Objects[0] && copy->Objects[1] == otherCopy);
	EXPECT_EQ(copy->Class, USentRules::StaticClass());
	EXPECT_EQ(copy->Weak, otherCopy);
	EXPECT_EQ(copy->Soft, source->Soft);
	EXPECT_EQ(copy->Interface.GetObject(), otherCopy);
	EXPECT_EQ(copy->Numbers, source->Numbers);
	EXPECT_EQ(copy->Texts, source->Texts);
	EXPECT_TRUE(copy->Parts.Num() == 3 && copy->Parts[2].Target == copy);
	// All values are set before the first notify runs.
	EXPECT_EQ(
		copy->Events, (TArray<FString>{TEXT("flag from 0, number -1099511627776"), TEXT("flag from 1, number -1099511627776"),
						  TEXT("object from None"), TEXT("numbers from 0 to 3"), TEXT("parts")}));

	// Returning to the class defaults is a change like any other.
	source->Texts = GetDefault<USentValues>()->Texts;
	source->Number = 5;
	line.Step();
	EXPECT_EQ(copy->Texts, source->Texts);
	EXPECT_EQ(copy->Number, 5);
	EXPECT_EQ(line.Write().NumBits, 0);
}

TEST(ReplicatedValues, ObeyReplicationConditions)
{
	const ENetRelation relations[] = {ENetRelation::Owner, ENetRelation::Simulated, ENetRelation::None};
	for (const ENetRelation relation : relations)
	{
		FLine line;
		line.Relation = relation;
		USentRules* const source = NewObject<USentRules>();
		const auto set = [=](int32 value)
		{ source->Initial = source->ForOwner = source->ForOthers = source->ForSimulated = source->Disabled = value; };
		set(1);
		USentRules* const copy = line.Open(source);
		line.Step();
		const bool isOwner = relation == ENetRelation::Owner, isSimulated = relation == ENetRelation::Simulated;
		EXPECT_TRUE(copy->Initial == 1 && copy->Disabled == 0);
		EXPECT_EQ(copy->ForOwner, isOwner);
		EXPECT_EQ(copy->ForOthers, !isOwner);
		EXPECT_EQ(copy->ForSimulated, isSimulated);

		set(2);
		line.Step();
		EXPECT_EQ(copy->Initial, 1);
		EXPECT_EQ(copy->ForOwner, isOwner ? 2 : 0);

		// A new owner gets the values that it has missed, even if they have not changed since.
		line.Relation = ENetRelation::Owner;
		line.Step();
		EXPECT_TRUE(copy->Initial == 1 && copy->ForOwner == 2);
	}
}

TEST(ReplicatedValues, AreSentOnlyAfterBeingMarkedDirty)
{
	FLine first, late;
	USentRules* const source = NewObject<USentRules>();
	EXPECT_EQ(source->GetNetPushIdDynamic(), -1);
	MARK_PROPERTY_DIRTY_FROM_NAME(USentRules, Marked, source);
	USentRules* const copy = first.Open(source);
	first.Step();
	source->Marked = 3;
	first.Step();
	EXPECT_EQ(copy->Marked, 0);

	// A client that joins later gets the current values. A flush compares all members.
	USentRules* const lateCopy = late.Open(source);
	late.Step();
	EXPECT_EQ(lateCopy->Marked, 3);
	source->Marked = 4;
	FReplicatedObject::Get(source)->Compare(true);
	first.Step();
	EXPECT_EQ(copy->Marked, 4);

	source->Marked = 5;
	MARK_PROPERTY_DIRTY_FROM_NAME(USentRules, Marked, source);
	EXPECT_TRUE(FReplicatedObject::Get(source)->IsMarked());
	first.Step();
	late.Step();
	EXPECT_TRUE(copy->Marked == 5 && lateCopy->Marked == 5);
	EXPECT_FALSE(FReplicatedObject::Get(source)->IsMarked());
}

TEST(ReplicatedValues, AreMarkedByManyThreads)
{
	FLine line;
	TArray<USentRules*> sources, copies;
	for (int32 index = 0; index < 100; ++index)
	{
		sources.Add(NewObject<USentRules>());
		copies.Add(line.Open(sources.Last()));
	}
	line.Step();
	for (int32 pass = 1; pass <= 5; ++pass)
	{
		// Different threads mark different members of the same object.
		ParallelFor(sources.Num() * 2,
			[&](int32 index)
			{
				USentRules* const source = sources[index / 2];
				if (index % 2)
				{
					source->Marked = pass;
					MARK_PROPERTY_DIRTY_FROM_NAME(USentRules, Marked, source);
				}
				else
				{
					source->AlsoMarked = pass;
					MARK_PROPERTY_DIRTY_FROM_NAME(USentRules, AlsoMarked, source);
				}
			});
		line.Step();
		for (const USentRules* copy : copies)
		{
			ASSERT_TRUE(copy->Marked == pass && copy->AlsoMarked == pass);
		}
	}
}

TEST(ReplicatedValues, AreResentAfterPacketLoss)
{
	FLine line;
	USentValues* const source = NewObject<USentValues>();
	USentValues* const copy = line.Open(source);
	source->Numbers = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
	line.Step();

	// The lost message contained an element that does not change again. The next message arrives first.
	source->Numbers[2] = 20;
	source->Number = 1;
	const FLine::FMessage lost = line.Write();
	source->Numbers.Add(10);
	const FLine::FMessage next = line.Write();
	ASSERT_TRUE(line.Read(next));
	EXPECT_EQ(copy->Numbers, source->Numbers);
	EXPECT_EQ(copy->Number, 5);
	line.Arrived(next);
	line.Lost(lost);
	source->Number = 2;
	line.Step();
	EXPECT_EQ(copy->Number, 2);
	EXPECT_EQ(line.Write().NumBits, 0);

	// Changing one element of many needs only a few bits.
	source->Numbers[5] = 50;
	const FLine::FMessage small = line.Write();
	EXPECT_LT(small.NumBits, 150);
	ASSERT_TRUE(line.Read(small));
	EXPECT_EQ(copy->Numbers, source->Numbers);

	// A client keeps its own changes until the server's value changes.
	copy->Number = 77;
	copy->Text = TEXT("mine");
	source->Number = 3;
	line.Step();
	EXPECT_TRUE(copy->Number == 3 && copy->Text == TEXT("mine"));
}

TEST(ReplicatedValues, NotifyOfUnchangedValuesIfRequested)
{
	FLine line;
	USentRules* const source = NewObject<USentRules>();
	USentRules* const copy = line.Open(source);
	source->Always = 1;
	source->Form.Value = 1;
	line.Step();
	EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("always"), TEXT("form")}));
	EXPECT_EQ(copy->Form.Value, 1);

	// The client already has these values. Ordinary notifies would be left out, but these two run.
	copy->Always = 2;
	source->Always = 2;
	copy->Form.Value = 2;
	source->Form.Value = 2;
	copy->Events.Reset();
	FLine::FMessage message = line.Write();
	EXPECT_TRUE(message.bMustArrive);
	ASSERT_TRUE(line.Read(message));
	EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("always"), TEXT("form")}));
	for (int32 pass = 0; pass < 3; ++pass)
	{
		EXPECT_EQ(line.Write().NumBits, 0);
	}
	EXPECT_EQ(source->Form.NumWritten, 2);
}
