#pragma once

#include "Components/ActorComponent.h"
#include "Engine/HitResult.h"
#include "Equipment/QPDamageModifier.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "QPHealthComponent.generated.h"

DECLARE_DYNAMIC_DELEGATE_RetVal_FiveParams(float, FAdjustDamageDelegate, AActor*, damagedActor, float, damage, const UDamageType*,
	damageType, AController*, instigatedBy, AActor*, damageCauser);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnDeath, AActor*, deadActor);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnHeal, AActor*, healedActor, float, amount);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnHealthChanged, float, currentHealth);

UENUM()
enum class EQPWoundKind : uint8
{
	Plain,
	Point,
	Radial
};

/** What all machines hear when somebody was hurt. */
USTRUCT()
struct FQPWound
{
	GENERATED_BODY()

	UPROPERTY()
	EQPWoundKind Kind = EQPWoundKind::Plain;
	UPROPERTY()
	float Damage = 0.f;
	UPROPERTY()
	TSubclassOf<UDamageType> DamageType;
	/** Null on machines that do not have it. */
	UPROPERTY()
	TObjectPtr<AController> InstigatedBy;
	UPROPERTY()
	TObjectPtr<AActor> DamageCauser;
	/** For a point the place, the component and the bone only. */
	UPROPERTY()
	FHitResult Hit;
	/** Where the shot came from, or the origin of the explosion. */
	UPROPERTY()
	FVector Source = FVector::ZeroVector;
};

/**
 * The health of an actor: takes the damage that the actor receives, and tells every machine.
 *
 * Damage goes through the listeners and modifiers first. Only the server changes health. The dead take no damage until somebody resets
 * their health.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPHealthComponent : public UActorComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void OnRegister() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	float GetCurrentHealth() const { return mCurrentHealth; }
	UFUNCTION(BlueprintPure)
	float GetMaxHealth() const { return mMaxHealth; }
	UFUNCTION(BlueprintPure)
	bool IsDead() const { return mIsDead; }
	/** How the owner was killed, the last time. Both are null where no damage did it. */
	TSubclassOf<UDamageType> GetDeadlyDamageType() const { return mDeadlyDamageType; }
	AActor* GetDeadlyDamageCauser() const { return mDeadlyDamageCauser; }

	// Server.

	/** Up to the maximum. `notify` tells every machine, unless the owner is dead. */
	UFUNCTION(BlueprintCallable)
	void Heal(float amount, bool notify = true);
	UFUNCTION(BlueprintCallable)
	void Kill();
	UFUNCTION(BlueprintCallable)
	void ResetHealth();
	/** With the part of the health that one comes back with. */
	UFUNCTION(BlueprintCallable)
	void ResetHealthFromDeath();
	/** Not of the dead. */
	UFUNCTION(BlueprintCallable)
	void SetMaxHealth(float maxHealth);

	/** It answers with what is left of the damage. The last one added is asked first. */
	void AddAdjustDamageListener(const FAdjustDamageDelegate& listener);
	UFUNCTION(BlueprintCallable)
	void AddDamageModifier(const FDamageModifier& modifier);
	UFUNCTION(BlueprintCallable)
	void RemoveDamageModifiersAppliedFromObject(UObject* object);
	UFUNCTION(BlueprintPure)
	TArray<FDamageModifier> GetDamageModifiers() const { return mDamageTypeModifiers; }

	// On every machine. Wounds that kill are only told as a death.

	UPROPERTY(BlueprintAssignable)
	FTakeAnyDamageSignature OnTakeAnyDamageDelegate;
	/** Follows the one above. */
	UPROPERTY(BlueprintAssignable)
	FTakePointDamageSignature OnTakePointDamageDelegate;
	UPROPERTY(BlueprintAssignable)
	FTakeRadialDamageSignature OnTakeRadialDamageDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnDeath DeathDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnHeal OnHealDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnHealthChanged OnHealthChangedDelegate;

protected:
	UFUNCTION()
	void OnOwnerTakePointDamage(AActor* damagedActor, float damage, AController* instigatedBy, FVector hitLocation,
		UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType* damageType,
		AActor* damageCauser);
	UFUNCTION()
	void OnOwnerTakeRadialDamage(AActor* damagedActor, float damage, const UDamageType* damageType, FVector origin,
		const FHitResult& hitInfo, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION()
	void OnOwnerTakeAnyDamage(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_TakeDamage(const FQPWound& wound);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_Heal(float amount);
	UFUNCTION()
	void OnRep_CurrentHealth() { OnHealthChangedDelegate.Broadcast(mCurrentHealth); }
	UFUNCTION()
	void OnRep_IsDead();

private:
	float AdjustDamage(const FQPWound& wound) const;
	void SetCurrentHealth(float health);
	void Die();

	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	float mMaxHealth = 100.f;
	/** -1 until the component is registered for the first time. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentHealth)
	float mCurrentHealth = -1.f;
	UPROPERTY(EditDefaultsOnly)
	float mRespawnHealthFactor = 0.5f;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsDead)
	bool mIsDead = false;
	UPROPERTY(Replicated)
	TSubclassOf<UDamageType> mDeadlyDamageType;
	UPROPERTY(Replicated)
	TObjectPtr<AActor> mDeadlyDamageCauser;
	UPROPERTY(EditDefaultsOnly)
	TArray<FDamageModifier> mDamageTypeModifiers;

	TArray<FAdjustDamageDelegate> mOnAdjustDamage;
	/** The owner tells where it was struck just before it tells that it was. */
	FQPWound mNextWound;
};
