#include "Decor/QPBuildableBeam.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Holograms/Structures/QPBeamHologram.h"
#include "Net/Replication.h"

AQPBuildableBeam::AQPBuildableBeam(const FObjectInitializer& initializer) : Super(initializer)
{
	if (mMeshComponentProxy)
	{
		mMeshComponentProxy->SetMobility(EComponentMobility::Stationary);
	}
}

void AQPBuildableBeam::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableBeam, mLength);
}

void AQPBuildableBeam::BeginPlay()
{
	Super::BeginPlay();
	if (mLength <= 0)
	{
		mLength = mDefaultLength; // SetLength was not called
	}
	mEnd.Type = UQPBeamAttachmentPoint::StaticClass();
	mEnd.Owner = this;
	OnRep_Length();
}

void AQPBuildableBeam::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	OnRep_Length();
}

void AQPBuildableBeam::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	OnRep_Length();
}

void AQPBuildableBeam::SetLength(float length)
{
	if (HasAuthority())
	{
		mLength = mMaxLength > 0 ? FMath::Min(mMaxLength, length) : mDefaultLength;
		OnRep_Length();
	}
}

void AQPBuildableBeam::OnRep_Length()
{
	if (mLength <= 0 || mDefaultLength <= 0)
	{
		return;
	}
	const FVector scale = GetInstanceScale();
	if (IsValid(mMeshComponentProxy.Get()))
	{
		mMeshComponentProxy->SetRelativeScale3D(scale);
	}
	for (FInstanceHandle* const handle : GetLightweightInstanceHandles().Handles)
	{
		handle->SetScale(scale);
	}
	mEnd.RelativeTransform.SetLocation(FVector::ForwardVector * mLength);
}

void AQPBuildableBeam::GetAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points) const
{
	Super::GetAttachmentPoints(out_points);
	out_points.Add(&mEnd);
}

int32 AQPBuildableBeam::GetDismantleRefundReturnsMultiplier() const
{
	// The refund uses the same multiplier as the building costs of the beam.
	const AQPBeamHologram* const preview = Cast<AQPBeamHologram>(mHologramClass.GetDefaultObject());
	return (preview ? preview : GetDefault<AQPBeamHologram>())->GetCostMultiplier(mLength, mDefaultLength);
}
