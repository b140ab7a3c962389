#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPWaterAudio.generated.h"

class APawn;
class AQPPlayerController;
class AQPWaterVolume;
class UAkAudioEvent;

/** Sound for falling into water at this speed or faster. */
USTRUCT(BlueprintType)
struct FPawnImpactAudio
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float MinImpactVelocity = 0.f;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> ImpactEvent;
};

/** Sounds of one kind of water. Each kind has a class in the game's `Content` folder. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPWaterAudio : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the sound for the pawn's falling speed. Null if the pawn is too slow to make a sound. */
	UAkAudioEvent* GetImpactEvent(const APawn* pawn) const;

	UFUNCTION(BlueprintImplementableEvent)
	void OnCameraEnteredWater(AQPWaterVolume* volume, FVector location, AQPPlayerController* playerController);
	UFUNCTION(BlueprintImplementableEvent)
	void OnCameraExitedWater(AQPWaterVolume* volume, FVector exitLocation, AQPPlayerController* playerController);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPawnHitSurface(AQPWaterVolume* volume, APawn* pawn, FVector surfaceLocation);

private:
	/** Has to be sorted by MinImpactVelocity, lowest value first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FPawnImpactAudio> mImpactAudioMap;
};
