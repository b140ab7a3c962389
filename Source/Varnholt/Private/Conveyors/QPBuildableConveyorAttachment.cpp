#include "Conveyors/QPBuildableConveyorAttachment.h"

#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "VarnholtLog.h"

AQPBuildableConveyorAttachment::AQPBuildableConveyorAttachment()
{
	mHologramClass = AQPConveyorAttachmentHologram::StaticClass();
	NetDormancy = DORM_DormantAll;
	mFactoryTickFunction.bCanEverTick = true;
	mBufferInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
	mBufferInventory->SetIsReplicatedByDefault(false);
}

void AQPBuildableConveyorAttachment::BeginPlay()
{
	Super::BeginPlay();
	mBufferInventory->SetDefaultSize(mInventorySize);
	if (HasAuthority())
	{
		FindConnections();
	}
}

void AQPBuildableConveyorAttachment::FindConnections()
{
	TArray<UQPFactoryConnectionComponent*> connections;
	GetComponents(connections);
	UQPFactoryConnectionComponent::SortComponentList(connections);
	for (UQPFactoryConnectionComponent* const connection : connections)
	{
		if (connection->GetDirection() == EFactoryConnectionDirection::FCD_INPUT)
		{
			mInputs.Add(connection);
		}
		else if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
		{
			mOutputs.Add(connection);
		}
	}
	check(mInputs.Num() >= 1);
	check(mOutputs.Num() >= 1);
}

void AQPBuildableConveyorAttachment::WarnOfUselessConnections() const
{
	if (mInputs.Num() > 1)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Initialize has more than 1 input, only the first will be used."), *GetName());
	}
	if (mOutputs.Num() == 1)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Initialize has only 1 output, not much splitting can be done here."), *GetName());
	}
}

bool AQPBuildableConveyorAttachment::TakeIntoSlot(UQPFactoryConnectionComponent* input, int32 slot)
{
	FInventoryItem item;
	float beyond = 0.f;
	if (!input->Factory_GrabOutput(item, beyond))
	{
		return false;
	}
	if (item.IsValid())
	{
		mBufferInventory->AddStackToIndex(slot, FInventoryStack(item));
	}
	return true;
}

void AQPBuildableConveyorAttachment::Dismantle_Implementation()
{
	constexpr double SamePlace = 1.;
	const auto findPartner = [this](const TCHAR* name) -> UQPFactoryConnectionComponent*
	{
		UQPFactoryConnectionComponent* partner = nullptr;
		ForEachComponent<UQPFactoryConnectionComponent>(false, [&](const UQPFactoryConnectionComponent* connection)
			{ partner = connection->GetName() == name ? connection->GetConnection() : partner; });
		return partner;
	};
	UQPFactoryConnectionComponent* const upstreamEnd = findPartner(TEXT("Input1"));
	UQPFactoryConnectionComponent* const downstreamEnd = findPartner(TEXT("Output1"));
	AQPBuildableConveyorBelt* const upstream =
		upstreamEnd ? Cast<AQPBuildableConveyorBelt>(upstreamEnd->GetOuterBuildable()) : nullptr;
	AQPBuildableConveyorBelt* const downstream =
		downstreamEnd ? Cast<AQPBuildableConveyorBelt>(downstreamEnd->GetOuterBuildable()) : nullptr;
	// Connects the two neighbors of the removed attachment if their ends are at the same location.
	if (upstreamEnd && upstreamEnd->CanConnectTo(downstreamEnd) && upstreamEnd->GetOwner() != downstreamEnd->GetOwner() &&
		FVector::Dist(upstreamEnd->GetComponentLocation(), downstreamEnd->GetComponentLocation()) < SamePlace)
	{
		upstreamEnd->ClearConnection();
		downstreamEnd->ClearConnection();
		downstreamEnd->SetConnection(upstreamEnd);
		// Two belts are merged into one. Other neighbors are only connected.
		const bool areBelts = upstream && downstream;
		if (areBelts && Execute_CanDismantle(upstream) && Execute_CanDismantle(downstream))
		{
			AQPBuildableConveyorBelt::Merge({upstream, downstream});
		}
		else if (areBelts)
		{
			UE_LOG(LogHologram, Warning,
				TEXT("%s::Dismantle, failed to merge conveyors, '%s' to '%s', CanDismantle returned false."), *GetName(),
				*upstream->GetName(), *downstream->GetName());
		}
	}
	Super::Dismantle_Implementation();
}

bool AQPBuildableConveyorAttachment::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return Cast<AQPPipelineAttachmentHologram>(hologram) != nullptr;
}
