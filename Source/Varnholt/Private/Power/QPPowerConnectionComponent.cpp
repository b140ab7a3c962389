#include "Power/QPPowerConnectionComponent.h"

#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

UQPPowerConnectionComponent::UQPPowerConnectionComponent()
{
	mCircuitType = UQPPowerCircuit::StaticClass();
}

void UQPPowerConnectionComponent::OnUnregister()
{
	LeavePowerCircuit();
	Super::OnUnregister();
}

UQPPowerCircuit* UQPPowerConnectionComponent::GetPowerCircuit() const
{
	const AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	return subsystem ? Cast<UQPPowerCircuit>(subsystem->FindCircuit(mCircuitID)) : nullptr;
}

void UQPPowerConnectionComponent::SetPowerInfo(UQPPowerInfoComponent* powerInfo)
{
	check(powerInfo);
	if (mPowerInfo && mPowerInfo->IsConnected())
	{
		UE_LOG(LogPower, Log, TEXT("%s::SetPowerInfo, disconnecting old power info."), *GetName());
		mPowerInfo->SetCircuitID(INDEX_NONE);
	}
	if (powerInfo->IsConnected())
	{
		UE_LOG(LogPower, Warning,
			TEXT("%s::SetPowerInfo, new power info is already connected to circuit '%i', power might not work as expected. "
				 "Outer = '%s'."),
			*GetName(), powerInfo->GetCircuitID(), GetOuter() ? *GetOuter()->GetFullName() : TEXT("None"));
		powerInfo->SetCircuitID(INDEX_NONE);
	}
	mPowerInfo = powerInfo;
	mPowerInfo->SetCircuitID(mCircuitID);
	if (UQPPowerCircuit* const circuit = GetPowerCircuit())
	{
		UE_LOG(LogPower, Log, TEXT("%s::SetPowerInfo, marking circuit as changed."), *GetName());
		circuit->MarkAsChanged();
	}
}

void UQPPowerConnectionComponent::OnCircuitIDChanged()
{
	if (mPowerInfo)
	{
		int32 circuitID = mCircuitID;
		if (circuitID == INDEX_NONE)
		{
			// The building may still belong to a circuit through another connection.
			const UQPPowerConnectionComponent* wired = nullptr;
			GetOwner()->ForEachComponent<UQPPowerConnectionComponent>(false, [&](const UQPPowerConnectionComponent* other)
				{ wired = !wired && other->mPowerInfo == mPowerInfo && other->mCircuitID != INDEX_NONE ? other : wired; });
			if (UQPPowerCircuit* const circuit = wired ? wired->GetPowerCircuit() : nullptr)
			{
				// The building now belongs to the circuit of `wired`, which has to update its list of buildings.
				circuit->MarkAsChanged();
			}
			circuitID = wired ? wired->mCircuitID : INDEX_NONE;
		}
		mPowerInfo->SetCircuitID(circuitID);
	}
	LeavePowerCircuit();
	UQPPowerCircuit* const circuit = GetPowerCircuit();
	if (circuit)
	{
		circuit->AddListener(this);
	}
	OnCircuitHasPowerChanged(circuit && circuit->HasPower());
}

void UQPPowerConnectionComponent::LeavePowerCircuit()
{
	if (UQPPowerCircuit* const circuit = mObservedCircuit.Get())
	{
		circuit->RemoveListener(this);
	}
}

void UQPPowerConnectionComponent::OnCircuitHasPowerChanged(bool hasPower)
{
	if (Exchange(mHasPower, hasPower) != hasPower)
	{
		mOnHasPowerChanged.ExecuteIfBound(hasPower);
	}
}
