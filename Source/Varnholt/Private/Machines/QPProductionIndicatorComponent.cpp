#include "Machines/QPProductionIndicatorComponent.h"

#include "Components/MeshComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPProductionIndicatorInstanceManager.h"

void UQPProductionIndicatorComponent::OnRegister()
{
	Super::OnRegister();
	mOuterFactory = GetTypedOuter<AQPBuildableFactory>();
	if (mOuterFactory)
	{
		mMeshes = mOuterFactory->GetMainMeshes();
		UE_LOG(LogTemp, Error,
			TEXT("[%s]Legacy indicator implemented please replace with UQPProductionIndicatorInstanceComponent"),
			*mOuterFactory->GetName());
	}
	if (mMeshes.IsEmpty())
	{
		SetComponentTickEnabled(false);
	}
}

void UQPProductionIndicatorComponent::OnUnregister()
{
	mOuterFactory = nullptr;
	mMeshes.Empty();
	Super::OnUnregister();
}

void UQPProductionIndicatorComponent::TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction)
{
	Super::TickComponent(dt, tickType, tickFunction);
	if (!mOuterFactory)
	{
		return;
	}
	const EProductionStatus status = mOuterFactory->GetProductionIndicatorStatus();
	const bool isStatusNew = Exchange(mLastStatus, status) != status;
	const bool hasPower = mOuterFactory->HasPower();
	const bool isPowerNew = Exchange(mLastHasPower, hasPower) != hasPower;
	for (UMeshComponent* const mesh : mMeshes)
	{
		if (isStatusNew)
		{
			mesh->SetVectorParameterValueOnMaterials(
				TEXT("ProductionIndicator"), UQPProductionIndicatorInstanceManager::GetStatusColor(status));
		}
		if (isPowerNew)
		{
			mesh->SetScalarParameterValueOnMaterials(TEXT("Light_HasPower"), hasPower ? 1.f : 0.f);
		}
	}
}
