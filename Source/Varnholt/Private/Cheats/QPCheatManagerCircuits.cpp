#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "VarnholtLog.h"

void UQPCheatManager::Circuit_DumpCircuitsToLog()
{
	if (const AQPCircuitSubsystem* const circuits = AQPCircuitSubsystem::Get(GetWorld()))
	{
		circuits->Debug_DumpCircuitsToLog();
	}
}

void UQPCheatManager::Server_Circuit_RebuildAll_Implementation()
{
	if (AQPCircuitSubsystem* const circuits = AQPCircuitSubsystem::Get(GetWorld()))
	{
		circuits->Debug_RebuildAll();
	}
}

void UQPCheatManager::Server_Circuit_ResetFuses_Implementation()
{
	constexpr int32 NumCircuits = 100;
	const AQPCircuitSubsystem* const circuits = AQPCircuitSubsystem::Get(GetWorld());
	for (int32 id = 0; circuits && id < NumCircuits; ++id)
	{
		if (UQPPowerCircuit* const circuit = Cast<UQPPowerCircuit>(circuits->FindCircuit(id)))
		{
			circuit->ResetFuse(nullptr);
		}
	}
}

void UQPCheatManager::Circuit_Bug_InsertDupeComponentIntoAnotherCircuit(int32 source, int32 target)
{
	AQPCircuitSubsystem* const circuits = AQPCircuitSubsystem::Get(GetWorld());
	if (circuits && circuits->Debug_InsertDupe(source, target))
	{
		UE_LOG(LogCircuit, Log, TEXT("Dupe added successfully."));
	}
	else
	{
		UE_LOG(LogCircuit, Warning, TEXT("Failed to add dupe."));
	}
}
