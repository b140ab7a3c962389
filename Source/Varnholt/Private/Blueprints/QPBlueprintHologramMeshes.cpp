// Copy of a blueprint in its preview

#include "Animation/AnimInstance.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPComponentHelpers.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/SplineComponent.h"
#include "Components/SplineMeshComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildablePole.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Engine/Level.h"
#include "Engine/StaticMesh.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/RotationMatrix.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Settings/QPFactorySettings.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

// Functions that other modules register to show their own building classes in blueprint previews

static TMap<const UClass*, FQPBuildableVisualizer>& GetVisualizers()
{
	static TMap<const UClass*, FQPBuildableVisualizer> visualizers;
	return visualizers;
}

void AQPBlueprintHologram::RegisterCustomBuildableVisualization(
	TSubclassOf<AQPBuildable> buildableClass, const FQPBuildableVisualizer& visualizer)
{
	if (buildableClass && buildableClass != AQPBuildable::StaticClass())
	{
		GetVisualizers().Add(buildableClass.Get(), visualizer);
	}
}

bool AQPBlueprintHologram::FindCustomVisualizer(TSubclassOf<AQPBuildable> buildableClass, FQPBuildableVisualizer& out_visualizer)
{
	for (const UClass* type = buildableClass.Get(); type && type != AQPBuildable::StaticClass(); type = type->GetSuperClass())
	{
		if (const FQPBuildableVisualizer* const visualizer = GetVisualizers().Find(type))
		{
			out_visualizer = *visualizer;
			return true;
		}
	}
	return false;
}

// Copying the whole blueprint to the preview

void AQPBlueprintHologram::SetupPreview()
{
	for (USceneComponent* const root : mNewRoots)
	{
		TArray<USceneComponent*> parts;
		root->GetChildrenComponents(true, parts);
		for (USceneComponent* const part : parts)
		{
			part->DestroyComponent();
		}
		root->DestroyComponent();
	}
	mNewRoots.Reset();
	mPlatformRoots.Reset();
	mCachedFactoryConnectionComponents.Reset();
	mCachedPipeConnectionComponents.Reset();
	mClearanceData.Reset();
	LoadBlueprintToOtherWorld();
	MeasureBounds();
	AlignBuildableRootWithBounds();
	// Removes the pointers to the buildings, which are destroyed when the next blueprint is loaded.
	mBuildableToNewRoot.Reset();
	if (IsValid(mBlueprintBoundsMesh.Get()))
	{
		mBlueprintBoundsMesh->DestroyComponent();
	}
	mBlueprintBoundsMesh = FHologramHelpers::CreateBoxMeshComponent(
		RootComponent, FTransform(mBlueprintBounds.GetCenter()), mBlueprintBounds.GetExtent());
	ShowDirection();
	SetupClearanceDetector();
}

void AQPBlueprintHologram::LoadBlueprintToOtherWorld()
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!mBlueprintDescriptor || !blueprints)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to load blueprint! Descriptor was Nullpeter Im holding drinks"));
		return;
	}
	TArray<AQPBuildable*> buildables;
	mShownHash = blueprints->GetBlueprintHash(mBlueprintDescriptor);
	blueprints->LoadStoredBlueprint(mBlueprintDescriptor, FTransform::Identity, buildables, true);
	DuplicateMeshComponentsFromBuildableArray(buildables);
	for (const AQPBuildable* const buildable : buildables)
	{
		const FTransform place = mBuildableToNewRoot.FindChecked(buildable)->GetRelativeTransform();
		TArray<FQPClearanceData> clearance;
		IQPClearanceInterface::Execute_GetClearanceData(buildable, clearance);
		for (FQPClearanceData& entry : clearance)
		{
			entry.RelativeTransform = entry.RelativeTransform * place;
			mClearanceData.Add(entry);
		}
	}
	PostInitializeClearanceData();
	CreateConnectionRepresentations(buildables);
}

void AQPBlueprintHologram::DuplicateMeshComponentsFromBuildableArray(const TArray<AQPBuildable*>& buildables)
{
	for (AQPBuildable* const buildable : buildables)
	{
		USceneComponent* const root = NewObject<USceneComponent>(this);
		root->SetMobility(EComponentMobility::Movable);
		root->SetupAttachment(RootComponent);
		root->SetRelativeTransform(buildable->GetActorTransform());
		root->RegisterComponent();
		mNewRoots.Add(root);
		if (buildable->IsA<AQPBuildableTrainPlatform>())
		{
			mPlatformRoots.Add(root);
		}
		mBuildableToNewRoot.Add(buildable, root);
		mCurrentDuplicatingBuildable = buildable;
		DuplicateBuilding(buildable, root);
	}
	mCurrentDuplicatingBuildable = nullptr;
	SetMaterialState(EHologramMaterialState::HMS_OK);
}

