#pragma once

#include "Equipment/Weapons/QPWeapon.h"
#include "QPChargedWeapon.generated.h"

class AQPProjectile;

/**
 * Throws its projectiles, the farther the longer its player holds the key, and sets off those that lie about.
 *
 * Content says when it throws and when it sets them off. The player's machine tells the server how hard; the server believes what its
 * own weapon could have done.
 */
UCLASS()
class VARNHOLT_API AQPChargedWeapon : public AQPWeapon
{
	GENERATED_BODY()
public:
	AQPChargedWeapon();
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void DisableEquipment() override;
	bool IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const override;

	/** From that place, on the player's own machine. */
	UFUNCTION(BlueprintCallable)
	void ExecutePrimaryFire(FVector spawnLocation);
	UFUNCTION(BlueprintCallable)
	void ExecuteSecondaryFire();
	/** 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetChargePct() const;

	UFUNCTION(BlueprintImplementableEvent)
	void OnPrimaryFireStarted();
	UFUNCTION(BlueprintImplementableEvent)
	void OnPrimaryFireEnded();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSecondaryFirePressed();

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;
	void Multicast_BeginPrimaryFire_Implementation() override;
	void EndPrimaryFire() override;
	void UpdateDispersion(float deltaSeconds) override;
	void OnAmmoFired(AActor* spawnedActor) override;

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_SpawnChargedProjectile(const FTransform& spawnTransform, int32 throwForce);
	UFUNCTION(Server, Reliable)
	void Server_StartChargedProjectileSecondary();
	UFUNCTION(Server, Reliable)
	void Server_ExecuteSecondaryFire();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_SecondaryFirePressed();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_ResetPressTimestamp();

private:
	bool HasCooledDown() const;
	/** From 0 to 1. */
	int32 GetThrowForce(float charge) const;
	void SpawnChargedProjectile(const FTransform& spawnTransform, int32 throwForce);
	void StartChargedProjectileSecondary();
	FVector FindThrowLocation(const FVector& wanted) const;
	void FindOwnProjectiles();

	/** Seconds until it throws as far as it can. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxChargeTime = 0.f;
	/** After a throw, until the next one can begin. */
	UPROPERTY(EditDefaultsOnly)
	float mReleaseCooldown = 0.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxThrowForce = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mMinThrowForce = 0;
	/** From one that goes off to the next. */
	UPROPERTY(EditDefaultsOnly)
	float mDelayBetweenSecondaryTriggers = 0.25f;

	/** Server: those that lie about. */
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPProjectile>> mDispensedProjectiles;
	/** When the charge began; -1 without one. */
	float mPressTimestamp = -1.f;
	float mLastReleaseTime = 0.f;
	/** Of the one that is being thrown. */
	int32 mPendingThrowForce = 0;
	/** Server: charges that have begun and not been thrown yet. On a slow line the next one begins before the throw arrives. */
	int32 mNumThrowsDue = 0;
	/** Server: the greatest of those that were followed by another one. */
	float mEarlierCharge = 0.f;
};
