#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPTradingPostHologram.generated.h"

class UStaticMeshComponent;

/** The preview of a base that comes with buildings of its own: each has a preview, at its place in the base. */
UCLASS()
class VARNHOLT_API AQPTradingPostHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void OnHologramTransformUpdated() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** For content whose legs hang from a mesh of its own. */
	UFUNCTION(BlueprintCallable)
	void ConfigureMainMeshComponent(UStaticMeshComponent* mainMesh);

protected:
	/** A world has one. */
	void CheckValidPlacement() override;
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	/** What is not to be seen yet comes without a show. */
	void PreConfigureActor(AQPBuildable* inBuildable) override;

private:
	AQPHologram* SpawnSubBuilding(const TCHAR* name, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner,
		const FVector& spawnLocation, int32 visibilityLevel);

	UPROPERTY(Replicated)
	TObjectPtr<AQPHologram> mGeneratorHolograms[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPHologram> mStorageHologram;
	UPROPERTY(Replicated)
	TObjectPtr<AQPHologram> mHubTerminalHologram;
	UPROPERTY(Replicated)
	TObjectPtr<AQPHologram> mWorkBenchHologram;

	// The places of the building, as the preview has them.

	UPROPERTY()
	TArray<TObjectPtr<USceneComponent>> mGeneratorLocations;
	UPROPERTY()
	TObjectPtr<USceneComponent> mStorageLocation;
	UPROPERTY()
	TObjectPtr<USceneComponent> mHubTerminalLocation;
	UPROPERTY()
	TObjectPtr<USceneComponent> mWorkBenchLocation;
};