// Copying the meshes of one building to the preview

UStaticMeshComponent* AQPBlueprintHologram::AddMesh(USceneComponent* parent, UStaticMesh* mesh, const FTransform& place)
{
	UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(parent);
	component->SetMobility(EComponentMobility::Movable);
	component->SetupAttachment(parent);
	component->SetRelativeTransform(place);
	component->SetStaticMesh(mesh);
	SetupPreviewMesh(component);
	component->RegisterComponent();
	return component;
}

void AQPBlueprintHologram::DuplicateBuilding(AQPBuildable* buildable, USceneComponent* newRoot)
{
	FQPBuildableVisualizer visualizer;
	if (const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(buildable))
	{
		TArray<TObjectPtr<AQPBuildablePassthrough>> holes = lift->GetSnappedPassthroughs();
		holes.SetNum(2);
		TArray<TObjectPtr<UStaticMeshComponent>> pieces;
		lift->BuildStaticMeshes(newRoot, lift->GetTopTransform(), lift->GetIsReversed(), holes, pieces,
			[this](USceneComponent* parent) { return AddMesh(parent, nullptr); });
	}
	else if (AQPBuildablePole* const pole = Cast<AQPBuildablePole>(buildable))
	{
		const TArray<FInstanceData> instances = IProxmeshInterface::Execute_GetActorLightweightInstanceData(pole);
		for (const FInstanceData& instance : instances)
		{
			AddMesh(newRoot, instance.Mesh, instance.RelativeTransform);
		}
		if (instances.IsEmpty())
		{
			AddMesh(newRoot, pole->GetPoleMesh());
		}
	}
	else if (const AQPBuildablePipelineSupport* const support = Cast<AQPBuildablePipelineSupport>(buildable))
	{
		constexpr double HeadHeight = 95.;
		UStaticMesh* const mesh = support->FindSupportMesh();
		UStaticMesh* const head = support->GetDefaultMeshComponent()->GetStaticMesh();
		AddMesh(newRoot, mesh);
		if (mesh && head != mesh)
		{
			AddMesh(newRoot, head,
				FTransform(FRotator(support->GetVerticalAngle(), 0, 0), FVector(0, 0, support->GetSupportLength() - HeadHeight)));
		}
	}
	else if (const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(buildable))
	{
		for (FWireInstance strand : wire->GetWireInstances())
		{
			for (const int32 end : {0, 1})
			{
				strand.Locations[end] = newRoot->GetComponentTransform().TransformPosition(strand.CachedRelativeLocations[end]);
			}
			strand.WireMesh = AddMesh(newRoot, wire->GetWireMesh());
			AQPBuildableWire::UpdateWireInstanceMesh(strand);
		}
	}
	else if (const AQPBuildableLadder* const ladder = Cast<AQPBuildableLadder>(buildable))
	{
		for (int32 index = 0; index < ladder->GetLadderNumSegments(); ++index)
		{
			AddMesh(newRoot, ladder->GetLadderSegmentMesh(), ladder->GetSegmentTransform(index));
		}
	}
	else if (const AQPBuildableSignSupport* const signPole = Cast<AQPBuildableSignSupport>(buildable))
	{
		const FVector2D& scale = signPole->GetPoleScale();
		AddMesh(newRoot, signPole->FindBestHeightMesh(signPole->GetHeight()).Mesh,
			FTransform(FQuat::Identity, FVector::ZeroVector, FVector(scale.X, scale.Y, 1)));
	}
	else if (FindCustomVisualizer(buildable->GetClass(), visualizer))
	{
		visualizer.ExecuteIfBound(this, buildable, newRoot);
	}
	else
	{
		TArray<UStaticMeshComponent*> instanceMeshes;
		QPComponentHelpers::DuplicateComponents(buildable->GetClass(), newRoot,
			FQPComponentDuplicator::CreateUObject(this, &AQPBlueprintHologram::SetupComponent), &instanceMeshes);
		const AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(buildable);
		for (UStaticMeshComponent* const mesh :
			beam && beam->GetDefaultLength() > 0 ? instanceMeshes : TArray<UStaticMeshComponent*>())
		{
			mesh->SetWorldScale3D(FVector(1, 1, beam->GetLength() / beam->GetDefaultLength()));
		}
	}
}

