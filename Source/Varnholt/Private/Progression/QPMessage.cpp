#include "Progression/QPMessage.h"

#include "Engine/World.h"
#include "Interface/QPPresentationWidgets.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPLoadAssets.h"
#include "Progression/QPMessageBase.h"
#include "Settings/QPNarrativeSettings.h"
#include "VarnholtLog.h"

bool GSuppressAllQPAudioMessages = false;

TArray<UQPMessage*> UQPMessage::GetAllMessageAssets()
{
	TArray<UQPMessage*> messages = LoadAllAssets<UQPMessage>();
	messages.RemoveAll([](const UQPMessage* message) { return message->mIsLegacyMessage; });
	return messages;
}

template <typename Predicate>
static bool AreAllMet(const TArray<TObjectPtr<UQPAvailabilityDependency>>& conditions, Predicate&& isMet)
{
	return !conditions.ContainsByPredicate(
		[&](const UQPAvailabilityDependency* condition) { return condition && !isMet(*condition); });
}

bool UQPMessage::AreConditionsMet(UWorld* world) const
{
	UE_CLOG(!world, LogNarrative, Warning, TEXT("%s(%s): called with an invalid world for"), TEXT("UQPMessage::AreConditionsMet"),
		*GetName());
	return world && AreAllMet(mConditions, [world](const auto& condition) { return condition.AreDependenciesMet(world); });
}

bool UQPMessage::AreLocalConditionsMet(UWorld* world) const
{
	UE_CLOG(!world, LogNarrative, Warning, TEXT("%s(%s): called with an invalid world for"),
		TEXT("UQPMessage::AreLocalConditionsMet"), *GetName());
	return world && AreAllMet(mConditions, [world](const auto& condition) { return condition.AreLocalDependenciesMet(world); });
}

bool UQPMessage::ArePlayerSpecificConditionssMet(AQPPlayerState* player) const
{
	UE_CLOG(!player, LogNarrative, Warning, TEXT("%s(%s): called with an invalid player state for"),
		TEXT("UQPMessage::ArePlayerSpecificConditionssMet"), *GetName());
	return player &&
		   AreAllMet(mConditions, [player](const auto& condition) { return condition.ArePlayerSpecificDependenciesMet(player); });
}

float UQPMessage::GetSharingDistance() const
{
	return FMath::IsNearlyZero(mMessageSharingDistanceOverride) ? UQPNarrativeSettings::Get()->mDefaultMessageSharingDistance
																: mMessageSharingDistanceOverride;
}

bool UQPMessage::DoesMessageContainPresentation() const
{
	return mSubtitles.ContainsByPredicate(
		[](const FMessageSubtitle& subtitle) { return subtitle.PresentationSlideWidget != nullptr; });
}

UQPMessageBase* UQPMessageBase::GetMessageDefaultObject(TSubclassOf<UQPMessageBase> inClass)
{
	UE_CLOG(!inClass, LogGame, Log, TEXT("no class provided in UQPMessageBase::GetMessageDefaultObject"));
	return inClass ? inClass->GetDefaultObject<UQPMessageBase>() : nullptr;
}

UQPMessageSender* UQPMessageSender::GetSenderDefaultObject(TSubclassOf<UQPMessageSender> inClass)
{
	UE_CLOG(!inClass, LogGame, Log, TEXT("no class provided in UQPMessageSender::GetSenderDefaultObject"));
	return inClass ? inClass->GetDefaultObject<UQPMessageSender>() : nullptr;
}
