#include "Conveyors/QPConveyorBeltVisibilityMesh.h"

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Framework/QPGameEngine.h"
#include "Items/QPItemDescriptor.h"

static constexpr float PlaceDistance = 30.f;

UQPConveyorBeltVisibilityMesh::UQPConveyorBeltVisibilityMesh()
{
	SetCollisionEnabled(ECollisionEnabled::NoCollision);
	ComponentTags.Add(TEXT("HologramIgnore"));
	PrimaryComponentTick.bCanEverTick = UQPGameEngine::IsUsingLegacyConveyorRenderer();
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
		if (PrimaryComponentTick.bCanEverTick)
		{
			SetComponentTickEnabled(true);
		}
		else
		{
			items->ReportVisibleBelt(this);
		}
	}
}

// The older way.

void UQPConveyorBeltVisibilityMesh::TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction)
{
	Super::TickComponent(dt, tickType, tickFunction);
	constexpr float SecondsOutOfSight = 1.f;
	if (GetConveyor() && WasRecentlyRendered(SecondsOutOfSight))
	{
		TickItemTransforms();
	}
	else
	{
		// Until it comes into sight again.
		DestroyVisualItems();
		mIsRelevant = false;
		SetComponentTickEnabled(false);
	}
}

void UQPConveyorBeltVisibilityMesh::TickItemTransforms()
{
	TMap<TSubclassOf<UQPItemDescriptor>, int32> counts;
	for (const FConveyorBeltItem& item : GetConveyor()->GetItems())
	{
		const TSubclassOf<UQPItemDescriptor> itemClass = item.Item.GetItemClass();
		// On clients, some may wait before the start until they can come in.
		if (!itemClass || item.Offset < 0)
		{
			continue;
		}
		TObjectPtr<UInstancedStaticMeshComponent>& mesh = mItemMeshMap.FindOrAdd(itemClass);
		if (!mesh)
		{
			constexpr int32 DrawDistance = 100'000;
			mesh = NewObject<UInstancedStaticMeshComponent>(GetOwner());
			mesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
			mesh->bCanEverAffectNavigation = false;
			mesh->CastShadow = false;
			mesh->SetStaticMesh(UQPItemDescriptor::GetItemMesh(itemClass));
			mesh->SetCullDistances(0, DrawDistance);
			mesh->SetupAttachment(GetOwner()->GetRootComponent());
			mesh->RegisterComponent();
		}
		const int32 index = counts.FindOrAdd(itemClass)++;
		if (index == mesh->GetInstanceCount())
		{
			mesh->AddInstance(GetPlace(item.Offset), true);
		}
		else
		{
			mesh->UpdateInstanceTransform(index, GetPlace(item.Offset), true, true);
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

FTransform UQPConveyorBeltVisibilityMesh::GetPlace(float offset)
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	if (mPlaces.IsEmpty())
	{
		const int32 count = FMath::CeilToInt(conveyor->GetLength() / PlaceDistance) + 1;
		for (int32 index = 0; index < count; ++index)
		{
			FVector location;
			FVector direction;
			conveyor->GetLocationAndDirectionAtOffset(
				FMath::Min(float(index) * PlaceDistance, conveyor->GetLength()), location, direction);
			// Items stand upright in a lift.
			mPlaces.Emplace(conveyor->GetIsConveyorLift() ? conveyor->GetActorQuat() : direction.ToOrientationQuat(), location);
		}
	}
	const float place = FMath::Clamp(offset / PlaceDistance, 0.f, float(mPlaces.Num() - 1));
	const int32 before = FMath::FloorToInt(place);
	const FTransform& from = mPlaces[before];
	const FTransform& to = mPlaces[FMath::Min(before + 1, mPlaces.Num() - 1)];
	const float part = place - float(before);
	return FTransform(FQuat::Slerp(from.GetRotation(), to.GetRotation(), part),
		FMath::Lerp(from.GetLocation(), to.GetLocation(), double(part)));
}
