// Cheats for the clock and for starting points, and tools for developers

#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPLocalPlayer.h"
#include "GameFramework/PlayerStart.h"
#include "HAL/PlatformProcess.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

// Clock

void UQPCheatManager::Server_SetTimeOfDay_Implementation(int32 hour, int32 minute)
{
	// Limits the time, because the clock subtracts only one day per frame until the time is valid.
	constexpr float MostDays = 366.f;
	if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld()))
	{
		const float seconds =
			float(hour) * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR + float(minute) * AQPTimeOfDaySubsystem::SECONDS_PER_MINUTE;
		time->SetDaySeconds(
			FMath::Clamp(seconds, -AQPTimeOfDaySubsystem::SECONDS_PER_DAY, MostDays * AQPTimeOfDaySubsystem::SECONDS_PER_DAY));
	}
}

int32 UQPCheatManager::SetTimeOfDay_hour_Get() const
{
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	return time ? int32(time->GetDaySeconds() / AQPTimeOfDaySubsystem::SECONDS_PER_HOUR) : 0;
}

int32 UQPCheatManager::SetTimeOfDay_minute_Get() const
{
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	const float rest =
		time ? time->GetDaySeconds() - float(SetTimeOfDay_hour_Get()) * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR : 0.f;
	return int32(rest / AQPTimeOfDaySubsystem::SECONDS_PER_MINUTE);
}

void UQPCheatManager::Server_SetTimeSpeedMultiplier_Implementation(float speed)
{
	// At much higher speeds, a whole day would be shorter than one frame.
	constexpr float Fastest = 1000.f;
	if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld()))
	{
		time->SetTimeSpeedMultiplier(FMath::Clamp(speed, 0.f, Fastest));
	}
}

void UQPCheatManager::SetTimeSpeedMultiplierResetTime(int32 resetHour)
{
	Server_SetTimeSpeedMultiplierResetTime(resetHour);
	AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	if (time && !time->HasAuthority())
	{
		time->SetTimeSpeedMultiplierResetTime(resetHour);
	}
}

void UQPCheatManager::Server_SetTimeSpeedMultiplierResetTime_Implementation(int32 resetHour)
{
	if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld()))
	{
		time->SetTimeSpeedMultiplierResetTime(resetHour);
	}
}

void UQPCheatManager::Server_SetNumberOfDaysSinceLastDeath_Implementation(int32 newNumberOfDaysSinceLastDeath)
{
	// Limits the number, so that it does not overflow when it is increased each day.
	constexpr int32 Most = 1'000'000;
	if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld()))
	{
		time->SetNumberOfDaysSinceLastDeath(FMath::Clamp(newNumberOfDaysSinceLastDeath, 0, Most));
	}
}

void UQPCheatManager::Server_SetSlomo_Implementation(float slomo)
{
	AQPPlayerController* const player = GetPlayer();
	if (player && FMath::IsFinite(slomo))
	{
		player->ConsoleCommand(FString::Printf(TEXT("slomo %f"), slomo), true);
	}
}

// Starting points

static TArray<FName> FindStartTags(const UWorld* world)
{
	TArray<FName> tags;
	for (const APlayerStart* const start : TActorRange<APlayerStart>(world))
	{
		// Tags that only differ in case are added once, because names ignore case.
		tags.AddUnique(start->PlayerStartTag);
	}
	return tags;
}

void UQPCheatManager::ListDebugStartingPoint()
{
	TArray<FString> names;
	for (const FName tag : FindStartTags(GetWorld()))
	{
		names.Add(tag.ToString());
	}
	UE_LOG(LogCheatManager, Log, TEXT("======== ListDebugStartingPoint ========\n%s"), *FString::Join(names, TEXT("\n")));
}

void UQPCheatManager::SetDebugStartingPoint(FName startingPoint)
{
	UE_LOG(LogCheatManager, Log, TEXT("SetDebugStartingPoint: %s"), *startingPoint.ToString());
	if (AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>())
	{
		gameMode->Debug_SetStartingPoint(startingPoint);
	}
}

void UQPCheatManager::SetRandomDebugStartingPoint()
{
	const TArray<FName> tags = FindStartTags(GetWorld());
	if (!tags.IsEmpty())
	{
		SetDebugStartingPoint(tags[FMath::RandHelper(tags.Num())]);
	}
}

// Tools for developers

void UQPCheatManager::HitchNow(float ms)
{
	if (FMath::IsFinite(ms) && ms > 0.f)
	{
		FPlatformProcess::Sleep(ms * 0.001f);
	}
}

void UQPCheatManager::RunHardwareBenchmark(int32 WorkScale, float CPUMultiplier, float GPUMultiplier)
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->RunHardwareBenchmark(WorkScale, CPUMultiplier, GPUMultiplier);
	}
}

void UQPCheatManager::Online_DumpConnectionString()
{
	UE_LOG(LogTemp, Log, TEXT("Userid: %s, SessionId: %s\nConenctionString: EOS.%s%s"), TEXT(""), TEXT(""), TEXT(""), TEXT(""));
}

void UQPCheatManager::Online_TriggerPresenceUpdate()
{
	const APlayerController* const PC = GetOuterAPlayerController();
	check(PC);
	if (UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(PC->GetLocalPlayer()))
	{
		player->TellPresence();
	}
}
