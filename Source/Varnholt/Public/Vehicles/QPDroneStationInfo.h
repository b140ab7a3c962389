#pragma once

#include "Buildables/QPBuildingTagInterface.h"
#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Vehicles/QPDroneTypes.h"
#include "QPDroneStationInfo.generated.h"

class AQPBuildableDroneStation;

/** Estimates for a round trip to the paired station with one kind of fuel. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDroneFuelInformation
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> FuelItemDescriptor;
	/** Fuel items for one round trip, in spite of the name. */
	UPROPERTY(BlueprintReadOnly)
	float SingleTripFuelCost = 0.f;
	/** Fuel items per minute. */
	UPROPERTY(BlueprintReadOnly)
	float EstimatedFuelCostRate = 0.f;
	/** Seconds. */
	UPROPERTY(BlueprintReadOnly)
	float EstimatedRoundTripTime = 0.f;
	/** Stacks per minute. */
	UPROPERTY(BlueprintReadOnly)
	float EstimatedTransportRate = 0.f;
};

/** Statistics of the last trips. Times are in seconds, rates are per minute. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDroneTripStatistics
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	float LatestRoundTripTime = 0.f;
	UPROPERTY(BlueprintReadOnly)
	int32 LatestIncomingItemAmount = 0;
	UPROPERTY(BlueprintReadOnly)
	int32 LatestOutgoingItemAmount = 0;
	UPROPERTY(BlueprintReadOnly)
	float LatestIncomingItemStacks = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float LatestOutgoingItemStacks = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float LatestIncomingItemStackRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float LatestOutgoingItemStackRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageRoundTripTime = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageIncomingItemAmount = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageOutgoingItemAmount = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageIncomingItemStacks = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageOutgoingItemStacks = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageIncomingItemRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageOutgoingItemRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageIncomingItemStackRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float AverageOutgoingItemStackRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float MedianRoundTripTime = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float MedianIncomingItemAmount = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float MedianOutgoingItemAmount = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float MedianIncomingItemStacks = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float MedianOutgoingItemStacks = 0.f;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneStatusChanged, EDroneStatus, status);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FDroneFuelInformationChanged, const TArray<FQPDroneFuelInformation>&, fuelInformation);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneActiveFuelChanged, TSubclassOf<UQPItemDescriptor>, fuel);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneTripStatisticsChanged, FQPDroneTripStatistics, statistics);

/**
 * Replicates the name, pairing, drone status and statistics of a drone station to all clients, regardless of distance.
 *
 * A station sends its drone to the paired station. Several stations may be paired with the same one, which lists them as connected
 * stations.
 */
UCLASS()
class VARNHOLT_API AQPDroneStationInfo : public AInfo, public IQPSaveInterface, public IQPBuildingTagInterface
{
	GENERATED_BODY()
public:
	AQPDroneStationInfo();
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Copies the location and class of the station. Server only. */
	void Init(AQPBuildableDroneStation* station);

	/** Null on clients. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetStation() const { return mStation; }
	UFUNCTION(BlueprintPure)
	FVector GetStationLocation() const { return mStationLocation; }

	/** Renames the station through AQPDroneSubsystem::SetStationName. Does nothing on clients. */
	void SetBuildingTag_Implementation(const FString& buildingTag) override;
	FString GetBuildingTag_Implementation() const override { return mBuildingTag; }
	bool HasBuildingTag_Implementation() const override { return true; }
	/** Called only by AQPDroneSubsystem::SetStationName. */
	void SetName(const FString& name);

	UFUNCTION(BlueprintPure)
	AQPDroneStationInfo* GetPairedStation() const { return mPairedStation; }
	UFUNCTION(BlueprintPure)
	TArray<AQPDroneStationInfo*> GetConnectedStations() const { return TArray<AQPDroneStationInfo*>(mConnectedStations); }
	/** Null removes the pairing. Does nothing on clients. */
	UFUNCTION(BlueprintCallable)
	void PairStation(AQPDroneStationInfo* otherStation);

