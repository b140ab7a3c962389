#pragma once

#include "Progression/QPMessageBase.h"
#include "UObject/ScriptDelegates.h"
#include "QPAudioMessage.generated.h"

class UQPMessage;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnAudioMessageFinishedPlayback);

/** Plays a spoken message of the story to the player at this machine. UQPGameUI makes one for each, and puts it on the screen. */
UCLASS(Abstract)
class VARNHOLT_API UQPAudioMessage : public UQPMessageBase
{
	GENERATED_BODY()
public:
	void InitMessage(UQPMessage* message) { mMessage = message; }
	UFUNCTION(BlueprintPure)
	UQPMessage* GetMessage() const { return mMessage; }
	int32 GetMessagePriority() const override;

	/** Content calls it when the widget is on the screen. */
	UFUNCTION(BlueprintCallable)
	void StartPlayback();
	/** Whatever is left of it is not heard. */
	UFUNCTION(BlueprintCallable)
	void CancelPlayback() { FinishPlayback(); }

	UPROPERTY(BlueprintAssignable)
	FOnAudioMessageFinishedPlayback mOnAudioMessageFinishedPlayback;

private:
	void FinishPlayback() { mOnAudioMessageFinishedPlayback.Broadcast(); }

	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> mMessage;
};
