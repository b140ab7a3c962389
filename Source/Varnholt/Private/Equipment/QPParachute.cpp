#include "Equipment/QPParachute.h"

void AQPParachute::UnEquip()
{
	SetDeployed(false);
	Super::UnEquip();
}

void AQPParachute::SetDeployed(bool isDeployed)
{
	if (mIsDeployed != isDeployed)
	{
		mIsDeployed = isDeployed;
		isDeployed ? OnDeployed() : OnDeployStop();
	}
}
