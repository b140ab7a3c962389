#include "Blueprints/QPBlueprintDesignerHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Components/BoxComponent.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPBuildableStorage.h"

void AQPBlueprintDesignerHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBlueprintDesignerHologram, mStorageHologram);
}

USceneComponent* AQPBlueprintDesignerHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	if (componentTemplate->IsA<USceneComponent>() && componentTemplate->GetName().Equals(TEXT("StorageLocation")))
	{
		mStorageLocation = DuplicateComponent<USceneComponent>(attachParent, componentTemplate, componentName, attachSocketName);
		mStorageLocation->RegisterComponent();
		return mStorageLocation;
	}
	return Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
}

void AQPBlueprintDesignerHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	Super::SpawnChildren(hologramOwner, spawnLocation, hologramInstigator);
	const AQPBuildableBlueprintDesigner* const designer = GetDefaultBuildable<AQPBuildableBlueprintDesigner>();
	if (designer && designer->GetDefaultStorageRecipe())
	{
		mStorageHologram = CastChecked<AQPBuildableHologram>(SpawnChildHologramFromRecipe(
			this, TEXT("Storage"), designer->GetDefaultStorageRecipe(), hologramOwner, spawnLocation));
		mStorageHologram->SetNeedsValidFloor(false);
	}
}

void AQPBlueprintDesignerHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	OnHologramTransformUpdated();
}

void AQPBlueprintDesignerHologram::OnHologramTransformUpdated()
{
	if (IsValid(mStorageHologram.Get()) && mStorageLocation)
	{
		mStorageHologram->SetActorTransform(mStorageLocation->GetComponentTransform());
	}
}

void AQPBlueprintDesignerHologram::InitializeClearanceData()
{
	constexpr double Margin = 500.;
	Super::InitializeClearanceData();
	const AQPBuildableBlueprintDesigner* const designer = GetDefaultBuildable<AQPBuildableBlueprintDesigner>();
	if (!designer)
	{
		return;
	}
	const UBoxComponent* const base = designer->GetCollisionComponent();
	const FVector margin = base->GetUnscaledBoxExtent() * base->GetRelativeScale3D() + FVector(Margin, Margin, 0);
	FQPClearanceData around;
	around.Type = EClearanceType::CT_Soft;
	around.ClearanceBox = FBox(-margin, margin);
	around.RelativeTransform = FTransform(base->GetRelativeLocation());
	mClearanceData.Add(around);

	const FVector half = designer->GetBlueprintDesignerSize() / 2;
	FQPClearanceData room;
	room.Type = EClearanceType::CT_BlockEverything;
	room.ClearanceBox = FBox(-half, half);
	room.RelativeTransform = FTransform(FVector(0, 0, designer->GetFloorHeight() + half.Z));
	mClearanceData.Add(room);
}

AActor* AQPBlueprintDesignerHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const built = Super::Construct(out_children, constructionID);
	AQPBuildableBlueprintDesigner* const designer = Cast<AQPBuildableBlueprintDesigner>(built);
	const TSubclassOf<AQPBuildable> storageClass =
		designer ? AQPBuildable::GetBuildableClassFromRecipe(designer->GetDefaultStorageRecipe()) : nullptr;
	for (AActor* const child : out_children)
	{
		if (storageClass && child->GetClass() == storageClass)
		{
			designer->SetStorage(CastChecked<AQPBuildableStorage>(child));
		}
	}
	return built;
}
