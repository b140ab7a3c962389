#include "Pipes/QPPipeSubsystem.h"

#include "Async/ParallelFor.h"
#include "Engine/World.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "Framework/QPFreeID.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<int32> UseParallelPipeSimulation(TEXT("t.UseParallelPipeSimulation"), 1,
	TEXT("ZRT: Enable / Disable All Pipe Simulation Parallelization\n"), ECVF_RenderThreadSafe | ECVF_Scalability);

AQPPipeSubsystem::AQPPipeSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
}

AQPPipeSubsystem* AQPPipeSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetPipeSubsystem() : nullptr;
}

AQPPipeSubsystem* AQPPipeSubsystem::GetPipeSubsystem(UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetPipeSubsystem() : nullptr;
}

void AQPPipeSubsystem::Tick(float deltaTime)
{
	Super::Tick(deltaTime);
	if (!HasAuthority())
	{
		return;
	}
	if (!mLoadedIntegrants.IsEmpty())
	{
		AdoptOrphans();
	}
	TArray<int32> changed;
	for (const auto& [id, network] : mNetworks)
	{
		if (network->NeedFullRebuild())
		{
			changed.Add(id);
		}
	}
	UE_CLOG(!changed.IsEmpty(), LogPipes, Log, TEXT("Tick, rebuilding %i pipe networks."), changed.Num());
	while (!changed.IsEmpty())
	{
		RebuildPipeNetwork(changed.Pop());
	}
	SettleFluidRequests();
	SimulatePipeNetworks(deltaTime);
	Debug_ProbeIntegrants();
}

void AQPPipeSubsystem::SimulatePipeNetworks(float deltaSeconds)
{
	mSimulatedNetworks.Reset();
	for (const auto& [id, network] : mNetworks)
	{
		network->PrepareSimulation();
		if (network->ShouldRunSimulation())
		{
			mSimulatedNetworks.Add(network);
		}
	}
	// Divides the frame into the same steps as the factory tick, so that pipes and machines stay in sync.
	const FFactorySteps steps = UQPFactoryTickSettings::CutTime(deltaSeconds);
	const bool isWatched =
		!mProbedFluidIntegrants.IsEmpty() || GFrameCounter < mUnwatchedFrame || UE_LOG_ACTIVE(LogPipes, Verbose);
	ParallelFor(
		TEXT("ParallelFor Task"), mSimulatedNetworks.Num(), 1,
		[&](int32 index)
		{
			for (int32 count = 0; count < steps.Count; ++count)
			{
				mSimulatedNetworks[index]->UpdateSimulation(steps.GetLength(), isWatched);
			}
		},
		UseParallelPipeSimulation.GetValueOnGameThread() ? EParallelForFlags::Unbalanced : EParallelForFlags::ForceSingleThread);
}

// Networks

AQPPipeNetwork* AQPPipeSubsystem::CreatePipeNetwork()
{
	const int32 id = TakeFreeID(mIDCounter, mNetworks);
	UE_LOG(LogPipes, Log, TEXT("CreatePipeNetwork, creating network '%i'."), id);
	AQPPipeNetwork* const network =
		GetWorld()->SpawnActorDeferred<AQPPipeNetwork>(AQPPipeNetwork::StaticClass(), FTransform::Identity);
	check(network);
	network->SetPipeNetworkID(id);
	network->FinishSpawning(FTransform::Identity);
	return network;
}

void AQPPipeSubsystem::RegisterPipeNetwork(AQPPipeNetwork* network)
{
	const AQPPipeNetwork* const other = FindPipeNetwork(network->GetPipeNetworkID());
	// A network from a damaged save may have no ID.
	const bool needsID = network->GetPipeNetworkID() == INDEX_NONE || (other && other != network);
	if (needsID && HasAuthority())
	{
		const int32 id = TakeFreeID(mIDCounter, mNetworks);
		UE_LOG(LogPipes, Warning,
			TEXT("RegisterPipeNetwork, Pipe network registered twice or duplicate id '%i', generating a new one '%i'."),
			network->GetPipeNetworkID(), id);
		network->SetPipeNetworkID(id);
	}
	checkf(network->GetPipeNetworkID() != INDEX_NONE, TEXT("Must assign a pipe network id before registering."));
	UE_LOG(LogPipes, Log, TEXT("RegisterPipeNetwork, registering network '%i' with %i initial integrants."),
		network->GetPipeNetworkID(), network->NumFluidIntegrants());
	mNetworks.Add(network->GetPipeNetworkID(), network);
}

