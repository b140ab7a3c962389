#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPNetConstructionID.h"
#include "Common/QPClearanceInterface.h"
#include "Common/QPUseableInterface.h"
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

/** Saved pose and velocity of one bone of a vehicle. */
USTRUCT()
struct FVehiclePhysicsData
{
	GENERATED_BODY()

	FName BoneName;
	FRigidBodyState BodyState;
};

/**
 * Base class of all vehicles that players build: trucks, trains, drones.
 *
 * Far from all players, a vehicle is simulated: it moves without physics. AQPVehicleSubsystem decides when. Subclasses react to the change
 * in OnIsSimulatedChanged.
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
	// Lifecycle (QPVehicle.cpp)

	AQPVehicle();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void Tick(float deltaSeconds) override;
	/** Moves the vehicle back onto the land. */
	void FellOutOfWorld(const UDamageType& damageType) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Returns true for actors owned by the vehicle or the driver's character. The server sends them to the driver. */
	bool IsRelevancyOwnerFor(
		const AActor* replicatedActor, const AActor* actorOwner, const AActor* connectionActor) const override;
	/** Serializes the members, and in saves also the pose and velocity of each bone. */
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Overridden by vehicles that have a movement component. */
	UPawnMovementComponent* GetMovementComponent() const override { return nullptr; }

	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetMesh() const { return mMesh; }
	UFUNCTION(BlueprintPure)
	UQPHealthComponent* GetHealthComponent() const { return mHealthComponent; }
	UFUNCTION(BlueprintPure)
	bool IsDestructible() const { return mIsDestructible; }
	/** Factor by which jump pads multiply the launch speed of this vehicle. */
	float GetJumpPadForceMultiplier() const { return mJumpPadForceMultiplier; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(mClearanceData); }

	/** Called by the build gun before BeginPlay. */
	void SetBuiltWithRecipe(TSubclassOf<UQPRecipe> recipe) { mBuiltWithRecipe = recipe; }
	TSubclassOf<UQPRecipe> GetBuiltWithRecipe() const { return mBuiltWithRecipe; }
	void SetNetConstructionID(const FNetConstructionID& id) { mNetConstructionID = id; }
	const FNetConstructionID& GetNetConstructionID() const { return mNetConstructionID; }
	void SetBuildEffectInstigator(AActor* instigator) { mBuildEffectInstigator = instigator; }

	/** Returns false while the vehicle is being dismantled. */
	bool CanDriverEnter(AQPCharacterPlayer* character) const override;
	bool DriverEnter(AQPCharacterPlayer* driver) override;
	bool DriverLeave(bool keepDriving = false) override;
	/**
	 * Lets the vehicle drive itself. Ignores `controller`, because the vehicle has its own AI controller. Returns false if that is missing,
	 * or if somebody else drives. Server only.
	 */
	UFUNCTION(BlueprintCallable)
	virtual bool SelfDriverEnter(AAIController* controller);
	UFUNCTION(BlueprintPure)
	virtual bool CanSelfDriverEnter(AAIController* controller) const;
	UFUNCTION(BlueprintPure)
	bool IsSelfDriving() const { return mIsSelfDriving; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void KickAllPlayers();
	/** Always returns false. Only Blueprint classes have passenger seats, and they manage the seats themselves. */
	UFUNCTION(BlueprintPure)
	bool HasAnyPassengerSeatAvailable() const { return false; }

	// Simulation mode (see the class comment)

	/** Switches the simulation on or off. SetForceSimulationMode and SetForceRealMode take precedence. Server only. */
	virtual void SetSimulated(bool isSimulated);
	/** True while the vehicle moves without physics, usually because no player is near. */
	UFUNCTION(BlueprintPure)
	bool IsSimulated() const { return mIsSimulated; }
	void SetForceSimulationMode(bool isForced);
	bool GetForceSimulationMode() const { return mForceSimulationMode; }
	/** If true, the vehicle always has physics, even after SetForceSimulationMode(true). */
	void SetForceRealMode(bool isForced);
	bool GetForceRealMode() const { return mForceRealMode; }
	/** The vehicle has physics while the nearest player is closer than this distance, in cm. */
	float GetSimulationDistance() const { return mSimulationDistance; }
	/** Returns the current location of the vehicle. While it moves without physics (IsSimulated), its actor may be somewhere else. */
	virtual FVector GetVehicleRealActorLocation() const { return GetActorLocation(); }

	bool GetIsSignificant() const { return mIsSignificant; }
	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	float GetSignificanceRange() override { return mSignificanceRange; }

	// Water, damage and collisions with characters

	UFUNCTION(BlueprintPure)
	bool IsSubmergedInWater() const { return mIsSubmergedInWater; }
	/** True while the vehicle passes damage on to its driver. */
	bool IsHurtingDriver() const { return mIsHurtingDriver; }
	/** Never damages the vehicle itself. Some damage types are passed on to the driver. */
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	/**
	 * Knocks over a character in the vehicle's way, and damages it. A character that already lies on the ground is pushed without damage.
	 * Does nothing at low speed. Server only.
	 *
	 * `push` is the direction of the push, and `at` the point of the collision. The vehicle's `velocity` is in cm/s, its `speed` in km/h.
	 */
	void RunOver(AQPCharacterBase& character, const FVector& push, const FVector& at, const FVector& velocity, float speed);
	/** Stores the character until the end of the frame, so that the vehicle does not run over it twice. */
	void AddPushedCharacter(AQPCharacterBase* character) { mPushedCharacters.Add(character); }
	bool HasPushedCharacter(const AQPCharacterBase* character) const { return mPushedCharacters.Contains(character); }
	UFUNCTION(BlueprintCallable)
	virtual void DestroyVehicle();

	// Customization (QPVehicleCustomization.cpp)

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
	/** Vehicles are always painted immediately. */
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
	/**
	 * Returns the default colors of a new vehicle. Can be called on the class default object, which needs `worldContext` to find the world.
	 */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatchCustomizationOverride(
		const UObject* worldContext) const;

	/** Player who built the vehicle. Set on the server. */
	UFUNCTION(BlueprintCallable)
	void SetOwningPlayerState(AQPPlayerState* playerState);
	UFUNCTION(BlueprintPure)
	AQPPlayerState* GetOwningPlayerState() const { return mOwningPlayerState; }
	/** Uses the colors of the player who built the vehicle, until it is painted. Server only. */
	UFUNCTION(BlueprintCallable)
	void SetMatchCustomizationWithPlayerState(bool shouldMatch);

	// Building and dismantling (QPVehicleDismantle.cpp)

	UFUNCTION(BlueprintPure)
	bool IsPlayingBuildEffect() const { return mIsPlayingBuildEffect; }
	/** First product of the recipe. Null without a recipe. */
	TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor() const;
	/** Returns true if players can sample the vehicle, which means to select its recipe in the build gun. */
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
	/** Destroys the actor after a delay, so that all clients are notified of the dismantling first. Server only. */
	void TurnOffAndDestroy();
	/** For statistics: appends the build cost of the vehicle. */
	void Stat_Cost(TArray<FItemAmount>& out_amounts) const;
	/** For statistics: appends the contents of the vehicle. */
	void Stat_StockInventory(TArray<FItemAmount>& out_amounts) const;

	// Entering (QPVehicleUse.cpp)

	bool IsUseable_Implementation() const override { return true; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** Returns true if using `part` opens the workbench or the trunk. Using any other part lets the player enter the vehicle. */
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
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;

protected:
	/** Called on server and clients. */
	virtual void OnIsSimulatedChanged() {}
	/** Makes the vehicle begin in simulated mode, without physics. Has to be called on the server, before BeginPlay. */
	void StartSimulated() { mIsSimulated = true; }
	void OnDrivingStatusChanged() override;
	/** Server only. */
	virtual void OnCustomizationDataSet(const FFactoryCustomizationData& previousData);
	virtual void OnCustomizationDataApplied(const FFactoryCustomizationData& customizationData) {}
	/** Appends the contents of all inventories. Fluids are lost. */
	virtual void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const;
	virtual void ExecuteBuildEffect();
	virtual void OnBuildEffectFinished();
	virtual void OnDismantleEffectFinished();
	UFUNCTION()
	virtual void Died(AActor* thisActor);
	UFUNCTION()
	virtual void OnTakeDamage(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	/** Called only when the value has changed. */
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

	// Events for Blueprints

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveDied(AActor* thisActor);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnVehicleStartup();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnVehicleShutDown();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnTakeDamage(
		AActor* damagedActor, float damageAmount, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	/** Called each frame for the local driver. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateCamera(float deltaSeconds);
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	FLinearColor GetDefaultRepresentationColor() const;
	/** Appends the items that the vehicle's Blueprint refunds in addition to all other refunds. */
	UFUNCTION(BlueprintImplementableEvent)
	void GetDismantleBlueprintReturns(TArray<FInventoryStack>& out_returns) const;
	UFUNCTION(BlueprintNativeEvent)
	void OnSkinCustomizationApplied(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skin);
	virtual void OnSkinCustomizationApplied_Implementation(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skin) {}

	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<USkeletalMeshComponent> mMesh;
	UPROPERTY(VisibleAnywhere, SaveGame, Replicated)
	TObjectPtr<UQPHealthComponent> mHealthComponent;
	UPROPERTY(EditDefaultsOnly)
	bool mIsDestructible = false;
	/** Applies damage over time to the driver. Null while the vehicle has no driver. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPDotReceiverComponent> mDOTReceiverComponent;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPDamageType>> mDamageTypesRedirectedToDriver;
	UPROPERTY(EditDefaultsOnly)
	float mJumpPadForceMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
	/** Played by the Blueprint when the vehicle is built. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mConstructSound;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPDamageType> mRunOverDamageTypeClass;
	/** Damage to a character that the vehicle hits, depending on the speed in km/h. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mDamageAtSpeed;
	/** In km/h. Slower vehicles knock nobody over. */
	UPROPERTY(EditDefaultsOnly)
	float mRagdollRunOverMinSpeed = 10.f;

	// Behavior in water

	/** The vehicle is submerged if one of these points is under water. Relative to the vehicle. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mDisabledByWaterLocations = {FVector::ZeroVector};
	UPROPERTY(Replicated)
	bool mIsSubmergedInWater = false;
	UPROPERTY(EditDefaultsOnly)
	float mSubmergedAngularDamping = 6.f;
	UPROPERTY(EditDefaultsOnly)
	float mSubmergedLinearDamping = 15.f;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CustomColorData)
	FFactoryCustomizationData mCustomizationData;
	/** Class that defines the available skins. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactorySkinActorData> mFactorySkinClass;
	/** Skin that this computer currently shows. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> mWornSkin;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPSwatchGroup> mSwatchGroup = UQPSwatchGroup_Vehicle::StaticClass();
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	bool mMatchCustomizationDataWithPlayerState = false;
	/** For vehicles with a workbench: the part that is outlined while the player looks at the workbench. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mOptionalWorkBenchComponent;
	/** For vehicles with a workbench: the box that players look at to use it. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mOptionalWorkBenchBox;

	// Map and compass

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mActorRepresentationCompassMaterial;
	UPROPERTY(EditAnywhere, Replicated)
	FText mMapText;

	// Significance and simulation distance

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
	/** Actor that builds the vehicle. If set, the build effect starts at BeginPlay. */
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
	/** Seconds until a vehicle that has left the water counts as dry. */
	float mSubmergedCooldown = 0.f;
	float mDefaultAngularDamping = 0.f;
	float mDefaultLinearDamping = 0.f;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCharacterBase>> mPushedCharacters;
	/** Loaded data, until PostLoadGame applies it. */
	TArray<FVehiclePhysicsData> mStoredPhysicsData;
};
