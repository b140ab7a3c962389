#include "Environment/QPTimeOfDaySubsystem.h"

#include "AkGameplayStatics.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPWorldSettings.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Net/Replication.h"
#include "TimerManager.h"

namespace
{
	constexpr float HoursPerDay = 24.f;
	/** Minimum length of a day or a night. Prevents a division by zero if the configured length is 0. */
	constexpr float ShortestPeriodMinutes = 0.01f;

	/** Returns the hours from one time of the clock to another, over midnight if necessary. */
	float GetHoursBetween(float start, float end)
	{
		return start < end ? end - start : HoursPerDay - (start - end);
	}

	/** Returns the value of half a sine wave that begins at startHour and lasts for the given hours. */
	float GetPeriodCurve(float daySeconds, float startHour, float hours)
	{
		float passed = daySeconds - startHour * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR;
		if (passed < 0.f)
		{
			passed += AQPTimeOfDaySubsystem::SECONDS_PER_DAY;
		}
		return hours > 0.f ? FMath::Sin(UE_PI * passed / (hours * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR)) : 0.f;
	}
}

AQPTimeOfDaySubsystem::AQPTimeOfDaySubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
}

AQPTimeOfDaySubsystem* AQPTimeOfDaySubsystem::Get(const UWorld* world)
{
	const AQPWorldSettings* const settings = world ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetTimeOfDaySubsystem() : nullptr;
}

AQPTimeOfDaySubsystem* AQPTimeOfDaySubsystem::Get(const UObject* worldContext)
{
	return Get(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

void AQPTimeOfDaySubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mDayLengthMinutes, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mNightLengthMinutes, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mDayStartTime, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mNightStartTime, COND_InitialOnly);
	DOREPLIFETIME(AQPTimeOfDaySubsystem, mSpeedMultiplier);
	DOREPLIFETIME(AQPTimeOfDaySubsystem, mReplicatedDaySeconds);
	DOREPLIFETIME(AQPTimeOfDaySubsystem, mNumberOfPassedDays);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mRTPCInterval, COND_InitialOnly);
	DOREPLIFETIME(AQPTimeOfDaySubsystem, mNumberOfDaysSinceLastDeath);
	DOREPLIFETIME_CONDITION(AQPTimeOfDaySubsystem, mUpdateTime, COND_InitialOnly);
}

void AQPTimeOfDaySubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>())
	{
		mDayLengthMinutes = gameMode->GetDayLength() > 0.f ? gameMode->GetDayLength() : mDayLengthMinutes;
		mNightLengthMinutes = gameMode->GetNightLength() > 0.f ? gameMode->GetNightLength() : mNightLengthMinutes;
	}
	if (GetWorld()->IsGameWorld() && HasAuthority())
	{
		if (mNumberOfPassedDays < 0)
		{
			mNumberOfPassedDays = 0;
			if (const AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
			{
				mDaySeconds = settings->GetStartingTimeOfDay() * SECONDS_PER_HOUR;
			}
		}
		ForceReplicateTimeToClients();
		if (mSyncronizeTimeOfDayInterval > 0.f)
		{
			GetWorldTimerManager().SetTimer(
				mSyncTimerHandle, this, &AQPTimeOfDaySubsystem::UpdateServerDaySeconds, mSyncronizeTimeOfDayInterval, true);
		}
	}
	TellSounds();
}

void AQPTimeOfDaySubsystem::Tick(float deltaTime)
{
	Super::Tick(deltaTime);
	if (!mUpdateTime)
	{
		return;
	}
	// mDaySeconds is a float. Late in the day, very small steps would be lost, and a slow day would never end
	constexpr float SmallestStep = 1.f / 16;
	mSecondsToAdd += GetGameDeltaTime(deltaTime);
	const float passed = FMath::TruncToFloat(mSecondsToAdd / SmallestStep) * SmallestStep;
	mSecondsToAdd -= passed;
	mDaySeconds += passed;
	if (GetAdjustedDaySeconds() >= SECONDS_PER_DAY)
	{
		BeginNewDay();
	}
	mRTPCTimer += deltaTime;
	if (mRTPCTimer >= mRTPCInterval)
	{
		TellSounds();
		mRTPCTimer = 0.f;
	}
	if (const bool isDay = IsDay(); isDay != mIsDayTime)
	{
		mIsDayTime = isDay;
		mOnDayStateDelegate.Broadcast(isDay);
	}
	TellMaterials();
}

void AQPTimeOfDaySubsystem::BeginNewDay()
{
	mDaySeconds -= SECONDS_PER_DAY;
	if (HasAuthority())
	{
		++mNumberOfPassedDays;
		mOnNewDayDelegate.Broadcast(mNumberOfPassedDays);
		SetNumberOfDaysSinceLastDeath(mNumberOfDaysSinceLastDeath + 1);
	}
}

void AQPTimeOfDaySubsystem::OnRep_NumberOfPassedDays(int32 before)
{
	// The first value that a client receives is not a new day
	if (before >= 0)
	{
		mOnNewDayDelegate.Broadcast(mNumberOfPassedDays);
	}
}

