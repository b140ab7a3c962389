#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPDecorHologram.generated.h"

/** Preview of a decoration, which needs no floor. All decorations share one building class, and the item descriptor contains the mesh. */
UCLASS()
class VARNHOLT_API AQPDecorHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	void CheckValidPlacement() override { CheckClearance(FVector::ZeroVector); }
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;

private:
	UPROPERTY(Replicated)
	TObjectPtr<UStaticMesh> mDecorMesh;
};
