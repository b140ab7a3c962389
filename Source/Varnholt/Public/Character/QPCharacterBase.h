#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Character/QPFootstepEffect.h"
#include "Engine/EngineTypes.h"
#include "Equipment/QPDamageModifier.h"
#include "GameFramework/Character.h"
#include "Saving/QPSaveInterface.h"
#include "QPCharacterBase.generated.h"

class UAkAudioEvent;
class UCurveFloat;
class UQPDamageType;
class UQPDotReceiverComponent;
class UQPHealthComponent;
class UQPNoise;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRagdollStateChanged, bool, isRagdolled);

/** What takes a body out of play. */
enum class EQPBodyHold : uint8
{
	None = 0,
	Ragdoll = 1 << 0,
	/** On the way down to the planet. */
	Pod = 1 << 1,
	Seat = 1 << 2,
	Portal = 1 << 3
};
ENUM_CLASS_FLAGS(EQPBodyHold)

/**
 * Whoever lives: players and creatures. They are hurt, die, and fall over like a doll.
 *
 * The server decides about all three. Health tells every machine what happened (UQPHealthComponent), and the handlers here show it.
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
	/** How wide the view is, the player decides and not the body. */
	void CalcCamera(float deltaTime, FMinimalViewInfo& inOutView) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(mClearanceData); }

	/** The body that others see. */
	UFUNCTION(BlueprintPure)
	virtual USkeletalMeshComponent* GetMesh3P() const { return GetMesh(); }
	/** The body as the character's own view has it. */
	UFUNCTION(BlueprintPure)
	virtual USkeletalMeshComponent* GetMainMesh() const { return GetMesh(); }

	// Possession.

	/** By anybody, on every machine. Whoever plays a body in a seat has it, too. */
	UFUNCTION(BlueprintPure)
	virtual bool IsPossessed() const { return mIsPossessed; }
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void OnRep_Controller() override;
	/** Players only, and not while they fly. Creatures are not thrown about. Whoever plays elsewhere is launched with a step of theirs. */
	void LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ) override;
	/** The player at this machine has got this body, or lost it. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnLocallyPossessedChanged(bool isLocallyPossessed);

	// Out of play (QPCharacterRagdoll.cpp).

	/** On every machine: the body is in nobody's way and does not move by itself any more, until all reasons have ended. */
	void Hold(EQPBodyHold reason);
	/** The last reason gives it back, in that mode. */
	void Release(EQPBodyHold reason, EMovementMode mode);
	bool IsHeld(EQPBodyHold reasons = ~EQPBodyHold::None) const { return EnumHasAnyFlags(mHolds, reasons); }

	// Health and damage (QPCharacterDamage.cpp).

	UFUNCTION(BlueprintPure)
	UQPHealthComponent* GetHealthComponent() const { return mHealthComponent; }
	/** What wounds it as long as it is there: gas, for one. */
	UFUNCTION(BlueprintPure)
	UQPDotReceiverComponent* GetDotReceiver() const { return mDOTReceiverComponent; }
	UFUNCTION(BlueprintPure)
	bool IsAliveAndWell() const;
	float TakeDamage(float damage, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void ApplyDamageMomentum(float damage, const FDamageEvent& damageEvent, APawn* instigator, AActor* causer) override;
	void Landed(const FHitResult& hit) override;
	/** Server: hurts whoever comes down that fast. */
	void CheckFallDamage(float velocityZ);
	UFUNCTION(BlueprintNativeEvent)
	int32 CalculateFallDamage(float velocityZ) const;
	virtual int32 CalculateFallDamage_Implementation(float velocityZ) const;
	/** In the place of the character's own curve; null gives that back. */
	void SetFallDamageOverride(UCurveFloat* curve) { mFallDamageCurveOverride = curve; }
	/** Server: whoever hurts it over time tells it. */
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

	// Feet on the ground (QPCharacterFootsteps.cpp).

	/** Animations call it for each foot that comes down. */
	UFUNCTION(BlueprintNativeEvent)
	void PlayFootstepEffect(int32 footDown, bool playSound);
	virtual void PlayFootstepEffect_Implementation(int32 footDown, bool playSound);
	/** Animations call it when the feet hit the ground after a fall. */
	virtual void PlayLandEffects();
	/** What carries. The depth is that of the water above it, -1 without any. */
	UFUNCTION(BlueprintPure)
	bool TraceForGround(
		const FVector& traceStart, const FVector& traceEnd, FHitResult& out_hitResult, float& out_waterDepth) const;

	// Falling over (QPCharacterRagdoll.cpp).

	/** Server. Those who live get up again by themselves once they lie still. */
	UFUNCTION(BlueprintCallable)
	void RagdollCharacter(bool ragdoll);
	UFUNCTION(BlueprintPure)
	bool IsRagdolled() const { return mIsRagdolled; }
	/** Server: takes down where the body lies and how it moves. */
	void UpdateRagdollSyncData();
	FName GetRagdollPhysicsBoneName() const { return mRagdollMeshPhysicsBoneName; }
	/** Slower vehicles push it aside without throwing it over. */
	float GetMinVehiclePushVelocityForRagdoll() const { return mMinVehiclePushVelocityForRagdoll; }

	UPROPERTY(BlueprintAssignable)
	FOnRagdollStateChanged mOnRagdollStateChanged;

	// Events for content, on every machine.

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
	/** Server: whole numbers only. */
	UFUNCTION(BlueprintImplementableEvent)
	int32 ReceivedAdjustDamage(
		float damageAmount, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);

protected:
	/** What was last told of it: still true while the body is being left. */
	bool IsLocallyPossessed() const { return mIsLocallyPossessed; }
	virtual void Native_OnLocallyPossessedChanged(bool isLocallyPossessed) {}
	UFUNCTION()
	virtual void OnRep_IsPossessed();

	/** What is left of the damage. */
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
	/** The body goes when nobody looks, or when it has lain there for long. */
	void SetupDestroyTimer();
	UFUNCTION(BlueprintCallable)
	void CheckIfShouldDestroy();

	/** Shows the state that the character is in now. */
	virtual void DoRagdoll_Internal();
	virtual void SyncRagdoll();
	UFUNCTION()
	void OnRep_IsRagdolled() { DoRagdoll_Internal(); }

	/** What a foot leaves behind on what it met. */
	virtual const FFootstepEffect& GetFootstepEffect(const FHitResult& hitResult) const;
	/** Null for none. */
	virtual UAkAudioEvent* GetFootstepEvent(int32 index) const;
	static const FFootstepEffect& FindFootstepEffect(
		const FHitResult& hitResult, const TArray<FFootstepEffectSurface>& effects, const FFootstepEffect& defaultEffect);
	/** Of a list by rising depth, the last one that is passed. False when there is none. */
	bool GetWaterFootstepEffect(const TArray<FFootstepEffectWater>& effects, float waterDepth, FFootstepEffect& out_effect) const;

	UPROPERTY(VisibleAnywhere, SaveGame, Replicated)
	TObjectPtr<UQPHealthComponent> mHealthComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPDotReceiverComponent> mDOTReceiverComponent;
	/** Players' bodies stay for whoever revives them. */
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

	/** Where nobody builds. When there is none, as much as the mesh takes. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;

	UPROPERTY(Replicated)
	bool mIsInGas = false;
	/** At the speed of the landing, in either direction. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mFallDamageCurve;
	UPROPERTY()
	TObjectPtr<UCurveFloat> mFallDamageCurveOverride;
	/** Without one, falls do not hurt. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPDamageType> mFallDamageDamageType;
	UPROPERTY(EditDefaultsOnly)
	float mVehicleDamageMultiplier = 1.f;
	/** Seconds after which a body goes in plain view. */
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
	/** Damage pushes. */
	UPROPERTY(EditDefaultsOnly)
	bool mApplyDamageMomentum = false;
	/** These very classes. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UDamageType>> mIgnoredDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	TArray<FBoneDamageModifier> mBoneDamageModifiers;
	/** Where none of those counts. */
	UPROPERTY(EditDefaultsOnly)
	float mNormalDamageMultiplier = 1.f;

	/** The sockets of the feet. All lists by foot have their order. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mFeetNames;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect mDefaultFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<FFootstepEffectSurface> mFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFootstepAudioEvents;
	/** From who looks. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxFootstepParticleSpawnDistance = 2500.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFootstepDecalSpawnDistance = 1250.f;
	/** A left foot is a right one in the mirror. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mFootstepDecalSize = {FVector(-20), FVector(20)};
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mFootstepDecalLifetime = 10.f;
	/** What creatures hear. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepWalkingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepSprintingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFootstepLandingNoiseClass;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mLandEvent;
	/** Of the last fall whose landing has not been heard yet. */
	FVector mLastFallingVelocity = FVector::ZeroVector;
	bool mHasLastFallingVelocity = false;

	UPROPERTY(EditDefaultsOnly)
	float mMinVehiclePushVelocityForRagdoll = 400.f;
	/** Seconds of lying still. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeToGetUpFromRagdoll = 3.f;
	/** From one frame to the next: less is still. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxDistanceMovedToGetUp = 9.f;
	/** The bone that tells where the body lies, and the one that tells how it moves. */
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
	/** Degrees a second. */
	UPROPERTY(Replicated)
	FVector mRagdollMeshAngularVelocity = FVector::ZeroVector;

	UPROPERTY(ReplicatedUsing = OnRep_IsPossessed)
	bool mIsPossessed = false;
	bool mIsLocallyPossessed = false;
	EQPBodyHold mHolds = EQPBodyHold::None;

	/** Content changes the damage itself. */
	bool mHasAdjustDamageOverride = false;
	float mTimeOfDeath = 0.f;
	FTimerHandle mDestroyTimerHandle;
	FTimerHandle mGetUpTimerHandle;
	/** While the character stands. */
	FTransform mMeshRelativeTransform;
	double mRagdollDistanceMovedSq = 0;
};