void AQPTimeOfDaySubsystem::SetNumberOfDaysSinceLastDeath(int32 days)
{
	if (HasAuthority())
	{
		mNumberOfDaysSinceLastDeath = days;
		mOnNumberOfDaysSinceLastDeathChanged.Broadcast(days);
		ForceNetUpdate();
	}
}

void AQPTimeOfDaySubsystem::TellSounds()
{
	UAkGameplayStatics::SetGlobalRTPCValue(nullptr, GetTimeOfDayHours(), 0, TEXT("TimeOfDay"));
}

void AQPTimeOfDaySubsystem::TellMaterials()
{
	if (!mCachedTimeOfDayMaterialParameterCollection && mTimeOfDayMaterialParameterCollection)
	{
		mCachedTimeOfDayMaterialParameterCollection =
			GetWorld()->GetParameterCollectionInstance(mTimeOfDayMaterialParameterCollection);
	}
	if (UMaterialParameterCollectionInstance* const parameters = mCachedTimeOfDayMaterialParameterCollection)
	{
		parameters->SetScalarParameterValue(TEXT("TimeOfDayCyclePct"), GetNormalizedTimeOfDay());
		parameters->SetScalarParameterValue(TEXT("DayPct"), GetDayPct());
		parameters->SetScalarParameterValue(TEXT("NightPct"), GetNightPct());
	}
}

// Reading the clock

float AQPTimeOfDaySubsystem::GetAdjustedDaySeconds() const
{
	const float seconds = mDaySeconds + mClientDaySecondsOffset;
	return seconds < 0.f ? seconds + SECONDS_PER_DAY : seconds;
}

int32 AQPTimeOfDaySubsystem::GetHours() const
{
	return FMath::FloorToInt(GetAdjustedDaySeconds() / SECONDS_PER_HOUR);
}

int32 AQPTimeOfDaySubsystem::GetMinutes() const
{
	return FMath::FloorToInt(FMath::TruncToFloat(GetAdjustedDaySeconds() - GetHours() * SECONDS_PER_HOUR) / SECONDS_PER_MINUTE);
}

float AQPTimeOfDaySubsystem::GetSeconds() const
{
	return GetAdjustedDaySeconds() - GetDayMinutes() * SECONDS_PER_MINUTE;
}

int32 AQPTimeOfDaySubsystem::GetDayMinutes() const
{
	return FMath::FloorToInt(GetAdjustedDaySeconds() / SECONDS_PER_MINUTE);
}

// Day and night

bool AQPTimeOfDaySubsystem::IsDay() const
{
	const float now = GetAdjustedDaySeconds();
	const float dayStart = mDayStartTime * SECONDS_PER_HOUR;
	const float nightStart = mNightStartTime * SECONDS_PER_HOUR;
	return dayStart < nightStart ? dayStart < now && now < nightStart : now <= nightStart || now >= dayStart;
}

float AQPTimeOfDaySubsystem::GetDaytimeHours() const
{
	return GetHoursBetween(mDayStartTime, mNightStartTime);
}

float AQPTimeOfDaySubsystem::GetNighttimeHours() const
{
	return GetHoursBetween(mNightStartTime, mDayStartTime);
}

float AQPTimeOfDaySubsystem::GetDayPct() const
{
	return IsDay() ? GetPeriodCurve(GetAdjustedDaySeconds(), mDayStartTime, GetDaytimeHours()) : 0.f;
}

float AQPTimeOfDaySubsystem::GetNightPct() const
{
	return IsNight() ? GetPeriodCurve(GetAdjustedDaySeconds(), mNightStartTime, GetNighttimeHours()) : 0.f;
}

float AQPTimeOfDaySubsystem::GetDaytimeSpeed() const
{
	return MINUTES_PER_HOUR / FMath::Max(mDayLengthMinutes, ShortestPeriodMinutes) * GetDaytimeHours();
}

float AQPTimeOfDaySubsystem::GetNighttimeSpeed() const
{
	return MINUTES_PER_HOUR / FMath::Max(mNightLengthMinutes, ShortestPeriodMinutes) * GetNighttimeHours();
}

float AQPTimeOfDaySubsystem::GetGameDeltaTime(float deltaTime) const
{
	return deltaTime * mSpeedMultiplier * (IsDay() ? GetDaytimeSpeed() : GetNighttimeSpeed());
}

void AQPTimeOfDaySubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	Super::DisplayDebug(canvas, info, yl, yPos);
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetDrawColor(FColor::Cyan);
	lines.DrawString(TEXT("QPTimeOfDaySubsystem Debug:"));
	lines.DrawString(
		FString::Printf(TEXT("Day Seconds: %d; Time Multiplier: %.2f"), FMath::RoundToInt(mDaySeconds), mSpeedMultiplier));
	lines.DrawString(FString::Printf(TEXT("Number of Passed Days: %d"), mNumberOfPassedDays));
	lines.DrawString(FString::Printf(TEXT("Is Day: %d; Is Night: %d"), IsDay(), IsNight()));
	lines.DrawString(FString::Printf(TEXT("Days Since Last Death: %d"), mNumberOfDaysSinceLastDeath));
}
