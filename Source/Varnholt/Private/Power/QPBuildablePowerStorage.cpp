#include "Power/QPBuildablePowerStorage.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Machines/QPProductionStatus.h"
#include "Net/Replication.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPPowerInfoComponent.h"

AQPBuildablePowerStorage::AQPBuildablePowerStorage(const FObjectInitializer& initializer) : Super(initializer)
{
	mMeshMesh = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("MainMesh"));
	mMeshMesh->SetupAttachment(RootComponent);
	NetDormancy = DORM_Awake;
}

void AQPBuildablePowerStorage::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePowerStorage, mBatteryStatus);
	DOREPLIFETIME(AQPBuildablePowerStorage, mIndicatorLevel);
}

void AQPBuildablePowerStorage::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildablePowerStorage::StaticClass(), TEXT("mPowerInput"));
	out_properties.Emplace(AQPBuildablePowerStorage::StaticClass(), TEXT("mPowerStore"));
}

void AQPBuildablePowerStorage::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority() || !mPowerInfo)
	{
		return;
	}
	mPowerInfo->InitializeBatteryInfo(mPowerStoreCapacity, mPowerInputCapacity);
	mBatteryInfo = mPowerInfo->GetBatteryInfo();
	mPowerStore = FMath::Min(mPowerStoreCapacity, mPowerStore);
	if (mBatteryInfo)
	{
		mBatteryInfo->SetPowerStore(mPowerStore);
		mBatteryInfo->SetActive(Factory_IsProducing());
	}
	UpdateProperties(EBatteryStatus::BS_Idle, CalculateIndicatorLevel());
}

// Factory step (server, worker threads)

bool AQPBuildablePowerStorage::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && mPowerInfo && mPowerInfo->IsConnected();
}

void AQPBuildablePowerStorage::Factory_StartProducing()
{
	if (mBatteryInfo)
	{
		mBatteryInfo->SetActive(true);
	}
	Super::Factory_StartProducing();
}

void AQPBuildablePowerStorage::Factory_StopProducing()
{
	if (mBatteryInfo)
	{
		mBatteryInfo->SetActive(false);
	}
	SetMirrored(mPowerInput, 0, TEXT("mPowerInput"));
	Show(EBatteryStatus::BS_Idle);
	Super::Factory_StopProducing();
}

void AQPBuildablePowerStorage::SetMirrored(float& member, float value, const TCHAR* name)
{
	constexpr float Tolerance = 0.0001f;
	if (FMath::Abs(member - value) >= Tolerance)
	{
		member = value;
		MarkShownValueDirty(name);
	}
}

void AQPBuildablePowerStorage::Factory_TickProducing(float dt)
{
	if (mBatteryInfo)
	{
		const float store = mBatteryInfo->GetPowerStore();
		const float input = mPowerInfo->IsConnected() ? mBatteryInfo->GetPowerInput() : 0;
		SetMirrored(mPowerStore, store, TEXT("mPowerStore"));
		SetMirrored(mPowerInput, input, TEXT("mPowerInput"));
		Show(input > 0                      ? EBatteryStatus::BS_PowerIn
			 : input < 0                    ? EBatteryStatus::BS_PowerOut
			 : !mPowerInfo->IsConnected()   ? EBatteryStatus::BS_Idle
			 : store == mPowerStoreCapacity ? EBatteryStatus::BS_IdleFull
			 : store == 0                   ? EBatteryStatus::BS_IdleEmpty
											: EBatteryStatus::BS_Idle);
	}
	Super::Factory_TickProducing(dt);
}

EProductionStatus AQPBuildablePowerStorage::GetProductionIndicatorStatus() const
{
	return IsProducing()                                                     ? EProductionStatus::IS_PRODUCING
		   : IsProductionPaused() && mPowerInfo && mPowerInfo->IsConnected() ? EProductionStatus::IS_STANDBY
																			 : EProductionStatus::IS_ERROR;
}

// Status and indicator

uint8 AQPBuildablePowerStorage::CalculateIndicatorLevel() const
{
	check(mIndicatorLevelMax > 0 && mPowerStoreCapacity > 0);
	return uint8(FMath::CeilToInt(float(mIndicatorLevelMax) * mPowerStore / mPowerStoreCapacity));
}

void AQPBuildablePowerStorage::Show(EBatteryStatus status)
{
	const uint8 level = CalculateIndicatorLevel();
	if (status != mBatteryStatus || level != mIndicatorLevel)
	{
		ScheduleTaskOnMainThread([this, status, level] { UpdateProperties(status, level); });
	}
}

void AQPBuildablePowerStorage::UpdateProperties(EBatteryStatus status, uint8 level)
{
	if (Exchange(mBatteryStatus, status) != status)
	{
		OnRep_Status();
	}
	if (Exchange(mIndicatorLevel, level) != level)
	{
		OnRep_IndicatorLevel();
	}
}

void AQPBuildablePowerStorage::OnRep_Status()
{
	StatusChanged(mBatteryStatus);
	mMeshMesh->SetShownValue(mStatusPrimitiveID, mBatteryStatus == EBatteryStatus::BS_PowerIn    ? 2.f
												 : mBatteryStatus == EBatteryStatus::BS_PowerOut ? 0.f
																								 : 1.f);
}

void AQPBuildablePowerStorage::OnRep_IndicatorLevel()
{
	IndicatorLevelChanged(mIndicatorLevel);
	mMeshMesh->SetShownValue(mChargePrimitiveID, float(mIndicatorLevel) / float(mIndicatorLevelMax));
}
