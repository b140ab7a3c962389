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
	// Cancels the destruction, in case the weather was just ending.
	SetLifeSpan(0.f);
	SetActorTickEnabled(true);
}

void AQPWeatherReaction::EndWeatherState_Implementation(AQPSkySphere* skySphere)
{
	mSkySphere = skySphere;
	mIsEnding = true;
	// Never 0, because the actor would then not be destroyed.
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
	const float share = float(GetWorld()->GetTimeSeconds() - mTransitionStartTime) / transitionTime;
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
