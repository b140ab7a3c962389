#pragma once

#include "Buildables/QPBuildingTagInterface.h"
#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPDockingStationInfo.generated.h"

class AQPBuildableDockingStation;

UENUM(BlueprintType)
enum class EDockingStationStatus : uint8
{
	DSS_Operational = 0,
	/** At least one truck that docks at the station cannot complete its route with a full tank of the station's fuel. */
	DSS_FuelTypeWarning = 1
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDockingStationStatusChanged, EDockingStationStatus, status);

/** Replicates the name, map marker and status of a truck station to all clients, regardless of distance. */
UCLASS()
class VARNHOLT_API AQPDockingStationInfo : public AInfo,
										   public IQPSaveInterface,
										   public IQPActorRepresentationInterface,
										   public IQPBuildingTagInterface
{
	GENERATED_BODY()
public:
	AQPDockingStationInfo();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Copies the location and the map appearance of the station. Server only. */
	void Init(AQPBuildableDockingStation* station);

	/** Null on clients. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDockingStation* GetStation() const { return mStation; }
	UFUNCTION(BlueprintPure)
	EDockingStationStatus GetStationStatus() const { return mStatus; }
	/** Server only. */
	void SetStationStatus(EDockingStationStatus status);

	FString GetBuildingTag_Implementation() const override { return mBuildingTag; }
	void SetBuildingTag_Implementation(const FString& buildingTag) override;
	bool HasBuildingTag_Implementation() const override { return true; }
	/** Returns true if the vehicle subsystem or a player has replaced the default name. */
	bool HasOwnName() const;

	// Map and compass

	bool AddAsRepresentation() override;
	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return mLocation; }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return FText::AsCultureInvariant(mBuildingTag); }
	void SetActorRepresentationText(const FText& newText) override;
	FLinearColor GetActorRepresentationColor() override { return mDefaultRepresentationColor; }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_VehicleDockingStation; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

	UPROPERTY(BlueprintAssignable)
	FDockingStationStatusChanged StationStatusChangedDelegate;

private:
	UFUNCTION()
	void OnRep_Status() { StationStatusChangedDelegate.Broadcast(mStatus); }

	UPROPERTY(Transient)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Status)
	EDockingStationStatus mStatus = EDockingStationStatus::DSS_Operational;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableDockingStation> mStation;
	UPROPERTY(Replicated)
	FVector mLocation = FVector::ZeroVector;
	UPROPERTY(Transient)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	FLinearColor mDefaultRepresentationColor = FLinearColor::White;
	/** The station's name. */
	UPROPERTY(SaveGame, Replicated)
	FString mBuildingTag = TEXT("DockingStation");
};