void AQPPipeSubsystem::UnregisterPipeNetwork(AQPPipeNetwork* network)
{
	if (!network)
	{
		UE_LOG(LogPipes, Warning, TEXT("UnregisterPipeNetwork, network is null."));
		return;
	}
	UE_LOG(LogPipes, Log, TEXT("UnregisterPipeNetwork, unregistering network '%i'."), network->GetPipeNetworkID());
	mNetworks.Remove(network->GetPipeNetworkID());
}

void AQPPipeSubsystem::RemovePipeNetwork(int32 networkID)
{
	AQPPipeNetwork* const network = FindPipeNetwork(networkID);
	if (!network)
	{
		UE_LOG(LogPipes, Warning, TEXT("RemovePipeNetwork, network '%i' could not be found."), networkID);
		return;
	}
	check(network->NumFluidIntegrants() == 0);
	network->Destroy();
	UE_LOG(LogPipes, Log, TEXT("RemovePipeNetwork, network '%i' removed."), networkID);
}

AQPPipeNetwork* AQPPipeSubsystem::FindPipeNetwork(int32 networkID) const
{
	return mNetworks.FindRef(networkID);
}

void AQPPipeSubsystem::RegisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	UE_LOG(LogPipes, Log, TEXT("RegisterFluidIntegrant, adding '%s'."), *GetFullNameSafe(Cast<UObject>(fluidIntegrant)));
	const FPipeConnections connections = fluidIntegrant->GetPipeConnections();
	if (connections[0]->GetPipeNetworkID() != INDEX_NONE)
	{
		mLoadedIntegrants.Add(Cast<UObject>(fluidIntegrant));
		return;
	}
	for (const UQPPipeConnectionComponent* const connection : connections)
	{
		const UQPPipeConnectionComponent* const other = connection->GetPipeConnection();
		// In a damaged save, the network of `other` may be missing, too.
		if (other && FindPipeNetwork(other->GetPipeNetworkID()))
		{
			AddFluidIntegrantToNetwork(fluidIntegrant, other->GetPipeNetworkID());
		}
	}
	if (connections[0]->GetPipeNetworkID() == INDEX_NONE)
	{
		AddFluidIntegrantToNetwork(fluidIntegrant, CreatePipeNetwork()->GetPipeNetworkID());
	}
}

void AQPPipeSubsystem::AdoptOrphans()
{
	for (const TWeakObjectPtr<UObject>& object : Exchange(mLoadedIntegrants, {}))
	{
		IQPFluidIntegrantInterface* const integrant = Cast<IQPFluidIntegrantInterface>(object.Get());
		if (integrant && !FindPipeNetwork(integrant->GetPipeConnections()[0]->GetPipeNetworkID()))
		{
			AQPPipeNetwork::SetNetworkOf(integrant, INDEX_NONE);
			RegisterFluidIntegrant(integrant);
		}
	}
}

void AQPPipeSubsystem::UnregisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	UE_LOG(LogPipes, Log, TEXT("UnregisterFluidIntegrant, removing '%s'."), *GetFullNameSafe(Cast<UObject>(fluidIntegrant)));
	const FPipeConnections connections = fluidIntegrant->GetPipeConnections();
	const int32 networkID = connections.IsEmpty() ? INDEX_NONE : connections[0]->GetPipeNetworkID();
	if (networkID == INDEX_NONE)
	{
		return;
	}
	if (AQPPipeNetwork* const network = FindPipeNetwork(networkID))
	{
		network->RemoveFluidIntegrant(fluidIntegrant);
	}
	else
	{
		UE_LOG(LogPipes, Warning, TEXT("RemoveFluidIntegrant, failed to remove '%s' from network '%i', network not found."),
			*GetNameSafe(Cast<UObject>(fluidIntegrant)), networkID);
	}
}

