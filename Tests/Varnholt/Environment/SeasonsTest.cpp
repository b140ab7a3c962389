#include "Content/ContentClassBuilder.h"
#include "Environment/QPEventSubsystem.h"
#include "Environment/QPNewsFeedActor.h"
#include "Environment/QPWorldEventActor.h"
#include "Environment/QPWorldEventBehavior.h"
#include "Framework/QPGameState.h"
#include "HttpModule.h"
#include "Interfaces/IHttpResponse.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "NetBench.h"
#include "NewsListener.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Events that depend on the date

TEST(Seasons, LastFromTheirFirstDayToTheirLast)
{
	const FSimpleDate firstOfDecember{0, 12, 1};
	const FSimpleDate twentySeventh{0, 12, 27};
	const FSimpleDate beforeNewYear{0, 12, 20};
	const FSimpleDate afterNewYear{1, 1, 5};
	const struct
	{
		FSimpleDate Start;
		FSimpleDate End;
		FDateTime Date;
		bool IsOn;
	} cases[] = {
		{firstOfDecember, twentySeventh, FDateTime(2026, 12, 15), true},
		{firstOfDecember, twentySeventh, FDateTime(2026, 12, 27, 8), false},
		{firstOfDecember, twentySeventh, FDateTime(2027, 1, 3), false},
		{beforeNewYear, afterNewYear, FDateTime(2026, 12, 30), true},
		{beforeNewYear, afterNewYear, FDateTime(2027, 1, 2), true},
		{beforeNewYear, afterNewYear, FDateTime(2027, 1, 10), false},
		// These start and end dates do not exist.
		{{0, 2, 29}, {0, 13, 1}, FDateTime(2027, 3, 1), true},
	};
	for (const auto& [start, end, date, isOn] : cases)
	{
		EXPECT_EQ(AQPEventSubsystem::ShouldRunEvent(start, end, date), isOn) << date.ToString();
	}
}

TEST(Seasons, FollowTheCommandLine)
{
	const FString before = FCommandLine::Get();
	const auto canWrapGifts = [](const AQPEventSubsystem& events)
	{
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_WrapGift"));
		AQPRecipeManager* const recipes = AQPRecipeManager::Get(events.GetWorld());
		recipes->AddAvailableRecipe(recipe);
		return recipes->IsRecipeAvailable(recipe);
	};
	const auto host = [](const TCHAR* arguments, TFunctionRef<void(const AQPEventSubsystem&)> look)
	{
		FCommandLine::Set(arguments);
		FTestWorld world({.Map = TEXT("FlatGround")});
		look(*AQPEventSubsystem::Get(world));
	};
	host(TEXT("-Christmas=23"),
		[&](const AQPEventSubsystem& events)
		{
			EXPECT_TRUE(events.GetCurrentEvents().Contains(EEvents::EV_Christmas));
			EXPECT_TRUE(events.CanOpenCalendarSlot(EEvents::EV_Christmas, 23));
			EXPECT_FALSE(events.CanOpenCalendarSlot(EEvents::EV_Christmas, 24));
			EXPECT_FALSE(events.CanOpenCalendarSlot(EEvents::EV_Birthday, 1));
			EXPECT_EQ(AQPGameState::Find(events.GetWorld())->GetServerLocalDateTime().GetDay(), 23);
			EXPECT_TRUE(canWrapGifts(events));
		});
	host(TEXT("-Christmas=40 -DisableSeasonalEvents"),
		[&](const AQPEventSubsystem& events)
		{
			EXPECT_EQ(events.GetCurrentEvents(), TArray<EEvents>{EEvents::EV_None});
			EXPECT_FALSE(events.CanOpenCalendarSlot(EEvents::EV_Christmas, 1));
			EXPECT_FALSE(canWrapGifts(events));
		});
	FCommandLine::Set(before);
}

TEST(WorldEvents, StartOnClientsWhenTheirActorIsReady)
{
	const FContentFolder content(TEXT("/Test/"));
	TArray<const AQPWorldEventActor*> started;
	FContentClassBuilder(TEXT("/Test/Flares"), UQPWorldEventBehavior::StaticClass())
		.Override(TEXT("OnEventStarted"),
			[&started](UQPWorldEventBehavior* behavior)
			{
				EXPECT_TRUE(behavior->mWorldEventActor && behavior->mWorldEventActor->HasActorBegunPlay());
				started.Add(behavior->mWorldEventActor);
			})
		.Declare();
	content.Write(
		TEXT("Event.json"), R"({ "BP_Event": { "parent": "QPWorldEventActor", "mBehaviors": [{ "class": "Flares" }] } })");
	FNetBench bench;
	const FNetMachine& client = bench.AddClient();
	AQPWorldEventActor* const event =
		bench.Server->SpawnActor<AQPWorldEventActor>(LoadClass<AActor>(nullptr, TEXT("/Test/BP_Event.BP_Event_C")));
	event->StartEvent();
	EXPECT_TRUE(bench.StepUntil([&] { return started.Num() == 2; }));
	bench.Settle();
	EXPECT_EQ(started, (TArray<const AQPWorldEventActor*>{event, bench.FindCopy(client, event)}));
}

TEST(News, ShowAnErrorIfTheFeedIsUnavailable)
{
	struct FResponder
	{
		~FResponder() { FHttpModule::Get().SetResponder(nullptr); }
	} const responder;
	GetTestEngine();
	GConfig->SetArray(TEXT("/Script/Varnholt.QPNewsFeedActor"), TEXT("mNewsFeedURLs"),
		{TEXT("(GameVersion=GV_Other, URL=\"http://localhost/news\")")}, GGameIni);
	GetMutableDefault<AQPNewsFeedActor>()->ReloadConfig();
	FTestWorld world;
	const struct
	{
		int32 Code;
		const TCHAR* Content;
		const TCHAR* News;
	} cases[] = {
		{200, TEXT("It rains."), TEXT("It rains.")},
		{204, TEXT(""), TEXT("")},
		{404, TEXT("<html>"), TEXT("Request failed with status code: 404")},
		{0, TEXT(""), TEXT("Unable to fetch News Feed.")},
	};
	for (const auto& item : cases)
	{
		FHttpModule::Get().SetResponder([&item](const IHttpRequest&)
			{ return item.Code ? FHttpModule::MakeResponse(item.Code, item.Content) : FHttpResponsePtr(); });
		AQPNewsFeedActor* const feed = world.Spawn<AQPNewsFeedActor>();
		const TRooted<UNewsListener> rooted(NewObject<UNewsListener>(feed));
		UNewsListener* const listener = rooted;
		feed->mOnNewsReceived.AddDynamic(listener, &UNewsListener::Hear);
		FHttpModule::WaitForAnswers();
		world.Step();
		ASSERT_EQ(listener->News.Num(), 1);
		EXPECT_EQ(listener->News[0], FString(item.News));
	}
}
