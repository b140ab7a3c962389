#include "Holograms/Logistics/QPPoleHologram.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Conveyors/QPBuildablePole.h"
#include "Holograms/QPHologramHelpers.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPPoleHologram::AQPPoleHologram()
{
	mPoleMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("PoleMesh"));
	mPoleMeshComponent->SetupAttachment(RootComponent);
	SetupPreviewMesh(mPoleMeshComponent);
}

void AQPPoleHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPoleHologram, mPoleHeight);
}

void AQPPoleHologram::BeginPlay()
{
	Super::BeginPlay();
	mCanAdjustHeight = UQPPoleDescriptor::NumHeightMeshes(GetPoleDescriptor()) > 1;
	const FName tag = UQPPoleDescriptor::GetPoleHeightComponentTag();
	const TArray<UActorComponent*> tops = GetComponentsByTag(USceneComponent::StaticClass(), tag);
	if (!tops.IsEmpty())
	{
		mPoleHeightComponent = CastChecked<USceneComponent>(tops[0]);
	}
	else
	{
		UE_LOG(LogHologram, Warning, TEXT("%s::BeginPlay, no component tagged '%s' found."), *GetName(), *tag.ToString());
	}
	mPoleMesh = FindBestHeightMesh(mPoleHeight);
	UpdatePoleMesh();
}

// Height

FPoleHeightMesh AQPPoleHologram::FindBestHeightMesh(float height) const
{
	const AQPBuildablePoleBase* const pole = Cast<AQPBuildablePoleBase>(mBuildClass.GetDefaultObject());
	const FPoleHeightMesh best = pole ? pole->FindBestHeightMesh(height) : FPoleHeightMesh();
	return best.Mesh ? best : UQPPoleDescriptor::FindBestHeightMesh(GetPoleDescriptor(), height);
}

void AQPPoleHologram::SetPoleHeight(float height)
{
	mPoleHeight = height;
	if (mCanAdjustHeight)
	{
		mPoleMesh = FindBestHeightMesh(height);
		UpdatePoleMesh();
	}
	else if (mCanStack)
	{
		ShowStack(mPoleMeshComponent);
	}
}

void AQPPoleHologram::UpdatePoleHeightRelativeLoc()
{
	if (mPoleHeightComponent)
	{
		const FVector location = mPoleHeightComponent->GetRelativeLocation();
		mPoleHeightComponent->SetRelativeLocation(FVector(location.X, location.Y, mPoleMesh.Height));
	}
}

void AQPPoleHologram::UpdatePoleMesh()
{
	if (mPoleMesh.Mesh)
	{
		UpdatePoleHeightRelativeLoc();
		mPoleMeshComponent->SetStaticMesh(mPoleMesh.Mesh);
		mInstancedMeshComponent->SetStaticMesh(mPoleMesh.Mesh);
	}
	UpdateHeightClearance(mPoleMesh.Height);
}

// Build steps

void AQPPoleHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (IsAdjustingHeight())
	{
		SetPoleHeight(FHologramHelpers::CalcPoleHeight(hitResult, GetActorLocation()));
	}
	else
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

bool AQPPoleHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	if (IsAdjustingHeight() || (!mCanAdjustHeight && !IsCurrentBuildMode(mBuildModeZoop)))
	{
		return true;
	}
	mBuildStep = EPoleHologramBuildStep::PHBS_AdjustHeight;
	return false;
}

void AQPPoleHologram::ResetBuildSteps()
{
	mBuildStep = EPoleHologramBuildStep::PHBS_PlacementAndRotation;
	SetPoleHeight(0.f);
}

void AQPPoleHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPPoleHologram* const other = Cast<AQPPoleHologram>(hologram);
	if (other && mCanAdjustHeight && other->mCanAdjustHeight)
	{
		mBuildStep = other->mBuildStep;
		SetIsChanged(other->IsChanged());
		SetPoleHeight(other->mPoleHeight);
	}
}

void AQPPoleHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	if (AQPBuildablePole* const pole = Cast<AQPBuildablePole>(inBuildable))
	{
		pole->SetPoleHeight(mPoleMesh.Height);
	}
}
