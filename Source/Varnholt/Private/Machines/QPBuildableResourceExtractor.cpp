#include "Machines/QPBuildableResourceExtractor.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Resources/QPResourceDescriptor.h"
#include "Settings/QPFactorySettings.h"

AQPBuildableResourceExtractor::AQPBuildableResourceExtractor(const FObjectInitializer& initializer) : Super(initializer)
{
	mTryFindMissingResource = true;
	mCanEverMonitorProductivity = true;
	mOutputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("OutputInventory"));
	mOutputInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableResourceExtractor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableResourceExtractor, mExtractStartupTimer);
}

void AQPBuildableResourceExtractor::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableResourceExtractor::StaticClass(), TEXT("mCurrentExtractProgress"));
	out_properties.Emplace(AQPBuildableResourceExtractor::StaticClass(), TEXT("mReplicatedFlowRate"));
}

void AQPBuildableResourceExtractor::BeginPlay()
{
	Super::BeginPlay();
	mOutputInventory->SetReplicationRelevancyOwner(this);
	if (!HasAuthority())
	{
		return;
	}
	if (mExtractStartupTimer > 0)
	{
		mExtractStartupTimer = mExtractStartupTime;
	}
	// In a damaged save, the progress can be any number. Each whole one is a cycle, so the game could stop.
	mCurrentExtractProgress = FMath::Clamp(mCurrentExtractProgress, 0.f, 1.f);
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[this](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetInventory(mOutputInventory);
			}
		});
	ForEachComponent<UQPPipeConnectionComponent>(false,
		[this](UQPPipeConnectionComponent* connection)
		{
			if (connection->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER)
			{
				connection->SetInventory(mOutputInventory);
				connection->SetInventoryAccessIndex(0);
				mPipeOutputConnections.Add(connection);
			}
		});
}

void AQPBuildableResourceExtractor::OnExtractableResourceSet()
{
	Super::OnExtractableResourceSet();
	UpdateCycle();
	const TSubclassOf<UQPResourceDescriptor> resource = mExtractableResource->GetResourceClass();
	mCycleStack = FInventoryStack(mItemsPerCycle, resource);
	mIsFluid = UQPItemDescriptor::GetForm(resource) != EResourceForm::RF_SOLID;
	// A new building has no slots before BeginPlay, which calls this function again.
	if (HasAuthority() && mOutputInventory->IsValidIndex(0))
	{
		if (mIsFluid)
		{
			mOutputInventory->AddArbitrarySlotSize(0, GetScaledFluidStackSize());
		}
		mOutputInventory->SetAllowedItemOnIndex(0, resource);
	}
}

void AQPBuildableResourceExtractor::OnRep_CurrentPotential()
{
	Super::OnRep_CurrentPotential();
	UpdateCycle();
}

void AQPBuildableResourceExtractor::UpdateCycle()
{
	mCycleTime = IsValid(mExtractableResource.GetObject())
					 ? mExtractableResource->GetExtractionSpeedMultiplier() * mExtractCycleTime / GetCurrentPotential()
					 : 0;
}

float AQPBuildableResourceExtractor::CalcProductionCycleTimeForPotential(float potential) const
{
	const int32 percent = FMath::RoundToInt(potential * 100);
	return IsValid(mExtractableResource.GetObject()) && percent > 0
			   ? 100 / float(percent) * mExtractableResource->GetExtractionSpeedMultiplier() * mExtractCycleTime
			   : 0;
}

float AQPBuildableResourceExtractor::GetNumExtractedItemsPerCycleConverted() const
{
	return IsValid(mExtractableResource.GetObject()) ? UQPInventoryLibrary::GetAmountConvertedByForm(mItemsPerCycle,
														   UQPItemDescriptor::GetForm(mExtractableResource->GetResourceClass()))
													 : 0;
}

float AQPBuildableResourceExtractor::GetExtractionPerMinute() const
{
	return mCycleTime > 0 ? 60 / mCycleTime * GetNumExtractedItemsPerCycleConverted() : 0;
}

// Production cycle, called on the worker threads of the factory tick

bool AQPBuildableResourceExtractor::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && IsValid(mExtractableResource.GetObject()) && mCycleTime > 0 &&
		   mExtractableResource->HasAnyResources() && mOutputInventory->HasEnoughSpaceForStack(mCycleStack);
}

void AQPBuildableResourceExtractor::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (mExtractStartupTimer > 0)
	{
		mExtractStartupTimer -= dt;
		if (mExtractStartupTimer > 0)
		{
			return;
		}
		dt = -Exchange(mExtractStartupTimer, 0.f);
	}
	mCurrentExtractProgress += dt / mCycleTime;
	MarkShownValueDirty(TEXT("mCurrentExtractProgress"));
	while (mCurrentExtractProgress >= 1)
	{
		const FInventoryStack& stack = mOutputInventory->GetStackFromIndex(0);
		const int32 room = mOutputInventory->GetSlotSize(0, mCycleStack.Item.ItemClass) - (stack.HasItems() ? stack.NumItems : 0);
		const int32 numExtracted = mExtractableResource->ExtractResource(FMath::Min(mItemsPerCycle, room));
		if (numExtracted > 0)
		{
			mOutputInventory->AddStack(FInventoryStack(numExtracted, mCycleStack.Item.ItemClass));
		}
		Factory_ProductionCycleCompleted(mCurrentExtractProgress - 1);
		mCurrentExtractProgress -= 1;
	}
	if (mIsFluid)
	{
		UpdateFlowRate(dt);
	}
}

void AQPBuildableResourceExtractor::Factory_PushPipeOutput_Implementation(float dt)
{
	mNumPushed = 0;
	for (UQPPipeConnectionComponent* const connection : mPipeOutputConnections)
	{
		const FInventoryStack& stack = mOutputInventory->GetStackFromIndex(0);
		const int32 numPushed = stack.HasItems() ? connection->Factory_PushPipeOutput(dt, stack) : 0;
		if (numPushed > 0)
		{
			mOutputInventory->RemoveFromIndex(0, numPushed);
			mNumPushed += numPushed;
		}
	}
}

void AQPBuildableResourceExtractor::UpdateFlowRate(float dt)
{
	if (dt <= 0)
	{
		return;
	}
	constexpr float Interval = 0.1f;
	const float weight = 0.5f * dt;
	mSmoothedFlow = (1 - weight) * mSmoothedFlow + weight * float(mNumPushed) * 0.001f / dt;
	mFlowTimer += dt;
	if (mFlowTimer >= Interval)
	{
		mFlowTimer = 0;
		mReplicatedFlowRate = mSmoothedFlow;
		MarkShownValueDirty(TEXT("mReplicatedFlowRate"));
	}
}

float AQPBuildableResourceExtractor::GetMaxFlowRate() const
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	return settings ? float(settings->mInventoryStackToFluidRate) * 0.001f : 0;
}
