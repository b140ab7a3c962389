#include "Machines/QPBuildableGenerator.h"

#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPProductionStatus.h"
#include "Net/Replication.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerInfoComponent.h"

AQPBuildableGenerator::AQPBuildableGenerator(const FObjectInitializer& initializer) : Super(initializer)
{
	mCanEverMonitorProductivity = true;
}

void AQPBuildableGenerator::BeginPlay()
{
	Super::BeginPlay();
	UpdateHasShards();
}

void AQPBuildableGenerator::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableGenerator, mHasShards, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPBuildableGenerator::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableGenerator::StaticClass(), TEXT("mLoadPercentage"));
}

bool AQPBuildableGenerator::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && CanStartPowerProduction() && mPowerInfo && !mPowerInfo->IsFuseTriggered();
}

void AQPBuildableGenerator::Factory_StartProducing()
{
	Super::Factory_StartProducing();
	Factory_StartPowerProduction();
}

void AQPBuildableGenerator::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	Factory_StopPowerProduction();
}

void AQPBuildableGenerator::Factory_TickProducing(float dt)
{
	if (!mPowerInfo)
	{
		return;
	}
	Factory_TickPowerProduction(dt);
	const float capacity = mPowerInfo->GetDynamicProductionCapacity() + mPowerInfo->GetBaseProduction();
	const float load =
		capacity > 0 ? (mPowerInfo->GetRegulatedDynamicProduction() + mPowerInfo->GetBaseProduction()) / capacity : 0;
	if (load != mLoadPercentage)
	{
		mLoadPercentage = load;
		MarkShownValueDirty(TEXT("mLoadPercentage"));
	}
}

EProductionStatus AQPBuildableGenerator::GetProductionIndicatorStatus() const
{
	if (IsProducing() && !(mPowerInfo && mPowerInfo->IsFuseTriggered()))
	{
		return mHasShards ? EProductionStatus::IS_PRODUCING_WITH_CRYSTAL : EProductionStatus::IS_PRODUCING;
	}
	return CanStartPowerProduction() ? EProductionStatus::IS_STANDBY : EProductionStatus::IS_ERROR;
}

void AQPBuildableGenerator::OnPotentialInventoryItemChanged(
	TSubclassOf<UQPItemDescriptor> itemClass, int32 numChanged, UQPInventoryComponent* sourceOrTargetInventory)
{
	Super::OnPotentialInventoryItemChanged(itemClass, numChanged, sourceOrTargetInventory);
	UpdateHasShards();
}

void AQPBuildableGenerator::UpdateHasShards()
{
	const bool hasShards = HasAuthority() ? mInventoryPotential && !mInventoryPotential->IsEmpty() : mHasShards;
	if (Exchange(mHasShards, hasShards) != hasShards)
	{
		MarkChanged(mHasShards);
	}
}
