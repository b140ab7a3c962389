#include "Progression/QPAudioMessage.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "GameFramework/Pawn.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

void UQPAudioMessage::NativeConstruct()
{
	APawn* const body = GetOwningPlayerPawn();
	if (body && body->GetRootComponent())
	{
		mAkAudioComponent = NewObject<UAkComponent>(body);
		mAkAudioComponent->SetMobility(EComponentMobility::Movable);
		mAkAudioComponent->SetupAttachment(body->GetRootComponent());
		mAkAudioComponent->RegisterComponent();
		mAkAudioComponent->Activate();
	}
	Super::NativeConstruct();
	RegisterInputComponent();
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (player && mMappingContext)
	{
		player->SetMappingContextBound(mMappingContext, true, player->GetMappingContextPriority() + 1);
	}
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		const FGameplayTag& skip = FQPGameplayTags::Input.UI_AudioMessage_SkipAudioMessage;
		input->BindActionByTag(skip, ETriggerEvent::Triggered, this, &UQPAudioMessage::OnSkipButtonPressed);
		input->BindActionByTag(skip, ETriggerEvent::Completed, this, &UQPAudioMessage::OnSkipButtonReleased);
	}
	if (AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr)
	{
		state->MarkMessageAsPlayed(mMessage);
	}
}

void UQPAudioMessage::NativeDestruct()
{
	StopVoice();
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (player && mMappingContext)
	{
		player->SetMappingContextBound(mMappingContext, false, 0);
	}
	Super::NativeDestruct();
}

void UQPAudioMessage::StopVoice()
{
	if (UAkComponent* const voice = Exchange(mAkAudioComponent, nullptr))
	{
		if (voice->HasActiveEvents())
		{
			voice->Stop();
		}
		voice->DestroyComponent();
	}
	mPlayingId = 0;
}

// Playback

void UQPAudioMessage::InitMessage(UQPMessage* message)
{
	mMessage = message;
	if (!message)
	{
		return;
	}
	mTitle = message->mTitle;
	mSenderClass = message->mSenderClass.LoadSynchronous();
	mDialogueData = message->mIsLegacyMessage
						? message->mDialogueData
						: TArray<FMessageDialogue>({{message->mAudioEvent.LoadSynchronous(), message->GetSubtitles()}});
	mSubtitleTimeMultiplier = message->mSubtitleTimeMultiplier;
	mOverrideText = message->mOverrideText;
}

void UQPAudioMessage::StartPlayback()
{
	mDialogueData.RemoveAll([](const FMessageDialogue& dialogue) { return dialogue.MessageSubtitles.IsEmpty(); });
	const TCHAR* const reason = mDialogueData.IsEmpty()  ? TEXT("no dialogue data")
								: !FAkAudioDevice::Get() ? TEXT("no valid FAkAudioDevice")
														 : nullptr;
	if (reason)
	{
		UE_LOG(LogNarrative, Warning, TEXT("Cannot start playback of message \"%s\", %s."), *GetFullNameSafe(mMessage), reason);
		// Reports the message as finished, because other messages wait for its end.
		FinishPlayback();
		return;
	}
	PlayNextDialogue(false);
}

void UQPAudioMessage::BeginNextDialogue()
{
	mCurrentDialogue = mDialogueData[0];
	mDialogueData.RemoveAt(0);
	mDialogueTime = 0.f;
	UE_CLOG(!mCurrentDialogue.AudioEvent, LogNarrative, Warning, TEXT("%s: No audio event set for  %s"),
		TEXT("UQPAudioMessage::PlayNextDialogue_Implementation"), *GetNameSafe(mMessage));
	if (mCurrentDialogue.AudioEvent && mAkAudioComponent)
	{
		mPlayingId = mAkAudioComponent->PostAkEvent(mCurrentDialogue.AudioEvent);
	}
}

