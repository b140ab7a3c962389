#include "AssetRegistry/AssetRegistryModule.h"
#include "Content/ContentClassBuilder.h"
#include "Content/ContentLoaders.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/AssetManager.h"
#include "Engine/Blueprint.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "ObjectTypes.h"
#include "Templates/Casts.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

static const FScriptBodyRegistration StartBody(TEXT("Test.Start"), MakeScriptBody(
																	   [](UTestMachine* self, int32 speed, FString& outReport)
																	   {
																		   outReport = TEXT("started ") + self->Label;
																		   return speed * 2;
																	   }));

namespace
{
	TArray<FString> GetNames(const TArray<FAssetData>& assets)
	{
		TArray<FString> names;
		for (const FAssetData& asset : assets)
		{
			names.Add(asset.AssetName.ToString());
		}
		return names;
	}
}

TEST(Content, IsListedWithoutBeingLoadedAndLoadsOnDemand)
{
	const FContentFolder folder(TEXT("/Listed/"));
	folder.Write(TEXT("Machines/Presses.json"), R"({
		// A press, and a better one below it.
		"BP_Press": {
			"parent": "TestMachine",
			"Label": "press",
			"Tier": 3,
			"ByName": { "Main": "Part_Bolt" },
			"Extras": [ { "class": "TestLargePart", "Size": 4 }, { "Size": 5 } ],
			"Engine": { "Wear": 0.25 },
			"events": { "Start": "Test.Start" },
			"components": { "Spare": { "Size": 9 }, "Arm": { "class": "TestPart", "Size": 1 } },
			"tags": { "Maker": "us" },
			"versions": { "F4E61DC1-7C02-9ACE-85D7-D561E42F6A3D": 11 },
		},
		"BP_FastPress": {
			"parent": "BP_Press",
			"Label": "fast press",
			"components": { "Arm": { "Size": 2 } },
			"Extras": [ { "class": "TestPart", "Size": 6 } ]
		}
	})");
	folder.Write(TEXT("Parts.json"), R"({
		"Part_Bolt": { "type": "TestPart", "Size": 2, "Other": "Part_Nut" },
		"Part_Nut": { "type": "TestPart", "Size": 3, "Other": "Part_Bolt" }
	})");

	const IAssetRegistry& registry = FModuleManager::LoadModuleChecked<FAssetRegistryModule>(TEXT("AssetRegistry")).Get();
	TArray<FAssetData> assets;
	registry.GetAssetsByPath(TEXT("/Listed"), assets);
	EXPECT_EQ(FString::Join(GetNames(assets), TEXT(",")), TEXT("BP_FastPress,BP_Press,Part_Bolt,Part_Nut"));
	const FAssetData& fast = assets[0];
	EXPECT_EQ(fast.GetFullName(), TEXT("/Script/Engine.Blueprint /Listed/Machines/BP_FastPress.BP_FastPress"));
	FString tag;
	EXPECT_TRUE(fast.GetTagValue(TEXT("GeneratedClass"), tag));
	EXPECT_EQ(tag, TEXT("Class'/Listed/Machines/BP_FastPress.BP_FastPress_C'"));
	EXPECT_TRUE(fast.GetTagValue(TEXT("NativeParentClass"), tag));
	EXPECT_EQ(tag, FString::Printf(TEXT("Class'%s'"), *UTestMachine::StaticClass()->GetPathName()));
	int32 tier = 0;
	EXPECT_TRUE(fast.GetTagValue(TEXT("Tier"), tier));
	EXPECT_EQ(tier, 3) << "inherited";
	EXPECT_TRUE(assets[1].GetTagValue(TEXT("Maker"), tag));

	const FTopLevelAssetPath machine = UTestMachine::StaticClass()->GetClassPathName();
	TSet<FTopLevelAssetPath> derived;
	registry.GetDerivedClassNames({machine}, derived);
	EXPECT_TRUE(derived.Contains(FTopLevelAssetPath(TEXT("/Listed/Machines/BP_FastPress.BP_FastPress_C"))));
	EXPECT_TRUE(derived.Contains(UTestLargeMachine::StaticClass()->GetClassPathName()));
	assets.Reset();
	EXPECT_TRUE(UAssetManager::Get().GetPrimaryAssetDataList(TEXT("TestPart"), assets));
	EXPECT_EQ(assets.Num(), 2);

	const TSoftClassPtr<UTestMachine> softClass(FSoftObjectPath(TEXT("/Listed/Machines/BP_FastPress.BP_FastPress_C")));
	EXPECT_TRUE(softClass.IsPending());
	EXPECT_EQ(softClass.Get(), nullptr) << "asking loads nothing";
	UClass* const type = softClass.LoadSynchronous();
	ASSERT_NE(type, nullptr);
	EXPECT_EQ(softClass.Get(), type);
	EXPECT_EQ(TSoftClassPtr<UTestPart>(softClass.ToSoftObjectPath()).LoadSynchronous(), nullptr) << "another family";
	EXPECT_EQ(GetParentNativeClass(type), UTestMachine::StaticClass());
	EXPECT_FALSE(type->HasAnyClassFlags(CLASS_Native | CLASS_Abstract));

	const UTestMachine* const defaults = GetDefault<UTestMachine>(type);
	EXPECT_EQ(defaults->Label, TEXT("fast press"));
	EXPECT_EQ(defaults->Tier, 3);
	EXPECT_EQ(defaults->Engine->Wear, 0.25f);
	EXPECT_EQ(defaults->Spare->Size, 9) << "a part that the parent changed, although the child was asked for";
	EXPECT_NE(Cast<UBlueprintGeneratedClass>(type)->FindChangedTemplate(TEXT("Arm")), nullptr);
	EXPECT_EQ(defaults->Extras.Num(), 1);
	EXPECT_EQ(GetDefault<UTestMachine>(type->GetSuperClass())->Extras.Num(), 2);
	EXPECT_EQ(defaults->Extras[0]->GetName(), TEXT("TestPart_1")) << "the same on every machine";
	EXPECT_TRUE(defaults->Extras[0]->HasAnyFlags(RF_WasLoaded));
	UTestPart* const bolt = defaults->ByName.FindRef(TEXT("Main"));
	ASSERT_NE(bolt, nullptr);
	EXPECT_EQ(bolt->GetPathName(), TEXT("/Listed/Part_Bolt.Part_Bolt"));
	EXPECT_EQ(Cast<UTestPart>(bolt->Other)->Other, bolt) << "two that refer to each other";
	EXPECT_EQ(Cast<UTestPart>(bolt->Other)->Size, 3);
	EXPECT_TRUE(bolt->HasAnyFlags(RF_WasLoaded));
	EXPECT_EQ(type->GetSuperClass()->GetLinkerCustomVersion(FGuid(0xF4E61DC1, 0x7C029ACE, 0x85D7D561, 0xE42F6A3D)), 11);

	// For a new object, the constructor runs first. Then the values of the content are set, also in the parts that the object owns.
	UTestMachine* const made = NewObject<UTestMachine>(GetTransientPackage(), type);
	EXPECT_EQ(made->ClassInConstructor, type);
	EXPECT_TRUE(made->bStartIsOverridden);
	EXPECT_FALSE(NewObject<UTestMachine>()->bStartIsOverridden);
	EXPECT_EQ(made->Engine->Wear, 0.25f);
	EXPECT_EQ(made->Engine->Other, made);
	EXPECT_EQ(made->Extras[0]->GetOuter(), made);
	EXPECT_EQ(made->Extras[0]->Size, 6);
	FString report;
	EXPECT_EQ(made->Start(4, report), 8);
	EXPECT_EQ(report, TEXT("started fast press"));
}

