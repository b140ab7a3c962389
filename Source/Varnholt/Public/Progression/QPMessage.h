#pragma once

#include "Engine/DataAsset.h"
#include "Progression/QPMessageSender.h"
#include "UObject/SoftObjectPtr.h"
#include "QPMessage.generated.h"

class AQPPlayerState;
class UAkAudioEvent;
class UQPAvailabilityDependency;
class UQPOnboardingStep;
class UQPPhasePresentationWidget;
class UQPPresentationSlideWidget;
class UQPUnlock;

/** While it is set, no message is heard: many things happen at once then. Put back what it was, TGuardValue does. Game thread. */
extern VARNHOLT_API bool GSuppressAllQPAudioMessages;

/** Which players get a message. */
UENUM(BlueprintType)
enum class EMessageSharing : uint8
{
	EMS_AlwaysShare,
	/** Who brought it about. */
	EMS_NeverShare,
	/** Who brought it about, and those near by. */
	EMS_ShareOnProximity,
};

/** One line of a message. */
USTRUCT(BlueprintType)
struct FMessageSubtitle
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText Subtitle;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPMessageSender> SenderClass;
	/** Seconds from the start of the sound. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float TimeStamp = 0.f;
	/** Shown along with it, if there is one. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPPresentationSlideWidget> PresentationSlideWidget;

	// Known once it plays.

	/** Seconds. */
	float Duration = 0.f;
	int32 Index = 0;
};

/** A part of an older message. */
USTRUCT(BlueprintType)
struct FMessageDialogue
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TArray<FMessageSubtitle> MessageSubtitles;
	/** Seconds. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float OverlapWithNextDialogue = 0.f;
};

/** Something that the characters of the story say to the players, and when. Content makes an asset for each. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMessage : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** All that the content has, but for those of the older kind. */
	static TArray<UQPMessage*> GetAllMessageAssets();

	// All conditions, as they stand for the world, for this machine and for one player.

	UFUNCTION(BlueprintPure)
	bool AreConditionsMet(UWorld* world) const;
	UFUNCTION(BlueprintPure)
	bool AreLocalConditionsMet(UWorld* world) const;
	UFUNCTION(BlueprintPure)
	bool ArePlayerSpecificConditionssMet(AQPPlayerState* player) const;

	float GetSharingDistance() const;
	UFUNCTION(BlueprintPure)
	TArray<FMessageSubtitle> GetSubtitles() const { return mSubtitles; }
	/** Slides are shown with it. */
	UFUNCTION(BlueprintPure)
	bool DoesMessageContainPresentation() const;
	/** Everybody hears it, but nobody who comes later. */
	UFUNCTION(BlueprintPure)
	bool IsMessageConsideredImportant() const { return mMessageSharing == EMessageSharing::EMS_AlwaysShare; }
	bool operator<(const UQPMessage& other) const { return !(mPriority >= other.mPriority); }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mTitle;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mMessage;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftObjectPtr<UAkAudioEvent> mAudioEvent;
	/** Of the sound, in their order. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMessageSubtitle> mSubtitles;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPOnboardingStep> mOnboardingStep;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPPhasePresentationWidget> mPhasePresentation;

	// Who hears it.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EMessageSharing mMessageSharing = EMessageSharing::EMS_AlwaysShare;
	/** How near is near; 0 for the usual distance. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMessageSharingDistanceOverride = 0.f;

	// When.

	/** The moment that brings it about. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TObjectPtr<UQPAvailabilityDependency> mTrigger;
	/** Seconds that it waits in the queue. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTriggerDelay = 0.f;
	/** All have to be met then. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mConditions;
	/** May wait for others to end. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanBeQueued = false;
	/** It can be played again: nobody notes that it was. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanBeRepeated = false;
	/** Cuts off others of less priority. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanInterrupt = false;
	/** Somebody remarks on it when it does. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mPlayInterruptMessage = true;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mBlockedByCooldown = false;
	/** Higher ones come first. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPriority = 0.f;

	/** Given each time that it plays. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mUnlocks;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPMessageSender> mSenderClass;

	// Of older messages.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMessageDialogue> mDialogueData;
	UPROPERTY(EditDefaultsOnly)
	float mSubtitleTimeMultiplier = 0.f;
	UPROPERTY(EditDefaultsOnly)
	FText mOverrideText;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsLegacyMessage = false;
};
