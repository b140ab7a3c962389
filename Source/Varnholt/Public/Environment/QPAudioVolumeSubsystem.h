#pragma once

#include "Common/QPSubsystem.h"
#include "QPAudioVolumeSubsystem.generated.h"

class AQPPlayerController;
class AQPWorldSettings;

/** Updates ambient volumes and water volumes in each frame with the position of the local player. */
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