void AQPPipeSubsystem::AddFluidIntegrantToNetwork(IQPFluidIntegrantInterface* fluidIntegrant, int32 networkID)
{
	check(fluidIntegrant && networkID != INDEX_NONE);
	const int32 present = fluidIntegrant->GetPipeConnections()[0]->GetPipeNetworkID();
	if (present == INDEX_NONE)
	{
		AQPPipeNetwork* const network = FindPipeNetwork(networkID);
		check(network);
		network->AddFluidIntegrant(fluidIntegrant);
	}
	else if (present != networkID)
	{
		MergePipeNetworks(present, networkID);
	}
}

void AQPPipeSubsystem::MergePipeNetworks(int32 first, int32 second)
{
	check(first != INDEX_NONE && second != INDEX_NONE && first != second);
	AQPPipeNetwork* target = FindPipeNetwork(first);
	AQPPipeNetwork* source = FindPipeNetwork(second);
	if (!target || !source)
	{
		const auto describe = [](const AQPPipeNetwork* network)
		{ return network ? FString::FromInt(network->GetPipeNetworkID()) : FString(TEXT("nullptr")); };
		UE_LOG(LogPipes, Warning,
			TEXT("MergePipeNetworks failed, one or more networks were not found. Target '%s', source '%s'."), *describe(target),
			*describe(source));
		return;
	}
	// Always moves the elements of the smaller network, because this takes less time.
	if (source->NumFluidIntegrants() > target->NumFluidIntegrants())
	{
		Swap(target, source);
	}
	UE_LOG(LogPipes, Log, TEXT("MergePipeNetworks, merging network '%i' (source) into '%i' (target)."),
		source->GetPipeNetworkID(), target->GetPipeNetworkID());
	target->MergeNetworks(source);
}

void AQPPipeSubsystem::RebuildPipeNetwork(int32 networkID)
{
	AQPPipeNetwork* const network = FindPipeNetwork(networkID);
	if (GetWorld()->bIsTearingDown || !network)
	{
		return;
	}
	UE_LOG(LogPipes, Log, TEXT("Tick, rebuilding network '%i' with %i integrants."), networkID, network->NumFluidIntegrants());
	TArray<const UQPPipeConnectionComponent*> borders;
	TArray<FJoinedIntegrants> parts = FindJoinedParts(*network, borders);
	if (parts.IsEmpty())
	{
		// All fluid integrants were removed, or merged into another network.
		RemovePipeNetwork(networkID);
		return;
	}
	for (int32 index = 0; index < parts.Num() - 1; ++index)
	{
		AQPPipeNetwork* const heir = CreatePipeNetwork();
		UE_LOG(LogPipes, Log, TEXT("Tick, break out %i integrants to a new network '%i'."), parts[index].Num(),
			heir->GetPipeNetworkID());
		heir->TryPropagateFluidDescriptorFrom(network);
		heir->SetFluidIntegrants(MoveTemp(parts[index]));
	}
	network->SetFluidIntegrants(MoveTemp(parts.Last()));
	for (const UQPPipeConnectionComponent* const border : borders)
	{
		AddFluidIntegrantToNetwork(border->GetFluidIntegrant(), border->GetPipeConnection()->GetPipeNetworkID());
	}
}

