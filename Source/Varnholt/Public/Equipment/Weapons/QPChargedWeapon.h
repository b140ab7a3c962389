#pragma once

#include "Equipment/Weapons/QPWeapon.h"
#include "QPChargedWeapon.generated.h"

class AQPProjectile;

/**
 * Throws projectiles, and detonates the thrown projectiles later. The longer the player holds the key, the farther a projectile flies.
 *
 * A Blueprint decides when the weapon throws, and when it detonates. The player's computer sends the throwing force. The server limits the
 * force to what its own copy of the weapon could have reached.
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

	/** Throws a projectile from this location. Called on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void ExecutePrimaryFire(FVector spawnLocation);
	UFUNCTION(BlueprintCallable)
	void ExecuteSecondaryFire();
	/** From 0 to 1. */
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
	/** @param charge   From 0 to 1 */
	int32 GetThrowForce(float charge) const;
	void SpawnChargedProjectile(const FTransform& spawnTransform, int32 throwForce);
	void StartChargedProjectileSecondary();
	FVector FindThrowLocation(const FVector& wanted) const;
	void FindOwnProjectiles();

	/** Seconds until the largest throwing force is reached. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxChargeTime = 0.f;
	/** Seconds after a throw until the next one can begin. */
	UPROPERTY(EditDefaultsOnly)
	float mReleaseCooldown = 0.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxThrowForce = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mMinThrowForce = 0;
	/** Seconds between the detonations of two projectiles. */
	UPROPERTY(EditDefaultsOnly)
	float mDelayBetweenSecondaryTriggers = 0.25f;

	/** Server: projectiles that were thrown and not detonated yet. */
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPProjectile>> mDispensedProjectiles;
	/** World time at which the player began to charge the throw, in seconds. -1 if no throw is being charged. */
	double mPressTimestamp = -1.;
	double mLastReleaseTime = 0.;
	/** Force for the projectile that is being spawned. */
	int32 mPendingThrowForce = 0;
	/** Server: number of button presses for which the client has not reported the release yet. */
	int32 mNumThrowsDue = 0;
	/** Server: largest charge among the throws in mNumThrowsDue, except the newest one. */
	float mEarlierCharge = 0.f;
};
