#pragma once

#include "Engine/AssetUserData.h"
#include "Items/QPItemDrop.h"
#include "Templates/Function.h"
#include "QPFoliageResourceUserData.generated.h"

class UAkAudioEvent;
class UQPFoliageIdentifier;
class UParticleSystem;
class UStaticMesh;

/** What somebody hears who walks through it. */
UENUM(BlueprintType)
enum class EProximityEffectTypes : uint8
{
	PET_None,
	PET_Bush,
	PET_Tree,
	PET_Rock,
	PET_Flower,
	PET_Mushroom
};

/** A piece of foliage that a player has taken. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPickedUpInstance
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UStaticMesh> InstanceMesh;
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
};

/** What a mesh of the vegetation gives to players, and what happens when it goes. */
UCLASS()
class VARNHOLT_API UQPFoliageResourceUserData : public UAssetUserData
{
	GENERATED_BODY()
public:
	/** Without a filling of its own, a mesh may be picked up. */
	void PostLoad() override;

	EProximityEffectTypes GetEffectCategory() const { return EffectCategory; }
	int32 GetFXPriority() const { return mFXPriority; }
	TArray<int32> GetFoliageTypeIDs() const { return FoliageTypeIDs; }
	UStaticMesh* GetPhysicsMesh() const { return mPhysicsMesh; }
	/** What players surely get for it. */
	FText GetLookAtText() const;
	/** Whether it counts as one of a kind. Everything does that is no kind. */
	bool IdentifiesWith(TSubclassOf<UQPFoliageIdentifier> identifier) const;
	UParticleSystem* GetExplosionDestroyedEffect() const;

	// Of a mesh, or null. Those without data are of no kind.

	static const UQPFoliageResourceUserData* Find(const UStaticMesh* mesh);
	/** The first that fits. */
	static const UQPFoliageResourceUserData* Find(
		const UStaticMesh* mesh, TFunctionRef<bool(const UQPFoliageResourceUserData&)> fits);
	UFUNCTION(BlueprintPure)
	static bool GetIsCaveTypeByMesh(const UStaticMesh* mesh);
	UFUNCTION(BlueprintPure)
	static EProximityEffectTypes GetProximityEffectTypeByMesh(const UStaticMesh* mesh);
	UFUNCTION(BlueprintPure)
	static TArray<int32> GetProximityEffectIdsByMesh(const UStaticMesh* mesh);
	static bool MeshHasIdentifier(const UStaticMesh* mesh, TSubclassOf<UQPFoliageIdentifier> identifier);

	UPROPERTY(EditAnywhere)
	TArray<FItemDropWithChance> mPickupItems;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> mPickupEvent;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mPickupEffect;
	/** A vehicle has run it over. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> mVehicleDestroyedEvent;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mVehicleDestroyedEffect;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mExplosionDestroyedEffect;
	UPROPERTY(EditAnywhere)
	int32 mFXPriority = 0;
	UPROPERTY(EditAnywhere)
	TArray<TSubclassOf<UQPFoliageIdentifier>> mFoliageIdentifiers;
	/** What falls over in its place. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mPhysicsMesh;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EProximityEffectTypes EffectCategory = EProximityEffectTypes::PET_None;
	UPROPERTY(EditAnywhere)
	TArray<int32> FoliageTypeIDs;
	UPROPERTY(EditAnywhere)
	bool bIsCaveMesh = false;
};