	UFUNCTION(BlueprintPure)
	EDroneStatus GetDroneStatus() const { return mDroneStatus; }
	/** Server only, on any thread. */
	void SetDroneStatus(EDroneStatus status);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetDroneActiveFuelType() const { return mActiveDroneFuelType; }
	void UpdateActiveDroneFuelType(TSubclassOf<UQPItemDescriptor> fuel);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetLastInsertedFuelType() const { return mLastInsertedFuelType; }
	void SetLastInsertedFuelType(TSubclassOf<UQPItemDescriptor> fuel);
	/** Fuels that drones of this station accept. */
	UFUNCTION(BlueprintPure)
	TArray<FQPDroneFuelType> GetDroneFuelTypes() const;

	// Trip costs and statistics (QPDroneStationStatistics.cpp)

	/** Returns the energy for a round trip, in MJ. */
	float CalculateStationTripPowerCost(const AQPDroneStationInfo* otherStation) const;
	void UpdateDroneFuelInformation();
	UFUNCTION(BlueprintPure)
	TArray<FQPDroneFuelInformation> GetDroneFuelInformation() const { return mDroneFuelInformation; }
	/** Returns the estimated trip time, fuel consumption and transport rate for the fuel that the drone burns now. */
	UFUNCTION(BlueprintPure)
	FQPDroneFuelInformation GetActiveFuelInfo() const;
	void RegisterDroneTripInformation(const FDroneTripInformation& trip);
	UFUNCTION(BlueprintCallable)
	void ClearLatestDroneTrips();
	UFUNCTION(BlueprintPure)
	FQPDroneTripStatistics GetDroneTripStatistics() const { return mDroneTripStatistics; }
	UFUNCTION(BlueprintPure)
	float GetLatestRoundTripTime() const { return mDroneTripStatistics.LatestRoundTripTime; }
	UFUNCTION(BlueprintPure)
	int32 GetLatestTripIncomingItemAmount() const { return mDroneTripStatistics.LatestIncomingItemAmount; }
	UFUNCTION(BlueprintPure)
	int32 GetLatestTripOutgoingItemAmount() const { return mDroneTripStatistics.LatestOutgoingItemAmount; }
	UFUNCTION(BlueprintPure)
	float GetLatestIncomingItemStackRate() const { return mDroneTripStatistics.LatestIncomingItemStackRate; }
	UFUNCTION(BlueprintPure)
	float GetLatestOutgoingItemStackRate() const { return mDroneTripStatistics.LatestOutgoingItemStackRate; }
	UFUNCTION(BlueprintPure)
	float GetAverageRoundTripTime() const { return mDroneTripStatistics.AverageRoundTripTime; }
	UFUNCTION(BlueprintPure)
	float GetAverageTripIncomingItemAmount() const { return mDroneTripStatistics.AverageIncomingItemAmount; }
	UFUNCTION(BlueprintPure)
	float GetAverageTripOutgoingItemAmount() const { return mDroneTripStatistics.AverageOutgoingItemAmount; }
	UFUNCTION(BlueprintPure)
	float GetAverageIncomingItemRate() const { return mDroneTripStatistics.AverageIncomingItemRate; }
	UFUNCTION(BlueprintPure)
	float GetAverageOutgoingItemRate() const { return mDroneTripStatistics.AverageOutgoingItemRate; }
	UFUNCTION(BlueprintPure)
	float GetAverageIncomingItemStackRate() const { return mDroneTripStatistics.AverageIncomingItemStackRate; }
	UFUNCTION(BlueprintPure)
	float GetAverageOutgoingItemStackRate() const { return mDroneTripStatistics.AverageOutgoingItemStackRate; }
	UFUNCTION(BlueprintPure)
	float GetMedianRoundTripTime() const { return mDroneTripStatistics.MedianRoundTripTime; }
	UFUNCTION(BlueprintPure)
	float GetMedianTripIncomingItemAmount() const { return mDroneTripStatistics.MedianIncomingItemAmount; }
	UFUNCTION(BlueprintPure)
	float GetMedianTripOutgoingItemAmount() const { return mDroneTripStatistics.MedianOutgoingItemAmount; }

