#include "Content/ContentLoaders.h"
#include "Engine/EngineBaseTypes.h"
#include "Kismet/GameplayStatics.h"
#include "Mangle.h"
#include "UObject/GarbageCollection.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in Engine/World. See Mangle.h.

TEST(MangledInput, Urls)
{
	const FURL base(nullptr, TEXT("/Game/Island?Host"), TRAVEL_Absolute);
	ReadMangled(TEXT("game://10.0.0.5:7777/Game/Island?Name=Ann?Key=a=b#Door"),
		[&](const FString& text)
		{
			const FURL url(&base, *text, TRAVEL_Relative);
			UGameplayStatics::ParseOption(url.ToString(), TEXT("Key"));
		});
}

TEST(MangledInput, MapsAndTables)
{
	const char* const samples[] = {
		R"({ "type": "Map",
			"actors": { "Rock": { "class": "/Script/WorldTests.LifeActor", "location": [1, 2, 3], "components": { "Part": {} } } },
			"levels": { "/Game/Cave": { "alwaysLoaded": true, "location": [0, 0, -5] } },
			"cells": { "X0": { "map": "/Game/Cave", "range": 500, "min": [0, 0, 0], "lod": true } } })",
		R"({ "type": "DataTable", "rowStruct": "/Script/WorldTests.PriceRow", "rows": { "A": { "Price": 5 }, "B": {} } })"};
	for (const char* const sample : samples)
	{
		int32 number = 0;
		ReadMangled(TArray<uint8>(reinterpret_cast<const uint8*>(sample), int32(strlen(sample))),
			[&](const TArray<uint8>& text)
			{
				FContentErrors errors(TEXT("mangled"));
				const FContentValue value = FContentValue::Parse(text, errors);
				if (const FAssetLoader load = FindAssetLoader(value.FindText(TEXT("type"))))
				{
					load(GetTransientPackage(), FName(*FString::Printf(TEXT("Mangled_%d"), number++)), value, errors);
				}
			});
		CollectGarbage();
	}
}
