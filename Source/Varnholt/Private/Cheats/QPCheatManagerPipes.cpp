// Cheats for fluids. They run between the ticks in which worker threads simulate the networks.

#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"
#include "VarnholtLog.h"

namespace
{
	/** Changes all fluid boxes, and rebuilds their networks. */
	template <typename Function>
	void ChangeBoxes(const UWorld* world, Function&& change)
	{
		for (AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(world))
		{
			for (IQPFluidIntegrantInterface* const integrant : network->GetFluidIntegrants())
			{
				change(*integrant, *integrant->GetFluidBox());
			}
			network->MarkForFullRebuild();
		}
	}

	/** Ignores infinite values and NaN, because they would spread through all pipes and into saves. */
	template <typename Function>
	void ChangeNetworks(const UWorld* world, float value, Function&& change)
	{
		for (AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(world))
		{
			if (FMath::IsFinite(value))
			{
				change(*network);
			}
		}
	}
}

// Fluid in the pipes

void UQPCheatManager::Server_Pipe_EmptyAll_Implementation()
{
	for (const AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(GetWorld()))
	{
		for (IQPFluidIntegrantInterface* const integrant : network->GetFluidIntegrants())
		{
			integrant->GetFluidBox()->Content = integrant->GetFluidBox()->ContentBelowPrecision = 0.f;
		}
	}
}

void UQPCheatManager::Server_Pipe_FillFirstInEachNetwork_Implementation()
{
	for (const AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(GetWorld()))
	{
		if (IQPFluidIntegrantInterface* const first = network->GetFirstFluidIntegrant())
		{
			FFluidBox& box = *first->GetFluidBox();
			box.Content = (box.MaxOverfillPct + 1.f) * box.MaxContent;
		}
	}
}

void UQPCheatManager::Server_Pipe_ResetAll_Implementation()
{
	ChangeBoxes(GetWorld(), [](IQPFluidIntegrantInterface&, FFluidBox& box) { box.Reset(); });
}

// What the player aims at

IQPFluidIntegrantInterface* UQPCheatManager::GetOuterPlayerAimedAtFluidInterface() const
{
	FVector place;
	const AActor* const actor = GetOuterPlayersAimedAtActor(place);
	IQPFluidIntegrantInterface* nearest = nullptr;
	double nearestDistance = TNumericLimits<double>::Max();
	if (actor)
	{
		actor->ForEachComponent<UQPPipeConnectionComponent>(false,
			[&](const UQPPipeConnectionComponent* connection)
			{
				const double distance = FVector::DistSquared(connection->GetConnectorLocation(), place);
				if (connection->GetFluidIntegrant() && distance < nearestDistance)
				{
					nearest = connection->GetFluidIntegrant();
					nearestDistance = distance;
				}
			});
	}
	return nearest;
}

void UQPCheatManager::Pipe_AddSelectedNetworkToDisplayDebugList()
{
	const IQPFluidIntegrantInterface* const integrant = Cast<IQPFluidIntegrantInterface>(GetOuterPlayersUseActor());
	const FPipeConnections connections = integrant ? integrant->GetPipeConnections() : FPipeConnections();
	const int32 network = connections.IsEmpty() ? INDEX_NONE : connections[0]->GetPipeNetworkID();
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && pipes->FindPipeNetwork(network))
	{
		pipes->Debug_AddToDisplayDebugList(network);
		UE_LOG(LogCheatManager, Log, TEXT("Pipe network '%i' added to display debug list."), network);
	}
}

void UQPCheatManager::Pipe_ClearDisplayDebugList()
{
	if (AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld()))
	{
		pipes->Debug_ClearDisplayDebugList();
	}
}

void UQPCheatManager::Pipe_EnableProbingOnAimedIntegrant()
{
	IQPFluidIntegrantInterface* const integrant = GetOuterPlayerAimedAtFluidInterface();
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (integrant && pipes)
	{
		pipes->Debug_AddProbedFluidIntegrant(integrant);
	}
}

void UQPCheatManager::Pipe_DisableProbingOnAimedIntegrant()
{
	IQPFluidIntegrantInterface* const integrant = GetOuterPlayerAimedAtFluidInterface();
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (integrant && pipes)
	{
		pipes->Debug_RemoveProbedFluidIntegrant(integrant);
	}
}

void UQPCheatManager::Pipe_ClearProbingOnAllPipe()
{
	if (AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld()))
	{
		pipes->Debug_ClearProbedFluidIntegrants();
		UE_LOG(LogCheatManager, Log, TEXT("Clearing all probes."));
	}
}

void UQPCheatManager::Pipe_SetVerboseLoggingOnAimedFluidBox(bool enabled)
{
	if (IQPFluidIntegrantInterface* const integrant = GetOuterPlayerAimedAtFluidInterface())
	{
		integrant->GetFluidBox()->DebugLogFlow = enabled;
	}
}

// Properties of fluids

void UQPCheatManager::Pipe_TweakGravity(float gravity)
{
	ChangeNetworks(GetWorld(), gravity, [gravity](AQPPipeNetwork& network) { network.Debug_SetGravity(gravity); });
}

void UQPCheatManager::Pipe_TweakFluidFriction(float fluidFriction)
{
	ChangeNetworks(
		GetWorld(), fluidFriction, [fluidFriction](AQPPipeNetwork& network) { network.Debug_SetFluidFriction(fluidFriction); });
}

