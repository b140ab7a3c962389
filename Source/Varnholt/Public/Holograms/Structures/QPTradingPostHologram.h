#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPTradingPostHologram.generated.h"

class UStaticMeshComponent;

/** Preview of a base that includes other buildings. Each of them has its own preview, at its place in the base. */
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

	/** Attaches copies of the building's leg components to `mainMesh`. Called by Blueprint classes that create this mesh themselves. */
	UFUNCTION(BlueprintCallable)
	void ConfigureMainMeshComponent(UStaticMeshComponent* mainMesh);

protected:
	/** Adds a disqualifier if the world already has a trading post. */
	void CheckValidPlacement() override;
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	/** Disables the build effect of sub-buildings that only become visible when the trading post is upgraded. */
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

	// Locations of the buildings that are built together with the trading post, copied from its components

	UPROPERTY()
	TArray<TObjectPtr<USceneComponent>> mGeneratorLocations;
	UPROPERTY()
	TObjectPtr<USceneComponent> mStorageLocation;
	UPROPERTY()
	TObjectPtr<USceneComponent> mHubTerminalLocation;
	UPROPERTY()
	TObjectPtr<USceneComponent> mWorkBenchLocation;
};
