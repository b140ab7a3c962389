#pragma once

#include "Framework/QPSubsystem.h"
#include "QPRadioactivitySubsystem.generated.h"

/** Works out what reaches whom from every radioactive thing. */
UCLASS()
class VARNHOLT_API AQPRadioactivitySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
