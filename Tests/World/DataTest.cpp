#include "ContentBench.h"
#include "Curves/CurveFloat.h"
#include "Curves/CurveLinearColor.h"
#include "Engine/DataTable.h"
#include "GameplayTagsManager.h"
#include "LifeSubsystems.h"
#include "NativeGameplayTags.h"
#include "UObject/GarbageCollection.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

namespace
{
	const FNativeGameplayTag Input(TEXT("Plugin"), TEXT("Module"), TEXT("Test.Input"), TEXT("All input"));
	const FNativeGameplayTag Jump(TEXT("Plugin"), TEXT("Module"), TEXT("Test.Input.Jump"), FString());
	const FNativeGameplayTag Inputs(TEXT("Plugin"), TEXT("Module"), TEXT("Test.Inputs"), FString());
}

TEST(Curves, InterpolateBetweenTheirKeys)
{
	FRichCurve curve;
	EXPECT_EQ(curve.Eval(5.f, 7.f), 7.f);
	EXPECT_EQ(FCompressedRichCurve(curve).Eval(5.f), 0.f);
	curve.AddKey(10.f, 2.f);
	curve.AddKey(0.f, 1.f);
	EXPECT_EQ(curve.Eval(-3.f, 7.f), 1.f);
	EXPECT_EQ(curve.Eval(5.f), 1.5f);
	EXPECT_EQ(curve.Eval(11.f), 2.f);

	curve.UpdateOrAddKey(10.00005f, 3.f);
	EXPECT_EQ(curve.GetNumKeys(), 2);
	curve.UpdateOrAddKey(5.f, 2.f);
	curve.RemoveRedundantKeys(0.01f);
	EXPECT_EQ(curve.GetNumKeys(), 2) << "lies on the line";
	curve.SetKeyInterpMode(curve.UpdateOrAddKey(5.f, 9.f), RCIM_Constant);
	curve.RemoveRedundantKeys(0.01f);
	EXPECT_EQ(curve.Eval(9.99f), 9.f);
	EXPECT_EQ(curve.Eval(10.f), 3.f);
	float min, max;
	curve.GetValueRange(min, max);
	EXPECT_EQ(min, 1.f);
	EXPECT_EQ(max, 9.f);

	FRuntimeCurveLinearColor colour;
	EXPECT_EQ(colour.GetLinearColorValue(1.f), FLinearColor(0.f, 0.f, 0.f, 1.f));
	FRuntimeFloatCurve inner;
	EXPECT_FALSE(inner.GetRichCurveConst()->HasAnyData());
	inner.ExternalCurve = NewObject<UCurveFloat>();
	inner.GetRichCurve()->AddKey(0.f, 4.f);
	EXPECT_EQ(inner.ExternalCurve->GetFloatValue(1.f), 4.f);
}

TEST(DataTables, HoldTheirRowsInOrder)
{
	const FContentFolder content(TEXT("/DataTest/"));
	content.Write(TEXT("Data.json"), R"({
		"Growth": { "type": "CurveFloat", "FloatCurve": { "Keys": [[0, 1], [10, 3, "RCIM_Constant"], [20, 5]] } },
		"Prices": {
			"type": "DataTable",
			"rowStruct": "/Script/WorldTests.PriceRow",
			"rows": { "Plate": { "Price": 6, "Shop": "/DataTest/Growth", "Trend": { "Keys": [[0, 1], [2, 5]] } }, "Cable": { "Trend": { "DefaultValue": 4 } }, "Beam": { "Price": 40 } }
		}
	})");
	const UCurveFloat* const growth = LoadObject<UCurveFloat>(nullptr, TEXT("/DataTest/Growth"));
	ASSERT_NE(growth, nullptr);
	EXPECT_EQ(growth->GetFloatValue(5.f), 2.f);
	EXPECT_EQ(growth->GetFloatValue(15.f), 3.f);

	UDataTable* const table = LoadObject<UDataTable>(nullptr, TEXT("/DataTest/Prices"));
	ASSERT_NE(table, nullptr);
	EXPECT_EQ(table->FindRow<FPriceRow>(TEXT("Plate"), TEXT("test"))->Trend.Eval(1.f), 3.f);
	EXPECT_EQ(table->FindRow<FPriceRow>(TEXT("Cable"), TEXT("test"))->Trend.Eval(1.f, 7.f), 4.f) << "its own default value";
	FPriceRow added;
	added.Price = 9;
	table->AddRow(TEXT("Cable"), added);
	TArray<FPriceRow*> rows;
	table->GetAllRows(TEXT("test"), rows);
	ASSERT_EQ(rows.Num(), 3);
	EXPECT_EQ(rows[0]->Price, 6);
	EXPECT_EQ(rows[1]->Price, 9);
	EXPECT_EQ(rows[2]->Price, 40);
	EXPECT_EQ(rows[0]->Shop, growth);
	EXPECT_EQ(table->FindRow<FPriceRow>(TEXT("Beam"), TEXT("test")), rows[2]);
	EXPECT_EQ(table->FindRow<FPriceRow>(TEXT("beam?"), TEXT("test"), false), nullptr);
	EXPECT_EQ(LoadObject<UDataTable>(nullptr, TEXT("/DataTest/Nothing")), nullptr);

	// A row keeps the objects alive that it refers to.
	UObject* const shop = NewObject<UCurveFloat>();
	rows[2]->Shop = shop;
	table->AddToRoot();
	CollectGarbage();
	EXPECT_EQ(rows[2]->Shop, shop);
	EXPECT_TRUE(IsValid(shop));
	table->RemoveFromRoot();
}

TEST(GameplayTags, MatchTheirParentTags)
{
	const FGameplayTag none;
	EXPECT_TRUE(Jump.GetTag().MatchesTag(Input));
	EXPECT_TRUE(Input.GetTag().MatchesTag(Input));
	EXPECT_FALSE(Input.GetTag().MatchesTag(Jump));
	EXPECT_FALSE(Inputs.GetTag().MatchesTag(Input)) << "only begins alike";
	EXPECT_FALSE(none.MatchesTag(none) || none.MatchesTag(Input) || Input.GetTag().MatchesTag(none));

	UGameplayTagsManager& manager = UGameplayTagsManager::Get();
	EXPECT_EQ(manager.RequestGameplayTag(TEXT("Test.Input.Jump")), Jump);
	EXPECT_EQ(manager.AddNativeGameplayTag(TEXT("Test.Input"), TEXT("again")), Input);
	EXPECT_EQ(manager.GetComment(Input), TEXT("All input"));
	EXPECT_FALSE(manager.RequestGameplayTag(TEXT("Test.Nothing"), false).IsValid());

	FGameplayTagContainer tags(Jump);
	tags.AddTag(Jump);
	tags.AddTag(none);
	EXPECT_EQ(tags.Num(), 1);
	EXPECT_TRUE(tags.HasTag(Input));
	EXPECT_FALSE(tags.HasTagExact(Input));
	EXPECT_TRUE(tags.HasAllExact(FGameplayTagContainer()));
	EXPECT_FALSE(tags.HasAllExact(FGameplayTagContainer(Input)));
}
