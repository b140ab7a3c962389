#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPNetConstructionID.h"
#include "Character/QPUseableInterface.h"
#include "Curves/CurveFloat.h"
#include "Customization/QPColorInterface.h"
#include "Customization/QPSwatchGroup.h"
#include "Engine/EngineTypes.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Vehicles/QPDockableInterface.h"
#include "Vehicles/QPDriveablePawn.h"
#include "QPVehicle.generated.h"

class AAIController;
class APhysicsVolume;
class AQPCharacterBase;
class AQPHologram;
class AQPPlayerState;
class UAkAudioEvent;
class UMaterialInterface;
class UPrimitiveComponent;
class UQPDamageType;
class UQPDotReceiverComponent;
class UQPHealthComponent;
class UQPMaterialEffect_Build;
class UQPMaterialEffectComponent;
class UQPRecipe;
class USkeletalMeshComponent;
class UTexture2D;
enum class EOutlineColor : uint8;
struct FPlayerCustomizationData;

/** How one bone of a vehicle lay and moved when it was saved. */
USTRUCT()
struct FVehiclePhysicsData
{
	GENERATED_BODY()

	FName BoneName;
	FRigidBodyState BodyState;
};

/**
 * Anything that players build and drive: trucks, trains, drones.
 *
 * Far from all players a vehicle is simulated: it moves without physics, as its class sees to in OnIsSimulatedChanged. The vehicle
 * subsystem decides when (AQPVehicleSubsystem).
 */
