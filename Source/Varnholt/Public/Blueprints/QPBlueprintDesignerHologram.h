#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPBlueprintDesignerHologram.generated.h"

/** Preview of a blueprint designer, with the storage container that is built with it */
UCLASS()
class VARNHOLT_API AQPBlueprintDesignerHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void OnHologramTransformUpdated() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	void InitializeClearanceData() override;
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;

private:
	UPROPERTY()
	TObjectPtr<USceneComponent> mStorageLocation;
	UPROPERTY(Replicated)
	TObjectPtr<AQPBuildableHologram> mStorageHologram;
};