USceneComponent* AQPBlueprintHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	if (!mCurrentDuplicatingBuildable || !componentTemplate)
	{
		// Hides the components of mBuildClass, because the preview only shows the buildings of the blueprint.
		return nullptr;
	}
	if (componentTemplate->IsA<USplineComponent>())
	{
		DuplicateSpline(attachParent, componentTemplate, componentName, attachSocketName);
		return nullptr;
	}
	const bool isPlainMesh = componentTemplate->GetClass() == UStaticMeshComponent::StaticClass();
	return isPlainMesh || componentTemplate->IsA<UQPColoredInstanceMeshProxy>() ||
				   componentTemplate->IsA<USkeletalMeshComponent>()
			   ? DuplicateMesh(attachParent, componentTemplate, componentName, attachSocketName)
			   : nullptr;
}

USceneComponent* AQPBlueprintHologram::DuplicateMesh(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	constexpr int32 Stencil = 2;
	const auto duplicate = [&](const FName& name)
	{
		UMeshComponent* const mesh = DuplicateComponent<UMeshComponent>(attachParent, componentTemplate, name, attachSocketName);
		SetupPreviewMesh(mesh);
		mesh->SetRenderCustomDepth(true);
		mesh->SetCustomDepthStencilValue(Stencil);
		if (UQPColoredInstanceMeshProxy* const coloredMesh = Cast<UQPColoredInstanceMeshProxy>(mesh))
		{
			coloredMesh->SetBlockInstancing(true);
		}
		return mesh;
	};
	// The first copy glows through whatever is in front of it. The second one shows the normal materials.
	UMeshComponent* const glow = duplicate(componentName);
	glow->ComponentTags.Remove(HOLOGRAM_MESH_TAG);
	glow->SetRenderInMainPass(false);
	for (int32 slot = 0; slot < glow->GetNumMaterials(); ++slot)
	{
		glow->SetMaterial(slot, UQPFactorySettings::Get()->mDefaultValidPlacementMaterial);
	}
	glow->RegisterComponent();
	duplicate(NAME_None)->RegisterComponent();
	return glow;
}

void AQPBlueprintHologram::DuplicateSpline(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	constexpr float Longest = 100000.f;
	constexpr float MeshLength = 120.f;
	const IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(mCurrentDuplicatingBuildable.Get());
	if (!line)
	{
		return;
	}
	USplineComponent* const spline =
		DuplicateComponent<USplineComponent>(attachParent, componentTemplate, componentName, attachSocketName);
	FSplineBuildings::FillSpline(spline, line->GetSplinePointData());
	spline->RegisterComponent();
	TArray<TObjectPtr<USplineMeshComponent>> pieces;
	UQPSplineMeshGenerationLibrary::BuildSplineMeshes(
		spline, Longest, line->GetSplineMesh(), MeshLength, pieces, [](USplineMeshComponent* piece) { SetupPreviewMesh(piece); });
}

// Connections

