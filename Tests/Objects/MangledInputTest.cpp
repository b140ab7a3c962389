#include "Content/ContentValue.h"
#include "Mangle.h"
#include "ObjectTypes.h"
#include "SaveArchives.h"
#include "StoredTypes.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

// Every reader of outside data in this area, each with a valid sample. See Mangle.h.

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
