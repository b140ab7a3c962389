#include "Pipes/QPPipeNetwork.h"

#include "Components/ActorComponent.h"
#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "VarnholtLog.h"

AQPPipeNetwork::AQPPipeNetwork()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	NetDormancy = DORM_DormantAll;
}

void AQPPipeNetwork::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipeNetwork, mFluidDescriptor);
	DOREPLIFETIME_CONDITION(AQPPipeNetwork, mPipeNetworkID, COND_InitialOnly);
}

void AQPPipeNetwork::BeginPlay()
{
	Super::BeginPlay();
	mGravity = FMath::Abs(GetWorld()->GetWorldSettings()->GetGravityZ()) * 0.01f;
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	// A client cannot assign an ID. Only a malicious server sends a network without one.
	if (pipes && (HasAuthority() || mPipeNetworkID != INDEX_NONE))
	{
		pipes->RegisterPipeNetwork(this);
	}
}

void AQPPipeNetwork::EndPlay(const EEndPlayReason::Type reason)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterPipeNetwork(this);
	}
	Super::EndPlay(reason);
}

// Fluid integrants: the pipes, tanks and ports of the network

static FString GetIntegrantName(IQPFluidIntegrantInterface* integrant)
{
	const UObject* const object = Cast<UObject>(integrant);
	return object ? object->GetFullName() : FString(TEXT("None"));
}

void AQPPipeNetwork::SetNetworkOf(const IQPFluidIntegrantInterface* integrant, int32 networkID)
{
	for (UQPPipeConnectionComponent* const connection : integrant->GetPipeConnections())
	{
		connection->SetPipeNetworkID(networkID);
	}
}

void AQPPipeNetwork::SetPipeNetworkID(int32 networkID)
{
	mPipeNetworkID = networkID;
	UE_CLOG(!mFluidIntegrants.IsEmpty(), LogPipes, Log,
		TEXT("%s::SetPipeNetworkID, resetting %i fluid integrants to the new id '%i'."), *GetName(), mFluidIntegrants.Num(),
		networkID);
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		SetNetworkOf(integrant, networkID);
	}
}

bool AQPPipeNetwork::IsEndOfLine(const IQPFluidIntegrantInterface& integrant)
{
	int32 numConnected = 0;
	for (const UQPPipeConnectionComponent* const connection : integrant.GetPipeConnections())
	{
		numConnected += connection->IsConnected();
	}
	return numConnected == 1;
}

IQPFluidIntegrantInterface* AQPPipeNetwork::GetFirstFluidIntegrant() const
{
	IQPFluidIntegrantInterface* const* const end =
		mFluidIntegrants.FindByPredicate([](const IQPFluidIntegrantInterface* integrant) { return IsEndOfLine(*integrant); });
	return end ? *end : mFluidIntegrants.IsEmpty() ? nullptr : mFluidIntegrants[0];
}

void AQPPipeNetwork::AddFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	check(HasAuthority());
	SetNetworkOf(fluidIntegrant, mPipeNetworkID);
	for (UQPPipeConnectionComponent* const connection : fluidIntegrant->GetPipeConnections())
	{
		// Set at once, because somebody may connect another fluid or cut this pipe in the same frame.
		connection->SetFluidDescriptor(GetComingFluidDescriptor());
	}
	mFluidIntegrants.Add(fluidIntegrant);
	UE_LOG(LogPipes, Log, TEXT("AddFluidIntegrant, '%s' added to network '%i', it now contains %i integrants."),
		*GetIntegrantName(fluidIntegrant), mPipeNetworkID, mFluidIntegrants.Num());
	mNeedsFullRebuild = true;
}

void AQPPipeNetwork::RemoveFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	check(HasAuthority());
	for (UQPPipeConnectionComponent* const connection : fluidIntegrant->GetPipeConnections())
	{
		connection->SetPipeNetworkID(INDEX_NONE);
		connection->SetFluidDescriptor(nullptr);
	}
	const int32 numRemoved = mFluidIntegrants.Remove(fluidIntegrant);
	UE_LOG(LogPipes, Log,
		TEXT("RemoveFluidIntegrant, '%s' removed from network '%i', network shrunk by %i, now contains %i integrants."),
		*GetIntegrantName(fluidIntegrant), mPipeNetworkID, numRemoved, mFluidIntegrants.Num());
	// Clears the update list, because it may refer to the removed integrant.
	ForgetUpdateList();
	mNeedsFullRebuild = true;
}

