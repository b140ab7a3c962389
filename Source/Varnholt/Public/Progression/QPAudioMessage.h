#pragma once

#include "Engine/TimerHandle.h"
#include "Progression/QPMessage.h"
#include "Progression/QPMessageBase.h"
#include "UObject/ScriptDelegates.h"
#include "QPAudioMessage.generated.h"

class UAkComponent;
class UInputMappingContext;
struct FInputActionValue;

UENUM(BlueprintType)
enum class EMessagePriorityType : uint8
{
	MPT_DirectMessage,
	MPT_PriorityCall,
	MPT_OptionalCall,
};

/** The line that is on the screen. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAudioSubtitlePair
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	UPROPERTY(BlueprintReadOnly)
	FText Subtitle;
	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPMessageSender> SenderClass;
	UPROPERTY(BlueprintReadOnly)
	int32 SubtitleIndex = 0;
	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPPresentationSlideWidget> PresentationSlideWidget;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnAudioMessageFinishedPlayback);

/**
 * Plays a spoken message of the story to the player at this machine: the voice, and line by line what it says. UQPGameUI makes one for
 * each, and puts it on the screen; content then starts it.
 *
 * A short press of the skip key goes on to the next line, a long one ends the message.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPAudioMessage : public UQPMessageBase
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	void InitMessage(UQPMessage* message);
	UFUNCTION(BlueprintPure)
	UQPMessage* GetMessage() const { return mMessage; }
	int32 GetMessagePriority() const override { return mMessage ? int32(mMessage->mPriority) : 0; }
	UFUNCTION(BlueprintPure)
	bool DoesMessageContainPresentation() const { return mMessage && mMessage->DoesMessageContainPresentation(); }

	/** Content calls it when the widget is on the screen. */
	UFUNCTION(BlueprintCallable)
	void StartPlayback();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void PlayNextDialogue(bool isSkipping);
	virtual void PlayNextDialogue_Implementation(bool isSkipping);
	UFUNCTION(BlueprintCallable)
	void SkipToNextSubtitle();
	/** Whatever is left of it is not heard. */
	UFUNCTION(BlueprintCallable)
	void CancelPlayback();
	UFUNCTION(BlueprintCallable)
	void FinishPlayback();

	/** Empty text before the first line. */
	FMessageSubtitle GetCurrentSubtitle() const { return mCurrentSubtitle; }
	UFUNCTION(BlueprintPure)
	FAudioSubtitlePair GetCurrentDialogue() const;
	UFUNCTION(BlueprintPure)
	FText GetOverrideText() const { return mOverrideText; }
	UFUNCTION(BlueprintPure)
	bool ShowOnlyOverrideText() const { return mShowOnlyOverrideText; }
	UFUNCTION(BlueprintImplementableEvent)
	FText GetMessageText() const;
	UFUNCTION(BlueprintPure)
	static EMessagePriorityType GetMessagePriorityType(UObject* worldContext, UObject* message)
	{
		return EMessagePriorityType::MPT_DirectMessage;
	}
	UFUNCTION(BlueprintPure)
	bool SkipIncomingAnimation() const { return false; }

	UPROPERTY(BlueprintAssignable)
	FOnAudioMessageFinishedPlayback mOnAudioMessageFinishedPlayback;

protected:
	/** For content. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mSubtitleTimeMultiplier = 0.065f;
	UPROPERTY(EditDefaultsOnly)
	FText mOverrideText;
	UPROPERTY(EditDefaultsOnly)
	bool mShowOnlyOverrideText = false;
	/** The player's keys while it is on the screen. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;

private:
	void BeginNextDialogue();
	void ContinuePlayback();
	void StopVoice();
	void OnSkipButtonPressed(const FInputActionValue&);
	void OnSkipButtonReleased(const FInputActionValue&);

	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> mMessage;
	UPROPERTY(Transient)
	TObjectPtr<UAkComponent> mAkAudioComponent;
	/** Of what the voice says; 0 for nothing. */
	uint32 mPlayingId = 0;
	/** Not begun yet. */
	UPROPERTY(Transient)
	TArray<FMessageDialogue> mDialogueData;
	/** With the lines that are left of it. */
	UPROPERTY(Transient)
	FMessageDialogue mCurrentDialogue;
	UPROPERTY(Transient)
	FMessageSubtitle mCurrentSubtitle;
	/** Seconds of the dialogue up to the end of the line. */
	float mDialogueTime = 0.f;
	FTimerHandle mNextSubtitleTimerHandle;
	FTimerHandle mCancelHoldTimerHandle;
};
