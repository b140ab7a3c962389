#include "Environment/QPRainOcclusionActor.h"

#include "Async/ParallelFor.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "ProxmeshInstanceHandle.h"
#include "ProxmeshManager.h"

// Transforms and meshes of the shapes

/** Converts the size of a shape in cm to the scale of its mesh. Unscaled meshes are 100 cm long. */
constexpr double ScalePerUnit = 0.01;

FTransform AQPRainOcclusionActor::GenerateLocation(const FSimpleComponentInfo& info, EQPRainOcclusionShape shape)
{
	if (shape == EQPRainOcclusionShape::ROCS_CustomMesh)
	{
		return FTransform::Identity;
	}
	const bool isScaled = info.CustomScale != 1.f;
	FVector center = info.Bounds.GetCenter();
	FVector scale;
	if (shape == EQPRainOcclusionShape::ROCS_Box_Special)
	{
		scale = info.Bounds.GetSize() * ScalePerUnit;
		if (isScaled)
		{
			scale.Z *= info.CustomScale;
			center.Z = info.ScalingMode == EQPRainOcclusionShapeScaling::ROCSS_Center ? center.Z : info.Bounds.Min.Z;
		}
	}
	else
	{
		const UStaticMesh* const mesh = info.Mesh.Get();
		const FVector extent = (mesh ? mesh->GetBounds().BoxExtent : info.Bounds.GetExtent()) * info.Scale;
		scale = 2 * extent * ScalePerUnit;
		if (isScaled)
		{
			scale.Z *= info.CustomScale;
			const double difference = FMath::Abs(extent.Z - info.CustomScale * extent.Z);
			const double way = info.ScalingMode == EQPRainOcclusionShapeScaling::ROCSS_Center ? 0.
							   : info.ScalingMode == EQPRainOcclusionShapeScaling::ROCSS_Top  ? difference
																							  : -difference;
			// A component that is tilted by more than 60 degrees is treated as upside down.
			center.Z += info.UpZ < 0.5f ? -way : way;
		}
	}
	if (shape == EQPRainOcclusionShape::ROCS_CornerRamp)
	{
		// Only the base of the ramp keeps the rain out, so the shape is a slab with 5 % of the height.
		center.Z += (info.UpZ < 0.f ? 47.5 : -47.5) * scale.Z;
		scale.Z *= 0.05;
	}
	return FTransform(info.Rotation, center, scale);
}

AQPRainOcclusionActor::AQPRainOcclusionActor(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Static);
	mBoxShapedOccluder = SetupDefaultOccluderMeshComponent(TEXT("Box Shapes"));
	mRampShapeOccluder = SetupDefaultOccluderMeshComponent(TEXT("Ramp Shapes"));
	mTriangleShapeOccluder = SetupDefaultOccluderMeshComponent(TEXT("Triangle Shapes"));
}

UInstancedStaticMeshComponent* AQPRainOcclusionActor::SetupDefaultOccluderMeshComponent(FName name)
{
	// Hierarchical, so that the instance of a removed building can be found without a search through all instances.
	UInstancedStaticMeshComponent* const component = CreateDefaultSubobject<UHierarchicalInstancedStaticMeshComponent>(name);
	component->SetupAttachment(RootComponent);
	component->SetMobility(EComponentMobility::Static);
	SetupStaticMeshComponentFlags(component);
	return component;
}

void AQPRainOcclusionActor::SetupStaticMeshComponentFlags(UStaticMeshComponent* component)
{
	if (component)
	{
		component->SetCanEverAffectNavigation(false);
		component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		component->bRenderInMainPass = false;
		component->bReceivesDecals = false;
		component->CastShadow = false;
		component->MarkRenderStateDirty();
	}
}

