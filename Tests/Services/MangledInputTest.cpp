#include "GameFramework/OnlineReplStructs.h"
#include "JsonObjectConverter.h"
#include "JsonTypes.h"
#include "Mangle.h"
#include "Online/CoreOnline.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in Engine/Services. See Mangle.h.

TEST(MangledInput, Json)
{
	ReadMangled(TEXT(R"({"playerId": "A\u00e4\n", "count": -12, "small": 1e2, "bDone": true, "share": 0.5, "mood": "Angry",
		"unknownLevels": ["A", "B"], "unknownClasses": ["X"], "amounts": {"Iron": 3}, "places": [{"x": 1.5}, {}], "owner": null})"),
		[](const FString& text)
		{
			FJsonReport report;
			FJsonObjectConverter::JsonObjectStringToUStruct(text, &report);
		});
}

TEST(MangledInput, Accounts)
{
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	bool isDone = false;
	FUniqueNetIdRepl(uint8(UE::Online::EOnlineServices::Null), {'A', 'n', 'n'}).NetSerialize(writer, nullptr, isDone);
	FUniqueNetIdRepl(FName(TEXT("STEAM")), {1, 2, 3, 4, 5, 6, 7, 8}).NetSerialize(writer, nullptr, isDone);
	ReadMangled(bytes,
		[](const TArray<uint8>& mangled)
		{
			FMemoryReader reader(mangled);
			for (int32 index = 0; index < 2; ++index)
			{
				bool isDone = false;
				FUniqueNetIdRepl id;
				id.NetSerialize(reader, nullptr, isDone);
				UE::Online::FOnlineIdRegistryRegistry::Get().ToString(id.GetV2());
			}
		});
}
