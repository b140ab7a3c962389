#pragma once

#include "Character/QPFootstepEffect.h"
#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Engine/EngineTypes.h"
#include "Equipment/QPDamageModifier.h"
#include "GameFramework/Character.h"
#include "QPCharacterBase.generated.h"

class UAkAudioEvent;
class UCurveFloat;
class UQPDamageType;
class UQPDotReceiverComponent;
class UQPHealthComponent;
class UQPNoise;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRagdollStateChanged, bool, isRagdolled);

/** Reasons for which a character has no collision and cannot move. See AQPCharacterBase::Hold. */
enum class EQPBodyHold : uint8
{
	None = 0,
	Ragdoll = 1 << 0,
	/** The player is landing in the drop pod. */
	Pod = 1 << 1,
	Seat = 1 << 2,
	Portal = 1 << 3
};
ENUM_CLASS_FLAGS(EQPBodyHold)

/**
 * Base class of players and creatures, with health, damage and ragdolls.
 *
 * The server applies damage, and starts and ends ragdolls. UQPHealthComponent reports damage and death on the server and all clients.
 */
UCLASS(Config = Game)
class VARNHOLT_API AQPCharacterBase : public ACharacter, public IQPSaveInterface, public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	explicit AQPCharacterBase(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Uses the location and rotation of the character's camera, but not its field of view. */
	void CalcCamera(float deltaTime, FMinimalViewInfo& inOutView) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(mClearanceData); }

	/** Mesh that other players see. */
	UFUNCTION(BlueprintPure)
	virtual USkeletalMeshComponent* GetMesh3P() const { return GetMesh(); }
	/** Mesh that is shown now: in first person the arms, otherwise the third-person body. */
	UFUNCTION(BlueprintPure)
	virtual USkeletalMeshComponent* GetMainMesh() const { return GetMesh(); }

	// Control by a player or an AI

	/** Returns true if a controller controls this character or its vehicle. Correct on the server and all clients. */
	UFUNCTION(BlueprintPure)
	virtual bool IsPossessed() const { return mIsPossessed; }
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void OnRep_Controller() override;
	/** Changes the velocity of a player, for remote players in their next movement step. No effect on creatures or while flying. */
	void LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ) override;
	/** Called when the local player has started or stopped controlling this character. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnLocallyPossessedChanged(bool isLocallyPossessed);

	// Holding a character in place without collision and movement (QPCharacterRagdoll.cpp)

	/** Adds a reason for disabling collision and movement. Called on the server and all clients. */
	void Hold(EQPBodyHold reason);
	/** Removes a reason. If no reason is left, switches collision and movement on again, and sets the movement mode. */
	void Release(EQPBodyHold reason, EMovementMode mode);
	bool IsHeld(EQPBodyHold reasons = ~EQPBodyHold::None) const { return EnumHasAnyFlags(mHolds, reasons); }

	// Health and damage (QPCharacterDamage.cpp)

	UFUNCTION(BlueprintPure)
	UQPHealthComponent* GetHealthComponent() const { return mHealthComponent; }
	/** Component that applies damage over time to this character, for example in gas. */
	UFUNCTION(BlueprintPure)
	UQPDotReceiverComponent* GetDotReceiver() const { return mDOTReceiverComponent; }
	UFUNCTION(BlueprintPure)
	bool IsAliveAndWell() const;
	float TakeDamage(float damage, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void ApplyDamageMomentum(float damage, const FDamageEvent& damageEvent, APawn* instigator, AActor* causer) override;
	void Landed(const FHitResult& hit) override;
	/** Server: applies the fall damage of a landing at this vertical speed. */
	void CheckFallDamage(float velocityZ);
	UFUNCTION(BlueprintNativeEvent)
	int32 CalculateFallDamage(float velocityZ) const;
	virtual int32 CalculateFallDamage_Implementation(float velocityZ) const;
	/** Sets a curve that replaces the character's own fall damage curve. Null restores the character's own curve. */
	void SetFallDamageOverride(UCurveFloat* curve) { mFallDamageCurveOverride = curve; }
	/** Server: called by the UQPDotReceiverComponent when the character has entered or left a gas cloud. */
	void SetIsInGasCloud(bool isInGas) { mIsInGas = isInGas; }
	UFUNCTION(BlueprintPure)
	bool GetIsInGasCloud() const { return mIsInGas; }
	UFUNCTION(BlueprintPure)
	UAkAudioEvent* GetTakeDamageSound() const { return mTakeDamageSound; }
	UFUNCTION(BlueprintPure)
	UAkAudioEvent* GetDeathSound() const { return mDeathSound; }
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetTakeDamageParticle() const { return mTakeDamageParticle; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPDamageType> GetFallDamageDamageType() const { return mFallDamageDamageType; }

	// Footsteps (QPCharacterFootsteps.cpp)

	/** Called by animations for each foot that touches the ground. */
	UFUNCTION(BlueprintNativeEvent)
	void PlayFootstepEffect(int32 footDown, bool playSound);
	virtual void PlayFootstepEffect_Implementation(int32 footDown, bool playSound);
	/** Called by animations when the character lands after a fall. */
	virtual void PlayLandEffects();
	/** Finds the solid ground between two points. out_waterDepth is in cm, or -1 if there is no water. */
	UFUNCTION(BlueprintPure)
	bool TraceForGround(
		const FVector& traceStart, const FVector& traceEnd, FHitResult& out_hitResult, float& out_waterDepth) const;

	// Ragdolls (QPCharacterRagdoll.cpp)

	/** Server: starts or ends the ragdoll. Living characters get up by themselves after they have stopped moving. */
	UFUNCTION(BlueprintCallable)
	void RagdollCharacter(bool ragdoll);
	UFUNCTION(BlueprintPure)
	bool IsRagdolled() const { return mIsRagdolled; }
	/** Same as IsRagdolled, for scripts that use this name. */
	UFUNCTION(BlueprintPure)
	bool GetIsRagdoll() const { return mIsRagdolled; }
	/** Server: updates the replicated location and velocities of the ragdoll. */
	void UpdateRagdollSyncData();
	FName GetRagdollPhysicsBoneName() const { return mRagdollMeshPhysicsBoneName; }
	/** Speed in cm/s. Slower vehicles push the character aside without starting the ragdoll. */
	float GetMinVehiclePushVelocityForRagdoll() const { return mMinVehiclePushVelocityForRagdoll; }

	UPROPERTY(BlueprintAssignable)
	FOnRagdollStateChanged mOnRagdollStateChanged;

	// Events that Blueprints can implement, called on the server and all clients

	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnTakeDamage(
		AActor* damagedActor, float damageAmount, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnTakePointDamage(AActor* damagedActor, float damage, AController* instigatedBy, FVector hitLocation,
		UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType* damageType,
		AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnTakeRadialDamage(
		AActor* damagedActor, float damage, AController* instigatedBy, const UDamageType* damageType, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnNormalHit(FVector hitLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnWeakspotHit(FVector hitLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnArmorHit(FVector hitLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveDied();
	/** Server: returns the damage to apply. Implemented by Blueprints. The damage is rounded to whole numbers. */
	UFUNCTION(BlueprintImplementableEvent)
	int32 ReceivedAdjustDamage(
		float damageAmount, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);

protected:
	/**
	 * Returns true while the local player controls this character. Still true while the controller is being removed, until
	 * OnLocallyPossessedChanged is called.
	 */
	bool IsLocallyPossessed() const { return mIsLocallyPossessed; }
	virtual void Native_OnLocallyPossessedChanged(bool isLocallyPossessed) {}
	UFUNCTION()
	virtual void OnRep_IsPossessed();

	UFUNCTION()
	virtual float AdjustDamage(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION()
	virtual void OnTakeDamage(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION()
	virtual void OnTakePointDamage(AActor* damagedActor, float damage, AController* instigatedBy, FVector hitLocation,
		UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType* damageType,
		AActor* damageCauser);
	UFUNCTION()
	virtual void OnTakeRadialDamage(AActor* damagedActor, float damage, const UDamageType* damageType, FVector origin,
		const FHitResult& hitInfo, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION()
	virtual void Died(AActor* thisActor);
	/**
	 * Server: destroys the dead character after a while. Waits longer while a player looks at the character, but at most mMaxDeathStayTime.
	 */
	void SetupDestroyTimer();
	UFUNCTION(BlueprintCallable)
	void CheckIfShouldDestroy();

	/** Starts or ends the ragdoll on this computer, according to mIsRagdolled. */
	virtual void DoRagdoll_Internal();
	virtual void SyncRagdoll();
	UFUNCTION()
	void OnRep_IsRagdolled() { DoRagdoll_Internal(); }

	/** Returns the particle and decals of a footstep on the surface that was hit. */
	virtual const FFootstepEffect& GetFootstepEffect(const FHitResult& hitResult) const;
	/** Returns the footstep sound of the foot with this index, or null. */
	virtual UAkAudioEvent* GetFootstepEvent(int32 index) const;
	static const FFootstepEffect& FindFootstepEffect(
		const FHitResult& hitResult, const TArray<FFootstepEffectSurface>& effects, const FFootstepEffect& defaultEffect);
	/** Finds the effect for the water depth. `effects` has to be sorted by minimum depth. Returns false if the water is too shallow. */
	bool GetWaterFootstepEffect(const TArray<FFootstepEffectWater>& effects, float waterDepth, FFootstepEffect& out_effect) const;

	UPROPERTY(VisibleAnywhere, SaveGame, Replicated)
	TObjectPtr<UQPHealthComponent> mHealthComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPDotReceiverComponent> mDOTReceiverComponent;
	/** True for players, who stay in the world after their death so that others can revive them. */
	bool mKeepBodyAfterDeath = false;

private:
	void SetLocallyPossessed(bool isLocallyPossessed);
	void PlayFootstepAudio(int32 footDown, const FHitResult& hit, float waterDepth);
	void PlayFootstepParticle(const FHitResult& hit, const FFootstepEffect& effect, const FRotator& rotation);
	void PlaceFootstepDecal(const FHitResult& hit, const FFootstepEffect& effect, const FRotator& rotation, int32 footDown);
	void TickRagdoll();
	void TryGetUpFromRagdoll();
	FVector FindSafePlaceToGetUp() const;
	bool HasBodies() const;

	/** Space that buildings have to keep free. If empty, the bounds of the mesh are used. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;

	UPROPERTY(Replicated)
	bool mIsInGas = false;
	/** Fall damage, depending on the landing speed in cm/s. The speed is a positive number. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mFallDamageCurve;
	UPROPERTY()
	TObjectPtr<UCurveFloat> mFallDamageCurveOverride;
	/** If null, falls do no damage. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPDamageType> mFallDamageDamageType;
	UPROPERTY(EditDefaultsOnly)
	float mVehicleDamageMultiplier = 1.f;
	/** Seconds after which a dead character is destroyed even while a player looks at it. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxDeathStayTime = 60.f;
	UPROPERTY(EditDefaultsOnly)
	float mDeathRemoveCheckTime = 5.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mTakeDamageSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mDeathSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mTakeDamageParticle;
	UPROPERTY(EditDefaultsOnly)
	bool mApplyDamageMomentum = false;
	/** Subclasses are not included. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UDamageType>> mIgnoredDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	TArray<FBoneDamageModifier> mBoneDamageModifiers;
	/** Factor for damage to which no bone modifier applies. */
	UPROPERTY(EditDefaultsOnly)
	float mNormalDamageMultiplier = 1.f;

	/** Sockets of the feet. All lists with an entry for each foot have the same order. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mFeetNames;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect mDefaultFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<FFootstepEffectSurface> mFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFootstepAudioEvents;
	/** Maximum distances from the viewer at which footsteps spawn particles and decals, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxFootstepParticleSpawnDistance = 2500.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFootstepDecalSpawnDistance = 1250.f;
	/** Decal size for each foot. A negative size mirrors the decal. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mFootstepDecalSize = {FVector(-20), FVector(20)};
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mFootstepDecalLifetime = 10.f;
	/** Noises that creatures can hear. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepWalkingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepSprintingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepLandingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mLandEvent;
	/** Velocity while the character falls. Used for the landing effects, and then forgotten. */
	FVector mLastFallingVelocity = FVector::ZeroVector;
	bool mHasLastFallingVelocity = false;

	UPROPERTY(EditDefaultsOnly)
	float mMinVehiclePushVelocityForRagdoll = 400.f;
	/** Seconds for which the ragdoll has to lie still before the character gets up. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeToGetUpFromRagdoll = 3.f;
	/** The ragdoll lies still if it moves less than this distance between two frames, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxDistanceMovedToGetUp = 9.f;
	/** Bone whose location is replicated during a ragdoll. The replicated velocities are those of mRagdollMeshPhysicsBoneName. */
	UPROPERTY(EditDefaultsOnly)
	FName mRagdollMeshLocBoneName = TEXT("Pelvis");
	UPROPERTY(EditDefaultsOnly)
	FName mRagdollMeshPhysicsBoneName = TEXT("Pelvis");
	UPROPERTY(ReplicatedUsing = OnRep_IsRagdolled)
	bool mIsRagdolled = false;
	UPROPERTY(Replicated)
	FVector mRagdollMeshLoc = FVector::ZeroVector;
	UPROPERTY(Replicated)
	FVector mRagdollMeshVelocity = FVector::ZeroVector;
	/** In degrees per second. */
	UPROPERTY(Replicated)
	FVector mRagdollMeshAngularVelocity = FVector::ZeroVector;

	UPROPERTY(ReplicatedUsing = OnRep_IsPossessed)
	bool mIsPossessed = false;
	bool mIsLocallyPossessed = false;
	EQPBodyHold mHolds = EQPBodyHold::None;

	/** True if a Blueprint implements ReceivedAdjustDamage. */
	bool mHasAdjustDamageOverride = false;
	double mTimeOfDeath = 0.;
	FTimerHandle mDestroyTimerHandle;
	FTimerHandle mGetUpTimerHandle;
	/** Relative transform of the mesh while the character stands. */
	FTransform mMeshRelativeTransform;
	double mRagdollDistanceMovedSq = 0;
};
