#pragma once

#include "Common/QPSaveInterface.h"
#include "Curves/CurveFloat.h"
#include "Engine/HitResult.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "QPProjectile.generated.h"

class AQPCharacterPlayer;
class AQPPlayerState;
class UQPAmmoTypeProjectile;
class UQPDamageType;
class UQPNoise;
class UQPProjectileMovementComponent;
class URotatingMovementComponent;
class USphereComponent;

/**
 * A projectile that was shot or thrown, for example a dart or a bomb.
 *
 * Every computer simulates the flight. Only the server handles hits, and replicates the location where the projectile stops.
 */
UCLASS()
class VARNHOLT_API AQPProjectile : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPProjectile();
	void PostInitProperties() override;
	void BeginPlay() override;
	void Tick(float deltaSeconds) override;
	void LifeSpanExpired() override;
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Server: called when the owner triggers the projectile, for example to detonate it. */
	virtual void TriggerSecondary() {}
	void TriggerSecondaryWithDelay(float seconds);
	/** Called once on the server and all clients when the lifetime ends. On the server, also damages everything nearby. */
	UFUNCTION(BlueprintNativeEvent)
	void OnExplode();
	virtual void OnExplode_Implementation();

	// Settings from the ammunition. The server sets them, and replicates the settings that influence the flight

	void SetImpactDamageTypes(const TArray<UQPDamageType*>& damageTypes) { mDamageTypesOnImpact = Own(damageTypes); }
	void SetEndOfLifeDamageTypes(const TArray<UQPDamageType*>& damageTypes) { mDamageTypesAtEndOfLife = Own(damageTypes); }
	/**
	 * Sets the seconds after which the projectile disappears: lifespan while it flies, stickspan after it has hit something. 0 for no
	 * limit.
	 */
	void SetLifespans(float lifespan, float stickspan);
	/** Stores a copy of the ammunition. */
	void SetSourceAmmoDescriptor(UQPAmmoTypeProjectile* source);
	void SetCurveGravityScaleOverLifespan(const FRuntimeFloatCurve& curve) { mGravityScaleOverLifespan = curve; }
	void SetCurveHomingStrengthOverLifespan(const FRuntimeFloatCurve& curve) { mHomingStrengthOverLifespan = curve; }
	void SetCurveHomingStrengthOverDistanceToTarget(const FRuntimeFloatCurve& curve)
	{
		mHomingStrengthOverDistanceToTarget = curve;
	}
	void SetLook(const FLinearColor& color, float scale);
	void SetIsHomingProjectile(bool isHoming);
	void SetMaximumHomingAccelerationMagnitude(float magnitude);
	void SetTargetActor(AActor* target);
	void SetTargetLocation(const FVector& location);
	void SetInitialHealth(float health);
	void SetInitialVelocity(const FVector& velocity);
	/** Lets the projectile rotate. The rate is a factor for mThrowRotation. */
	void SetAndEnableRotation(float rate);

	bool CanBeHitByHomingAmmo() const { return mCanBeHitByHomingAmmo; }
	USphereComponent* GetCollisionComp() const { return mCollisionComp; }
	UQPProjectileMovementComponent* GetProjectileMovement() const { return mProjectileMovement; }
	const FVector& GetProjectileTargetLocation() const { return mTargetLocation; }
	const FRotator& GetThrowRotation() const { return mThrowRotation; }
	UQPAmmoTypeProjectile* GetSourceAmmoDescriptor() const { return mSourceAmmoDescriptor; }
	/** True if the projectile lies on the ground or sticks to something. */
	bool HasStopped() const { return mHasStopped; }
	/** Server: returns true if this player has fired the projectile, even with an earlier character. */
	bool IsFrom(const AQPCharacterPlayer& player) const;

protected:
	/** Lifetime of a projectile that has to disappear in the next frame, in seconds. */
	static constexpr float AtOnce = 0.001f;

	/** Called on the server and each client when the local copy of the projectile hits something. */
	virtual void OnImpact_Native(const FHitResult& hitResult);
	void AttachProjectileToImpactActor(const FHitResult& hitResult);
	/** Returns the controller that is responsible for the damage. */
	AController* GetShooter() const;

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mCollisionComp;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPProjectileMovementComponent> mProjectileMovement;
	/** Null for projectiles that do not rotate. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<URotatingMovementComponent> mRotatingMovementComp;
	/** In degrees per second. */
	UPROPERTY(EditDefaultsOnly)
	FRotator mThrowRotation = FRotator::ZeroRotator;
	bool mShouldAttachOnImpact = false;
	UPROPERTY(SaveGame)
	float mProjectileCurrentHealth = 1.f;

