#include "Holograms/Logistics/QPPipelineSupportHologram.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Settings/QPGameUserSettings.h"

bool AQPPipelineSupportHologram::mTiltOnlyWhileSnapping = false;

static constexpr float TiltStep = 22.5f;
static constexpr float SteepestTilt = 90.f;

void AQPPipelineSupportHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipelineSupportHologram, mSupportLength);
	DOREPLIFETIME(AQPPipelineSupportHologram, mVerticalAngle);
}

void AQPPipelineSupportHologram::BeginPlay()
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	mTiltOnlyWhileSnapping = settings && settings->GetBoolOptionValue(TEXT("QP.OnlySetVerticalPoleRotationWhileHoldingSnap"));
	Super::BeginPlay();
	ForEachComponent<UQPPipeConnectionComponentBase>(false,
		[this](UQPPipeConnectionComponentBase* connection)
		{
			if (!mSnapConnection && connection->GetPipeConnectionType() == EPipeConnectionType::PCT_SNAP_ONLY)
			{
				mSnapConnection = connection;
			}
		});
	checkf(mSnapConnection, TEXT("Pipeline supports must have a snap only connection."));

	const auto findTagged = [this](UClass* type, FName tag)
	{
		const TArray<UActorComponent*> found = GetComponentsByTag(type, tag);
		return found.IsEmpty() ? nullptr : found[0];
	};
	mSupportMeshComponent =
		Cast<UStaticMeshComponent>(findTagged(UStaticMeshComponent::StaticClass(), UQPPoleDescriptor::GetPoleMeshComponentTag()));
	mSupportLengthComponent =
		Cast<USceneComponent>(findTagged(USceneComponent::StaticClass(), UQPPoleDescriptor::GetPoleHeightComponentTag()));
	mSupportLengthComponent = mSupportLengthComponent ? mSupportLengthComponent.Get() : mSnapConnection.Get();
	mLengthComponentBaseOffset = mSupportLengthComponent->GetRelativeLocation().Z;
	mCanAdjustLength = UQPPoleDescriptor::NumHeightMeshes(GetPoleDescriptor()) > 1;
	mSupportMesh = UQPPoleDescriptor::FindBestHeightMesh(GetPoleDescriptor(), mSupportLength);
	UpdateSupportMesh();
}

// Length and tilt

void AQPPipelineSupportHologram::SetSupportLength(float length)
{
	mSupportLength = length;
	if (mCanAdjustLength)
	{
		mSupportMesh = UQPPoleDescriptor::FindBestHeightMesh(GetPoleDescriptor(), length);
		UpdateSupportMesh();
	}
	else if (mCanStack && mSupportMeshComponent)
	{
		ShowStack(mSupportMeshComponent);
	}
}

void AQPPipelineSupportHologram::UpdateSupportLengthRelativeLoc()
{
	if (mSupportLengthComponent)
	{
		const FVector location = mSupportLengthComponent->GetRelativeLocation();
		mSupportLengthComponent->SetRelativeLocationAndRotation(
			FVector(location.X, location.Y, mLengthComponentBaseOffset + mSupportMesh.Height), FRotator(mVerticalAngle, 0, 0));
	}
}

void AQPPipelineSupportHologram::UpdateSupportMesh()
{
	if (!mSupportMesh.Mesh)
	{
		return;
	}
	UpdateSupportLengthRelativeLoc();
	if (mSupportMeshComponent)
	{
		mSupportMeshComponent->SetStaticMesh(mSupportMesh.Mesh);
	}
	mInstancedMeshComponent->SetStaticMesh(mSupportMesh.Mesh);
	UpdateHeightClearance(mSupportMesh.Height);
}

