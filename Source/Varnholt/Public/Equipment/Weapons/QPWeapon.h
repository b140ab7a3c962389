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

/** What the item of a weapon remembers. */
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
 * Held in the hands, fires ammunition out of its magazine and is reloaded from its owner's pockets.
 *
 * The keys of its player reach the server, which fires: from its own copy of the player, and never sooner than the ammunition allows.
 * Each shot takes one cartridge there. The other machines are told when firing begins and ends, and show the shots in between by
 * themselves. What a shot does is up to the magazine: see UQPAmmoType.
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

	// What its player does with it.

	UFUNCTION(BlueprintCallable)
	void Reload();
	/** The next reload takes this kind. */
	UFUNCTION(BlueprintCallable)
	void SetDesiredAmmoClass(TSubclassOf<UQPAmmoType> ammoClass);
	/** The next kind that its player carries. */
	UFUNCTION(BlueprintCallable)
	void CycleDesiredAmmunitionType();

	UPROPERTY(BlueprintAssignable)
	FWeaponStateChangedDelegate mOnWeaponStateChanged;
	UPROPERTY(BlueprintAssignable)
	FAmmoSwitchingDelegate mOnAmmoCyclingPressed;
	UPROPERTY(BlueprintAssignable)
	FAmmoSwitchingDelegate mOnAmmoCyclingReleased;

	// How it stands.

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
	/** -1 without a kind of ammunition. */
	UFUNCTION(BlueprintPure)
	int32 GetMagSize() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPAmmoType> GetCurrentAmmunitionClass() const { return mCurrentAmmunitionClass; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPAmmoType> GetDesiredAmmoClass() const { return mDesiredAmmoClass; }
	/** The magazine. */
	UFUNCTION(BlueprintPure)
	UQPAmmoType* GetAmmoTypeDescriptor() const { return mCurrentMagazineObject; }
	UFUNCTION(BlueprintPure)
	static UQPAmmoType* GetDefaultObjectForAmmoType(TSubclassOf<UQPAmmoType> ammoClass);
	/** In the owner's pockets. */
	UFUNCTION(BlueprintPure)
	int32 GetSpareAmmunition(TSubclassOf<UQPAmmoType> ammoClass) const;
	UFUNCTION(BlueprintPure)
	bool CanReload() const;
	/** Server. */
	UFUNCTION(BlueprintPure)
	float GetReloadTimeLeft() const;
	UFUNCTION(BlueprintPure)
	float GetAutoReloadDelay() const { return mAutoReloadDelay; }
	/** Seconds from one shot to the next. True when there is none to tell. */
	UFUNCTION(BlueprintPure)
	bool GetFireRate(float& out_fireRate) const;
	UFUNCTION(BlueprintPure)
	float GetWeaponCurrentDispersion() const { return mCurrentDispersion; }
	/** 0 at rest, 1 at the limit. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedDispersionValue() const;
	UFUNCTION(BlueprintPure)
	float GetWeaponDamageMultiplier() const { return mWeaponDamageMultiplier; }
	virtual bool ShouldBlockSprintWhenFiring() const { return mBlockSprintWhenFiring; }
	/** Now, as far as its player can know it. */
	bool BlocksSprint() const;
	virtual UQPInventoryComponent* GetOwnersInventoryComponent() const;

	// What is seen and heard, on this machine.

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

	// Firing, on every machine that shows it (QPWeapon.cpp).

	UFUNCTION(NetMulticast, Reliable)
	void Multicast_BeginPrimaryFire();
	virtual void Multicast_BeginPrimaryFire_Implementation();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_EndPrimaryFire();
	virtual void Multicast_EndPrimaryFire_Implementation() { EndPrimaryFire(); }
	virtual void EndPrimaryFire();
	bool CanFire() const;
	/** One cartridge less. */
	void ConsumeAmmunition();
	/** Lets the magazine fire from there, off the aim as the dispersion has it. */
	void FireMagazine(const FVector& location, const FRotator& aim);
	void ApplyDispersion();
	/** After each shot, with what flies now, or null. */
	UFUNCTION()
	virtual void OnAmmoFired(AActor* spawnedActor) {}
	virtual void UpdateDispersion(float deltaSeconds);
	/** With cartridges ready, without them in need of some. */
	void SetRestingState();
	void SetWeaponState(EWeaponState state);
	/** The view of the player at this machine, and the eyes of all others as they stand here: nobody fires from afar. */
	void GetAim(FVector& out_location, FRotator& out_rotation) const;

	// Reloading (QPWeaponReload.cpp).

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
	void FireAmmunition();
	void TriggerRefireTimer();
	void RefireCheckTimer();
	/** Until the ammunition allows the next shot. */
	float GetTimeToNextShot() const;

	void Input_Reload(const FInputActionValue& actionValue);
	void ChooseAmmoClasses();
	bool InitializeMagazineObject();
	/** Its cartridges go back to the owner, and the next kind comes in. */
	void EjectMagazine();
	void ActualReload();
	int32 GetReloadTarget(int32 numSpare) const;

	// Its magazine's look (QPWeaponLook.cpp).

	void CreateMagazineMeshes();
	void UpdateMagazineMeshAttachment();
	void SetMagazineMeshMaterials(USkeletalMeshComponent* mesh, const UQPAmmoType* ammoType) const;
	void UpdateMagazineMeshes() const;
	void ShowMagazine(bool isLoaded, bool isEjected) const;

	UPROPERTY(EditDefaultsOnly)
	bool mAutomaticallyReload = false;
	/** In the order in which players go through them. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPAmmoType>> mAllowedAmmoClasses;
	/** The magazine hangs from the player's body. */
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
	/** Seconds. Some ammunition takes longer. */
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
	/** What the next reload takes. */
	UPROPERTY(Replicated, SaveGame)
	TSubclassOf<UQPAmmoType> mDesiredAmmoClass;
	/** What is in the magazine now. */
	UPROPERTY(Replicated, SaveGame)
	TSubclassOf<UQPAmmoType> mCurrentAmmunitionClass;
	UPROPERTY(ReplicatedUsing = OnRep_CurrentMagazineObject)
	TObjectPtr<UQPAmmoType> mCurrentMagazineObject;
	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mCurrentMagazineMesh;
	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mEjectMagazineMesh;

	/** Content sets it when a kind was chosen while the key was held: then its release does not reload. */
	UPROPERTY(BlueprintReadWrite)
	bool mAmmoSwitchUsedRadialMenu = false;
	/** It was saved amid a reload. */
	bool mWasReloading = false;
	/** A weapon fresh out of the pack counts as fired just now, or repacking it would be the quickest way to the next shot. */
	double mLastShotTime = 0.;
	double mFiringSince = 0.;
	FTimerHandle mAutoReloadTimerHandle;
	FTimerHandle mRefireTimerHandle;
	FTimerHandle mReloadTimerHandle;
};
