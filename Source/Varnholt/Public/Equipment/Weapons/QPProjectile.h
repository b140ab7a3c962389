#pragma once

#include "Curves/CurveFloat.h"
#include "Engine/HitResult.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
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
 * Something shot or thrown, from its ammunition: a dart, a bomb.
 *
 * Every machine lets it fly from what the server says at its start. Only the server strikes, and tells where it has come to rest; from
 * then on it does nothing until its time is over. It is saved wherever it is.
 */
UCLASS()
class VARNHOLT_API AQPProjectile : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPProjectile();
	void BeginPlay() override;
	void Tick(float deltaSeconds) override;
	void LifeSpanExpired() override;
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Server. Sets off what it does when its owner wants that. */
	virtual void TriggerSecondary() {}
	void TriggerSecondaryWithDelay(float seconds);
	/** On every machine, once, when its time is over. Whoever is near is hurt. */
	UFUNCTION(BlueprintNativeEvent)
	void OnExplode();
	virtual void OnExplode_Implementation();

	// Its ammunition sets it up. What flies is the server's business: the others get it from there.

	void SetImpactDamageTypes(const TArray<UQPDamageType*>& damageTypes) { mDamageTypesOnImpact = Own(damageTypes); }
	void SetEndOfLifeDamageTypes(const TArray<UQPDamageType*>& damageTypes) { mDamageTypesAtEndOfLife = Own(damageTypes); }
	/** Seconds in flight and at rest. 0 = until somebody ends it. */
	void SetLifespans(float lifespan, float stickspan);
	/** Keeps a copy. */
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
	/** Tumbles at that many times its own rate. */
	void SetAndEnableRotation(float rate);

	bool CanBeHitByHomingAmmo() const { return mCanBeHitByHomingAmmo; }
	USphereComponent* GetCollisionComp() const { return mCollisionComp; }
	UQPProjectileMovementComponent* GetProjectileMovement() const { return mProjectileMovement; }
	const FVector& GetProjectileTargetLocation() const { return mTargetLocation; }
	const FRotator& GetThrowRotation() const { return mThrowRotation; }
	UQPAmmoTypeProjectile* GetSourceAmmoDescriptor() const { return mSourceAmmoDescriptor; }
	/** It lies or sticks somewhere. */
	bool HasStopped() const { return mHasStopped; }
	/** Server. Also when that player had another body then. */
	bool IsFrom(const AQPCharacterPlayer& player) const;

protected:
	/** Soon enough for "at once", and not in the middle of what goes on. */
	static constexpr float AtOnce = 0.001f;

	/** On every machine, where its own copy strikes. */
	virtual void OnImpact_Native(const FHitResult& hitResult);
	void AttachProjectileToImpactActor(const FHitResult& hitResult);
	/** Who gets the blame. */
	AController* GetShooter() const;

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mCollisionComp;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPProjectileMovementComponent> mProjectileMovement;
	/** Null for what does not tumble. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<URotatingMovementComponent> mRotatingMovementComp;
	/** Degrees a second. */
	UPROPERTY(EditDefaultsOnly)
	FRotator mThrowRotation = FRotator::ZeroRotator;
	/** It goes along with what it strikes. */
	bool mShouldAttachOnImpact = false;
	UPROPERTY(SaveGame)
	float mProjectileCurrentHealth = 1.f;

private:
	static TArray<TObjectPtr<UQPDamageType>> Own(const TArray<UQPDamageType*>& damageTypes);
	float GetImpactDamage(const UQPDamageType& damageType, const FHitResult& hit) const;
	void StickTo(AActor* host);
	/** Follows its curves and its target. */
	bool IsGuided() const;
	void Rest();
	void Explode();

	UFUNCTION()
	void OnProjectileStop(const FHitResult& hitResult);
	UFUNCTION()
	void OnHostDestroyed(AActor* host);
	/** Walls and plants share an actor, which stays when one of them goes. */
	void CheckHold();
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayImpactEffects(const FHitResult& hitResult);
	/** Before the end of the copies. */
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
	/** For content. */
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
	UPROPERTY(ReplicatedUsing = OnRep_Homing)
	float mMaxHomingAccelerationMagnitude = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_TargetActor, SaveGame)
	TObjectPtr<AActor> mTargetActor;
	UPROPERTY(ReplicatedUsing = OnRep_Homing, SaveGame)
	FVector mTargetLocation = FVector::ZeroVector;

	/** What it sticks to. */
	UPROPERTY(SaveGame)
	TObjectPtr<AActor> mHost;
	FTimerHandle mHoldTimer;
	/** Whoever has shot or thrown it; null for those who are no players. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;
	/** As it was saved. */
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
