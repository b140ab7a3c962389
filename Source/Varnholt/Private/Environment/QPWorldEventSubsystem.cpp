#include "Environment/QPWorldEventSubsystem.h"

#include "EngineUtils.h"
#include "Environment/QPWorldEventActor.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "TimerManager.h"

static TAutoConsoleVariable<int32> Debug(
	TEXT("QPWorldEvent.Debug"), 0, TEXT("Enable / Disable world event debug information\n"), ECVF_Scalability);

AQPWorldEventSubsystem* AQPWorldEventSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetWorldEventSubsystem() : nullptr;
}

void AQPWorldEventSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority() && mAllowAutomaticWorldEvents && mAutomaticInterval > 0.f)
	{
		FTimerHandle next;
		GetWorldTimerManager().SetTimer(
			next, FTimerDelegate::CreateWeakLambda(this, [this] { TriggerRandomWorldEvent(false); }), mAutomaticInterval, true);
	}
}

AQPWorldEventActor* AQPWorldEventSubsystem::TriggerRandomWorldEvent(bool bIncludeManual)
{
	TArray<AQPWorldEventActor*> resting;
	for (AQPWorldEventActor* const event : TActorRange<AQPWorldEventActor>(GetWorld()))
	{
		if (event->GetState() == EWorldEventState::WES_Inactive && (bIncludeManual || !event->IsManual()))
		{
			resting.Add(event);
		}
	}
	if (!HasAuthority() || resting.IsEmpty())
	{
		return nullptr;
	}
	AQPWorldEventActor* const chosen = resting[FMath::RandHelper(resting.Num())];
	chosen->StartEvent();
	return chosen;
}