private:
	static TArray<TObjectPtr<UQPDamageType>> Own(const TArray<UQPDamageType*>& damageTypes);
	float GetImpactDamage(const UQPDamageType& damageType, const FHitResult& hit) const;
	void StickTo(AActor* host);
	/** Returns true while the projectile flies to a target, or its gravity changes during the flight. */
	bool IsGuided() const;
	/** Updates the gravity and the homing target of a guided projectile. */
	void UpdateGuidance();
	void Rest();
	void Explode();

	UFUNCTION()
	void OnProjectileStop(const FHitResult& hitResult);
	UFUNCTION()
	void OnHostDestroyed(AActor* host);
	/** Drops the projectile if its wall or plant was removed. Called regularly, because there is no event for this. */
	void CheckHold();
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayImpactEffects(const FHitResult& hitResult);
	/** Lets the projectile explode on the server and all clients, before the server destroys it. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_Explode();
	UFUNCTION()
	void OnRep_InitialVelocity();
	UFUNCTION()
	void OnRep_HasStopped();
	UFUNCTION()
	void OnRep_TargetActor();
	UFUNCTION()
	void OnRep_Homing();
	UFUNCTION()
	void OnRep_SourceAmmoDescriptor();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mImpactNoise;
	UPROPERTY(EditDefaultsOnly)
	bool mCanBeHitByHomingAmmo = false;
	UPROPERTY(EditDefaultsOnly)
	float mProjectileStartingHealth = 1.f;
	UPROPERTY()
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesOnImpact;
	UPROPERTY()
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesAtEndOfLife;
	UPROPERTY()
	FRuntimeFloatCurve mGravityScaleOverLifespan;
	UPROPERTY()
	FRuntimeFloatCurve mHomingStrengthOverLifespan;
	UPROPERTY()
	FRuntimeFloatCurve mHomingStrengthOverDistanceToTarget;
	/** Used only by Blueprints. */
	UPROPERTY(BlueprintReadOnly, meta = (AllowPrivateAccess = "true"))
	FLinearColor mProjectileColor = FLinearColor::White;
	UPROPERTY(BlueprintReadOnly, meta = (AllowPrivateAccess = "true"))
	float mProjectileScale = 1.f;
	float mProjectileLifespan = 0.f;
	float mProjectileStickspan = 0.f;

	UPROPERTY(ReplicatedUsing = OnRep_SourceAmmoDescriptor, SaveGame)
	TObjectPtr<UQPAmmoTypeProjectile> mSourceAmmoDescriptor;
	UPROPERTY(ReplicatedUsing = OnRep_InitialVelocity, SaveGame)
	FVector mInitialVelocity = FVector::ZeroVector;
	UPROPERTY(ReplicatedUsing = OnRep_HasStopped, SaveGame)
	bool mHasStopped = false;
	UPROPERTY(ReplicatedUsing = OnRep_Homing)
	bool mIsHomingProjectile = false;
	/** If negative, the projectile keeps the acceleration of its movement component. */
	UPROPERTY(ReplicatedUsing = OnRep_Homing)
	float mMaxHomingAccelerationMagnitude = -1.f;
	UPROPERTY(ReplicatedUsing = OnRep_TargetActor, SaveGame)
	TObjectPtr<AActor> mTargetActor;
	UPROPERTY(ReplicatedUsing = OnRep_Homing, SaveGame)
	FVector mTargetLocation = FVector::ZeroVector;

	/** Actor to which the projectile sticks. */
	UPROPERTY(SaveGame)
	TObjectPtr<AActor> mHost;
	FTimerHandle mHoldTimer;
	/** Player who has fired the projectile. Null if it was not a player. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;
	/** Copies of the instigator, the life span and other values for saves. Applied after loading. */
	UPROPERTY(SaveGame)
	TObjectPtr<APawn> mSavedInstigator;
	UPROPERTY(SaveGame)
	float mSavedLifeSpan = 0.f;
	UPROPERTY(SaveGame)
	float mSavedTriggerDelay = -1.f;

	FTimerHandle mSecondaryTriggerDelayTimer;
	FVector mLaunchLocation = FVector::ZeroVector;
	float mGravityScale = 1.f;
	float mFlightTime = 0.f;
	bool mHasExploded = false;
};
