#include "Holograms/Structures/QPStandaloneSignHologram.h"

#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Decor/Signs/QPBuildableSignBase.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPSignPoleHologram.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"

AQPStandaloneSignHologram::AQPStandaloneSignHologram()
{
	mUseGradualFoundationRotations = true;
	mAttachmentPointSnapDistanceThreshold = 10000.f;
	mBeamSnappingMode = EBeamSnappingMode::BSM_AllSides;
	mPillarSnappingMode = EPillarSnappingMode::PSM_AllSides;
	mWallSnapOffset = FVector(50, 0, 0);
}

void AQPStandaloneSignHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPStandaloneSignHologram, mChildSignPoleHologram);
}

void AQPStandaloneSignHologram::BeginPlay()
{
	Super::BeginPlay();
	mUseBuildClearanceOverlapSnapp = false;
	for (UClass* const hitClass :
		{AQPBuildableWall::StaticClass(), AQPBuildableFoundation::StaticClass(), AQPBuildableSignBase::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
	if (const AQPBuildableSignBase* const sign = GetDefaultBuildable<AQPBuildableSignBase>())
	{
		mSignSize = IQPSignInterface::Execute_GetWorldDimensions(sign);
		mPoleOffset = sign->GetPoleOffset();
		mPoleScale = sign->GetPoleScale();
		mSignToSignOffset = sign->GetSignToSignOffset();
	}
	if (mChildSignPoleHologram)
	{
		mChildSignPoleHologram->ForEachComponent<UStaticMeshComponent>(
			false, [this](UStaticMeshComponent* mesh) { mesh->SetRelativeScale3D(FVector(mPoleScale.X, mPoleScale.Y, 1)); });
	}
}

void AQPStandaloneSignHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	constexpr float UsualHeight = 200.f;
	Super::SpawnChildren(hologramOwner, spawnLocation, hologramInstigator);
	if (mDefaultSignSupportRecipe)
	{
		mChildSignPoleHologram = CastChecked<AQPSignPoleHologram>(
			SpawnChildHologramFromRecipe(this, TEXT("SignPole"), mDefaultSignSupportRecipe, hologramOwner, spawnLocation));
		mChildSignPoleHologram->SetDisabled(true);
		mChildSignPoleHologram->ResetBuildSteps();
		mChildSignPoleHologram->SetPoleHeight(UsualHeight);
	}
}

// Pole

bool AQPStandaloneSignHologram::IsOnPole() const
{
	return IsValid(mChildSignPoleHologram.Get()) && !mChildSignPoleHologram->IsDisabled();
}

void AQPStandaloneSignHologram::SetPoleDisabled(bool disabled)
{
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		mChildSignPoleHologram->SetDisabled(disabled);
	}
}

void AQPStandaloneSignHologram::MountOnPole()
{
	const FTransform pole = mChildSignPoleHologram->GetActorTransform();
	const double direction = mChildSignPoleHologram->GetHeightMultiplier();
	const FVector offset = pole.TransformVector(mPoleOffset) * direction;
	const FVector top(0, 0, mChildSignPoleHologram->GetActiveMeshHeight() * direction);
	SetActorLocationAndRotation(pole.GetLocation() + offset + top, FRotator(0, pole.Rotator().Yaw, 0));
}

AQPHologram* AQPStandaloneSignHologram::GetNudgeHologramTarget()
{
	return IsOnPole() ? static_cast<AQPHologram*>(mChildSignPoleHologram.Get()) : this;
}

int32 AQPStandaloneSignHologram::GetRotationStep() const
{
	return IsOnPole() ? 0 : Super::GetRotationStep();
}

void AQPStandaloneSignHologram::Scroll(int32 delta)
{
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		mChildSignPoleHologram->Scroll(delta);
	}
	Super::Scroll(delta);
}

// Placement in each frame

bool AQPStandaloneSignHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return Super::IsValidHitResult(hitResult) || (IsOnPole() && mChildSignPoleHologram->IsValidHitResult(hitResult));
}

void AQPStandaloneSignHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		mChildSignPoleHologram->SetSnapToGuideLines(mSnapToGuideLines);
		mChildSignPoleHologram->SetUseAutomaticBuildClearanceOverlapSnapp(mUseAutomaticBuildClearanceOverlapSnapp);
	}
}

bool AQPStandaloneSignHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep == ESignHologramBuildStep::ESHBS_AdjustHeight)
	{
		return false;
	}
	Unsnap();
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor()))
	{
		if (SnapToFoundation(foundation, hitResult))
		{
			return true;
		}
	}
	else if (AQPBuildableSignBase* const sign = Cast<AQPBuildableSignBase>(hitResult.GetActor()))
	{
		SetPoleDisabled(true);
		SnapToSign(sign, hitResult.Location);
		return true;
	}
	SetPoleDisabled(true);
	if (!Super::TrySnapToActor(hitResult))
	{
		mSnappedAttachmentPoint = nullptr;
	}
	return mSnappedBuilding != nullptr;
}

