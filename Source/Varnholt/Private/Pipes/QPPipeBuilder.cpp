#include "Pipes/QPPipeBuilder.h"

#include "Components/SceneComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Holograms/Logistics/QPSplineHologram.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeBuilderTrail.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

/** Maximum distance at which the driver can aim, in cm. */
static constexpr double Reach = 25'000;

AQPPipeBuilder::AQPPipeBuilder()
{
	SetReplicateMovement(true);
	mPipeSupportLocation = CreateDefaultSubobject<USceneComponent>(TEXT("PipeSupportLocation"));
	mPipeSupportLocation->SetupAttachment(RootComponent);
	mPipeSupportLocation->SetRelativeLocation(FVector(-mTrailDistance, 0, 0));
}

void AQPPipeBuilder::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipeBuilder, mTrail);
	DOREPLIFETIME(AQPPipeBuilder, mIsReadyToBuild);
}

void AQPPipeBuilder::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority() && mTrailClass)
	{
		mTrail = GetWorld()->SpawnActor<AQPPipeBuilderTrail>(
			mTrailClass, mPipeSupportLocation->GetComponentLocation(), GetActorRotation());
	}
}

void AQPPipeBuilder::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		ClearSplineAndSupport();
		if (IsValid(mTrail.Get()))
		{
			mTrail->Destroy();
		}
	}
	Super::EndPlay(reason);
}

void AQPPipeBuilder::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	if (IsValid(mInternalSplineSupport.Get()))
	{
		mInternalSplineSupport->Destroy();
	}
}

void AQPPipeBuilder::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	const bool isDrivenHere = GetController() && GetController()->IsLocalPlayerController();
	if (isDrivenHere)
	{
		UpdateAim();
	}
	if (!HasAuthority() && !isDrivenHere)
	{
		return;
	}
	if (mIsMoving)
	{
		TickMove(deltaSeconds);
	}
	else
	{
		// Moves down to the ground.
		AddActorWorldOffset(FVector(0, 0, GetWorld()->GetGravityZ()), true);
		if (GetController() && mHitResult.bBlockingHit)
		{
			TurnToAim();
		}
	}
	if (HasAuthority() && GetController())
	{
		PlaceHolograms();
	}
}

void AQPPipeBuilder::UpdateAim()
{
	FVector eyes;
	FRotator view;
	CastChecked<APlayerController>(GetController())->GetPlayerViewPoint(eyes, view);
	FHitResult hit;
	if (!GetWorld()->LineTraceSingleByChannel(hit, eyes, eyes + view.Vector() * Reach, BuildGunChannel,
			FCollisionQueryParams(TEXT("PipeBuilder"), false, this), IgnoreBlueprintBoxes()))
	{
		// Keeps the last hit.
		return;
	}
	mHitResult = hit;
	if (!HasAuthority())
	{
		Server_UpdateHitResult(hit);
	}
}

QP_SERVER_CALL(AQPPipeBuilder, Server_UpdateHitResult).FromAfar().OnAnyPlayer().PerSecond(1000);
void AQPPipeBuilder::Server_UpdateHitResult_Implementation(const FHitResult& hitResult)
{
	/** Additional distance, because the driver's camera is behind the pipe builder. */
	constexpr double FromCamera = 2'000;
	/** Maximum distance of the trace's ends. Generous, because the driver's computer may already show the pipe builder elsewhere. */
	constexpr double Furthest = 10 * Reach;
	const auto isWithin = [this](const FVector& place, double distance)
	{ return FVector::Dist(place, GetActorLocation()) <= distance; };
	if (hitResult.bBlockingHit && isWithin(hitResult.ImpactPoint, Reach + FromCamera) &&
		isWithin(hitResult.TraceStart, Furthest) && isWithin(hitResult.TraceEnd, Furthest))
	{
		mHitResult = hitResult;
		// The same for every line trace. A manipulated client could send another location, and the pipe would lead there.
		mHitResult.Location = hitResult.ImpactPoint;
		mHitResult.ImpactNormal = hitResult.ImpactNormal.GetSafeNormal();
		mHitResult.Normal = hitResult.Normal.GetSafeNormal();
	}
}

// Building pipes and supports

void AQPPipeBuilder::SetRecipeFromIndex(int32 index)
{
	const int32 count = mSplineAndSupportData.Num();
	mRecipeIndex = index < 0 ? FMath::Max(count - 1, 0) : index < count ? index : 0;
	if (!HasAuthority())
	{
		Server_SetRecipeFromIndex(index);
	}
}