void AQPPipelineSupportHologram::TiltTowards(float horizontalOffset)
{
	constexpr float PerOffset = 1.8f / TiltStep;
	// Ignores small sideways movements while the mouse also changes the length.
	const float dead = mTiltOnlyWhileSnapping ? 0.f : 30.f;
	int32 steps = 0;
	if (horizontalOffset > dead)
	{
		steps = FMath::RoundToInt((horizontalOffset - dead) * PerOffset) + (dead > 0 ? 1 : 0);
	}
	else if (horizontalOffset < -dead)
	{
		steps = FMath::RoundToInt((horizontalOffset + dead) * PerOffset) - (dead > 0 ? 1 : 0);
	}
	mVerticalAngle = FMath::Clamp(steps * TiltStep, -SteepestTilt, SteepestTilt);
	UpdateSupportMesh();
}

void AQPPipelineSupportHologram::Scroll(int32 delta)
{
	if (mIsAdjustingLength && mCanAdjustVerticalAngle && !IsTiltingByAim())
	{
		const int32 steps = delta + FMath::TruncToInt(mVerticalAngle / TiltStep);
		mVerticalAngle = FMath::Clamp(steps * TiltStep, -SteepestTilt, SteepestTilt);
		UpdateSupportLengthRelativeLoc();
	}
	else
	{
		Super::Scroll(delta);
	}
}

void AQPPipelineSupportHologram::SnapToConnection(
	const UQPPipeConnectionComponentBase* connection, const AQPBuildableHologram* pipe)
{
	const FTransform& target = connection->GetComponentTransform();
	mVerticalAngle = float(target.Rotator().Pitch);
	UpdateSupportLengthRelativeLoc();
	const FTransform top = mSnapConnection->GetComponentTransform().GetRelativeTransform(GetActorTransform());
	SetActorTransform(top.Inverse() * target);
	mSnappedBuilding = pipe ? pipe->GetSnappedBuilding() : nullptr;
}

// Placing the support: first its location, then its length and tilt

void AQPPipelineSupportHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	constexpr double UprightFace = 0.1;
	if (!mIsAdjustingLength)
	{
		if (Cast<AQPBuildableFoundation>(mSnappedBuilding.Get()) && hitResult.ImpactNormal.Z < UprightFace)
		{
			AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
		}
		Super::SetHologramLocationAndRotation(hitResult);
		UpdateSupportLengthRelativeLoc();
		return;
	}
	float offset = 0.f;
	const float height = FHologramHelpers::CalcPoleHeightAndHorisontalOffset(offset, hitResult, GetActorLocation());
	if (IsTiltingByAim())
	{
		TiltTowards(offset);
	}
	else
	{
		SetSupportLength(height);
	}
}

bool AQPPipelineSupportHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	if (mIsAdjustingLength || (!mCanAdjustLength && !mCanAdjustVerticalAngle && !IsCurrentBuildMode(mBuildModeZoop)))
	{
		return true;
	}
	mIsAdjustingLength = true;
	return false;
}

void AQPPipelineSupportHologram::ResetBuildSteps()
{
	mVerticalAngle = 0.f;
	SetSupportLength(0.f);
	mIsAdjustingLength = false;
}

void AQPPipelineSupportHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPPipelineSupportHologram* const other = Cast<AQPPipelineSupportHologram>(hologram);
	if (other && mCanAdjustLength == other->mCanAdjustLength && mCanAdjustVerticalAngle == other->mCanAdjustVerticalAngle)
	{
		mIsAdjustingLength = other->mIsAdjustingLength;
		SetIsChanged(other->IsChanged());
		mVerticalAngle = other->mVerticalAngle;
		SetSupportLength(other->mSupportLength);
	}
}

bool AQPPipelineSupportHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	const AQPBuildablePipelineSupport* const support = Cast<AQPBuildablePipelineSupport>(actor);
	return support && support->CanStack() == mCanStack && Super::IsHologramIdenticalToActor(actor, hologramLocationOffset);
}

void AQPPipelineSupportHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	AQPBuildablePipelineSupport* const support = CastChecked<AQPBuildablePipelineSupport>(inBuildable);
	support->SetVerticalAngle(mVerticalAngle);
	support->SetSupportLength(mSupportMesh.Height);
}
