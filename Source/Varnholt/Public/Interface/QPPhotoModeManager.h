#pragma once

#include "Framework/QPSubsystem.h"
#include "QPPhotoModeManager.generated.h"

/** Holds the camera and the settings of the photo mode. */
UCLASS()
class VARNHOLT_API AQPPhotoModeManager : public AQPSubsystem
{
	GENERATED_BODY()
};