void AQPPipeNetwork::MergeNetworks(AQPPipeNetwork* network)
{
	check(network);
	UE_LOG(LogPipes, Log, TEXT("MergeNetworks, network '%i' with %i integrants, merged into '%i' with %i integrants."),
		network->mPipeNetworkID, network->mFluidIntegrants.Num(), mPipeNetworkID, mFluidIntegrants.Num());
	const TSubclassOf<UQPItemDescriptor> own = GetComingFluidDescriptor();
	const TSubclassOf<UQPItemDescriptor> theirs = network->GetComingFluidDescriptor();
	const auto isFilled = [](IQPFluidIntegrantInterface* integrant) { return integrant->GetFluidBox()->Content > 0; };
	// An empty network takes over the fluid of the other one.
	if (theirs && theirs != own && (!own || !mFluidIntegrants.ContainsByPredicate(isFilled)))
	{
		mPendingFluidDescriptor = theirs;
	}
	const TArray<IQPFluidIntegrantInterface*> others = MoveTemp(network->mFluidIntegrants);
	for (IQPFluidIntegrantInterface* const integrant : others)
	{
		SetNetworkOf(integrant, mPipeNetworkID);
	}
	mFluidIntegrants.Append(others);
	network->ForgetUpdateList();
	// If a pipe of `network` was removed in this frame, the moved pipes may not be connected to each other.
	mNeedsFullRebuild |= network->mNeedsFullRebuild;
	network->mNeedsFullRebuild = true;
	mNeedsUpdateListRebuild = true;
}

void AQPPipeNetwork::SetFluidIntegrants(TArray<IQPFluidIntegrantInterface*> fluidIntegrants)
{
	mFluidIntegrants = MoveTemp(fluidIntegrants);
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		SetNetworkOf(integrant, mPipeNetworkID);
	}
	OnFullRebuildCompleted();
}

void AQPPipeNetwork::OnFullRebuildCompleted()
{
	mNeedsFullRebuild = false;
	mNeedsUpdateListRebuild = true;
	ForgetUpdateList();
}

// Fluid

void AQPPipeNetwork::TrySetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor)
{
	if (mFluidDescriptor)
	{
		UE_LOG(LogPipes, Warning,
			TEXT("TrySetFluidDescriptor, failed to set new descriptor '%s' to network '%i' with an existing descriptor '%s'."),
			*GetPathNameSafe(descriptor), mPipeNetworkID, *GetPathNameSafe(mFluidDescriptor));
		return;
	}
	UE_LOG(LogPipes, Verbose, TEXT("TrySetFluidDescriptor, set new descriptor '%s' to network '%i'."),
		*GetPathNameSafe(descriptor), mPipeNetworkID);
	mPendingFluidDescriptor = descriptor;
}

void AQPPipeNetwork::TryPropagateFluidDescriptorFrom(const AQPPipeNetwork* network)
{
	UE_LOG(LogPipes, Verbose, TEXT("TryPropagateFluidDescriptor, from network '%i' to network '%i'."), network->mPipeNetworkID,
		mPipeNetworkID);
	if (const TSubclassOf<UQPItemDescriptor> fluid = network->GetComingFluidDescriptor())
	{
		TrySetFluidDescriptor(fluid);
	}
}

void AQPPipeNetwork::UpdateFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor)
{
	if (descriptor != mFluidDescriptor)
	{
		FlushNetDormancy();
		mFluidDescriptor = descriptor;
	}
	mFluidForm = descriptor ? UQPItemDescriptor::GetForm(descriptor) : EResourceForm::RF_INVALID;
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		for (UQPPipeConnectionComponent* const connection : integrant->GetPipeConnections())
		{
			connection->SetFluidDescriptor(descriptor);
		}
	}
}

void AQPPipeNetwork::FlushNetwork()
{
	if (!HasAuthority())
	{
		return;
	}
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		integrant->GetFluidBox()->Reset();
	}
	mPendingFluidDescriptor = nullptr;
	UpdateFluidDescriptor(nullptr);
	for (FPipeJunction& junction : mUpdateList)
	{
		junction.Flow = junction.StepVolume = 0;
	}
}

void AQPPipeNetwork::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mFluidIntegrantScriptInterfaces.Reset();
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		mFluidIntegrantScriptInterfaces.Emplace(Cast<UObject>(integrant));
	}
}

void AQPPipeNetwork::PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mFluidIntegrantScriptInterfaces.Empty();
}

void AQPPipeNetwork::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	for (const TScriptInterface<IQPFluidIntegrantInterface>& integrant : mFluidIntegrantScriptInterfaces)
	{
		// A connection that its building does not have any more is not registered, and would never leave the network.
		const UActorComponent* const part = Cast<UActorComponent>(integrant.GetObject());
		if (IsValid(integrant.GetObject()) && (!part || part->IsRegistered()))
		{
			mFluidIntegrants.Add(integrant.GetInterface());
		}
		else
		{
			UE_LOG(LogPipes, Warning, TEXT("Found a null fluid integrant during load."));
		}
	}
	mFluidIntegrantScriptInterfaces.Empty();
	mNeedsFullRebuild = true;
}
