#include "Blueprints/QPBlueprintHologram.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPBlueprintHologram::AQPBlueprintHologram()
{
	mBlueprintDirectionMesh = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("Blueprint Direction Mesh"));
	mBlueprintDirectionMesh->SetupAttachment(RootComponent);
	mBlueprintDirectionMesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mBlueprintDirectionMesh->SetCollisionResponseToAllChannels(ECR_Ignore);
	mBlueprintDirectionMesh->SetRenderCustomDepth(true);
	mBlueprintDirectionMesh->SetCustomDepthStencilValue(1);
	mBlueprintDirectionMesh->SetCustomDepthStencilWriteMask(ERendererStencilMask::ERSM_1);
}

void AQPBlueprintHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBlueprintHologram, mBlueprintDescName);
}

void AQPBlueprintHologram::BeginPlay()
{
	Super::BeginPlay();
	for (UClass* const hitClass : {AQPBuildableFoundation::StaticClass(), AQPBuildableWall::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
	if (const UQPBuildGunStateBuild* const state = HasAuthority() ? GetBuildState() : nullptr)
	{
		SetBlueprintDescriptor(state->GetActiveBlueprintDescriptor());
	}
	SetupPreview();
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->OnBlueprintDescriptorUpdated.AddUniqueDynamic(this, &AQPBlueprintHologram::OnBlueprintDescriptorUpdated);
	}
}

void AQPBlueprintHologram::SetBlueprintDescriptor(UQPBlueprintDescriptor* descriptor)
{
	mBlueprintDescriptor = descriptor;
	if (descriptor)
	{
		mBlueprintDescName = descriptor->GetBlueprintNameAsString();
	}
}

void AQPBlueprintHologram::OnRep_BlueprintDescName()
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (HasAuthority() || mBlueprintDescName.IsEmpty())
	{
		return;
	}
	mBlueprintDescriptor = blueprints ? blueprints->GetBlueprintDescriptorByName(mBlueprintDescName) : nullptr;
	if (HasActorBegunPlay())
	{
		SetupPreview();
	}
}

void AQPBlueprintHologram::OnBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor)
{
	// Updates the preview only if the blueprint file has changed. Most updates only change the blueprint's description, icon or color. If the
	// blueprint was deleted, the preview stays as it is, but cannot be built.
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (descriptor && descriptor == mBlueprintDescriptor && blueprints->IsStored(descriptor) &&
		blueprints->GetBlueprintHash(descriptor) != mShownHash)
	{
		SetupPreview();
	}
}

TArray<FItemAmount> AQPBlueprintHologram::GetCost(bool) const
{
	return mBlueprintDescriptor ? mBlueprintDescriptor->GetCost() : TArray<FItemAmount>();
}

void AQPBlueprintHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints || !blueprints->IsStored(mBlueprintDescriptor))
	{
		// The blueprint was deleted.
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

bool AQPBlueprintHologram::PrepareForNext()
{
	// Reuses the preview. A new preview would have to copy thousands of components again.
	LockHologramPosition(false);
	SetScrollRotateValue(GetScrollRotateValue());
	SetIsChanged(false);
	SetIsPendingToBeConstructed(false);
	// Altered clients may send parts. The server would check them in each frame.
	return IsValid(mBlueprintDescriptor.Get()) && GetHologramChildren().IsEmpty();
}

/** Fits a machine's legs to the ground. If one foot has no ground below it, all legs keep their lengths. */
static void PutOnGround(const AQPBuildable* buildable)
{
	UQPFactoryLegsComponent* const legs = buildable->FindComponentByClass<UQPFactoryLegsComponent>();
	const TArray<FFeetOffset> feet =
		legs ? legs->TraceFeetOffsets(buildable->GetActorTransform(), buildable) : TArray<FFeetOffset>();
	if (!feet.IsEmpty() && !feet.ContainsByPredicate([](const FFeetOffset& foot) { return !foot.IsValidOffset; }))
	{
		legs->SetFeetOffsets(feet);
	}
}

AActor* AQPBlueprintHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!mBlueprintDescriptor || !blueprints)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to construct blueprint! Descriptor was Nullpeter"));
		return nullptr;
	}
	const FTransform place = RootComponent->GetComponentTransform();
	FTransform origin = place;
	origin.SetLocation(place.TransformPosition(-mBuildableRootOffset));

	FActorSpawnParameters parameters;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPBlueprintProxy* const proxy =
		GetWorld()->SpawnActor<AQPBlueprintProxy>(AQPBlueprintProxy::StaticClass(), place, parameters);
	proxy->Setup(FText::FromString(mBlueprintDescriptor->GetBlueprintNameAsString()), mBlueprintBounds);
	AQPBuildableBlueprintDesigner* const designer = IsValid(mBlueprintDesigner.Get()) ? mBlueprintDesigner.Get() : nullptr;
	const auto setUp = [designer](AQPBuildable* buildable)
	{
		if (designer)
		{
			designer->OnBuildableConstructedInsideDesigner(buildable);
		}
		if (AQPBuildableGeneratorGeoThermal* const generator = Cast<AQPBuildableGeneratorGeoThermal>(buildable))
		{
			// Removes the reference to the geyser at the location where the blueprint was made.
			generator->ClearExtractableResource();
		}
	};
	TArray<AQPBuildable*> buildables;
	blueprints->LoadStoredBlueprint(
		mBlueprintDescriptor, origin, buildables, false, designer, mConstructionInstigator, setUp, proxy);
	UE_LOG(LogFactoryBlueprint, Log, TEXT("NumberOfActors Constructed: %i"), buildables.Num());
	if (buildables.IsEmpty())
	{
		proxy->Destroy();
		return nullptr;
	}
	for (AQPBuildable* const buildable : buildables)
	{
		ClearPlants(*buildable);
		PutOnGround(buildable);
		out_children.Add(buildable);
	}
	proxy->FinishSpawning(place, true);
	return proxy;
}
