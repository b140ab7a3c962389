#pragma once

#include "Engine/AssetUserData.h"
#include "Items/QPItemDrop.h"
#include "QPFoliageResourceUserData.generated.h"

class UAkAudioEvent;
class UParticleSystem;
class UStaticMesh;

/** What a mesh of the vegetation gives to players, and what happens when it goes. */
UCLASS()
class VARNHOLT_API UQPFoliageResourceUserData : public UAssetUserData
{
	GENERATED_BODY()
public:
	int32 GetFXPriority() const { return mFXPriority; }
	TArray<int32> GetFoliageTypeIDs() const { return FoliageTypeIDs; }
	UStaticMesh* GetPhysicsMesh() const { return mPhysicsMesh; }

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
	/** What falls over in its place. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mPhysicsMesh;
	UPROPERTY(EditAnywhere)
	TArray<int32> FoliageTypeIDs;
	UPROPERTY(EditAnywhere)
	bool bIsCaveMesh = false;
};
