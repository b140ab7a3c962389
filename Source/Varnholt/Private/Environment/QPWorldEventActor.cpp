#include "Environment/QPWorldEventActor.h"

#include "Environment/QPWorldEventBehavior.h"
#include "Net/Replication.h"

AQPWorldEventActor::AQPWorldEventActor()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPWorldEventActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPWorldEventActor, mState);
}

void AQPWorldEventActor::BeginPlay()
{
	Super::BeginPlay();
	for (UQPWorldEventBehavior* const behavior : mBehaviors)
	{
		if (behavior)
		{
			behavior->mWorldEventActor = this;
		}
	}
	if (mState != EWorldEventState::WES_Inactive)
	{
		OnRep_State();
	}
}

void AQPWorldEventActor::SetState(EWorldEventState state)
{
	if (HasAuthority() && mState != state)
	{
		mState = state;
		OnRep_State();
	}
}

void AQPWorldEventActor::OnRep_State()
{
	// Clients receive the state of a new event before it begins to play. BeginPlay then calls this function again.
	if (!HasActorBegunPlay())
	{
		return;
	}
	// A behavior may change mState again. The nested call then notifies all behaviors, so this loop skips the remaining ones.
	const EWorldEventState state = mState;
	for (UQPWorldEventBehavior* const behavior : TArray<UQPWorldEventBehavior*>(mBehaviors))
	{
		if (behavior && mState == state)
		{
			state == EWorldEventState::WES_Active ? behavior->OnEventStarted() : behavior->OnEventEnded();
		}
	}
}