void UQPAudioMessage::PlayNextDialogue_Implementation(bool isSkipping)
{
	constexpr float SecondsPerCharacter = 0.065f;
	constexpr float SecondsAfterTheEnd = 1.f;
	if (mCurrentDialogue.MessageSubtitles.IsEmpty())
	{
		if (mDialogueData.IsEmpty())
		{
			FinishPlayback();
			return;
		}
		BeginNextDialogue();
	}
	TArray<FMessageSubtitle>& lines = mCurrentDialogue.MessageSubtitles;
	FMessageSubtitle line = lines[0];
	lines.RemoveAt(0);
	line.Index = mCurrentSubtitle.Subtitle.IsEmpty() ? 0 : mCurrentSubtitle.Index + 1;
	const UAkAudioEvent* const sound = mCurrentDialogue.AudioEvent;
	if (!lines.IsEmpty() && !FMath::IsNearlyZero(lines[0].TimeStamp))
	{
		line.Duration = lines[0].TimeStamp - line.TimeStamp;
	}
	else if (!sound)
	{
		line.Duration = line.Subtitle.ToString().Len() * SecondsPerCharacter;
	}
	if (isSkipping && mAkAudioComponent)
	{
		mAkAudioComponent->SeekOnEvent(mCurrentDialogue.AudioEvent, line.TimeStamp, false, mPlayingId);
	}
	if (lines.IsEmpty())
	{
		// The last line stays a little longer than the sound, or ends earlier if the next dialogue overlaps.
		const float left = (sound ? sound->MaximumDuration : 0.f) - mDialogueTime;
		const float overlap = mCurrentDialogue.OverlapWithNextDialogue;
		line.Duration = FMath::IsNearlyZero(overlap) ? FMath::Max(left + SecondsAfterTheEnd, line.Duration) : left - overlap;
	}
	mCurrentSubtitle = line;
	mDialogueTime += line.Duration;
	// If the previous line has just ended, this line starts exactly at its end, not at the current frame.
	const double now = GetWorld()->GetTimeSeconds();
	const bool hasJustEnded = mLineEndTime <= now && mLineEndTime > now - GetWorld()->GetDeltaSeconds();
	mLineEndTime = (hasJustEnded ? mLineEndTime : now) + line.Duration;
	// The timer needs a time above 0. Otherwise the message would never end, and pending messages would never play.
	GetWorld()->GetTimerManager().SetTimer(mNextSubtitleTimerHandle, this, &UQPAudioMessage::ContinuePlayback,
		FMath::Max(float(mLineEndTime - now), UE_KINDA_SMALL_NUMBER));
}

void UQPAudioMessage::ContinuePlayback()
{
	const bool isOver = mCurrentDialogue.MessageSubtitles.IsEmpty() && (mDialogueData.IsEmpty() || !mDialogueData[0].AudioEvent);
	isOver ? FinishPlayback() : PlayNextDialogue(false);
}

void UQPAudioMessage::SkipToNextSubtitle()
{
	constexpr float SecondsUntilNext = 0.25f;
	FTimerManager& timers = GetWorld()->GetTimerManager();
	timers.ClearTimer(mCancelHoldTimerHandle);
	timers.ClearTimer(mNextSubtitleTimerHandle);
	if (!mCurrentDialogue.MessageSubtitles.IsEmpty())
	{
		timers.SetTimer(mNextSubtitleTimerHandle, FTimerDelegate::CreateUObject(this, &UQPAudioMessage::PlayNextDialogue, true),
			SecondsUntilNext);
	}
	else if (!mDialogueData.IsEmpty())
	{
		if (mAkAudioComponent && mAkAudioComponent->HasActiveEvents())
		{
			mAkAudioComponent->Stop();
		}
		PlayNextDialogue(false);
	}
	else
	{
		FinishPlayback();
	}
}

void UQPAudioMessage::CancelPlayback()
{
	mDialogueData.Empty();
	mCurrentDialogue.MessageSubtitles.Empty();
	FinishPlayback();
}

void UQPAudioMessage::FinishPlayback()
{
	FTimerManager& timers = GetWorld()->GetTimerManager();
	timers.ClearTimer(mCancelHoldTimerHandle);
	timers.ClearTimer(mNextSubtitleTimerHandle);
	StopVoice();
	mOnAudioMessageFinishedPlayback.Broadcast();
}

FAudioSubtitlePair UQPAudioMessage::GetCurrentDialogue() const
{
	FAudioSubtitlePair shown;
	shown.Subtitle = mCurrentSubtitle.Subtitle;
	shown.SenderClass = mCurrentSubtitle.SenderClass;
	shown.SubtitleIndex = mCurrentSubtitle.Index;
	shown.PresentationSlideWidget = mCurrentSubtitle.PresentationSlideWidget;
	return shown;
}

void UQPAudioMessage::OnSkipButtonPressed(const FInputActionValue&)
{
	constexpr float SecondsToCancel = 0.5f;
	GetWorld()->GetTimerManager().SetTimer(mCancelHoldTimerHandle, this, &UQPAudioMessage::CancelPlayback, SecondsToCancel);
}

void UQPAudioMessage::OnSkipButtonReleased(const FInputActionValue&)
{
	if (GetWorld()->GetTimerManager().IsTimerActive(mCancelHoldTimerHandle))
	{
		SkipToNextSubtitle();
	}
}