void AQPPipeBuilder::Server_SetRecipeFromIndex_Implementation(int32 index)
{
	SetRecipeFromIndex(index);
}

void AQPPipeBuilder::SpawnHolograms()
{
	if (!HasAuthority() || !mSplineAndSupportData.IsValidIndex(mRecipeIndex))
	{
		return;
	}
	const FSplineSupportPair& recipes = mSplineAndSupportData[mRecipeIndex];
	const auto spawn = [this](TSubclassOf<UQPRecipe> recipe)
	{ return recipe ? AQPHologram::SpawnHologramFromRecipe(recipe, this, GetActorLocation(), nullptr) : nullptr; };
	if (!IsValid(mSplineHologram.Get()))
	{
		mSplineHologram = Cast<AQPSplineHologram>(spawn(recipes.SplineRecipeClass));
	}
	if (!IsValid(mSupportHologram.Get()))
	{
		mSupportHologram = Cast<AQPPipelineSupportHologram>(spawn(recipes.SplineSupportRecipeClass));
	}
}

void AQPPipeBuilder::ClearSplineAndSupport()
{
	if (!HasAuthority())
	{
		return;
	}
	for (AQPHologram* const hologram : {static_cast<AQPHologram*>(mSplineHologram), static_cast<AQPHologram*>(mSupportHologram)})
	{
		if (IsValid(hologram))
		{
			hologram->Destroy();
		}
	}
	mSplineHologram = nullptr;
	mSupportHologram = nullptr;
	mIsReadyToBuild = false;
}

void AQPPipeBuilder::SetHologramsActive(bool active)
{
	for (AQPHologram* const hologram : {static_cast<AQPHologram*>(mSupportHologram), static_cast<AQPHologram*>(mSplineHologram)})
	{
		if (IsValid(hologram))
		{
			hologram->SetActorHiddenInGame(!active);
		}
	}
}

void AQPPipeBuilder::SetupSplineAndSupport()
{
	if (!HasAuthority())
	{
		Server_SetupSplineAndSupport();
		return;
	}
	if (mIsReadyToBuild)
	{
		return;
	}
	SpawnHolograms();
	if (!IsValid(mSplineHologram.Get()))
	{
		UE_LOG(LogHologram, Warning, TEXT("%s has no recipe for a pipe that it could build."), *GetName());
		return;
	}
	FVector place = mPipeSupportLocation->GetComponentLocation();
	if (IsValid(mSupportHologram.Get()))
	{
		mSupportHologram->SetActorLocationAndRotation(place, mPipeSupportLocation->GetComponentRotation());
		BuildSupport();
		place = mInternalSplineSupport ? mInternalSplineSupport->GetSnapConnection()->GetConnectorLocation() : place;
	}
	StartSegment(mInternalSplineSupport, place);
	SetHologramsActive(true);
	mIsReadyToBuild = true;
}

QP_SERVER_CALL(AQPPipeBuilder, Server_SetupSplineAndSupport).PerSecond(2);
void AQPPipeBuilder::Server_SetupSplineAndSupport_Implementation()
{
	SetupSplineAndSupport();
}

static void Place(AQPHologram& hologram, const FHitResult& hit, bool snaps)
{
	hologram.ResetConstructDisqualifiers();
	hologram.PreHologramPlacement(hit);
	if (!snaps || !hologram.TrySnapToActor(hit))
	{
		hologram.SetHologramLocationAndRotation(hit);
	}
	hologram.PostHologramPlacement(hit);
}

void AQPPipeBuilder::StartSegment(AActor* building, const FVector& place)
{
	mSplineHologram->ResetBuildSteps();
	Place(*mSplineHologram, FHitResult(building, nullptr, place, FVector::UpVector), true);
	// Completes the start of the pipe. If a new support is built there, a second step sets its height.
	for (int32 step = 0;
		 step < 2 && mSplineHologram->GetCurrentBuildStep() != ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding; ++step)
	{
		mSplineHologram->DoMultiStepPlacement(false);
	}
	checkf(mSplineHologram->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding,
		TEXT("Make sure we are in the expected build state"));
}

