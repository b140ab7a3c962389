#pragma once

#include "Curves/CurveFloat.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/SkeletalMesh.h"
#include "Items/QPItemDescriptor.h"
#include "Saving/QPSaveInterface.h"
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

/** Ticks a magazine. */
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
 * A kind of ammunition: the item that players carry, and what a shot with it does.
 *
 * A weapon has one object of it, the magazine. It hands that each shot's place and direction; the kinds below decide what flies there.
 * Only the server looks for what is hit and hurts it.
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
	/** With what was fired, which needs it again. Weapons make theirs anew. */
	bool ShouldSave_Implementation() const override;

	// Whoever fires calls these.

	/** Without a weapon only when it is forced: then whoever fires says who that is. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void InitializeAmmoType(AQPWeapon* Weapon, bool Force);
	virtual void InitializeAmmoType_Implementation(AQPWeapon* Weapon, bool Force);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void FireAmmunition();
	virtual void FireAmmunition_Implementation();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void FireSecondary();
	/** The weapon takes another kind. */
	UFUNCTION(BlueprintNativeEvent)
	void OnAmmoTypeEjected();
	virtual void OnAmmoTypeEjected_Implementation();
	UFUNCTION()
	void OnWeaponStateChanged(EWeaponState oldState, EWeaponState newState);
	/** Where a shot begins and where it goes. */
	void SetFiringTransform(const FTransform& transform) { mFiringTransform = transform; }
	/** Where the shooter aims. */
	void SetFiringDirection(const FVector& direction) { mFiringDirection = direction; }
	void SetAmmoInstigator(APawn* instigator) { mInstigator = instigator; }
	virtual void SetAmmoTarget(AActor* target) { mAmmoTarget = target; }
	void SetAmmoColor(const FLinearColor& color) { mAmmoColor = color; }
	void SetAmmoScale(float scale) { mAmmoScale = scale; }

	/** After each shot, with what it has put into the world, if anything. */
	UPROPERTY(BlueprintAssignable)
	FOnAmmoFired AmmoFiredDelegate;

	// Events for content.

	UFUNCTION(BlueprintImplementableEvent)
	void AmmoTick(float DeltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void OnBeginFire();
	UFUNCTION(BlueprintImplementableEvent)
	void OnEndFire();

	// What it is like.

	bool HasAuthority() const;
	bool HasBeenInitialized() const { return mHasBeenInitialized; }
	AQPWeapon* GetWeapon() const { return mWeapon; }
	AActor* GetAmmoTarget() const { return mAmmoTarget; }
	float GetWeaponDamageMultiplier() const { return mWeaponDamageMultiplier; }
	const FTransform& GetFiringTransform() const { return mFiringTransform; }
	int32 GetMagazineSize() const { return mMagazineSize; }
	float GetMaxAmmoEffectiveRange() const { return mMaxAmmoEffectiveRange; }
	float GetReloadTimeMultiplier() const { return mReloadTimeMultiplier; }
	/** Seconds from one shot to the next while the trigger is held. */
	float GetFireRate() const { return mFireRate; }
	bool GetFiringTransformIgnoresDispersion() const { return mFiringTransformIgnoresDispersion; }
	float GetDispersionFireRateMultiplier() const { return mDispersionFireRateMultiplier; }
	float GetDispersionPerShot() const { return mDispersionPerShot; }
	float GetRestingDispersion() const { return mRestingDispersion; }
	float GetFiringDispersion() const { return mFiringDispersion; }
	float GetDispersionRecoveryTime() const { return mDispersionRecoveryTime; }
	USkeletalMesh* GetMagazineMesh() const { return mMagazineMesh; }
	/** Changes the mesh itself, for all that show it. */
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

	/** How much a hit so far away hurts. */
	float GetDamageAmount(const UQPDamageType& damageType, float distance) const;
	/** Who gets the blame for the shooter's hits, also while they sit somewhere. */
	AController* GetShooter() const;

protected:
	/** The weapon, or whoever fires without one. */
	AActor* GetHolder() const;
	/** On what weapons aim at; the shooter and the weapon are not in the way. */
	bool Trace(FHitResult& out_hit, const FVector& start, const FVector& end) const;
	/** Server. Nobody is hurt where nothing was hit. */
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
	/** Chosen by whoever fires. */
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
	/** How far shots go and targets are looked for; also where the falloff curve reaches 1. */
	UPROPERTY(EditDefaultsOnly, SaveGame)
	float mMaxAmmoEffectiveRange = 5000.f;
	UPROPERTY(EditDefaultsOnly)
	float mReloadTimeMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mFireRate = 1.f;

	// Dispersion: degrees off the aim. It grows with each shot from rest to its limit, and shrinks by itself.

	UPROPERTY(EditDefaultsOnly)
	bool mFiringTransformIgnoresDispersion = false;
	/** How many times as fast the weapon fires at the limit. */
	UPROPERTY(EditDefaultsOnly)
	float mDispersionFireRateMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mDispersionPerShot = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mRestingDispersion = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mFiringDispersion = 0.f;
	/** Seconds from the limit to rest. */
	UPROPERTY(EditDefaultsOnly)
	float mDispersionRecoveryTime = 1.f;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mMagazineMesh;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mMagazineMeshAnimClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSkeletalMaterial> mMagazineMeshMaterials;
	/** As the shooter sees it. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInstance>> mMagazineMeshMaterials1p;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesOnImpact;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mFiringNoise;
	/** What is left of the damage, by distance. All of it without keys. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mAmmoDamageFalloff;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mMuzzleFlashVFX;
	UPROPERTY(EditDefaultsOnly)
	FVector mMuzzleFlashScale = FVector::OneVector;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFiringSounds;
	/** In their place for the shooter. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mFiringSounds1P;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mAmmoColor = FLinearColor::White;
	UPROPERTY(EditDefaultsOnly)
	float mAmmoScale = 1.f;
	UPROPERTY(EditDefaultsOnly)
	FAmmoTickFunction mAmmoTickFunction;
};
