#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildableTradingPost.generated.h"

class AQPBuildableCalendar;
class AQPBuildableGenerator;
class AQPBuildableHubTerminal;

/**
 * Main base building of the players. A world has one.
 *
 * Generators, storage, terminal and work bench are built together with the trading post. The trading post itself spawns a locker, a
 * washroom and the buildings of the current season. All these sub-buildings are dismantled together with it. Which of them are visible
 * depends on the trading post level, which AQPTutorialIntroManager stores.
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

	/** Server only, called once. Stores the buildings that belong to the trading post. Tells them apart by their recipes. */
	void AddSubBuildings(const TArray<AActor*>& buildings);
	/** Makes each sub-building dismantle the whole trading post when a player dismantles it. */
	void SetupSubBuildingsDismantleRedirect();

	/** Called on the server and all clients when the trading post appears, and when its level changes. */
	UFUNCTION(BlueprintNativeEvent)
	void OnTradingPostUpgraded(int32 level, bool suppressBuildEffects);
	virtual void OnTradingPostUpgraded_Implementation(int32 level, bool suppressBuildEffects) { UpdateSubBuildingsVisibility(); }
	/** Does nothing before BeginPlay(). */
	UFUNCTION(BlueprintCallable)
	void UpdateSubBuildingsVisibility();

	/** Returns 0 until players buy the first upgrade of the trading post. */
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

	int32 GetGeneratorVisibilityLevel(int32 index) const;
	int32 GetStorageVisibilityLevel() const { return mStorageVisibilityLevel; }

	TSubclassOf<UQPRecipe> GetDefaultGeneratorRecipe() const { return mDefaultGeneratorRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultStorageRecipe() const { return mDefaultStorageRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultHubTerminalRecipe() const { return mDefaultHubTerminalRecipe; }
	TSubclassOf<UQPRecipe> GetDefaultWorkBenchRecipe() const { return mDefaultWorkBenchRecipe; }

	// Map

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
	/** Updates the building to the current trading post level. Clients know this level only once all subsystems exist. */
	void OnSubsystemsAvailable();
	/** Server only. Spawns a sub-building that is not built from a recipe. */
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

	/** Trading post level at which each generator becomes visible. The last level also applies to all further generators. */
	UPROPERTY(EditDefaultsOnly)
	TArray<int32> mGeneratorVisibilityLevels;
	UPROPERTY(EditDefaultsOnly)
	int32 mStorageVisibilityLevel = 0;
	/** Trading post level at which the lockers and the washroom become visible. */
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
	// Calendar and minigame of the current event (AQPEventSubsystem). Null if the event has none.
	UPROPERTY(ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildableCalendar> mCalendar;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SubBuildings)
	TObjectPtr<AQPBuildable> mMiniGame;

	// Locations of the sub-buildings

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
