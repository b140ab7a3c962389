#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPWaterAudio.generated.h"

class APawn;
class AQPPlayerController;
class AQPWaterVolume;
class UAkAudioEvent;

/** What is heard when somebody falls in that fast or faster. */
USTRUCT(BlueprintType)
struct FPawnImpactAudio
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float MinImpactVelocity = 0.f;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> ImpactEvent;
};

/** What a kind of water sounds like. Content has a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPWaterAudio : public UObject
{
	GENERATED_BODY()
public:
	/** Null for one who is too slow to be heard. */
	UAkAudioEvent* GetImpactEvent(const APawn* pawn) const;

	UFUNCTION(BlueprintImplementableEvent)
	void OnCameraEnteredWater(AQPWaterVolume* volume, FVector location, AQPPlayerController* playerController);
	UFUNCTION(BlueprintImplementableEvent)
	void OnCameraExitedWater(AQPWaterVolume* volume, FVector exitLocation, AQPPlayerController* playerController);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPawnHitSurface(AQPWaterVolume* volume, APawn* pawn, FVector surfaceLocation);

private:
	/** The slowest first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FPawnImpactAudio> mImpactAudioMap;
};
