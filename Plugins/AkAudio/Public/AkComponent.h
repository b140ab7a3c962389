#pragma once

#include "AkGameObject.h"
#include "AkComponent.generated.h"

class UAkSwitchValue;

/** A sound source with a location. Its sounds follow the component when it moves. */
UCLASS()
class AKAUDIO_API UAkComponent : public UAkGameObject
{
	GENERATED_BODY()

public:
	explicit UAkComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void SetSwitch(const UAkSwitchValue* value, const FString& group, const FString& state);
	/** Changes the position inside a playing event, and with it the remaining time. */
	void SeekOnEvent(UAkAudioEvent* event, float seconds, bool toNearestMarker, uint32 playingId);
	void SetMultiplePositions(const TArray<FVector>& positions, EAkMultiPositionType type);
	void SetMultiplePositions(const TArray<FTransform>& positions, EAkMultiPositionType type);

	/** Sends the component's current location to the sound device. Called whenever the component has moved. */
	virtual void UpdateGameObjectPosition();

	/** Empty if the component itself is the only position. */
	const TArray<FTransform>& GetMultiplePositions() const { return MultiplePositions; }

	UPROPERTY(EditAnywhere)
	float AttenuationScalingFactor = 1.f;
	/** True to destroy the component when its last sound has ended. */
	UPROPERTY()
	bool bAutoDestroy = false;

protected:
	void OnRegister() override;
	void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport = ETeleportType::None) override;

private:
	TArray<FTransform> MultiplePositions;
	EAkMultiPositionType MultiplePositionsType = EAkMultiPositionType::SingleSource;
};
