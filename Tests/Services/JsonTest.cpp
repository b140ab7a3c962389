#include "Core/TestHooks.h"
#include "JsonObjectConverter.h"
#include "JsonTypes.h"
#include "Policies/CondensedJsonPrintPolicy.h"
#include "Serialization/JsonSerializer.h"
#include "UObject/Class.h"

#include <gtest/gtest.h>

static TSharedPtr<FJsonObject> Read(const FString& text)
{
	TSharedPtr<FJsonObject> object;
	FJsonSerializer::Deserialize(TJsonReaderFactory<>::Create(text), object);
	return object;
}

template <template <typename> class Policy>
static FString Write(const TSharedPtr<FJsonObject>& object)
{
	FString text;
	FJsonSerializer::Serialize(object.ToSharedRef(), TJsonWriterFactory<TCHAR, Policy<TCHAR>>::Create(&text));
	return text;
}

TEST(Json, OutputHasAFixedFormat)
{
	const TSharedPtr<FJsonObject> object = MakeShared<FJsonObject>();
	object->SetStringField(TEXT("pl"), TEXT("Client"));
	object->SetNumberField(TEXT("count"), 1e15);
	object->SetNumberField(TEXT("share"), 0.1);
	object->SetArrayField(TEXT("list"), {MakeShared<FJsonValueBoolean>(true), MakeShared<FJsonValueNull>()});
	object->SetObjectField(TEXT("empty"), MakeShared<FJsonObject>());
	object->SetStringField(TEXT("pl"), TEXT("\"Öl\"\n/"));

	EXPECT_EQ(Write<TCondensedJsonPrintPolicy>(object),
		TEXT(R"({"pl":"\"Öl\"\n/","count":1000000000000000,"share":0.1,"list":[true,null],"empty":{}})"))
		<< "in the order of adding; what is replaced keeps its place";
	object->Values.Remove(TEXT("list"));
	EXPECT_EQ(Write<TPrettyJsonPrintPolicy>(object),
		TEXT("{\n\t\"pl\": \"\\\"Öl\\\"\\n/\",\n\t\"count\": 1000000000000000,\n\t\"share\": 0.1,\n\t\"empty\": {}\n}"));
	EXPECT_EQ(
		Write<TCondensedJsonPrintPolicy>(Read(Write<TPrettyJsonPrintPolicy>(object))), Write<TCondensedJsonPrintPolicy>(object));
}

TEST(Json, RejectsInvalidJsonAndWrongTypes)
{
	const TSharedPtr<FJsonObject> object = Read(TEXT(R"( {"ip": "10.0.0.1", "port": 7, "none": null} )"));
	ASSERT_TRUE(object);
	FString text = TEXT("before");
	EXPECT_FALSE(object->TryGetStringField(TEXT("port"), text));
	EXPECT_FALSE(object->TryGetStringField(TEXT("none"), text));
	EXPECT_FALSE(object->TryGetStringField(TEXT("absent"), text));
	EXPECT_EQ(text, TEXT("before"));
	EXPECT_TRUE(object->TryGetStringField(TEXT("ip"), text));
	EXPECT_EQ(text, TEXT("10.0.0.1"));

	FString deep;
	for (int32 depth = 0; depth < 100'000; ++depth)
	{
		deep += '[';
	}
	for (const FString& broken : {FString(), FString(TEXT("[1]")), FString(TEXT("{\"a\":1")), FString(TEXT("{\"a\":1} x")),
			 FString(TEXT("{'a':1}")), TEXT("{\"a\":") + deep})
	{
		EXPECT_FALSE(Read(broken)) << broken.Left(20);
	}
}

TEST(Json, FillsStructsByNameAndBack)
{
	FJsonReport report;
	report.Share = 0.25f;
	EXPECT_TRUE(FJsonObjectConverter::JsonObjectStringToUStruct(
		FString(TEXT(R"({"playerid": "Ann", "BDONE": true, "mood": "Angry", "kind": "Save", "unknownLevels": ["A", "B"],
			"unknownClasses": ["X", "Y", "X"], "amounts": {"Iron": 3}, "places": [{"x": 1.5, "label": "Hill"}], "extra": 1,
			"owner": null})")),
		&report));
	EXPECT_EQ(report.PlayerID, TEXT("Ann"));
	EXPECT_TRUE(report.bDone);
	EXPECT_EQ(report.Mood, EJsonMood::Angry);
	EXPECT_EQ(report.UnknownLevels, (TArray<FString>{TEXT("A"), TEXT("B")}));
	EXPECT_EQ(report.UnknownClasses.Num(), 2);
	EXPECT_EQ(report.Count, 5) << "missing fields keep their value";

	FString text;
	FJsonObjectConverter::UStructToJsonObjectString(report, text);
	EXPECT_TRUE(text.StartsWith(TEXT("{\n\t\"playerId\": \"Ann\",\n\t\"count\": 5,"))) << text;
	FJsonReport copy;
	EXPECT_TRUE(FJsonObjectConverter::JsonObjectStringToUStruct(text, &copy));
	EXPECT_TRUE(FJsonReport::StaticStruct()->CompareScriptStruct(&copy, &report, 0));

	const FLogCapture log;
	EXPECT_FALSE(FJsonObjectConverter::JsonObjectStringToUStruct(FString(TEXT("{")), &report));
	EXPECT_TRUE(log.Contains(TEXT("JsonObjectStringToUStruct - Unable to parse json=[{]")));
	for (const TCHAR* const wrong : {TEXT(R"({"count": "many"})"), TEXT(R"({"small": 300})"), TEXT(R"({"unknownLevels": 3})"),
			 TEXT(R"({"owner": "/Script/Engine.Actor"})")})
	{
		EXPECT_FALSE(FJsonObjectConverter::JsonObjectStringToUStruct(FString(wrong), &report)) << FString(wrong);
		EXPECT_TRUE(log.Contains(*FString::Printf(TEXT("JsonObjectStringToUStruct - Unable to deserialize. json=[%s]"), wrong)));
	}
}