void AQPPipeBuilder::PlaceHolograms()
{
	if (!mIsReadyToBuild || !mHitResult.bBlockingHit || !IsValid(mSplineHologram.Get()))
	{
		return;
	}
	Place(*mSplineHologram, mHitResult, false);
	if (!IsValid(mSupportHologram.Get()))
	{
		return;
	}
	FSplinePointData end;
	mSplineHologram->GetLastSplineData(end);
	mSupportHologram->SetHologramLocationAndRotation(mHitResult);
	mSupportHologram->SetActorRotation(FRotator(0, end.LeaveTangent.Rotation().Yaw, 0));
	// Hides the supports that the pipe preview creates itself, because mSupportHologram already shows the new support.
	for (AQPHologram* const own : mSplineHologram->GetHologramChildren())
	{
		own->SetActorHiddenInGame(true);
	}
}

void AQPPipeBuilder::BuildSupport()
{
	TArray<AActor*> along;
	mInternalSplineSupport = Cast<AQPBuildablePipelineSupport>(mSupportHologram->Construct(along, FNetConstructionID()));
}

void AQPPipeBuilder::BuildSegment()
{
	PlaceHolograms();
	if (IsValid(mSupportHologram.Get()))
	{
		BuildSupport();
		if (mInternalSplineSupport)
		{
			// Snaps the end of the pipe to the new support, on the side toward the start of the pipe.
			const FVector top = mInternalSplineSupport->GetSnapConnection()->GetConnectorLocation();
			const FVector way = (mSplineHologram->GetActorLocation() - top).GetSafeNormal();
			Place(*mSplineHologram, FHitResult(mInternalSplineSupport, nullptr, top + way, FVector::UpVector), true);
		}
	}
	TArray<AActor*> along;
	AActor* const built = mSplineHologram->Construct(along, FNetConstructionID());
	FSplinePointData end;
	mSplineHologram->GetLastSplineData(end);
	StartSegment(built, mSplineHologram->GetActorTransform().TransformPosition(end.Location));
	// AddPipeline is called last, because it hides the pipe, and nothing can be connected to hidden buildings.
	AQPBuildablePipeline* const pipeline = Cast<AQPBuildablePipeline>(built);
	if (pipeline && IsValid(mTrail.Get()))
	{
		mTrail->AddPipeline(pipeline);
	}
}

// Movement

void AQPPipeBuilder::OnPrimaryFirePressed()
{
	if (!mIsReadyToBuild || !mHitResult.bBlockingHit)
	{
		return;
	}
	if (HasAuthority())
	{
		BuildSegment();
	}
	else
	{
		Server_PrimaryFire();
	}
	StartTravel();
}

QP_SERVER_CALL(AQPPipeBuilder, Server_PrimaryFire).PerSecond(5);
void AQPPipeBuilder::Server_PrimaryFire_Implementation()
{
	OnPrimaryFirePressed();
}

void AQPPipeBuilder::OnSecondaryFirePressed()
{
	if (!HasAuthority())
	{
		Server_SecondaryFire();
	}
	ClearSplineAndSupport();
	if (mHitResult.bBlockingHit)
	{
		StartTravel();
	}
}

void AQPPipeBuilder::Server_SecondaryFire_Implementation()
{
	OnSecondaryFirePressed();
}

void AQPPipeBuilder::TurnToAim()
{
	SetActorRotation(FRotator(0, (mHitResult.ImpactPoint - GetActorLocation()).Rotation().Yaw, 0));
}

void AQPPipeBuilder::StartTravel()
{
	if (!mIsMoving)
	{
		// The server may receive the last aim and the click in the same frame, before Tick has turned the vehicle.
		TurnToAim();
	}
	mMoveStartLocation = mPipeSupportLocation->GetComponentLocation();
	const FVector way = (mHitResult.ImpactPoint - mMoveStartLocation).GetSafeNormal();
	mMoveTargetLocation = mHitResult.ImpactPoint + way * mTrailDistance;
	SetActorRotation(way.Rotation());
	mIsMoving = true;
	mMoveProgress = 0.f;
}

void AQPPipeBuilder::TickMove(float deltaSeconds)
{
	mMoveProgress = FMath::Min(mMoveProgress + deltaSeconds / FMath::Max(mMoveTime, UE_KINDA_SMALL_NUMBER), 1.f);
	const float height = mHeightCurve ? mHeightCurve->GetFloatValue(mMoveProgress) : 0.f;
	SetActorLocation(FMath::Lerp(mMoveStartLocation, mMoveTargetLocation, double(mMoveProgress)) + FVector(0, 0, height));
	mIsMoving = mMoveProgress < 1.f;
}
