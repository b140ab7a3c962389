#include "Progression/QPMessage.h"

#include "Engine/World.h"
#include "Progression/QPAvailabilityDependency.h"
#include "VarnholtLog.h"

bool GSuppressAllQPAudioMessages = false;

bool UQPMessage::AreLocalConditionsMet(UWorld* world) const
{
	if (!world)
	{
		UE_LOG(LogNarrative, Warning, TEXT("%s(%s): called with an invalid world for"), TEXT("UQPMessage::AreLocalConditionsMet"),
			*GetName());
		return false;
	}
	return !mConditions.ContainsByPredicate(
		[world](const UQPAvailabilityDependency* condition) { return condition && !condition->AreLocalDependenciesMet(world); });
}

UQPMessageSender* UQPMessageSender::GetSenderDefaultObject(TSubclassOf<UQPMessageSender> inClass)
{
	UE_CLOG(!inClass, LogGame, Log, TEXT("no class provided in UQPMessageSender::GetSenderDefaultObject"));
	return inClass ? inClass->GetDefaultObject<UQPMessageSender>() : nullptr;
}
