#pragma once

#include "AkGameObject.h"
#include "AkComponent.generated.h"

class UAkSwitchValue;

/** A source of sounds with a place, which it tells the device only when asked to. */
UCLASS()
class AKAUDIO_API UAkComponent : public UAkGameObject
{
	GENERATED_BODY()

public:
	explicit UAkComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void SetSwitch(const UAkSwitchValue* value, const FString& group, const FString& state);
	/** What is left of the event's time changes with the place in it. */
	void SeekOnEvent(UAkAudioEvent* event, float seconds, bool toNearestMarker, uint32 playingId);
	void SetMultiplePositions(const TArray<FVector>& positions, EAkMultiPositionType type);
	void SetMultiplePositions(const TArray<FTransform>& positions, EAkMultiPositionType type);

	/** The only road by which the device hears of the component's place. */
	virtual void UpdateGameObjectPosition();

	/** Empty while the component itself is the only place. */
	const TArray<FTransform>& GetMultiplePositions() const { return MultiplePositions; }

	UPROPERTY(EditAnywhere)
	float AttenuationScalingFactor = 1.f;
	/** Goes with the end of its last event. */
	UPROPERTY()
	bool bAutoDestroy = false;

protected:
	void OnRegister() override;
	void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport = ETeleportType::None) override;

private:
	TArray<FTransform> MultiplePositions;
	EAkMultiPositionType MultiplePositionsType = EAkMultiPositionType::SingleSource;
};
