#include "Conveyors/QPConveyorBeltVisibilityMesh.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Engine/StaticMesh.h"
#include "Framework/QPGameEngine.h"
#include "Items/QPItemDescriptor.h"

UQPConveyorBeltVisibilityMesh::UQPConveyorBeltVisibilityMesh()
{
	SetCollisionEnabled(ECollisionEnabled::NoCollision);
	ComponentTags.Add(TEXT("HologramIgnore"));
	PrimaryComponentTick.bCanEverTick = true;
	PrimaryComponentTick.bStartWithTickEnabled = false;
}

AQPBuildableConveyorBase* UQPConveyorBeltVisibilityMesh::GetConveyor() const
{
	AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(GetOwner());
	return IsValid(conveyor) ? conveyor : nullptr;
}

FBoxSphereBounds UQPConveyorBeltVisibilityMesh::CalcBounds(const FTransform& localToWorld) const
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	if (!conveyor)
	{
		return FBoxSphereBounds(localToWorld.GetLocation(), FVector::ZeroVector, 0);
	}
	constexpr int32 NumSamples = 8;
	FBox box(ForceInit);
	for (int32 index = 0; index <= NumSamples; ++index)
	{
		FVector location;
		FVector direction;
		conveyor->GetLocationAndDirectionAtOffset(conveyor->GetLength() * float(index) / NumSamples, location, direction);
		box += location;
	}
	return FBoxSphereBounds(box.ExpandBy(60));
}

void UQPConveyorBeltVisibilityMesh::ReportVisibility()
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	AQPConveyorItemSubsystem* const items = AQPConveyorItemSubsystem::Get(GetWorld());
	if (conveyor && items && !conveyor->GetBlueprintDesigner())
	{
		mIsRelevant = true;
		if (UQPGameEngine::IsUsingLegacyConveyorRenderer())
		{
			SetComponentTickEnabled(true);
		}
		else
		{
			items->ReportVisibleBelt(this);
		}
	}
}

// Legacy renderer

void UQPConveyorBeltVisibilityMesh::TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction)
{
	Super::TickComponent(dt, tickType, tickFunction);
	constexpr float SecondsOutOfSight = 1.f;
	if (UQPGameEngine::IsUsingLegacyConveyorRenderer() && GetConveyor() && WasRecentlyRendered(SecondsOutOfSight))
	{
		TickItemTransforms();
	}
	else
	{
		// Nothing is drawn until the engine calls ReportVisibility again.
		DestroyVisualItems();
		mIsRelevant = false;
		SetComponentTickEnabled(false);
	}
}

void UQPConveyorBeltVisibilityMesh::TickItemTransforms()
{
	TMap<UObject*, int32> counts;
	const auto show = [&](UObject* kind, UStaticMesh* mesh, float offset)
	{
		TObjectPtr<UInstancedStaticMeshComponent>& instances = mItemMeshMap.FindOrAdd(kind);
		if (!instances)
		{
			instances = AddItemMesh(mesh);
		}
		const int32 index = counts.FindOrAdd(kind)++;
		if (index == instances->GetInstanceCount())
		{
			instances->AddInstance(GetPlace(offset), true);
		}
		else
		{
			instances->UpdateInstanceTransform(index, GetPlace(offset), true, true);
		}
	};
	const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(GetConveyor());
	UStaticMesh* const shelf = lift ? lift->GetShelfMesh() : nullptr;
	for (const FConveyorBeltItem& item : GetConveyor()->GetItems())
	{
		const TSubclassOf<UQPItemDescriptor> itemClass = item.Item.GetItemClass();
		// On clients, items can have a negative offset: they wait until there is room at the start.
		if (!itemClass || item.Offset < 0)
		{
			continue;
		}
		show(itemClass, UQPItemDescriptor::GetItemMesh(itemClass), item.Offset);
		if (shelf)
		{
			show(shelf, shelf, item.Offset);
		}
	}
	for (auto entry = mItemMeshMap.CreateIterator(); entry; ++entry)
	{
		const int32 count = counts.FindRef(entry.Key());
		while (count > 0 && entry.Value()->GetInstanceCount() > count)
		{
			entry.Value()->RemoveInstance(entry.Value()->GetInstanceCount() - 1);
		}
		if (count == 0)
		{
			entry.Value()->DestroyComponent();
			entry.RemoveCurrent();
		}
	}
}

UInstancedStaticMeshComponent* UQPConveyorBeltVisibilityMesh::AddItemMesh(UStaticMesh* mesh) const
{
	// Items in lifts have a shorter draw distance, because the shafts hide them from a distance.
	const int32 drawDistance = GetConveyor()->GetIsConveyorLift() ? 30'000 : 100'000;
	UInstancedStaticMeshComponent* const instances = NewObject<UInstancedStaticMeshComponent>(GetOwner());
	instances->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	instances->bCanEverAffectNavigation = false;
	instances->CastShadow = false;
	instances->SetStaticMesh(mesh);
	instances->SetCullDistances(0, drawDistance);
	instances->SetupAttachment(GetOwner()->GetRootComponent());
	instances->RegisterComponent();
	return instances;
}

void UQPConveyorBeltVisibilityMesh::DestroyVisualItems()
{
	for (const auto& entry : mItemMeshMap)
	{
		entry.Value->DestroyComponent();
	}
	mItemMeshMap.Reset();
}

void UQPConveyorBeltVisibilityMesh::OnComponentDestroyed(bool destroyingHierarchy)
{
	DestroyVisualItems();
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void UQPConveyorBeltVisibilityMesh::SetPlaceDistance(float distance)
{
	if (Exchange(mPlaceDistance, distance) != distance)
	{
		mPlaces.Reset();
	}
}

FTransform UQPConveyorBeltVisibilityMesh::GetPlace(float offset)
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	if (mPlaces.IsEmpty())
	{
		const int32 count = FMath::CeilToInt(conveyor->GetLength() / mPlaceDistance) + 1;
		for (int32 index = 0; index < count; ++index)
		{
			FVector location;
			FVector direction;
			conveyor->GetLocationAndDirectionAtOffset(
				FMath::Min(float(index) * mPlaceDistance, conveyor->GetLength()), location, direction);
			// Items stand upright in a lift.
			mPlaces.Emplace(conveyor->GetIsConveyorLift() ? conveyor->GetActorQuat() : direction.ToOrientationQuat(), location);
		}
	}
	const float place = FMath::Clamp(offset / mPlaceDistance, 0.f, float(mPlaces.Num() - 1));
	const int32 before = FMath::FloorToInt(place);
	const FTransform& from = mPlaces[before];
	const FTransform& to = mPlaces[FMath::Min(before + 1, mPlaces.Num() - 1)];
	const float part = place - float(before);
	return FTransform(FQuat::Slerp(from.GetRotation(), to.GetRotation(), part),
		FMath::Lerp(from.GetLocation(), to.GetLocation(), double(part)));
}

TArray<float> UQPConveyorBeltVisibilityMesh::NoteOffsets(const TArray<FConveyorBeltItem>& items)
{
	TArray<float> before = MoveTemp(mOffsets);
	mOffsets.Reset(items.Num());
	for (const FConveyorBeltItem& item : items)
	{
		mOffsets.Add(item.Offset);
	}
	return before;
}