void AQPBlueprintHologram::CreateConnectionRepresentations(const TArray<AQPBuildable*>& buildables)
{
	// Copies open connections, because only these lead out of the blueprint. The level owns the copies. If the preview owned them, they
	// would be replicated, and its construct message would depend on the blueprint file, which may differ on client and server.
	const auto copyOpen = [this]<typename T>(const T& connection, USceneComponent* root, TArray<TObjectPtr<T>>& copies)
	{
		T* const copy = connection.IsConnected() || connection.IsSnapOnly()
							? nullptr
							: NewObject<T>(GetLevel(), connection.GetClass(), NAME_None, RF_Transient, connection.GetArchetype());
		if (copy)
		{
			copy->SetupAttachment(root);
			copy->SetRelativeTransform(connection.GetRelativeTransform());
			copies.Add(copy);
		}
		return copy;
	};
	for (const AQPBuildable* const buildable : buildables)
	{
		USceneComponent* const root = mBuildableToNewRoot.FindChecked(buildable);
		const AQPBuildableHologram* const preview = Cast<AQPBuildableHologram>(buildable->mHologramClass.GetDefaultObject());
		buildable->ForEachComponent<UQPFactoryConnectionComponent>(false,
			[&](UQPFactoryConnectionComponent* connection)
			{
				SetupFactoryConnectionMesh(connection, !preview || preview->ShouldUseConveyorConnectionFrameMesh(),
					!preview || preview->ShouldUseConveyorConnectionArrowMesh(), root);
				if (UQPFactoryConnectionComponent* const copy = copyOpen(*connection, root, mCachedFactoryConnectionComponents))
				{
					// The class of a belt or lift does not determine the directions of its ends.
					copy->SetDirection(connection->GetDirection());
				}
			});
		buildable->ForEachComponent<UQPPipeConnectionComponentBase>(false,
			[&](UQPPipeConnectionComponentBase* connection)
			{
				SetupPipeConnectionMesh(connection, !preview || preview->ShouldUsePipeConnectionFrameMesh(),
					!preview || preview->ShouldUsePipeConnectionArrowMesh(), root);
				if (const UQPPipeConnectionComponent* const pipe = Cast<UQPPipeConnectionComponent>(connection))
				{
					copyOpen(*pipe, root, mCachedPipeConnectionComponents);
				}
			});
		buildable->ForEachComponent<UQPPowerConnectionComponent>(
			false, [&](UQPPowerConnectionComponent* connection) { SetupPowerConnectionMesh(connection, root); });
	}
}

// Size of the blueprint

void AQPBlueprintHologram::MeasureBounds()
{
	constexpr double Grid = 100.;
	constexpr double Least = 50.;
	/** Buildings may extend past the bounds by this distance, in cm, before the bounds grow to the next grid line. */
	constexpr double Tolerance = 30.;
	FBox box = FHologramHelpers::CreateBoxFromCombinedClearanceData(mClearanceData, false);
	if (!box.IsValid)
	{
		box = FBox(FVector::ZeroVector, FVector::ZeroVector);
	}
	box.Min.Z = 0;
	const auto fit = [](double half) { return half <= Least ? Least : FMath::CeilToDouble((half - Tolerance) / Grid) * Grid; };
	const FVector extent = box.GetExtent();
	const FVector half(fit(extent.X), fit(extent.Y), 0);
	const FVector center(FMath::GridSnap(box.GetCenter().X, Grid), FMath::GridSnap(box.GetCenter().Y, Grid), 0);
	mBlueprintBounds = FBox(center - half, center + half + FVector(0, 0, FMath::Max(box.Max.Z, 0.)));
}

void AQPBlueprintHologram::AlignBuildableRootWithBounds()
{
	const FVector center = mBlueprintBounds.GetCenter();
	mBuildableRootOffset = FVector(center.X, center.Y, 0);
	mBlueprintBounds = FBox(mBlueprintBounds.Min - mBuildableRootOffset, mBlueprintBounds.Max - mBuildableRootOffset);
	for (USceneComponent* const root : mNewRoots)
	{
		root->SetRelativeLocation(root->GetRelativeLocation() - mBuildableRootOffset);
	}
	for (FQPClearanceData& clearance : mClearanceData)
	{
		clearance.RelativeTransform.AddToTranslation(-mBuildableRootOffset);
	}
}

void AQPBlueprintHologram::ShowDirection()
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	const float scale = settings->mBlueprintDirectionMeshScale;
	const FVector front = FVector::LeftVector;
	mBlueprintDirectionMesh->SetStaticMesh(settings->mBlueprintDirectionIndicatorMesh);
	mBlueprintDirectionMesh->SetMaterial(0, settings->mBlueprintDirectionIndicatorMaterial);
	const float length = settings->mBlueprintDirectionIndicatorMesh
							 ? float(settings->mBlueprintDirectionIndicatorMesh->GetBoundingBox().GetExtent().X)
							 : 0.f;
	const double distance = mBlueprintBounds.GetExtent().Y + (scale * length + settings->mBlueprintDirectionMeshForwardOffset);
	FVector place = mBlueprintBounds.GetCenter();
	place.Z = (settings->mBlueprintDirectionMeshPlaceOnGround ? 0. : place.Z) + settings->mBlueprintDirectionMeshHeightOffset;
	const FVector up =
		FQuat(front, FMath::DegreesToRadians(settings->mBlueprintDirectionMeshRotation)).RotateVector(FVector::UpVector);
	mBlueprintDirectionMesh->SetRelativeTransform(
		FTransform(FRotationMatrix::MakeFromXZ(front, up).ToQuat(), place + front * distance, FVector(scale)));
}
