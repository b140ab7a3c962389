#include "Conveyors/QPBuildableConveyorBase.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPConveyorBeltVisibilityMesh.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemDescriptor.h"
#include "Serialization/Archive.h"
#include "VarnholtLog.h"

AQPBuildableConveyorBase::AQPBuildableConveyorBase()
{
	mFactoryTickFunction.bCanEverTick = true;
	mRemoveBuildableFromSubsystemOnDismantle = true;
	NetDormancy = DORM_Initial;
	const auto createEnd = [this](const TCHAR* name)
	{
		UQPFactoryConnectionComponent* const end = CreateDefaultSubobject<UQPFactoryConnectionComponent>(name);
		end->SetupAttachment(RootComponent);
		end->SetDirection(EFactoryConnectionDirection::FCD_ANY);
		end->SetConnectorClearance(0.f);
		end->SetForwardPeekAndGrabToBuildable(true);
		return end;
	};
	mConnection0 = createEnd(TEXT("ConveyorAny0"));
	mConnection1 = createEnd(TEXT("ConveyorAny1"));
	mConnection1->SetRelativeLocation(FVector(100, 0, 0));
}

void AQPBuildableConveyorBase::BeginPlay()
{
	Super::BeginPlay();
	if (AQPConveyorItemSubsystem::Get(GetWorld()))
	{
		mVisibilityMeshComponent = NewObject<UQPConveyorBeltVisibilityMesh>(this);
		mVisibilityMeshComponent->SetupAttachment(RootComponent);
		UpdateDrawDistance();
		mVisibilityMeshComponent->RegisterComponent();
	}
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPBuildableConveyorBase::UpdateDrawDistance()
{
	if (mVisibilityMeshComponent)
	{
		// Adds half of the length, because the distance is measured from the middle of the conveyor.
		mVisibilityMeshComponent->SetCachedMaxDrawDistance(AQPConveyorItemSubsystem::GetMaxDrawDistance() + mLength / 2);
	}
}

float AQPBuildableConveyorBase::GetLastRenderTime() const
{
	return mVisibilityMeshComponent ? mVisibilityMeshComponent->GetLastRenderTime() : Super::GetLastRenderTime();
}

void AQPBuildableConveyorBase::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
	{
		radioactivity->RemoveEmitters(this);
	}
	// Removes this conveyor from the chain's list of conveyors near players. On the server, it has already left its chain.
	SetSignificant(false);
	if (reason == EEndPlayReason::Destroyed)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	Super::EndPlay(reason);
}

void AQPBuildableConveyorBase::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (!archive.IsSaveGame())
	{
		return;
	}
	TArray<FConveyorBeltItem> items = archive.IsLoading() ? TArray<FConveyorBeltItem>() : GetItems();
	int32 count = items.Num();
	archive << count;
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		// Grows the array while reading, because a damaged save could contain a huge count.
		FConveyorBeltItem& item = archive.IsLoading() ? items.AddDefaulted_GetRef() : items[index];
		item.Item.Serialize(archive);
		archive << item.Offset;
	}
	if (count < 0 || archive.IsError())
	{
		archive.SetError();
		items.Reset();
	}
	if (archive.IsLoading())
	{
		SetItems(MoveTemp(items));
	}
}

void AQPBuildableConveyorBase::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	WarnOfLoadedNulls(mItems.RemoveAll([](const FConveyorBeltItem& item) { return !item.Item.IsValid(); }), TEXT("mItems"));
}

void AQPBuildableConveyorBase::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	TArray<FConveyorBeltItem> items = TakeItems();
	for (FConveyorBeltItem& item : items)
	{
		item.Item.SetItemState({});
	}
	SetItems(MoveTemp(items));
}

void AQPBuildableConveyorBase::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	Super::GetClearanceData_Implementation(out_data);
	if (mCachedClearanceData.IsEmpty())
	{
		const_cast<AQPBuildableConveyorBase*>(this)->GenerateCachedClearanceData(mCachedClearanceData);
	}
	out_data.Append(mCachedClearanceData);
}

void AQPBuildableConveyorBase::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	Super::GetDismantleInventoryReturns(out_returns);
	for (const FConveyorBeltItem& item : GetItems())
	{
		if (item.Item.IsValid())
		{
			UQPInventoryLibrary::MergeInventoryItem(out_returns, FInventoryStack(item.Item));
		}
	}
}

float AQPBuildableConveyorBase::GetDistanceToPreviousConveyor() const
{
	const UQPFactoryConnectionComponent* const partner = mConnection0->GetConnection();
	return partner ? float(FVector::Dist(mConnection0->GetComponentLocation(), partner->GetComponentLocation())) : 0.f;
}

TArray<FConveyorBeltItem> AQPBuildableConveyorBase::GetItems() const
{
	return mConveyorChainActor ? mConveyorChainActor->GetItemsForSegment(mChainSegmentIndex) : mItems;
}

void AQPBuildableConveyorBase::Factory_RemoveItemAt(int32 index)
{
	if (!HasAuthority())
	{
		return;
	}
	if (mConveyorChainActor)
	{
		mConveyorChainActor->Factory_RemoveItemAt(mChainSegmentIndex, index);
	}
	else
	{
		mItems.RemoveAt(index);
	}
}

