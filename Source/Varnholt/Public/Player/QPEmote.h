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
 * An emote, for example a gesture. The game content has a subclass for each emote, which implements the events with animations and sounds.
 *
 * Each computer creates a new object each time a character plays the emote.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPEmote : public UObject
{
	GENERATED_BODY()
public:
	/** Icon and name of an emote. Null and empty if inClass is null. */
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetEmoteIcon(TSubclassOf<UQPEmote> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetEmoteName(TSubclassOf<UQPEmote> inClass);

	/** @param randomInteger   lets Blueprint classes choose the same random variant on the server and all clients */
	void PlayEmote(AQPCharacterPlayer* character, int32 randomInteger);
	/** Called if the character is seen in first person. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayEmoteLocally();
	/** Called if the character is seen in third person. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayEmoteRemote();

	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerCharacter() const { return mPlayerCharacter; }
	/** Random number from 0 to 1000, for emotes that have several variants. */
	UFUNCTION(BlueprintPure)
	int32 GetRandomIntegerForEmote() const { return mRandomInteger; }

	// Functions that play montages, for OnPlayEmoteLocally and OnPlayEmoteRemote. Return the result of UAnimInstance::Montage_Play, or 0 on
	// failure.

	UFUNCTION(BlueprintCallable)
	float PlayEmoteMontage_1P(UAnimMontage* MontageToPlay, float InPlayRate = 1.f,
		EMontagePlayReturnType ReturnValueType = EMontagePlayReturnType::MontageLength, float InTimeToStartMontageAt = 0.f,
		bool bStopAllMontages = true);
	UFUNCTION(BlueprintCallable)
	float PlayEmoteMontage_3P(UAnimMontage* MontageToPlay, float InPlayRate = 1.f,
		EMontagePlayReturnType ReturnValueType = EMontagePlayReturnType::MontageLength, float InTimeToStartMontageAt = 0.f,
		bool bStopAllMontages = true);
	/** Only affects the player's own camera. */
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
