#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPCliffActor.generated.h"

class UFoliageType;
class UGrassInstancedStaticMeshComponent;
class UStaticMesh;
class UStaticMeshComponent;

/**
 * A rock on whose flat sides plants grow, as long as somebody is near. They are only looks, and the same each time.
 *
 * Background threads strew them (QPCliffGrassBuilder.h), and AQPCliffActorManager hands them over when they are done.
 */
UCLASS()
class VARNHOLT_API AQPCliffActor : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPCliffActor();

	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	bool IsSignificant() const { return mIsSignificant; }
	float GetSignificanceRange() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

private:
	bool CanGrowFoliage() const;
	UGrassInstancedStaticMeshComponent* CreateGrass(const UFoliageType* type);
	void BeginGrowing(const UFoliageType& type, UGrassInstancedStaticMeshComponent* component);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mMeshComponent;
	bool mIsSignificant = false;
	/** One for each type while somebody is near; null for a type that has no mesh. */
	UPROPERTY(Transient, VisibleAnywhere)
	TArray<TObjectPtr<UGrassInstancedStaticMeshComponent>> mGeneratedMeshComponent;
	/** Code has to be allowed to read its triangles. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mStaticMesh;
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UFoliageType>> mFoliageTypes;
	UPROPERTY(EditAnywhere)
	TMap<TObjectPtr<UFoliageType>, float> mFoliageTypesDensityMultiplier;
	UPROPERTY(EditAnywhere)
	float mSignificanceRangeMultiplier = 1.25f;
};
