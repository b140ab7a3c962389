#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPResourceDescriptor.generated.h"

class UMaterial;
class UMaterialInstance;
class UParticleSystem;

/** An item that is found in the ground, with the appearance and the sounds of its nodes and deposits. */
UCLASS(Abstract)
class VARNHOLT_API UQPResourceDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static bool CanBeHandMined(TSubclassOf<UQPResourceDescriptor> inClass);
	/** Factor for the time that mining this resource takes. Larger values are slower. */
	UFUNCTION(BlueprintPure)
	static float GetCollectSpeedMultiplier(TSubclassOf<UQPResourceDescriptor> inClass);

	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetDepositMesh(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UMaterialInstance* GetDepositMaterial(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UMaterial* GetDecalMaterial(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetDecalSize(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FLinearColor GetPingColor(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetCompasTexture(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UParticleSystem* GetManualMiningParticle(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UParticleSystem* GetFactoryMiningParticle(TSubclassOf<UQPResourceDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UParticleSystem* GetDestroyedParticle(TSubclassOf<UQPResourceDescriptor> inClass);
	/** Returns the name that selects the sounds for mining by hand, for example "Metal". */
	UFUNCTION(BlueprintPure)
	static FName GetManualMiningAudioName(TSubclassOf<UQPResourceDescriptor> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDepositMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInstance> mDepositMaterial;
	/** Decal on the ground around a node. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterial> mDecalMaterial;
	UPROPERTY(EditDefaultsOnly)
	float mDecalSize = 200;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mPingColor = FLinearColor(0, 0, 0, 0);
	UPROPERTY(EditDefaultsOnly)
	float mCollectSpeedMultiplier = 1;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mCompassTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mManualMiningParticle;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mFactoryMiningParticle;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mDestroyedParticle;
	UPROPERTY(EditDefaultsOnly)
	FName mManualMiningAudioName = TEXT("Metal");
};
