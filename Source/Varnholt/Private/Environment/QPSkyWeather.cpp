// Selection of the weather

#include "Engine/World.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Environment/QPWeatherReaction.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"

void AQPSkySphere::BeginWeather()
{
	float sum = 0.f;
	for (const FWeatherChanceEntry& entry : mWeatherStateList)
	{
		sum += entry.mProbability;
	}
	for (FWeatherChanceEntry& entry : mWeatherStateList)
	{
		entry.mProbability = sum > 0.f ? entry.mProbability * 100.f / sum : 0.f;
	}
	mWeatherReactionActors.SetNum(mWeatherStateList.Num());
	mWeatherSeed.GenerateNewSeed();
	mLastWeatherChangeTime = GetWorld()->GetTimeSeconds();
	// Shows the weather from the save or the server. A new game has none until the first tick.
	if (HasAuthority() ? mHasLoadedWeather && mWeatherStateList.IsValidIndex(mCurrentSelectedWeather) : mKnowsWeather)
	{
		DrawWeatherDuration();
		ShowWeather();
	}
}

void AQPSkySphere::PostNetInit()
{
	Super::PostNetInit();
	// Set here because OnRep is not called if the server still has the initial weather of the level.
	mKnowsWeather = true;
	if (HasActorBegunPlay())
	{
		ShowWeather();
	}
}

void AQPSkySphere::UpdateWeather()
{
	if (HasAuthority() && !mIsWeatherLocked && mCachedTimeOfDaySubSystem &&
		GetWorld()->GetTimeSeconds() - mLastWeatherChangeTime > mCurrentWeatherDuration)
	{
		GetNewWeatherState();
	}
}

void AQPSkySphere::DrawWeatherDuration()
{
	mLastWeatherFraction = mWeatherSeed.GetFraction();
	mLastWeatherChangeTime = GetWorld()->GetTimeSeconds();
	mCurrentWeatherDuration = GetCurrentWeatherState().mWeatherEffectDuration.Interpolate(mLastWeatherFraction);
}

FWeatherChanceEntry AQPSkySphere::GetCurrentWeatherState() const
{
	return mWeatherStateList.IsValidIndex(mCurrentSelectedWeather) ? mWeatherStateList[mCurrentSelectedWeather]
																   : FWeatherChanceEntry();
}

FWeatherChanceEntry AQPSkySphere::GetNewWeatherState()
{
	constexpr int32 NumAttempts = 25;
	const int32 numPassedDays = mCachedTimeOfDaySubSystem ? mCachedTimeOfDaySubSystem->GetPassedDays() : 0;
	int32 chosen = INDEX_NONE;
	for (int32 attempt = 0; attempt < NumAttempts && mWeatherStateList.Num() > 1 && chosen == INDEX_NONE; ++attempt)
	{
		const float drawn = FMath::FRand() * 100.f;
		float sum = 0.f;
		for (int32 index = 0; index < mWeatherStateList.Num() && chosen == INDEX_NONE; ++index)
		{
			const FWeatherChanceEntry& entry = mWeatherStateList[index];
			const bool isHit = drawn >= sum && drawn <= sum + entry.mProbability;
			if (isHit && index != mCurrentSelectedWeather && numPassedDays >= entry.mWeatherStartupDelayDays)
			{
				chosen = index;
			}
			sum += entry.mProbability;
		}
	}
	chosen = chosen != INDEX_NONE ? chosen : mDefaultWeatherEntry;
	SetWeatherState(chosen);
	// SetWeatherState() does nothing if this weather was already selected, but the weather may not have been shown yet.
	ShowWeather();
	return mWeatherStateList.IsValidIndex(chosen) ? mWeatherStateList[chosen] : FWeatherChanceEntry();
}

void AQPSkySphere::SetWeatherState(int32 NewTypeID)
{
	if (!HasAuthority() || !mWeatherStateList.IsValidIndex(NewTypeID) || NewTypeID == mCurrentSelectedWeather)
	{
		return;
	}
	FlushNetDormancy();
	const int32 oldState = Exchange(mCurrentSelectedWeather, NewTypeID);
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPSkySphere, mCurrentSelectedWeather, this);
	DrawWeatherDuration();
	OnRep_OnWeatherChanged(oldState);
}

void AQPSkySphere::OnRep_OnWeatherChanged(int32)
{
	mKnowsWeather = true;
	if (HasActorBegunPlay())
	{
		ShowWeather();
	}
}

void AQPSkySphere::ShowWeather()
{
	if (mShownWeather == mCurrentSelectedWeather)
	{
		return;
	}
	mShownWeather = mCurrentSelectedWeather;
	for (const TWeakObjectPtr<AQPWeatherReaction>& reaction : mWeatherReactionActors)
	{
		if (reaction.IsValid() && !reaction->IsEnding())
		{
			reaction->EndWeatherState(this);
		}
	}
	if (!mWeatherReactionActors.IsValidIndex(mShownWeather))
	{
		return;
	}
	TWeakObjectPtr<AQPWeatherReaction>& reaction = mWeatherReactionActors[mShownWeather];
	const TSubclassOf<AQPWeatherReaction> type = mWeatherStateList[mShownWeather].mWeatherBehaviour;
	if (!reaction.IsValid() && type)
	{
		reaction = GetWorld()->SpawnActor<AQPWeatherReaction>(type);
	}
	if (reaction.IsValid())
	{
		reaction->StartWeatherState(this);
	}
}

AQPWeatherReaction* AQPSkySphere::GetWeatherReaction(int32 state) const
{
	return mWeatherReactionActors.IsValidIndex(state) ? mWeatherReactionActors[state].Get() : nullptr;
}