UInstancedStaticMeshComponent* AQPRainOcclusionActor::GetComponentFor(EQPRainOcclusionShape shape) const
{
	switch (shape)
	{
	case EQPRainOcclusionShape::ROCS_Box:
	case EQPRainOcclusionShape::ROCS_Box_Special:
	case EQPRainOcclusionShape::ROCS_CornerRamp:
		return mBoxShapedOccluder;
	case EQPRainOcclusionShape::ROCS_Ramp:
		return mRampShapeOccluder;
	case EQPRainOcclusionShape::ROCS_Triangle:
		return mTriangleShapeOccluder;
	case EQPRainOcclusionShape::ROCS_CustomMesh:
		break;
	}
	return nullptr;
}

int32 AQPRainOcclusionActor::GetNumShapes() const
{
	return mBoxShapedOccluder->GetInstanceCount() + mRampShapeOccluder->GetInstanceCount() +
		   mTriangleShapeOccluder->GetInstanceCount();
}

void AQPRainOcclusionActor::ClearShapes()
{
	mBoxShapedOccluder->ClearInstances();
	mRampShapeOccluder->ClearInstances();
	mTriangleShapeOccluder->ClearInstances();
}

// Added and removed buildings

void AQPRainOcclusionActor::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(this))
	{
		buildings->mOnOccluderBuildingAdded.AddUniqueDynamic(this, &AQPRainOcclusionActor::AddShape);
		buildings->mOnOccluderBuildingRemoved.AddUniqueDynamic(this, &AQPRainOcclusionActor::RemoveShape);
	}
	if (AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(this))
	{
		records->mOnBuildableAdded.AddUObject(this, &AQPRainOcclusionActor::ChangeRecord, true);
		records->mOnBuildableRemoved.AddUObject(this, &AQPRainOcclusionActor::ChangeRecord, false);
	}
	mTraceDelegate.BindUObject(this, &AQPRainOcclusionActor::OnTraceCompleted);
	if (bIsActive)
	{
		// Loaded buildings may have been added before this actor began to play.
		ForEachKnownBuilding([this](const FSimpleBuildingInfo& building) { Add(building); });
	}
}

void AQPRainOcclusionActor::EndPlay(const EEndPlayReason::Type reason)
{
	StopCollecting();
	Super::EndPlay(reason);
}

void AQPRainOcclusionActor::SetUpdateRainOccluders(bool update)
{
	if (Exchange(bIsActive, update) == update)
	{
		return;
	}
	if (update)
	{
		ForEachKnownBuilding([this](const FSimpleBuildingInfo& building) { Add(building); });
	}
	else
	{
		StopCollecting();
		ClearShapes();
	}
}

static FSimpleBuildingInfo DescribeRecord(const AQPBuildable& defaults, const FRuntimeBuildableInstanceData& record)
{
	return defaults.GetRainOcclusionShapeAt(record.Transform);
}

void AQPRainOcclusionActor::ForEachKnownBuilding(TFunctionRef<void(const FSimpleBuildingInfo&)> function) const
{
	if (const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(this))
	{
		for (const AQPBuildable* const building : buildings->GetAllBuildablesRef())
		{
			if (building->DoesAffectOcclusionSystem())
			{
				function(building->AQPBuildable::GetRainOcclusionShape());
			}
		}
	}
	const AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(this);
	for (const TSubclassOf<AQPBuildable> type : records ? records->GetBuildableClasses() : TArray<TSubclassOf<AQPBuildable>>())
	{
		const AQPBuildable& defaults = *type.GetDefaultObject();
		if (defaults.DoesAffectOcclusionSystem())
		{
			for (const FRuntimeBuildableInstanceData& record : records->GetRecords(type))
			{
				if (record.IsValid())
				{
					function(DescribeRecord(defaults, record));
				}
			}
		}
	}
}

void AQPRainOcclusionActor::AddShape(AQPBuildable* building)
{
	// Calls the base class version, which describes each component. The version of foundations describes only one box.
	Change(true, [building] { return building->AQPBuildable::GetRainOcclusionShape(); });
}

void AQPRainOcclusionActor::RemoveShape(AQPBuildable* building)
{
	Change(false, [building] { return building->AQPBuildable::GetRainOcclusionShape(); });
}