TArray<FConveyorBeltItem> AQPBuildableConveyorBase::TakeItems()
{
	TArray<FConveyorBeltItem> items = GetItems();
	SetItems({});
	return items;
}

void AQPBuildableConveyorBase::SetItems(TArray<FConveyorBeltItem> items)
{
	if (mConveyorChainActor)
	{
		mConveyorChainActor->SetItemsForSegment(mChainSegmentIndex, MoveTemp(items));
	}
	else
	{
		mItems = MoveTemp(items);
	}
}

TArray<FConveyorBeltItem> AQPBuildableConveyorBase::JoinChain(AQPConveyorChainActor* chain, int32 segment)
{
	mConveyorChainActor = chain;
	mChainSegmentIndex = segment;
	if (mIsSignificant)
	{
		chain->SetSignificant(this, true);
	}
	RepairOffsets();
	return Exchange(mItems, TArray<FConveyorBeltItem>());
}

void AQPBuildableConveyorBase::RepairOffsets()
{
	// An item with an invalid offset gets the offset of the item behind it.
	float place = 0.f;
	int32 numRepaired = 0;
	for (int32 index = mItems.Num() - 1; index >= 0; --index)
	{
		float& offset = mItems[index].Offset;
		if (!(offset >= 0.f && offset <= mLength + ITEM_SPACING))
		{
			offset = place;
			++numRepaired;
		}
		place = offset;
	}
	// Clients discard these items, because they receive those of the new line.
	UE_CLOG(numRepaired > 0 && HasAuthority(), LogSave, Warning, TEXT("%s had %d items beside it, which lie on it again"),
		*GetName(), numRepaired);
}

void AQPBuildableConveyorBase::LeaveChain(TArray<FConveyorBeltItem> items)
{
	mConveyorChainActor->SetSignificant(this, false);
	mConveyorChainActor = nullptr;
	mChainSegmentIndex = INDEX_NONE;
	mItems = MoveTemp(items);
}

int32 AQPBuildableConveyorBase::FindItemClosestToLocation(const FVector& location) const
{
	constexpr float Reach = 150.f;
	const TArray<FConveyorBeltItem> items = GetItems();
	const float offset = FindOffsetClosestToLocation(location);
	float nearest = Reach;
	int32 found = INDEX_NONE;
	for (int32 index = 0; index < items.Num(); ++index)
	{
		const float distance = FMath::Abs(items[index].Offset - offset);
		if (items[index].Item.IsValid() && distance < nearest)
		{
			nearest = distance;
			found = index;
		}
	}
	return found;
}

bool AQPBuildableConveyorBase::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	check(connection);
	return mConveyorChainActor && mConveyorChainActor->Factory_PeekOutput(out_items, type);
}

bool AQPBuildableConveyorBase::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection,
	FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	check(connection);
	return HasAuthority() && mConveyorChainActor && mConveyorChainActor->Factory_GrabOutput(out_item, type);
}

uint8 AQPBuildableConveyorBase::MaxNumGrab(float delta) const
{
	const float space = mConveyorChainActor ? mConveyorChainActor->GetAvailableSpace() : 0.f;
	const int32 room = FMath::FloorToInt(space / ITEM_SPACING);
	const int32 moved = FMath::FloorToInt(delta * mSpeed / ITEM_SPACING);
	return space > ITEM_SPACING ? uint8(FMath::Clamp(FMath::Min(room, moved), 1, 255)) : 0;
}

uint8 AQPBuildableConveyorBase::EstimatedMaxNumGrab_Threadsafe(float delta) const
{
	return mConveyorChainActor && mConveyorChainActor->GetCachedAvailableSpace_Threadsafe() > ITEM_SPACING ? 1 : 0;
}

void AQPBuildableConveyorBase::OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection)
{
	Super::OnFactoryConnectionChanged(connection);
	AQPBuildableSubsystem* const buildings = connection == mConnection0 ? AQPBuildableSubsystem::Get(GetWorld()) : nullptr;
	if (buildings)
	{
		buildings->GetConveyorLines().OnFeederChanged(this);
	}
}

void AQPBuildableConveyorBase::SetSignificant(bool isSignificant)
{
	mIsSignificant = isSignificant;
	if (mConveyorChainActor)
	{
		mConveyorChainActor->SetSignificant(this, isSignificant);
	}
}

void AQPBuildableConveyorBase::UpdateRadioactivity(AQPRadioactivitySubsystem* radioactivity)
{
	TArray<FVector> locations;
	TArray<TSubclassOf<UQPItemDescriptor>> classes;
	for (const FConveyorBeltItem& item : GetItems())
	{
		if (item.Item.IsValid() && UQPItemDescriptor::IsRadioactive(item.Item.GetItemClass()))
		{
			locations.Add(GetLocalLocationAtOffset(item.Offset));
			classes.Add(item.Item.GetItemClass());
		}
	}
	radioactivity->ResetEmitters(this);
	if (!locations.IsEmpty())
	{
		radioactivity->SetEmitterArray_Threadsafe(this, RootComponent, locations, classes, 1, INDEX_NONE);
	}
}
