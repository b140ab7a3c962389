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

/** While true, no messages are played. Set it with TGuardValue while many things are unlocked together. Game thread only. */
extern VARNHOLT_API bool GSuppressAllQPAudioMessages;

/** Defines which players get a message. */
UENUM(BlueprintType)
enum class EMessageSharing : uint8
{
	EMS_AlwaysShare,
	/** Only the player who triggered the message. */
	EMS_NeverShare,
	/** The player who triggered the message, and nearby players. */
	EMS_ShareOnProximity,
};

/** One subtitle line of a message. */
USTRUCT(BlueprintType)
struct FMessageSubtitle
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText Subtitle;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPMessageSender> SenderClass;
	/** Start of the line, in seconds from the start of the sound. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float TimeStamp = 0.f;
	/** Slide that is shown together with the line; null for none. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPPresentationSlideWidget> PresentationSlideWidget;

	// Members that are set when the line is played

	/** Duration of the line, in seconds. */
	float Duration = 0.f;
	int32 Index = 0;
};

/** One sound of a message, with its subtitles. Only legacy messages have several of them. */
USTRUCT(BlueprintType)
struct FMessageDialogue
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TArray<FMessageSubtitle> MessageSubtitles;
	/** Time in seconds for which this dialogue and the next one play together. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float OverlapWithNextDialogue = 0.f;
};

/** Something that a character of the story says to the players. Each message is an asset in the game's `Content` folder. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMessage : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** Loads and returns all message assets, except those in an older format (mIsLegacyMessage). */
	static TArray<UQPMessage*> GetAllMessageAssets();

	// Each function checks one kind of conditions: for the world, for the local player, or for the given player.

	UFUNCTION(BlueprintPure)
	bool AreConditionsMet(UWorld* world) const;
	UFUNCTION(BlueprintPure)
	bool AreLocalConditionsMet(UWorld* world) const;
	UFUNCTION(BlueprintPure)
	bool ArePlayerSpecificConditionssMet(AQPPlayerState* player) const;

	float GetSharingDistance() const;
	UFUNCTION(BlueprintPure)
	TArray<FMessageSubtitle> GetSubtitles() const { return mSubtitles; }
	UFUNCTION(BlueprintPure)
	bool DoesMessageContainPresentation() const;
	/** Returns true for messages that all players hear. */
	UFUNCTION(BlueprintPure)
	bool IsMessageConsideredImportant() const { return mMessageSharing == EMessageSharing::EMS_AlwaysShare; }
	bool operator<(const UQPMessage& other) const { return !(mPriority >= other.mPriority); }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mTitle;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mMessage;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftObjectPtr<UAkAudioEvent> mAudioEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMessageSubtitle> mSubtitles;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPOnboardingStep> mOnboardingStep;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPPhasePresentationWidget> mPhasePresentation;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EMessageSharing mMessageSharing = EMessageSharing::EMS_AlwaysShare;
	/** Distance for EMS_ShareOnProximity; 0 for the default distance. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMessageSharingDistanceOverride = 0.f;

	// Playback conditions

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TObjectPtr<UQPAvailabilityDependency> mTrigger;
	/** Minimum time between the trigger and the start of the message, in seconds. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTriggerDelay = 0.f;
	/** Conditions that all have to be met when the message is triggered. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mConditions;
	/** True if the message waits while another one is playing, instead of being dropped. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanBeQueued = false;
	/** True if the message can be played several times. The message is then not recorded as played. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanBeRepeated = false;
	/** True if the message cuts off messages of lower priority. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanInterrupt = false;
	/** True if the speaker whom this message interrupts may complain in another message (see UQPMessageInterruptedDependency). */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mPlayInterruptMessage = true;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mBlockedByCooldown = false;
	/** Messages with higher priority play first. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPriority = 0.f;

	/** Rewards that players get each time the message is played. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mUnlocks;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPMessageSender> mSenderClass;

	// Used only by messages in an older format (mIsLegacyMessage)

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMessageDialogue> mDialogueData;
	UPROPERTY(EditDefaultsOnly)
	float mSubtitleTimeMultiplier = 0.f;
	UPROPERTY(EditDefaultsOnly)
	FText mOverrideText;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsLegacyMessage = false;
};
