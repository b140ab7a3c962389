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

/** The subtitle line that is on the screen. */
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
 * Plays a story message to the local player: the voice, and its subtitles line by line. UQPGameUI creates one widget for each message. The
 * widget's Blueprint then calls StartPlayback().
 *
 * A short press of the skip key skips to the next line, a long press ends the message.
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

	/** Called by Blueprints when the widget is on the screen. */
	UFUNCTION(BlueprintCallable)
	void StartPlayback();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void PlayNextDialogue(bool isSkipping);
	virtual void PlayNextDialogue_Implementation(bool isSkipping);
	UFUNCTION(BlueprintCallable)
	void SkipToNextSubtitle();
	UFUNCTION(BlueprintCallable)
	void CancelPlayback();
	UFUNCTION(BlueprintCallable)
	void FinishPlayback();

	/** Subtitle line that is on the screen. Its text is empty until the first line is shown. */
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
	/** Used only by Blueprints. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mSubtitleTimeMultiplier = 0.065f;
	UPROPERTY(EditDefaultsOnly)
	FText mOverrideText;
	UPROPERTY(EditDefaultsOnly)
	bool mShowOnlyOverrideText = false;
	/** Input mappings that are added for the local player while the widget exists. */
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
	/** Id of the playing voice; 0 if none. */
	uint32 mPlayingId = 0;
	/** Dialogues that have not begun yet. */
	UPROPERTY(Transient)
	TArray<FMessageDialogue> mDialogueData;
	/** Dialogue that is playing. Contains only the lines that were not shown yet. */
	UPROPERTY(Transient)
	FMessageDialogue mCurrentDialogue;
	UPROPERTY(Transient)
	FMessageSubtitle mCurrentSubtitle;
	/** Time from the start of the dialogue to the end of the current line, in seconds. */
	float mDialogueTime = 0.f;
	/** World time at which the current line ends, in seconds. */
	double mLineEndTime = 0.;
	FTimerHandle mNextSubtitleTimerHandle;
	FTimerHandle mCancelHoldTimerHandle;
};