TEST(Content, LoadsClassesThatReferToEachOther)
{
	const FContentFolder folder(TEXT("/Derived/"));
	folder.Write(TEXT("Parts.json"), R"({
		"Part_Bolt": { "parent": "TestPart", "Other": "/Derived/Part_LongBolt.Part_LongBolt_C", "Size": 5 },
		"Part_LongBolt": { "parent": "Part_Bolt" },
		"Part_Nut": { "parent": "TestPart", "Other": "/Derived/BP_Press.BP_Press_C", "Size": 7 },
		"BP_Press": {
			"parent": "TestMachine",
			"Extras": [{ "class": "Part_Nut" }],
			"components": {
				"Arm": { "class": "TestPart", "Other": "/Derived/BP_FastPress.BP_FastPress_C" },
				"Hand": { "class": "TestPart" }
			}
		},
		"BP_FastPress": { "parent": "BP_Press", "components": { "Hand": { "Size": 2 } } }
	})");
	const FLogCapture errors;
	UClass* const bolt = LoadClass<UTestPart>(nullptr, TEXT("/Derived/Part_Bolt.Part_Bolt_C"));
	ASSERT_NE(bolt, nullptr);
	UClass* const longBolt = Cast<UClass>(GetDefault<UTestPart>(bolt)->Other);
	ASSERT_NE(longBolt, nullptr);
	EXPECT_EQ(GetDefault<UTestPart>(longBolt)->Size, 5) << "inherited, although the name of this class comes first";
	UClass* const nut = LoadClass<UTestPart>(nullptr, TEXT("/Derived/Part_Nut.Part_Nut_C"));
	ASSERT_NE(nut, nullptr);
	EXPECT_EQ(GetDefault<UTestMachine>(Cast<UClass>(GetDefault<UTestPart>(nut)->Other))->Extras[0]->Size, 7)
		<< "the class of this object refers to the owner of the object";
	UClass* const fastPress = FindObject<UClass>(nullptr, TEXT("/Derived/BP_FastPress.BP_FastPress_C"));
	ASSERT_NE(fastPress, nullptr);
	EXPECT_NE(Cast<UBlueprintGeneratedClass>(fastPress)->FindChangedTemplate(TEXT("Hand")), nullptr);
	EXPECT_TRUE(errors.GetLines().IsEmpty());
}

