#include "Machines/QPBuildableFactory.h"

#include "Async/Async.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/SkeletalMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/QPFactoryHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPFAnimInstanceFactory.h"
#include "Misc/CoreGlobals.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Resources/QPResourceSettings.h"

const FName AQPBuildableFactory::PowerInfoName = TEXT("PowerInfo");
const FName AQPBuildableFactory::InventoryPotentialName = TEXT("InventoryPotential");

AQPBuildableFactory::AQPBuildableFactory(const FObjectInitializer&)
{
	mHologramClass = AQPFactoryHologram::StaticClass();
	mFactoryTickFunction.bCanEverTick = true;
	NetDormancy = DORM_Awake;
	mPowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(PowerInfoName);
	mInventoryPotential = CreateDefaultSubobject<UQPInventoryComponent>(InventoryPotentialName);
	if (mInventoryPotential)
	{
		mInventoryPotential->SetIsReplicatedByDefault(true);
		mInventoryPotential->SetDefaultSize(3);
		mInventoryPotential->SetCanBeRearranged(false);
	}
}

void AQPBuildableFactory::PostInitProperties()
{
	Super::PostInitProperties();
	// The limits of the class may exclude the initial values. Skips default objects, because subclasses copy their values.
	if (!IsTemplate())
	{
		mPendingPotential = FMath::Clamp(mPendingPotential, mMinPotential, mMaxPotential);
		mPendingProductionBoost = FMath::Max(mPendingProductionBoost, mBaseProductionBoost);
	}
}

void AQPBuildableFactory::BeginPlay()
{
	mCachedFluidStackSize = GetDefault<UQPResourceSettings>()->GetStackSizeFromEnum(mFluidStackSizeDefault);
	if (!mHasInventoryPotential && mInventoryPotential)
	{
		mInventoryPotential->DestroyComponent();
		mInventoryPotential = nullptr;
	}
	if (mPowerInfo)
	{
		mPowerInfo->SetReplicationRelevancyOwner(this);
	}
	ForEachComponent<USkeletalMeshComponent>(false, [this](USkeletalMeshComponent* mesh) { mCachedSkeletalMeshes.Add(mesh); });
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
	if (const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld()))
	{
		mPotentialShardSlots = mOverridePotentialShardSlots ? mPotentialShardSlots : buildables->GetDefaultPotentialShardSlots();
		mProductionShardSlotSize =
			mOverrideProductionShardSlotSize ? mProductionShardSlotSize : buildables->GetDefaultProductionShardSlotSize();
	}
	mIsSimulated = HasAuthority();
	mImplementsTickEvent = ImplementsEvent(TEXT("Factory_ReceiveTickProducing"));
	if (ImplementsEvent(TEXT("ReceiveUpdateEffects")))
	{
		PrimaryActorTick.bCanEverTick = PrimaryActorTick.bStartWithTickEnabled = true;
	}
	Super::BeginPlay();

	if (mInventoryPotential)
	{
		SetUpPotentialInventory();
	}
	if (HasAuthority())
	{
		// A damaged save may contain any number. Far above what shards allow, a machine would run millions of cycles per tick.
		constexpr float most = 1000.f;
		for (float* const value : {&mCurrentPotential, &mPendingPotential, &mCurrentProductionBoost, &mPendingProductionBoost})
		{
			*value = FMath::Clamp(*value, 0.f, most);
		}
		if (mPowerInfo)
		{
			ForEachComponent<UQPPowerConnectionComponent>(
				false, [this](UQPPowerConnectionComponent* connection) { connection->SetPowerInfo(mPowerInfo); });
			mPowerInfo->SetTargetConsumption(mIsProducing ? GetProducingPowerConsumption() : GetIdlePowerConsumption());
			mPowerInfo->SetMaximumTargetConsumption(GetHighestPowerConsumption());
		}
		mIsOverclocked = mCurrentPotential > 1;
		mIsAlienOverclocked = mCurrentProductionBoost > mBaseProductionBoost;
	}
	for (USkeletalMeshComponent* const mesh : mCachedSkeletalMeshes)
	{
		UQPFAnimInstanceFactory::EnableAnimationState(mesh, mIsProducing);
	}
}

bool AQPBuildableFactory::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return IsValid(hologram) && hologram->GetBuildClass() && hologram->GetBuildClass()->IsChildOf(GetClass());
}

void AQPBuildableFactory::EndPlay(const EEndPlayReason::Type reason)
{
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	if (mAlienOverclockingEffectsActive)
	{
		StopAlienOverclockingEffects();
	}
	Super::EndPlay(reason);
}

TArray<UQPFactoryConnectionComponent*> AQPBuildableFactory::GetConnectionComponents() const
{
	TArray<UQPFactoryConnectionComponent*> connections;
	GetComponents(connections);
	return connections;
}

// Calls from the worker threads of the factory tick to the game thread

void AQPBuildableFactory::ScheduleTaskOnMainThread(TUniqueFunction<void()> task) const
{
	AsyncTask(ENamedThreads::GameThread,
		[building = TWeakObjectPtr<const AQPBuildableFactory>(this), task = MoveTemp(task)]() mutable
		{
			if (building.IsValid())
			{
				task();
			}
		});
}

void AQPBuildableFactory::Notify(void (AQPBuildableFactory::*handler)())
{
	if (IsInGameThread())
	{
		(this->*handler)();
	}
	else
	{
		ScheduleTaskOnMainThread([this, handler] { (this->*handler)(); });
	}
}

bool AQPBuildableFactory::ImplementsEvent(FName event) const
{
	return GetClass()->FindScriptOverride(StaticClass()->FindFunctionByName(event));
}
