#pragma once

#include "HAL/CriticalSection.h"
#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildablePortalBase.generated.h"

class AQPBuildablePortalBase;
class UCurveFloat;
struct FHitResult;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnLinkedPortalChanged, AQPBuildablePortalBase*, newLinkedPortal);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPortalTraversableChanged, bool, isNowTraversable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPortalHeatUpStateChanged, bool, isNowHeatedUp);

/** Result of checking whether two portals can be linked. All values except Available are reasons why they cannot be linked. */
UENUM(BlueprintType)
enum class EQPPortalLinkCandidateState : uint8
{
	Invalid = 0,
	Available = 1,
	AlreadyLinked = 2,
	NotMasterPortal = 3,
	NotSatellitePortal = 4,
	HasNoPower = 5,
	ThisPortal = 6
};

USTRUCT(BlueprintType)
struct FQPPortalLinkCandidate
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPBuildablePortalBase> Portal;
	UPROPERTY(BlueprintReadOnly)
	EQPPortalLinkCandidateState State = EQPPortalLinkCandidateState::Available;
};

/** State of a portal after its last factory tick. */
USTRUCT()
struct FQPPortalCachedFactoryTickData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float mCachedPowerConsumption = 0.f;
	UPROPERTY(SaveGame)
	bool mCachedIsProducing = false;
	UPROPERTY(SaveGame)
	bool mCachedHasPower = false;
	UPROPERTY(SaveGame)
	bool mCachedHeatUpComplete = false;
	UPROPERTY(SaveGame)
	float mCachedCurrentHeatUpProgress = 0.f;
};

