#include "Pipes/QPPipeConnectionComponent.h"

#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Settings/QPFactorySettings.h"

void UQPPipeConnectionComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(UQPPipeConnectionComponent, mPipeNetworkID, pushed);
	DOREPLIFETIME_WITH_PARAMS(UQPPipeConnectionComponent, mFluidDescriptor, pushed);
}

void UQPPipeConnectionComponent::BeginPlay()
{
	Super::BeginPlay();
	if (const UQPFactorySettings* const settings = UQPFactorySettings::Get())
	{
		mFluidToInventoryRate = settings->mFluidToInventoryStackRate;
		mInventoryToFluidRate = settings->mInventoryStackToFluidRate;
	}
	mFluidIntegrant = Cast<IQPFluidIntegrantInterface>(GetOwner());
}

void UQPPipeConnectionComponent::ClearConnection()
{
	UQPPipeConnectionFactory* const ports[] = {
		Cast<UQPPipeConnectionFactory>(this), Cast<UQPPipeConnectionFactory>(GetConnection())};
	const bool wasConnected = IsConnected();
	Super::ClearConnection();
	for (UQPPipeConnectionFactory* const port : ports)
	{
		if (port && wasConnected && !IsConnected())
		{
			port->OnDisconnectedFrom();
		}
	}
}

UQPPipeConnectionComponent* UQPPipeConnectionComponent::GetPipeConnection() const
{
	return Cast<UQPPipeConnectionComponent>(GetConnection());
}

// Network and fluid

void UQPPipeConnectionComponent::SetPipeNetworkID(int32 networkID)
{
	mPipeNetworkID = networkID;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponent, mPipeNetworkID, this);
}

void UQPPipeConnectionComponent::SetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor)
{
	if (descriptor == mFluidDescriptor)
	{
		return;
	}
	GetOwner()->FlushNetDormancy();
	mFluidDescriptor = descriptor;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponent, mFluidDescriptor, this);
	OnRep_FluidDescriptor();
}

void UQPPipeConnectionComponent::OnRep_FluidDescriptor()
{
	if (mFluidIntegrant)
	{
		mFluidIntegrant->OnFluidDescriptorSet();
	}
}

// Transfer between the pipe network and a machine, on the worker threads of the factory tick

int32 UQPPipeConnectionComponent::TakeTime(float dt, int32 rate, int32 limit)
{
	const float time = dt + mTransferTime;
	const float liters = time * float(rate);
	if (liters <= 1)
	{
		mTransferTime = time;
		return 0;
	}
	const int32 rounded = FMath::RoundToInt(liters);
	mTransferTime = (liters - float(rounded)) / float(rate);
	return FMath::Min(rounded, limit);
}

UQPPipeConnectionComponent* UQPPipeConnectionComponent::FindSource(EPipeConnectionType own)
{
	if (mPipeConnectionType != own)
	{
		return this;
	}
	// A connection of the type `own` has no fluid box. Uses the connected pipe (PCT_ANY) or UQPPipeConnectionFactory instead.
	UQPPipeConnectionComponent* const other = GetPipeConnection();
	return other && (other->mPipeConnectionType == EPipeConnectionType::PCT_ANY || other->IsA<UQPPipeConnectionFactory>())
			   ? other
			   : nullptr;
}

bool UQPPipeConnectionComponent::Factory_PullPipeInput(
	float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems)
{
	check(mPipeConnectionType != EPipeConnectionType::PCT_PRODUCER);
	UQPPipeConnectionComponent* const source = FindSource(EPipeConnectionType::PCT_CONSUMER);
	return source && source->Factory_Internal_PullPipeInput(dt, out_stack, type, maxNumItems);
}

bool UQPPipeConnectionComponent::Factory_Internal_PullPipeInput(
	float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems)
{
	if (mPipeNetworkID == INDEX_NONE || !mFluidIntegrant || !mFluidDescriptor || (type && type != mFluidDescriptor))
	{
		return false;
	}
	FFluidBox& box = *mFluidIntegrant->GetFluidBox();
	const int32 available = FMath::FloorToInt(box.Content * 1000);
	if (available < 1)
	{
		return false;
	}
	const int32 taken = TakeTime(dt, mFluidToInventoryRate, FMath::Min(available, maxNumItems == INDEX_NONE ? 1 : maxNumItems));
	if (taken <= 0)
	{
		return false;
	}
	box.RemoveContentInLiters(taken);
	out_stack = FInventoryStack(taken, mFluidDescriptor);
	return true;
}

int32 UQPPipeConnectionComponent::Factory_PushPipeOutput(float dt, const FInventoryStack& stack)
{
	check(mPipeConnectionType != EPipeConnectionType::PCT_CONSUMER);
	UQPPipeConnectionComponent* const target = FindSource(EPipeConnectionType::PCT_PRODUCER);
	return target ? target->Factory_Internal_PushPipeOutput(dt, stack) : 0;
}

int32 UQPPipeConnectionComponent::Factory_Internal_PushPipeOutput(float dt, const FInventoryStack& stack)
{
	const TSubclassOf<UQPItemDescriptor> fluid = stack.Item.GetItemClass();
	if (mPipeNetworkID == INDEX_NONE || !mFluidIntegrant || !IsFluid(UQPItemDescriptor::GetForm(fluid)))
	{
		return 0;
	}
	if (!mFluidDescriptor)
	{
		AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
		check(pipes);
		pipes->RequestNetworkFluidDescriptor(mPipeNetworkID, fluid);
		return 0;
	}
	if (fluid != mFluidDescriptor)
	{
		return 0;
	}
	FFluidBox& box = *mFluidIntegrant->GetFluidBox();
	const int32 room = FMath::Max(FMath::FloorToInt(box.GetFreeSpace() * 1000), 0);
	const int32 given = FMath::Max(TakeTime(dt, mInventoryToFluidRate, FMath::Min(room, stack.NumItems)), 0);
	box.AddContentInLiters(given);
	return given;
}