TArray<AQPPipeSubsystem::FJoinedIntegrants> AQPPipeSubsystem::FindJoinedParts(
	const AQPPipeNetwork& network, TArray<const UQPPipeConnectionComponent*>& out_borders)
{
	const auto isInOtherNetwork = [&](const UQPPipeConnectionComponent& connection)
	{
		const int32 id = connection.GetPipeNetworkID();
		const AQPPipeNetwork* const other = id == network.GetPipeNetworkID() ? nullptr : FindPipeNetwork(id);
		// In a damaged save, the list of a network may lack some of its pipes.
		return other && other->GetFluidIntegrants().Contains(connection.GetFluidIntegrant());
	};
	++mWalk;
	TArray<FJoinedIntegrants> parts;
	TArray<IQPFluidIntegrantInterface*> stack;
	// The first pass starts at the ends of pipelines. The second pass finds closed loops.
	for (const bool fromEnds : {true, false})
	{
		for (IQPFluidIntegrantInterface* const start : network.GetFluidIntegrants())
		{
			if (start->GetFluidBox()->LastWalk == mWalk || (fromEnds && !AQPPipeNetwork::IsEndOfLine(*start)))
			{
				continue;
			}
			FJoinedIntegrants& part = parts.AddDefaulted_GetRef();
			stack.Add(start);
			while (!stack.IsEmpty())
			{
				IQPFluidIntegrantInterface* const integrant = stack.Pop();
				if (Exchange(integrant->GetFluidBox()->LastWalk, mWalk) == mWalk)
				{
					continue;
				}
				part.Add(integrant);
				for (const UQPPipeConnectionComponent* const connection : integrant->GetPipeConnections())
				{
					const UQPPipeConnectionComponent* const other = connection->GetPipeConnection();
					// A connection that was added by a damaged save has no integrant.
					if (!other || !other->HasFluidIntegrant() || !connection->HasFluidIntegrant() ||
						other->GetFluidIntegrant()->GetFluidBox()->LastWalk == mWalk)
					{
						continue;
					}
					if (isInOtherNetwork(*other))
					{
						out_borders.Add(connection);
					}
					else
					{
						stack.Add(other->GetFluidIntegrant());
					}
				}
			}
		}
	}
	return parts;
}

// Fluids

void AQPPipeSubsystem::TrySetNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor)
{
	if (AQPPipeNetwork* const network = FindPipeNetwork(networkID))
	{
		network->TrySetFluidDescriptor(fluidDescriptor);
	}
}

void AQPPipeSubsystem::RequestNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor)
{
	mFluidRequests.Enqueue({networkID, fluidDescriptor});
}

void AQPPipeSubsystem::SettleFluidRequests()
{
	TMap<int32, TSubclassOf<UQPItemDescriptor>> wanted;
	FFluidRequest request;
	while (mFluidRequests.Dequeue(request))
	{
		TSubclassOf<UQPItemDescriptor>& fluid = wanted.FindOrAdd(request.NetworkID);
		if (!fluid || request.Fluid->GetPathName() < fluid->GetPathName())
		{
			fluid = request.Fluid;
		}
	}
	for (const auto& [id, fluid] : wanted)
	{
		const AQPPipeNetwork* const network = FindPipeNetwork(id);
		if (network && !network->GetComingFluidDescriptor())
		{
			TrySetNetworkFluidDescriptor(id, fluid);
		}
	}
}

IQPFluidIntegrantInterface* AQPPipeSubsystem::FindIntegrant(AActor* actor, const TCHAR* attempt) const
{
	if (!HasAuthority() || !IsValid(actor))
	{
		return nullptr;
	}
	IQPFluidIntegrantInterface* const integrant = Cast<IQPFluidIntegrantInterface>(actor);
	UE_CLOG(!integrant, LogPipes, Warning,
		TEXT("Attempt to %s on Actor { %s } failed! Does not implement IQPFluidIntegrantInterface!"), attempt, *actor->GetName());
	return integrant;
}

void AQPPipeSubsystem::FlushIntegrant(AActor* integrant)
{
	IQPFluidIntegrantInterface* const found = FindIntegrant(integrant, TEXT("flush"));
	if (found && FindPipeNetwork(found->GetPipeConnections()[0]->GetPipeNetworkID()))
	{
		found->GetFluidBox()->Reset();
	}
}

void AQPPipeSubsystem::FlushPipeNetworkFromIntegrant(AActor* integrant)
{
	if (const IQPFluidIntegrantInterface* const found = FindIntegrant(integrant, TEXT("flush network")))
	{
		FlushPipeNetwork(found->GetPipeConnections()[0]->GetPipeNetworkID());
	}
}

void AQPPipeSubsystem::FlushPipeNetwork(int32 networkID)
{
	if (AQPPipeNetwork* const network = FindPipeNetwork(networkID))
	{
		network->FlushNetwork();
	}
}