void UQPCheatManager::Pipe_TweakFluidDensity(float fluidDensity)
{
	ChangeNetworks(
		GetWorld(), fluidDensity, [fluidDensity](AQPPipeNetwork& network) { network.Debug_SetFluidDensity(fluidDensity); });
}

void UQPCheatManager::Pipe_TweakFluidViscosity(float fluidViscosity)
{
	ChangeNetworks(GetWorld(), fluidViscosity,
		[fluidViscosity](AQPPipeNetwork& network) { network.Debug_SetFluidViscosity(fluidViscosity); });
}

void UQPCheatManager::Pipe_TweakPressureLoss(float pressureLoss)
{
	if (FMath::IsFinite(pressureLoss))
	{
		FFluidBox::PRESSURE_LOSS = pressureLoss;
	}
}

// Capacity and maximum flow

void UQPCheatManager::Pipe_TweakMaximumFlow(float rate)
{
	if (FMath::IsFinite(rate))
	{
		ChangeBoxes(GetWorld(), [rate](IQPFluidIntegrantInterface&, FFluidBox& box) { box.FlowLimit = rate; });
	}
}

void UQPCheatManager::Pipe_TweakMinimumMaxContent(float minimumMaxContent, bool keepRelativeContent)
{
	constexpr float Most = 1'000'000.f;
	if (!FMath::IsFinite(minimumMaxContent) || minimumMaxContent > Most)
	{
		return;
	}
	ChangeBoxes(GetWorld(),
		[&](IQPFluidIntegrantInterface& integrant, FFluidBox& box)
		{
			if (box.MaxContent >= minimumMaxContent)
			{
				return;
			}
			const UObject* const owner = Cast<UObject>(&integrant);
			UE_LOG(LogCheatManager, Log, TEXT("Content for '%s' updated from %.2f to %.2f m3."), *GetPathNameSafe(owner),
				box.MaxContent, minimumMaxContent);
			const float share = box.MaxContent > 0.f ? box.GetFillFraction() : 0.f;
			box.MaxContent = minimumMaxContent;
			if (keepRelativeContent)
			{
				box.Content = FMath::Min(share, 1.f + box.MaxOverfillPct) * minimumMaxContent;
			}
		});
}

void UQPCheatManager::Pipe_TweakOverfill(float maxOverfillPct, float maxOverfillForPressure)
{
	// Fluid boxes with a MaxOverfillPct up to `Least` cannot be overfilled, and are ignored. `LeastSet` keeps all others above this limit.
	constexpr float Least = 0.1f;
	constexpr float LeastSet = 0.1001f;
	constexpr float Most = 100.f;
	if (!FMath::IsFinite(maxOverfillPct) || !FMath::IsFinite(maxOverfillForPressure))
	{
		return;
	}
	FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT = maxOverfillForPressure;
	ChangeBoxes(GetWorld(),
		[maxOverfillPct](IQPFluidIntegrantInterface&, FFluidBox& box)
		{
			if (box.MaxOverfillPct > Least)
			{
				box.MaxOverfillPct = FMath::Clamp(maxOverfillPct, LeastSet, Most);
			}
		});
}

// Logging

void UQPCheatManager::Pipe_PrintTweakables()
{
	for (const AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(GetWorld()))
	{
		UE_LOG(LogCheatManager, Log, TEXT("Network '%i': Gravity: %.2f, Friction: %.2f, Density: %.2f, Viscosity: %.2f"),
			network->GetPipeNetworkID(), network->Debug_GetGravity(), network->Debug_GetFluidFriction(),
			network->Debug_GetFluidDensity(), network->Debug_GetFluidViscosity());
	}
	UE_LOG(LogCheatManager, Log, TEXT("Global: Pressure loss: %.2f"), FFluidBox::PRESSURE_LOSS);
}

void UQPCheatManager::Pipe_PrintMinSizes()
{
	const float longestStep = GetDefault<UQPFactoryTickSettings>()->mMaxFactoryDeltaTime;
	for (const AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(GetWorld()))
	{
		IQPFluidIntegrantInterface* smallest = nullptr;
		for (IQPFluidIntegrantInterface* const integrant : network->GetFluidIntegrants())
		{
			if (!smallest || integrant->GetFluidBox()->MaxContent < smallest->GetFluidBox()->MaxContent)
			{
				smallest = integrant;
			}
		}
		if (!smallest)
		{
			continue;
		}
		const FFluidBox& box = *smallest->GetFluidBox();
		const FString name = GetFullNameSafe(Cast<UObject>(smallest));
		const float overfill = box.MaxContent * box.MaxOverfillPct;
		const float withoutPressure = (1.f - FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT) * overfill;
		const float perStep = box.FlowLimit * longestStep;
		UE_LOG(LogCheatManager, Log,
			TEXT("Maximum values for '%s', Content: %.2f m3, Overfill: %.2f m3, Overfill (Non Pressurized): %.2f m3, Flow: %.2f "
				 "m3/s, Content per frame: %.2f m3"),
			*name, box.MaxContent, overfill, withoutPressure, box.FlowLimit, perStep);
		UE_CLOG(perStep > withoutPressure, LogCheatManager, Warning,
			TEXT("Fluid integrant '%s', may not support maximum flow rate a lower delta times."), *name);
	}
}