void AQPRainOcclusionActor::ChangeRecord(const FLightweightBuildableID& id, bool isAdded)
{
	const AQPBuildable& defaults = *id.BuildableClass->GetDefaultObject<AQPBuildable>();
	if (defaults.DoesAffectOcclusionSystem())
	{
		Change(isAdded,
			[&]
			{
				AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(this);
				return DescribeRecord(
					defaults, *records.GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex));
			});
	}
}

void AQPRainOcclusionActor::Change(bool isAdded, TFunctionRef<FSimpleBuildingInfo()> describe)
{
	if (!bIsActive)
	{
		return;
	}
	FSimpleBuildingInfo building = describe();
	isAdded ? Add(building) : Remove(building);
	if (IsCollecting())
	{
		mChangesMeanwhile.Add({MoveTemp(building), isAdded});
	}
}

static TArray<FTransform> GenerateLocations(const FSimpleBuildingInfo& building)
{
	TArray<FTransform> places;
	for (const FSimpleComponentInfo& piece : building.Components)
	{
		places.Add(AQPRainOcclusionActor::GenerateLocation(piece, building.Shape));
	}
	return places;
}

void AQPRainOcclusionActor::Add(const FSimpleBuildingInfo& building)
{
	if (UInstancedStaticMeshComponent* const shapes = GetComponentFor(building.Shape))
	{
		shapes->AddInstances(GenerateLocations(building), false);
	}
}

void AQPRainOcclusionActor::Remove(const FSimpleBuildingInfo& building)
{
	constexpr float Tolerance = 0.01f;
	UInstancedStaticMeshComponent* const shapes = GetComponentFor(building.Shape);
	if (!shapes)
	{
		return;
	}
	TArray<int32> gone;
	for (const FTransform& place : GenerateLocations(building))
	{
		// Removes only one shape for each location. Another building in the same place may need an equal shape.
		for (const int32 index : shapes->GetInstancesOverlappingSphere(place.GetLocation(), Tolerance, false))
		{
			FTransform found;
			if (shapes->GetInstanceTransform(index, found) && found.Equals(place, Tolerance) && !gone.Contains(index))
			{
				gone.Add(index);
				break;
			}
		}
	}
	shapes->RemoveInstances(gone);
}

// Updating many shapes together

void AQPRainOcclusionActor::ForceUpdateOcclusionShapes(const FVector& location, const float& radius)
{
	if (bIsActive)
	{
		GetWorld()->AsyncOverlapByChannel(location, FQuat::Identity, ECC_WorldStatic, FCollisionShape::MakeSphere(radius),
			FCollisionQueryParams::DefaultQueryParam, FCollisionResponseParams::DefaultResponseParam, &mTraceDelegate);
	}
}

void AQPRainOcclusionActor::OnTraceCompleted(const FTraceHandle&, FOverlapDatum& datum)
{
	if (!bIsActive)
	{
		return;
	}
	StopCollecting();
	mTracedOverlaps = MoveTemp(datum.OutOverlaps);
	datum.OutOverlaps.Empty();
	SetActorTickEnabled(IsCollecting());
}

void AQPRainOcclusionActor::StopCollecting()
{
	if (mCollectTask && !mCollectTask->Cancel())
	{
		mCollectTask->EnsureCompletion();
	}
	mCollectTask.Reset();
	mTracedOverlaps.Empty();
	mNumResolvedOverlaps = 0;
	mPendingBuildingInfos.Empty();
	mChangesMeanwhile.Empty();
}

void AQPRainOcclusionActor::Tick(float dt)
{
	Super::Tick(dt);
	ResolveTracedEntries();
	if (mCollectTask && mCollectTask->IsDone())
	{
		ApplyCollected();
	}
	SetActorTickEnabled(IsCollecting());
}

