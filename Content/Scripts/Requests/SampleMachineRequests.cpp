#include "SampleMachineRequests.h"

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Engine/World.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDroneStationInfo.h"

void USampleMachineRequests::Server_SetRecipe_Implementation(AQPBuildableManufacturer* machine, TSubclassOf<UQPRecipe> recipe)
{
	if (HasOpen(machine))
	{
		machine->ChangeRecipeFor(GetOwnerPlayerCharacter(), recipe);
	}
}

void USampleMachineRequests::Server_SetClock_Implementation(AQPBuildableFactory* machine, float clock)
{
	if (HasOpen(machine) && machine->GetCanChangePotential())
	{
		machine->SetPendingPotential(clock);
	}
}

void USampleMachineRequests::Server_SetBoost_Implementation(AQPBuildableFactory* machine, float boost)
{
	if (HasOpen(machine) && machine->CanChangeProductionBoost())
	{
		machine->SetPendingProductionBoost(boost);
	}
}

void USampleMachineRequests::Server_SetPaused_Implementation(AQPBuildableFactory* machine, bool isPaused)
{
	if (HasOpen(machine))
	{
		machine->SetIsProductionPaused(isPaused);
	}
}

void USampleMachineRequests::Server_SetSwitchOn_Implementation(AQPBuildableCircuitSwitch* powerSwitch, bool isOn)
{
	if (HasOpen(powerSwitch))
	{
		powerSwitch->SetSwitchOn(isOn);
	}
}

void USampleMachineRequests::Server_SetPriority_Implementation(AQPBuildablePriorityPowerSwitch* powerSwitch, int32 priority)
{
	if (HasOpen(powerSwitch))
	{
		powerSwitch->SetPriority(FMath::Clamp(priority, 0, LowestPriority));
	}
}

void USampleMachineRequests::Server_SetTurnOn_Implementation(AQPBuildablePriorityPowerSwitch* powerSwitch, bool isOn)
{
	if (HasOpen(powerSwitch) && powerSwitch->GetPriority() > 0)
	{
		AQPCircuitSubsystem::Get(GetWorld())->PowerCircuit_SetPrioritySwitchGroupOn(powerSwitch->GetPriority(), isOn);
	}
}

static int32 FindSortRule(const AQPBuildableSplitterSmart& sorter, const FSplitterSortRule& rule)
{
	const auto isSame = [&rule](const FSplitterSortRule& other)
	{ return other.ItemClass == rule.ItemClass && other.OutputIndex == rule.OutputIndex; };
	return sorter.GetSortRules().IndexOfByPredicate(isSame);
}

void USampleMachineRequests::Server_AddSortRule_Implementation(AQPBuildableSplitterSmart* sorter, const FSplitterSortRule& rule)
{
	// Ignores a rule that exists, because the player may have pressed the button twice.
	if (HasOpen(sorter) && FindSortRule(*sorter, rule) == INDEX_NONE)
	{
		sorter->AddSortRule(rule);
	}
}

void USampleMachineRequests::Server_RemoveSortRule_Implementation(
	AQPBuildableSplitterSmart* sorter, const FSplitterSortRule& rule)
{
	const int32 index = HasOpen(sorter) ? FindSortRule(*sorter, rule) : INDEX_NONE;
	if (index != INDEX_NONE)
	{
		sorter->RemoveSortRuleAt(index);
	}
}

void USampleMachineRequests::Server_SetFlowLimit_Implementation(AQPBuildablePipelinePump* pump, float limit)
{
	if (HasOpen(pump))
	{
		pump->SetUserFlowLimit(limit);
	}
}

void USampleMachineRequests::Server_Flush_Implementation(bool isWholeNetwork)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	AActor* const building = GetOpened();
	if (!pipes || !building || !Cast<IQPFluidIntegrantInterface>(building))
	{
		return;
	}
	if (isWholeNetwork)
	{
		pipes->FlushPipeNetworkFromIntegrant(building);
	}
	else
	{
		pipes->FlushIntegrant(building);
	}
}

AActor* USampleMachineRequests::FindNamed(AActor* thing)
{
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(thing);
	const AQPBuildableDroneStation* const port = Cast<AQPBuildableDroneStation>(thing);
	AActor* const named = station ? station->GetInfo() : port ? static_cast<AActor*>(port->GetInfo()) : thing;
	return named && named->Implements<UQPBuildingTagInterface>() ? named : nullptr;
}

void USampleMachineRequests::Server_SetName_Implementation(AActor* thing, const FString& name)
{
	AActor* const named = HasOpen(thing) ? FindNamed(thing) : nullptr;
	if (named)
	{
		const FString tidy = TidyName(name);
		IQPBuildingTagInterface::Execute_SetHasBuildingTag(named, !tidy.IsEmpty());
		IQPBuildingTagInterface::Execute_SetBuildingTag(named, tidy);
	}
}

void USampleMachineRequests::Server_ResetFuse_Implementation()
{
	const AActor* const building = GetOpened();
	if (!building)
	{
		return;
	}
	building->ForEachComponent<UQPPowerConnectionComponent>(false,
		[this](const UQPPowerConnectionComponent* connection)
		{
			if (UQPPowerCircuit* const circuit = connection->GetPowerCircuit())
			{
				circuit->ResetFuse(GetOwnerPlayerController());
			}
		});
}