bool AQPStandaloneSignHologram::SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	const EFoundationSide side = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal)).Side;
	const bool isTopOrBottom = side == EFoundationSide::FoundationTop || side == EFoundationSide::FoundationBottom;
	if (foundation->mDisableAttachmentSnapOn.GetValueForSide(side) ||
		(mCanSnapToFoundationSide && (mSnapToGuideLines || !isTopOrBottom)))
	{
		return false;
	}
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		if (!mChildSignPoleHologram->TrySnapToActor(hitResult))
		{
			return false;
		}
		SetPoleDisabled(false);
		MountOnPole();
	}
	else
	{
		FVector location = hitResult.Location;
		FRotator rotation;
		SnapToFloor(foundation, location, rotation);
		rotation.Yaw += ApplyScrollRotationTo(0);
		AdjustForGround(location, rotation);
		SetActorLocationAndRotation(location, rotation);
	}
	mSnappedBuilding = foundation;
	return true;
}

void AQPStandaloneSignHologram::SnapToSign(AQPBuildableSignBase* sign, const FVector& hitLocation)
{
	constexpr double Step = 25.;
	const FVector2D other = IQPSignInterface::Execute_GetWorldDimensions(sign);
	const FVector forward = sign->GetActorForwardVector();
	const FVector up = sign->GetActorUpVector();
	const FVector aim = hitLocation - sign->GetActorLocation();
	const auto getDistance = [&aim](const FVector& edge, const FVector& along)
	{
		const FVector way = aim - edge;
		return float((way - along * (way | along)).Size());
	};
	const float top = getDistance(up * (other.Y / 2), forward);
	const float bottom = getDistance(up * (-other.Y / 2), forward);
	const float front = getDistance(forward * (other.X / 2), up);
	const float back = getDistance(forward * (-other.X / 2), up);

	const float nearest = FMath::Min(FMath::Min(top, bottom), FMath::Min(front, back));
	FVector offset(0, sign->GetSignToSignOffset() - mSignToSignOffset, 0);
	if (nearest == top || nearest == bottom)
	{
		offset.X = other.X / 2 - FMath::GridSnap(front, Step);
		offset.Z = (other.Y + mSignSize.Y) / (nearest == top ? 2 : -2);
	}
	else
	{
		offset.X = (other.X + mSignSize.X) / (nearest == front ? 2 : -2);
		offset.Z = other.Y / 2 - FMath::GridSnap(top, Step);
	}
	SetActorLocationAndRotation(sign->GetActorTransform().TransformPosition(offset), sign->GetActorRotation());
	mSnappedBuilding = sign;
}

void AQPStandaloneSignHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		SetPoleDisabled(false);
		mChildSignPoleHologram->SetHologramLocationAndRotation(hitResult);
	}
	else
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

void AQPStandaloneSignHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	Super::AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	if (!mChildSignPoleHologram)
	{
		// Raises the sign, because its location is its center. Otherwise, the lower half would be in the ground.
		TArray<const FQPClearanceData*> clearance;
		GetClearanceData(clearance);
		const FBox box = FHologramHelpers::CreateBoxFromCombinedClearanceData(clearance, false);
		out_adjustedLocation.Z -= box.IsValid ? box.Min.Z : 0.;
	}
}

void AQPStandaloneSignHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	if (IsOnPole())
	{
		MountOnPole();
	}
}

void AQPStandaloneSignHologram::OnInvalidHitResult()
{
	mSnappedBuilding = nullptr;
	if (IsValid(mChildSignPoleHologram.Get()))
	{
		mChildSignPoleHologram->OnInvalidHitResult();
	}
}

void AQPStandaloneSignHologram::CheckValidFloor()
{
	if (!IsValid(mChildSignPoleHologram.Get()))
	{
		Super::CheckValidFloor();
	}
}

// Construction

bool AQPStandaloneSignHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep == ESignHologramBuildStep::ESHBS_SnapToActor && IsOnPole() &&
		!mChildSignPoleHologram->DoMultiStepPlacement(isInputFromARelease))
	{
		SetIsChanged(true);
		mBuildStep = ESignHologramBuildStep::ESHBS_AdjustHeight;
		return false;
	}
	return true;
}

void AQPStandaloneSignHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	if (IsOnPole())
	{
		// Calculates the location from the pole, and ignores the location in the message.
		MountOnPole();
	}
}

AActor* AQPStandaloneSignHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	const int32 numBefore = out_children.Num();
	AActor* const built = Super::Construct(out_children, constructionID);
	AQPBuildableSignBase* const sign = Cast<AQPBuildableSignBase>(built);
	for (int32 index = numBefore; sign && index < out_children.Num(); ++index)
	{
		if (AQPBuildableSignSupport* const pole = Cast<AQPBuildableSignSupport>(out_children[index]))
		{
			pole->SetActorScale3D(FVector::OneVector);
			sign->AddSignPole(pole);
		}
	}
	return built;
}
