#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "Engine/HitResult.h"
#include "Equipment/QPDamageModifier.h"
#include "GameFramework/Actor.h"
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

/** Damage event that is sent to all computers. */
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
	/** Null on the computers of other players, which do not have this controller. */
	UPROPERTY()
	TObjectPtr<AController> InstigatedBy;
	UPROPERTY()
	TObjectPtr<AActor> DamageCauser;
	/** Complete for explosions. For shots, only some members are set, such as location, component and bone. */
	UPROPERTY()
	FHitResult Hit;
	/** Direction of the shot, or origin of the explosion. */
	UPROPERTY()
	FVector Source = FVector::ZeroVector;
};

/**
 * Health of an actor. Only the server changes it. Damage is reported on the server and all clients.
 *
 * Listeners and modifiers can change the damage before it is applied. Dead actors take no damage until their health is reset.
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
	/** Cause of the owner's last death. Both are null if it was not caused by damage. */
	TSubclassOf<UDamageType> GetDeadlyDamageType() const { return mDeadlyDamageType; }
	AActor* GetDeadlyDamageCauser() const { return mDeadlyDamageCauser; }

	// Server only

	/** Heals up to the maximum. `notify` broadcasts the heal delegate on the server and all clients. */
	UFUNCTION(BlueprintCallable)
	void Heal(float amount, bool notify = true);
	UFUNCTION(BlueprintCallable)
	void Kill();
	UFUNCTION(BlueprintCallable)
	void ResetHealth();
	/** Makes a dead owner alive again, with a part of the maximum health (mRespawnHealthFactor). */
	UFUNCTION(BlueprintCallable)
	void ResetHealthFromDeath();
	/** Does nothing if the owner is dead. */
	UFUNCTION(BlueprintCallable)
	void SetMaxHealth(float maxHealth);

	/** Adds a function that receives the damage and returns the changed damage. The function that was added last is called first. */
	void AddAdjustDamageListener(const FAdjustDamageDelegate& listener);
	UFUNCTION(BlueprintCallable)
	void AddDamageModifier(const FDamageModifier& modifier);
	UFUNCTION(BlueprintCallable)
	void RemoveDamageModifiersAppliedFromObject(UObject* object);
	UFUNCTION(BlueprintPure)
	TArray<FDamageModifier> GetDamageModifiers() const { return mDamageTypeModifiers; }

	// Called on the server and all clients. If damage kills the owner, DeathDelegate is called instead of the three damage delegates.

	UPROPERTY(BlueprintAssignable)
	FTakeAnyDamageSignature OnTakeAnyDamageDelegate;
	/** Called after OnTakeAnyDamageDelegate. */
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
	/** Details of a shot or explosion that has just hit the owner. Stored until OnOwnerTakeAnyDamage is called for the same hit. */
	FQPWound mNextWound;
};
