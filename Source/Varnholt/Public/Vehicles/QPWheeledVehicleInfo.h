#pragma once

#include "Common/QPSaveInterface.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Templates/SubclassOf.h"
#include "QPWheeledVehicleInfo.generated.h"

class AQPBuildableDockingStation;
class AQPDrivingTargetList;
class AQPTargetPoint;
class AQPWheeledVehicle;
class UMeshComponent;
class UQPItemDescriptor;
class UQPSplinePathMovementComponent;
enum class EVehicleStatus : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FVehicleStatusChangedDelegate, EVehicleStatus, status);

/**
 * Data about a truck, for the server and all clients. The truck itself only exists on clients nearby.
 *
 * Provides the map marker. While the physics of the truck are disabled, this actor follows the route in place of the truck.
 */
UCLASS()
class VARNHOLT_API AQPWheeledVehicleInfo : public AActor, public IQPSaveInterface, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPWheeledVehicleInfo();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Copies the size, the location and the map appearance of the truck. Server only. */
	void Init(AQPWheeledVehicle* vehicle);

	/** Null on clients that are far from the truck. */
	UFUNCTION(BlueprintPure)
	AQPWheeledVehicle* GetVehicle() const { return mVehicle; }
	UFUNCTION(BlueprintPure)
	AQPDrivingTargetList* GetTargetList() const;
	UQPSplinePathMovementComponent* GetSimulationMovement() const { return mSimulationMovement; }
	UFUNCTION(BlueprintPure)
	EVehicleStatus GetVehicleStatus() const { return mStatus; }
	/** Class of the fuel item that was burnt or added most recently. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetCurrentFuelClass() const { return mCurrentFuelClass; }
	void SetCurrentFuelClass(TSubclassOf<UQPItemDescriptor> fuel) { mCurrentFuelClass = fuel; }
	/** True while a player drives the truck. */
	UFUNCTION(BlueprintPure)
	bool IsPossessed() const { return mIsPossessed; }
	FVector GetVehicleLocation() const;
	FRotator GetVehicleRotation() const;

	// Bounding box, relative to the truck

	const FVector& GetBoundingBoxExtent() const { return mBoundingBoxExtent; }
	const FVector& GetBoundingBoxOffset() const { return mBoundingBoxOffset; }
	float GetWheelRadius() const { return mWheelRadius; }

	// Server only

	void SetVehicleStatus(EVehicleStatus status);
	void SetIsPossessed(bool isPossessed);
	void SetCurrentStation(AQPBuildableDockingStation* station) { mCurrentStation = station; }
	AQPBuildableDockingStation* GetCurrentStation() const { return mCurrentStation; }
	UFUNCTION(BlueprintPure)
	bool IsAtStation() const { return mCurrentStation != nullptr; }
	/** Returns true while a self-driving truck has to wait at the station for items, fuel or power. */
	bool ShouldStayAtDock();

	/** True while the truck drives itself. */
	UFUNCTION(BlueprintPure)
	bool IsFollowingPath() const { return mIsFollowingPath; }
	/** Next point of the route. */
	AQPTargetPoint* GetTarget() const { return mTarget; }
	void SetIsFollowingPath(bool isFollowingPath);
	/** Server only. */
	void SetTarget(AQPTargetPoint* target);
	void OnTargetDestroyed(const AQPTargetPoint* target);
	void TryStartSplinePathMovement();

	// Meshes that are shown in place of the truck while it has no physics

	void SetSimulationVisible(bool isVisible);
	/** True while the truck drives through obstacles. During that time, the truck is drawn with an outline. */
	UFUNCTION(BlueprintPure)
	bool IsGhosting() const { return mIsGhosting; }
	void SetIsGhosting(bool isGhosting);
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);
	/** Replicates the colors and the skin of the truck to all clients. Server only. */
	void SetCustomizationData(const FFactoryCustomizationData& customizationData);

	// Movement of the truck on the computer that controls it. Other computers follow it (AQPWheeledVehicle::SmoothMovementReplication).

	UPROPERTY(Replicated)
	FVector mAuthoritativeLocation = FVector::ZeroVector;
	UPROPERTY(Replicated)
	FQuat mAuthoritativeRotation = FQuat::Identity;
	UPROPERTY(Replicated)
	FVector mAuthoritativeLinearVel = FVector::ZeroVector;

	// Map and compass

	bool AddAsRepresentation() override;
	FVector GetRealActorLocation() override;
	FRotator GetRealActorRotation() override;
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mMapText; }
	void SetActorRepresentationText(const FText& newText) override { mMapText = newText; }
	FLinearColor GetActorRepresentationColor() override
	{
		return mIsPossessed ? mPlayerNametagColor : mDefaultRepresentationColor;
	}
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Vehicle; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override
	{
		return mIsPossessed ? EFogOfWarRevealType::FOWRT_Dynamic : EFogOfWarRevealType::FOWRT_None;
	}
	float GetActorFogOfWarRevealRadius() override { return 50000.f; }

	UPROPERTY(BlueprintAssignable)
	FVehicleStatusChangedDelegate VehicleStatusChangedDelegate;

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void IsFollowingPathChanged(bool isFollowingPath);
	UFUNCTION()
	void OnRep_Status() { VehicleStatusChangedDelegate.Broadcast(mStatus); }
	UFUNCTION()
	void OnRep_IsFollowingPath() { IsFollowingPathChanged(mIsFollowingPath); }
	UFUNCTION()
	void OnRep_IsGhosting();
	UFUNCTION()
	void OnRep_IsSimulated();
	UFUNCTION()
	void OnRep_CustomizationData() { UpdateLooks(); }
	UFUNCTION()
	void OnColorSlotChanged(uint8 slot) { UpdateLooks(); }

private:
	void MeasureVehicle();
	void CreateMeshes();
	void UpdateLooks();
	FLinearColor FindNametagColor() const;

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPSplinePathMovementComponent> mSimulationMovement;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPWheeledVehicle> mVehicle;
	/** For clients that do not have the truck itself. */
	UPROPERTY(Replicated)
	TSubclassOf<AQPWheeledVehicle> mVehicleClass;
	UPROPERTY(ReplicatedUsing = OnRep_Status)
	EVehicleStatus mStatus = EVehicleStatus(0);
	UPROPERTY(ReplicatedUsing = OnRep_IsFollowingPath)
	bool mIsFollowingPath = false;
	UPROPERTY(Replicated)
	bool mIsPossessed = false;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mTarget;
	UPROPERTY(Replicated)
	TObjectPtr<AQPBuildableDockingStation> mCurrentStation;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mCurrentFuelClass;

	/** True while mMeshes are shown in place of the truck. */
	UPROPERTY(ReplicatedUsing = OnRep_IsSimulated)
	bool mIsSimulationVisible = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsGhosting)
	bool mIsGhosting = false;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UMeshComponent>> mMeshes;
	UPROPERTY(ReplicatedUsing = OnRep_CustomizationData)
	FFactoryCustomizationData mCustomizationData;
	UPROPERTY(Replicated)
	FVector mBoundingBoxExtent = FVector::ZeroVector;
	UPROPERTY(Replicated)
	FVector mBoundingBoxOffset = FVector::ZeroVector;
	UPROPERTY(Replicated)
	float mWheelRadius = 10.f;

	UPROPERTY(Transient)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(Transient)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	FText mMapText;
	FLinearColor mDefaultRepresentationColor = FLinearColor::White;
	FLinearColor mPlayerNametagColor = FLinearColor::White;
};
