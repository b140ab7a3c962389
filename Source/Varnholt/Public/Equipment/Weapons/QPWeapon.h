#pragma once

#include "Engine/TimerHandle.h"
#include "Equipment/QPEquipment.h"
#include "QPWeapon.generated.h"

class UAkAudioEvent;
class UQPAmmoType;
class UQPInventoryComponent;
class USkeletalMeshComponent;

UENUM(BlueprintType)
enum class EWeaponState : uint8
{
	EWS_Unequipped,
	EWS_Standby,
	EWS_NeedReload,
	EWS_Reloading,
	EWS_Firing
};

/** Data of a weapon that is saved together with its item. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWeaponItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 CurrentAmmoCount = 0;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TSubclassOf<UQPAmmoType> CurrentAmmunitionClass;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FWeaponStateChangedDelegate, EWeaponState, oldState, EWeaponState, newState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FAmmoSwitchingDelegate);

/**
 * Fires ammunition from its magazine, and is reloaded from the owner's inventory.
 *
 * The player's input is sent to the server, which fires the shots and limits the rate of fire. Each shot uses one round on the server. The
 * other clients are notified when firing begins and ends, and simulate the shots in between. The ammunition type (UQPAmmoType) determines
 * the effect of a shot.
 */
UCLASS()
class VARNHOLT_API AQPWeapon : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPWeapon();
	void BeginPlay() override;
	void Tick(float dt) override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void DisableEquipment() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const override;
	bool CanPickBestUsableActor_Implementation() const override;
	void OnCameraModeChanged_Implementation(ECameraMode newCameraMode) override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Player actions

	UFUNCTION(BlueprintCallable)
	void Reload();
	/** Sets the type of ammunition for the next reload. */
	UFUNCTION(BlueprintCallable)
	void SetDesiredAmmoClass(TSubclassOf<UQPAmmoType> ammoClass);
	/** Selects another type of ammunition for the next reload: the next type that the player carries. */
	UFUNCTION(BlueprintCallable)
	void CycleDesiredAmmunitionType();

	UPROPERTY(BlueprintAssignable)
	FWeaponStateChangedDelegate mOnWeaponStateChanged;
	UPROPERTY(BlueprintAssignable)
	FAmmoSwitchingDelegate mOnAmmoCyclingPressed;
	UPROPERTY(BlueprintAssignable)
	FAmmoSwitchingDelegate mOnAmmoCyclingReleased;

	UFUNCTION(BlueprintPure)
	EWeaponState GetWeaponState() const { return mWeaponState; }
	UFUNCTION(BlueprintPure)
	bool GetIsFiring() const { return mWeaponState == EWeaponState::EWS_Firing; }
	UFUNCTION(BlueprintPure)
	bool GetIsReloading() const { return mWeaponState == EWeaponState::EWS_Reloading; }
	UFUNCTION(BlueprintPure)
	bool GetIsAutomaticallyReloading() const { return mAutomaticallyReload; }
	UFUNCTION(BlueprintPure)
	int32 GetCurrentAmmo() const { return mCurrentAmmoCount; }
	UFUNCTION(BlueprintPure)
	bool HasAmmunition() const { return mCurrentAmmoCount > 0; }
	/** Returns -1 if the weapon has no type of ammunition. */
	UFUNCTION(BlueprintPure)
	int32 GetMagSize() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPAmmoType> GetCurrentAmmunitionClass() const { return mCurrentAmmunitionClass; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPAmmoType> GetDesiredAmmoClass() const { return mDesiredAmmoClass; }
	/** Returns the ammunition in the magazine. Null if the weapon has never been loaded. */
	UFUNCTION(BlueprintPure)
	UQPAmmoType* GetAmmoTypeDescriptor() const { return mCurrentMagazineObject; }
	UFUNCTION(BlueprintPure)
	static UQPAmmoType* GetDefaultObjectForAmmoType(TSubclassOf<UQPAmmoType> ammoClass);
	/** Returns the number of rounds of this type in the owner's inventory. */
	UFUNCTION(BlueprintPure)
	int32 GetSpareAmmunition(TSubclassOf<UQPAmmoType> ammoClass) const;
	UFUNCTION(BlueprintPure)
	bool CanReload() const;
	/** Returns the seconds until the reload ends. Server only. */
	UFUNCTION(BlueprintPure)
	float GetReloadTimeLeft() const;
	UFUNCTION(BlueprintPure)
	float GetAutoReloadDelay() const { return mAutoReloadDelay; }
	/** Sets out_fireRate to the seconds between two shots. If there is no magazine, returns true and leaves out_fireRate unchanged. */
	UFUNCTION(BlueprintPure)
	bool GetFireRate(float& out_fireRate) const;
	UFUNCTION(BlueprintPure)
	float GetWeaponCurrentDispersion() const { return mCurrentDispersion; }
	/** Current dispersion: 0 at rest, 1 at the maximum. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedDispersionValue() const;
	UFUNCTION(BlueprintPure)
	float GetWeaponDamageMultiplier() const { return mWeaponDamageMultiplier; }
	virtual bool ShouldBlockSprintWhenFiring() const { return mBlockSprintWhenFiring; }
	/** Returns true if firing prevents sprinting. On the server, this begins one second later, to allow for the network delay. */
	bool BlocksSprint() const;
	virtual UQPInventoryComponent* GetOwnersInventoryComponent() const;

	// Effects, such as sounds and animations

	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void PlayFireEffect(UQPAmmoType* ammoType);
	virtual void PlayFireEffect_Implementation(UQPAmmoType* ammoType);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_PlayFireEffect(UQPAmmoType* ammoType);
	UFUNCTION(BlueprintNativeEvent)
	void PlayReloadEffects(bool hadAmmunition);
	virtual void PlayReloadEffects_Implementation(bool hadAmmunition);
	UFUNCTION(BlueprintImplementableEvent)
	void PlayFailedToFireEffects();
	UFUNCTION(BlueprintImplementableEvent)
	void PlayFireReleasedEffects();
	UFUNCTION(BlueprintImplementableEvent)
	void OnCurrentAmmoTypeChanged(UQPAmmoType* newAmmoType);
	UFUNCTION(BlueprintNativeEvent)
	FVector GetWeaponMeshSocketLocation(FName socketName) const;
	virtual FVector GetWeaponMeshSocketLocation_Implementation(FName socketName) const;

protected:
	void AddEquipmentActionBindings() override;
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	// Firing, on the server and all clients (QPWeapon.cpp)

	UFUNCTION(NetMulticast, Reliable)
	void Multicast_BeginPrimaryFire();
	virtual void Multicast_BeginPrimaryFire_Implementation();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_EndPrimaryFire();
	virtual void Multicast_EndPrimaryFire_Implementation() { EndPrimaryFire(); }
	virtual void EndPrimaryFire();
	bool CanFire() const;
	/** Uses up one round. */
	void ConsumeAmmunition();
	/** Fires one shot from this location. The direction deviates from the aim by the dispersion. */
	void FireMagazine(const FVector& location, const FRotator& aim);
	void ApplyDispersion();
	/** Called after each shot. spawnedActor is the projectile, or null if the ammunition has none. */
	UFUNCTION()
	virtual void OnAmmoFired(AActor* spawnedActor) {}
	virtual void UpdateDispersion(float deltaSeconds);
	/** Sets the state to EWS_Standby, or to EWS_NeedReload if the magazine is empty. */
	void SetRestingState();
	void SetWeaponState(EWeaponState state);
	/** Returns the location and direction of the shot: from the local player's camera, or from another character's eyes. */
	void GetAim(FVector& out_location, FRotator& out_rotation) const;

	// Reloading (QPWeaponReload.cpp)

	void TryAutoReload();
	UFUNCTION(Server, Reliable)
	void Server_Reload();
	UFUNCTION(Server, Reliable)
	void Server_CycleDesiredAmmunitionType();
	UFUNCTION(Server, Reliable)
	void Server_SetDesiredAmmoClass(TSubclassOf<UQPAmmoType> ammoClass);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_Reload();
	UFUNCTION()
	void OnRep_WeaponState(EWeaponState previous);
	UFUNCTION()
	void OnRep_CurrentAmmoCount();
	UFUNCTION()
	void OnRep_CurrentMagazineObject(UQPAmmoType* previous);

	UPROPERTY(EditDefaultsOnly)
	float mAutoReloadDelay = 0.5f;
	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mWeaponMesh;
	float mCurrentDispersion = 0.f;
	bool mIsFirePressed = false;

private:
	/** @param time   World time in seconds when the shot was due. May be earlier than the current time. */
	void FireAmmunition(double time);
	/** Fires one shot where the player aims. */
	void FireRound();
	void ShowUnseenShot();
	void TriggerRefireTimer();
	void SetNextShot(double time);
	/** Fires all shots that are due. */
	void RefireCheckTimer();
	/** Returns the seconds until the ammunition allows the next shot. */
	float GetTimeToNextShot() const;

	void Input_Reload(const FInputActionValue& actionValue);
	void ChooseAmmoClasses();
	bool InitializeMagazineObject();
	/** Puts the remaining rounds back into the owner's inventory, and changes to the desired type of ammunition. */
	void EjectMagazine();
	void ActualReload();
	/** Returns the seconds for a reload with the ammunition that takes longest. */
	float GetLongestReloadTime() const;
	/** Ends a reload that a client shows although the server has ended it. */
	void EndShownReload();
	int32 GetReloadTarget(int32 numSpare) const;

	// Meshes of the magazine (QPWeaponLook.cpp)

	void CreateMagazineMeshes();
	void UpdateMagazineMeshAttachment();
	void SetMagazineMeshMaterials(USkeletalMeshComponent* mesh, const UQPAmmoType* ammoType) const;
	void UpdateMagazineMeshes() const;
	void ShowMagazine(bool isLoaded, bool isEjected) const;

	UPROPERTY(EditDefaultsOnly)
	bool mAutomaticallyReload = false;
	/** Types of ammunition that the weapon can fire, in the order in which players cycle through them. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPAmmoType>> mAllowedAmmoClasses;
	/** True to attach the magazine to the player's body instead of the weapon. */
	UPROPERTY(EditDefaultsOnly)
	bool mAttachMagazineToPlayer = false;
	UPROPERTY(EditDefaultsOnly)
	FName mMuzzleSocketName;
	UPROPERTY(EditDefaultsOnly)
	FName mCurrentMagazineBoneName;
	UPROPERTY(EditDefaultsOnly)
	FName mEjectMagazineBoneName;
	UPROPERTY(EditDefaultsOnly)
	float mDispersionOnNoMagazine = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mWeaponDamageMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	bool mFiringBlocksDispersionReduction = false;
	/** Seconds for a reload. The ammunition can change this time by a factor. */
	UPROPERTY(EditDefaultsOnly)
	float mReloadTime = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mReloadSound;
	UPROPERTY(EditDefaultsOnly)
	bool mBlockSprintWhenFiring = true;

	UPROPERTY(ReplicatedUsing = OnRep_WeaponState, SaveGame)
	EWeaponState mWeaponState = EWeaponState::EWS_Unequipped;
	UPROPERTY(ReplicatedUsing = OnRep_CurrentAmmoCount, SaveGame)
	int32 mCurrentAmmoCount = 0;
	/** Type of ammunition for the next reload. */
	UPROPERTY(Replicated, SaveGame)
	TSubclassOf<UQPAmmoType> mDesiredAmmoClass;
	UPROPERTY(Replicated, SaveGame)
	TSubclassOf<UQPAmmoType> mCurrentAmmunitionClass;
	UPROPERTY(ReplicatedUsing = OnRep_CurrentMagazineObject)
	TObjectPtr<UQPAmmoType> mCurrentMagazineObject;
	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mCurrentMagazineMesh;
	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mEjectMagazineMesh;

	/** Set by a Blueprint when the player has selected ammunition in the radial menu. Releasing the reload key then does not reload. */
	UPROPERTY(BlueprintReadWrite)
	bool mAmmoSwitchUsedRadialMenu = false;
	/** True if the weapon was saved during a reload. */
	bool mWasReloading = false;
	/**
	 * World time of the last shot, in seconds. BeginPlay sets it to the current time. Otherwise, equipping the weapon again would allow
	 * faster shots.
	 */
	double mLastShotTime = 0.;
	/** World time in seconds when the next shot of automatic fire is due. */
	double mNextShotTime = UE_BIG_NUMBER;
	double mFiringSince = 0.;
	FTimerHandle mAutoReloadTimerHandle;
	FTimerHandle mRefireTimerHandle;
	FTimerHandle mReloadTimerHandle;
	/** Runs on clients only. */
	FTimerHandle mEndReloadTimerHandle;
	/** True from a press that fires until the release of the key or the next reload. */
	bool mHasBegunToFire = false;
	/** Client: true if the magazine is already empty here, but the last shot has not been shown. The call to fire arrives later. */
	bool mHasUnseenShot = false;
};
