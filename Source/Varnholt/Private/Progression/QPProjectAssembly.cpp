#include "Progression/QPProjectAssembly.h"

#include "Components/SkeletalMeshComponent.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"

AQPProjectAssembly::AQPProjectAssembly()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	mMainSkeletalMeshComponent = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("MainMesh"));
	mMainSkeletalMeshComponent->SetupAttachment(RootComponent);
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
	bReplicates = true;
	bAlwaysRelevant = true;
	NetDormancy = DORM_DormantAll;
}

void AQPProjectAssembly::BeginPlay()
{
	Super::BeginPlay();
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->mOnCurrentGamePhaseUpdated.AddUniqueDynamic(this, &AQPProjectAssembly::OnGamePhaseChanged);
	}
	if (AQPGameState* const state = AQPGameState::Find(this))
	{
		state->SetProjectAssembly(this);
	}
	if (IsValid(mSpaceElevator.Get()))
	{
		mTargetLocation = GetPlaceAboveElevator();
		SetActorLocation(mTargetLocation);
	}
}

void AQPProjectAssembly::EndPlay(const EEndPlayReason::Type reason)
{
	AQPGameState* const state = AQPGameState::Find(this);
	if (state && state->GetProjectAssembly() == this)
	{
		state->SetProjectAssembly(nullptr);
	}
	Super::EndPlay(reason);
}

// Movement

FVector AQPProjectAssembly::GetPlaceAboveElevator() const
{
	const FVector elevator = mSpaceElevator->GetActorLocation();
	return FVector(elevator.X, elevator.Y, mProjectAssemblyHeight);
}

void AQPProjectAssembly::UpdatePosition_Implementation()
{
	if (IsValid(mSpaceElevator.Get()))
	{
		mTargetLocation = GetPlaceAboveElevator();
		BeginMoveToTarget();
	}
}

void AQPProjectAssembly::BeginMoveToTarget_Implementation()
{
	if (HasAuthority())
	{
		// Sends the target to clients. Needed even if the assembly is already moving, because the target may have changed.
		FlushNetDormancy();
		mIsMovingToTarget = true;
		SetActorTickEnabled(true);
	}
}

void AQPProjectAssembly::OnTargetReached_Implementation()
{
	if (HasAuthority() && mIsMovingToTarget)
	{
		FlushNetDormancy();
		mIsMovingToTarget = false;
		SetActorTickEnabled(false);
		SetActorLocation(mTargetLocation);
	}
}

void AQPProjectAssembly::OnRep_IsMovingToTarget()
{
	SetActorTickEnabled(mIsMovingToTarget);
	if (!mIsMovingToTarget)
	{
		ArriveOnClient();
	}
}

void AQPProjectAssembly::ArriveOnClient()
{
	if (GetActorLocation() != mTargetLocation)
	{
		SetActorLocation(mTargetLocation);
		OnTargetReached();
	}
}

void AQPProjectAssembly::Tick(float dt)
{
	Super::Tick(dt);
	if (!mIsMovingToTarget)
	{
		return;
	}
	FVector from = GetActorLocation();
	from.Z = mProjectAssemblyHeight;
	const double step = mMovementSpeed * dt;
	const FVector next = from + (mTargetLocation - from).GetSafeNormal() * step;
	if ((mTargetLocation - next).GetAbsMax() <= step)
	{
		HasAuthority() ? OnTargetReached() : ArriveOnClient();
	}
	else
	{
		SetActorLocation(next);
	}
}

void AQPProjectAssembly::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPProjectAssembly, mIsMovingToTarget);
	DOREPLIFETIME(AQPProjectAssembly, mTargetLocation);
}
