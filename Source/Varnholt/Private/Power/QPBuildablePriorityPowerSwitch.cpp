#include "Power/QPBuildablePriorityPowerSwitch.h"

#include "Engine/World.h"
#include "Net/Replication.h"
#include "Power/QPPowerCircuitGroup.h"
#include "Power/QPPriorityPowerSwitchInfo.h"

void AQPBuildablePriorityPowerSwitch::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePriorityPowerSwitch, mInfo);
	DOREPLIFETIME(AQPBuildablePriorityPowerSwitch, mPriority);
}

void AQPBuildablePriorityPowerSwitch::BeginPlay()
{
	// Adds the switch to the list of switches that players see. Switches inside a blueprint designer are not listed.
	if (HasAuthority() && !GetBlueprintDesigner())
	{
		EnsureInfoCreated();
	}
	Super::BeginPlay();
}

void AQPBuildablePriorityPowerSwitch::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && mInfo)
	{
		mInfo->Destroy();
		mInfo = nullptr;
	}
	Super::EndPlay(reason);
}

void AQPBuildablePriorityPowerSwitch::TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe)
{
	Super::TakePlaceOf(old, recipe);
	if (const AQPBuildablePriorityPowerSwitch* const other = Cast<AQPBuildablePriorityPowerSwitch>(&old))
	{
		mPriority = other->mPriority;
	}
}

void AQPBuildablePriorityPowerSwitch::EnsureInfoCreated()
{
	check(HasAuthority());
	if (!mInfo)
	{
		mInfo = GetWorld()->SpawnActorDeferred<AQPPriorityPowerSwitchInfo>(
			AQPPriorityPowerSwitchInfo::StaticClass(), GetActorTransform(), this);
		mInfo->Init(this);
		mInfo->FinishSpawning(GetActorTransform());
	}
}

void AQPBuildablePriorityPowerSwitch::AcceptCircuitGroup(UQPPowerCircuitGroup* circuitGroup)
{
	circuitGroup->RegisterPrioritySwitch(this);
}

void AQPBuildablePriorityPowerSwitch::SetPriority(int32 priority)
{
	if (priority != mPriority)
	{
		mPriority = priority;
		MarkChanged(mPriority);
		OnRep_Priority();
	}
}

void AQPBuildablePriorityPowerSwitch::OnRep_Priority()
{
	OnPriorityChanged(mPriority);
	mOnPriorityChanged.Broadcast(mPriority);
}
