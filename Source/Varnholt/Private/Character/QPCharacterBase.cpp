#include "Character/QPCharacterBase.h"

#include "Camera/CameraTypes.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Equipment/QPDotReceiverComponent.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/Controller.h"
#include "Net/Replication.h"

AQPCharacterBase::AQPCharacterBase(const FObjectInitializer& initializer) : Super(initializer)
{
	mHealthComponent = CreateDefaultSubobject<UQPHealthComponent>(TEXT("HealthComponent"));
	mHealthComponent->SetNetAddressable();
	mDOTReceiverComponent = CreateDefaultSubobject<UQPDotReceiverComponent>(TEXT("DotReceiverComponent"));
	FAdjustDamageDelegate listener;
	listener.BindDynamic(this, &AQPCharacterBase::AdjustDamage);
	mHealthComponent->AddAdjustDamageListener(listener);
	const UFunction* const adjust = GetClass()->FindFunctionByName(TEXT("ReceivedAdjustDamage"));
	mHasAdjustDamageOverride = adjust && adjust->GetOwnerClass() != AQPCharacterBase::StaticClass();
}

void AQPCharacterBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCharacterBase, mHealthComponent);
	DOREPLIFETIME(AQPCharacterBase, mIsRagdolled);
	DOREPLIFETIME(AQPCharacterBase, mRagdollMeshLoc);
	DOREPLIFETIME(AQPCharacterBase, mRagdollMeshVelocity);
	DOREPLIFETIME(AQPCharacterBase, mRagdollMeshAngularVelocity);
	DOREPLIFETIME(AQPCharacterBase, mIsPossessed);
	DOREPLIFETIME(AQPCharacterBase, mIsInGas);
}

void AQPCharacterBase::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	// Stores the transform of the mesh before replication can start a ragdoll, because a ragdoll detaches the mesh.
	if (GetMesh3P())
	{
		mMeshRelativeTransform = GetMesh3P()->GetRelativeTransform();
	}
}

void AQPCharacterBase::BeginPlay()
{
	if (HasAuthority())
	{
		mHealthComponent->SetIsReplicated(true);
	}
	mHealthComponent->DeathDelegate.AddUniqueDynamic(this, &AQPCharacterBase::Died);
	mHealthComponent->OnTakeAnyDamageDelegate.AddUniqueDynamic(this, &AQPCharacterBase::OnTakeDamage);
	mHealthComponent->OnTakePointDamageDelegate.AddUniqueDynamic(this, &AQPCharacterBase::OnTakePointDamage);
	mHealthComponent->OnTakeRadialDamageDelegate.AddUniqueDynamic(this, &AQPCharacterBase::OnTakeRadialDamage);
	if (mClearanceData.IsEmpty() && GetMesh3P())
	{
		FQPClearanceData& room = mClearanceData.AddDefaulted_GetRef();
		room.Type = EClearanceType::CT_BlockEverything;
		room.ClearanceBox = GetMesh3P()->CalcLocalBounds().GetBox();
		room.RelativeTransform = mMeshRelativeTransform;
	}
	Super::BeginPlay();
}

void AQPCharacterBase::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	mHealthComponent->DeathDelegate.RemoveAll(this);
	mHealthComponent->OnTakeAnyDamageDelegate.RemoveAll(this);
	mHealthComponent->OnTakePointDamageDelegate.RemoveAll(this);
	mHealthComponent->OnTakeRadialDamageDelegate.RemoveAll(this);
}

void AQPCharacterBase::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (mIsRagdolled)
	{
		TickRagdoll();
	}
	else if (GetCharacterMovement()->IsFalling())
	{
		mLastFallingVelocity = GetVelocity();
		mHasLastFallingVelocity = true;
	}
}

void AQPCharacterBase::CalcCamera(float deltaTime, FMinimalViewInfo& inOutView)
{
	const float fieldOfView = inOutView.FOV;
	Super::CalcCamera(deltaTime, inOutView);
	inOutView.FOV = fieldOfView;
}

void AQPCharacterBase::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	SetOwner(newController);
	mIsPossessed = true;
	OnRep_IsPossessed();
}

void AQPCharacterBase::UnPossessed()
{
	Super::UnPossessed();
	mIsPossessed = false;
	OnRep_IsPossessed();
}

void AQPCharacterBase::OnRep_Controller()
{
	Super::OnRep_Controller();
	OnRep_IsPossessed();
}

void AQPCharacterBase::OnRep_IsPossessed()
{
	SetLocallyPossessed(mIsPossessed && IsLocallyControlled());
}

void AQPCharacterBase::SetLocallyPossessed(bool isLocallyPossessed)
{
	if (mIsLocallyPossessed != isLocallyPossessed)
	{
		mIsLocallyPossessed = isLocallyPossessed;
		Native_OnLocallyPossessedChanged(isLocallyPossessed);
		OnLocallyPossessedChanged(isLocallyPossessed);
	}
}

void AQPCharacterBase::LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ)
{
	UQPCharacterMovementComponent* const movement = Cast<UQPCharacterMovementComponent>(GetCharacterMovement());
	if (!movement || movement->IsFlying())
	{
		return;
	}
	if (HasAuthority() && IsPlayerControlled() && !IsLocallyControlled())
	{
		movement->Push({velocity, overrideXY, overrideZ});
	}
	else
	{
		Super::LaunchCharacter(velocity, overrideXY, overrideZ);
	}
}
