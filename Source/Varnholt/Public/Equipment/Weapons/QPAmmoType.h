#pragma once

#include "Common/QPSaveInterface.h"
#include "Curves/CurveFloat.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/SkeletalMesh.h"
#include "Items/QPItemDescriptor.h"
#include "UObject/ScriptDelegates.h"
#include "QPAmmoType.generated.h"

class AController;
class APawn;
class AQPWeapon;
class UAkAudioEvent;
class UAnimInstance;
class UMaterialInstance;
class UParticleSystem;
class UQPDamageType;
class UQPNoise;
enum class EWeaponState : uint8;
struct FHitResult;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnAmmoFired, AActor*, SpawnedActor);

USTRUCT()
struct VARNHOLT_API FAmmoTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	class UQPAmmoType* Target = nullptr;
};

/**
 * A type of ammunition. The class is the item in inventories. An object of the class is the magazine of one weapon.
 *
 * The weapon passes the location and direction of each shot to its magazine. Subclasses define how the shot travels. Only the server
 * searches for hits and applies damage.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPAmmoType : public UQPItemDescriptor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPAmmoType();
	void BeginDestroy() override;
	UWorld* GetWorld() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Returns true only for projectiles in flight. A weapon creates its ammunition object again after loading. */
	bool ShouldSave_Implementation() const override;

	// Called by the weapon, or by another shooter

	/** Connects the ammunition with its weapon and player. Without a weapon, pass null and true, then call SetAmmoInstigator. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void InitializeAmmoType(AQPWeapon* Weapon, bool Force);
	virtual void InitializeAmmoType_Implementation(AQPWeapon* Weapon, bool Force);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void FireAmmunition();
	virtual void FireAmmunition_Implementation();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void FireSecondary();
	/** Called when the weapon changes to another type of ammunition. */
	UFUNCTION(BlueprintNativeEvent)
	void OnAmmoTypeEjected();
	virtual void OnAmmoTypeEjected_Implementation();
	UFUNCTION()
	void OnWeaponStateChanged(EWeaponState oldState, EWeaponState newState);
	/** Sets the start and the direction of the next shot. */
	void SetFiringTransform(const FTransform& transform) { mFiringTransform = transform; }
	/** Sets the direction in which the shooter aims. The shot itself uses SetFiringTransform, which includes the dispersion. */
	void SetFiringDirection(const FVector& direction) { mFiringDirection = direction; }
	void SetAmmoInstigator(APawn* instigator) { mInstigator = instigator; }
	virtual void SetAmmoTarget(AActor* target) { mAmmoTarget = target; }
	void SetAmmoColor(const FLinearColor& color) { mAmmoColor = color; }
	void SetAmmoScale(float scale) { mAmmoScale = scale; }

	/** Called after each shot, with the actor that was spawned for the shot, or null. */
	UPROPERTY(BlueprintAssignable)
	FOnAmmoFired AmmoFiredDelegate;

	// Events that Blueprints can implement

	UFUNCTION(BlueprintImplementableEvent)
	void AmmoTick(float DeltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void OnBeginFire();
	UFUNCTION(BlueprintImplementableEvent)
	void OnEndFire();

	// State and properties

	bool HasAuthority() const;
	bool HasBeenInitialized() const { return mHasBeenInitialized; }
	AQPWeapon* GetWeapon() const { return mWeapon; }
	AActor* GetAmmoTarget() const { return mAmmoTarget; }
	float GetWeaponDamageMultiplier() const { return mWeaponDamageMultiplier; }
	const FTransform& GetFiringTransform() const { return mFiringTransform; }
	int32 GetMagazineSize() const { return mMagazineSize; }
	float GetMaxAmmoEffectiveRange() const { return mMaxAmmoEffectiveRange; }
	float GetReloadTimeMultiplier() const { return mReloadTimeMultiplier; }
	/** Seconds between two shots while the trigger is held. */
	float GetFireRate() const { return mFireRate; }
	bool GetFiringTransformIgnoresDispersion() const { return mFiringTransformIgnoresDispersion; }
	float GetDispersionFireRateMultiplier() const { return mDispersionFireRateMultiplier; }
	float GetDispersionPerShot() const { return mDispersionPerShot; }
	float GetRestingDispersion() const { return mRestingDispersion; }
	float GetFiringDispersion() const { return mFiringDispersion; }
	float GetDispersionRecoveryTime() const { return mDispersionRecoveryTime; }
	USkeletalMesh* GetMagazineMesh() const { return mMagazineMesh; }
	/**
	 * Returns the magazine mesh after setting its materials. This changes the shared mesh asset, and therefore everything that shows it.
	 */
	USkeletalMesh* GetMagazineMeshWithCustomMaterials() const;
	TSubclassOf<UAnimInstance> GetMagazineAnimClass() const { return mMagazineMeshAnimClass; }
	const TArray<FSkeletalMaterial>& GetMagazineMaterials() const { return mMagazineMeshMaterials; }
	const TArray<TObjectPtr<UMaterialInstance>>& GetMagazineMaterials1p() const { return mMagazineMeshMaterials1p; }
	const TArray<TObjectPtr<UQPDamageType>>& GetDamageTypesOnImpact() const { return mDamageTypesOnImpact; }
	const FRuntimeFloatCurve& GetAmmoDamageFalloffCurve() const { return mAmmoDamageFalloff; }
	UParticleSystem* GetMuzzleFlashVFX() const { return mMuzzleFlashVFX; }
	FVector GetMuzzleFlashScale() const { return mMuzzleFlashScale; }
	const TArray<TObjectPtr<UAkAudioEvent>>& GetFiringSounds() const { return mFiringSounds; }
	const TArray<TObjectPtr<UAkAudioEvent>>& GetFiringSounds1P() const { return mFiringSounds1P; }
	FLinearColor GetAmmoColor() const { return mAmmoColor; }
	float GetAmmoScale() const { return mAmmoScale; }

	/** Returns the damage of a hit. `distance` is the distance that the shot has traveled, in cm. */
	float GetDamageAmount(const UQPDamageType& damageType, float distance) const;
	/** Returns the controller that is responsible for the hits, also while the shooter sits in a vehicle. */
	AController* GetShooter() const;

protected:
	/** Returns the weapon, or the instigator if there is no weapon. */
	AActor* GetHolder() const;
	/** Finds the first object between `start` and `end` that weapons can hit. Ignores the shooter and the weapon. */
	bool Trace(FHitResult& out_hit, const FVector& start, const FVector& end) const;
	/** Server: applies the damage. Does nothing if nothing was hit. */
	void DealDamage(const FHitResult& hit) const;
	virtual float GetHitDamage(const FHitResult& hit, const UQPDamageType& damageType) const;
	void SpawnImpactEffects(const FHitResult& hit) const;

	UPROPERTY(Replicated)
	TObjectPtr<AQPWeapon> mWeapon;
	UPROPERTY(Replicated)
	TObjectPtr<APawn> mInstigator;
	UPROPERTY(Replicated)
	FTransform mFiringTransform;
	UPROPERTY(Replicated)
	FVector mFiringDirection = FVector::ForwardVector;
	/** Target of homing projectiles. If null, the ammunition searches for a target itself. */
	UPROPERTY(Replicated)
	TObjectPtr<AActor> mAmmoTarget;

private:
	void RegisterTickFunction(bool isRegistered);

	UPROPERTY(Replicated)
	bool mHasBeenInitialized = false;
	UPROPERTY(Replicated, SaveGame)
	float mWeaponDamageMultiplier = 1.f;

	UPROPERTY(EditDefaultsOnly)
	int32 mMagazineSize = 0;
	/** Range of shots and of the search for targets, in cm. At this distance, the input of the damage falloff curve is 1. */
	UPROPERTY(EditDefaultsOnly, SaveGame)
	float mMaxAmmoEffectiveRange = 5000.f;
	UPROPERTY(EditDefaultsOnly)
	float mReloadTimeMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mFireRate = 1.f;

	// Dispersion: deviation of the shots from the aim, in degrees. Increases with each shot, and then returns to the resting value

	UPROPERTY(EditDefaultsOnly)
	bool mFiringTransformIgnoresDispersion = false;
	/** Factor for the fire rate at full dispersion. */
	UPROPERTY(EditDefaultsOnly)
	float mDispersionFireRateMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mDispersionPerShot = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mRestingDispersion = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mFiringDispersion = 0.f;
	/** Seconds from full dispersion to the resting value. */
	UPROPERTY(EditDefaultsOnly)
	float mDispersionRecoveryTime = 1.f;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mMagazineMesh;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mMagazineMeshAnimClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSkeletalMaterial> mMagazineMeshMaterials;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInstance>> mMagazineMeshMaterials1p;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesOnImpact;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFiringNoise;
	/** Factor for the damage, depending on the distance. If the curve has no keys, the distance does not reduce the damage. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mAmmoDamageFalloff;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mMuzzleFlashVFX;
	UPROPERTY(EditDefaultsOnly)
	FVector mMuzzleFlashScale = FVector::OneVector;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFiringSounds;
	/** If empty, mFiringSounds are used. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFiringSounds1P;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mAmmoColor = FLinearColor::White;
	UPROPERTY(EditDefaultsOnly)
	float mAmmoScale = 1.f;
	UPROPERTY(EditDefaultsOnly)
	FAmmoTickFunction mAmmoTickFunction;
};
