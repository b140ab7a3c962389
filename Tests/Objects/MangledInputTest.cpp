#include "Content/ContentValue.h"
#include "Mangle.h"
#include "Misc/ConfigCacheIni.h"
#include "ObjectTypes.h"
#include "ReflectedTypes.h"
#include "SaveArchives.h"
#include "SettingsTypes.h"
#include "StoredTypes.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include "Core/TestHooks.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in Engine/Objects. See Mangle.h.

TEST(MangledInput, TaggedProperties)
{
	const TArray<uint8> sample = SaveObject(UStored::MakeFull(NewObject<UTestPart>(GetTransientPackage(), TEXT("Friendly"))));
	UStored* const read = NewObject<UStored>();
	ReadMangled(sample,
		[read](const TArray<uint8>& bytes)
		{
			FSaveReader reader(bytes);
			read->Serialize(reader);
		});
	UStoredStacks* const stacks = NewObject<UStoredStacks>();
	stacks->Stacks.SetNum(3);
	ReadMangled(SaveObject(stacks),
		[stacks](const TArray<uint8>& bytes)
		{
			FSaveReader reader(bytes);
			stacks->Serialize(reader);
		});
	TArray<uint8> handles;
	FObjectWriter(read, handles);
	ReadMangled(handles, [read](const TArray<uint8>& bytes) { FObjectReader(read, bytes); });
}

TEST(MangledInput, ContentFile)
{
	const char sample[] = R"({
		"Label": "press", /* and */ "Tier": 3, "Engine": { "Size": 2, "Wear": 0.25, "Other": null },
		"ByName": { "Main": "Nobody" }, "Extras": [ { "class": "TestLargePart", "Size": -4 }, { "Size": 5 }, ], // more
		"Parts": [ "/Script/Nowhere.X", {} ]
	})";
	ReadMangled(TArray<uint8>(reinterpret_cast<const uint8*>(sample), sizeof(sample) - 1),
		[](const TArray<uint8>& text)
		{
			FContentErrors errors(TEXT("mangled"));
			const FContentValue value = FContentValue::Parse(text, errors);
			ImportContentMembers(NewObject<UTestMachine>(), value, errors);
		});
	CollectGarbage();
}

TEST(MangledInput, PropertyText)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	for (const TCHAR* sample :
		{TEXT("Stack=(Count=5,Label=\"a \\\"b\\\",\",Sizes[1]=-2.5e3)"), TEXT("Stacks=((Count=1),(Sizes(0)=.5,Old=(1,2)))"),
			TEXT("Options=((\"QP.VideoQuality\", 3),(\"b\", -1))"), TEXT("Ores=(Coal,ETestOre::Iron)"),
			TEXT("Words=NSLOCTEXT(\"a\", \"b\", \"c\")"), TEXT("Soft=/Game/A.A:B.C"), TEXT("Counter=/Engine/Transient.Double")})
	{
		ReadMangled(sample,
			[object](const FString& text)
			{
				FString name, value;
				text.Split(TEXT("="), &name, &value);
				if (const FProperty* const property = object->GetClass()->FindPropertyByName(FName(*name, FNAME_Find)))
				{
					property->ImportText(*value, property->ContainerPtrToValuePtr(object), object, PPF_None);
				}
			});
	}
}

TEST(MangledInput, ConsoleCall)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	FLogCapture output;
	ReadMangled(TEXT("Remember True 5 Coal 2.5 \"Some Name\" /Script/ObjectsTests.ReflectedObject many \"words\""),
		[&](const FString& line) { object->ProcessConsoleExec(*line, output, nullptr); });
}

TEST(MangledInput, Settings)
{
	// Configuration files have their own reader, which is tested elsewhere. These are the values of one section.
	const FTemporarySavedDir saved;
	const FString section = UTestSettings::StaticClass()->GetPathName();
	const FString sample =
		TEXT("Number=7\nSizes[1]=20\nLines=(one,two)\nLines=three\nShortcuts=((Count=1),(Places=((\"A\", (X=1)))))\n")
			TEXT("Options=((\"A.B\", 3),(\"C\", 0))\nLevel=High\nColour=(R=0.5)\nSoft=/Game/A.A");
	UTestSettings* const settings = NewObject<UTestSettings>();
	ReadMangled(sample,
		[&](const FString& text)
		{
			GConfig->EmptySection(*section, GGameIni);
			TArray<FString> lines;
			text.ParseIntoArrayLines(lines);
			TMap<FString, TArray<FString>> values;
			for (const FString& line : lines)
			{
				FString key;
				FString value;
				line.Split(TEXT("="), &key, &value);
				values.FindOrAdd(key).Add(value);
			}
			for (const auto& [key, texts] : values)
			{
				GConfig->SetArray(*section, *key, texts, GGameIni);
			}
			settings->ReloadConfig();
		});
	GConfig->Reset();
}