TEST(Content, ReportsErrorsWithFileAndLine)
{
	const FContentFolder folder(TEXT("/Wrong/"));
	folder.Write(TEXT("Bad.json"), R"({
		"BP_Bad": {
			"parent": "TestMachine",
			"Tier": "many",
			"Labl": "x",
			"ByName": { "A": "Nobody" },
			"events": { "Start": "Test.Nothing" }
		},
		"BP_Orphan": { "parent": "NoSuchClass" },
		"Nameless": {}
	})");
	const FLogCapture errors;
	UClass* const bad = LoadClass<UObject>(nullptr, TEXT("/Wrong/BP_Bad.BP_Bad_C"));
	ASSERT_NE(bad, nullptr) << "the rest of it is sound";
	EXPECT_EQ(LoadClass<UObject>(nullptr, TEXT("/Wrong/BP_Orphan.BP_Orphan_C")), nullptr);
	for (const TCHAR* const expected :
		{TEXT("Bad.json:4: Tier: \"many\""), TEXT("Bad.json:5: BP_Bad_C has no member named \"Labl\", did you mean Label?"),
			TEXT("Bad.json:6: ByName: there is no \"Nobody\""), TEXT("Bad.json:7: there is no script body \"Test.Nothing\""),
			TEXT("Bad.json:9: there is no \"NoSuchClass\""), TEXT("Bad.json:10: Nameless")})
	{
		EXPECT_TRUE(errors.Contains(expected)) << testing::PrintToString(FString(expected));
	}
	TArray<const UBlueprintGeneratedClass*> hierarchy;
	EXPECT_FALSE(UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(bad, hierarchy));
	EXPECT_EQ(hierarchy.Num(), 1);
}

TEST(Content, KeepsTheEntriesBeforeASyntaxError)
{
	const FContentFolder folder(TEXT("/Spelt/"));
	const struct
	{
		const char* Entries;
		const TCHAR* Problem;
	} cases[] = {
		{R"("Comma": {
				"type": "TestPart"
				"Size": 3
			},
			"Last": { "type": "TestPart" } })",
			TEXT("Parts.json:5: Missing a comma or '}' after an object member. All entries from line 3 on are skipped")},
		{R"("Quote": {
				"type": "TestPart,
				"Size": 3
			},
			"Last": { "type": "TestPart" } })",
			TEXT("Parts.json:4: the closing quote of the text is missing. All entries from line 3 on are skipped")},
		{R"("Bracket": {
				"type": "TestPart",
			"Last": { "type": "TestPart" }
			})",
			TEXT("Parts.json:6: Missing a comma or '}' after an object member. All entries from line 3 on are skipped")},
		{R"("Unquoted": { "type": TestPart } })",
			TEXT("Parts.json:3: this is not a valid value. Texts need quotes. All entries from line 3 on are skipped")},
		{R"(} "Last": { "type": "TestPart" } })",
			TEXT("Parts.json:3: there is one closing bracket too many before this. All entries from line 3 on are skipped")},
	};
	for (const auto& [entries, problem] : cases)
	{
		const FLogCapture errors;
		const std::string sound = "\xEF\xBB\xBF{\n\"Sound\": { \"type\": \"TestPart\", \"Size\": 2, \"Size\": 20 },\n";
		folder.Write(TEXT("Parts.json"), (sound + entries).c_str());
		TArray<FAssetData> assets;
		IAssetRegistry::GetChecked().GetAssetsByPath(TEXT("/Spelt"), assets);
		EXPECT_EQ(GetNames(assets), TArray<FString>{TEXT("Sound")}) << entries;
		EXPECT_TRUE(errors.Contains(problem)) << testing::PrintToString(FString(problem));
		EXPECT_TRUE(errors.Contains(TEXT("Parts.json:2: \"Size\" is defined twice")));
	}
	const UTestPart* const part = LoadObject<UTestPart>(nullptr, TEXT("/Spelt/Sound"));
	ASSERT_NE(part, nullptr);
	EXPECT_EQ(part->Size, 2);
}

