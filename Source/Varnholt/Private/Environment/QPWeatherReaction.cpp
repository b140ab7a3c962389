#include "Environment/QPWeatherReaction.h"

#include "Engine/World.h"
#include "Environment/QPSkySphere.h"

AQPWeatherReaction::AQPWeatherReaction()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
}

void AQPWeatherReaction::StartWeatherState_Implementation(AQPSkySphere* skySphere)
{
	mSkySphere = skySphere;
	mTransitionStartTime = GetWorld()->GetTimeSeconds();
	mIsEnding = false;
	// It may have been on its way out.
	SetLifeSpan(0.f);
	SetActorTickEnabled(true);
}

void AQPWeatherReaction::EndWeatherState_Implementation(AQPSkySphere* skySphere)
{
	mSkySphere = skySphere;
	mIsEnding = true;
	// Without a time it goes at once; a life span of 0 would let it stay.
	SetLifeSpan(FMath::Max(TransitionTime, 0.01f));
	SetActorTickEnabled(true);
}

void AQPWeatherReaction::Tick(float dt)
{
	Super::Tick(dt);
	const float transitionTime = FMath::Max(TransitionTime, 0.01f);
	if (mIsEnding)
	{
		TransitionEndWeatherState(dt, 1.f - GetLifeSpan() / transitionTime);
		return;
	}
	const float share = (GetWorld()->GetTimeSeconds() - mTransitionStartTime) / transitionTime;
	if (share < 1.f)
	{
		TransitionBeginWeatherState(dt, share);
		return;
	}
	UE_LOG(LogTemp, Warning, TEXT("Finished!"));
	SetActorTickEnabled(false);
	OnTransitionFinished(false);
}

void AQPWeatherReaction::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason != EEndPlayReason::Quit)
	{
		OnTransitionFinished(true);
	}
	Super::EndPlay(reason);
}
