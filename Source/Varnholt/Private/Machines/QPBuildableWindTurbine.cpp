#include "Machines/QPBuildableWindTurbine.h"

#include "Power/QPPowerInfoComponent.h"

void AQPBuildableWindTurbine::BeginPlay()
{
	Super::BeginPlay();
	if (mPowerInfo && HasAuthority())
	{
		mPowerInfo->SetBaseProduction(50);
	}
}
