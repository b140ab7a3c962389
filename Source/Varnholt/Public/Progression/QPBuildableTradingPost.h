#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildableTradingPost.generated.h"

class AQPBuildableCalendar;
class AQPBuildableGenerator;
class AQPBuildableHubTerminal;

/**
 * The first base of the players. A world has one.
 *
 * Generators, a store, a terminal and a work bench are built along with it; a locker, a washroom and what belongs to the season it
 * puts up itself. All of them go with it. The players' progress, which the intro manager keeps, decides which of them are to be seen
 * yet.
 */
UCLASS()
class VARNHOLT_API AQPBuildableTradingPost : public AQPBuildableFactory, public IQPActorRepresentationInterface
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

	/** The intro manager calls it on every machine, whenever the level changes. */
	UFUNCTION(BlueprintNativeEvent)
	void OnTradingPostUpgraded(int32 level, bool suppressBuildEffects);
	virtual void OnTradingPostUpgraded_Implementation(int32 level, bool suppressBuildEffects) { UpdateSubBuildingsVisibility(); }
	/** Nothing happens until it has begun to play. */
	UFUNCTION(BlueprintCallable)
	void UpdateSubBuildingsVisibility();

	/** 0 until somebody made progress. */
	UFUNCTION(BlueprintPure)
	int32 GetTradingPostLevel() const;
	UFUNCTION(BlueprintPure)
	bool IsTradingPostComplete() const;
	UFUNCTION(BlueprintPure)
	bool GetGeneratorVisibility(int32 index) const { return GetTradingPostLevel() >= GetGeneratorVisibilityLevel(index); }
	UFUNCTION(BlueprintPure)
	bool GetStorageVisibility() const { return GetTradingPostLevel() >= mStorageVisibilityLevel; }
	UFUNCTION(BlueprintPure)
	bool GetLockerVisibility() const { return GetTradingPostLevel() >= mLockerVisibilityLevel; }
	UFUNCTION(BlueprintPure)
	bool GetPottyVisibility() const { return GetTradingPostLevel() >= mLockerVisibilityLevel; }
	UFUNCTION(BlueprintPure)
	bool GetMiniGameAndCalendarVisibility() const { return GetTradingPostLevel() >= mMiniGameAndCalendarVisibilityLevel; }

	/** From which level on it is to be seen. */
	int32 GetGeneratorVisibilityLevel(int32 index) const;
	int32 GetStorageVisibilityLevel() const { return mStorageVisibilityLevel; }

	TSubclassOf<UQPRecipe> GetDefaultGeneratorRecipe() const { return mDefaultGeneratorRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultStorageRecipe() const { return mDefaultStorageRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultHubTerminalRecipe() const { return mDefaultHubTerminalRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultWorkBenchRecipe() const { return mDefaultWorkBenchRecipe; }

	// On the map.

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mRepresentationText; }
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Hub; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override { return EFogOfWarRevealType::FOWRT_Static; }
	float GetActorFogOfWarRevealRadius() override { return 80000.f; }
	ECompassViewDistance GetActorCompassViewDistance() override { return ECompassViewDistance::CVD_Always; }
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor();

protected:
	UFUNCTION()
	void OnRep_SubBuildings();
	/** On a client, the level comes later than the building. */
	void OnSubsystemsAvailable();
	/** Server: a part that is no part of what players build. */
	AQPBuildable* SpawnSubBuilding(UClass* type, const USceneComponent* place);
	void TryAddEventSubBuildings();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultGeneratorRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultStorageRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultHubTerminalRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultWorkBenchRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mLockerBuildableClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mCrewPottyClass;

	/** For each generator; the last number counts for all that follow. */
	UPROPERTY(EditDefaultsOnly)
	TArray<int32> mGeneratorVisibilityLevels;
	UPROPERTY(EditDefaultsOnly)
	int32 mStorageVisibilityLevel = 0;
	/** Of the washroom, too. */
	UPROPERTY(EditDefaultsOnly)
	int32 mLockerVisibilityLevel = 3;
	UPROPERTY(EditDefaultsOnly)
	int32 mMiniGameAndCalendarVisibilityLevel = 4;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	FText mRepresentationText;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TArray<TObjectPtr<AQPBuildableGenerator>> mGenerators;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mStorage;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildableHubTerminal> mHubTerminal;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mWorkBench;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mLocker;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mCrewPotty;
	// Of the season.
	UPROPERTY(ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildableCalendar> mCalendar;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mMiniGame;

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
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mCalendarLocation;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mMiniGameLocation;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mCharacterCustomizationLocation;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mCrewPottyLocation;
};
