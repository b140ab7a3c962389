#include "Player/QPEmote.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPClassDefaults.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/Texture2D.h"
#include "Player/QPPlayerController.h"

UTexture2D* UQPEmote::GetEmoteIcon(TSubclassOf<UQPEmote> inClass)
{
	const UQPEmote* const emote = FindClassDefaults(inClass, TEXT("QPEmote::GetEmoteIcon"));
	return emote ? emote->mEmoteIcon.Get() : nullptr;
}

FText UQPEmote::GetEmoteName(TSubclassOf<UQPEmote> inClass)
{
	const UQPEmote* const emote = FindClassDefaults(inClass, TEXT("QPEmote::GetEmoteName"));
	return emote ? emote->mEmoteName : FText::GetEmpty();
}

void UQPEmote::PlayEmote(AQPCharacterPlayer* character, int32 randomInteger)
{
	mPlayerCharacter = character;
	mRandomInteger = randomInteger;
	if (character->IsFirstPerson())
	{
		OnPlayEmoteLocally();
	}
	else
	{
		OnPlayEmoteRemote();
	}
}

static UAnimInstance* GetAnimation(const USkeletalMeshComponent* mesh)
{
	return mesh ? mesh->GetAnimInstance() : nullptr;
}

float UQPEmote::PlayEmoteMontage_1P(UAnimMontage* MontageToPlay, float InPlayRate, EMontagePlayReturnType ReturnValueType,
	float InTimeToStartMontageAt, bool bStopAllMontages)
{
	UAnimInstance* const animation = mPlayerCharacter ? GetAnimation(mPlayerCharacter->GetMesh1P()) : nullptr;
	return animation
			   ? animation->Montage_Play(MontageToPlay, InPlayRate, ReturnValueType, InTimeToStartMontageAt, bStopAllMontages)
			   : 0.f;
}

float UQPEmote::PlayEmoteMontage_3P(UAnimMontage* MontageToPlay, float InPlayRate, EMontagePlayReturnType ReturnValueType,
	float InTimeToStartMontageAt, bool bStopAllMontages)
{
	UAnimInstance* const animation = mPlayerCharacter ? GetAnimation(mPlayerCharacter->GetMesh3P()) : nullptr;
	return animation
			   ? animation->Montage_Play(MontageToPlay, InPlayRate, ReturnValueType, InTimeToStartMontageAt, bStopAllMontages)
			   : 0.f;
}

void UQPEmote::PlayEmoteCameraAnim(UCameraAnimationSequence* AnimToPlay, float Scale, float Rate, float BlendInTime,
	float BlendOutTime, bool bLoop, bool bRandomStartTime, ECameraShakePlaySpace Space, FRotator CustomPlaySpace)
{
	if (AQPPlayerController* const player = mPlayerCharacter ? mPlayerCharacter->GetController<AQPPlayerController>() : nullptr)
	{
		player->ClientPlayCameraAnimationSequence(
			AnimToPlay, Scale, Rate, BlendInTime, BlendOutTime, bLoop, bRandomStartTime, Space, CustomPlaySpace);
	}
}

void UQPEmote::PlayEmoteSFX(UAkAudioEvent* event)
{
	if (mPlayerCharacter)
	{
		mPlayerCharacter->PlayEmoteSFX(event);
	}
}
