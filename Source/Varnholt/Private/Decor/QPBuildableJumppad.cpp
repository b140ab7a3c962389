#include "Decor/QPBuildableJumppad.h"

#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Machines/QPProductionStatus.h"
#include "Net/Replication.h"
#include "TimerManager.h"

AQPBuildableJumppad::AQPBuildableJumppad(const FObjectInitializer& initializer) : Super(initializer)
{
	mLauncherMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("LauncherMeshComponent"));
	mLauncherMeshComponent->SetupAttachment(RootComponent);
	mLauncherMeshComponent->SetMobility(EComponentMobility::Static);
	mLauncherBox = CreateDefaultSubobject<UBoxComponent>(TEXT("LauncherBox"));
	mLauncherBox->SetupAttachment(mLauncherMeshComponent);
	mLauncherBox->SetMobility(EComponentMobility::Static);
	mLauncherBox->SetGenerateOverlapEvents(true);
}

void AQPBuildableJumppad::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableJumppad, mHasPowerForLaunch);
	DOREPLIFETIME_CONDITION(AQPBuildableJumppad, mLaunchAngle, COND_InitialOnly);
}

void AQPBuildableJumppad::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		UpdateHasPowerForLaunch();
	}
	mLauncherBox->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPBuildableJumppad::OnOverlapBegin);
	mLauncherBox->OnComponentEndOverlap.AddUniqueDynamic(this, &AQPBuildableJumppad::OnOverlapEnd);
	OnRep_LaunchAngle();
}

void AQPBuildableJumppad::EndPlay(const EEndPlayReason::Type reason)
{
	GetWorldTimerManager().ClearTimer(mKillTimer);
	Super::EndPlay(reason);
}

void AQPBuildableJumppad::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	OnRep_LaunchAngle();
}

// Power

bool AQPBuildableJumppad::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && mPowerBankCapacity > mCurrentPowerLevel;
}

void AQPBuildableJumppad::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (HasAuthority())
	{
		const float charge = GetProducingPowerConsumption() * mChargeRateMultiplier * dt;
		mCurrentPowerLevel = FMath::Clamp(mCurrentPowerLevel + charge, 0.f, mPowerBankCapacity);
		UpdateHasPowerForLaunch();
	}
	if (mHasPowerForLaunch && HasSomethingToLaunch())
	{
		ScheduleTaskOnMainThread([this] { TryLaunch(); });
	}
}

EProductionStatus AQPBuildableJumppad::GetProductionIndicatorStatus() const
{
	return mHasPowerForLaunch ? EProductionStatus::IS_PRODUCING
		   : IsProducing()    ? EProductionStatus::IS_STANDBY
							  : EProductionStatus::IS_ERROR;
}

float AQPBuildableJumppad::GetProductionProgress() const
{
	return mPowerBankCapacity > 0 ? mCurrentPowerLevel / mPowerBankCapacity : 0.f;
}

int32 AQPBuildableJumppad::GetNumAvailableCharges() const
{
	return mLaunchPowerCost > 0 ? FMath::FloorToInt(mCurrentPowerLevel / mLaunchPowerCost) : 1;
}
