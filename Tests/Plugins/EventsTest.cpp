#include "DJSONObject.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Metrovane.h"
#include "Policies/CondensedJsonPrintPolicy.h"
#include "Serialization/JsonSerializer.h"
#include "SignalrySubsystem.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(GameplayEvents, AreDispatchedImmediatelyAndInOrder)
{
	FTestWorld world;
	USignalrySubsystem& events = *world.GetGameInstance().GetSubsystem<USignalrySubsystem>();
	const FGameplayTag tag = FGameplayTag::RequestGameplayTag(TEXT("Online.Error"));
	TArray<FString> heard;
	FDelegateHandle second;
	const auto listen = [&](auto function)
	{ return events.AddOnGameplayEventDelegate(USignalrySubsystem::FOnGameplayEvent::CreateLambda(function)); };
	listen(
		[&](const FGameplayEvent& event)
		{
			heard.Add(TEXT("first ") + FString::FromInt(event.Payload.GetValueOr<int32>(1)));
			if (event.Payload.IsEmpty())
			{
				events.DispatchGameplayEvent(tag, {}, 7);
				events.RemoveOnGameplayEventDelegate(second);
			}
		});
	second = listen([&](const FGameplayEvent&) { heard.Add(TEXT("second")); });
	listen([&](const FGameplayEvent&) { heard.Add(TEXT("third")); });

	events.DispatchGameplayEvent(tag, {});
	EXPECT_EQ(FString::Join(heard, TEXT(", ")), TEXT("first 1, first 7, second, third, third"));
	ASSERT_EQ(events.GetRecords().Num(), 2);
	EXPECT_EQ(events.GetRecords()[1].Payload, FVariant(7));
}

TEST(Telemetry, EventsContainTheStateAtTheirSubmission)
{
	UMetrovane* const telemetry = UMetrovane::CreateTelemetry(&GetTestEngine());
	telemetry->SetStateString(TEXT("map"), TEXT("Flat"));
	telemetry->SetStateBoolean(TEXT("using_mods"), false);
	UDJSONObject* const fields = UDJSONObject::CreateJSONObject(telemetry);
	fields->AddStringField(TEXT("recipe_id"), TEXT("Plate"));
	fields->AddFloatField(TEXT("clock_pct"), 1.5f);
	fields->AddIntegerField(TEXT("recipe_id"), 3);
	EXPECT_TRUE(telemetry->SubmitJSONObject(TEXT("clock_speed"), fields));
	fields->AddStringField(TEXT("late"), TEXT("yes"));
	fields->MarkAsGarbage();
	telemetry->SetStateString(TEXT("map"), TEXT("Hills"));

	const auto write = [](const FJsonObject& object)
	{
		FString text;
		FJsonSerializer::Serialize(
			MakeShared<FJsonObject>(object), TJsonWriterFactory<TCHAR, TCondensedJsonPrintPolicy<TCHAR>>::Create(&text));
		return text;
	};
	ASSERT_EQ(telemetry->GetEvents().Num(), 1);
	EXPECT_EQ(write(telemetry->GetEvents()[0].Fields), TEXT(R"({"recipe_id":3,"clock_pct":1.5})"));
	EXPECT_EQ(write(telemetry->GetEvents()[0].State), TEXT(R"({"map":"Flat","using_mods":false})"));
}
