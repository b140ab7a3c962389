#pragma once

#include "Engine/AssetUserData.h"
#include "Items/QPItemDrop.h"
#include "Templates/Function.h"
#include "QPFoliageResourceUserData.generated.h"

class UAkAudioEvent;
class UQPFoliageIdentifier;
class UParticleSystem;
class UStaticMesh;

/** Kind of sound that a player makes when walking through a plant. */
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

/** A piece of foliage that was removed, for example with a chainsaw. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPickedUpInstance
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UStaticMesh> InstanceMesh;
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
};

/** User data of a plant's mesh. Defines which items players get when they remove the plant, and which effects are shown. */
UCLASS()
class VARNHOLT_API UQPFoliageResourceUserData : public UAssetUserData
{
	GENERATED_BODY()
public:
	/** If mFoliageIdentifiers is empty, adds UQPFoliageIdentifier_Pickupable, so that players can pick up the plant. */
	void PostLoad() override;

	EProximityEffectTypes GetEffectCategory() const { return EffectCategory; }
	int32 GetFXPriority() const { return mFXPriority; }
	TArray<int32> GetFoliageTypeIDs() const { return FoliageTypeIDs; }
	UStaticMesh* GetPhysicsMesh() const { return mPhysicsMesh; }
	/** Returns the names of the items that players get for the plant. Leaves out random items. */
	FText GetLookAtText() const;
	/** Returns true if mFoliageIdentifiers contains this class or a subclass of it. Always true if `identifier` is null. */
	bool IdentifiesWith(TSubclassOf<UQPFoliageIdentifier> identifier) const;
	UParticleSystem* GetExplosionDestroyedEffect() const;

	// Search for the data of a mesh. A mesh without data has no identifiers

	static const UQPFoliageResourceUserData* Find(const UStaticMesh* mesh);
	/** Returns the first user data that the predicate accepts. */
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
	/** Not used by this module. When a vehicle runs over the plant, players hear and see the same as when somebody picks it. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> mVehicleDestroyedEvent;
	/** Only for explosions, if mExplosionDestroyedEffect is not set. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mVehicleDestroyedEffect;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mExplosionDestroyedEffect;
	UPROPERTY(EditAnywhere)
	int32 mFXPriority = 0;
	UPROPERTY(EditAnywhere)
	TArray<TSubclassOf<UQPFoliageIdentifier>> mFoliageIdentifiers;
	/** Not used by this module. For Blueprint classes, which can spawn this mesh instead of the plant, and let it fall over. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mPhysicsMesh;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EProximityEffectTypes EffectCategory = EProximityEffectTypes::PET_None;
	UPROPERTY(EditAnywhere)
	TArray<int32> FoliageTypeIDs;
	UPROPERTY(EditAnywhere)
	bool bIsCaveMesh = false;
};
