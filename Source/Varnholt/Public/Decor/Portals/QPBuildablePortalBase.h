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

/** Why a portal can be linked to another one, or not. */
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

/** How a portal stood after its last step. */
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
 * One of a pair between which players travel: a main portal, which does the work, and a satellite.
 *
 * Whoever walks into its surface while both are open is at the other one soon (QPCharacterPortals.cpp). Links and openings change on the
 * game thread of the server, always for both at once. In the factory pass each may run beside the other, and reads only what that one
 * published: GetCachedFactoryTickData_ThreadSafe.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePortalBase : public AQPBuildableFactory, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	/** The component of that name is what players walk into. Content gives each portal one. */
	static const FName SurfaceName;
	/** Whether trips are told of on the screen. */
	static bool IsDebugging();

	AQPBuildablePortalBase(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Dismantle_Implementation() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Links.

	UFUNCTION(BlueprintPure)
	AQPBuildablePortalBase* GetLinkedPortal() const { return mLinkedPortal; }
	/** Appends all portals of the world, this one too. */
	UFUNCTION(BlueprintCallable)
	void PopulatePortalLinkCandidates(TArray<FQPPortalLinkCandidate>& out_linkCandidates) const;
	/** Server. What cannot be linked stays as it is. */
	UFUNCTION(BlueprintCallable)
	void MakeLinkToPortal(AQPBuildablePortalBase* otherPortal);
	UFUNCTION(BlueprintCallable)
	void DisconnectLinkedPortal();
	virtual EQPPortalLinkCandidateState CanLinkToPortal(const AQPBuildablePortalBase* other) const;

	UPROPERTY(BlueprintAssignable)
	FOnLinkedPortalChanged mOnLinkedPortalChanged;

	// Travelling.

	/** Players may pass. */
	UFUNCTION(BlueprintPure)
	bool IsPortalTraversable() const { return mIsPortalTraversable; }
	/** In the world; its X axis points to whoever stands in front. */
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	void GetPortalSurfaceTransform(FTransform& out_portalTransform) const;
	virtual void GetPortalSurfaceTransform_Implementation(FTransform& out_portalTransform) const;
	/** Seconds, for so many kilometres. */
	double GetPortalTravelTime(double distance) const;
	double GetMaxPortalTravelTime() const { return mMaxPortalTravelTime; }
	/** The player tells both ends, on the server. Each trip costs them power. */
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
	/** Of the main portal, at both. */
	UPROPERTY(BlueprintAssignable)
	FOnPortalHeatUpStateChanged mOnHeatUpStateChanged;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveHeatUpComplete();

	// Power, in megawatts. Distances are kilometres.

	UFUNCTION(BlueprintPure)
	float CalculatePowerConsumptionForDistance(float distance) const;
	/** 0 without a link. */
	UFUNCTION(BlueprintPure)
	float GetEstimatedPowerConsumptionForTeleport() const;
	/** The most that it ever wants. */
	virtual float GetMaximumPowerConsumption() const;
	float GetHighestPowerConsumption() const override { return GetMaximumPowerConsumption(); }
	float GetProducingPowerConsumptionBase() const override;

	void Factory_Tick(float dt) override;
	/** Any thread. */
	FQPPortalCachedFactoryTickData GetCachedFactoryTickData_ThreadSafe() const;

	// Its name, which map and compass show.

	UFUNCTION(BlueprintPure)
	FText GetPortalName() const { return mPortalName; }
	/** Server. */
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
	/** For the main portal: opens both ends, or closes them. */
	void MakePortalTraversable();
	void ResetPortalTraversable();
	virtual void SetPortalTraversableInternal(bool isNowTraversable);
	virtual void OnMadeLinkToPortal(AQPBuildablePortalBase* otherPortal);
	virtual void OnLinkedPortalDisconnected(AQPBuildablePortalBase* otherPortal);

	virtual float GetProducingPowerConsumptionBase_ForPortal() const { return mPowerConsumption; }
	virtual void FillCachedFactoryTickData(FQPPortalCachedFactoryTickData& out_data) const;
	/** It wants another amount of power now. */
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
	/** Seconds, over kilometres. */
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
	/** A save may have lost the other one. */
	void MendLink();

	/** Seconds that are left of the last trip's cost. */
	UPROPERTY(SaveGame)
	float mTeleportPowerConsumptionTimeLeft = 0.f;
	UPROPERTY(SaveGame)
	float mTeleportPowerConsumption = 0.f;
	mutable FCriticalSection mCachedFactoryTickDataSection;
	UPROPERTY(SaveGame)
	FQPPortalCachedFactoryTickData mCachedFactoryTickData;
};
