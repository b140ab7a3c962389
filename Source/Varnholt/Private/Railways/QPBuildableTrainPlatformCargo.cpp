#include "Railways/QPBuildableTrainPlatformCargo.h"

#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildableTrainPlatformCargo::AQPBuildableTrainPlatformCargo()
{
	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
	mInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableTrainPlatformCargo::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mIsInLoadMode);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mIsLoadUnloading);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mCanLoadAny);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mCanUnloadAny);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mIsFullLoad);
	DOREPLIFETIME(AQPBuildableTrainPlatformCargo, mIsFullUnload);
}

void AQPBuildableTrainPlatformCargo::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	UClass* const type = AQPBuildableTrainPlatformCargo::StaticClass();
	out_properties.Emplace(type, TEXT("mSmoothedLoadRate"), TEXT("OnRep_SmoothedRate"));
	out_properties.Emplace(type, TEXT("mSmoothedUnloadRate"), TEXT("OnRep_SmoothedRate"));
	out_properties.Emplace(type, TEXT("mReplicatedOutflowRate"));
	out_properties.Emplace(type, TEXT("mReplicatedInflowRate"));
}

/** Returns the last component with that name. */
template <typename T>
static T* FindMesh(const AActor* building, const TCHAR* name)
{
	T* found = nullptr;
	building->ForEachComponent<T>(false, [&](T* component) { found = component->GetName() == name ? component : found; });
	return found;
}

void AQPBuildableTrainPlatformCargo::BeginPlay()
{
	Super::BeginPlay();
	for (const TObjectPtr<UQPTrainPlatformConnection>& connection : mPlatformConnections)
	{
		UE_LOG(LogRailroad, Log, TEXT("%s: mPlatformConnection%d connected to %s"), *GetPathName(),
			connection == mPlatformConnection1 ? 1 : 0, *GetPathNameSafe(connection->GetConnectedTo()));
	}
	const bool isLiquid = mFreightCargoType == EFreightCargoType::FCT_Liquid;
	mInventory->mItemFilter.BindUObject(this, &AQPBuildableTrainPlatformCargo::FilterResourceForms);
	mInventory->SetDefaultSize(isLiquid ? 1 : mStorageSizeX * mStorageSizeY);
	if (isLiquid && HasAuthority())
	{
		mInventory->AddArbitrarySlotSize(0, GetScaledFluidStackSize());
	}
	mInventory->SetReplicationRelevancyOwner(this);

	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&](UQPFactoryConnectionComponent* connection)
		{
			UE_CLOG(isLiquid, LogGame, Warning,
				TEXT("Factory Connection Component present on non-standard TrainCargoPlatform in %s"), *GetFullName());
			if (!isLiquid && HasAuthority() && connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				// The platform gives no items while it loads or unloads a wagon. So belts must ask the platform, not its inventory.
				connection->SetInventory(mInventory);
				connection->SetForwardPeekAndGrabToBuildable(true);
			}
		});
	ForEachComponent<UQPPipeConnectionComponent>(false,
		[&](UQPPipeConnectionComponent* connection)
		{
			UE_CLOG(!isLiquid, LogGame, Warning, TEXT("Pipe Connection Component present on non-Liquid TrainCargoPlatform in %s"),
				*GetFullName());
			const EPipeConnectionType type = connection->GetPipeConnectionType();
			if (isLiquid && type == EPipeConnectionType::PCT_PRODUCER)
			{
				mPipeOutputConnections.Add(connection);
			}
			else if (isLiquid && type == EPipeConnectionType::PCT_CONSUMER)
			{
				mPipeInputConnections.Add(connection);
			}
			connection->SetInventoryAccessIndex(0);
		});
	CollectFromBelts();
	mShouldPullPipeInput = !mPipeInputConnections.IsEmpty();
	mShouldPushPipeOutput = !mPipeOutputConnections.IsEmpty();

	mCargoMeshComponent = FindMesh<UStaticMeshComponent>(this, TEXT("SM_Freight_Cargo"));
	mMagicBoxSkelMeshComponent = FindMesh<USkeletalMeshComponent>(this, TEXT("MainMesh_skl"));
	HidePlatformCargoContainer();
	mOnHasPowerChanged.AddUniqueDynamic(this, &AQPBuildableTrainPlatformCargo::OnCargoPowerStateChanged);
	if (!HasAuthority())
	{
		return;
	}
	UpdatePowerConnectionFromTrack();
	if (mPlatformDockingStatus != ETrainPlatformDockingStatus::ETPDS_None && mDockedRailroadVehicle && mStationDockingMaster)
	{
		EvaluateRuleSet();
		EvaluateFreightInventoryStatus();
	}
}

void AQPBuildableTrainPlatformCargo::Destroyed()
{
	if (IsValid(mDockedRailroadVehicle.Get()))
	{
		Undock();
	}
	Super::Destroyed();
}

void AQPBuildableTrainPlatformCargo::UpdatePowerConnectionFromTrack()
{
	if (!mRailroadTrack)
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableTrainPlatformCargo::UpdatePowerConnectionFromTrack);
	}
	else if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->UpdateCargoPlatformPowerConnection(mRailroadTrack->GetTrackGraphID(), this);
	}
}
