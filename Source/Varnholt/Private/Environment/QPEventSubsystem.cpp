#include "Environment/QPEventSubsystem.h"

#include "Buildables/QPBuildable.h"
#include "Decor/QPBuildableCalendar.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPEventDeveloperSettings.h"
#include "Framework/QPGameState.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"
#include "Net/Replication.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

AQPEventSubsystem* AQPEventSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetEventSubsystem() : nullptr;
}

AQPEventSubsystem* AQPEventSubsystem::GetEventSubsystem(const UObject* worldContext)
{
	return Get(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

void AQPEventSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPEventSubsystem, mCurrentEvents);
}

void AQPEventSubsystem::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	// Finds the events before BeginPlay, because other subsystems read them when they start.
	if (HasAuthority())
	{
		FindCurrentEvents();
	}
}

static bool AreEventsDisabled()
{
	const UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	const struct
	{
		bool IsDisabled;
		const TCHAR* Message;
	} switches[] = {
		{options && options->GetBoolOptionValue(TEXT("QP.DisableSeasonalEvents")), TEXT("Seasonal events is disabled by option")},
		{GetDefault<UQPEventDeveloperSettings>()->mDisableEvents, TEXT("Seasonal events is disabled by developer settings")},
		{FParse::Param(FCommandLine::Get(), TEXT("DisableSeasonalEvents")), TEXT("Seasonal events is disabled by launch option")},
	};
	bool isDisabled = false;
	for (const auto& [isOff, message] : switches)
	{
		if (isOff)
		{
			UE_LOG(LogSeasonalEvents, Log, TEXT("%s"), message);
			isDisabled = true;
		}
	}
	return isDisabled;
}

void AQPEventSubsystem::FindCurrentEvents()
{
	mCurrentEvents.Reset();
	if (!AreEventsDisabled())
	{
		const FDateTime now = FDateTime::Now();
		for (const auto& [event, season] : mEvents)
		{
			if (ShouldRunEvent(season.mStartDate, season.mEndDate, now))
			{
				mCurrentEvents.AddUnique(event);
				UE_LOG(LogSeasonalEvents, Log, TEXT("Seasonal event %s is active by the system datetime %s"),
					*StaticEnum<EEvents>()->GetNameStringByValue(int64(event)), *now.ToString());
			}
		}
		if (FDateTime wanted; GetOverridenEventDateTime(EEvents::EV_Christmas, wanted))
		{
			mCurrentEvents.AddUnique(EEvents::EV_Christmas);
			UE_LOG(LogSeasonalEvents, Log,
				TEXT("Seasonal event Christmas is active with command line argument. OverriddenDate: %s"), *wanted.ToString());
		}
	}
	if (mCurrentEvents.IsEmpty())
	{
		mCurrentEvents.Add(EEvents::EV_None);
		UE_LOG(LogSeasonalEvents, Log, TEXT("No active seasonal events"));
	}
}

bool AQPEventSubsystem::ShouldRunEvent(const FSimpleDate& start, const FSimpleDate& end, const FDateTime& date)
{
	const auto isWithin = [&](int32 year) { return date > start.GetDateTime(year) && date < end.GetDateTime(year); };
	// A season that continues after December 31 may have begun in the previous year.
	return isWithin(date.GetYear()) || (end.mYearOffset != 0 && isWithin(date.GetYear() - 1));
}

bool AQPEventSubsystem::GetOverridenEventDateTime(EEvents event, FDateTime& out_date)
{
	FString day;
	if (event != EEvents::EV_Christmas || !FParse::Value(FCommandLine::Get(), TEXT("Christmas="), day))
	{
		return false;
	}
	out_date =
		FDateTime(2020, 12, day.IsEmpty() ? 1 : FMath::Clamp(FCString::Atoi(*day), 1, 31)) + FDateTime::Now().GetTimeOfDay();
	return true;
}

template <typename T>
static TSubclassOf<T> FindForEvents(const TMap<EEvents, TSubclassOf<T>>& classes, const TArray<EEvents>& events)
{
	for (const EEvents event : events)
	{
		if (const TSubclassOf<T>* const type = classes.Find(event))
		{
			return *type;
		}
	}
	return nullptr;
}

TSubclassOf<AActor> AQPEventSubsystem::GetCalendarClassForCurrentEvent() const
{
	return FindForEvents(mBuildableCalendarClass, mCurrentEvents);
}

TSubclassOf<AQPBuildable> AQPEventSubsystem::GetHubMiniGameClassForCurrentEvent() const
{
	const TSubclassOf<AQPBuildable> ofEvent = FindForEvents(mHubMiniGameClass, mCurrentEvents);
	return ofEvent ? ofEvent : FindForEvents(mHubMiniGameClass, {EEvents::EV_None});
}

bool AQPEventSubsystem::CanOpenCalendarSlot(EEvents event, int32 slot) const
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	if (event != EEvents::EV_Christmas || !mCurrentEvents.Contains(event) || !state)
	{
		return false;
	}
	const FDateTime date = state->GetServerLocalDateTime();
	// The season begins on November 30, but no door of the calendar can be opened on that day.
	const bool isEve = date.GetMonth() == 11 && date.GetDay() == 30;
	return !isEve && (date.GetMonth() != 12 || slot <= date.GetDay());
}

bool AQPEventSubsystem::GetStoredCalendarData(TSubclassOf<UQPCalendarRewards> rewards, FCalendarData& out_data) const
{
	const FCalendarData* const stored = mCalendarData.Find(rewards);
	if (stored)
	{
		out_data = *stored;
	}
	return stored != nullptr;
}

void AQPEventSubsystem::StoreCalendarData(TSubclassOf<UQPCalendarRewards> rewards, const FCalendarData& data)
{
	mCalendarData.Add(rewards, data);
}