/** Appends the shape of the building that an overlap belongs to. Runs on any thread while the game thread waits. */
static void DescribeOverlapped(const FOverlapResult& overlap, const AProxmeshManager* instances,
	AQPLightweightBuildableSubsystem* records, TArray<FSimpleBuildingInfo>& out_buildings)
{
	const AActor* actor = overlap.GetActor();
	FInstanceHandle handle;
	if (actor && actor == instances && instances->ResolveOverlap(overlap, handle))
	{
		actor = handle.GetOwner();
		if (actor == records)
		{
			const AQPBuildable* const defaults = GetDefault<AQPBuildable>(handle.GetOwnerClass());
			const FRuntimeBuildableInstanceData* const record = records->GetRuntimeDataForHandle(handle);
			if (record && defaults->DoesAffectOcclusionSystem())
			{
				out_buildings.Add(DescribeRecord(*defaults, *record));
			}
			return;
		}
	}
	const AQPBuildable* const building = Cast<AQPBuildable>(actor);
	if (building && building->ActorHasTag(TEXT("RainOcclusion")))
	{
		out_buildings.Add(building->GetRainOcclusionShape());
	}
}

void AQPRainOcclusionActor::ResolveTracedEntries()
{
	constexpr int32 NumSlices = 16;
	if (mTracedOverlaps.IsEmpty())
	{
		return;
	}
	const int32 sliceSize = FMath::Max(mNumEntriesToHandlePerFrame / NumSlices, 1);
	UE_LOG(LogTemp, Verbose, TEXT("Resolving new data, total of %d, %d per tick, %d already handled"), mTracedOverlaps.Num(),
		NumSlices * sliceSize, mNumResolvedOverlaps);
	const AProxmeshManager* const instances = AProxmeshManager::GetInstanceManager(this);
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(this);
	TArray<FSimpleBuildingInfo> found[NumSlices];
	ParallelFor(NumSlices,
		[&](int32 slice)
		{
			const int32 begin = mNumResolvedOverlaps + slice * sliceSize;
			for (int32 index = begin; index < FMath::Min(begin + sliceSize, mTracedOverlaps.Num()); ++index)
			{
				DescribeOverlapped(mTracedOverlaps[index], instances, records, found[slice]);
			}
		});
	for (TArray<FSimpleBuildingInfo>& buildings : found)
	{
		mPendingBuildingInfos.Append(MoveTemp(buildings));
	}
	mNumResolvedOverlaps += NumSlices * sliceSize;
	if (mNumResolvedOverlaps >= mTracedOverlaps.Num())
	{
		UE_LOG(LogTemp, Verbose, TEXT("Done with the data."));
		mTracedOverlaps.Reset();
		mNumResolvedOverlaps = 0;
		mCollectTask = MakeUnique<FAsyncTask<FRainOcclusionCollectTask>>(MoveTemp(mPendingBuildingInfos));
		mPendingBuildingInfos.Empty();
		mCollectTask->StartBackgroundTask();
	}
}

void FRainOcclusionCollectTask::DoWork()
{
	// Leaves out duplicates, because a building with several components is found once for each component.
	TSet<FVector> places;
	for (const FSimpleBuildingInfo& building : mBuildings)
	{
		TArray<FTransform>& transforms = building.Shape == EQPRainOcclusionShape::ROCS_Triangle ? TriangleTransforms
										 : building.Shape == EQPRainOcclusionShape::ROCS_Ramp   ? RampTransforms
																								: BoxTransforms;
		for (const FTransform& place : GenerateLocations(building))
		{
			bool isKnown = false;
			places.Add(place.GetLocation(), &isKnown);
			if (!isKnown && !place.Equals(FTransform::Identity, 1e-4))
			{
				transforms.Add(place);
			}
		}
	}
}

void AQPRainOcclusionActor::ApplyCollected()
{
	const FRainOcclusionCollectTask& collected = mCollectTask->GetTask();
	ClearShapes();
	mBoxShapedOccluder->AddInstances(collected.BoxTransforms, false);
	mTriangleShapeOccluder->AddInstances(collected.TriangleTransforms, false);
	mRampShapeOccluder->AddInstances(collected.RampTransforms, false);
	mCollectTask.Reset();
	for (const FChange& change : mChangesMeanwhile)
	{
		change.IsAdded ? Add(change.Building) : Remove(change.Building);
	}
	mChangesMeanwhile.Empty();
}
