#pragma once

#include "Animation/AnimInstance.h"
#include "Internationalization/Text.h"
#include "QPEmote.generated.h"

class AQPCharacterPlayer;
class UAkAudioEvent;
class UCameraAnimationSequence;
class UTexture2D;
enum class ECameraShakePlaySpace : uint8;

/**
 * A gesture. Content declares a class for each, and answers its events with animations and sounds.
 *
 * Each machine makes an object of it for every time that a character does it.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPEmote : public UObject
{
	GENERATED_BODY()
public:
	/** Null and empty without a class. */
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetEmoteIcon(TSubclassOf<UQPEmote> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetEmoteName(TSubclassOf<UQPEmote> inClass);

	/** The integer is the same on all machines. */
	void PlayEmote(AQPCharacterPlayer* character, int32 randomInteger);
	/** To whoever looks through the character's eyes. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayEmoteLocally();
	/** To everybody else. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayEmoteRemote();

	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerCharacter() const { return mPlayerCharacter; }
	/** From 0 to 1000, for gestures that look different each time. */
	UFUNCTION(BlueprintPure)
	int32 GetRandomIntegerForEmote() const { return mRandomInteger; }

	// For the events. What a montage answers, or 0 when it cannot be played.

	UFUNCTION(BlueprintCallable)
	float PlayEmoteMontage_1P(UAnimMontage* MontageToPlay, float InPlayRate = 1.f,
		EMontagePlayReturnType ReturnValueType = EMontagePlayReturnType::MontageLength, float InTimeToStartMontageAt = 0.f,
		bool bStopAllMontages = true);
	UFUNCTION(BlueprintCallable)
	float PlayEmoteMontage_3P(UAnimMontage* MontageToPlay, float InPlayRate = 1.f,
		EMontagePlayReturnType ReturnValueType = EMontagePlayReturnType::MontageLength, float InTimeToStartMontageAt = 0.f,
		bool bStopAllMontages = true);
	/** Only the player itself sees it. */
	UFUNCTION(BlueprintCallable)
	void PlayEmoteCameraAnim(UCameraAnimationSequence* AnimToPlay, float Scale, float Rate, float BlendInTime, float BlendOutTime,
		bool bLoop, bool bRandomStartTime, ECameraShakePlaySpace Space, FRotator CustomPlaySpace);
	UFUNCTION(BlueprintCallable)
	void PlayEmoteSFX(UAkAudioEvent* event);

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mEmoteName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mEmoteIcon;

private:
	UPROPERTY(Transient)
	TObjectPtr<AQPCharacterPlayer> mPlayerCharacter;
	int32 mRandomInteger = 0;
};