TEST(Content, ClassesCanBeBuiltInCodeAndUnloaded)
{
	TArray<int32> speeds;
	UClass* const base = FContentClassBuilder(TEXT("/Game/Test/BP_Base"), UTestMachine::StaticClass())
							 .Abstract()
							 .Value(TEXT("Tier"), TEXT("2"))
							 .Component<UTestPart>(TEXT("Arm"), [](UTestPart& arm) { arm.Size = 3; })
							 .Component<UTestPart>(
								 TEXT("Hand"), [](UTestPart& hand) { hand.Size = 4; }, TEXT("Arm"), TEXT("wrist"))
							 .Load();
	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Derived"), base)
							 .Defaults<UTestMachine>([](UTestMachine& defaults) { defaults.Label = TEXT("derived"); })
							 .Component<UTestPart>(TEXT("Arm"), [](UTestPart& arm) { arm.Size = 30; })
							 .Component<UTestPart>(TEXT("Spare"), [](UTestPart& spare) { spare.Size = 40; })
							 .Override(TEXT("Start"),
								 [&speeds](UTestMachine*, int32 speed, FString&)
								 {
									 speeds.Add(speed);
									 return speed;
								 })
							 .Load();
	EXPECT_TRUE(base->HasAnyClassFlags(CLASS_Abstract));
	UTestMachine* const made = NewObject<UTestMachine>(GetTransientPackage(), type);
	EXPECT_EQ(made->Tier, 2);
	EXPECT_EQ(made->Label, TEXT("derived"));
	EXPECT_EQ(made->Spare->Size, 40) << "a part of the native class";
	FString report;
	made->Start(7, report);
	EXPECT_EQ(speeds, TArray<int32>{7});

	// Added components can be read without creating an object.
	const auto* const generated = Cast<UBlueprintGeneratedClass>(type);
	EXPECT_EQ(generated->SimpleConstructionScript, nullptr) << "it only changes those of others";
	const USimpleConstructionScript* const script = Cast<UBlueprintGeneratedClass>(base)->SimpleConstructionScript;
	ASSERT_EQ(script->GetAllNodes().Num(), 2);
	ASSERT_EQ(script->GetRootNodes().Num(), 1);
	const USCS_Node* const arm = script->GetRootNodes()[0];
	EXPECT_EQ(arm->GetVariableName(), FName("Arm"));
	EXPECT_EQ(arm->GetChildNodes()[0]->AttachToName, FName("wrist"));
	const auto getTemplate = [](const USCS_Node* node, UClass* actual)
	{ return reinterpret_cast<UTestPart*>(node->GetActualComponentTemplate(Cast<UBlueprintGeneratedClass>(actual))); };
	EXPECT_EQ(getTemplate(arm, base)->GetName(), TEXT("Arm_GEN_VARIABLE"));
	EXPECT_EQ(getTemplate(arm, base)->Size, 3);
	EXPECT_EQ(getTemplate(arm, type)->Size, 30);
	EXPECT_TRUE(getTemplate(arm, type)->IsTemplate());

	const TWeakObjectPtr<UClass> weak = type;
	const TWeakObjectPtr<UTestMachine> object = made;
	UnloadContent(TEXT("/Game/Test/BP_Derived"));
	EXPECT_FALSE(IsValid(type));
	EXPECT_EQ(LoadClass<UObject>(nullptr, TEXT("/Game/Test/BP_Derived.BP_Derived_C")), nullptr);
	CollectGarbage();
	EXPECT_EQ(weak.Get(true), nullptr);
	EXPECT_FALSE(object.IsValid());
	UnloadContent(TEXT("/Game/Test/BP_Base"));
}
