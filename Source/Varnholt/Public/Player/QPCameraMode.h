#pragma once

#include "CoreMinimal.h"
#include "QPCameraMode.generated.h"

UENUM(BlueprintType)
enum class ECameraMode : uint8
{
	ECM_None,
	ECM_FirstPerson,
	ECM_ThirdPerson
};
