#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveInterface.h"
#include "QPDockingStationInfo.generated.h"

class AQPBuildableDockingStation;

/** What everybody knows about a truck station, however far away. */
UCLASS()
class VARNHOLT_API AQPDockingStationInfo : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
};
