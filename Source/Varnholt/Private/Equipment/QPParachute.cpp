#include "Equipment/QPParachute.h"

void AQPParachute::SetDeployed(bool isDeployed)
{
	if (mIsDeployed != isDeployed)
	{
		mIsDeployed = isDeployed;
		isDeployed ? OnDeployed() : OnDeployStop();
	}
}
