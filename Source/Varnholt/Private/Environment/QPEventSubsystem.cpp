#include "Environment/QPEventSubsystem.h"

#include "Buildables/QPBuildable.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"

AQPEventSubsystem* AQPEventSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetEventSubsystem() : nullptr;
}

void AQPEventSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPEventSubsystem, mCurrentEvents);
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
