#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableTradingPost.generated.h"

class AQPBuildableGenerator;
class AQPBuildableHubTerminal;

/**
 * The first base of the players. A world has one.
 *
 * Generators, a store, a terminal and a work bench are built along with it and go with it. The players' progress, which the intro
 * manager keeps, decides which of them are to be seen yet.
 */
UCLASS()
class VARNHOLT_API AQPBuildableTradingPost : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableTradingPost();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;

	/** Server, once: what was built with it takes its part, by the recipe it was built with. */
	void AddSubBuildings(const TArray<AActor*>& buildings);
	/** Whoever takes down one of them takes down all. */
	void SetupSubBuildingsDismantleRedirect();
	/** Nothing happens until it has begun to play. */
	UFUNCTION(BlueprintCallable)
	void UpdateSubBuildingsVisibility();

	/** 0 until somebody made progress. */
	UFUNCTION(BlueprintPure)
	int32 GetTradingPostLevel() const;
	UFUNCTION(BlueprintPure)
	bool GetGeneratorVisibility(int32 index) const { return GetTradingPostLevel() >= GetGeneratorVisibilityLevel(index); }
	UFUNCTION(BlueprintPure)
	bool GetStorageVisibility() const { return GetTradingPostLevel() >= mStorageVisibilityLevel; }

	/** From which level on it is to be seen. */
	int32 GetGeneratorVisibilityLevel(int32 index) const;
	int32 GetStorageVisibilityLevel() const { return mStorageVisibilityLevel; }

	TSubclassOf<UQPRecipe> GetDefaultGeneratorRecipe() const { return mDefaultGeneratorRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultStorageRecipe() const { return mDefaultStorageRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultHubTerminalRecipe() const { return mDefaultHubTerminalRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultWorkBenchRecipe() const { return mDefaultWorkBenchRecipe; }

protected:
	UFUNCTION()
	void OnRep_SubBuildings();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultGeneratorRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultStorageRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultHubTerminalRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultWorkBenchRecipe;

	/** For each generator; the last number counts for all that follow. */
	UPROPERTY(EditDefaultsOnly)
	TArray<int32> mGeneratorVisibilityLevels;
	UPROPERTY(EditDefaultsOnly)
	int32 mStorageVisibilityLevel = 0;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TArray<TObjectPtr<AQPBuildableGenerator>> mGenerators;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mStorage;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildableHubTerminal> mHubTerminal;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mWorkBench;

	// Where they stand.

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mGenerator1Location;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mGenerator2Location;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mStorageLocation;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mHubTerminalLocation;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mWorkBenchLocation;
};