	// Totals of the station's own drone and all drones that come from other stations, in items or stacks per minute

	UFUNCTION(BlueprintPure)
	float GetAverageTotalIncomingItemRate() const;
	UFUNCTION(BlueprintPure)
	float GetAverageTotalIncomingItemStackRate() const;
	UFUNCTION(BlueprintPure)
	float GetAverageTotalOutgoingItemRate() const;
	UFUNCTION(BlueprintPure)
	float GetAverageTotalOutgoingItemStackRate() const;
	/** Based on estimates until the first trips are finished. */
	UFUNCTION(BlueprintPure)
	float GetEstimatedTotalTransportRate() const;
	UFUNCTION(BlueprintPure)
	float GetLatestEstimatedTotalIncomingItemStackRate() const;
	UFUNCTION(BlueprintPure)
	float GetLatestEstimatedTotalOutgoingItemStackRate() const;

	UPROPERTY(BlueprintAssignable)
	FDroneStatusChanged DroneStatusChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FDroneFuelInformationChanged DroneFuelInformationChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FDroneActiveFuelChanged DroneActiveFuelChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FDroneTripStatisticsChanged DroneTripStatisticsChangedDelegate;

protected:
	UFUNCTION(BlueprintNativeEvent)
	void OnPairedStationUpdate();
	UFUNCTION()
	void OnPairedStationDestroyed(AActor* station);
	UFUNCTION()
	void OnRep_DroneStatus();
	UFUNCTION()
	void OnRep_DroneFuelInformation() { DroneFuelInformationChangedDelegate.Broadcast(mDroneFuelInformation); }
	UFUNCTION()
	void OnRep_ActiveDroneFuelType() { DroneActiveFuelChangedDelegate.Broadcast(mActiveDroneFuelType); }
	UFUNCTION()
	void OnRep_DroneTripStatistics() { DroneTripStatisticsChangedDelegate.Broadcast(mDroneTripStatistics); }

private:
	/** JoinPartner adds this station to the connected stations of the paired station. LeavePartner removes it from that list. */
	void JoinPartner();
	void LeavePartner();
	void UpdateDroneTripStatistics();
	template <typename Function>
	float SumOverConnected(Function&& getRate) const;
	float GetLatestEstimatedTotal(float FQPDroneTripStatistics::*ownRate, float FQPDroneTripStatistics::*rateOfOthers) const;

	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableDroneStation> mStation;
	UPROPERTY(Replicated)
	FVector mStationLocation = FVector::ZeroVector;
	UPROPERTY(Replicated)
	TSubclassOf<AQPBuildableDroneStation> mStationClass;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPDroneStationInfo> mPairedStation;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPDroneStationInfo>> mConnectedStations;
	UPROPERTY(SaveGame, Replicated)
	FString mBuildingTag;

	UPROPERTY(ReplicatedUsing = OnRep_DroneStatus)
	EDroneStatus mDroneStatus = EDroneStatus::EDS_NO_DRONE;
	UPROPERTY(ReplicatedUsing = OnRep_DroneFuelInformation)
	TArray<FQPDroneFuelInformation> mDroneFuelInformation;
	UPROPERTY(ReplicatedUsing = OnRep_ActiveDroneFuelType)
	TSubclassOf<UQPItemDescriptor> mActiveDroneFuelType;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mLastInsertedFuelType;
	/** Latest trips, the oldest first. */
	UPROPERTY(SaveGame)
	TArray<FDroneTripInformation> mLatestDroneTrips;
	UPROPERTY(ReplicatedUsing = OnRep_DroneTripStatistics)
	FQPDroneTripStatistics mDroneTripStatistics;
};
