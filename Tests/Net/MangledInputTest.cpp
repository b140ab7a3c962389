#include "Line.h"
#include "Mangle.h"
#include "SentTypes.h"

#include <gtest/gtest.h>

// Every reader of messages, each with a valid sample. See Mangle.h.

TEST(MangledInput, ObjectUpdate)
{
	FLine line;
	USentDeltas* const source = NewObject<USentDeltas>();
	USentDeltas* const copy = line.Open(source);
	source->Text = TEXT("text");
	source->Name = TEXT("Name_3");
	source->Label = FText::FromString(TEXT("label"));
	source->Numbers = {1, 2, 3};
	source->Parts.SetNum(3);
	source->Parts[1].Targets = {source, USentObject::StaticClass()};
	source->Soft = TSoftObjectPtr<UObject>(FSoftObjectPath(TEXT("/Game/Not/Loaded.Loaded")));
	source->Count.Value = 3;
	source->Items.Add(1);
	source->Items.Add(2);
	const FLine::FMessage sample = line.Write();
	int32 numAccepted = 0;
	ReadMangled(sample.Bytes,
		[&](const TArray<uint8>& bytes)
		{
			FLine::FMessage message = sample;
			message.Bytes = bytes;
			message.NumBits = FMath::Min<int64>(sample.NumBits, bytes.Num() * 8);
			numAccepted += line.Read(message);
			copy->Events.Reset();
		});
	// The sample itself, and changes of values alone.
	EXPECT_GT(numAccepted, 0);
}

TEST(MangledInput, NamesAndReferences)
{
	FLine line;
	FNetBitWriter out(line.ServerMap);
	for (UObject* object : {static_cast<UObject*>(USentObject::StaticClass()), static_cast<UObject*>(USentRules::StaticClass())})
	{
		out << object;
	}
	FNetBitWriter names;
	line.ServerMap->WriteNames(names);
	ReadMangled(*names.GetBuffer(),
		[&](const TArray<uint8>& bytes)
		{
			UPackageMapClient* const map = NewObject<UPackageMapClient>();
			map->Initialize(MakeShared<FNetGUIDCache>(false));
			FNetBitReader in(map, bytes.GetData(), bytes.Num() * 8);
			map->ReadNames(in);
		});

	// What a client writes reaches a server.
	FNetBitWriter request(line.ClientMap);
	UObject* object = USentObject::StaticClass();
	request << object << object;
	ReadMangled(*request.GetBuffer(),
		[&](const TArray<uint8>& bytes)
		{
			FNetBitReader in(line.ServerMap, bytes.GetData(), bytes.Num() * 8);
			for (int32 index = 0; index < 2; ++index)
			{
				UObject* read = nullptr;
				in << read;
			}
		});
}
