#pragma once

#include "Framework/QPSubsystem.h"
#include "QPAudioVolumeSubsystem.generated.h"

class AQPPlayerController;
class AQPWorldSettings;

/** Tells the places with sounds, and the waters, in each frame where the player at this machine listens. */
UCLASS()
class VARNHOLT_API AQPAudioVolumeSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPAudioVolumeSubsystem();
	void Tick(float dt) override;

private:
	static void UpdateAmbientVolumes(const AQPWorldSettings& settings, const AQPPlayerController& player);
	static void UpdateWaterVolumes(const AQPWorldSettings& settings, AQPPlayerController& player);
};
