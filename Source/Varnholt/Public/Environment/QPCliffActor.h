#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPCliffActor.generated.h"

class UFoliageType;
class UGrassInstancedStaticMeshComponent;
class UStaticMesh;
class UStaticMeshComponent;

/**
 * A rock with plants on its flat sides. The plants exist only while a player is near. They have no effect on the game, and are the same
 * each time.
 *
 * Background tasks place the plants (QPCliffGrassBuilder.h), and AQPCliffActorManager shows them when the tasks are done.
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
	/** One component for each foliage type while a player is near. Null for a type without a mesh. */
	UPROPERTY(Transient, VisibleAnywhere)
	TArray<TObjectPtr<UGrassInstancedStaticMeshComponent>> mGeneratedMeshComponent;
	/** Mesh on whose triangles the plants are placed. Needs CPU access. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mStaticMesh;
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UFoliageType>> mFoliageTypes;
	UPROPERTY(EditAnywhere)
	TMap<TObjectPtr<UFoliageType>, float> mFoliageTypesDensityMultiplier;
	UPROPERTY(EditAnywhere)
	float mSignificanceRangeMultiplier = 1.25f;
};