UCLASS()
class VARNHOLT_API AQPVehicle : public AQPDriveablePawn,
								public IQPUseableInterface,
								public IQPDismantleInterface,
								public IQPDockableInterface,
								public IQPColorInterface,
								public IQPSignificanceInterface,
								public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	// Life (QPVehicle.cpp).

	AQPVehicle();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void Tick(float deltaSeconds) override;
	/** Vehicles come back to the land when they fall off it. */
	void FellOutOfWorld(const UDamageType& damageType) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** The driver's things travel with the vehicle. */
	bool IsRelevancyOwnerFor(
		const AActor* replicatedActor, const AActor* actorOwner, const AActor* connectionActor) const override;
	/** With the place and speed of each bone. */
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Those that have a component for it say so themselves. */
	UPawnMovementComponent* GetMovementComponent() const override { return nullptr; }

	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetMesh() const { return mMesh; }
	UFUNCTION(BlueprintPure)
	UQPHealthComponent* GetHealthComponent() const { return mHealthComponent; }
	UFUNCTION(BlueprintPure)
	bool IsDestructible() const { return mIsDestructible; }
	/** On the speed with which jump pads throw it. */
	float GetJumpPadForceMultiplier() const { return mJumpPadForceMultiplier; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(mClearanceData); }

	/** What the build gun fills in before the vehicle begins to play. */
	void SetBuiltWithRecipe(TSubclassOf<UQPRecipe> recipe) { mBuiltWithRecipe = recipe; }
	TSubclassOf<UQPRecipe> GetBuiltWithRecipe() const { return mBuiltWithRecipe; }
	void SetNetConstructionID(const FNetConstructionID& id) { mNetConstructionID = id; }
	const FNetConstructionID& GetNetConstructionID() const { return mNetConstructionID; }
	void SetBuildEffectInstigator(AActor* instigator) { mBuildEffectInstigator = instigator; }

	// Who drives it.

	/** Nobody gets into what is being taken down. */
	bool CanDriverEnter(AQPCharacterPlayer* character) const override;
	bool DriverEnter(AQPCharacterPlayer* driver) override;
	bool DriverLeave(bool keepDriving = false) override;
	/** Server: it drives itself, if it has a controller of its own for that. The argument only says who asks. */
	UFUNCTION(BlueprintCallable)
	virtual bool SelfDriverEnter(AAIController* controller);
	UFUNCTION(BlueprintPure)
	virtual bool CanSelfDriverEnter(AAIController* controller) const;
	UFUNCTION(BlueprintPure)
	bool IsSelfDriving() const { return mIsSelfDriving; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void KickAllPlayers();
	/** The seats that content describes are filled by content. */
	UFUNCTION(BlueprintPure)
	bool HasAnyPassengerSeatAvailable() const { return false; }

	// With physics or without (see the class).

	/** Server: the wish, which the two below may overrule. */
	virtual void SetSimulated(bool isSimulated);
	/** Moved by the clock, without physics: the contrary of a body's own bSimulatePhysics. */
	UFUNCTION(BlueprintPure)
	bool IsSimulated() const { return mIsSimulated; }
	void SetForceSimulationMode(bool isForced);
	bool GetForceSimulationMode() const { return mForceSimulationMode; }
	/** Where both are forced, this one counts. */
	void SetForceRealMode(bool isForced);
	bool GetForceRealMode() const { return mForceRealMode; }
	/** Nearer to a player than this, it has physics. */
	float GetSimulationDistance() const { return mSimulationDistance; }
	/** Where it is, also while the actor stays behind. */
	virtual FVector GetVehicleRealActorLocation() const { return GetActorLocation(); }

	bool GetIsSignificant() const { return mIsSignificant; }
	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	float GetSignificanceRange() override { return mSignificanceRange; }

	// Water, wounds and whoever stands in the way.

	UFUNCTION(BlueprintPure)
	bool IsSubmergedInWater() const { return mIsSubmergedInWater; }
	/** Passes on a wound at the moment. The driver has no others while they sit there. */
	bool IsHurtingDriver() const { return mIsHurtingDriver; }
	/** Never hurts the vehicle itself; some of it reaches the driver. */
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	/**
	 * Server: knocks somebody over who is in its way, and hurts them once. A slow vehicle does nothing.
	 *
	 * `push` leads away from the vehicle, the speed is in kilometres an hour.
	 */
	void RunOver(AQPCharacterBase& character, const FVector& push, const FVector& at, const FVector& velocity, float speed);
	/** Until the end of the frame. */
	void AddPushedCharacter(AQPCharacterBase* character) { mPushedCharacters.Add(character); }
	bool HasPushedCharacter(const AQPCharacterBase* character) const { return mPushedCharacters.Contains(character); }
	UFUNCTION(BlueprintCallable)
	virtual void DestroyVehicle();

	// Its look (QPVehicleCustomization.cpp).

	bool GetCanBeColored_Implementation() override { return true; }
	FFactoryCustomizationData GetCustomizationData_Implementation() override { return mCustomizationData; }
	void SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) override;
	void ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) override;
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Implementation() override { return mFactorySkinClass; }
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Implementation() override { return GetActiveSkin_Native(); }
	void StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid) override;
	void StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter) override;
	FFactoryCustomizationData& GetCustomizationData_Native() override { return mCustomizationData; }
	void SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride) override;
	void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) override;
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Native() override { return mFactorySkinClass; }
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Native() override { return mCustomizationData.SkinDesc; }
	/** Vehicles are painted at once. */
	bool IsColorApplicationDeferred() override { return false; }
	bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) override
	{
		return false;
	}
	void ApplyDeferredColorToBuildable(const FVector& hitLocation, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch,
		AQPPlayerController* playerController) override
	{
	}
	UFUNCTION(BlueprintCallable)
	void ApplySkinData(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	UFUNCTION(BlueprintCallable)
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);
	/** What a new one is painted with. Also of class defaults, which know no world. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatchCustomizationOverride(
		const UObject* worldContext) const;

	/** Server: who built it. */
	UFUNCTION(BlueprintCallable)
	void SetOwningPlayerState(AQPPlayerState* playerState);
	UFUNCTION(BlueprintPure)
	AQPPlayerState* GetOwningPlayerState() const { return mOwningPlayerState; }
	/** Server: it wears the colours of whoever built it, until somebody paints it. */
	UFUNCTION(BlueprintCallable)
	void SetMatchCustomizationWithPlayerState(bool shouldMatch);

	// How it is put up and taken down (QPVehicleDismantle.cpp).

	UFUNCTION(BlueprintPure)
	bool IsPlayingBuildEffect() const { return mIsPlayingBuildEffect; }
	/** The first product of its recipe; null without one. */
	TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor() const;
	/** Whether the build gun may copy it. */
	virtual bool CanBeSampled() const;
	bool CanDismantle_Implementation() const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	bool ShouldSave_Implementation() const override { return !mIsPendingDismantle; }
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const override { return mDisplayName; }
	void Dismantle_Implementation() override;
	bool GetIsDismantled() const override { return mIsPendingDismantle; }
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	/** Server: ends the actor once everybody has heard of it. */
	void TurnOffAndDestroy();
	/** For statistics: what was paid for it, and what lies in it. Both append. */
	void Stat_Cost(TArray<FItemAmount>& out_amounts) const;
	void Stat_StockInventory(TArray<FItemAmount>& out_amounts) const;

	// Getting in (QPVehicleUse.cpp).

	bool IsUseable_Implementation() const override { return true; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** The part that opens a place to craft at, or the trunk. Whoever uses any other gets in. */
	bool IsWorkBench(const UPrimitiveComponent* part) const;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	UFUNCTION(BlueprintCallable)
	void ShowOutline(EOutlineColor color) const;
	UFUNCTION(BlueprintCallable)
	void HideOutline() const;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;
	/** The preview that places it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;

protected:
	/** On every machine. */
	virtual void OnIsSimulatedChanged() {}
	/** Server, before it begins to play. */
	void StartSimulated() { mIsSimulated = true; }
	void OnDrivingStatusChanged() override;
	/** Server. */
	virtual void OnCustomizationDataSet(const FFactoryCustomizationData& previousData);
	virtual void OnCustomizationDataApplied(const FFactoryCustomizationData& customizationData) {}
	/** All that lies in it. Fluids go with it. */
	virtual void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const;
	virtual void ExecuteBuildEffect();
	virtual void OnBuildEffectFinished();
	virtual void OnDismantleEffectFinished();
	/** Its health has come to an end. */
	UFUNCTION()
	virtual void Died(AActor* thisActor);
	UFUNCTION()
	virtual void OnTakeDamage(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	/** With a value that is new. */
	virtual void SubmergedInWaterUpdated(bool isSubmerged);
	void SetSelfDriving(bool isSelfDriving) { mIsSelfDriving = isSelfDriving; }

	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_Dismantle();
	virtual void NetMulticast_Dismantle_Implementation();

	UFUNCTION()
	void OnRep_CustomColorData();
	UFUNCTION()
	void OnRep_OwningPlayerState(AQPPlayerState* previousPlayerState);
	UFUNCTION()
	void OnRep_IsSimulated() { OnIsSimulatedChanged(); }
	UFUNCTION()
	void OnPlayerCustomizationDataChanged(const FPlayerCustomizationData& newData) { UpdateCustomizationDataFromPlayerState(); }
	UFUNCTION()
	void UpdatePhysicsVolume(APhysicsVolume* volume);

	// For content.

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveDied(AActor* thisActor);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnVehicleStartup();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnVehicleShutDown();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnTakeDamage(
		AActor* damagedActor, float damageAmount, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	/** For the driver at this machine, in each frame. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateCamera(float deltaSeconds);
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	FLinearColor GetDefaultRepresentationColor() const;
	/** Whatever else content gives back. */
	UFUNCTION(BlueprintImplementableEvent)
	void GetDismantleBlueprintReturns(TArray<FInventoryStack>& out_returns) const;
	UFUNCTION(BlueprintNativeEvent)
	void OnSkinCustomizationApplied(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skin);
	virtual void OnSkinCustomizationApplied_Implementation(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skin) {}

	// The body.

	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<USkeletalMeshComponent> mMesh;
	UPROPERTY(VisibleAnywhere, SaveGame, Replicated)
	TObjectPtr<UQPHealthComponent> mHealthComponent;
	UPROPERTY(EditDefaultsOnly)
	bool mIsDestructible = false;
	/** While somebody sits in it: what hurts the vehicle over time hurts them. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPDotReceiverComponent> mDOTReceiverComponent;
	/** Damage of these kinds reaches the driver. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPDamageType>> mDamageTypesRedirectedToDriver;
	UPROPERTY(EditDefaultsOnly)
	float mJumpPadForceMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
	/** For content that builds it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mConstructSound;

	// Whoever stands in the way.

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPDamageType> mRunOverDamageTypeClass;
	/** By kilometres an hour. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mDamageAtSpeed;
	/** Kilometres an hour; below it knocks nobody over. */
	UPROPERTY(EditDefaultsOnly)
	float mRagdollRunOverMinSpeed = 10.f;

	// Water.

	/** Where water gets in, as the vehicle sees it. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mDisabledByWaterLocations = {FVector::ZeroVector};
	UPROPERTY(Replicated)
	bool mIsSubmergedInWater = false;
	UPROPERTY(EditDefaultsOnly)
	float mSubmergedAngularDamping = 6.f;
	UPROPERTY(EditDefaultsOnly)
	float mSubmergedLinearDamping = 15.f;

	// Looks.

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CustomColorData)
	FFactoryCustomizationData mCustomizationData;
	/** The skins that it has. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactorySkinActorData> mFactorySkinClass;
	/** As this machine shows it. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> mWornSkin;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPSwatchGroup> mSwatchGroup = UQPSwatchGroup_Vehicle::StaticClass();
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	bool mMatchCustomizationDataWithPlayerState = false;
	/** Of a vehicle that has a place to craft at: what is drawn for it, and what players look at. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mOptionalWorkBenchComponent;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mOptionalWorkBenchBox;

	// Map and compass.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mActorRepresentationCompassMaterial;
	UPROPERTY(EditAnywhere, Replicated)
	FText mMapText;

	// Near and far.

	UPROPERTY(EditDefaultsOnly)
	bool mAddToSignificanceManager = true;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 20000.f;
	UPROPERTY(EditDefaultsOnly)
	float mSimulationDistance = 20000.f;

private:
	void UpdateSubmergedInWater(float deltaSeconds);
	void SerializeBones(FArchive& archive);

	void UpdateCustomizationDataFromPlayerState();
	void ListenToOwner(AQPPlayerState* playerState, bool listen);

	bool StartMaterialEffect(const TSoftClassPtr<UQPMaterialEffect_Build>& type, float speed, void (AQPVehicle::*onEnded)());
	void SwitchOff();
	void PlayDismantleEffects();
	void GetDismantleRefundReturns(TArray<FInventoryStack>& out_returns) const;
	void ToggleEntireVehicleOutline(bool show, EOutlineColor color) const;

	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPRecipe> mBuiltWithRecipe;
	/** Who builds it; the effect starts when the vehicle begins to play. */
	UPROPERTY(Replicated)
	TObjectPtr<AActor> mBuildEffectInstigator;
	UPROPERTY(Replicated, Transient)
	FNetConstructionID mNetConstructionID;
	UPROPERTY(Transient)
	TObjectPtr<UQPMaterialEffectComponent> mActiveBuildEffect;
	bool mIsPlayingBuildEffect = false;
	bool mIsPendingDismantle = false;

	UPROPERTY(Replicated)
	bool mIsSelfDriving = false;
	UPROPERTY(Transient)
	TObjectPtr<AAIController> mSelfDrivingController;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsSimulated)
	bool mIsSimulated = false;
	bool mForceSimulationMode = false;
	bool mForceRealMode = false;
	bool mIsSignificant = false;
	bool mIsHurtingDriver = false;

	bool mIsInWaterVolume = false;
	/** Seconds that it has to be out of the water. */
	float mSubmergedCooldown = 0.f;
	float mDefaultAngularDamping = 0.f;
	float mDefaultLinearDamping = 0.f;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCharacterBase>> mPushedCharacters;
	/** Between reading and PostLoadGame. */
	TArray<FVehiclePhysicsData> mStoredPhysicsData;
};