/**
 * One of two linked portals between which players travel: a main portal (AQPBuildablePortal), which burns the fuel, or a satellite
 * (AQPBuildablePortalSatellite).
 *
 * A player who walks into the surface of an open portal arrives at the other one after a while (QPCharacterPortals.cpp). The server links,
 * opens and closes both portals at the same time, on the game thread.
 *
 * The factory ticks of the two portals may run in parallel. So each portal has to read the other's state with
 * GetCachedFactoryTickData_ThreadSafe.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePortalBase : public AQPBuildableFactory, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	/** Name of the component that players walk into. The Blueprint of each portal has to contain it. */
	static const FName SurfaceName;
	/** True if the screen shows debug information about each trip. */
	static bool IsDebugging();

	AQPBuildablePortalBase(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Dismantle_Implementation() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	AQPBuildablePortalBase* GetLinkedPortal() const { return mLinkedPortal; }
	/** Appends all portals of the world, including this one. */
	UFUNCTION(BlueprintCallable)
	void PopulatePortalLinkCandidates(TArray<FQPPortalLinkCandidate>& out_linkCandidates) const;
	/** Server only. Does nothing if the two portals cannot be linked. */
	UFUNCTION(BlueprintCallable)
	void MakeLinkToPortal(AQPBuildablePortalBase* otherPortal);
	UFUNCTION(BlueprintCallable)
	void DisconnectLinkedPortal();
	virtual EQPPortalLinkCandidateState CanLinkToPortal(const AQPBuildablePortalBase* other) const;

	UPROPERTY(BlueprintAssignable)
	FOnLinkedPortalChanged mOnLinkedPortalChanged;

	UFUNCTION(BlueprintPure)
	bool IsPortalTraversable() const { return mIsPortalTraversable; }
	/** World transform of the surface. The X axis points to a player who stands in front of it. */
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	void GetPortalSurfaceTransform(FTransform& out_portalTransform) const;
	virtual void GetPortalSurfaceTransform_Implementation(FTransform& out_portalTransform) const;
	/** Travel time in seconds for a distance in km. */
	double GetPortalTravelTime(double distance) const;
	double GetMaxPortalTravelTime() const { return mMaxPortalTravelTime; }
	/** Called for both portals by the player's character, on the server. Each trip costs both portals power. */
	UFUNCTION(BlueprintNativeEvent)
	void OnPlayerTeleportBegin(AQPCharacterPlayer* player, AQPBuildablePortalBase* toPortal, float totalTravelDistance);
	virtual void OnPlayerTeleportBegin_Implementation(
		AQPCharacterPlayer* player, AQPBuildablePortalBase* toPortal, float totalTravelDistance);
	UFUNCTION(BlueprintNativeEvent)
	void OnPlayerTeleportComplete(AQPCharacterPlayer* player, AQPBuildablePortalBase* fromPortal, float totalTravelDistance);
	virtual void OnPlayerTeleportComplete_Implementation(
		AQPCharacterPlayer* player, AQPBuildablePortalBase* fromPortal, float totalTravelDistance);

	UPROPERTY(BlueprintAssignable)
	FOnPortalTraversableChanged mOnPortalTraversableChanged;
	/** Called at both linked portals when the main portal (AQPBuildablePortal) has heated up or cooled down. */
	UPROPERTY(BlueprintAssignable)
	FOnPortalHeatUpStateChanged mOnHeatUpStateChanged;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveHeatUpComplete();

	// Power in megawatts. Distances are in km.

	UFUNCTION(BlueprintPure)
	float CalculatePowerConsumptionForDistance(float distance) const;
	/** Returns the power that a trip to the linked portal needs. 0 without a link. */
	UFUNCTION(BlueprintPure)
	float GetEstimatedPowerConsumptionForTeleport() const;
	virtual float GetMaximumPowerConsumption() const;
	float GetHighestPowerConsumption() const override { return GetMaximumPowerConsumption(); }
	float GetProducingPowerConsumptionBase() const override;

	void Factory_Tick(float dt) override;
	/** Can be called from any thread. */
	FQPPortalCachedFactoryTickData GetCachedFactoryTickData_ThreadSafe() const;

	// Name, shown on map and compass

	UFUNCTION(BlueprintPure)
	FText GetPortalName() const { return mPortalName; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetPortalName(const FText& inPortalName);

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mPortalName; }
	void SetActorRepresentationText(const FText& newText) override { SetPortalName(newText); }
	FLinearColor GetActorRepresentationColor() override { return mActorRepresentationColor; }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Portal; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override
	{
		return mActorRepresentationFogOfWarRevealRadius > 0 ? EFogOfWarRevealType::FOWRT_Static : EFogOfWarRevealType::FOWRT_None;
	}
	float GetActorFogOfWarRevealRadius() override { return mActorRepresentationFogOfWarRevealRadius; }
	ECompassViewDistance GetActorCompassViewDistance() override { return mActorRepresentationViewDistance; }

protected:
	/** Opens both portals. Called by AQPBuildablePortal only. ResetPortalTraversable closes both portals. */
	void MakePortalTraversable();
	void ResetPortalTraversable();
	virtual void SetPortalTraversableInternal(bool isNowTraversable);
	virtual void OnMadeLinkToPortal(AQPBuildablePortalBase* otherPortal);
	virtual void OnLinkedPortalDisconnected(AQPBuildablePortalBase* otherPortal);

	virtual float GetProducingPowerConsumptionBase_ForPortal() const { return mPowerConsumption; }
	virtual void FillCachedFactoryTickData(FQPPortalCachedFactoryTickData& out_data) const;
	/** Has to be called when the power that the portal needs has changed. */
	void UpdatePowerTarget();

	UFUNCTION()
	virtual void OnRep_LinkedPortal();
	UFUNCTION()
	virtual void OnRep_PortalTraversable();
	UFUNCTION()
	void OnSurfaceOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComp,
		int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult);

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	/** Curve of the travel time in seconds. The input is the distance in km. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mPortalTravelTimeOverDistance;
	UPROPERTY(EditDefaultsOnly)
	float mMaxPortalTravelTime = 30.f;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_LinkedPortal)
	TObjectPtr<AQPBuildablePortalBase> mLinkedPortal;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_PortalTraversable)
	bool mIsPortalTraversable = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mPowerConsumptionPerTeleportOverDistance;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mActorRepresentationColor = FLinearColor(0, 0, 0, 0);
	UPROPERTY(EditDefaultsOnly)
	ECompassViewDistance mActorRepresentationViewDistance = ECompassViewDistance::CVD_Off;
	UPROPERTY(EditDefaultsOnly)
	float mActorRepresentationFogOfWarRevealRadius = 0.f;
	UPROPERTY(EditAnywhere, SaveGame, Replicated)
	FText mPortalName;

private:
	void OnPlayerTeleportOverDistance(float distance);
	/** Repairs the state from a damaged save. Removes a one-sided link. Closes this portal if the other is closed. */
	void MendLink();

	/** Seconds for which the portal still needs additional power after the most recent trip. */
	UPROPERTY(SaveGame)
	float mTeleportPowerConsumptionTimeLeft = 0.f;
	UPROPERTY(SaveGame)
	float mTeleportPowerConsumption = 0.f;
	mutable FCriticalSection mCachedFactoryTickDataSection;
	UPROPERTY(SaveGame)
	FQPPortalCachedFactoryTickData mCachedFactoryTickData;
};
