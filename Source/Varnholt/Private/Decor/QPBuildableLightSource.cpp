#include "Decor/QPBuildableLightSource.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Decor/QPLightSourceClipboard.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "FactoryTick/PoolInstance.h"
#include "FactoryTick/PoolRoot.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"

AQPBuildableLightSource::AQPBuildableLightSource()
{
	mPowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("PowerInfo"));
}

void AQPBuildableLightSource::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableLightSource, mIsEnabled);
	DOREPLIFETIME(AQPBuildableLightSource, mLightControlData);
	DOREPLIFETIME(AQPBuildableLightSource, mHasPower);
	DOREPLIFETIME(AQPBuildableLightSource, mIsDay);
}

void AQPBuildableLightSource::BeginPlay()
{
	Super::BeginPlay();
	UpdateCurrentLightColor();
	if (HasAuthority())
	{
		mPowerInfo->SetMaximumTargetConsumption(mPowerConsumption);
		UpdatePowerConsumption();
		ForEachComponent<UQPPowerConnectionComponent>(
			false, [this](UQPPowerConnectionComponent* connection) { connection->SetPowerInfo(mPowerInfo); });
		mPowerInfo->mOnHasPowerChanged.BindUObject(this, &AQPBuildableLightSource::OnHasPowerChanged);
		OnHasPowerChanged(mPowerInfo);
		FollowTimeOfDay(mLightControlData.IsTimeOfDayAware);
	}
}

void AQPBuildableLightSource::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		FollowTimeOfDay(false);
		mPowerInfo->mOnHasPowerChanged.Unbind();
	}
	Super::EndPlay(reason);
}

void AQPBuildableLightSource::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	UpdateMeshDataAndHandles();
}

// On and off

bool AQPBuildableLightSource::HasSufficientPowerConnection() const
{
	const UQPPowerCircuit* const circuit = mPowerInfo->GetPowerCircuit();
	return circuit && !circuit->IsFuseTriggered() && circuit->HasPower();
}

bool AQPBuildableLightSource::GetPoolHandleInitialState() const
{
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	return !(mLightControlData.IsTimeOfDayAware && time && time->IsDay()) && mHasPower && mIsEnabled;
}

void AQPBuildableLightSource::UpdatePowerConsumption()
{
	mPowerInfo->SetTargetConsumption(ShouldLightBeOn() ? mPowerConsumption : 0.f);
}

void AQPBuildableLightSource::OnHasPowerChanged(UQPPowerInfoComponent* powerInfo)
{
	if (powerInfo->HasPower() != mHasPower)
	{
		mHasPower = powerInfo->HasPower();
		UpdateMeshDataAndHandles();
		MarkChanged(mHasPower);
	}
}

void AQPBuildableLightSource::FollowTimeOfDay(bool isFollowing)
{
	AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	if (time && isFollowing)
	{
		time->mOnDayStateDelegate.AddUniqueDynamic(this, &AQPBuildableLightSource::OnTimeOfDayChanged);
		OnTimeOfDayChanged(time->IsDay());
	}
	else if (time)
	{
		time->mOnDayStateDelegate.RemoveDynamic(this, &AQPBuildableLightSource::OnTimeOfDayChanged);
	}
}

void AQPBuildableLightSource::OnTimeOfDayChanged(bool isDay)
{
	if (isDay != mIsDay)
	{
		mIsDay = isDay;
		UpdatePowerConsumption();
		OnRep_IsDay();
		MarkChanged(mIsDay);
	}
}

void AQPBuildableLightSource::OnRep_IsDay()
{
	UpdateMeshDataAndHandles();
	OnTimeOfDayChangedEvent(mIsDay);
}

void AQPBuildableLightSource::SetLightEnabled(bool isEnabled)
{
	if (isEnabled != mIsEnabled)
	{
		mIsEnabled = isEnabled;
		UpdatePowerConsumption();
		OnRep_IsEnabled();
		MarkChanged(mIsEnabled);
	}
}

void AQPBuildableLightSource::OnRep_IsEnabled()
{
	UpdateMeshDataAndHandles();
	OnBuildableLightSourceStateChanged.Broadcast(mIsEnabled);
}

// Color and intensity

void AQPBuildableLightSource::SetLightControlData(FLightSourceControlData data)
{
	const bool isAwarenessNew = data.IsTimeOfDayAware != mLightControlData.IsTimeOfDayAware;
	if (!isAwarenessNew && data.ColorSlotIndex == mLightControlData.ColorSlotIndex &&
		FMath::IsNearlyEqual(data.Intensity, mLightControlData.Intensity, 1e-8f))
	{
		return;
	}
	mLightControlData = data;
	if (isAwarenessNew)
	{
		FollowTimeOfDay(data.IsTimeOfDayAware);
	}
	UpdatePowerConsumption();
	OnRep_LightControlData();
	OnLightControlDataSet(data);
	MarkChanged(mLightControlData);
}

void AQPBuildableLightSource::OnRep_LightControlData()
{
	UpdateCurrentLightColor();
	UpdateMeshDataAndHandles();
}

void AQPBuildableLightSource::UpdateCurrentLightColor()
{
	if (const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		mCurrentLightColor = subsystem->GetBuildableLightColorSlot(mLightControlData.ColorSlotIndex);
	}
}

void AQPBuildableLightSource::OnLightColorSlotsUpdated(const TArray<FLinearColor>& colors)
{
	const int32 slot = mLightControlData.ColorSlotIndex;
	const FLinearColor color = colors.IsValidIndex(slot) ? colors[slot] : FLinearColor::Black;
	if (!color.Equals(mCurrentLightColor, 1e-4f))
	{
		mCurrentLightColor = color;
		UpdateMeshDataAndHandles();
		OnLightControlDataSet(mLightControlData);
	}
}

void AQPBuildableLightSource::UpdateMeshDataAndHandles()
{
	const bool isOn = mHasPower && ShouldLightBeOn();
	FQPBackgroundThread::UpdateItemStateViaHandle(GetPoolHandles(), isOn);
	APoolRoot::SetFlag(this, int32(EPoolInstanceFlags::Dirty_EnvironmentContext | EPoolInstanceFlags::Dirty_ColorState));
	if (AQPGameState::Find(GetWorld()))
	{
		ApplyHasPowerCustomData();
		FFactoryCustomizationData look = GetCustomizationData_Native();
		look.ExtraData = {mCurrentLightColor.R, mCurrentLightColor.G, mCurrentLightColor.B};
		SetCustomizationData_Native(look, false);
	}
	OnUpdateMeshInfo(isOn);
}
