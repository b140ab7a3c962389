#include "Buildables/QPMaterialEffect_Build.h"

void UQPMaterialEffect_Build::SetCost(TArray<FItemAmount> cost)
{
	if (!IsRegistered())
	{
		mCost = MoveTemp(cost);
	}
}

void UQPMaterialEffect_Build::SetInstigator(AActor* instigator)
{
	if (!IsRegistered())
	{
		mInstigator = instigator;
	}
}

void UQPMaterialEffect_Build::SetSpeed(float speed)
{
	if (!IsRegistered())
	{
		mSpeed = speed;
	}
}
